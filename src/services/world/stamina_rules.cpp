/*
 * Tells whether an exploration counts, which dungeons and wilderness do except one hall, and names
 * its definition: one id shared by all wilderness, otherwise the dungeon's own.
 */
#include "services/world/stamina_rules.h"

bool StaminaRules::enabled(const Value& exploration) {
  const std::string& type = exploration.text("exploration_type");
  return exploration.text("dungeon_id") != "dungeon_ch1_validation_hall" &&
         (type == "dungeon" || type == "wilderness");
}

std::string StaminaRules::definition_id(const Value& exploration) {
  return exploration.text("exploration_type") == "wilderness" ? "dungeon_ch1_wilderness_depths"
                                                              : exploration.text("dungeon_id");
}
