/*
 * Leads a prince through talks, the battles they start, a beggar's and a dragon's quest, and
 * checks what each answer costs, pays and leaves behind. Most tests share one fixture: begin sets
 * up a day and a place, the helpers send a request to Chapter1Service, and keep copies the game's
 * run into the member run after a success. change goes the other way and begins the game again
 * from that copy, so the copy must be up to date before it is edited. A battle takes two requests,
 * the answer that fights it and complete_event_battle that settles it. The last two tests ask the
 * rules directly, without a service.
 */
#include <gtest/gtest.h>

#include "console/testing/test_game.h"
#include "core/finish.h"
#include "core/succeed.h"
#include "core/text_format.h"
#include "services/commands/chapter1_service.h"
#include "services/descriptions/answer_outlook.h"
#include "services/documents/chapter_context.h"
#include "services/documents/experience.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_texts.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/stories/beggar_quest_rules.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/player_text.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/world_talks.h"

namespace {

// A prince who has time and gold, at any place on any day.
class WorldTalksTest : public testing::Test {
 protected:
  void begin(int64_t day, const char* place) {
    run = played::run_on_day(day);
    run.set("chapter1", "intro_seen", true);
    run.set("chapter1", "location_id", place);
    run.set("chapter1", "gold", 100);
    game.begin(run);
    // The first snapshot of a day may open a morning talk by itself. It is closed here, so that a
    // test starts with no talk open.
    run = finish(service.snapshot())["document"];
    if (ChapterContext::has_open_dialogue(run)) EXPECT_TRUE(answer("LEAVE").flag("ok"));
  }
  // Writes the whole local copy back. Whatever the game has done since the last keep would be
  // lost, so requests sent without keep need run = game.run() first.
  void change(const std::function<void(Value& run)>& how) {
    how(run);
    game.begin(run);
  }
  // After a refusal run stays at the last good state. The answer is passed on unchanged, so calls
  // can be wrapped without losing the error text.
  Value keep(const Value& given) {
    if (given.flag("ok")) run = game.run();
    return given;
  }
  Value talk_to(const char* root) { return keep(finish(service.open_chapter2_dialogue(root))); }
  Value answer(const char* choice) {
    return keep(finish(service.advance_chapter2_dialogue(choice)));
  }
  Value chapter() const { return run["chapter1"]; }
  // The open talk lies in the document of the chapter that is being played, chapter2 or chapter3,
  // and is null when nobody is talking.
  Value talk() const { return ChapterContext::domain(run)["world_dialogue"]; }
  // Fights the battle that an answer has led to, with a prince who cannot lose or cannot win.
  Value fight(const char* choice, bool to_win) {
    // Strength must be set before the answer, because the answer itself fights the battle and
    // already carries the result.
    change([&](Value& run) {
      run.set("chapter1", "prince", "might", to_win ? 90 : 1);
      run.set("chapter1", "prince", "current_hp", to_win ? 60 : 1);
    });
    const Value battle = answer(choice);
    EXPECT_EQ(battle["result"].text("code"), to_win ? "victory" : "defeat") << battle.text("error");
    // Only this second request settles the battle; until then the run still holds it as resolved
    // but open.
    return keep(finish(service.complete_event_battle()));
  }

  TestGame game{"tests/fixtures/campaign"};
  // Stands after game, whose saves and content it points to, and is therefore destroyed first.
  Chapter1Service service{&game.saves(), &game.content()};
  Value run;
};

TEST_F(WorldTalksTest, HasSomebodyComeUpOnceInAMorning) {
  // Does not use begin, which would already have closed the morning talk this test is about.
  run = played::run_on_day(15);
  game.begin(run);
  run = finish(service.snapshot())["document"];
  EXPECT_EQ(talk()["node_id"], "morning");
  // "__leave" walks away from a talk and is refused while the talk is mandatory; "LEAVE" is one of
  // the choices it offers.
  EXPECT_EQ(answer("__leave").text("code"), "dialogue_mandatory");
  EXPECT_TRUE(answer("LEAVE").flag("ok"));
  EXPECT_TRUE(talk().is_null());
  // The talk has been had, so a second look at the same morning must neither open it again nor
  // change anything else.
  EXPECT_EQ(finish(service.snapshot())["document"], run);
}

TEST_F(WorldTalksTest, AsksAndPaysAndRemembers) {
  begin(9, "map_ch2_guild");
  ASSERT_TRUE(talk_to("C2-N-CLERK").flag("ok"));
  // Read after the talk was opened, so the difference below is the price of the answer alone.
  const int64_t time = chapter().integer("time_current");
  change([](Value& run) { run.set("chapter1", "prince", "might", 90); });
  const Value lifted = answer("LIFT");
  ASSERT_TRUE(lifted.flag("ok")) << lifted.text("error");
  // Lifting can succeed or not. Success leads to the node "lifted" and pays 12, so 100 becomes
  // 112; otherwise the gold stays at 100. The time is spent in both cases.
  EXPECT_EQ(chapter()["gold"],
            lifted.has("ui_action") && talk()["node_id"] == "lifted" ? 112 : 100);
  EXPECT_EQ(chapter()["time_current"], time - 1);
  EXPECT_TRUE(answer("BACK").flag("ok"));
  EXPECT_EQ(talk()["node_id"], "C2-N-CLERK");
  EXPECT_TRUE(answer("__leave").flag("ok"));
}

TEST_F(WorldTalksTest, EndsTheDayOnlyAfterTheTalk) {
  begin(9, "map_ch2_guild");
  // One unit is left and LIFT costs one, so the answer uses up the day. The day still has to wait
  // until the talk is closed.
  change([](Value& run) { run.set("chapter1", "time_current", 1); });
  succeed(talk_to("C2-N-CLERK"));
  EXPECT_TRUE(answer("LIFT").flag("ok"));
  EXPECT_EQ(chapter()["day"], 9);
  EXPECT_TRUE(answer("LEAVE").flag("ok"));
  EXPECT_EQ(chapter()["day"], 10);
}

TEST_F(WorldTalksTest, RecruitsAndTeachesAPartner) {
  begin(9, "map_ch2_pass");
  ASSERT_TRUE(talk_to("C2-N-KARL").flag("ok"));
  EXPECT_TRUE(answer("JOIN").flag("ok"));
  const Value karl = chapter()["party"]["recruited_partners"]["unit_ch2_partner_karl"];
  EXPECT_TRUE(karl.flag("recruited"));
  EXPECT_TRUE(answer("LEAVE").flag("ok"));
  EXPECT_EQ(talk_to("C2-N-KARL").text("code"), "dialogue_unavailable");  // he has moved on
}

TEST_F(WorldTalksTest, SettlesTheBattleOfAnAnswer) {
  begin(9, "map_ch2_guild");
  succeed(talk_to("C2-N-CLERK"));
  const int64_t time = chapter().integer("time_current");
  ASSERT_TRUE(fight("WORK", true).flag("ok"));
  EXPECT_EQ(chapter()["time_current"], time - 2);
  // The receipt remembers the time from before the answer, not what was left after its price of 2.
  EXPECT_EQ(chapter()["interaction_feedback"]["pending"]["before"]["time"], time);
  EXPECT_EQ(talk()["node_id"], "lifted");
  EXPECT_TRUE(chapter().flag("explored_today"));
  EXPECT_TRUE(chapter()["flags"].flag("completed_task/C2-N-CLERK/day-9"));
  EXPECT_FALSE(InteractionFeedback::pending(chapter()).empty());
  EXPECT_TRUE(answer("BACK").flag("ok"));  // what is still to be read doesn't stop a talk

  // Starts a whole new game inside the same test; nothing of the victory above is carried over.
  begin(16, "map_ch3_guild");
  succeed(talk_to("dialogue_npc_ch3_clerk"));
  ASSERT_TRUE(fight("WORK", false).flag("ok"));
  // What a defeat leads to depends on the answer: here the talk is closed, with Isaac below it
  // goes on at the node "dropped".
  EXPECT_TRUE(talk().is_null());
  EXPECT_EQ(chapter()["location_id"], "map_ch3_guild");

  begin(16, "map_ch3_market");
  succeed(talk_to("dialogue_npc_ch3_isaac"));
  ASSERT_TRUE(fight("SPAR", false).flag("ok"));
  EXPECT_EQ(talk()["node_id"], "dropped");
  // He went in with 1 hit point and lost, and still has 1.
  EXPECT_EQ(chapter()["prince"]["current_hp"], 1);
}

TEST_F(WorldTalksTest, TeachesWhatTheAnswerHasPromisedForAVictory) {
  begin(9, "map_ch2_guild");
  succeed(talk_to("C2-N-CLERK"));
  // The choice has to be looked up while the talk is open and before the fight, since the battle
  // moves the talk to another node.
  const Value node =
      Chapter2WorldDialogueRuntime::find_node(game.content(), chapter(), talk().text("node_id"));
  const Value work = Chapter2DialogueRuntime::_find_choice(node["choices"], "WORK");
  // The promise is made from the run as it is before the battle, with the prince's own strength
  // and not yet the one that fight gives him.
  const std::string promised = AnswerOutlook::of_talk(game.content(), run, work);
  const Value before = chapter()["prince"];
  ASSERT_TRUE(fight("WORK", true).flag("ok"));
  const int64_t gained = Experience::gained(before, chapter()["prince"]);
  EXPECT_GT(gained, 0);
  // Builds the line the player would read for the experience really gained. It has to appear word
  // for word in the promise, so a wrong number fails as well as a missing line.
  const std::string line = TextFormat::fill(PlayerText::text(receipt_texts::kExperience), {gained});
  EXPECT_NE(promised.find(line), std::string::npos) << promised << "\n" << line;
}

// A run can hold a talk of which the content knows nothing any more.
TEST_F(WorldTalksTest, LetsHimGoWhenNothingCanBeAnswered) {
  begin(16, "map_ch3_market");
  succeed(talk_to("dialogue_npc_ch3_isaac"));
  // Made mandatory by hand, to show first that leaving is refused as long as the node is known.
  change([](Value& run) { run.set("chapter3", "world_dialogue", "mandatory", true); });
  EXPECT_EQ(answer("__leave").text("code"), "dialogue_mandatory");
  // mandatory is still true here. Only the node is unknown now, and that alone must let him go.
  change([](Value& run) { run.set("chapter3", "world_dialogue", "node_id", "forgotten"); });
  EXPECT_TRUE(answer("__leave").flag("ok"));
  EXPECT_TRUE(talk().is_null());
}

// Nobody fights beside a goblin whom he takes for a partner.
TEST_F(WorldTalksTest, RefusesABattleThatCannotBegin) {
  begin(9, "map_ch2_guild");
  succeed(talk_to("C2-N-CLERK"));
  // A copy, so that run keeps the sound party and can be used again further down.
  Value partner = run;
  partner.set("chapter1", "party", "active_partner_id", "unit_ch1_goblin");
  partner.set("chapter1", "party", "recruited_partners", "unit_ch1_goblin",
              Object{{"recruited", true}, {"max_hp", 5}, {"current_hp", 5}, {"down_today", false}});
  game.begin(partner);
  const Value before = game.run();
  EXPECT_EQ(answer("WORK").text("code"), "dialogue_battle");
  // A refused battle must leave no trace: neither the price of the answer nor a half-begun battle.
  EXPECT_EQ(game.run(), before);

  // Where such an answer was saved, he can give another one.
  game.begin(run);
  ASSERT_TRUE(answer("WORK").flag("ok"));
  // Makes the state of a run that was saved with the answer given but its battle not begun: the
  // answer was taken with a sound party, then the battle is removed and the impossible partner put
  // in.
  change([&](Value& run) {
    run.set("battle_in_progress", nullptr);
    run.set("chapter1", "party", partner["chapter1"]["party"]);
  });
  EXPECT_TRUE(keep(finish(service.recover_pending_event_battle())).flag("ok"));
  // Since the battle cannot be made up for, recovery goes back to the node where the answer was
  // given, and the talk can be left normally.
  EXPECT_EQ(talk()["node_id"], "C2-N-CLERK");
  EXPECT_TRUE(answer("LEAVE").flag("ok"));
}

// Whoever is carried off in the middle of a talk can still answer.
TEST_F(WorldTalksTest, GoesOnWhereThePrinceWasTaken) {
  begin(9, "map_ch2_warehouse");
  // The place to go to comes first, then the place he is at, then the time it takes.
  const Value move = finish(service.confirm_move("map_ch2_pass", "map_ch2_warehouse", 3));
  ASSERT_TRUE(move.flag("ok")) << move.text("error");
  // Taken over by hand, since the move was not wrapped in keep and the helpers below read the
  // local copy.
  run = game.run();
  ASSERT_EQ(talk()["node_id"], "C2-E-ROBBER");
  EXPECT_TRUE(answer("YIELD").flag("ok"));
  // The answer has moved him to another place, yet the talk is still open and needs its own last
  // answer.
  EXPECT_EQ(chapter()["location_id"], "map_ch2_guild");
  EXPECT_TRUE(answer("LEAVE").flag("ok"));
  EXPECT_TRUE(talk().is_null());
}

// From the road to the robber's last word, wherever the game was ended.
TEST_F(WorldTalksTest, ComesToTheSameEndAfterAnInterruption) {
  begin(9, "map_ch2_warehouse");
  // Decides each step from a fresh snapshot and remembers nothing itself. So it can be started
  // again on any saved state and goes on from there, which interrupt relies on.
  const auto play = [this]() -> Value {
    Chapter1Service world(&game.saves(), &game.content());
    // A bound for a run that gets stuck. The text returned after 20 steps cannot equal the object
    // of a finished play, so it shows up as a difference.
    for (int steps = 0; steps < 20; ++steps) {
      const Value seen = finish(world.snapshot())["document"];
      const Value chapter = seen["chapter1"];
      const std::string node = seen["chapter2"]["world_dialogue"].text("node_id");
      const std::string receipt = InteractionFeedback::pending(chapter).text("id");
      // The order of these questions matters. A resolved battle is settled before the context of
      // an answer is recovered, and both come before receipts, talks and the road, which would
      // otherwise be tried with a battle still open.
      if (seen["battle_in_progress"].text("status") == "resolved") {
        succeed(finish(world.complete_event_battle()));
      } else if (chapter["event_battle_context"].is_object()) {
        succeed(finish(world.recover_pending_event_battle()));
      } else if (!receipt.empty()) {
        succeed(finish(world.acknowledge_result(receipt)));
      } else if (!node.empty()) {
        // Fights at the robber's first node and takes leave at any later one, so the talk comes to
        // its end.
        succeed(finish(world.advance_chapter2_dialogue(node == "C2-E-ROBBER" ? "FIGHT" : "LEAVE")));
      } else if (chapter["location_id"] == "map_ch2_warehouse") {
        // Still being at the warehouse with nothing open means that the move was never saved, so
        // it is made again.
        succeed(finish(world.confirm_move("map_ch2_pass", "map_ch2_warehouse", 3)));
      } else {
        // Leaves out save_generation and the like, which may differ after an interruption without
        // anything being wrong.
        return Object{{"chapter1", chapter},
                      {"chapter2", seen["chapter2"]},
                      {"rng_streams", seen["rng_streams"]}};
      }
    }
    return "the day has no end";
  };
  const Value errors = game.interrupt(play, TestGame::EndAt::kSave);
  EXPECT_TRUE(errors.empty()) << errors[0].as_text().substr(0, 3000);
}

TEST_F(WorldTalksTest, ChatsWithTheCook) {
  // Uses a game of its own with the default content instead of the fixture's campaign; the member
  // run serves only to prepare it.
  TestGame whole;
  Chapter1Service world(&whole.saves(), &whole.content());
  run = played::run_on_day(3);
  run.set("chapter1", "intro_seen", true);
  run.set("chapter1", "location_id", "map_ch1_refugee_settlement");
  whole.begin(run);
  Value seen = finish(world.open_dialogue("speaker_cook"));
  ASSERT_TRUE(seen.flag("ok")) << seen.text("error");
  // Reads seen by reference, so after each new answer it shows the dialogue of that answer.
  const auto dialogue = [&] { return seen["chapter1"]["interaction_feedback"]["dialogue"]; };
  const std::string entry = dialogue().text("node_id");
  const Value node = whole.content().get_dialogue_item("nodes", entry);
  std::string ask;
  // Finds the question by where it leads, so the test does not depend on the id or position of the
  // choice.
  for (const Value& choice : node["choices"]) {
    if (choice["next_dialogue_id"] == "dialogue_cook_food") ask = choice.text("choice_id");
  }
  seen = finish(world.advance_dialogue("speaker_cook", entry, ask));
  ASSERT_TRUE(seen.flag("ok")) << seen.text("error");
  const std::string dish = dialogue().text("meal_text_id");
  EXPECT_FALSE(dish.empty());
  // The same request once more: the dialogue has moved on from entry, so it is refused. The answer
  // is not put into seen, which still holds the last good one.
  EXPECT_EQ(finish(world.advance_dialogue("speaker_cook", entry, ask)).text("code"),
            "stale_dialogue");
  seen = finish(world.advance_dialogue("speaker_cook", "dialogue_cook_food", "leave"));
  EXPECT_TRUE(seen.flag("ok") && dialogue().is_null());
}

TEST_F(WorldTalksTest, PaysABeggarOnHisDay) {
  begin(3, "map_ch1_temporary_base");
  // Where and when the beggar appears is read from the run itself, so the test holds whatever
  // places and days it contains.
  const Value quest = chapter()["flags"][BeggarQuestRules::QUEST_KEY];
  const std::string place = quest["locations"]["1"][0].to_text();
  const int64_t day = quest["appearance_days"].integer("beggar_ch1_1");
  // Brings the prince to that day and place with exactly the 5 gold that the gift costs, so 0 must
  // be left.
  change([&](Value& run) {
    run.set("chapter1", "day", day);
    run.set("chapter1", "location_id", place);
    run.set("chapter1", "gold", 5);
  });
  EXPECT_EQ(finish(service.snapshot())["beggars"][0]["id"], "beggar_ch1_1");
  const Value paid = keep(finish(service.donate_beggar("beggar_ch1_1")));
  ASSERT_TRUE(paid.flag("ok")) << paid.text("error");
  EXPECT_EQ(chapter()["gold"], 0);
  EXPECT_TRUE(paid["beggars"].empty());
  const Value receipt = InteractionFeedback::pending(chapter());
  // The receipt keeps the gold from before the gift, although the run already says 0.
  EXPECT_EQ(receipt["before"]["gold"], 5);
}

TEST_F(WorldTalksTest, HelpsTheDragonToTheEnd) {
  begin(16, "map_ch3_hideout");
  // The scale has to be in the inventory before the move, and it is also what is offered at the
  // end.
  change([](Value& run) {
    run.set("chapter1", "inventory", "artifact_ids", Value::array({DragonQuestRules::SCALE}));
  });
  ASSERT_TRUE(finish(service.confirm_move("map_ch3_market", "map_ch3_hideout", 3)).flag("ok"));
  run = game.run();
  EXPECT_TRUE(talk().is_null());
  // Refusing help is not final: he may still agree afterwards. Agreeing twice is reported as a
  // duplicate instead of being done again.
  EXPECT_TRUE(keep(finish(service.answer_dragon_help(false))).flag("ok"));
  EXPECT_TRUE(keep(finish(service.answer_dragon_help(true))).flag("ok"));
  EXPECT_TRUE(keep(finish(service.answer_dragon_help(true))).flag("duplicate"));
  // Jumps over the stages in between and puts him back at the hideout, from where the valley is
  // entered, strong enough to beat the guardian.
  change([](Value& run) {
    run.set("chapter1", "flags", "dragon_quest", "stage", "valley_unlocked");
    run.set("chapter1", "location_id", "map_ch3_hideout");
    run.set("chapter1", "prince", "might", 90);
  });
  EXPECT_TRUE(keep(finish(service.enter_dragon_valley())).flag("ok"));
  EXPECT_TRUE(finish(service.enter_dragon_valley()).flag("duplicate"));
  // Already fights the battle and answers with its result; what it brings is settled by
  // complete_event_battle below.
  const Value battle = finish(service.start_dragon_guardian());
  ASSERT_EQ(battle["result"].text("code"), "victory") << battle.text("error");
  EXPECT_TRUE(
      battle["document"]["battle_in_progress"].text("battle_id").ends_with("/guardian/000"));
  const Value won = keep(finish(service.complete_event_battle()));
  ASSERT_TRUE(won.flag("ok")) << won.text("error");
  // One victory may bring several levels, so the first upgrade is taken until none is open. The
  // ASSERT also ends the loop: after a refusal keep would leave run as it is, and the condition
  // would stay true forever.
  while (chapter()["world_level_up"].is_object()) {
    const Value upgrades = chapter()["world_level_up"]["blocking_choice"]["candidate_ids"];
    ASSERT_TRUE(keep(finish(service.choose_world_level_up(upgrades[0].as_text()))).flag("ok"));
  }
  // The receipt of the battle is read and put away before the offering is made.
  const std::string receipt = InteractionFeedback::pending(chapter()).text("id");
  EXPECT_TRUE(keep(finish(service.acknowledge_result(receipt))).flag("ok"));
  const Value offered = keep(finish(service.offer_dragon_relics("dragon-offering/1")));
  ASSERT_TRUE(offered.flag("ok")) << offered.text("error");
  EXPECT_EQ(offered["dragon_quest"]["reward_id"], DragonQuestRules::PRAISE);
  EXPECT_TRUE(chapter()["inventory"]["artifact_ids"].empty());
  // The text names the request. The same name again is the same offering and a duplicate; a new
  // name is a second offering and is refused.
  EXPECT_TRUE(finish(service.offer_dragon_relics("dragon-offering/1")).flag("duplicate"));
  EXPECT_EQ(finish(service.offer_dragon_relics("dragon-offering/2")).text("code"),
            "dragon_offering_already_complete");
  EXPECT_TRUE(keep(finish(service.leave_dragon_valley())).flag("ok"));
  EXPECT_EQ(chapter()["location_id"], "map_ch3_hideout");
}

// Olivia wants to know one thing of a stranger; the clerk can be asked all day.
TEST(WorldTalksOfTheGameTest, KnowWhereOneAnswerClosesTheOthers) {
  const TestGame game{"content"};
  const struct {
    const char* place;
    const char* root;
    bool allows_one;
  } kCases[] = {{"map_ch2_town", "C2-N-OLIVIA", true}, {"map_ch2_guild", "C2-N-CLERK", false}};
  for (const auto& [place, root, allows_one] : kCases) {
    Value run = played::run_on_day(9);
    run.set("chapter1", "location_id", place);
    // Opens the talk in the local run without any save. allows_one then finds the open talk in
    // that same run, so the order cannot be turned round.
    succeed(WorldTalks::open_chapter2_dialogue(game.content(), run, root));
    EXPECT_EQ(WorldTalks::allows_one(game.content(), run), allows_one) << root;
  }
}

}  // namespace

// From the nineteenth day on the city's clerk may be gone, and nobody is for hire without her.
TEST(WorldTalksOfTheGameTest, PromiseACheaperSwordOnlyWhileThereIsOneToHire) {
  const TestGame game{"content"};
  const Value run = played::run_on_day(19);
  // Of all conditions only those that ask for the day, since the others may hold.
  const auto may_hold = [&](const Value& conditions) {
    // Conditions on anything but the day are dropped and cannot make the answer false. A false
    // answer therefore means that day 19 itself rules the event or choice out.
    Value days = Value::array();
    for (const Value& condition : conditions) {
      if (condition["path"] == "R.day" && condition.has("value")) days.push(condition);
    }
    return Chapter2WorldDialogueRuntime::conditions_match(game.content(), days, run["chapter1"],
                                                          run["chapter3"]);
  };
  int promises = 0;
  for (const Value& event : game.content().get_chapter_dialogue_events("chapter_3")) {
    // An event that cannot happen on this day makes no promise and is passed over.
    if (!may_hold(event["conditions"])) continue;
    const Value node = Chapter2WorldDialogueRuntime::find_node(game.content(), run["chapter1"],
                                                               event.text("dialogue_root"));
    for (const Value& choice : node["choices"]) {
      for (const Value& effect : choice["effects"]) {
        if (effect["type"] != "next_hire_discount") continue;
        // The event may happen today, so the choice with the discount must carry a day condition
        // of its own that excludes day 19.
        EXPECT_FALSE(may_hold(choice["conditions"])) << node.text("id");
        ++promises;
      }
    }
  }
  // Without this the test would also pass if the content had no such discount left and the check
  // above never ran.
  EXPECT_GT(promises, 0);
}
