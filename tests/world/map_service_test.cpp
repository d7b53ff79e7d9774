/*
 * Checks single moves and the map drawn for a chapter. A refused move gives one reason, even where
 * several hold, and the map has to agree with the list of destinations on how many places can be
 * reached.
 */
#include "services/world/map_service.h"

#include "world/world_fixture.h"

namespace {

using MapServiceTest = WorldFixture;

TEST_F(MapServiceTest, TellsWhereARoadLeadsAndWhatItTakes) {
  const Value here = chapter();
  const Value move = MapService::preview_move(content(), here, "map_ch1_refugee_settlement");
  EXPECT_TRUE(move.flag("enabled") && move["time_cost"] == 3);
  const std::pair<const char*, const char*> refused[] = {
      {"map_ch1_temporary_base", "same_location"},
      {"map_ch1_adventurer_guild", "not_adjacent"},
      {"map_ch2_town", "inactive_chapter"}};
  for (const auto& [target, code] : refused) {
    EXPECT_EQ(MapService::preview_move(content(), here, target).text("code"), code);
  }
  const Value late = MapService::preview_move(content(), changed(here, "time_current", 2),
                                              "map_ch1_refugee_settlement");
  EXPECT_EQ(late["disabled_reason"], "insufficient_time");
  // The road takes 3 and 2 are left, so 1 is missing.
  EXPECT_EQ(late["time_shortfall"], 1);
  // Two obstacles hold at once, and the pending resolution is told before the lack of time.
  const Value held_up = changed(changed(here, "time_current", 2), "resolution_pending", true);
  EXPECT_EQ(MapService::preview_move(content(), held_up, "map_ch1_refugee_settlement")
                .text("disabled_reason"),
            "resolution_pending");
}

TEST_F(MapServiceTest, DrawsEachRoadOnceAndEachPlaceOfTheChapter) {
  for (const auto& [day, places] : {std::pair(3, 4u), std::pair(9, 5u), std::pair(17, 6u)}) {
    const Value graph = MapService::graph_model(content(), chapter(day));
    EXPECT_EQ(graph["nodes"].size(), places);
    // A ring has as many roads as places; listing a road from both of its ends would double the
    // number.
    EXPECT_EQ(graph["edges"].size(), places);  // they lie in a ring
    size_t reachable = 0;
    for (const Value& node : graph["nodes"]) {
      // The place he stands on is no destination, so it is left out even if it is enabled.
      reachable += node.flag("enabled") && !node.flag("current");
      EXPECT_EQ(node.flag("adjacent"), node.flag("enabled") && !node.flag("current"));
    }
    EXPECT_EQ(reachable, MapService::list_destinations(content(), chapter(day)).size());
  }
}

}  // namespace
