/*
 * Runs the world's commands against stored games and checks the answer as well as what is saved.
 * Most tests follow one path: prepare a run, store it, send a command, read the receipt that waits
 * in the chapter, and acknowledge it to see where the game goes on. Two fixtures share this work,
 * one with a receipt already waiting and one whose saves take a frame, so that commands can
 * overlap. Some tests walk through the definitions of the content and so cover entries that are
 * added later.
 */
#include "services/commands/chapter1_service.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "console/testing/test_game.h"
#include "core/finish.h"
#include "core/host.h"
#include "core/loop.h"
#include "core/succeed.h"
#include "core/testing/changed.h"
#include "core/wait.h"
#include "services/documents/interaction_feedback.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/event_resolver.h"
#include "services/saves/profile_save_service.h"

namespace {

// A prince in the goblins' camp, who has to see what a search has brought him.
class Chapter1ServiceTest : public testing::Test {
 protected:
  // Begin, finish and seal make the receipt, and "descend" is the continuation that its
  // acknowledgement has to hand back. All members exist by the time this body runs, the run with
  // its expedition included.
  Chapter1ServiceTest() {
    run.change("chapter1", [&](Value& chapter) {
      InteractionFeedback::begin(chapter, "Search", "search");
      InteractionFeedback::finish(chapter, "", "Nothing.", "descend");
      InteractionFeedback::seal(chapter, game.content());
    });
    // Written into the waiting receipt by hand, so that a test can tell whether the name is handed
    // on or dropped.
    run.set("chapter1", "interaction_feedback", "pending", "return_npc", "Karl");
    game.begin(run);
  }
  // Reads the fixture's own run and not the stored one. It therefore still gives the old id after
  // the receipt has been put away, which is how a test can send it a second time.
  std::string id() const { return InteractionFeedback::pending(run["chapter1"]).text("id"); }

  // Has to be declared before the service and the run, as both are built from it.
  TestGame game{"tests/fixtures/campaign"};
  Chapter1Service service{&game.saves(), &game.content()};
  Value run =
      played::with_expedition(played::run_on_day(3), game.content(), "dungeon_ch1_goblin_camp", 1);
};

TEST_F(Chapter1ServiceTest, PutsAResultAwayOnce) {
  // An id that isn't waiting is refused, and the document that comes along still holds the receipt
  // untouched.
  const Value stale = finish(service.acknowledge_result("feedback/99"));
  EXPECT_EQ(stale.text("code"), "stale_result");
  EXPECT_EQ(stale["document"]["chapter1"]["interaction_feedback"],
            run["chapter1"]["interaction_feedback"]);

  const Value answer = finish(service.acknowledge_result(id()));
  ASSERT_TRUE(answer.flag("ok")) << answer.text("error");
  EXPECT_EQ(answer["continuation"], "descend");
  EXPECT_EQ(answer["return_npc"], "Karl");
  EXPECT_TRUE(InteractionFeedback::pending(answer["chapter1"]).empty());
  // The default of true makes a missing flag fail: it has to be there and be false.
  EXPECT_FALSE(answer["chapter1"].flag("location_panel_open", true));
  EXPECT_EQ(answer["document"], game.run());

  const Value again = finish(service.acknowledge_result(id()));
  // Sending the same id again is no error, but it brings no continuation. A doubled tap thus can't
  // lead the prince down twice.
  EXPECT_TRUE(again.flag("ok") && !again.has("continuation"));
  EXPECT_EQ(again["document"], answer["document"]);
}

TEST_F(Chapter1ServiceTest, LeavesWhoeverHasToldIt) {
  const Value chapter = run["chapter1"];
  // Day and location are copied from the chapter, so that the conversation belongs to the place
  // and day he is at.
  run.set("chapter1", "interaction_feedback", "dialogue",
          Object{{"speaker_id", "speaker_cook"},
                 {"node_id", "cook_hello"},
                 {"day", chapter["day"]},
                 {"location_id", chapter["location_id"]}});
  game.begin(run);
  // Makes sure that the conversation was stored at all, or its absence at the end would prove
  // nothing.
  ASSERT_TRUE(game.run()["chapter1"]["interaction_feedback"].has("dialogue"));
  // With true as the second argument the name is emptied, though the fixture has put "Karl" there,
  // and the conversation is gone from the feedback.
  const Value answer = finish(service.acknowledge_result(id(), true));
  EXPECT_EQ(answer["return_npc"], "");
  EXPECT_FALSE(answer["chapter1"]["interaction_feedback"].has("dialogue"));
}

// After a lesson the talk goes on with whoever gave it.
TEST(LessonTest, LeadsBackToTheTeacher) {
  TestGame game;
  const ContentDB& content = game.content();
  Chapter1Service service{&game.saves(), &content};
  // Goes through all services and picks the trainings by kind, so a new lesson is tested without a
  // row here.
  for (const Value& lesson : content.get_definitions("services")) {
    if (lesson.text("service_kind") != "skill_training") continue;
    Value run = played::run_on_day(3);
    run.set("chapter1", "location_id", lesson["location_id"]);
    // Enough for the lesson, so that the price isn't what the test trips over.
    run.set("chapter1", "gold", 500);
    game.begin(run);
    const Value taught = finish(service.use_service(lesson.text("id")));
    const std::string receipt = InteractionFeedback::pending(taught["chapter1"]).text("id");
    const Value answer = finish(service.acknowledge_result(receipt));
    // The expected name is looked up in the content, from the service to its speaker and from
    // there to the text of the name.
    const std::string teacher = DialogueData::binding(content, lesson.text("id"));
    const Value name = DialogueData::speaker(content, teacher)["name_text_id"];
    EXPECT_EQ(answer.text("return_npc"), content.get_text(name.as_text())) << lesson.text("id");
  }
}

// What a partner learns stands in the chapter's domain, and is told as well.
TEST(LessonTest, TellsWhatAPartnerHasLearned) {
  TestGame game("tests/fixtures/campaign");
  Chapter1Service service{&game.saves(), &game.content()};
  Value run = played::run_on_day(9);
  run.set("chapter1", "location_id", "map_ch2_guild");
  // The lesson is for a partner, so he is written into the party as recruited and in full health.
  run.set("chapter1", "party", "recruited_partners", "unit_ch2_partner_karl",
          Object{{"recruited", true}, {"max_hp", 60}, {"current_hp", 60}, {"down_today", false}});
  game.begin(run);
  const Value taught = finish(service.use_service("service_ch2_upgrade_karl"));
  ASSERT_TRUE(taught.flag("ok")) << taught.text("error");
  const Value receipt = InteractionFeedback::pending(taught["chapter1"]);
  // The list has to be there and be empty before the lesson. A missing one wouldn't equal an empty
  // array.
  EXPECT_EQ(receipt["before"]["lessons"], Value::array());
  EXPECT_EQ(receipt["after"]["lessons"], Value::array({"profile_karl"}));
}

// What one does every day is told in other words on the next, also by whoever answers.
TEST(DailyWorkTest, IsToldInTurns) {
  constexpr struct {
    const char* place;
    const char* service;
    // The field of the receipt that is read. The firewood stands twice in the table because the
    // narration and the reply have to change independently.
    const char* told_in;
  } kCases[] = {
      {"map_ch1_adventurer_guild", "service_ch1_guild_firewood", "body"},
      {"map_ch1_adventurer_guild", "service_ch1_guild_firewood", "dialogue_reply_text_id"},
      {"map_ch1_temporary_base", "service_ch1_base_train_might", "lesson_text_id"}};
  TestGame game;
  Chapter1Service service{&game.saves(), &game.content()};
  for (const auto& [place, work, told_in] : kCases) {
    // A set drops repeated texts, so it holds 3 only if all days differ. Two equal days leave 2,
    // and a text that is missing on all three days leaves 1.
    std::set<std::string> told;
    for (const int64_t day : {2, 3, 4}) {
      Value run = played::run_on_day(day);
      run.set("chapter1", "location_id", place);
      game.begin(run);
      const Value worked = finish(service.use_service(work));
      told.insert(InteractionFeedback::pending(worked["chapter1"]).text(told_in));
    }
    EXPECT_EQ(told.size(), 3U) << work << " " << told_in << " " << *told.begin();
  }
}

// Nobody finds a wound on a prince who has none.
TEST(HealingTest, IsToldOtherwiseToThePrinceWhoIsUnhurt) {
  TestGame game;
  Chapter1Service service{&game.saves(), &game.content()};
  for (const Value& healing : game.content().get_definitions("services")) {
    if (healing.text("service_kind") != "healing") continue;
    // A single missing point is the smallest wound there is, so the two values lie on either side
    // of the border.
    for (const int64_t missing : {0, 1}) {
      // Picks the third day of the service's first chapter: 1 gives day 3, 2 gives day 10 and 3
      // gives day 17.
      Value run = played::run_on_day(healing.integer("minimum_chapter", 1) * 7 - 4);
      run.set("chapter1", "location_id", healing["location_id"]);
      run.set("chapter1", "gold", 500);
      const int64_t max_hp = run["chapter1"]["prince"].integer("max_hp");
      run.set("chapter1", "prince", "current_hp", max_hp - missing);
      game.begin(run);
      const Value healed = finish(service.use_service(healing.text("id")));
      const std::string unhurt = game.content().get_text(healing.text("unhurt_result_text_id"));
      // Compares two truths, so it checks both ways: the text for the unhurt must come when
      // nothing is missing, and must not come when a point is.
      EXPECT_EQ(InteractionFeedback::pending(healed["chapter1"]).text("body") == unhurt,
                missing == 0)
          << healing.text("id") << healed.text("error");
    }
  }
}

// Developers can have anything happen at any time, and go on from there.
TEST_F(Chapter1ServiceTest, HasAnEventComeAtAnyTime) {
  // The event is set up through a command for developers, so the host is tagged for debugging
  // first.
  host().tags = {"debug"};
  run.set("chapter1", "prince", "training_growth", "might", 3);
  game.begin(run);
  const Value met =
      finish(service.setup_diagnostic_event("event_ch1_hearn_h1", 2, "map_ch1_wilderness_depths"));
  ASSERT_TRUE(met.flag("ok")) << met.text("error");
  // The fixture has the prince on an expedition. The event takes him to the wilderness, and the
  // expedition must not linger.
  EXPECT_TRUE(met["chapter1"]["exploration"].is_null());
  // The receipt from before the event is acknowledged afterwards, and this has to go through.
  const Value answer = finish(service.acknowledge_result(id()));
  EXPECT_TRUE(answer.flag("ok")) << answer.text("error");
}

// The game's own saves, as slow as in a browser.
class SlowSaves : public ProfileSaveService {
 public:
  using ProfileSaveService::ProfileSaveService;

 protected:
  // Waiting a frame before each save suspends the command in the middle, where others can get in.
  // The arguments come by value, because a reference could be gone by the time the coroutine goes
  // on.
  Task<Value> _save_serialized(std::string kind, Value state, std::string failure) override {
    co_await next_frame();
    co_return co_await ProfileSaveService::_save_serialized(std::move(kind), std::move(state),
                                                            std::move(failure));
  }
};

// A world on its third morning.
class WorldCommandsTest : public testing::Test {
 protected:
  // The kind of saves is settled first. Only then is the run begun and the service given their
  // address, which is why it is configured here and not where it is declared.
  WorldCommandsTest() {
    game.save_with<SlowSaves>();
    game.begin(played::run_on_day(3));
    service.configure(&game.saves(), &game.content());
  }

  TestGame game{"tests/fixtures/campaign"};
  Chapter1Service service;
};

TEST_F(WorldCommandsTest, TellsTheBeginningOnce) {
  // Taken before the commands, to count how often they write to the profile.
  const int64_t revision =
      finish(game.saves().load("meta"))["document"]["cycle"].integer("revision");
  // The default of true would fail here, so the flag has to be stored as false and not just be
  // missing.
  EXPECT_FALSE(finish(service.snapshot())["chapter1"].flag("intro_seen", true));
  EXPECT_TRUE(finish(service.complete_intro())["chapter1"].flag("intro_seen"));
  EXPECT_TRUE(finish(service.complete_intro()).flag("ok"));
  const Value cycle = finish(game.saves().load("meta"))["document"]["cycle"];
  // Two calls raise the revision by one: the second succeeds but changes nothing.
  EXPECT_EQ(cycle["revision"], revision + 1);
  EXPECT_EQ(cycle["intro_seen_run_id"], played::kRunId);
}

TEST_F(WorldCommandsTest, ShowsTheSameWorldAgainWithoutSaving) {
  succeed(finish(service.complete_intro()));
  const Value first = finish(service.snapshot());
  // Equal answers alone wouldn't show a needless save. The generation at the end does, as it has
  // to match the stored run.
  EXPECT_EQ(finish(service.snapshot()), first);
  EXPECT_EQ(first["services"].size(), 3u);
  EXPECT_EQ(first["moves"].size(), 2u);
  EXPECT_EQ(first["document"]["save_generation"], game.run()["save_generation"]);
}

// A screen that looks at the world in the middle of a command must not undo what that does.
TEST_F(WorldCommandsTest, OnlyLooksWhileACommandIsAtWork) {
  succeed(finish(service.complete_intro()));
  Value run = finish(service.snapshot())["document"];
  // Enough experience for a level-up, which a snapshot would otherwise put into the run. That
  // makes it visible whether looking interferes.
  run.set("chapter1", "prince", "xp", 30);
  succeed(finish(game.saves().save("run", run)));
  Value rested;
  const TaskOwner screen;
  const auto rest = [&]() -> Task<> {
    rested = co_await service.use_service("service_ch1_base_rest");
  };
  // Runs the command up to its first wait, which is in the slow save. The answer is still null
  // then, and the assertion below makes sure that the test really stands in the middle of a
  // command.
  start(&screen, rest);
  ASSERT_TRUE(rested.is_null());
  // A second command is turned away at once instead of waiting for the first.
  EXPECT_EQ(finish(service.choose_event_option("fight")).text("code"), "command_busy");
  const Value seen = finish(service.snapshot());
  // The snapshot leaves the level-up out as long as the command is at work. The command brings it
  // itself when it is done, as the check after the loop shows.
  EXPECT_TRUE(seen["chapter1"]["world_level_up"].is_null());
  // Lets the frames pass until the answer is there, with a limit so that a stuck command can't
  // hang the test.
  loop().run_until([&] { return !rested.is_null(); }, 10);
  EXPECT_TRUE(rested.flag("ok")) << rested.text("error");
  EXPECT_TRUE(rested["chapter1"]["world_level_up"].is_object());
  // What the command answered is also what is stored, so the look in between has overwritten
  // nothing.
  EXPECT_EQ(rested["document"], game.run());
}

// Whether an answer costs no time, and gives some.
bool gives_time(const Value& option) {
  // Only positive amounts count, since the same key can also stand for a loss of time.
  const auto adds_time = [](const Value& effect) {
    return effect["key"] == "time_current" && effect["value"].integer("value") > 0;
  };
  // Without a cost and without a check the success effects are certain to come, so the test needs
  // no luck.
  return option.integer("time_cost") == 0 && option["check_type"] == "none" &&
         std::ranges::any_of(option["success_effects"], adds_time);
}

// The way to an event may take the last time of a day, and an answer may give some back.
TEST(EventEveningTest, GoesOnWithTheTimeThatAnAnswerGives) {
  TestGame game;
  RngService rng;
  int answers = 0;
  for (const Value& event : game.content().get_definitions("events")) {
    for (const Value& option : event["choices"]) {
      if (!gives_time(option)) continue;
      SCOPED_TRACE(event.text("id") + " " + option.text("id"));
      Value run = played::run_on_day(4);
      const Value made = EventResolver::create_diagnostic_instance(
          game.content(), rng, run["chapter1"], event.text("id"));
      run.change("chapter1", [&](Value& chapter) {
        // The state after a walk that took the last of the day: no time is left and the day's end
        // is pending, but the event is still open.
        chapter.set_all({{"location_id", event["location_id"]},
                         {"current_event", made["event_instance"]},
                         {"gold", 50},
                         {"time_current", 0},
                         {"pending_day_end", true}});
      });
      game.begin(run);
      Chapter1Service service(&game.saves(), &game.content());
      const Value told = finish(service.choose_event_option(option.text("id")));
      ASSERT_TRUE(told.flag("ok")) << told.text("error");
      const std::string receipt = InteractionFeedback::pending(told["chapter1"]).text("id");
      const Value chapter = finish(service.acknowledge_result(receipt))["chapter1"];
      // Day 4 has to go on with the time gained. Ending it on the acknowledgement would show day 5
      // here.
      EXPECT_EQ(chapter["day"], 4);
      EXPECT_GT(chapter.integer("time_current"), 0);
      ++answers;
    }
  }
  // Fails if the content has no such answer left, as the loops would then pass without testing
  // anything.
  EXPECT_GT(answers, 0);
}

// Whoever loses late in the day wakes at the guild the next morning, no better than he was.
TEST_F(WorldCommandsTest, EndsTheDayAfterALostBattle) {
  Value run = finish(service.complete_intro())["document"];
  run.set("chapter1", "time_current", 4);
  // With a single point left the battle is lost, and the assertion on its result confirms it
  // before the test goes on.
  run.set("chapter1", "prince", "current_hp", 1);
  succeed(finish(game.saves().save("run", run)));
  succeed(finish(service.confirm_move("map_ch1_wilderness_depths", "map_ch1_temporary_base", 3)));
  const Value battle = finish(service.choose_event_option("fight"));
  ASSERT_EQ(battle["result"]["code"], "defeat");
  const Value lost = finish(service.complete_event_battle());
  const Value receipt = InteractionFeedback::pending(lost["chapter1"]);
  EXPECT_EQ(receipt["continuation"], "defeat_day_end");
  // Completing the battle doesn't end the day yet. It turns to 4 only when the receipt is
  // acknowledged.
  EXPECT_EQ(lost["chapter1"]["day"], 3);
  const Value morning = finish(service.acknowledge_result(receipt.text("id")));
  const Value prince = morning["chapter1"]["prince"];
  EXPECT_EQ(morning["chapter1"]["day"], 4);
  EXPECT_EQ(morning["continuation"], "defeat_day_end");
  // Three quarters in whole numbers, multiplied first: a maximum of 50 gives 150 / 4 = 37, whereas
  // dividing first would give 36.
  EXPECT_EQ(prince["current_hp"], prince.integer("max_hp") * 3 / 4);
  EXPECT_EQ(morning["chapter1"]["location_id"], "map_ch1_adventurer_guild");
  // The flag is worked out from the chapter when it is asked for, so a copy with another day is
  // enough to see it vanish on day 5.
  const auto is_talked_about = [](const Value& chapter) {
    return EventResolver::_rule_context(chapter)["flags"].flag("carried_home_today");
  };
  EXPECT_TRUE(is_talked_about(morning["chapter1"]));
  EXPECT_FALSE(is_talked_about(changed(morning["chapter1"], "day", 5)));
}

}  // namespace
