/*
 * Plays three separate weeks day by day with real content and expects the saves along the way to
 * be accepted. The run document is the state that the helpers share: each hands its chapter1 part
 * to a service, puts the answer back and saves, and the next step starts from the document that
 * the save returned. Random streams are rebuilt from that document as well, so a step that draws
 * from them has to leave their new state in it.
 */
#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/finish.h"
#include "core/json.h"
#include "core/succeed.h"
#include "core/testing/test_host.h"
#include "services/builds/level_up_service.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/commands/battle_session_service.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/equipment_selling.h"
#include "services/economy/partner_gifts.h"
#include "services/saves/daily_checkpoint_save_service.h"
#include "services/saves/testing/played.h"

namespace {

// A run that is played on with the game's own content. Whatever the services make of it is saved at
// once, as the game does, and must be accepted.
class PlayedRunTest : public testing::Test {
 protected:
  PlayedRunTest() {
    // An empty array means that the content loaded without errors; anything else would make the
    // later failures misleading.
    EXPECT_EQ(content_errors, Value::array());
    // By now the test has its own host, so the content files remembered before that are put into
    // it here.
    host().resources = content_files;
  }

  static const ContentDB& content() { return KeptObject<ContentDB>::get(); }

  // Goes on with the run as it was saved.
  Value keep() {
    // The document that comes back replaces the run, so whatever saving changed in it is what the
    // next step sees. After a refusal the run stays as it was.
    const Value saved = finish(saves.save("run", run));
    EXPECT_TRUE(saved.flag("ok")) << saved.text("step") << ": " << saved.text("error");
    if (saved.flag("ok")) run = saved["document"];
    return saved;
  }
  void keep_chapter(const Value& answer) {
    ASSERT_TRUE(answer.flag("ok")) << Json::write(answer);
    run.set("chapter1", answer["chapter1"]);
    succeed(keep());
  }
  // Builds a new service from the saved stream states. Draws made with it do not reach the run by
  // themselves: grow() exports the state again after drawing.
  RngService streams() const {
    RngService rng;
    EXPECT_EQ(rng.import_state(run["rng_streams"]), RngService::Status::kOk);
    return rng;
  }

  // Fights one of the encounters there are, by the rules of its chapter.
  void fight(size_t number) {
    const Value encounters = content().get_definitions("encounters");
    // Successive numbers are seven entries apart and wrap round at the end: with 20 encounters,
    // battle 2 takes entry 14 and battle 3 entry 1. The list must not be empty, as its size is the
    // divisor.
    const Value encounter = encounters[number * 7 % encounters.size()];
    const std::string& chapter = encounter.text("chapter");
    // The rules follow the encounter and not the day of the run, so a chapter_3 encounter is
    // fought by chapter 3 rules even in the first week.
    const int64_t rules = chapter == "chapter_3" ? BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION
                          : chapter == "chapter_2"
                              ? BattleInputBuilder::CAMPAIGN_BATTLE_RULES_VERSION
                              : BattleInputBuilder::BATTLE_RULES_VERSION;
    // The whole answer is kept because its participant_map is needed once more after the battle,
    // when the progress is applied.
    const Value party = RuntimeBuildResolver::build_player_units(content(), run["chapter1"]);
    RngService rng = streams();
    BattleSessionService session(&saves, &content(), &rng);
    const Value fought =
        finish(session.start_battle(Object{{"battle_id", "battle/" + std::to_string(number)},
                                           {"encounter_id", encounter["id"]},
                                           {"battle_rules_version", rules},
                                           {"player_units", party["player_units"]},
                                           {"flags", Object{{"first_pursuer_prepared", false}}}},
                                    run));
    ASSERT_TRUE(fought.flag("ok")) << fought.text("step") << ": " << fought.text("error");
    run = fought["document"];
    // The record is taken before the field is cleared, since applying the progress still needs it.
    // Once cleared, the next save holds no battle in progress.
    const Value record = run["battle_in_progress"];
    run.set("battle_in_progress", nullptr);
    keep_chapter(RuntimeBuildResolver::apply_battle_progress(run["chapter1"], record,
                                                             party["participant_map"]));
  }

  // Gains levels and takes an upgrade for each.
  void grow(int64_t xp) {
    const Value granted = LevelUpService::grant_xp(run["chapter1"], xp);
    keep_chapter(granted);
    // The number of levels comes from the answer of grant_xp, which stays the same while the run
    // changes. Two levels give rounds with groups 2 and 1; no level gives none.
    for (int64_t groups = granted.integer("levels_gained"); groups > 0; --groups) {
      Value holder = Object{{"exploration_id", "world/" + run.text("run_id")},
                            {"immediate_progress", Object{{"upgrade_ids", Value::array()}}}};
      RngService rng = streams();
      const Value drawn =
          LevelUpService::generate_choice(content(), rng, run["chapter1"], holder, groups);
      ASSERT_TRUE(drawn.flag("ok")) << Json::write(drawn);
      holder.set("blocking_choice", drawn["choice"]);
      // The open choice and the advanced streams go into the same save, so a run that waits for a
      // choice is examined too. Without the export the next round would draw from the same state
      // again.
      run.set("chapter1", "world_level_up", holder);
      run.set("rng_streams", rng.export_state());
      succeed(keep());
      Value grown = LevelUpService::apply_choice(content(), run["chapter1"], holder,
                                                 drawn["choice"]["candidate_ids"][0].as_text());
      // Both fields are cleared in the answer itself, because keep_chapter() replaces the whole
      // chapter with it.
      grown.set("chapter1", "exploration", nullptr);
      grown.set("chapter1", "world_level_up", nullptr);
      keep_chapter(grown);
    }
  }

  // Finds a piece of equipment and sells it.
  void trade(size_t number) {
    const Value piece = content().get_definitions("equipment")[number];
    run.push("chapter1", "inventory", "equipment_instances",
             Object{{"instance_id", "equipment/found"},
                    {"definition_id", piece["id"]},
                    {"equipment_slot", piece["equipment_slot"]},
                    {"rarity", piece["rarity"]},
                    {"pending", false}});
    // The run is moved to the selling location and saved with the piece in its inventory before
    // the sale is tried.
    run.set("chapter1", "location_id", EquipmentSelling::sell_location(run["chapter1"]));
    succeed(keep());
    keep_chapter(EquipmentSelling::sell_equipment(run["chapter1"], "equipment/found"));
  }

  // Chosen before the test has its own world, which ends earlier than these files.
  const Value content_errors = ChosenContent::use("content", true);
  // Members are set up in the order in which they stand here, so this pointer must stay between
  // the choice of content and the world.
  const Files* const content_files = host().resources;
  TestHost world;
  DailyCheckpointSaveService saves{"phase1"};
  Value run;
};

TEST_F(PlayedRunTest, IsAcceptedAtEveryStepAndComesBackAsItWas) {
  // Each start is followed by seven days, which together cover days 1 to 21 without overlap.
  for (const int64_t first_day : {1, 8, 15}) {
    run = played::run_on_day(first_day);
    run.set("run_id", "run-" + std::to_string(first_day));
    run.erase("chapter1", "flags", "beggar_quest");
    run.set("chapter1", "party", "active_partner_id", "unit_ch1_partner_hearn");
    for (const char* const partner : {"unit_ch1_partner_hearn", "unit_ch1_partner_ailin"}) {
      run.set("chapter1", "party", "recruited_partners", partner, "recruited", true);
    }
    for (int64_t day = first_day; day < first_day + 7; ++day) {
      SCOPED_TRACE(day);
      run.set("chapter1", "day", day);
      run.set("chapter1", "time_current", run["chapter1"]["time_max"]);
      const Value morning = keep();
      EXPECT_TRUE(morning.flag("durable"));
      // A second service reads the save anew, so the comparison is with what was stored and not
      // with what the first one remembers.
      SaveService plain("phase1");
      EXPECT_EQ(finish(plain.load("run"))["document"], run);

      // Day 1 fights battles 2 and 3, day 2 battles 4 and 5, so no battle number comes twice.
      for (const size_t battle : {2 * day, 2 * day + 1}) {
        // A failed assertion inside a helper leaves only that helper. The wrapper ends the test,
        // so that no later step works on a half-changed run.
        ASSERT_NO_FATAL_FAILURE(fight(battle));
        ASSERT_NO_FATAL_FAILURE(grow(30 * day));
      }
      ASSERT_NO_FATAL_FAILURE(trade(day));
      Value chapter = BalanceRevisionRules::death_time(run["chapter1"]);
      PartnerGifts::daily_partners(chapter, day);
      chapter.set("pending_day_end", false);
      // The end of the day is not saved here; the next morning's keep() does that, with the new
      // day and full time already set.
      run.set("chapter1", chapter);
    }
  }
}

}  // namespace
