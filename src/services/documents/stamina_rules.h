#pragma once

#include <array>
#include <string>
#include <string_view>

#include "core/value.h"

// The strength that moving through a dungeon costs, and where it comes back.
struct StaminaRules {
  // The kinds of supply rooms. Every expedition has one of each.
  static constexpr std::array<std::string_view, 8> KINDS = {
      "moss", "camp", "spring", "guarded", "overdraw", "burden", "ration", "vendor"};

  // Whether an expedition spends stamina; the teaching dungeon is free.
  static bool enabled(const Value& exploration);
  // The dungeon whose definition holds for an expedition.
  static std::string definition_id(const Value& exploration);

  // Gives stamina back, or all of it; answers how much came back.
  static int64_t recover(Value& exploration, int64_t amount, bool full = false);

  // What an expedition has before its first floor.
  static Value empty();
  // Adds what an older save lacks.
  static void migrate_chapter(Value& chapter);
  // Appends what is wrong with an expedition's stamina.
  static void validate(const Value& exploration, Value& errors);
};
