#include "services/documents/experience.h"

#include "sim/rules/bounded_integer.h"

int64_t Experience::xp_required(int64_t level) {
  using BoundedInteger::add;
  using BoundedInteger::share;
  return add(15, share(level, add(8, share(level, 3))));
}

bool Experience::is_level_due(const Value& chapter) {
  const Value prince = chapter["prince"];
  return prince.integer("xp") >= xp_required(prince.integer("level", 1));
}

int64_t Experience::gained(const Value& before, const Value& after) {
  using BoundedInteger::add;
  int64_t gained = add(after.integer("xp"), BoundedInteger::share(before.integer("xp"), -1));
  const int64_t reached = after.integer("level", 1);
  // Damaged levels can be any number apart; what lies between them soon is more than can be told.
  for (int64_t level = before.integer("level", 1);
       level < reached && gained < BoundedInteger::kTooLarge; ++level) {
    gained = add(gained, xp_required(level));
  }
  return gained;
}
