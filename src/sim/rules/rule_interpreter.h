#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/value.h"

// What a check, a formula, a condition or a list of effects came to.
struct RuleResult {
  bool ok = true;
  Value value;        // an integer, a truth, or the changed state
  std::string path;   // where the fault lies
  std::string error;  // what it is

  // As a document: {ok, value}, {ok, state} or {ok, path, error}.
  operator Value() const;
};

// Where rules find what they ask for, by name. Documents hold it ready; a battle works out what a
// rule asks for when it asks.
class RuleFacts {
 public:
  virtual ~RuleFacts() = default;
  virtual RuleResult stat(const std::string& name) const = 0;
  virtual RuleResult flag(const std::string& name) const = 0;

 protected:
  // The answer for what was found under a name, null standing for nothing.
  static RuleResult as_stat(const std::string& name, const Value* found);
  static RuleResult as_flag(const std::string& name, const Value* found);
};

// An operation of the language with the members that it may have, beside the one that names it.
struct RuleOperation {
  std::string_view name;
  std::array<std::string_view, 3> members;

  constexpr bool allows(std::string_view member) const {
    for (const std::string_view known : members) {
      if (!known.empty() && known == member) return true;
    }
    return false;
  }
};

struct StatCap {
  std::string_view stat;
  int64_t highest;
};

// The language in which the content states its rules: integer formulas, conditions, and effects
// that change a flat state all together or not at all. There are no fractions and no silent
// overflow: a calculation that leaves 64 bits fails, and its caller decides what that means.
//
// A context holds `stats` (names to integers) for formulas and `flags` (names to truths).
struct RuleInterpreter {
  static constexpr int64_t BASIS_POINTS = 10000;
  static constexpr int64_t INT_MAX_VALUE = INT64_MAX;
  static constexpr int64_t INT_MIN_VALUE = INT64_MIN;

  static constexpr std::array<RuleOperation, 9> FORMULA_KEYS = {{
      {"const", {"value"}},
      {"stat", {"key"}},
      {"add", {"left", "right"}},
      {"sub", {"left", "right"}},
      {"mul_bp", {"value", "bp", "factor_bp"}},
      {"floor_div", {"value", "divisor"}},
      {"min", {"left", "right"}},
      {"max", {"left", "right"}},
      {"clamp", {"value", "minimum", "maximum"}},
  }};
  static constexpr std::array<RuleOperation, 6> CONDITION_KEYS = {{
      {"always", {}},
      {"all", {"conditions"}},
      {"any", {"conditions"}},
      {"not", {"condition"}},
      {"compare", {"comparator", "left", "right"}},
      {"has_flag", {"key"}},
  }};
  static constexpr std::array<RuleOperation, 6> EFFECT_KEYS = {{
      {"noop", {"sequence"}},
      {"set_flag", {"sequence", "key", "value"}},
      {"set_value", {"sequence", "key", "value"}},
      {"add_int", {"sequence", "key", "value"}},
      {"set_string", {"sequence", "key", "value"}},
      {"append_unique_string", {"sequence", "key", "value"}},
  }};

  // What belongs to the document itself; no rule of the content may touch it.
  static constexpr std::array<std::string_view, 18> PROTECTED_STATE_KEYS = {"schema_version",
                                                                            "game_version",
                                                                            "timestamp",
                                                                            "checksum",
                                                                            "save_generation",
                                                                            "state_kind",
                                                                            "run_id",
                                                                            "content_version",
                                                                            "content_hash",
                                                                            "run_seed",
                                                                            "rng_rules_version",
                                                                            "rng_streams",
                                                                            "generated_results",
                                                                            "permanent_state",
                                                                            "transactions",
                                                                            "battle_in_progress",
                                                                            "battle_rules_version",
                                                                            "chapter1"};

  static constexpr std::array<StatCap, 5> KNOWN_CAPS = {{
      {"critical_rate_bp", 6000},
      {"extra_speed_bp", 6000},
      {"defender_damage_reduction_bp", 8000},
      {"status_resistance_bp", 7500},
      {"boss_stun_resistance_bp", 9000},
  }};

  static RuleResult validate_formula(const Value& node, std::string_view path = "formula");
  static RuleResult evaluate_formula(const Value& node, const Value& context = Object{});

  static RuleResult validate_condition(const Value& node, std::string_view path = "condition");
  static RuleResult evaluate_condition(const Value& node, const Value& context = Object{});

  // Both are for rules that have been validated: they crash on others.
  static RuleResult calculate(const Value& formula, const RuleFacts& facts);
  static RuleResult decide(const Value& condition, const RuleFacts& facts);

  static RuleResult validate_effects(const Value& effects, std::string_view path = "effects");
  // Effects may only touch members that the state has or that `allowed_keys` names. Their formulas
  // read the context, not what earlier effects of the list have changed.
  static RuleResult apply_effects_atomically(const Value& state, const Value& effects,
                                             const Value& context = Object{},
                                             const Value& allowed_keys = Value::array());

  // A stat within the bounds that no build can pass.
  static int64_t apply_known_cap(const std::string& stat_name, int64_t value);
};
