/*
 * Keeps the stats that a battle changes as members beside the document they were read from. The
 * constructor fills them, find prefers them to the document, and write puts them back into a copy
 * of it; all three go through one table.
 */
#include "sim/battle/stats.h"

#include <utility>

namespace battles {
namespace {

using Changing = std::pair<std::string_view, int64_t Stats::*>;
// A stat that changes in battle must be listed here, or find and write would give its value from
// the start.
constexpr Changing kChanging[] = {{"hp", &Stats::hp},
                                  {"max_hp", &Stats::max_hp},
                                  {"damage_bonus_bp", &Stats::damage_bonus_bp},
                                  {"extra_speed_bp", &Stats::extra_speed_bp}};

}  // namespace

Stats::Stats(Value from)
    : document(std::move(from)),
      attack(document.integer("attack")),
      defense(document.integer("defense")),
      agility(document.integer("agility")),
      critical_rate_bp(document.integer("critical_rate_bp")),
      critical_damage_bp(document.integer("critical_damage_bp", kUsualCriticalDamage)),
      defense_ignore(document.integer("defense_ignore")),
      physical_damage_bonus_bp(document.integer("physical_damage_bonus_bp")),
      magic_damage_bonus_bp(document.integer("magic_damage_bonus_bp")),
      status_resistance_bp(document.integer("status_resistance_bp")),
      healing_bonus_bp(document.integer("healing_bonus_bp")),
      defender_damage_reduction_bp(document.integer("defender_damage_reduction_bp")),
      fixed_direct_damage_reduction(document.integer("fixed_direct_damage_reduction")) {
  for (const auto& [name, stat] : kChanging) this->*stat = document.integer(name);
}

Value Stats::find(std::string_view name) const {
  for (const auto& [changing, stat] : kChanging) {
    if (changing == name) return this->*stat;
  }
  return document[name];
}

Value Stats::write() const {
  Value now = document;
  for (const auto& [name, stat] : kChanging) {
    // An unchanged stat still equals what the constructor read, so it is left alone, and a name
    // that the document lacks isn't added for nothing.
    if (now.integer(name) != this->*stat) now.set(name, this->*stat);
  }
  return now;
}

}  // namespace battles
