/*
 * Sets up the ground for tests of rooms: the content of a small campaign, a chapter whose
 * expedition stands in one room of the test's choosing, and the steps of entering it and taking an
 * option. in_room() builds the state by hand, entered() runs RoomResolver::begin on it and
 * choose() runs RoomResolver::choose on the result. Both steps start a new generator from one
 * seed, so a test gives the same result each time.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "services/documents/exploration_state.h"
#include "services/rooms/room_resolver.h"
#include "services/saves/testing/played.h"

// The prince in a single room of a dungeon of the small campaign.
class RoomFixture : public testing::Test {
 protected:
  static constexpr const char* kSeed = "0123456789abcdeffedcba9876543210";
  // The id begins with the exploration's id and names floor 2, in keeping with the state that
  // in_room() builds.
  static constexpr const char* kRoom = "room-instance/exploration/run-a1/0003/floor-0002/main-02";

  // Loading gives a list of errors, and a list that isn't empty fails the test before its body
  // runs.
  RoomFixture() { EXPECT_EQ(ChosenContent::use("tests/fixtures/campaign", true), Value::array()); }

  static const ContentDB& content() { return KeptObject<ContentDB>::get(); }

  // A chapter whose expedition stands in a room of that kind and definition.
  static Value in_room(const std::string& kind,
                       const Value& definition = Object{{"id", "room_ch1_test"}}) {
    Value exploration =
        ExplorationState::create("exploration/run-a1/0003", "dungeon", "dungeon_ch1_goblin_camp",
                                 "campaign-test-1", 1, 3, Object{}, Object{});
    exploration.set("status", "active");
    exploration.set("current_floor", 2);
    // Stamina is 10 of 16, which leaves 6 to recover. Tests of stamina count on these numbers.
    exploration.set("stamina", "maximum", 16);
    exploration.set("stamina", "current", 10);
    exploration.set("current_room_instance_id", kRoom);
    // The node keeps a copy of the definition, so a test can invent a room that the campaign's
    // content doesn't have. A definition without an id goes by the default one.
    exploration.set("current_floor_graph", "nodes", kRoom,
                    Object{{"instance_id", kRoom},
                           {"room_id", definition.text_or("id", "room_ch1_test")},
                           {"room_kind", kind},
                           {"status", "unvisited"},
                           {"definition_snapshot", definition}});
    Value chapter = played::run_on_day(3)["chapter1"];
    chapter.set("exploration", exploration);
    return chapter;
  }
  // The same with the room entered.
  static Value entered(const Value& chapter, const Value& domain = Object{}) {
    RngService rng(kSeed);
    const Value answer =
        RoomResolver::begin(content(), chapter, chapter["exploration"], domain, Object{}, &rng);
    EXPECT_TRUE(answer.flag("ok")) << answer.text("error");
    EXPECT_EQ(answer["chapter1"]["exploration"], answer["exploration"]);
    return answer["chapter1"];
  }
  // Returns the whole answer without checking it, because many tests want the error.
  static Value choose(const Value& chapter, const std::string& option,
                      const Value& domain = Object{}) {
    RngService rng(kSeed);
    return RoomResolver::choose(content(), rng, chapter, chapter["exploration"], option, domain);
  }
  static std::string status_of(const Value& chapter) {
    return chapter["exploration"]["current_floor_graph"]["nodes"][kRoom].text("status");
  }
};
