#pragma once

#include <string>

#include "core/value.h"

// How strong the enemies of a dungeon are on each floor, and what beating them is worth.
//
// A strength is {max_hp_bp, attack_bp, defense_add, agility_bp}; further fields of an authored one
// may stand beside them.
struct EncounterScaling {
  // The stage of a floor's enemies, from 0 on. Bosses are as strong as they were made.
  static int64_t strength_stage(const Value& dungeon, int64_t floor);
  static Value strength_profile(const Value& dungeon, int64_t stage);

  // The strength in one battle. An expedition keeps the stage with which its floor was made;
  // without one it follows from the floor.
  static Value for_battle(const Value& dungeon, int64_t floor, const std::string& battle_kind,
                          bool scaling_excluded = false, int64_t saved_stage = -1);

  // What the player is warned of on entering a floor: its stage, or more than 100 for a floor with
  // a strength of its own.
  static int64_t notice_stage(const Value& dungeon, int64_t floor);

  static int64_t victory_xp(const Value& dungeon, int64_t base_xp, const std::string& battle_kind,
                            bool fixed_reward);
};
