#pragma once

#include <optional>
#include <string>

#include "sim/battle/battle.h"

namespace battles {

// Some layers of bleeding that a unit is about to receive.
struct BleedApplication {
  static BleedApplication of_effect(const Value& effect);

  int64_t layers = 1;
  int64_t duration_actions = 1;
  std::string stat;  // of the actor, with which the damage grows
  std::optional<int64_t> snapshot_damage = {};
};

// Fixes what each layer will deal, from the actor as he is now.
Failure bleed_snapshot_damage(Battle& battle, const Unit& actor, const Unit& target,
                              const Skill& skill, BleedApplication& bleed);
// The number of layers that the target had room for.
int64_t add_bleed_layers(Battle& battle, const Unit& actor, Unit& target,
                         const BleedApplication& bleed, const Value& skill_id);

// Makes a unit's wounds bleed at the end of its own action.
void tick_bleed(Battle& battle, Unit& unit);

// Damage that no defense softens: bleeding, and what a unit does to itself.
void apply_status_damage(Battle& battle, const Value& source_id, Unit& target, int64_t amount,
                         const Value& skill_id, const char* kind);

// Takes away the strongest layers.
void remove_bleed(Battle& battle, const Unit& source, Unit& target, int64_t count,
                  const Value& skill_id);
// Makes every layer last at least so long.
void refresh_bleed(Battle& battle, const Unit& source, Unit& target, int64_t duration);

// Whether a layer goes before another where the strongest counts.
bool bleeds_stronger(const Value& a, const Value& b);

constexpr size_t kMaxBleedLayers = 10;
// What is left of a weak unit's damage.
constexpr int64_t kWeakDamage = 8000;

}  // namespace battles
