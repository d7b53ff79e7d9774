/*
 * Judges whether a piece of equipment may go into a bulk sale and whether it suits the prince's
 * build. build_tags gathers the tags of what he wears and has learned, and matches_build compares
 * a piece with them. allowed does not look at tags, so the two answers are independent.
 */
#include "services/economy/equipment_batch_policy.h"

#include <algorithm>

#include "core/is.h"

bool EquipmentBatchPolicy::allowed(const ContentDB& content, const Value& chapter,
                                   const Value& instance) {
  const Value definition = content.get_definition("equipment", instance.text("definition_id"));
  // Piece and definition are both asked, and the stricter one wins: a piece marked common whose
  // definition is rare is refused.
  for (const Value& item : {instance, definition}) {
    if (!Is::one_of(item["rarity"], {"common", "uncommon"}) || item.flag("unique_per_run")) {
      return false;
    }
  }
  return !instance.flag("pending") && !is_equipped(chapter, instance.text("instance_id"));
}

Value EquipmentBatchPolicy::build_tags(const ContentDB& content, const Value& chapter) {
  Value tags = Value::array();
  const auto add = [&](const char* category, const Value& id) {
    for (const Value& tag : content.get_definition(category, id.as_text())["build_tags"]) {
      if (!tags.contains(tag)) tags.push(tag);
    }
  };
  const Value prince = chapter["prince"];
  for (const auto& [slot, id] : prince["equipment"].members()) add("equipment", id);
  for (const Value& id : prince["learned_skill_ids"]) add("skills", id);
  return tags;
}

bool EquipmentBatchPolicy::matches_build(const ContentDB& content, const Value& instance,
                                         const Value& tags) {
  const Value definition = content.get_definition("equipment", instance.text("definition_id"));
  // With no tags on either side nothing matches.
  return std::ranges::any_of(definition["build_tags"],
                             [&](const Value& tag) { return tags.contains(tag); });
}

bool EquipmentBatchPolicy::is_equipped(const Value& chapter, const std::string& instance_id) {
  const Members worn = chapter["prince"]["equipped_instance_ids"].members();
  // Compares instances, not definitions, so a spare copy of a worn piece does not count as worn.
  return std::any_of(worn.begin(), worn.end(),
                     [&](const Member& slot) { return slot.value().as_text() == instance_id; });
}
