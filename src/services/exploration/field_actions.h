#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What the prince can do between two rooms without leaving the one he is in.
struct FieldActions {
  // These change what he fights with, also while a battle still waits for him.
  static Value equip_item(const ContentDB& content, Value& run, const std::string& instance_id);
  static Value set_equipped_skills(Value& run, const Value& skill_ids);
  // Readies a skill that the expedition has found, for one battle.
  static Value prepare_expedition_skill(Value& run, const std::string& skill_id);

  // Looks at a supply of the room, and uses it or leaves it there. Some are guarded: then the
  // battle for them comes after what they do.
  static Value open_stamina_supply(Value& run, const std::string& room_id);
  static Value choose_stamina_supply(const ContentDB& content, RngService& rng, Value& run,
                                     const std::string& choice_id, bool accept);
  static Value use_dry_ration(Value& run);
};
