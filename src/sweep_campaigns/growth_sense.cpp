#include "sweep_campaigns/growth_sense.h"

#include <algorithm>

#include "core/is.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/profile/growth_prices.h"

namespace {

constexpr int64_t kOtherwise = 50;
constexpr int64_t kDearest = 1'000'000;
constexpr int64_t kSmallGain = 20;  // of all but these directions, so much less than of these

// The cheapest first, and of equals what he has least of; but for what hardly makes him stronger.
int64_t of_growth(const ContentDB& content, const Value& cycle, const std::string& direction) {
  const int64_t level = cycle["levels"].integer(direction);
  const int64_t price = GrowthPrices::price(content.get_balance()["meta_cycle"], direction, level);
  const bool helps = Is::one_of(
      direction, {"might", "dexterity", "constitution", "willpower", "starting_candidates"});
  return kDearest - price * (helps ? 1 : kSmallGain) - level;
}

// Whatever doesn't belong to the plan isn't bought at all.
constexpr int64_t kLongerDays = 5;  // levels
int64_t of_planned_growth(const Value& cycle, const std::string& direction) {
  const int64_t level = cycle["levels"].integer(direction);
  if (direction == "time") return level < kLongerDays ? kDearest : -1;
  return Is::one_of(direction, {"might", "constitution"}) ? kDearest - 1 - level : -1;
}

// After a run that he did not finish he goes back a cycle, to grow.
int64_t of_cycle(const Value& cycle, const Value& number) {
  const Value progression = cycle["progression"];
  const int64_t last = progression.integer("current_cycle", 1);
  const bool is_ready = progression["receipts"].has(cycle["settlement"].text("run_id"));
  const int64_t next =
      is_ready ? CycleProgressionRules::unlocked_max(cycle) : std::max<int64_t>(1, last - 1);
  return number == next ? kOtherwise : 0;
}

}  // namespace

int64_t GrowthSense::worth(const ContentDB& content, const Value& cycle, const Value& step) {
  const Value action = step["args"][0];
  const Value arguments = step["args"][1];
  if (action == "purchase") return of_growth(content, cycle, arguments.text("direction"));
  if (action == "start") return of_cycle(cycle, arguments["cycle_number"]);
  return action == "reroll" ? 0 : kOtherwise;
}

int64_t GrowthSense::planned_worth(const ContentDB& content, const Value& cycle,
                                   const Value& step) {
  const Value arguments = step["args"][1];
  return step["args"][0] == "purchase" ? of_planned_growth(cycle, arguments.text("direction"))
                                       : worth(content, cycle, step);
}
