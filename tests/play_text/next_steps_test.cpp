#include "play_text/next_steps.h"

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/testing/test_host.h"
#include "play_text/played_game.h"
#include "play_text/text_page.h"
#include "services/saves/testing/played.h"
#include "sim/rng/xoshiro128ss.h"

namespace {

struct Wanderer {
  const char* content;
  int64_t first_day;  // 0 for a new player
  int64_t last_day;
};
class WandererTest : public testing::TestWithParam<Wanderer> {};

Value any_of(const Value& list, Xoshiro128SS& dice) {
  return list[dice.choose_index(static_cast<int64_t>(list.size()))];
}

// Any step of any group, so that small talk doesn't drown the rest. Every now and then he is tired.
Value pick(const Value& steps, Xoshiro128SS& dice) {
  const Value last = steps[steps.size() - 1];
  const bool is_free = last["call"] == "Chapter1Service.next_day";
  Value groups = Object{};
  for (const Value& step : steps) {
    if (!is_free || !step.text("group").empty()) groups.push(step.text("group"), step);
  }
  if (groups.empty() || (is_free && dice.next_bounded(12) == 0)) return last;
  Value names = Value::array();
  for (const std::string& name : groups.names()) names.push(name);
  return any_of(groups[any_of(names, dice).as_text()], dice);
}

// A prince who beats everybody, so that only the calendar ends his run.
Value strong_run(int64_t day) {
  Value run = played::run_on_day(day);
  run.set("chapter1", "prince", "might", 500);
  run.set("chapter1", "prince", "constitution", 500);
  return run;
}

// Somebody who does anything that he could do, until his run is paid. He must never be refused, and
// never stand there with nothing to do.
TEST_P(WandererTest, AlwaysFindsAWayOn) {
  TestHost world;
  ASSERT_EQ(ChosenContent::use(GetParam().content, true), Value::array());
  const int64_t day = GetParam().first_day;
  PlayedGame game;
  const Value begun = day == 0 ? game.begin() : game.begin(strong_run(day));
  ASSERT_TRUE(begun.flag("ok")) << begun.text("error");
  Xoshiro128SS dice(Xoshiro128SS::State{1, 2, 3, 4});
  std::string path;
  for (int count = 0; count < 1500 && game.cycle()["lifecycle"] != "settlement"; ++count) {
    ASSERT_FALSE(game.steps().empty()) << path;
    const Value step = pick(game.steps(), dice);
    path += step.text("call") + " " + step["args"][0].to_text() + "\n";
    const Value answer = game.take(step);
    ASSERT_TRUE(answer.flag("ok"))
        << answer.text("code") << answer.text("step") << ": " << answer.text("error") << " after\n"
        << path.substr(path.size() > 900 ? path.size() - 900 : 0);
  }
  EXPECT_EQ(game.cycle()["settlement"]["days"], GetParam().last_day)
      << TextPage::of(KeptObject<ContentDB>::get(), game.run(), game.steps());
}
INSTANTIATE_TEST_SUITE_P(Runs, WandererTest,
                         testing::Values(Wanderer{"content", 0, 7},
                                         Wanderer{"tests/fixtures/campaign", 1, 21}));

}  // namespace
