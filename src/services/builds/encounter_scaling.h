#pragma once

#include "core/value.h"

// How strong the enemies of a dungeon are on each floor.
class EncounterScaling {
 public:
  // The stage of a floor's enemies, from 0 on. Bosses are as strong as they were made.
  static int64_t strength_stage(const Value& dungeon, int64_t floor);
};
