#include "services/exploration/field_actions.h"

#include "core/failure.h"
#include "services/documents/exploration_state.h"

Value FieldActions::set_equipped_skills(Value& run, const Value& skill_ids) {
  const Value chapter = run["chapter1"];
  if (!ExplorationState::current_room_is_safe(chapter["exploration"])) {
    return failure("skills_blocked", "skills can only change in a safe room", run);
  }
  if (skill_ids.empty() || skill_ids.size() > 3) {
    return failure("invalid_skills", "one to three equipped skills are required", run);
  }
  const Value learned = chapter["prince"]["learned_skill_ids"];
  for (size_t i = 0; i < skill_ids.size(); ++i) {
    const bool is_repeated = skill_ids.index_of(skill_ids[i]) < static_cast<int64_t>(i);
    if (is_repeated || !learned.contains(skill_ids[i])) {
      return failure("invalid_skills", "skills must be unique and learned", run);
    }
  }
  run.set("chapter1", "prince", "equipped_skill_ids", skill_ids);
  return Object{{"ok", true}};
}
