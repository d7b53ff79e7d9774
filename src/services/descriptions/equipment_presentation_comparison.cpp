#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/builds/what_if.h"
#include "services/descriptions/effect_sentence.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/text/player_text.h"

namespace {

constexpr char kLost[] = "text_code_equipment_lost";
constexpr char kGained[] = "text_code_equipment_gained";

// The prince's stats in a battle; empty where his build is unsound.
Value stats_of(const ContentDB& content, const Value& chapter, bool allow_lab) {
  return RuntimeBuildResolver::resolve_prince(content, chapter,
                                              allow_lab)["profile"]["final_stats"];
}

std::string change_text(std::string_view stat, int64_t before, int64_t after) {
  return EquipmentPresentation::value_text(stat, before) + " → " +
         EquipmentPresentation::value_text(stat, after);
}

// Calls `tell` for each stat that differs, in the order of their labels.
template <class Tell>
void for_each_change(const Value& before, const Value& after, Tell tell) {
  for (const EffectNames::Name& label : EffectNames::LABELS) {
    if (!before.has(label.id)) continue;
    const int64_t old = before.integer(label.id);
    const int64_t now = after.integer(label.id, old);
    if (old != now) tell(label, old, now);
  }
}

// How much a stat changes, such as "（+3）".
std::string difference(std::string_view stat, int64_t change) {
  if (!stat.ends_with("_bp")) return TextFormat::fill("（%+d）", {change});
  return effect_sentence::fill("text_code_equipment_share_change",
                               {static_cast<double>(change) / 100});
}

}  // namespace

Value EquipmentPresentation::instance_comparison(const ContentDB& content, const Value& chapter,
                                                 const Value& instance, bool allow_lab) {
  const std::string id = instance.text("instance_id");
  if (id.empty() || RuntimeBuildResolver::find_equipment_instance(chapter, id).empty()) {
    return Value::array();
  }
  const Value definition = content.get_definition("equipment", instance.text("definition_id"));
  const std::string slot = definition.text("equipment_slot");
  const Value worn = chapter["prince"]["equipped_instance_ids"];
  if (slot.empty() || worn.text(slot) == id) return Value::array();

  const Value before = stats_of(content, chapter, allow_lab);
  const Value after = stats_of(content, WhatIf::wears(chapter, definition, instance), allow_lab);
  if (before.empty() || after.empty()) return Value::array();

  Value lines = Value::array();
  for_each_change(before, after, [&](const Name& label, int64_t old, int64_t now) {
    // The attack below holds the weapon's.
    if (label.id == "weapon_attack") return;
    const std::string name = PlayerText::resolve(PlayerText::text(label.text));
    lines.push(name + ": " + change_text(label.id, old, now));
  });
  const Value old = RuntimeBuildResolver::find_equipment_instance(chapter, worn.text(slot));
  Value old_definition = content.get_definition("equipment", old.text("definition_id"));
  if (!lines.empty()) {
    // He would also miss what the worn piece does in a fight, which no stat tells.
    const Value gained = effect_lines(definition);
    old_definition.set("integer_modifiers", Object{});
    for (const Value& effect : effect_lines(old_definition)) {
      if (!gained.contains(effect)) lines.push(PlayerText::resolve(kLost) + effect.as_text());
    }
    return lines;
  }
  lines.push(PlayerText::resolve("text_code_equipment_no_change"));
  // So the effects of what is worn have to stand beside those of the other piece.
  if (old_definition.empty()) return lines;
  const std::string name = PlayerText::resolve(content.get_text(old_definition.text("text_id")));
  for (const Value& effect : effect_lines(old_definition, old)) {
    lines.push(name + ": " + effect.as_text());
  }
  return lines;
}

Value EquipmentPresentation::comparison(const ContentDB& content, const Value& chapter,
                                        const std::string& id, bool allow_lab) {
  const Value definition = content.get_definition("equipment", id);
  const std::string slot = definition.text("equipment_slot");
  const std::string old_id = chapter["prince"]["equipment"].text(slot);
  if (old_id == id) return Value::array({PlayerText::text("text_code_equipment_worn_already")});

  Value changed = chapter;
  changed.set("prince", "equipment", slot, id);
  const Value before = stats_of(content, chapter, allow_lab);
  const Value after = stats_of(content, changed, allow_lab);
  Value lines = Value::array();
  if (!before.empty() && !after.empty()) {
    for_each_change(before, after, [&](const Name& label, int64_t old, int64_t now) {
      lines.push(PlayerText::text(label.text) + "：" + change_text(label.id, old, now) +
                 difference(label.id, now - old));
    });
  }
  const Value lost = effect_lines(content.get_definition("equipment", old_id));
  const Value gained = effect_lines(definition);
  for (const Value& line : lost) {
    if (gained.contains(line)) continue;
    lines.push(PlayerText::text(kLost) + line.as_text());
  }
  for (const Value& line : gained) {
    if (!lost.contains(line)) lines.push(PlayerText::text(kGained) + line.as_text());
  }
  lines.push(PlayerText::text("text_code_equipment_comparison_end"));
  return lines;
}
