#include "services/profile/growth.h"

#include "core/is.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/profile/growth_prices.h"
#include "services/profile/profile_texts.h"

using namespace profile_texts;

Value Growth::purchase(ProfileChange& change) {
  Value& cycle = change.cycle;
  const std::string direction = change.arguments.text("direction");
  if (!Is::one_of(direction, MetaCycleRules::DIRECTIONS)) {
    return change.refuse("direction", kUnknownDirection);
  }
  const int64_t level = cycle["levels"].integer(direction);
  const int64_t cost = GrowthPrices::price(change.settings(), direction, level);
  const int64_t invested = cycle["investments"].integer(direction);
  if (cost < 0) return change.refuse("price_unavailable", kGrownUp);
  if (cycle.integer("balance") < cost) return change.refuse("balance_low", kTooDear);
  if (!change.can_add(invested, cost)) return change.refuse("overflow", kTooMuchInvested);

  cycle.set("balance", cycle.integer("balance") - cost);
  cycle.set("levels", direction, level + 1);
  cycle.set("investments", direction, invested + cost);
  change.arguments.set("actual_paid", cost);
  change.arguments.set("level_after", level + 1);
  return change.done();
}

Value Growth::reset(ProfileChange& change) {
  Value& cycle = change.cycle;
  if (!cycle["investment_repair"].empty()) {
    return change.refuse("investment_repair", kUnknownInvestments);
  }
  int64_t refund = 0;
  for (const auto& [direction, invested] : cycle["investments"].members()) {
    if (!change.can_add(refund, invested.as_int())) {
      return change.refuse("overflow", kTooMuchRefund);
    }
    refund += invested.as_int();
  }
  const int64_t balance = cycle.integer("balance");
  const int64_t fee = change.settings().integer("reset_cost");
  if (!change.can_add(balance, refund)) return change.refuse("overflow", kTooMuchBalance);
  if (balance + refund < fee) return change.refuse("balance_low", kResetTooDear);

  cycle.set("balance", balance + refund - fee);
  for (const std::string_view direction : MetaCycleRules::DIRECTIONS) {
    cycle.set("levels", direction, 0);
    cycle.set("investments", direction, 0);
  }
  change.arguments.set("refunded", refund);
  return change.done();
}
