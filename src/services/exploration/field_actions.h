#pragma once

#include "core/value.h"

// What the prince can do between two rooms without leaving the one he is in.
struct FieldActions {
  // Readies one to three of his skills for the battles to come.
  static Value set_equipped_skills(Value& run, const Value& skill_ids);
};
