#pragma once

#include <string_view>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What the effects do that stand in rooms, their options and their battles. Events of the world
// have a language of their own, in `EventResolver`.
struct RoomEffects {
  // Whether there is an effect of that type.
  static bool is_known(std::string_view type);

  // Applies a list of them in its order, all or none: {ok, chapter1, exploration, feedback,
  // levels_gained, encounter_id, ambush}, the last two telling who came upon the prince. A
  // `battle_reward_profile_override` takes the place of what beating them would have paid.
  static Value _apply_effects(const ContentDB& content, RngService& rng, const Value& chapter,
                              const Value& exploration, const Value& room, const Value& effects);

  // Heals the prince or a companion by a share of his best health: {record, amount}.
  static Value _heal_record(const Value& record, int64_t amount_bp);
  // Heals those who walk with the prince and can still stand; answers by how much.
  static int64_t _heal_active_party(Value& chapter, int64_t amount_bp);
  static int64_t _basis_points(int64_t base, int64_t amount_bp);
  // Moves one of the long stories on.
  static void _apply_series_state(Value& chapter, const std::string& state_key, const Value& value);
};
