/*
 * Compares the balance settings of a content bundle with the limits that the rules are built on,
 * and reports a fault at the place of each setting that differs. The single entry point hands each
 * section to a helper of its own. A helper that finds no object where it needs one stops there,
 * and the other sections are still checked.
 */
#include "services/content_checks/balance_checks.h"

namespace {

constexpr int64_t kHighestPriceCoefficient = 1000000;
constexpr int64_t kMinimumCooldown = 1;

// The sign and type test comes first, so as_int only runs on a value that passed it. 1 and 1000000
// are accepted, 0 and 1000001 are not.
bool is_price_coefficient(const Value& value) {
  return Is::positive(value) && value.as_int() <= kHighestPriceCoefficient;
}

// Advanced growth costs base + linear * level + quadratic * level^2.
void check_advanced_prices(const ContentPlace& prices) {
  // With base 10, linear 5 and quadratic 2, level 3 costs 10 + 15 + 18 = 43.
  constexpr WordList kCoefficients = {"base", "linear", "quadratic"};
  if (!prices.must_be_object("invalid_balance", "Advanced prices must be an object.")) return;
  FieldChecks::_validate_exact_dictionary_keys(prices, kCoefficients);
  prices.require(kCoefficients, is_price_coefficient, "invalid_balance",
                 "Price coefficients must be integers between 1 and 1000000.");
}

// The rounding mode is looked at only once the scale is right, so a wrong scale gives one fault
// and not two.
void check_fixed_point(const ContentPlace& fixed_point) {
  if ((*fixed_point)["basis_point_scale"] != RuleInterpreter::BASIS_POINTS) {
    fixed_point["basis_point_scale"].fault("invalid_balance",
                                           "Basis-point scale must be exactly 10000.");
  } else {
    fixed_point.require({"rounding_mode"}, {"floor_at_rule_endpoint"}, "illegal_enum",
                        "Rounding mode must be floor_at_rule_endpoint.");
  }
}

// The rule language caps the same stats at the same values.
void check_safety_caps(const ContentPlace& caps) {
  if (!caps.must_be_object("invalid_balance", "Safety caps must be an object.")) return;
  // The walk goes over the caps of the rule language, so a cap added there must also be added to
  // the content.
  for (const auto& [stat, highest] : RuleInterpreter::KNOWN_CAPS) {
    if ((*caps)[stat] == highest) continue;
    caps[stat].fault("invalid_balance", "Frozen safety cap must equal %d.", {highest});
  }
}

void check_overflow_policy(const ContentPlace& policy) {
  if (!policy.must_be_object("invalid_balance", "Overflow policy must be an object.")) return;
  policy.require({"mode"}, {"checked_integer"}, "illegal_enum",
                 "Overflow mode must be checked_integer.");
  policy.require({"maximum_health_design_cap", "defense_design_cap"}, Is::no, "invalid_balance",
                 "No design cap is allowed; the field must be Boolean false.");
}

}  // namespace

void BalanceChecks::_validate_balance(const Value& manifest, const ContentPlace& balance) {
  const ContentPlace meta_cycle = balance["meta_cycle"];
  // Advanced prices are optional: a balance without them passes, but once present they must be
  // complete.
  if (meta_cycle->has("advanced_prices")) check_advanced_prices(meta_cycle["advanced_prices"]);
  check_versions(balance, manifest, "Balance schema version is unsupported.",
                 "Balance content version must match the manifest.");
  check_fixed_point(balance["fixed_point"]);
  check_safety_caps(balance["safety_caps_bp"]);
  const ContentPlace skill_limits = balance["skill_limits"];
  if ((*skill_limits)["minimum_normal_cooldown_actions"] != kMinimumCooldown) {
    skill_limits["minimum_normal_cooldown_actions"].fault(
        "invalid_balance", "Normal skill minimum cooldown must be integer 1.");
  }
  check_overflow_policy(balance["overflow_policy"]);
}
