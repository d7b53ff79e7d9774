/*
 * Feeds request lines to the console and checks the lines it answers with. A table fixes the exact
 * answer for good calls and for each kind of bad request. A second test builds random arguments
 * for every registered call, damages half of the lines and demands a readable answer to each. Both
 * fill the console through add_all_calls, and the first adds a call of its own that has to wait.
 */
#include "console/console.h"

#include <gtest/gtest.h>

#include <random>

#include "console/calls.h"
#include "core/json.h"
#include "core/log.h"
#include "core/testing/test_host.h"
#include "core/wait.h"

namespace {

Task<int64_t> doubled_later(int64_t number) {
  // Waits a frame before it answers, so a result of 42 for 21 shows that the console runs a task
  // to its end and does not answer early.
  co_await next_frame();
  co_return 2 * number;
}

TEST(Console, TellsWhatACallChanged) {
  Console console;
  add_all_calls(console);
  console.add("later", &doubled_later);
  // A whole number written as 2.0 does not fit an int64_t, and neither do too many or missing
  // arguments. An unknown name, args that are no array and broken JSON each have their own
  // message.
  const std::pair<const char*, const char*> kCases[] = {
      {R"({"call":"later","args":[21]})", R"({"result":42})"},
      {R"({"call":"Xoshiro128SS.get_raw_draw_count","args":[{"state":["00000001","00000000","00000000","00000000"],"raw_draw_count":7}]})",
       R"({"result":7})"},
      {R"({"call":"later","args":[2.0]})", R"({"error":"the arguments do not fit this call"})"},
      {R"({"call":"later","args":[1,2]})", R"({"error":"the arguments do not fit this call"})"},
      {R"({"call":"later"})", R"({"error":"the arguments do not fit this call"})"},
      {R"({"call":"earlier","args":[]})", R"({"error":"unknown call: earlier"})"},
      {R"({"call":"later","args":3})", R"({"error":"args must be an array"})"},
      {"{", R"({"error":"no valid JSON: expected a member name"})"},
  };
  // Compares the text of the whole line, so spacing and member names in the answer count too.
  for (const auto& [request, answer] : kCases) EXPECT_EQ(console.answer_line(request), answer);
}

// A value of any kind, often one that looks like what a rule expects.
Value random_value(std::mt19937& random, int depth) {
  // Words, operators and keys that rules know let a random value get past the first checks and
  // reach deeper code. The largest and smallest integers are there for sums that could overflow.
  static const std::vector<Value> kPlain = {nullptr,
                                            true,
                                            false,
                                            0,
                                            1,
                                            -1,
                                            2.5,
                                            10000,
                                            INT64_MAX,
                                            INT64_MIN,
                                            "",
                                            "a",
                                            "event",
                                            "const",
                                            "add",
                                            "stat",
                                            "floor_div",
                                            "all",
                                            "compare",
                                            "eq",
                                            "set_flag",
                                            "add_int",
                                            "gold",
                                            "00000001",
                                            "01234567-89abcdef-fedcba98-76543210",
                                            "{\"checksum\":1}",
                                            Value::array(),
                                            Object{}};
  static const std::vector<std::string> kNames = {
      "op",          "value",   "left",           "right",     "key",      "type",       "sequence",
      "state",       "streams", "conditions",     "condition", "run_seed", "checkpoint", "checksum",
      "stats",       "flags",   "raw_draw_count", "bp",        "divisor",  "id",         "weight",
      "$varen_int64"};
  // At depth 0 the value is plain, which ends the recursion; above that it is plain one time in
  // three.
  if (depth == 0 || random() % 3 == 0) return kPlain[random() % kPlain.size()];
  Value made = random() % 2 ? Value(Object{}) : Value::array();
  // Makes 0 to 4 entries. An object may end up with fewer, since a name drawn twice replaces its
  // earlier value.
  for (size_t i = random() % 5; i > 0; --i) {
    Value inner = random_value(random, depth - 1);
    if (made.is_array())
      made.push(std::move(inner));
    else
      made.set(kNames[random() % kNames.size()], std::move(inner));
  }
  return made;
}

TEST(Console, NoInputEndsIt) {
  const TestHost world;  // some calls save
  Log::redirect([](Log::Level, const std::string&) {});
  Console console;
  add_all_calls(console);
  const std::vector<std::string> names = console.names();
  // A fixed seed gives the same sequence in each run, so a failing line comes up again.
  std::mt19937 random(1);
  for (int i = 0; i < 100000; ++i) {
    Value args = Value::array();
    // 0 to 5 arguments, often the wrong number or kind for the call that is drawn below.
    for (size_t count = random() % 6; count > 0; --count) args.push(random_value(random, 4));
    std::string line =
        Json::write(Object{{"call", names[random() % names.size()]}, {"args", std::move(args)}});
    // Of every four lines one is cut short, perhaps to nothing, and one has a single byte
    // replaced, perhaps by one that is no valid text. The other two stay whole, so that calls are
    // really reached.
    if (i % 4 == 0) line.resize(random() % line.size());
    if (i % 4 == 1) line[random() % line.size()] = static_cast<char>(random());
    const Json::Parsed answer = Json::parse(console.answer_line(line), Json::Numbers::kExact);
    // An error is as good as a result here; what counts is that each line gets an answer that is
    // valid JSON itself. The line is printed so that it can be tried alone.
    ASSERT_TRUE(answer.ok && (answer.value.has("result") || answer.value.has("error"))) << line;
  }
  Log::redirect({});
}

}  // namespace
