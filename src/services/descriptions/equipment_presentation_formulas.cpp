#include "core/text_format.h"
#include "services/descriptions/effect_sentence.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/text/player_text.h"

namespace {

constexpr EffectNames::Name kComparators[] = {
    {"lte", "≤"}, {"gte", "≥"}, {"lt", "<"}, {"gt", ">"}, {"eq", "="}, {"ne", "≠"},
};

std::string compared(const Value& rule) {
  const std::string left = EquipmentPresentation::formula_text(rule["left"]);
  const char* sign = "=";
  for (const auto& comparator : kComparators) {
    if (comparator.id == rule.text("comparator")) sign = comparator.text;
  }
  if (!rule["left"].text("key").ends_with("_bp")) {
    return left + sign + EquipmentPresentation::formula_text(rule["right"]);
  }
  const int64_t share_bp = rule["right"].integer("value");
  const int decimals = share_bp % 10 == 0 ? 1 : 2;
  return left + sign + TextFormat::decimals(static_cast<double>(share_bp) / 100, decimals) + "%";
}

std::string combined(const Value& conditions, const char* between) {
  Value parts = Value::array();
  for (const Value& condition : conditions) {
    parts.push("（" + EquipmentPresentation::trigger_text(condition) + "）");
  }
  return TextFormat::joined(parts, PlayerText::text(between));
}

}  // namespace

std::string EquipmentPresentation::formula_text(const Value& formula) {
  const std::string op = formula.text("op");
  if (op == "const") return std::to_string(formula.integer("value"));
  if (op == "stat") return name(FORMULA_STATS, formula.text("key"), kSomeStat);
  if (op == "mul_bp") {
    const int64_t factor_bp = formula.integer("bp", formula.integer("factor_bp"));
    return formula_text(formula["value"]) + "×" +
           TextFormat::decimals(static_cast<double>(factor_bp) / 10000, 2);
  }
  if (op == "add") {
    return "(" + formula_text(formula["left"]) + " + " + formula_text(formula["right"]) + ")";
  }
  return "";
}

std::string EquipmentPresentation::trigger_text(const Value& condition) {
  const std::string op = condition.text("op");
  if (op == "always") return PlayerText::text("text_code_condition_always");
  if (op == "not") {
    return PlayerText::text("text_code_condition_not") + trigger_text(condition["condition"]) + "”";
  }
  if (op == "all") return combined(condition["conditions"], "text_code_effect_and");
  if (op == "any") return combined(condition["conditions"], "text_code_effect_or");
  if (op == "compare") return compared(condition);
  return name(TRIGGER_FLAGS, op == "has_flag" ? condition.text("key") : op, kSomeCondition);
}
