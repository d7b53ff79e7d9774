#pragma once

#include <set>
#include <string>
#include <vector>

#include "core/value.h"
#include "services/builds/enemy_strength.h"
#include "services/content/content_db.h"

// Everything that can be summoned in a battle, frozen before it begins.
struct SummonBlueprints {
  using Ids = std::set<std::string>;

  // Adds the definitions that the skills of a unit summon.
  static void _collect_summons(const Value& unit, Ids& summon_ids);

  // Answers them by definition, what summons summon included. The units are in the order of their
  // ids.
  static RuleResult _resolve_summon_blueprints(const ContentDB& content, const Ids& summon_ids,
                                               const std::vector<Value>& units,
                                               const EnemyStrength& enemies);

  // The stats of the first unit that can summon it; none when nobody does.
  static Value _summoner_stats_for_blueprint(const std::vector<Value>& units,
                                             const std::string& blueprint_id);
};
