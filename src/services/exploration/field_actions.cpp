/*
 * Changes the gear, skills and rations of an expedition between rooms. The methods check whether
 * the moment allows the change, work on values taken from the run, and write back once the last
 * check has passed, so a refused command leaves the run as it was. Gear, equipped skills and
 * expedition skills share can_change_gear, while a ration needs a safe room.
 */
#include "services/exploration/field_actions.h"

#include "core/failure.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/documents/expedition_skill_rules.h"
#include "services/documents/exploration_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/exploration_texts.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

using namespace exploration_texts;

namespace {

constexpr int64_t kRationStamina = 5;

// Whether a battle is prepared and has not begun.
bool has_battle_ahead(const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  const Value battle = exploration["room_resolution"];
  // A choice that blocks the expedition has to be answered first, even when the battle itself is
  // still in preparation.
  return battle.text("type") == "battle" &&
         Is::one_of(battle["status"], {"preparation", "ready"}) &&
         !exploration["blocking_choice"].is_object() && run["battle_in_progress"].is_null();
}

bool can_change_gear(const Value& run) {
  return ExplorationState::current_room_is_safe(run["chapter1"]["exploration"]) ||
         has_battle_ahead(run);
}

}  // namespace

Value FieldActions::equip_item(const ContentDB& content, Value& run,
                               const std::string& instance_id) {
  const Value chapter = run["chapter1"];
  if (!can_change_gear(run)) {
    return failure("equipment_blocked", "equipment can only change in a safe room", run);
  }
  // The service returns a changed chapter instead of writing to the run, so its refusal can be
  // passed on as it is.
  const Value worn =
      ExplorationLootService::equip_instance(content, chapter, chapter["exploration"], instance_id);
  if (!worn.flag("ok")) return worn;
  run.set("chapter1", worn["chapter1"]);
  return Object{{"ok", true}};
}

Value FieldActions::set_equipped_skills(Value& run, const Value& skill_ids) {
  if (!can_change_gear(run)) {
    return failure("skills_blocked", "skills can only change in a safe room", run);
  }
  // Checked before the loop, which would accept an empty list without complaint.
  if (skill_ids.empty() || skill_ids.size() > 3) {
    return failure("invalid_skills", "one to three equipped skills are required", run);
  }
  const Value learned = run["chapter1"]["prince"]["learned_skill_ids"];
  for (size_t i = 0; i < skill_ids.size(); ++i) {
    // index_of finds the first place of a skill. In a, b, a the last entry has position 2 but is
    // found at 0, and 0 < 2 marks it as repeated.
    const bool is_repeated = skill_ids.index_of(skill_ids[i]) < static_cast<int64_t>(i);
    if (is_repeated || !learned.contains(skill_ids[i])) {
      return failure("invalid_skills", "skills must be unique and learned", run);
    }
  }
  run.set("chapter1", "prince", "equipped_skill_ids", skill_ids);
  return Object{{"ok", true}};
}

Value FieldActions::prepare_expedition_skill(Value& run, const std::string& skill_id) {
  const Value exploration = run["chapter1"]["exploration"];
  if (!exploration.is_object()) {
    return refusal("exploration_inactive", kNoExpedition, run);
  }
  // The safe-room side of can_change_gear sees the exploration alone. A running battle is recorded
  // on the run, so it has to be checked here as well.
  if (!run["battle_in_progress"].is_null() || !can_change_gear(run)) {
    return refusal("skill_preparation_blocked", kNoPreparation, run);
  }
  const Value prepared = ExpeditionSkillRules::prepare(exploration, skill_id);
  if (!prepared.flag("ok")) return prepared;
  run.set("chapter1", "exploration", prepared["exploration"]);
  return Object{{"ok", true}};
}

Value FieldActions::use_dry_ration(Value& run) {
  Value chapter = run["chapter1"];
  Value exploration = chapter["exploration"];
  const Value stamina = exploration["stamina"];
  // Refusing at full stamina keeps a ration from being spent for nothing.
  if (!StaminaRules::enabled(exploration) || !ExplorationState::current_room_is_safe(exploration) ||
      chapter.integer("dry_rations") <= 0 ||
      stamina.integer("current") >= stamina.integer("maximum")) {
    return refusal("ration_unavailable", kNoRation);
  }
  // Feedback is begun before the ration and the stamina change, and finished after the new
  // exploration is back in the chapter.
  InteractionFeedback::begin(chapter, PlayerText::text(kDryRation), "dry_ration");
  chapter.set("dry_rations", chapter.integer("dry_rations") - 1);
  // The player is told the returned gain, not the constant, since the two need not be equal close
  // to the maximum.
  const int64_t gain = StaminaRules::recover(exploration, kRationStamina);
  chapter.set("exploration", exploration);
  InteractionFeedback::finish(chapter, "",
                              TextFormat::fill(PlayerText::text(kRationEaten), {gain}));
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}
