#include "core/text_format.h"
#include "services/content/word_list.h"
#include "services/descriptions/effect_sentence.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/text/attribute_names.h"
#include "services/text/player_text.h"

using effect_sentence::at_most;
using effect_sentence::fill;
using effect_sentence::Sentence;
using effect_sentence::tell;

namespace {

using Names = EffectNames::Names;

constexpr char kOr[] = "text_code_effect_or";
constexpr char kDirectDamage[] = "text_code_equipment_direct_damage";
constexpr char kCounterDamage[] = "text_code_scope_counter";
constexpr char kPhysical[] = "text_code_effect_physical";

// Sentences that only take in what their modifier holds.
constexpr Sentence kSentences[] = {
    {"conditional_stats",
     "text_code_effect_conditional_stats",
     {"min_enemy_count", "damage_bonus_bp", "defense_bonus"}},
    {"on_prince_summon_death_cooldown",
     "text_code_effect_summon_death_cooldown",
     {"-cooldown_delta", "minimum_cooldown"}},
    {"battle_start_action_bar_minimum", "text_code_effect_action_bar_at_start", {"amount_bp"}},
    {"summon_limit_bonus", "text_code_effect_summon_limit", {"amount"}},
    {"on_prince_summon_death_revive",
     "text_code_effect_summon_revive",
     {"hp_ratio_bp", "max_uses"}},
    {"on_enemy_defeat_count_heal",
     "text_code_effect_defeat_heal",
     {"trigger_every", "max_hp_bp", "max_triggers"}},
    {"first_direct_flat_reduction", "text_code_effect_first_reduction", {"amount", "charges"}},
    {"first_successful_bleed_extra_layers", "text_code_effect_first_bleed_layers", {"layers"}},
};

constexpr EffectNames::Name kSkillScopes[] = {
    {"active", "text_code_scope_active"},
    {"physical_skill", "text_code_scope_physical_skill"},
    {"magic_skill", "text_code_scope_magic_skill"},
    {"normal", "text_code_scope_normal"},
    {"counter", kCounterDamage},
    {"physical_direct", EffectNames::kPhysicalDamage},
};
constexpr EffectNames::Name kEffectScopes[] = {
    {"direct", kDirectDamage},
    {"bleed", EffectNames::kBleedDamage},
    {"healing", "text_code_scope_healing"},
    {"summon_hp", "text_code_scope_summon_hp"},
    {"summon_damage", "text_code_scope_summon_damage"},
};
constexpr EffectNames::Name kBleedSources[] = {
    {"might", AttributeNames::kMight},
    {"willpower", AttributeNames::kWillpower},
    {"attack", EffectNames::kAttack},
};

std::string alternatives(Names names, const Value& ids, const std::string& between) {
  Value words = Value::array();
  for (const Value& id : ids) words.push(EffectNames::name(names, id.as_text()));
  return TextFormat::joined(words, between);
}

std::string limit_sign(const Value& modifier) {
  return modifier.flag("inclusive") ? "≤" : "<";
}

// Against whom and when a bonus counts.
Value bonus_conditions(const Value& modifier) {
  Value conditions = Value::array();
  const auto add_one_of = [&](const char* text, const char* field, Names names) {
    if (!modifier.has(field)) return;
    conditions.push(fill(text, {alternatives(names, modifier[field], PlayerText::text(kOr))}));
  };
  if (modifier.integer("min_enemy_count") > 0) {
    conditions.push(tell("text_code_condition_enemy_count", {"min_enemy_count"}, modifier));
  }
  if (modifier.flag("requires_defense_intent_or_stance")) {
    conditions.push(PlayerText::text("text_code_condition_target_defends"));
  }
  add_one_of("text_code_condition_target_tags", "target_tags_any", EffectNames::TAGS);
  if (modifier.flag("exclude_boss")) {
    conditions.push(PlayerText::text("text_code_condition_no_boss"));
  }
  add_one_of("text_code_condition_target_rows", "target_rows", EffectNames::ROWS);
  if (modifier.has("target_hp_max_bp")) {
    conditions.push(fill(
        "text_code_condition_target_health",
        {limit_sign(modifier), static_cast<double>(modifier.integer("target_hp_max_bp")) / 100}));
  }
  if (modifier.flag("requires_target_full_hp")) {
    conditions.push(PlayerText::text("text_code_condition_target_unhurt"));
  }
  add_one_of("text_code_condition_target_statuses", "target_statuses_any", EffectNames::STATUSES);
  return conditions;
}

std::string conditional_damage_bonus(const Value& modifier) {
  const bool all = modifier.text("damage_scope") != "direct";
  std::string scope = EffectNames::find(kSkillScopes, modifier.text("skill_scope"));
  if (scope.empty()) scope = PlayerText::text(all ? "text_code_scope_all_damage" : kDirectDamage);
  const std::string ending =
      modifier.flag("snapshot_for_bleed") ? PlayerText::text("text_code_effect_bleeds_too") : "。";
  const auto percent = [&](const char* field) {
    return static_cast<double>(modifier.integer(field)) / 100;
  };
  const std::string bonus =
      modifier.integer("per_enemy_bonus_bp") > 0
          ? fill("text_code_effect_bonus_per_enemy",
                 {scope, percent("per_enemy_bonus_bp"), percent("max_bonus_bp"), ending})
          : fill("text_code_effect_bonus", {scope, percent("bonus_bp"), ending});
  const Value conditions = bonus_conditions(modifier);
  return TextFormat::joined(conditions, "，") + (conditions.empty() ? "" : "：") + bonus;
}

std::string skill_effect_bonus(const Value& modifier) {
  const bool counters = modifier.text("skill_id") == "skill_ch1_prince_deflect_counter";
  const std::string scope = counters
                                ? PlayerText::text(kCounterDamage)
                                : EffectNames::name(kEffectScopes, modifier.text("effect_scope"),
                                                    EffectNames::kSomeEffect);
  const std::string skill =
      modifier.text_or("skill_name", PlayerText::text(EffectNames::kSomeSkill));
  return fill("text_code_effect_skill_bonus",
              {skill, scope, static_cast<double>(modifier.integer("bonus_bp")) / 100});
}

std::string death_prevention(const Value& modifier) {
  const std::string health =
      modifier.integer("hp_after_bp") > 0
          ? tell("text_code_effect_rises_with_share", {"hp_after_bp"}, modifier)
          : tell("text_code_effect_rises_with", {"hp_after"}, modifier);
  const int64_t times = modifier.integer("max_uses");
  const std::string uses =
      modifier.flag("run_limited") ? fill("text_code_effect_per_run", {times}) : at_most(times);
  const bool clears = modifier.flag("clear_statuses") || !modifier["clear_statuses"].empty();
  return fill(
      "text_code_effect_death_prevention",
      {health, uses,
       PlayerText::text(clears ? "text_code_effect_clears_all" : "text_code_effect_clears_none")});
}

std::string flat_bonus(const Value& modifier) {
  const bool physical = modifier.text("damage_type") == "physical";
  return fill("text_code_effect_first_hit_bonus",
              {physical ? PlayerText::text(kPhysical) : "", modifier.integer("amount")});
}

std::string added_bleed(const Value& modifier) {
  const bool after_bleeding =
      modifier.text("trigger") == "after_first_successful_bleed_application";
  const std::string target =
      PlayerText::text(modifier.flag("per_target") ? "text_code_effect_each_target"
                                                   : "text_code_effect_first_target");
  const std::string trigger = fill(
      after_bleeding ? "text_code_effect_after_bleed" : "text_code_effect_after_hit", {target});
  const std::string source = EffectNames::name(
      kBleedSources, modifier.text_or("source_stat", "might"), EffectNames::kSomeStat);
  return fill("text_code_effect_added_bleed",
              {trigger, modifier.integer("layers"), modifier.integer("duration_actions"), source});
}

std::string defense_skills(const Value& modifier) {
  Value parts = Value::array();
  if (modifier.integer("counter_damage_bonus_bp") != 0) {
    parts.push(tell("text_code_effect_counter_bonus", {"counter_damage_bonus_bp"}, modifier));
  }
  if (modifier.integer("reduction_bonus_bp") != 0) {
    parts.push(tell("text_code_effect_reduction_bonus", {"reduction_bonus_bp"}, modifier));
  }
  if (modifier.integer("cooldown_delta") != 0) {
    parts.push(tell("text_code_effect_defense_cooldown", {"-cooldown_delta", "minimum_cooldown"},
                    modifier));
  }
  return fill("text_code_effect_defense_skills", {TextFormat::joined(parts, "；")});
}

std::string periodic_cooldown(const Value& modifier) {
  if (modifier.integer("interval") == 1) {
    return tell("text_code_effect_cooldown_each_turn", {"cooldown_delta", "max_triggers"},
                modifier);
  }
  return tell("text_code_effect_periodic_cooldown", {"interval", "cooldown_delta", "max_triggers"},
              modifier);
}

std::string low_health(const Value& modifier) {
  Value bonuses = Value::array();
  const auto add = [&](const char* label, const char* field) {
    const int64_t bonus = modifier.integer(field);
    if (bonus == 0) return;
    const std::string value = EquipmentPresentation::value_text(field, bonus, true);
    bonuses.push(PlayerText::text(label) + " " + value);
  };
  add(kDirectDamage, "direct_damage_bonus_bp");
  add(EffectNames::kDefense, "defense_bonus");
  if (bonuses.empty()) return "";
  const char* const limit = modifier.flag("inclusive") ? "text_code_equipment_low_hp_inclusive"
                                                       : "text_code_equipment_low_hp_strict";
  return fill("text_code_equipment_low_hp_condition",
              {PlayerText::text(limit), static_cast<double>(modifier.integer("threshold_bp")) / 100,
               TextFormat::joined(bonuses, "，")});
}

std::string emergency_shield(const Value& modifier) {
  const Value& statuses = modifier["clear_statuses"];
  const std::string cleanse =
      statuses.empty()
          ? PlayerText::text("text_code_effect_clears_none")
          : fill("text_code_effect_clears", {alternatives(EffectNames::STATUSES, statuses, "、")});
  return fill("text_code_effect_emergency_shield",
              {limit_sign(modifier), static_cast<double>(modifier.integer("threshold_bp")) / 100,
               modifier.integer("shield_amount"), at_most(modifier.integer("max_uses")), cleanse});
}

// Sentences that have to be put together.
constexpr struct {
  std::string_view type;
  std::string (*tell)(const Value& modifier);
} kComposed[] = {
    {"conditional_damage_bonus", conditional_damage_bonus},
    {"skill_effect_bonus", skill_effect_bonus},
    {"death_prevention", death_prevention},
    {"first_target_direct_flat_bonus", flat_bonus},
    {"first_target_direct_add_bleed", added_bleed},
    {"defense_skill_modifier", defense_skills},
    {"cooldown_every_normal_actions", periodic_cooldown},
    {"low_hp_stats", low_health},
    {"hp_threshold_cleanse_shield", emergency_shield},
};

}  // namespace

std::string EquipmentPresentation::modifier_text(const Value& modifier) {
  const std::string type = modifier.text("type");
  for (const auto& composed : kComposed) {
    if (composed.type == type) return composed.tell(modifier);
  }
  return tell(kSentences, type, modifier);
}
