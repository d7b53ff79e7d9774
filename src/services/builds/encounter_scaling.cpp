#include "services/builds/encounter_scaling.h"

#include <algorithm>

int64_t EncounterScaling::strength_stage(const Value& dungeon, int64_t floor) {
  const Value scaling = dungeon["scaling"];
  const std::string& policy = scaling.text("policy");
  if (policy == "ch2_boss_identity_before_per_floor" ||
      policy == "ch3_boss_identity_before_per_floor") {
    const bool is_boss_floor = floor == dungeon.integer("endpoint_depth", 6);
    return is_boss_floor ? 0 : std::max<int64_t>(0, floor - 1);
  }
  if (floor == scaling.integer("boss_fixed_floor", -1)) return 0;
  for (const Value& row : scaling["schedule"]) {
    if (floor >= row.integer("floor_min", 1) && floor <= row.integer("floor_max")) {
      return row.integer("stage");
    }
  }
  const int64_t stage_five_floor = scaling.integer("stage_five_floor_min", 16);
  if (floor < stage_five_floor) return std::max<int64_t>(0, (floor - 1) / 3);
  const int64_t interval = scaling["post_stage_5"].integer("interval", 3);
  return 5 + (floor - stage_five_floor) / std::max<int64_t>(1, interval);
}
