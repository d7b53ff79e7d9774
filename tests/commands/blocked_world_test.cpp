/*
 * Sends every command of one table into every blocked state of another. For each state a run is
 * prepared and brought into that state, and before each command the same run is stored again, so
 * the commands don't influence each other. A refusal has to leave the stored run equal to what it
 * was, bring a readable error and, where the state lists one, a certain code. A command added to
 * the first table is therefore tried in all states without further rows.
 */
#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>

#include "console/testing/test_game.h"
#include "core/finish.h"
#include "core/succeed.h"
#include "services/commands/chapter1_service.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/stories/dragon_quest_rules.h"

namespace {

// Every command, as somebody in the first chapter would send it.
const std::map<std::string,
               std::function<Task<Value>(Chapter1Service&, const std::string& location)>>
    kCommands = {
        {"acknowledge_guild_fee_notice",
         [](auto& world, const auto&) { return world.acknowledge_guild_fee_notice(); }},
        {"acknowledge_result",
         [](auto& world, const auto&) { return world.acknowledge_result("feedback/99"); }},
        {"next_day", [](auto& world, const auto&) { return world.next_day(); }},
        {"choose_world_level_up",
         [](auto& world, const auto&) { return world.choose_world_level_up("upgrade_none"); }},
        {"preview_move",
         [](auto& world, const auto&) { return world.preview_move("map_ch3_gate"); }},
        {"move_to",
         [](auto& world, const auto&) { return world.move_to("map_ch1_refugee_settlement"); }},
        {"confirm_move",
         [](auto& world, const std::string& location) {
           // The goal has to differ from where the prince stands, whatever the state did with him.
           // From the base he goes to the settlement, and from anywhere else to the base, with his
           // true location handed over as the second argument.
           return world.confirm_move(location == "map_ch1_temporary_base"
                                         ? "map_ch1_refugee_settlement"
                                         : "map_ch1_temporary_base",
                                     location, 3);
         }},
        {"open_location_panel",
         [](auto& world, const auto&) { return world.open_location_panel(); }},
        {"close_location_panel",
         [](auto& world, const auto&) { return world.close_location_panel(); }},
        {"start_side_quest",
         [](auto& world, const auto&) { return world.start_side_quest("event_ch1_hearn_h1"); }},
        {"close_current_event",
         [](auto& world, const auto&) { return world.close_current_event(); }},
        {"choose_event_option",
         [](auto& world, const auto&) { return world.choose_event_option("nothing"); }},
        {"recover_pending_event_battle",
         [](auto& world, const auto&) { return world.recover_pending_event_battle(); }},
        {"retry_failed_battle",
         [](auto& world, const auto&) { return world.retry_failed_battle(); }},
        {"complete_event_battle",
         [](auto& world, const auto&) { return world.complete_event_battle(); }},
        {"open_dialogue", [](auto& world, const auto&) { return world.open_dialogue("nobody"); }},
        {"advance_dialogue",
         [](auto& world, const auto&) {
           // This conversation has not been opened by the test, so with nothing in the way the
           // answer is "stale_dialogue". While a result waits, the code is "dialogue_blocked"
           // instead.
           return world.advance_dialogue("speaker_cook", "cook_hello", "ask");
         }},
        {"open_chapter2_dialogue",
         [](auto& world, const auto&) { return world.open_chapter2_dialogue("C2-N-KARL"); }},
        {"advance_chapter2_dialogue",
         [](auto& world, const auto&) { return world.advance_chapter2_dialogue("NOTHING"); }},
        {"donate_beggar",
         [](auto& world, const auto&) { return world.donate_beggar("beggar_ch4_1"); }},
        {"answer_dragon_help",
         [](auto& world, const auto&) { return world.answer_dragon_help(true); }},
        {"enter_dragon_valley",
         [](auto& world, const auto&) { return world.enter_dragon_valley(); }},
        {"leave_dragon_valley",
         [](auto& world, const auto&) { return world.leave_dragon_valley(); }},
        {"offer_dragon_relics",
         [](auto& world, const auto&) { return world.offer_dragon_relics("dragon-offering/1"); }},
        {"start_dragon_guardian",
         [](auto& world, const auto&) { return world.start_dragon_guardian(); }},
        {"use_service",
         [](auto& world, const auto&) { return world.use_service("service_ch1_base_rest"); }},
        {"sell_equipment",
         [](auto& world, const auto&) {
           return world.sell_equipment("equipment/run-start/armor");
         }},
        {"sell_equipment_batch",
         [](auto& world, const auto&) {
           return world.sell_equipment_batch(Value::array({"equipment/run-start/armor"}));
         }},
        {"switch_partner", [](auto& world, const auto&) { return world.switch_partner(""); }},
        {"save_default_formation",
         [](auto& world, const auto&) {
           return world.save_default_formation(
               Object{{"unit_ch1_prince", Object{{"row", "front"}, {"column", "left"}}}});
         }},
        {"equip_item",
         [](auto& world, const auto&) { return world.equip_item("equipment/run-start/armor"); }},
        {"set_equipped_skills",
         [](auto& world, const auto&) {
           return world.set_equipped_skills(Value::array({"skill_ch1_prince_royal_thrust"}));
         }},
};

using Codes = std::map<std::string, std::string>;

// What can hold the prince up, and how that is told where a screen acts on it.
struct Blocked {
  // Stands only in the failure messages, after the name of the command.
  const char* state;
  // The day that the run is made for, before the block is applied to it.
  int64_t day;
  // Brings the run into the state. It may edit `run` alone, as the test stores it afterwards. If
  // it plays through the service, it has to store the run first and copy the outcome back into
  // `run`, or the commands would start from the state before the block.
  std::function<void(TestGame& game, Chapter1Service& world, Value& run)> block;
  // The expected code by command name. A listed command must be refused with just this code, while
  // one that isn't listed may succeed, or be refused with another code. The name has to match a
  // key of kCommands, because other names are not looked up.
  Codes codes;
};

// Leaves a finished result that nobody has acknowledged. It touches `run` only, so neither the
// game nor the service needs to know of it yet. The command table acknowledges "feedback/99",
// which is not the receipt waiting here, and so "stale_result" is expected.
void wait_for_receipt(TestGame& game, Chapter1Service&, Value& run) {
  run.change("chapter1", [&](Value& chapter) {
    InteractionFeedback::begin(chapter, "Rest", "rest");
    InteractionFeedback::finish(chapter, "", "Better.");
    InteractionFeedback::seal(chapter, game.content());
  });
}

// Lets the prince walk into an event instead of writing one by hand. The service works on the
// stored game, so the run is stored before the walk and read back after it. The walk begins at the
// base, where the run must have him, and `succeed` keeps a refused walk from going unnoticed.
void present_event(TestGame& game, Chapter1Service& world, Value& run) {
  game.begin(run);
  succeed(finish(world.confirm_move("map_ch1_refugee_settlement", "map_ch1_temporary_base", 3)));
  run = game.run();
}

// The order of the rows doesn't matter, as each is played in a game of its own. The last row
// blocks nothing: it holds refusals that come from the command itself, such as
// "confirmation_required" for a bare move_to, or from something that isn't there, such as an event
// to close.
const Blocked kBlocked[] = {
    {"a result to look at",
     3,
     wait_for_receipt,
     {{"acknowledge_result", "stale_result"},
      {"next_day", "flow_blocked"},
      {"confirm_move", "result_confirmation"},
      {"start_side_quest", "result_confirmation"},
      {"use_service", "service_unavailable"},
      {"switch_partner", "service_unavailable"},
      {"save_default_formation", "flow_blocked"},
      {"equip_item", "equipment_blocked"},
      {"set_equipped_skills", "skills_blocked"},
      {"open_dialogue", "dialogue_blocked"},
      {"advance_dialogue", "dialogue_blocked"},
      {"donate_beggar", "beggar_unavailable"},
      {"answer_dragon_help", "dragon_flow_blocked"}}},
    {"an upgrade to choose",
     3,
     [](TestGame& game, Chapter1Service& world, Value& run) {
       // Experience alone doesn't put the choice before the prince. The snapshot does so on the
       // stored run, which is why the run is stored, looked at and then replaced by the document
       // of the answer.
       run.set("chapter1", "prince", "xp", 30);
       game.begin(run);
       run = finish(world.snapshot())["document"];
     },
     {{"choose_world_level_up", "invalid_upgrade_selection"},
      {"confirm_move", "pending_level_up"},
      {"open_location_panel", "pending_level_up"},
      {"start_side_quest", "pending_level_up"}}},
    {"an expedition",
     3,
     [](TestGame& game, Chapter1Service&, Value& run) {
       // The expedition comes as a new run made from the old one, so the result has to be
       // assigned. Storing it is left to the test.
       run = played::with_expedition(run, game.content(), "dungeon_ch1_goblin_camp", 1);
     },
     {{"choose_world_level_up", "choice_missing"},
      {"next_day", "flow_blocked"},
      {"confirm_move", "exploration_active"},
      {"open_location_panel", "location_panel_blocked"},
      {"start_side_quest", "event_already_open"},
      {"advance_chapter2_dialogue", "dialogue_blocked"},
      {"donate_beggar", "beggar_unavailable"}}},
    {"an event",
     3,
     present_event,
     {{"next_day", "flow_blocked"},
      {"confirm_move", "mandatory"},
      {"open_location_panel", "location_panel_blocked"},
      {"close_location_panel", "presented_event_must_resolve"},
      {"close_current_event", "presented_event_must_resolve"},
      {"choose_event_option", "unknown_option"},
      {"start_side_quest", "event_already_open"}}},
    {"an event after the last of the time",
     3,
     [](TestGame& game, Chapter1Service& world, Value& run) {
       // Must be set before the walk, which uses up the time that is left. The same event is then
       // open as in the row above, but confirm_move is refused with "pending_day_end" instead of
       // "mandatory".
       run.set("chapter1", "time_current", 3);
       present_event(game, world, run);
     },
     {{"next_day", "flow_blocked"}, {"confirm_move", "pending_day_end"}}},
    {"a battle that was fought",
     3,
     [](TestGame& game, Chapter1Service& world, Value& run) {
       // The move below names the base as its origin, so the prince is put there first.
       run.set("chapter1", "location_id", "map_ch1_temporary_base");
       game.begin(run);
       succeed(
           finish(world.confirm_move("map_ch1_wilderness_depths", "map_ch1_temporary_base", 3)));
       // Fights the battle but doesn't complete it, so that its outcome stays in the run. This is
       // the gap in which moving on is refused with "resolution_pending".
       succeed(finish(world.choose_event_option("fight")));
       run = game.run();
       // A failed assertion ends only this function, not the test that called it, so the commands
       // would still be sent.
       ASSERT_TRUE(run["battle_in_progress"].is_object());
     },
     {{"confirm_move", "resolution_pending"},
      {"choose_event_option", "event_unavailable"},
      {"retry_failed_battle", "failed_battle_missing"}}},
    {"the first pursuer",
     7,
     [](TestGame& game, Chapter1Service& world, Value& run) {
       // On day 7, asking for the next day brings up the pursuer. The run is taken from the
       // answer, and moving is refused from then on with "day7_pursuer".
       game.begin(run);
       run = finish(world.next_day())["document"];
     },
     {{"next_day", "flow_blocked"}, {"confirm_move", "day7_pursuer"}}},
    {"a conversation",
     9,
     [](TestGame&, Chapter1Service&, Value& run) {
       // Written straight into the run. This works because the test closes an open conversation
       // before it applies the block, not after it. The day inside is the same as the day of the
       // row.
       run.set("chapter2", "world_dialogue",
               Object{{"root_id", "C2-N-COOK"},
                      {"node_id", "C2-N-COOK"},
                      {"day", 9},
                      {"location_id", "map_ch2_relay"}});
     },
     {{"next_day", "dialogue_pending"},
      {"confirm_move", "dialogue_pending"},
      {"sell_equipment", "dialogue_pending"},
      {"sell_equipment_batch", "dialogue_pending"},
      {"open_chapter2_dialogue", "dialogue_blocked"},
      {"advance_chapter2_dialogue", "dialogue_choice_unavailable"},
      {"donate_beggar", "beggar_unavailable"}}},
    {"the last evening",
     21,
     [](TestGame& game, Chapter1Service& world, Value& run) {
       // The same step as for the first pursuer, but on day 21, where panel, side quests and sales
       // are held up by "chapter3_milestone".
       game.begin(run);
       run = finish(world.next_day())["document"];
     },
     {{"next_day", "flow_blocked"},
      {"open_location_panel", "chapter3_milestone"},
      {"start_side_quest", "chapter3_milestone"},
      {"sell_equipment", "chapter3_milestone"}}},
    {"the dragon's valley",
     17,
     [](TestGame&, Chapter1Service&, Value& run) {
       // The rules supply the quest's state for this very run, and only the stage is changed, so
       // the other fields needn't be spelled out here. Stage and location are set together, to
       // have the prince in the valley while it is unlocked.
       Value quest = DragonQuestRules::_state(run["chapter1"], run.text("run_id"))["quest"];
       quest.set("stage", "valley_unlocked");
       run.set("chapter1", "flags", "dragon_quest", quest);
       run.set("chapter1", "location_id", DragonQuestRules::VALLEY);
     },
     {{"next_day", "flow_blocked"},
      {"open_chapter2_dialogue", "dialogue_blocked"},
      {"offer_dragon_relics", "dragon_offering_unavailable"}}},
    {"nothing",
     3,
     [](TestGame&, Chapter1Service&, Value&) {},
     {{"move_to", "confirmation_required"},
      {"preview_move", "inactive_chapter"},
      {"acknowledge_guild_fee_notice", "notice_unavailable"},
      {"close_current_event", "event_missing"},
      {"choose_event_option", "event_unavailable"},
      {"recover_pending_event_battle", "battle_context_missing"},
      {"complete_event_battle", "battle_not_resolved"},
      {"start_side_quest", "sidequest_unavailable"},
      {"open_dialogue", "speaker_unavailable"},
      {"advance_dialogue", "stale_dialogue"},
      {"open_chapter2_dialogue", "dialogue_blocked"},
      {"advance_chapter2_dialogue", "chapter2_dialogue_unavailable"},
      {"donate_beggar", "unknown_beggar"}}},
};

// Whatever is refused leaves the run as it was, down to the file.
TEST(BlockedWorldTest, RefusesWithoutChangingAnything) {
  // Game and service are made anew for each state, so nothing that one row has stored reaches the
  // next.
  for (const Blocked& blocked : kBlocked) {
    TestGame game("tests/fixtures/campaign");
    Chapter1Service world(&game.saves(), &game.content());
    Value run = played::run_on_day(blocked.day);
    run.set("chapter1", "intro_seen", true);
    game.begin(run);
    // Goes on with the document of the snapshot, as looking at the world can add to the run. The
    // row with the upgrade depends on the same effect.
    run = finish(world.snapshot())["document"];
    // A run may open with a conversation. It is left before the block is applied, or it would be a
    // second reason for refusals and hide the one under test.
    if (ChapterContext::has_open_dialogue(run)) {
      run = finish(world.advance_chapter2_dialogue("LEAVE"))["document"];
    }
    blocked.block(game, world, run);
    // A copy, because the row is const and operator[] of a map is not.
    Codes codes = blocked.codes;
    for (const auto& [name, command] : kCommands) {
      const std::string what = name + std::string(" during ") + blocked.state;
      // Stored again for each command, since one that succeeded before may have changed the game.
      game.begin(run);
      // Read back from the game rather than taken from `run`, so that two stored runs are compared
      // below.
      const Value before = game.run();
      const Value answer = finish(command(world, before["chapter1"].text("location_id")));
      if (answer.flag("ok")) {
        // Success is fine unless the state lists a code for the command. The checks below are for
        // refusals and are skipped then.
        EXPECT_FALSE(codes.contains(name)) << what << " is not refused";
        continue;
      }
      // Compares the whole run and not only the chapter, so that a refusal which saves a small
      // change elsewhere is caught too.
      EXPECT_EQ(game.run(), before) << what;
      const std::string error = answer.text("error");
      // The error is meant to be read. Neither an empty one nor a bare identifier beginning with
      // "text_code_" will do.
      EXPECT_FALSE(error.empty() || error.starts_with("text_code_")) << what << ": " << error;
      if (codes.contains(name)) {
        EXPECT_EQ(answer.text("code"), codes[name]) << what;
      }
      if (answer.has("document")) {
        // Not each refusal brings a document. If one does, only its gold is held against the
        // stored run.
        EXPECT_EQ(answer["document"]["chapter1"]["gold"], before["chapter1"]["gold"]) << what;
      }
    }
  }
}

}  // namespace
