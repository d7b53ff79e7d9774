/*
 * Readies the content for a test and turns one shared starting chapter into what the build tests
 * examine. A chapter is resolved either into the profile of the prince alone, or into a request
 * with his whole party, which then becomes a battle input. The helpers are static and read the
 * content that the constructor has chosen, so they belong inside a running test.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/chapter1_state.h"

// Builds and battles with a small bundle of content.
class BuildFixture : public testing::Test {
 protected:
  static constexpr const char* kSeed = "0123456789abcdeffedcba9876543210";

  BuildFixture() { EXPECT_EQ(ChosenContent::use("tests/fixtures/builds", true), Value::array()); }

  static const ContentDB& content() { return KeptObject<ContentDB>::get(); }

  // A prince of the first morning who can summon.
  static Value chapter() {
    Value chapter = Chapter1State::create();
    const Value skills = Value::array({"skill_ch1_bolt", "skill_ch1_call_wisp"});
    chapter.set("prince", "learned_skill_ids", skills);
    chapter.set("prince", "equipped_skill_ids", skills);
    return chapter;
  }

  static Value profile(const Value& chapter) {
    return RuntimeBuildResolver::resolve_prince(content(), chapter)["profile"];
  }

  static Value request(const std::string& encounter_id, const Value& chapter) {
    const Value party = RuntimeBuildResolver::build_player_units(content(), chapter);
    return Object{{"battle_id", "battle/run-a1/0001"},
                  {"encounter_id", encounter_id},
                  {"player_units", party["player_units"]},
                  {"flags", Object{}}};
  }

  // The input of a battle, or the failure.
  static Value build(const Value& request) {
    // A new generator with the same seed on each call keeps results repeatable and free of earlier
    // draws.
    RngService rng(kSeed);
    const Value built = BattleInputBuilder::build(content(), request, rng);
    // A failure comes back whole, so a caller can tell it by its error key.
    return built.flag("ok") ? built["battle_input"] : built;
  }

  static Value unit(const Value& input, const std::string& instance_id) {
    for (const Value& unit : input["units"]) {
      if (unit.text("instance_id") == instance_id) return unit;
    }
    return {};
  }
};
