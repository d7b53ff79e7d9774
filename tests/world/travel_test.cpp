/*
 * Checks what an arrival brings: the event that is met, the dungeons that open and the side quests
 * on offer. The helper puts the run at a place with an arrival pending and lets Travel work on it,
 * so results are found both in the returned value and in the run. EventResolver is also called by
 * itself; there the changed chapter comes back in the result and has to be passed on.
 */
#include "services/world/travel.h"
#include "core/succeed.h"

#include "core/log.h"
#include "services/rooms/event_resolver.h"
#include "world/world_fixture.h"

namespace {

class TravelTest : public WorldFixture {
 protected:
  static Value arrive(const ContentDB& content, const std::string& map_id, Value& run) {
    run.set("chapter1", "location_id", map_id);
    run.set("chapter1", "arrival_resolution_pending", true);
    RngService rng;
    // The generator goes on from the streams stored in the run, so equal runs draw the same.
    rng.import_state(run["rng_streams"]);
    return Travel::arrive(content, rng, run);
  }
};

TEST_F(TravelTest, MeetsTheSameEventAgainAndNeverTwo) {
  Value run = played::run_on_day(3);
  Value again = run;
  EXPECT_EQ(arrive(content(), "map_ch1_refugee_settlement", run)["arrival_status"],
            "mandatory_presented");
  succeed(arrive(content(), "map_ch1_refugee_settlement", again));
  // The whole run is compared, random streams included, so an arrival must not depend on anything
  // outside it.
  EXPECT_EQ(run, again);
  const Value event = run["chapter1"]["current_event"];
  EXPECT_EQ(event["event_id"], "event_ch1_ailin_d1");
  // The id is made of the event, the day in two digits, the map and a counter in four digits,
  // which keeps it the same when the arrival is repeated.
  EXPECT_EQ(event["instance_id"], "event/ch1_ailin_d1/day-03/ch1_refugee_settlement/0000");
  EXPECT_EQ(run["generated_results"]["events"][event.text("instance_id")], event);
  EXPECT_FALSE(run["chapter1"].flag("location_panel_open", true));
}

// Two events of which none can be drawn, since neither weighs anything.
TEST_F(TravelTest, GoesOnWhereAnEventCannotBeDrawn) {
  ContentDB broken;
  change_content(broken, "maps", "map_ch1_wilderness_depths", "arrival_random_ids",
                 Value::array({"event_ch1_wild_bad_likeness", "event_ch1_wild_bad_likeness"}));
  Value run = played::run_on_day(3);
  std::string told;
  const Log::Sink before =
      Log::redirect([&](Log::Level, const std::string& message) { told += message; });
  const Value arrived = arrive(broken, "map_ch1_wilderness_depths", run);
  // The sink writes into told, which lives only as long as this test, so the earlier sink has to
  // be back before the test ends.
  Log::redirect(before);
  EXPECT_TRUE(arrived.flag("open_location_panel"));
  EXPECT_TRUE(run["chapter1"]["current_event"].is_null());
  // The arrival counts as settled even without an event. Falling back on true makes an absent flag
  // fail here as well.
  EXPECT_FALSE(run["chapter1"].flag("arrival_resolution_pending", true));
  EXPECT_NE(told.find("map_ch1_wilderness_depths"), told.npos);
}

TEST_F(TravelTest, OpensTheDungeonsAtTheGuild) {
  Value run = played::run_on_day(5);
  run.set("chapter1", "dungeons", "bone_unlock_guaranteed", true);
  const Value first =
      EventResolver::apply_pre_event_systems(run["chapter1"], "map_ch1_adventurer_guild");
  EXPECT_EQ(first["arrival_context"], (Object{{"first_guild_arrival", true},
                                              {"first_settlement_arrival", false},
                                              {"bone_guarantee_applied", true}}));
  const Value dungeons = first["chapter1"]["dungeons"];
  EXPECT_TRUE(dungeons.flag("goblin_unlocked") && dungeons.flag("bone_unlocked"));
  // A second arrival leaves the chapter as it is; the context alone tells it from the first.
  const Value second =
      EventResolver::apply_pre_event_systems(first["chapter1"], "map_ch1_adventurer_guild");
  EXPECT_EQ(second["chapter1"], first["chapter1"]);
  EXPECT_FALSE(second["arrival_context"].flag("first_guild_arrival"));

  Value wolf = changed(chapter(3), "series.gray_wolf.status", "abandoned");
  wolf.set("series", "gray_wolf", "ruins_state", "scheduled");
  wolf.set("series", "gray_wolf", "abandoned_day", 2);
  // The wolves were abandoned on day 2. One day later the ruins are still scheduled, two days
  // later they have expired.
  for (const auto& [day, state] : {std::pair(3, "scheduled"), std::pair(4, "expired")}) {
    const Value arrived =
        EventResolver::apply_pre_event_systems(changed(wolf, "day", day), "map_ch1_temporary_base");
    EXPECT_EQ(arrived["chapter1"]["series"]["gray_wolf"]["ruins_state"], state);
  }
}

// The first chapter's partners still have something to say at the relay.
TEST_F(TravelTest, FindsQuestsWhereTheirPeopleAre) {
  const ContentDB& game = content();
  ASSERT_EQ(ChosenContent::use("content", true), Value::array());
  Value here = chapter(9);
  here.set("series", "hearn", Object{{"state", 3}, {"battle_wins", 2}});
  // Ends up as the last part of the instance id, 0005.
  here.set("arrival_counter", 5);
  // The story has come far enough, but Hearn is not with the prince yet, so there is nothing to
  // offer.
  EXPECT_TRUE(EventResolver::list_available_side_quests(game, here).empty());
  here.set("party", "recruited_partners", "unit_ch1_partner_hearn", "recruited", true);
  here.set("party", "active_partner_id", "unit_ch1_partner_hearn");
  const Value quests = EventResolver::list_available_side_quests(game, here);
  ASSERT_EQ(quests.size(), 1u);
  EXPECT_EQ(quests[0]["event_id"], "event_ch1_hearn_h4");
  RngService rng(played::kRunSeed);
  const Value event =
      EventResolver::create_side_quest_instance(game, rng, here, "event_ch1_hearn_h4");
  EXPECT_EQ(event["event_instance"]["instance_id"], "event/ch1_hearn_h4/day-09/ch2_relay/0005");
}

}  // namespace
