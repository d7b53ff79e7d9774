#include "services/content/word_list.h"
#include "services/descriptions/effect_sentence.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/text/player_text.h"
#include "sim/battle/bleeding.h"

using effect_sentence::fill;
using effect_sentence::tell;

namespace {

constexpr char kPhysical[] = "text_code_effect_physical";
constexpr char kMagic[] = "text_code_effect_magic";

std::string target_name(const Value& effect) {
  return EffectNames::name(EffectNames::TARGETS, effect.text_or("target_rule", "self"),
                           EffectNames::kSomebody);
}

std::string word_if(bool applies, const char* word) {
  return applies ? PlayerText::text(word) : "";
}

std::string damage_line(const Value& skill, const std::string& formula) {
  const std::string type = skill.text("damage_type");
  const bool magic = type == "magic" || type == "magical";
  return fill("text_code_skill_damage",
              {PlayerText::text(magic ? kMagic : kPhysical), formula,
               PlayerText::text(skill.flag("can_crit") ? "text_code_skill_can_crit"
                                                       : "text_code_skill_cannot_crit")});
}

// Only bleeding has layers.
std::string status_line(const Value& status) {
  const double chance = static_cast<double>(status.integer("base_chance_bp")) / 100;
  const std::string id = status.text("status");
  const std::string name = EffectNames::name(EffectNames::STATUSES, id, EffectNames::kSomeStatus);
  const int64_t turns = status.integer("duration_actions");
  if (id != "bleed") return fill("text_code_skill_status_alone", {chance, name, turns});
  return fill("text_code_skill_status", {chance, name, status.integer("stacks", 1), turns});
}

std::string summon_line(const Value& skill, const Value& effect) {
  // A unit's own name stands in the catalog under its id.
  const std::string unit = effect.text("unit_id");
  const std::string name = PlayerText::text(unit.empty() ? EffectNames::kSummon : "text_" + unit);
  const int64_t count = effect.integer("count", 1);
  const int64_t limit = skill.integer("summon_limit", 1);
  if (count == 1) return fill("text_code_skill_summon_one", {name, limit});
  return fill("text_code_skill_summon", {count, name, limit});
}

// Nobody bleeds from more wounds than a battle counts.
std::string remove_bleed_line(const Value& effect) {
  const int64_t count = effect.integer("count");
  if (count >= static_cast<int64_t>(battles::kMaxBleedLayers)) {
    return PlayerText::text("text_code_skill_stop_bleeding");
  }
  return fill("text_code_skill_remove_bleed", {count});
}

constexpr EffectNames::Name kCleared[] = {
    {"weak", "text_code_skill_clears_weakness"},
    {"stun", "text_code_skill_clears_stun"},
};

// Effects that are told by their fields alone.
constexpr effect_sentence::Sentence kSentences[] = {
    {"refresh_bleed", "text_code_skill_refresh_bleed", {"duration_actions"}},
    {"break_defense_intent", "text_code_skill_break_defense", {}},
};

}  // namespace

Value EquipmentPresentation::battle_effect_lines(const Value& skill, const Value& effect) {
  const std::string type = effect.text("type");
  if (type == "defense_stance") {
    Value lines = Value::array(
        {fill("text_code_skill_defense_stance",
              {effect.integer("charges", 1), word_if(effect.flag("physical_only"), kPhysical),
               static_cast<double>(effect.integer("reduction_bp")) / 100})});
    if (effect["counter_damage_formula"].is_object()) {
      lines.push(fill("text_code_skill_counter", {formula_text(effect["counter_damage_formula"])}));
    }
    return lines;
  }
  std::string line = tell(kSentences, type, effect);
  if (type == "heal") {
    line = fill("text_code_skill_heal", {target_name(effect), formula_text(effect["formula"])});
  } else if (type == "remove_bleed") {
    line = remove_bleed_line(effect);
  } else if (type == "summon") {
    line = summon_line(skill, effect);
  } else if (type == "gain_action_bar") {
    line = fill("text_code_skill_action_bar",
                {target_name(effect), static_cast<double>(effect.integer("amount_bp")) / 100});
  } else if (type == "self_damage") {
    line = fill("text_code_skill_self_damage",
                {effect.integer("amount"),
                 word_if(effect.flag("ignore_defense"), "text_code_skill_past_defense"),
                 word_if(effect.flag("shield_absorbs"), "text_code_skill_shield_absorbs")});
  } else if (type == "timed_damage_buff") {
    line = fill("text_code_skill_damage_buff",
                {target_name(effect), static_cast<double>(effect.integer("damage_bonus_bp")) / 100,
                 effect.integer("duration_actions"),
                 word_if(effect.flag("once_per_battle"), "text_code_skill_once_per_battle")});
  }
  return line.empty() ? Value::array() : Value::array({line});
}

Value EquipmentPresentation::skill_lines(const Value& skill) {
  Value lines = Value::array({
      fill("text_code_skill_trigger", {trigger_text(skill["trigger_rule"])}),
      fill("text_code_skill_target", {name(TARGETS, skill.text("target_rule"), kSomeTarget)}),
  });
  const std::string formula = formula_text(skill["damage_formula"]);
  if (!formula.empty()) lines.push(damage_line(skill, formula));
  if (skill.integer("defense_ignore") > 0) {
    lines.push(tell("text_code_skill_defense_ignore", {"defense_ignore"}, skill));
  }
  for (const Value& status : skill["status_effects"]) lines.push(status_line(status));
  for (const Value& effect : skill["battle_effects"]) {
    for (const Value& line : battle_effect_lines(skill, effect)) lines.push(line);
  }
  if (skill.flag("reaction")) lines.push(PlayerText::text("text_code_skill_reaction"));
  return lines;
}

Value EquipmentPresentation::support_lines(const Value& skill) {
  Value lines = Value::array();
  for (const Value& effect : skill["battle_effects"]) {
    if (effect["type"] == "remove_status") {
      lines.push(name(kCleared, effect.text("status")));
    } else if (effect["type"] == "grant_shield") {
      lines.push(
          fill("text_code_skill_shield", {target_name(effect), formula_text(effect["formula"])}));
    }
  }
  return lines;
}
