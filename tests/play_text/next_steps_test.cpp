/*
 * Checks that a run has next steps, and that an inventory entry without any members takes none of
 * them away.
 */
#include "play_text/next_steps.h"

#include <gtest/gtest.h>

#include "console/testing/test_game.h"
#include "services/saves/testing/played.h"

namespace {

TEST(NextStepsTest, NameWhateverTheRunHolds) {
  TestGame game;
  Value run = played::run_on_day(3);
  const size_t steps = NextSteps::list(game.content(), run).size();
  EXPECT_GT(steps, 0u);
  run.push("chapter1", "inventory", "equipment_instances", Object{});
  EXPECT_GE(NextSteps::list(game.content(), run).size(), steps);
}

}  // namespace
