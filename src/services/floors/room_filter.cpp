/*
 * Rules rooms out by id or, for those of kind "skill_special", by their number and by the skill
 * they grant, which is searched for in the definition when `learn_skill_id` is empty.
 */
#include "services/floors/room_filter.h"

#include <algorithm>
#include <vector>

// Whether a room may not be generated any more.
bool RoomFilter::_room_is_filtered(const Value& room_id, const Value& definition) const {
  if (!room_id.as_text().empty() &&
      (excluded_room_ids.contains(room_id) || settled_room_ids.contains(room_id))) {
    return true;
  }
  if (definition.text("room_kind") != "skill_special") return false;
  // At the limit every such room is out, whatever it teaches.
  if (skill_special_count >= MAX_SKILL_SPECIAL_ROOMS) return true;
  if (learned_skill_ids.empty()) return false;
  const std::string skill = _primary_granted_skill_id(definition);
  return !skill.empty() && learned_skill_ids.contains(skill);
}

std::string RoomFilter::_primary_granted_skill_id(const Value& definition) {
  const std::string skill = definition["learn_skill_id"].to_text();
  return skill.empty() ? _find_granted_skill_id(definition) : skill;
}

std::string RoomFilter::_find_granted_skill_id(const Value& value) {
  if (value.text("type") == "grant_immediate_skill") return value["skill_id"].to_text();
  std::vector<std::string> names = value.names();
  // Sorted names make the depth-first search find the same skill whatever the order of members; it
  // ends at values without members or elements.
  std::ranges::sort(names);
  for (const std::string& name : names) {
    const std::string skill = _find_granted_skill_id(value[name]);
    if (!skill.empty()) return skill;
  }
  for (const Value& element : value) {
    const std::string skill = _find_granted_skill_id(element);
    if (!skill.empty()) return skill;
  }
  return "";
}
