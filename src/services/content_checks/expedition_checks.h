#pragma once

#include "services/content_checks/field_checks.h"

// The expeditions: the wilderness, which has no end, and dungeons with their boss on the sixth
// floor. Their numbers are part of the game, so a bundle may not change them.
struct ExpeditionChecks : FieldChecks {
  // Whether a dungeon has supplies, secrets and special rooms. The fixed teaching one has none.
  static bool is_full_expedition(const Value& dungeon);

  // Everything that an expedition declares beside what every dungeon has.
  static void _validate_phase5_dungeon(const ContentPlace& dungeon);
  // The chances of the five categories of rooms.
  static void _validate_phase5_category_weights(const ContentPlace& weights);
  static void _validate_phase5_special_rooms(const ContentPlace& special_rooms,
                                             std::string_view exploration_type);
  static void _validate_phase5_boss_rewards(const ContentPlace& dungeon,
                                            std::string_view exploration_type);
  static void _validate_phase5_graph_rules(const ContentPlace& graph_rules,
                                           std::string_view exploration_type);
};
