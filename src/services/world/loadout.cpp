/*
 * Changes the prince's equipment and readied skills inside the run's chapter1. Both methods first
 * refuse while Chapter1State names a blocking reason, and they write to the run only after their
 * checks have passed, so a refusal leaves it as it was.
 */
#include "services/world/loadout.h"

#include <algorithm>

#include "services/documents/chapter1_state.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNotNow[] = "text_code_service_chapter1_service_737555ac8100";
constexpr char kOneToThree[] = "text_code_service_chapter1_service_d8dcfc11dc5d";
constexpr char kNotLearned[] = "text_code_service_chapter1_service_90ec4c574e29";

}  // namespace

Value Loadout::equip_item(const ContentDB& content, Value& run, const std::string& instance_id) {
  const Value chapter = run["chapter1"];
  if (!Chapter1State::blocking_reason(chapter).empty()) {
    return refusal("equipment_blocked", kNotNow);
  }
  const Value equipped =
      ExplorationLootService::equip_instance(content, chapter, Object{}, instance_id);
  if (!equipped.flag("ok")) return equipped;
  run.set("chapter1", equipped["chapter1"]);
  // Has to follow the line above, which replaces the whole chapter and would bring the exploration
  // entry back.
  run.set("chapter1", "exploration", nullptr);
  return Object{{"ok", true}};
}

Value Loadout::set_equipped_skills(Value& run, const Value& skill_ids) {
  const Value chapter = run["chapter1"];
  if (!Chapter1State::blocking_reason(chapter).empty()) {
    return refusal("skills_blocked", kNotNow);
  }
  if (skill_ids.empty() || skill_ids.size() > 3) {
    return refusal("invalid_skills", kOneToThree);
  }
  const Value learned = chapter["prince"]["learned_skill_ids"];
  // Each id must be learned and occur once: a list that names the same skill twice counts 2 for it
  // and is refused.
  const bool are_his = std::ranges::all_of(skill_ids, [&](const Value& id) {
    return learned.contains(id) && std::ranges::count(skill_ids, id) == 1;
  });
  if (!are_his) return refusal("invalid_skills", kNotLearned);
  run.set("chapter1", "prince", "equipped_skill_ids", skill_ids);
  return Object{{"ok", true}};
}
