#include "services/descriptions/equipment_presentation.h"

#include <algorithm>

#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/descriptions/effect_sentence.h"
#include "services/text/player_text.h"

using effect_sentence::fill;

namespace {

// These two have formats of their own, which also say what stands between name and number.
constexpr char kRate[] = "text_code_equipment_rate";
constexpr char kExactRate[] = "text_code_equipment_exact_rate";

std::string integer_line(const std::string& stat, int64_t value, bool exact) {
  const std::string label = EffectNames::find(EffectNames::LABELS, stat);
  const bool needs_two_decimals = exact && value % 10 != 0;
  const double percent = static_cast<double>(value) / 100;
  if (stat == "critical_rate_bp" || stat == "status_resistance_bp") {
    return label + fill(needs_two_decimals ? kExactRate : kRate, {percent});
  }
  if (needs_two_decimals && stat.ends_with("_bp")) {
    return label + TextFormat::fill(" %+.2f%%", {percent});
  }
  return label + " " + EquipmentPresentation::value_text(stat, value, true);
}

}  // namespace

std::string EquipmentPresentation::value_text(std::string_view stat, int64_t value,
                                              bool with_sign) {
  const std::string sign = with_sign && value > 0 ? "+" : "";
  return sign + (stat.ends_with("_bp") ? effect_sentence::percent(value) : std::to_string(value));
}

Value EquipmentPresentation::integer_lines(const Value& modifiers, bool exact) {
  Value lines = Value::array();
  for (const auto& [stat, value] : modifiers.members()) {
    // A weapon's attack is told by `weapon_attack`.
    if (value.as_int() == 0 || stat == "attack" || std::ranges::count(LABELS, stat, &Name::id) == 0)
      continue;
    lines.push(integer_line(stat, value.as_int(), exact));
  }
  if (modifiers.integer("constitution") > 0 && modifiers.integer("max_hp") > 0) {
    lines.push(PlayerText::text("text_code_equipment_health_of_constitution"));
  }
  if (modifiers.integer("extra_speed_bp") < 0) {
    lines.push(PlayerText::text("text_code_equipment_slower"));
  }
  return lines;
}

Value EquipmentPresentation::effect_lines(const Value& definition, const Value& instance) {
  const Value worth = RuntimeBuildResolver::equipment_definition_for_instance(definition, instance);
  const bool same = instance["definition_id"] == definition["id"];
  const int64_t level = same ? std::max<int64_t>(0, instance.integer("special_enhancement")) : 0;
  Value lines = integer_lines(worth["integer_modifiers"], level > 0);
  for (const Value& modifier : definition["combat_modifiers"]) {
    const std::string sentence = modifier_text(modifier);
    if (!sentence.empty()) lines.push(sentence);
  }
  if (level > 0) lines.push(fill("text_code_equipment_enhanced", {level, level * 10}));
  return lines;
}
