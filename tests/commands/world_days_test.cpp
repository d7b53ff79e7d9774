/*
 * Plays whole days through DayPlayer and compares how they end. One test leads through seven days
 * of a chapter, for fixture content and the game's own, and counts the steps and receipts on the
 * way. The others hand a play to TestGame::interrupt, which answers with a list of errors, empty
 * when every ending agrees. For that a play must be able to start from whatever run it finds, and
 * evening reduces its result to the parts that may be compared.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "commands/day_player.h"
#include "core/finish.h"
#include "core/succeed.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/saves/profile_save_service.h"

namespace {

// What must be the same at the end of a day, however it was lived.
Value evening(const Value& world) {
  // The rest of the document is left out, such as save_generation, which counts saves and not what
  // happened in the day. The error stays in, so that a failed day cannot pass for a good one.
  const Value run = world["document"];
  return Object{{"error", world["error"]},
                {"chapter1", run["chapter1"]},
                {"chapter2", run["chapter2"]},
                {"chapter3", run["chapter3"]},
                {"rng_streams", run["rng_streams"]}};
}

class WorldDaysTest : public testing::Test {
 protected:
  void begin(int64_t day) {
    Value run = played::run_on_day(day);
    run.set("chapter1", "gold", 200);
    game.begin(run);
  }

  TestGame game{"tests/fixtures/campaign"};
};

struct Chapter {
  const char* content;
  int64_t first_day;
};
// Builds its own game in the test, since the content differs from one parameter to the next.
class WholeChapterTest : public testing::TestWithParam<Chapter> {};

// The last ones are the game's own.
TEST_P(WholeChapterTest, LeadsFromItsFirstMorningToItsPursuer) {
  const int64_t first = GetParam().first_day;
  TestGame game(GetParam().content);
  Value run = played::run_on_day(first);
  run.set("chapter1", "gold", 200);
  game.begin(run);
  DayPlayer player(game);
  int64_t receipts = 0;
  player.look = [&](const Value& answer) {
    // ASSERT_TRUE leaves only this lambda, so the player goes on after a bad answer, but the test
    // has failed.
    ASSERT_TRUE(answer.flag("ok")) << player.steps.back() << ": " << answer.text("error");
    const Value chapter = answer["chapter1"];
    // Counts answers that show a pending receipt, so a receipt still unread in the next answer
    // counts again.
    if (!InteractionFeedback::pending(chapter).empty()) ++receipts;
  };
  // Asks for one day more than the chapter has. Starting on day 1 the goal is day 8, but the
  // player must stop on day 7 with a blocking reason.
  const Value world = player.play_to(first + 7);
  ASSERT_EQ(world["chapter1"].integer("day"), first + 6);
  EXPECT_NE(Chapter1State::blocking_reason(world["chapter1"]), "");
  EXPECT_GE(receipts, 14);
  const auto count = [&](std::string_view command) {
    return std::ranges::count_if(player.steps,
                                 [&](const auto& step) { return step.starts_with(command); });
  };
  // Two moves a day for seven days make 14; the services must come to at least 8.
  EXPECT_GE(count("confirm_move"), 14);
  EXPECT_GT(count("use_service"), 7);
}
INSTANTIATE_TEST_SUITE_P(Chapters, WholeChapterTest,
                         testing::Values(Chapter{"tests/fixtures/campaign", 1},
                                         Chapter{"tests/fixtures/campaign", 8},
                                         Chapter{"tests/fixtures/campaign", 15},
                                         Chapter{"content", 1}, Chapter{"content", 8},
                                         Chapter{"content", 15}));

TEST_F(WorldDaysTest, EndTheSameWhereverTheGameWasInterrupted) {
  begin(2);
  const auto play = [this] { return evening(DayPlayer(game).play_to(3)); };
  const Value errors = game.interrupt(play, TestGame::EndAt::kSave);
  EXPECT_TRUE(errors.empty()) << errors[0].as_text().substr(0, 9000);
}

// The game writes only mornings: one is there whole, or the one before it is.
TEST_F(WorldDaysTest, GoBackToAMorningWhenTheGameIsEnded) {
  // Chosen before the game begins, so that the first morning is already written by this kind of
  // save.
  game.save_with<ProfileSaveService>();
  begin(2);
  {
    DayPlayer player(game);
    const Value morning = finish(player.service.snapshot());
    const Value move = morning["moves"][0];
    succeed(finish(player.service.confirm_move(
        move.text("target_map_id"), move.text("source_map_id"), move.integer("time_cost"))));
    // The running game knows of the move, although no new morning has been written since.
    EXPECT_NE(game.run()["chapter1"]["location_id"], morning["chapter1"]["location_id"]);
  }
  // The player and its service are gone by now, so the place below can only come from what was
  // saved.
  game.restart();
  EXPECT_EQ(game.run()["chapter1"]["location_id"], "map_ch1_temporary_base");
  const auto play = [this] {
    Chapter1Service service(&game.saves(), &game.content());
    const Value world = finish(service.snapshot());
    // If the game ended after the morning of day 3 was written, the second start finds day 3 and
    // must not go on to day 4.
    return evening(world["chapter1"]["day"] == 2 ? finish(service.next_day()) : world);
  };
  const Value errors = game.interrupt(play);
  EXPECT_TRUE(errors.empty()) << errors[0].as_text().substr(0, 9000);
}

}  // namespace
