#include "services/descriptions/artifact_presentation.h"

#include "core/text_format.h"
#include "services/content/word_list.h"
#include "services/descriptions/effect_sentence.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/text/player_text.h"

using effect_sentence::fill;
using effect_sentence::Sentence;
using effect_sentence::tell;

namespace {

constexpr Sentence kSentences[] = {
    {"overheal_to_shield", "text_code_artifact_overheal", {"ratio_bp"}},
    {"owned_summon_damage", "text_code_artifact_summon_damage", {"per_summon_bp"}},
    {"on_bleeding_enemy_death_transfer",
     "text_code_artifact_bleed_transfer",
     {"max_layers", "duration_actions"}},
    {"on_prince_kill_action_bar", "text_code_artifact_kill_action_bar", {"amount_bp", "max_uses"}},
};
// What an artifact does before a battle begins.
constexpr Sentence kScalings[] = {
    {"all_stats_per_passive",
     "text_code_artifact_stats_per_passive",
     {"per_count", "bonus_bp", "max_bonus_bp"}},
    {"all_stats_per_endpoint_passive",
     "text_code_artifact_stats_per_endpoint",
     {"bonus_bp", "max_bonus_bp"}},
    {"daily_heal_bonus_bp", "text_code_artifact_daily_heal", {"bonus_bp"}},
};

constexpr EffectNames::Name kDamageScopes[] = {
    {"normal", "text_code_artifact_normal_attacks"},
    {"active", "text_code_artifact_active_skills"},
    {"counter", "text_code_artifact_counterattacks"},
};
constexpr EffectNames::Name kDamageKinds[] = {
    {"direct", "text_code_equipment_direct_damage"},
    {"bleed", EffectNames::kBleedDamage},
};

std::string listed(EffectNames::Names names, const Value& ids, const std::string& between) {
  Value words = Value::array();
  for (const Value& id : ids) words.push(EffectNames::name(names, id.as_text()));
  return TextFormat::joined(words, between);
}

std::string share_of(const char* text, const std::string& words, const Value& modifier,
                     const char* field) {
  return fill(text, {words, static_cast<double>(modifier.integer(field)) / 100});
}

Value or_else(const Value& list, const Value& otherwise) {
  return list.is_array() ? list : otherwise;
}

std::string heal_at_death(const Value& modifier) {
  const std::string heal = modifier.integer("max_hp_bp") > 0
                               ? tell("text_code_artifact_health_share", {"max_hp_bp"}, modifier)
                               : std::to_string(modifier.integer("amount")) +
                                     PlayerText::text("text_code_artifact_health_points");
  return fill("text_code_artifact_bleeding_heal",
              {heal, effect_sentence::at_most(modifier.integer("max_uses"))});
}

std::string shorter_cooldowns(const Value& modifier) {
  const int64_t uses = modifier.integer("max_uses");
  const int64_t change = modifier.integer("cooldown_delta");
  const int64_t least = modifier.integer("minimum_cooldown");
  return uses == 0 ? fill("text_code_artifact_cooldowns", {change, least})
                   : fill("text_code_artifact_first_cooldowns", {uses, change, least});
}

}  // namespace

Value ArtifactPresentation::effect_lines(const Value& definition, const ContentDB* content) {
  Value lines = EquipmentPresentation::integer_lines(definition["integer_modifiers"]);
  bool stacking_told = false;
  for (const Value& modifier : definition["combat_modifiers"]) {
    const std::string sentence = modifier_text(modifier, content);
    if (!sentence.empty()) lines.push(sentence);
    const bool stacks = modifier.text("stack_mode") == "highest" || modifier.has("stack_group");
    if (!stacks || stacking_told) continue;
    lines.push(PlayerText::text("text_code_artifact_strongest_counts"));
    stacking_told = true;
  }
  const Value& scaling = definition["precombat_scaling"];
  const std::string beforehand = tell(kScalings, scaling.text("kind"), scaling);
  if (!beforehand.empty()) lines.push(beforehand);
  return lines;
}

std::string ArtifactPresentation::modifier_text(Value modifier, const ContentDB* content) {
  const std::string type = modifier.text("type");
  if (type == "lifesteal") {
    const Value scopes = or_else(modifier["damage_scopes"], Value::array({"normal", "active"}));
    return share_of("text_code_artifact_lifesteal", listed(kDamageScopes, scopes, "、"), modifier,
                    "rate_bp");
  }
  if (type == "summon_damage_share") {
    const Value kinds = or_else(modifier["damage_kinds"], Value::array({"direct", "bleed"}));
    const std::string between = PlayerText::text("text_code_artifact_between_kinds");
    return share_of("text_code_artifact_damage_share", listed(kDamageKinds, kinds, between),
                    modifier, "ratio_bp");
  }
  if (type == "on_bleeding_enemy_death_heal") return heal_at_death(modifier);
  if (type == "cooldown_first_active") return shorter_cooldowns(modifier);
  if (content && modifier.has("skill_id")) {
    const Value skill = content->get_definition("skills", modifier.text("skill_id"));
    const std::string name = content->get_text(skill.text("text_id"));
    if (!name.empty()) modifier.set("skill_name", name);
  }
  const std::string sentence = tell(kSentences, type, modifier);
  return sentence.empty() ? EquipmentPresentation::modifier_text(modifier) : sentence;
}
