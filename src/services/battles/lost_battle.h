#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"

// What a battle was lost by, told from its record.
struct LostBattle {
  // What took the prince's health, {skill_id, health}, the most first. Bleeding has no skill.
  static Value losses(const Value& battle);
  // How much health he got back meanwhile: he can lose more than he came with.
  static int64_t healed(const Value& battle);
  // The skill that felled him, also by the wound that it had left; "" when there was none.
  static std::string last_blow(const Value& battle);
  // How hard that struck, and how much health he still had.
  static int64_t last_damage(const Value& battle);
  static int64_t last_health(const Value& battle);
  // Whether he fell only later, from the bleeding.
  static bool bled_to_death(const Value& battle);
  // Whether he went into it hurt.
  static bool began_hurt(const Value& battle);
  // Whether fewer than two others went into it with him.
  static bool began_lonely(const Value& battle);
};
