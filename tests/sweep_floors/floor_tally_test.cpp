#include "sweep_floors/floor_tally.h"

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"

namespace {

TEST(FloorTally, TellsHowOftenRoomsAppearAndWhatFails) {
  ASSERT_EQ(ChosenContent::use("tests/fixtures/floors", true), Value::array());
  ContentDB& content = KeptObject<ContentDB>::get();
  // The fortress has nothing to fight on its fourth floor.
  Value bundle = content.export_bundle();
  const Value dungeons = bundle["catalogs"]["dungeons"]["definitions"];
  for (size_t i = 0; i < dungeons.size(); ++i) {
    if (dungeons[i].text("id") != "dungeon_ch2_ogre_fortress") continue;
    bundle.set("catalogs", "dungeons", "definitions", i, "room_pools_by_depth", "4",
               Value::array({"room_ch2_fort_treasury"}));
  }
  content.load_unchecked(bundle);

  FloorTally tally;
  tally.add_run(content, 0);
  FloorTally other;
  other.add_run(content, 1);
  tally.add(other);
  EXPECT_TRUE(tally.has_failures());
  // Whom the prisoner has taught his skill does not meet him again.
  int64_t prisoners = 0;
  const Value camp = tally.document()["dungeon_ch1_goblin_camp"];
  for (const auto& [depth, count] : camp["rooms"]["room_ch1_goblin_prisoner"].members()) {
    prisoners += count.as_int();
  }
  EXPECT_EQ(prisoners, 2);
  const std::string report = tally.report(content);
  EXPECT_NE(
      report.find("\ndungeon_ch2_ogre_fortress\n"
                  "  floor 4 fails in 2 runs, such as 00000000-00000000-00000000-00000000: "
                  "exit guard needs an ordinary battle room (guard_combat_pool)\n"
                  "  on 100 floors at depth                          1    2    3    4    5    6\n"
                  "  room_ch2_fort_bridge                          100  100  100    .  100  100\n"),
      report.npos)
      << report;
}

}  // namespace
