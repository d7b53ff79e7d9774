/*
 * Checks Value, a JSON-like document, together with the Json reader and writer. Copies share their
 * parts until one of them is changed, and the change leaves the others as they were. Several tests
 * lean on this, from putting a document into itself to walking over a list that is being replaced.
 * Reading what is missing gives a default instead of failing.
 */
#include "core/value.h"

#include <gtest/gtest.h>

#include "core/json.h"

namespace {

// Reads with kExact, under which the tests below can tell 1.0 from 1.
Value parsed(const char* text) {
  return Json::parse(text, Json::Numbers::kExact).value;
}

TEST(Value, CopiesNeverChangeWithEachOther) {
  const Value run = parsed(R"({"prince":{"hp":10,"items":["sword"]},"days":[{"n":1},{"n":2}]})");
  Value next = run;
  EXPECT_TRUE(next.same(run));
  next.set("prince", "hp", 7);
  next.push("prince", "items", "shield");
  next.set("days", 1, "n", 5);
  // The list has two entries, so writing to index 3 fills index 2 with null. The prince is copied
  // as he is by now, with 7 health and a shield.
  next.set("days", 3, next["prince"]);
  EXPECT_EQ(Json::write(run), R"({"prince":{"hp":10,"items":["sword"]},"days":[{"n":1},{"n":2}]})");
  EXPECT_EQ(Json::write(next["days"]),
            R"([{"n":1},{"n":5},null,{"hp":7,"items":["sword","shield"]}])");
  EXPECT_TRUE(run["days"][0].same(next["days"][0])) << "what did not change is still shared";
}

TEST(Value, AFailedComparisonShowsTheDocument) {
  const auto shown = [](const auto& document) { return testing::PrintToString(document); };
  EXPECT_EQ(shown(parsed(R"({"day":3})")), "{\n  \"day\": 3\n}");
  EXPECT_EQ(shown(Object{{"day", 3}}), "{\n  \"day\": 3\n}");
}

TEST(Value, APartIsPutBackOnceItWasChanged) {
  Value run = parsed(R"({"day":3,"prince":{"hp":10,"items":["sword"]}})");
  const Value before = run;
  // change hands the part to the function and passes on its result. Names that are missing on the
  // way, such as camp, are created.
  const int64_t hp = run.change("prince", [](Value& prince) {
    prince.push("items", "shield");
    return prince.integer("hp");
  });
  run.change("prince", "items", 0, [](Value& item) { item = "axe"; });
  run.change("camp", "fire", [](Value& fire) { fire.set("lit", true); });
  EXPECT_EQ(hp, 10);
  EXPECT_EQ(
      Json::write(run),
      R"({"day":3,"prince":{"hp":10,"items":["axe","shield"]},"camp":{"fire":{"lit":true}}})");
  EXPECT_EQ(before["prince"]["items"].size(), 1u);
}

TEST(Value, ATextThatWasReadStaysWhenTheDocumentChanges) {
  Value run = parsed(R"({"place":"map_ch1_temporary_base"})");
  // Held by reference, so the text that was read has to survive its replacement in the document.
  const std::string& place = run.text("place");
  run.set("place", "elsewhere");
  EXPECT_EQ(place, "map_ch1_temporary_base");
}

TEST(Value, ADocumentCanBePutIntoItself) {
  Value run = parsed(R"({"journal":{"runs":[]},"day":7})");
  // What goes in is the document as it was before the push, so no cycle arises. The set after it
  // stores a document that already has one run.
  run.push("journal", "runs", run);
  run.set("journal", "latest", run);
  EXPECT_EQ(Json::write(run), R"({"journal":{"runs":[{"journal":{"runs":[]},"day":7}],)"
                              R"("latest":{"journal":{"runs":[{"journal":{"runs":[]},"day":7}]},)"
                              R"("day":7}},"day":7})");
}

TEST(Value, WhatIsMissingOrOfAnotherKindReadsAsTheDefault) {
  const Value value = parsed(R"({"yes":true,"one":1,"real":1.0,"text":"1","none":null})");
  EXPECT_EQ(value.integer("yes", -1), -1);
  EXPECT_EQ(value.integer("real", -1), -1);
  EXPECT_EQ(value.integer("text", -1), -1);
  EXPECT_FALSE(value.flag("one"));
  EXPECT_EQ(value.text("one"), "");
  EXPECT_EQ(value.text_or("none", "?"), "?");
  // Each step into something missing gives null again, so a long path needs no checks on the way.
  EXPECT_TRUE(value["a"]["b"][7]["c"].is_null());
  EXPECT_EQ(value["text"][0].size() + value["one"].size(), 0u);
  for (const Value& element : value["one"]) ADD_FAILURE() << element.to_text();
  EXPECT_FALSE(value["one"] == value["real"]);
  EXPECT_FALSE(value["one"] == value["yes"]);
  EXPECT_EQ(Value(3).as_object(), Object{});
  EXPECT_EQ(Value("abc").as_array(), Value::array());
}

TEST(Value, ObjectsKeepTheirOrderAndFindNamesAtEverySize) {
  Value object = Object{};
  // 7 and 3000 share no factor, so each name comes up once but in scattered order: i = 1 gives
  // name7 and i = 429 gives name3. The values still rise in the order of insertion, which the walk
  // below relies on.
  for (int i = 0; i < 3000; ++i) object.set("name" + std::to_string(i * 7 % 3000), i);
  for (int i = 0; i < 3000; i += 3) EXPECT_TRUE(object.erase("name" + std::to_string(i)));
  EXPECT_FALSE(object.erase("name0"));
  EXPECT_EQ(object.size(), 2000u);
  int last = -1;
  for (const auto& [name, value] : object.members()) {
    EXPECT_LT(last, value.as_int());
    last = static_cast<int>(value.as_int());
    EXPECT_EQ(object.integer(name), last);
  }
  Value reversed = Object{};
  for (int i = 2999; i >= 0; --i) {
    const std::string name = "name" + std::to_string(i);
    if (object.has(name)) reversed.set(name, object[name]);
  }
  // Built in another order and yet equal: order matters for walking, not for comparing.
  EXPECT_EQ(reversed, object);
  reversed.set("name1", -1);
  EXPECT_FALSE(reversed == object);
}

TEST(Value, ALoopKeepsWhatItWalksOver) {
  Value run = parsed(R"({"units":[1,2,3],"flags":{"a":1,"b":2}})");
  int64_t sum = 0;
  for (const Value& unit : run["units"]) {
    // Replaces the list during the walk over it. The loop must still see 1, 2 and 3, which with
    // the flags 1 and 2 make 9.
    run.set("units", Value::array());
    sum += unit.as_int();
  }
  for (const auto& [name, value] : run["flags"].members()) {
    run.erase("flags");
    sum += value.as_int();
  }
  EXPECT_EQ(sum, 9);
}

TEST(Value, NoNestingExhaustsTheStack) {
  // Two separate builds share no parts, so comparing them has to go down the full million levels.
  Value deep, twin;
  for (int i = 0; i < 1000000; ++i) {
    deep = i % 2 ? Value(Object{{"in", std::move(deep)}}) : Value::array({std::move(deep)});
    twin = i % 2 ? Value(Object{{"in", std::move(twin)}}) : Value::array({std::move(twin)});
  }
  EXPECT_EQ(deep, twin);
  // The innermost null takes 4 characters. Half of the levels add a pair of brackets, 2, and the
  // other half an object with the name in, 7.
  EXPECT_EQ(Json::write_canonical(deep).size(), 4 + 1000000 / 2 * (2 + 7));
}

TEST(Json, RefusesWhatIsNoJson) {
  const std::string deep(100000, '[');
  // Beside broken grammar, the list has lone halves of surrogate pairs and bytes that are not
  // valid UTF-8.
  for (const char* text : {"",
                           "{",
                           "[1,]",
                           "{\"a\":1,}",
                           "{a:1}",
                           "01",
                           "+1",
                           "1.",
                           ".5",
                           "1e",
                           "nul",
                           "'a'",
                           "[1] 2",
                           "\"\\x\"",
                           "\"\\ud800\"",
                           "\"\\udc00\"",
                           "\"\\u12g4\"",
                           "\"a\nb\"",
                           "\"\xff\"",
                           "\"\xc0\xaf\"",
                           "\"\xed\xa0\x80\"",
                           "\"\xf4\x90\x80\x80\"",
                           "\"\xe4\xbd\"",
                           deep.c_str()}) {
    EXPECT_FALSE(Json::parse(text).ok) << std::string(text).substr(0, 40);
  }
  // The large number is 2^53 + 1, which a double cannot hold, so it reads as the even number below
  // it. The two escapes join into one character.
  const Json::Parsed good =
      Json::parse(" [ 1e2 , -0.5 , -0 , 9007199254740993 , \"\\ud83d\\ude00\" ] ");
  EXPECT_EQ(good.value, Value::array({100, -0.5, 0, 9007199254740992.0, "😀"}));
  EXPECT_EQ(Json::parse("[1,\n2,\n x]").line, 3);
}

}  // namespace
