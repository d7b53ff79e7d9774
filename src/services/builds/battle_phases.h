#pragma once

#include "core/value.h"
#include "services/builds/enemy_strength.h"
#include "services/builds/fielded_units.h"
#include "services/builds/summon_blueprints.h"
#include "services/content/content_db.h"

// The phases of a battle: what a boss becomes when his health falls, and who comes to his aid.
struct BattlePhases {
  // Answers the rules with the variants that the battle's flags choose. What the reinforcements can
  // summon, and they themselves, are added to the summons.
  static RuleResult _resolve_phase_rules(const ContentDB& content, const Value& rules,
                                         const Value& flags, const FieldedUnits& initial_units,
                                         const EnemyStrength& enemies,
                                         SummonBlueprints::Ids& summon_ids);
  // Tells the units whose phases these are.
  static void _apply_phase_rules_to_units(FieldedUnits& initial_units, const Value& phase_rules);
};
