/*
 * Gives the floor tests their content, a ready request and one call that generates a floor from
 * it. The constructor loads the content and gathers log messages in a string; change_definition
 * rewrites the same kept content that generate reads, so a change has to come before the call and
 * lasts until the content is loaded again.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/log.h"
#include "services/floors/floor_graph_generator.h"

// Floors of a small bundle with one dungeon of each kind.
class FloorFixture : public testing::Test {
 protected:
  static constexpr const char* kSeed = "0123456789abcdeffedcba9876543210";

  FloorFixture() {
    EXPECT_EQ(ChosenContent::use("tests/fixtures/floors", true), Value::array());
    Log::redirect([this](Log::Level, const std::string& message) { log += message + "\n"; });
  }
  // The redirection points at this fixture, so it must end while the log string still lives.
  ~FloorFixture() override { Log::redirect({}); }

  static const ContentDB& content() { return KeptObject<ContentDB>::get(); }

  // Loads the content with one of its definitions changed.
  static void change_definition(const char* category, const std::string& id, const Value& fields) {
    Value bundle = content().export_bundle();
    const Value definitions = bundle["catalogs"][category]["definitions"];
    for (size_t i = 0; i < definitions.size(); ++i) {
      // An ID that matches nothing changes nothing and raises no error.
      if (definitions[i].text("id") != id) continue;
      for (const auto& [name, value] : fields.members()) {
        // A field is written whole: a nested object replaces the old one and is not merged with
        // it.
        bundle.set("catalogs", category, "definitions", i, name, value);
      }
    }
    KeptObject<ContentDB>::get().load_unchecked(bundle);
  }

  // Asks for the second floor of the goblins' camp, with other fields written over.
  static Value request(const Value& fields = Object{}) {
    Value request = Object{{"exploration_id", "exploration/run-a1/0003"},
                           {"exploration_type", "dungeon"},
                           {"dungeon_id", "dungeon_ch1_goblin_camp"},
                           {"floor_index", 2},
                           {"strength_stage", 0},
                           {"preboss_elite_count", 0},
                           {"generation_strategy_version", 3}};
    for (const auto& [name, value] : fields.members()) request.set(name, value);
    return request;
  }

  // Makes a new RngService each time, so the same request, seed and content give the same floor
  // again, and earlier calls have no influence.
  static Value generate(const Value& request, const char* seed = kSeed) {
    RngService rng(seed);
    return FloorGraphGenerator::generate(content(), rng, request);
  }

  std::string log;
};
