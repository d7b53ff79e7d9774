/*
 * Runs small commands against a test game to check what a change of the run saves, answers and
 * locks. The class under test is derived here, so that the tests can hand rules to change_run and
 * alone; those rules edit the run they are given, and their results come back with the saved run
 * under "document". The fixture owns the game and one such service, and reads gold and
 * save_generation from the game, not from the answers. The later tests stop a command between its
 * two saves, by destroying the service or by ending the game.
 */
#include "services/commands/run_commands.h"

#include <gtest/gtest.h>

#include "console/testing/test_game.h"
#include "core/failure.h"
#include "core/finish.h"
#include "core/loop.h"
#include "core/succeed.h"
#include "core/wait.h"

namespace {

// Some commands of every shape.
class Commands : public RunCommands {
 public:
  using RunCommands::RunCommands;
  // A waiting set_out still uses this object and the _response override below. Its tasks must end
  // here, because both are gone once the base destructor runs.
  ~Commands() override { end_tasks(); }

  Task<Value> earn(int64_t gold) {
    // With 0 gold the rule writes back the amount that was there and then refuses, so the run
    // stays as it was and nothing needs saving.
    return change_run([=](Value& run) {
      run.set("chapter1", "gold", run["chapter1"].integer("gold") + gold);
      return gold > 0 ? Object{{"ok", true}, {"earned", gold}}
                      : failure("no_gold", "there is nothing to earn", run);
    });
  }
  Task<Value> look() {
    return change_run([](Value&) { return Object{{"ok", true}}; });
  }
  Task<Value> roll(bool fails) {
    return change_run([=](Value& run, RngService& rng) -> Value {
      // The draw comes before the verdict, so a failing roll has also used the dice by the time it
      // is refused.
      Xoshiro128SS* const dice = rng.get_stream(RngService::STREAM_EVENT, "dice");
      run.set("chapter1", "gold", dice->next_bounded(1000));
      return Object{{"ok", !fails}};
    });
  }
  // Sets out, and arrives with a second save.
  Task<Value> travel() { return alone("already on the way", set_out()); }
  bool is_travelling() const { return is_locked(); }

 private:
  Task<Value> set_out() {
    // Payment and counter go into the first save, intro_seen into the second. A run stopped
    // between them has paid but not arrived, and a new call would pay again.
    const Value left = co_await change_run([](Value& run) -> Value {
      // Exactly 10 gold is enough and leaves 0.
      if (run["chapter1"].integer("gold") < 10) return failure("no_gold", "too poor", run);
      run.change("chapter1", [](Value& chapter) {
        chapter.set("gold", chapter.integer("gold") - 10);
        chapter.set("arrival_counter", chapter.integer("arrival_counter") + 1);
      });
      return Object{{"ok", true}};
    });
    if (!left.flag("ok")) co_return left;
    // Gives up one frame between the saves while alone still holds the lock, so that another
    // command can try to come in.
    co_await next_frame();
    co_return co_await change_run(
        [](Value& run) {
          run.set("chapter1", "intro_seen", true);
          return Object{{"ok", true}};
        },
        left["document"]);
  }
  Value _response(const Value& run) const override {
    return Object{{"ok", true}, {"document", run}};
  }
};

class RunCommandsTest : public testing::Test {
 protected:
  RunCommandsTest() { game.begin(played::run_on_day(2)); }

  int64_t gold() { return game.run()["chapter1"].integer("gold"); }
  int64_t generation() { return game.run().integer("save_generation"); }

  TestGame game;
  // A pointer, so that a test can destroy the service while the game goes on. It stands after game
  // and so goes before the saves and content it points to.
  std::unique_ptr<Commands> commands = std::make_unique<Commands>(&game.saves(), &game.content());
};

TEST_F(RunCommandsTest, SavesWhatARuleHasChangedAndNothingElse) {
  const int64_t before = gold();
  const int64_t first = generation();
  const Value earned = finish(commands->earn(5));
  EXPECT_EQ(earned["earned"], 5);
  EXPECT_EQ(earned["document"], game.run());
  EXPECT_EQ(gold(), before + 5);

  const Value refused = finish(commands->earn(0));
  EXPECT_EQ(refused.text("code"), "no_gold");
  EXPECT_EQ(refused["document"], game.run());
  EXPECT_TRUE(finish(commands->look()).flag("ok"));
  // Of the three commands only earn(5) has changed the run, so the generation has risen by one.
  EXPECT_EQ(generation(), first + 1);

  // Even a command that changes nothing is refused when the service was made without content.
  Commands without_content(&game.saves());
  EXPECT_EQ(finish(without_content.look()).text("code"), "dependency_unavailable");
}

TEST_F(RunCommandsTest, TellsOfANameThatNobodyElseKnows) {
  Value run = game.run();
  run.set("chapter1", "prince", "curent_hp", 3);
  EXPECT_EQ(finish(game.saves().save("run", run)).text("error"),
            "chapter1.prince.curent_hp, or is it current_hp?");
}

TEST_F(RunCommandsTest, DrawsTheSameAgainAfterAFailure) {
  EXPECT_FALSE(finish(commands->roll(true)).flag("ok"));
  const Value streams = game.run()["rng_streams"];
  succeed(finish(commands->roll(false)));
  const int64_t first = gold();
  EXPECT_NE(game.run()["rng_streams"], streams);
  succeed(finish(commands->roll(false)));
  EXPECT_NE(gold(), first);

  // Puts back only the streams. roll overwrites the gold, so the same amount can come only from
  // the same draw.
  Value run = game.run();
  run.set("rng_streams", streams);
  game.begin(run);
  succeed(finish(commands->roll(false)));
  EXPECT_EQ(gold(), first);
}

TEST_F(RunCommandsTest, LetsNobodyInBetweenAndReleasesTheLockWhateverHappens) {
  succeed(finish(commands->earn(100)));
  Value first;
  // A coroutine lambda keeps its captures in the lambda object, so this one has a name and
  // outlives the tasks started from it.
  const auto travel = [&]() -> Task<> { first = co_await commands->travel(); };
  const TaskOwner screen;
  start(&screen, travel);
  loop().run_until([&] { return commands->is_travelling(); }, 10);
  EXPECT_EQ(finish(commands->travel()).text("code"), "command_busy");
  loop().run_until([&] { return !first.is_null(); }, 10);
  EXPECT_TRUE(first.flag("ok"));
  EXPECT_FALSE(commands->is_travelling());

  // The service goes in the middle of a command.
  first = {};
  start(&screen, travel);
  EXPECT_TRUE(commands->is_travelling());
  // The waiting command never gets to answer: first stays null, and the task that waited for it on
  // the screen is gone too.
  commands.reset();
  EXPECT_TRUE(first.is_null());
  EXPECT_FALSE(screen.has_tasks());
}

// Somebody who pays twice when he was interrupted is found out; who only wants to arrive is not.
TEST_F(RunCommandsTest, AnInterruptedGameEndsAsWithoutUnlessACommandForgetsWhatItDid) {
  commands.reset();
  succeed(finish(Commands(&game.saves(), &game.content()).earn(100)));
  // Builds a service for each play, so no lock or task is carried over from an earlier one. 100
  // more gold pays for all three tries at 10 each.
  const auto play = [this](const char* field) {
    Commands commands(&game.saves(), &game.content());
    for (int tries = 0; tries < 3 && !game.run()["chapter1"].flag("intro_seen"); ++tries) {
      succeed(finish(commands.travel()));
    }
    return game.run()["chapter1"][field];
  };
  const Value start = game.run();
  EXPECT_EQ(game.interrupt([&] { return play("intro_seen"); }), Value::array());
  game.begin(start);
  // Ended between the two saves, the next try pays again and the gold is 20 lower instead of 10.
  // intro_seen is true in the end either way, so the play above shows no difference.
  const Value errors = game.interrupt([&] { return play("gold"); }, TestGame::EndAt::kSave);
  EXPECT_EQ(errors.size(), 1u) << errors[0].to_text();
}

}  // namespace
