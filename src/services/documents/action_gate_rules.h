#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

// Keeps the world's ordinary actions closed while the battle that ends a chapter is at hand.
struct ActionGateRules {
  // How far the run's current pursuer has come, and the battle with him.
  static std::string milestone_state(const Value& run);
  static std::string milestone_battle_id(const Value& run);
  // Whether a pursuer in that state closes the gate. One who has only been heard of doesn't.
  static bool is_locked_state(std::string_view state);
  // Notes in the chapter whether that closes the gate, since most rules see only the chapter.
  static void sync_milestone_lock(Value& run);
  // What closes the gate, or "". The chapter's own domain, where it is given, knows best.
  static std::string milestone_reason(const Value& chapter, const Value& domain = Object{});

  static int64_t _active_chapter(const Value& run);
};
