/*
 * Checks and runs rules that are written as documents: formulas that come to integers, conditions
 * that come to true or false, and effects that change a state. A check walks the whole rule first
 * and answers its first fault together with the path to it. Only a rule that has passed goes on to
 * be worked out, and that second walk leans on the check instead of asking again. Stats and flags
 * reach it through RuleFacts, here read from a context document. What only shows while working,
 * such as a missing stat, a division by zero or an overflow, comes back as a RuleResult too.
 */
#include "sim/rules/rule_interpreter.h"

#include <algorithm>
#include <span>

#include "sim/rules/checked_integer.h"
#include "sim/rules/rule_path.h"

using std::string_view;

namespace {

// The check accepts exactly these names, and compare() takes whatever it does not name itself as
// "gte". A new comparator therefore has to be added in both places.
constexpr string_view kComparators[] = {"eq", "ne", "lt", "lte", "gt", "gte"};

// What is wrong, and where.
RuleResult fault(std::string path, std::string error) {
  return {false, {}, std::move(path), std::move(error)};
}
RuleResult fault(const RulePath& path, std::string error) {
  return fault(path.text(), std::move(error));
}
// What a rule came to.
RuleResult answer(Value value) {
  return {true, std::move(value), {}, {}};
}

// Whether there is a text, and not an empty one.
bool is_filled_text(const Value* value) {
  return value && value->is_text() && value->as_text() != "";
}

// A member without copying it.
const Value& member_or_null(const Value& node, string_view name) {
  // A missing member reads as this one shared null, so a reference can be returned in either case.
  // The checks then refuse it like any other value of the wrong kind.
  static const Value kNull = nullptr;
  const Value* found = node.find(name);
  return found ? *found : kNull;
}

// Looks an operation up by its name.
const RuleOperation* find_operation(std::span<const RuleOperation> operations, string_view name) {
  const auto found = std::find_if(operations.begin(), operations.end(),
                                  [&](const RuleOperation& known) { return known.name == name; });
  return found == operations.end() ? nullptr : &*found;
}

// Refuses the first member that the operation does not know.
RuleResult check_members(const Value& node, const RuleOperation& operation,
                         string_view naming_member, const RulePath& path) {
  // Only surplus members are found here. A member that is missing passes and is left to the checks
  // of the single operations.
  for (const auto& [name, value] : node.members()) {
    if (name == naming_member || operation.allows(name)) continue;
    return fault(RulePath(path, name), "unknown field for rule operation: " + name);
  }
  return {};
}

// Finds the first fault of a formula.
RuleResult check_formula(const Value& node, const RulePath& path) {
  if (!node.is_object()) return fault(path, "formula must be an object");
  const std::string op = member_or_null(node, "op").to_text();
  const RuleOperation* operation = find_operation(RuleInterpreter::FORMULA_KEYS, op);
  if (!operation) return fault(path, "unknown formula op: " + op);
  RuleResult members = check_members(node, *operation, "op", path);
  if (!members.ok) return members;
  if (op == "const") {
    const RulePath value(path, "value");
    return member_or_null(node, "value").is_int() ? RuleResult()
                                                  : fault(value, "const must be an integer");
  }
  if (op == "stat") {
    return is_filled_text(node.find("key"))
               ? RuleResult()
               : fault(RulePath(path, "key"), "stat key must be a non-empty string");
  }
  // The operations left by now are built from other formulas, so each operand is checked in the
  // same way, one level deeper. Empty names are unused places in the table, and the two
  // basis-point members hold plain numbers.
  for (const string_view operand : operation->members) {
    if (operand.empty() || operand == "bp" || operand == "factor_bp") continue;
    const Value& value = member_or_null(node, operand);
    // Only the operands of a clamp may be bare integers; elsewhere a number has to be wrapped in a
    // const. calculate() answers such an integer as it stands.
    if (op == "clamp" && value.is_int()) continue;
    RuleResult checked = check_formula(value, RulePath(path, operand));
    if (!checked.ok) return checked;
  }
  if (op == "mul_bp") {
    const Value* bp = node.find("bp");
    const Value* factor = node.find("factor_bp");
    const RulePath place(path, "bp");
    // The two sides are equal when both members are there or both are missing, and either case is
    // refused.
    if (!bp == !factor) return fault(place, "mul_bp must define exactly one basis-point field");
    // Anything but an integer reads as -1 here and is refused along with the negative numbers. A
    // factor of 0 passes.
    if ((bp ? bp : factor)->as_int(-1) < 0) {
      return fault(place, "basis points must be a non-negative integer");
    }
  }
  return {};
}

// Finds the first fault of a condition.
RuleResult check_condition(const Value& node, const RulePath& path) {
  if (!node.is_object()) return fault(path, "condition must be an object");
  const std::string op = member_or_null(node, "op").to_text();
  const RuleOperation* operation = find_operation(RuleInterpreter::CONDITION_KEYS, op);
  if (!operation) return fault(RulePath(path, "op"), "unknown condition op: " + op);
  RuleResult checked = check_members(node, *operation, "op", path);
  if (!checked.ok) return checked;
  if (op == "all" || op == "any") {
    const RulePath place(path, "conditions");
    const Value& children = member_or_null(node, "conditions");
    if (!children.is_array()) return fault(place, "conditions must be an array");
    // The loop ends at the first fault, which the return at the end hands on. An empty list is
    // valid, and decide() has an answer for it.
    for (size_t i = 0; i < children.size() && checked.ok; ++i) {
      checked = check_condition(*children.find_at(i), RulePath(place, i));
    }
  } else if (op == "not") {
    return check_condition(member_or_null(node, "condition"), RulePath(path, "condition"));
  } else if (op == "has_flag" && !is_filled_text(node.find("key"))) {
    return fault(RulePath(path, "key"), "flag key must be a non-empty string");
  } else if (op == "compare") {
    for (const string_view side : {"left", "right"}) {
      const Value* formula = node.find(side);
      // A missing side is checked as an empty object, so it is reported as an unknown op and not
      // as something that is no object.
      checked = check_formula(formula ? *formula : Object{}, RulePath(path, side));
      if (!checked.ok) return checked;
    }
    const std::string comparator = member_or_null(node, "comparator").to_text();
    if (!std::count(std::begin(kComparators), std::end(kComparators), comparator)) {
      return fault(RulePath(path, "comparator"), "unknown comparator: " + comparator);
    }
  }
  return checked;
}

// Finds the first fault of an effect.
RuleResult check_effect(const Value& effect, size_t index, const RulePath& path) {
  if (!effect.is_object()) return fault(path, "effect must be an object");
  const std::string type = member_or_null(effect, "type").to_text();
  const RuleOperation* operation = find_operation(RuleInterpreter::EFFECT_KEYS, type);
  if (!operation) return fault(RulePath(path, "type"), "unknown effect: " + type);
  RuleResult members = check_members(effect, *operation, "type", path);
  if (!members.ok) return members;
  // The effect at place 2 must say sequence 2. A missing sequence reads as -1, which matches no
  // place, so a list that was reordered or cut is noticed before anything is applied.
  if (effect.integer("sequence", -1) != static_cast<int64_t>(index)) {
    return fault(RulePath(path, "sequence"),
                 "effect sequence must equal its zero-based array position");
  }
  // A noop still needs its right sequence and no unknown members, but neither key nor value.
  if (type == "noop") return {};
  const std::string& key = effect.text("key");
  if (key.empty()) return fault(RulePath(path, "key"), "effect key must be a non-empty string");
  const auto& guarded = RuleInterpreter::PROTECTED_STATE_KEYS;
  // This is tested before anything is applied, so a protected field is refused whether or not the
  // state has it and whatever the allowed keys say.
  if (std::count(guarded.begin(), guarded.end(), key)) {
    return fault(RulePath(path, "key"),
                 "effect cannot modify protected state envelope field: " + key);
  }
  const RulePath place(path, "value");
  const Value* value = effect.find("value");
  if (type == "set_flag") {
    return value && value->is_bool() ? RuleResult() : fault(place, "set_flag value must be bool");
  }
  if (type == "set_string" || type == "append_unique_string") {
    return is_filled_text(value) ? RuleResult()
                                 : fault(place, type + " value must be a non-empty string");
  }
  // The types that remain take a formula. A bare 5 is refused here; it has to be written as a
  // const with the value 5.
  return check_formula(value ? *value : Object{}, place);
}

// The facts of a context document.
class ContextFacts : public RuleFacts {
 public:
  // Only a reference is kept, so the context must outlive this object. The callers below create it
  // for the length of one call.
  explicit ContextFacts(const Value& context) : context_(context) {}

  RuleResult stat(const std::string& name) const override {
    const Value* stats = context_.find("stats");
    // A context without stats is no fault yet; it only means that no stat will be found. Stats of
    // the wrong kind are refused at once.
    if (stats && !stats->is_object()) {
      return fault("formula.key", "stats context must be an object");
    }
    return as_stat(name, stats ? stats->find(name) : nullptr);
  }
  RuleResult flag(const std::string& name) const override {
    const Value* flags = context_.find("flags");
    if (flags && !flags->is_object()) {
      return fault("condition.flags", "flags context must be an object");
    }
    // Without any flags the pointer is null, which as_flag() answers with false, while as_stat()
    // makes a fault of it.
    return as_flag(name, flags ? flags->find(name) : nullptr);
  }

 private:
  const Value& context_;
};

// The answer of a calculation that may have left 64 bits.
RuleResult in_range(std::optional<int64_t> result) {
  return result ? answer(*result) : fault("formula", "integer overflow");
}

// Compares as the content writes it.
bool compare(string_view comparator, int64_t left, int64_t right) {
  if (comparator == "eq") return left == right;
  if (comparator == "ne") return left != right;
  if (comparator == "lt") return left < right;
  if (comparator == "lte") return left <= right;
  if (comparator == "gt") return left > right;
  // Only "gte" can be left, because check_condition() has refused all unknown names.
  return left >= right;
}

// Changes one member of the state; an empty answer means that it went well.
RuleResult apply_effect(Value& state, const Value& effect, const RulePath& path,
                        const Value& context, const Value& allowed_keys) {
  const std::string& type = effect.text("type");
  const std::string& key = effect.text("key");
  // This points into the state that is about to change, so each branch reads it before it writes
  // and not afterwards.
  const Value* target = state.find(key);
  const RulePath place(path, "key");
  // A key that the state already has may be changed without being declared. Only a new key must be
  // among the allowed ones.
  if (!target && !allowed_keys.contains(key)) {
    return fault(place, "effect target is not declared in the destination schema");
  }
  const Value value = effect["value"];
  if (type == "set_flag") {
    if (target && !target->is_bool()) return fault(place, "set_flag target is not Boolean");
    state.set(key, value);
  } else if (type == "set_string") {
    if (target && !target->is_text()) return fault(place, "set_string target is not a string");
    state.set(key, value);
  } else if (type == "append_unique_string") {
    if (!target || !target->is_array()) {
      return fault(place, "append_unique_string target must be an array");
    }
    // One element that is no string is enough to refuse the whole list, even if the new text is
    // already in it.
    if (!std::all_of(target->begin(), target->end(), [](const Value& v) { return v.is_text(); })) {
      return fault(place, "append_unique_string target must contain strings");
    }
    // A text that is already there leaves the list as it is, and the effect still counts as done.
    if (!target->contains(value)) state.push(key, value);
  } else {
    // add_int and set_value share this branch. The first needs an integer to add to, while the
    // second may also create a key that is declared.
    const bool adds = type == "add_int";
    if (adds && !target) return fault(place, "add_int target must already exist");
    if (target && !target->is_int()) {
      return fault(place, adds ? "target is not an integer" : "set_value target is not an integer");
    }
    // The formula sees the context and not the state being changed, so earlier effects do not
    // alter its stats. The target does carry them: a set_value of 5 followed by an add_int of 3
    // leaves 8.
    const RuleResult amount = RuleInterpreter::calculate(value, ContextFacts(context));
    // The calculation names places within its own formula. The path of the effect replaces them,
    // so that the caller learns which effect of the list failed.
    if (!amount.ok) return fault(RulePath(path, "value"), amount.error);
    // set_value adds its amount to 0, so only add_int can overflow here.
    const auto result = CheckedInteger::add(adds ? target->as_int() : 0, amount.value.as_int());
    if (!result) return fault(path, "integer overflow");
    state.set(key, *result);
  }
  return {};
}

}  // namespace

// Writes the result as callers of documents expect it.
RuleResult::operator Value() const {
  if (!ok) return Object{{"ok", false}, {"path", path}, {"error", error}};
  // A check that passes carries no value, and its document holds nothing but ok. Below, an object
  // is taken for a changed state and anything else for a plain value.
  if (value.is_null()) return Object{{"ok", true}};
  return Object{{"ok", true}, {value.is_object() ? "state" : "value", value}};
}

// A number that is missing is a fault: no formula can do without it.
RuleResult RuleFacts::as_stat(const std::string& name, const Value* found) {
  if (!found || !found->is_int()) return fault("formula.key", "missing integer stat: " + name);
  return answer(*found);
}

// A flag that is missing was never raised.
RuleResult RuleFacts::as_flag(const std::string& name, const Value* found) {
  if (found && !found->is_bool()) {
    return fault("condition.flags." + name, "flag values must be Boolean");
  }
  return answer(found && found->as_bool());
}

// Works out a formula from the inside out.
RuleResult RuleInterpreter::calculate(const Value& node, const RuleFacts& facts) {
  // The node must have passed check_formula(): the operation is looked up further down without a
  // test for null. Bare integers get here as the operands of a clamp.
  if (node.is_int()) return answer(node);
  const std::string& op = node.text("op");
  if (op == "const") return answer(node["value"]);
  if (op == "stat") return facts.stat(node.text("key"));
  const RuleOperation& operation = *find_operation(RuleInterpreter::FORMULA_KEYS, op);
  // Operands are worked out in the order of the table, and the first fault ends the work. Places
  // that an operation does not use stay 0.
  std::array<int64_t, 3> operands = {};
  for (size_t i = 0; i < operands.size() && !operation.members[i].empty(); ++i) {
    // Only the first member of mul_bp is a formula; its factor is read below as a number.
    if (op == "mul_bp" && i > 0) break;
    const RuleResult operand = calculate(member_or_null(node, operation.members[i]), facts);
    if (!operand.ok) return operand;
    operands[i] = operand.value.as_int();
  }
  const auto [first, second, third] = operands;
  if (op == "add") return in_range(CheckedInteger::add(first, second));
  if (op == "sub") return in_range(CheckedInteger::subtract(first, second));
  if (op == "min") return answer(std::min(first, second));
  if (op == "max") return answer(std::max(first, second));
  if (op == "mul_bp") {
    // The check has made sure that exactly one of the two members is there, so the order in which
    // they are tried does not matter.
    const int64_t factor = node.integer("bp", node.integer("factor_bp"));
    const auto product = CheckedInteger::multiply(first, factor);
    // The product itself has to fit into 64 bits, even where the divided result would. The
    // division rounds downward below zero too, so half of -3 gives -2.
    if (!product) return in_range(product);
    return in_range(CheckedInteger::floor_divide(*product, RuleInterpreter::BASIS_POINTS));
  }
  if (op == "floor_div") {
    // floor_divide() must not be given a 0. The other case without a result, the lowest integer
    // divided by -1, comes back from it empty and is reported as an overflow.
    if (second == 0) return fault("formula.divisor", "division by zero");
    return in_range(CheckedInteger::floor_divide(first, second));
  }
  // Only clamp is left. std::clamp has no defined result for crossed bounds, and since the bounds
  // may be formulas, this can only be tested now. With bounds 0 and 10, a 12 becomes 10.
  if (second > third) return fault("formula", "clamp minimum exceeds maximum");
  return answer(std::clamp(first, second, third));
}

// Decides a condition, and looks no further than it has to.
RuleResult RuleInterpreter::decide(const Value& node, const RuleFacts& facts) {
  const std::string& op = node.text("op");
  if (op == "always") return answer(true);
  if (op == "has_flag") return facts.flag(node.text("key"));
  if (op == "not") {
    RuleResult inner = decide(member_or_null(node, "condition"), facts);
    // A fault is passed on as it is; only a real answer is turned round.
    return inner.ok ? answer(!inner.value.as_bool()) : inner;
  }
  if (op == "compare") {
    const RuleResult left = calculate(member_or_null(node, "left"), facts);
    if (!left.ok) return left;
    const RuleResult right = calculate(member_or_null(node, "right"), facts);
    if (!right.ok) return right;
    return answer(compare(node.text("comparator"), left.value.as_int(), right.value.as_int()));
  }
  // The answer that settles the list early: true for "any", false for "all". With false, true,
  // false, "any" stops at the second child and "all" at the first.
  const bool deciding = op == "any";
  for (const Value& child : member_or_null(node, "conditions")) {
    RuleResult result = decide(child, facts);
    // A fault ends the search as well. Children after the deciding one are not looked at, so a
    // stat missing there goes unnoticed.
    if (!result.ok || result.value.as_bool() == deciding) return result;
  }
  // No child has settled it, so the opposite holds. An empty "all" is therefore true and an empty
  // "any" false.
  return answer(!deciding);
}

// Checks a formula of the content.
RuleResult RuleInterpreter::validate_formula(const Value& node, string_view path) {
  return check_formula(node, RulePath(path));
}

// Checks a formula and works it out.
RuleResult RuleInterpreter::evaluate_formula(const Value& node, const Value& context) {
  RuleResult checked = check_formula(node, RulePath("formula"));
  return checked.ok ? calculate(node, ContextFacts(context)) : checked;
}

// Checks a condition of the content.
RuleResult RuleInterpreter::validate_condition(const Value& node, string_view path) {
  return check_condition(node, RulePath(path));
}

// Checks a condition and decides it.
RuleResult RuleInterpreter::evaluate_condition(const Value& node, const Value& context) {
  RuleResult checked = check_condition(node, RulePath("condition"));
  return checked.ok ? decide(node, ContextFacts(context)) : checked;
}

// Checks a list of effects, up to the first fault.
RuleResult RuleInterpreter::validate_effects(const Value& effects, string_view path) {
  const RulePath root(path);
  if (!effects.is_array()) return fault(root, "effects must be an ordered array");
  for (size_t i = 0; i < effects.size(); ++i) {
    RuleResult checked = check_effect(*effects.find_at(i), i, RulePath(root, i));
    if (!checked.ok) return checked;
  }
  return {};
}

// Applies all effects to a copy, which nobody sees if one of them fails.
RuleResult RuleInterpreter::apply_effects_atomically(const Value& state, const Value& effects,
                                                     const Value& context,
                                                     const Value& allowed_keys) {
  // The whole list is checked before the first effect runs, because apply_effect() relies on keys
  // and values of the right kind.
  RuleResult checked = validate_effects(effects);
  if (!checked.ok) return checked;
  const RulePath root("effects");
  // Each effect works on what the ones before it left in this copy. The caller's state stays
  // untouched, and a fault returns without the copy.
  Value changed = state.as_object();
  for (size_t i = 0; i < effects.size(); ++i) {
    const Value& effect = *effects.find_at(i);
    if (effect.text("type") == "noop") continue;
    RuleResult applied = apply_effect(changed, effect, RulePath(root, i), context, allowed_keys);
    if (!applied.ok) return applied;
  }
  return answer(std::move(changed));
}

// Keeps a stat within its bounds.
int64_t RuleInterpreter::apply_known_cap(const std::string& stat_name, int64_t value) {
  // This stat has a lower bound instead of an upper one: 0 becomes 1, and 5 stays 5.
  if (stat_name == "cooldown_actions") return std::max<int64_t>(value, 1);
  for (const StatCap& cap : KNOWN_CAPS) {
    // The caps only limit upward, so a low or negative value passes unchanged, as does a stat
    // without a cap.
    if (cap.stat == stat_name) return std::min(value, cap.highest);
  }
  return value;
}
