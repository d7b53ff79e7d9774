#pragma once

#include "core/value.h"
#include "services/battles/battle_scene.h"

// How the screen shows an event of a battle.
struct VisualEvent {
  // {event_index, event_type, visual_kind, motion_type, source_unit_id, target_unit_ids, skill_id,
  // amount, critical}
  static Value of(const Value& event, const BattleScene& scene);
};
