#include "services/profile/growth_prices.h"

#include <algorithm>
#include <limits>

#include "core/is.h"
#include "services/documents/meta_cycle_rules.h"
#include "sim/rules/bounded_integer.h"

namespace {

constexpr int64_t kMost = std::numeric_limits<int64_t>::max();
constexpr int64_t kNoPrice = -1;
constexpr size_t kLongestNumber = 512;
constexpr int64_t kCheapSteps = 128;
constexpr int64_t kHighestLevel = 10000;

// The base, so many times multiplied by the ratio, rounded to the nearest.
int64_t geometric_price(const Value& settings, const std::string& kind, int64_t level) {
  const int64_t base = settings.integer(kind + "_price_base", -1);
  const int64_t numerator = settings.integer(kind + "_price_numerator");
  const int64_t denominator = settings.integer(kind + "_price_denominator");
  if (base < 0 || numerator < 1 || denominator < 1 || level > kHighestLevel) return kNoPrice;

  std::string exact = std::to_string(base);
  int64_t estimate = base;
  for (int64_t step = 0; step < level; ++step) {
    if (estimate <= kMost / numerator) {
      estimate = estimate * numerator / denominator;
    } else if (step > kCheapSteps) {
      return kNoPrice;
    }
    exact = GrowthPrices::_multiply_decimal(exact, numerator);
    if (exact.size() > kLongestNumber) return kNoPrice;
  }
  exact = GrowthPrices::_multiply_decimal(exact, 2);
  for (int64_t step = 0; step < level; ++step) {
    exact = GrowthPrices::_divide_decimal(exact, denominator).text("quotient");
  }
  const Value half = GrowthPrices::_divide_decimal(exact, 2);
  const std::string price = half.text("quotient");
  const std::string most = std::to_string(kMost);
  if (price.size() > most.size() || (price.size() == most.size() && price > most)) return kNoPrice;
  const int64_t rounded_down = std::stoll(price);
  if (half.integer("remainder") == 0) return rounded_down;
  return rounded_down == kMost ? kNoPrice : rounded_down + 1;
}

int64_t advanced_price(const Value& prices, int64_t level) {
  using BoundedInteger::add;
  using BoundedInteger::share;
  return add(add(prices.integer("base", 120), share(prices.integer("linear", 40), level)),
             share(prices.integer("quadratic", 10), level * level));
}

}  // namespace

int64_t GrowthPrices::price(const Value& settings, const std::string& direction, int64_t level) {
  if (level < 0 || !Is::one_of(direction, MetaCycleRules::DIRECTIONS)) return kNoPrice;
  if (direction == "starting_candidates") {
    const Value prices = settings["candidate_prices"];
    return level < settings.integer("candidate_max_level") ? prices[level].as_int(kNoPrice)
                                                           : kNoPrice;
  }
  if (Is::one_of(direction, MetaCycleRules::ADVANCED_DIRECTIONS)) {
    return level < MetaCycleRules::ADVANCED_MAX_LEVEL
               ? advanced_price(settings["advanced_prices"], level)
               : kNoPrice;
  }
  return geometric_price(settings, direction == "time" ? "time" : "attribute", level);
}

std::string GrowthPrices::_multiply_decimal(const std::string& decimal, int64_t factor) {
  std::string product = decimal;
  __int128 carry = 0;
  for (size_t i = product.size(); i-- > 0;) {
    carry += __int128{product[i] - '0'} * factor;
    product[i] = static_cast<char>('0' + carry % 10);
    carry /= 10;
  }
  return carry > 0 ? std::to_string(static_cast<int64_t>(carry)) + product : product;
}

Value GrowthPrices::_divide_decimal(const std::string& decimal, int64_t divisor) {
  if (divisor < 1) return Object{{"quotient", "0"}, {"remainder", 0}};
  std::string quotient;
  __int128 remainder = 0;
  for (const char digit : decimal) {
    remainder = remainder * 10 + (digit - '0');
    quotient += static_cast<char>('0' + remainder / divisor);
    remainder %= divisor;
  }
  quotient.erase(0, std::min(quotient.find_first_not_of('0'), quotient.size() - 1));
  return Object{{"quotient", quotient}, {"remainder", static_cast<int64_t>(remainder)}};
}
