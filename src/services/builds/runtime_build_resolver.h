#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/battle/stats.h"

// What the prince is in a battle: his attributes, his equipment and all that he has gained make a
// combat profile. It is never stored, so every change of his build counts at once.
//
// A failure is {ok: false, error}.
struct RuntimeBuildResolver {
  // Every stat of a resolved prince.
  static constexpr auto& CANONICAL_STATS = battles::Stats::kCanonical;
  static constexpr int64_t CRITICAL_RATE_CAP_BP = 6000;
  static constexpr int64_t CRITICAL_OVERFLOW_TO_DAMAGE_BP = 5000;
  static constexpr const char* HEARN_ID = "unit_ch1_partner_hearn";
  static constexpr const char* AILIN_ID = "unit_ch1_partner_ailin";
  static constexpr const char* HEARN_PRECISION_ID = "skill_ch1_hearn_precision_shot";
  static constexpr const char* HEARN_PRECISION_ENHANCED_ID =
      "skill_ch1_hearn_precision_shot_enhanced";
  static constexpr const char* AILIN_HEMOSTASIS_ID = "skill_ch1_ailin_emergency_hemostasis";

  // {ok, profile, source_ids, unlimited}: the last has the stats whole that a limit cuts.
  static Value resolve_prince(const ContentDB& content, const Value& chapter,
                              bool allow_lab_artifacts = false);

  // The skills that the prince tries in battle: what he has chosen, as far as the content still has
  // it.
  static Value usable_skills(const ContentDB& content, const Value& chapter);
  // What a partner can do, who learns as his own story goes on.
  static Value partner_skills(const ContentDB& content, const Value& chapter,
                              const std::string& unit_id);
  // The fighters of the player's side and who they are: {ok, player_units, participant_map}.
  static Value build_player_units(const ContentDB& content, const Value& chapter,
                                  const Value& context = Object{});
  // What a battle has brought about in the partners' stories: {ok, chapter1, progress, ignored}.
  static Value apply_battle_progress(const Value& chapter, const Value& record,
                                     const Value& participant_map);
  // The chapter state with the prince's stored health, defense and weapon as his build has them:
  // {ok, chapter1, profile}. More health leaves his wounds open.
  static Value apply_equipment_health_rule(const ContentDB& content, const Value& chapter);

  // What a source of that level adds to the stats.
  static Value stat_modifiers(const Value& definition, int64_t level = 1);
  // A combat modifier as a source of that level gives it: what its definition lists by level
  // becomes the one value for this level.
  static Value _runtime_modifier(const Value& modifier, int64_t level);

  // The piece of equipment with that id, also among an expedition's loot; empty when there is none.
  static Value find_equipment_instance(const Value& chapter, const std::string& instance_id);
  // What the definition is worth for a piece that was enhanced.
  static Value equipment_definition_for_instance(const Value& definition,
                                                 const Value& instance = Object{});
};
