#include "services/descriptions/upgrade_presentation.h"

#include <algorithm>

#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/descriptions/artifact_presentation.h"
#include "services/descriptions/effect_sentence.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"

namespace {

constexpr char kHelpsSkills[] = "text_upgrade_helps_skills";
constexpr char kHelpsNoSkill[] = "text_upgrade_helps_no_skill";
constexpr char kTreasureDiscernment[] = "upgrade_ch1_treasure_discernment";

// The modifier as it works at that level, with the words that its sentence needs.
Value modifier_at(const ContentDB& content, const Value& definition, const Value& modifier,
                  int64_t level) {
  Value resolved = RuntimeBuildResolver::_runtime_modifier(modifier, level);
  if (definition.flag("run_limited_charges")) resolved.set("run_limited", true);
  if (resolved.has("skill_id")) {
    const Value skill = content.get_definition("skills", resolved.text("skill_id"));
    resolved.set("skill_name", content.get_text(skill.text("text_id")));
  }
  return resolved;
}

// Whether the upgrade is about parries: how well they hold, or what they give back.
bool is_about_parries(const Value& definition) {
  const Value modifiers = definition["combat_modifiers"];
  return std::any_of(modifiers.begin(), modifiers.end(), [](const Value& modifier) {
    return modifier["type"] == "defense_skill_modifier" || modifier["skill_scope"] == "counter";
  });
}

bool is_parry(const Value& skill) {
  const Value effects = skill["battle_effects"];
  return std::any_of(effects.begin(), effects.end(),
                     [](const Value& effect) { return effect["type"] == "defense_stance"; });
}

// Whether a modifier does nothing without skills of that kind. Its type says so, or whom it helps.
bool needs(const Value& modifier, const char* kind) {
  return modifier.text("type").find(kind) != std::string::npos ||
         modifier.text("skill_scope").find(kind) != std::string::npos ||
         modifier["target_statuses_any"] == Value::array({kind});
}

// The one kind of skill that all of an upgrade is about, by its tag; "" where any of it helps
// whoever has none.
std::string kind_of_skill(const Value& definition) {
  const Value stats = RuntimeBuildResolver::stat_modifiers(definition, 1);
  const Value modifiers = definition["combat_modifiers"];
  for (const char* const kind : {"bleed", "magic", "summon"}) {
    const auto is_about_it = [&](const auto& stat) { return stat.name().starts_with(kind); };
    const auto needs_it = [&](const Value& modifier) { return needs(modifier, kind); };
    if (definition["build_tags"].contains(kind) &&
        std::ranges::all_of(stats.members(), is_about_it) &&
        std::ranges::all_of(modifiers, needs_it)) {
      return kind;
    }
  }
  return "";
}

}  // namespace

Value UpgradePresentation::effect_lines(const ContentDB& content, const Value& definition,
                                        int64_t level) {
  if (definition.text("id") == kTreasureDiscernment) {
    const int64_t choices = std::clamp<int64_t>(level, 1, 2) + 1;
    return Value::array({effect_sentence::fill("text_code_upgrade_treasures", {choices})});
  }
  Value modifiers = Value::array();
  for (const Value& modifier : definition["combat_modifiers"]) {
    modifiers.push(modifier_at(content, definition, modifier, level));
  }
  Value resolved = definition;
  resolved.set("integer_modifiers", RuntimeBuildResolver::stat_modifiers(definition, level));
  resolved.set("combat_modifiers", modifiers);
  Value lines = ArtifactPresentation::effect_lines(resolved);
  if (resolved["integer_modifiers"].integer("exploration_loss_keep_equipment") > 0) {
    lines.push(PlayerText::text("text_code_upgrade_keeps_equipment"));
  }
  return lines;
}

std::string UpgradePresentation::skills_line(const ContentDB& content, const Value& definition,
                                             const Value& prince) {
  const bool is_for_parries = is_about_parries(definition);
  const std::string kind = kind_of_skill(definition);
  const Value carried = prince["equipped_skill_ids"];
  if ((!is_for_parries && kind.empty()) || carried.empty() || definition.has("required_skill_id")) {
    return "";
  }
  Value names = Value::array();
  for (const Value& id : carried) {
    const Value skill = content.get_definition("skills", id.as_text());
    if (is_for_parries ? is_parry(skill) : skill["build_tags"].contains(kind)) {
      names.push(PlayerText::resolve(content.get_text(skill.text("text_id"))));
    }
  }
  if (names.empty()) {
    // What is about parries may also harden whoever has none.
    const bool helps_anyway =
        is_for_parries && !RuntimeBuildResolver::stat_modifiers(definition, 1).empty();
    return helps_anyway ? "" : PlayerText::resolve(PlayerText::text(kHelpsNoSkill));
  }
  return PlayerText::resolve(
      TextFormat::fill(PlayerText::text(kHelpsSkills), {DisplayLocale::listed(names)}));
}
