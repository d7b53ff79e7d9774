#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "core/json.h"
#include "core/testing/changed.h"
#include "services/content/content_db.h"
#include "services/content/content_normal_form.h"
#include "services/content/testing/sample_bundle.h"
#include "services/content_checks/content_validator.h"

namespace {

// Where a definition stands in its bundle: its category and its index, or nothing.
struct Place {
  std::string category;
  int64_t index = -1;
};

Place find_definition(const Value& bundle, const std::string& id) {
  for (const auto& [category, catalog] : bundle["catalogs"].members()) {
    const Value definitions = catalog["definitions"];
    for (size_t i = 0; i < definitions.size(); ++i) {
      if (definitions[i]["id"] == id) return {category, static_cast<int64_t>(i)};
    }
  }
  return {};
}

// Makes one change to a bundle. The way to it may begin with a definition's id.
Value changed_bundle(const Value& bundle, std::string way, const Value& value) {
  const size_t start = way.starts_with("-") ? 1 : 0;
  const size_t end = std::min(way.find('.'), way.size());
  const Place place = find_definition(bundle, way.substr(start, end - start));
  if (place.index >= 0) {
    way.replace(start, end - start,
                "catalogs." + place.category + ".definitions." + std::to_string(place.index));
  }
  return changed(bundle, way, value);
}

// A fault as "code path message", in which a definition is called by its id and not by its place.
std::string told(const Value& error, const Value& bundle) {
  std::string path = error.text("path");
  const size_t catalogs = path.find("catalogs.");
  const size_t index = path.find(".definitions[");
  if (catalogs != path.npos && index != path.npos) {
    const std::string category = path.substr(catalogs + 9, index - catalogs - 9);
    const size_t end = path.find(']', index);
    const int position = std::stoi(path.substr(index + 13, end - index - 13));
    const std::string id = bundle["catalogs"][category]["definitions"][position].text("id");
    if (!id.empty()) path.replace(catalogs, end + 1 - catalogs, id);
  }
  return error.text("code") + " " + path + " " + error.text("message");
}

TEST(ContentChecks, AcceptsTheSamples) {
  for (const Value& bundle : {SampleBundle::chapter_1(), SampleBundle::all_chapters()}) {
    const Value result = ContentValidator::validate_bundle(bundle);
    EXPECT_EQ(Json::write_indented(result["errors"]), "[]");
  }
}

// Each line of the table is one change to a sound bundle, with all faults that it must give:
// ["way", new value, "code path message", ...]. With "..." at its end there are more, which only
// repeat themselves. A line of mere text is a heading.
TEST(ContentChecks, TellsEveryFault) {
  std::ifstream file("tests/content_checks/broken_variants.json");
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  const Json::Parsed variants = Json::parse(text);
  ASSERT_TRUE(variants.ok && !variants.value.empty()) << variants.line << ": " << variants.error;
  const Value first_chapter = SampleBundle::chapter_1();
  const Value all_chapters = SampleBundle::all_chapters();
  for (const Value& variant : variants.value) {
    if (variant.is_text()) continue;
    const std::string way = variant[0].as_text();
    const bool is_late = way.find("ch2_") != way.npos || way.find("ch3_") != way.npos ||
                         way.find("chapter_") != way.npos;
    const Value broken = changed_bundle(is_late ? all_chapters : first_chapter, way, variant[1]);
    const Value normal = ContentNormalForm::of(broken);
    const bool is_open = variant[variant.size() - 1] == "...";
    Value found = Value::array({variant[0], variant[1]});
    for (const Value& error : ContentValidator::validate_bundle(broken)["errors"]) {
      const std::string fault = told(error, normal);
      if (!is_open || variant.contains(fault)) found.push(fault);
    }
    if (is_open) found.push("...");
    EXPECT_EQ(Json::write(variant), Json::write(found));
  }
}

// A fault names the definition or the text that it is about, if there is one.
TEST(ContentChecks, NamesWhatAFaultConcerns) {
  const struct {
    const char* way;
    Value value;
    const char* code;
    Value content_id;
  } kCases[] = {
      {"room_ch1_hall.id", "room_ch1__hall", "illegal_id", "room_ch1__hall"},
      {"equipment_ch1_spear.id", "artifact_ch1_tooth", "duplicate_id", "artifact_ch1_tooth"},
      {"event_ch1_stranger.choices.0.id", "", "illegal_id", nullptr},
      {"room_ch1_fight.encounter_pool.0.encounter_id", "encounter_ch1_lost", "dangling_reference",
       "encounter_ch1_lost"},
      {"room_ch1_hall.text_id", "text_lost", "dangling_reference", "text_lost"},
      {"room_ch1_hall.text_id", "", "dangling_reference", nullptr},
      {"texts.zh_cn.strings.text_Name", "名", "illegal_id", "text_Name"},
      {"artifact_ch1_tooth.coverage", "extension", "formal_scope_violation", "artifact_ch1_tooth"},
      {"skill_ch1_war_cry.battle_effects.6.unit_id", "", "unreferenced_formal_content",
       "unit_ch1_hound"},
  };
  for (const auto& test : kCases) {
    const Value broken = changed_bundle(SampleBundle::chapter_1(), test.way, test.value);
    Value concerned = "no such fault";
    for (const Value& error : ContentValidator::validate_bundle(broken)["errors"]) {
      if (error.text("code") == test.code) concerned = error["content_id"];
    }
    EXPECT_EQ(concerned, test.content_id) << test.way;
  }
}

}  // namespace
