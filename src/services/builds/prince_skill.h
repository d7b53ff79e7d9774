#pragma once

#include "core/value.h"

// A skill with the figures that it has in the prince's own hands.
struct PrinceSkill {
  // Its definition, as what he wears, owns and has learned makes it; `profile` is that of
  // RuntimeBuildResolver::resolve_prince(). What only raises the damage of a blow isn't in there.
  static Value of(const Value& definition, const Value& profile);
};
