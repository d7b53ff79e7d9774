#include "services/descriptions/upgrade_presentation.h"

#include <algorithm>

#include "services/builds/runtime_build_resolver.h"
#include "services/descriptions/artifact_presentation.h"
#include "services/descriptions/effect_sentence.h"
#include "services/text/player_text.h"

namespace {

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
