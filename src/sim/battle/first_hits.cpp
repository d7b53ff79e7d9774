/*
 * Tracks an attacker's first hits and first bleeds and gives out what its passives grant for them.
 * The record is the actor's passive_state: flags under hit_key for direct hits, counters under
 * keys of their own for bleeds. first_direct_flat_bonus sets its flags itself, whereas
 * add_first_direct_bleeds only offers effects and leaves the flag to claim_first_hit.
 */
#include "sim/battle/first_hits.h"

#include <algorithm>

namespace battles {
namespace {

constexpr char kAddBleed[] = "first_target_direct_add_bleed";

// Where it is noted that the first hit was made.
std::string hit_key(const std::string& passive_id, bool per_target, const Unit& target) {
  // With per_target each target has a first hit of its own; without it, the first hit on anyone
  // uses up the passive.
  return passive_id + (per_target ? ":target:" + target.id.as_text() : ":global");
}

bool is_spent(const Unit& actor, const std::string& key) {
  return actor.passive_state.flag(key);
}

}  // namespace

Failure first_direct_flat_bonus(Unit& actor, const Unit& target, const Value& damage_type,
                                int64_t& amount) {
  int64_t total = 0;
  for (const Passive& passive : actor.passives()) {
    if (passive.type != "first_target_direct_flat_bonus") continue;
    const Value type = normalize_damage_type(passive.document.text("damage_type"));
    if (type.as_text() != "all" && type != damage_type) continue;
    const std::string key =
        hit_key(passive.id.as_text(), passive.document.flag("per_target"), target);
    if (is_spent(actor, key)) continue;
    // Set before the health is looked at, so a first hit on a wounded target uses up a bonus that
    // requires full health without paying it. A hit of another damage type is skipped above and
    // spends nothing.
    actor.passive_state.set(key, true);
    if (passive.document.flag("requires_target_full_hp") &&
        target.stats.hp != target.stats.max_hp) {
      continue;
    }
    const Exact sum = add(total, passive.integer("amount"));
    if (sum.error) return {"first direct flat bonus", sum.error};
    total = sum.value;
  }
  const Exact sum = add(amount, total);
  if (sum.error) return {"first direct flat bonus", sum.error};
  amount = sum.value;
  return {};
}

// Spends nothing, so a second call before claim_first_hit adds the same bleed again. The
// modifier_id names the passive, whose id the claim needs to build the same key.
void add_first_direct_bleeds(const Unit& actor, const Unit& target, Value& effects) {
  for (const Passive& passive : actor.passives()) {
    if (passive.type != kAddBleed || passive.trigger != "after_first_direct_attack") continue;
    const std::string& id = passive.id.as_text();
    if (is_spent(actor, hit_key(id, passive.document.flag("per_target"), target))) continue;
    effects.push(Object{{"status", name_of(Status::kBleed)},
                        {"stacks", passive.integer("layers", 1)},
                        {"duration_actions", passive.integer("duration_actions", 1)},
                        {"snapshot_stat", passive.document.text_or("source_stat", "might")},
                        {"modifier_id", passive.id}});
  }
}

// The passive is looked up only to learn its scope, since the key must equal the one tested in
// add_first_direct_bleeds. An id that the actor does not have falls back to the global key.
bool claim_first_hit(Unit& actor, const Unit& target, const std::string& passive_id) {
  const bool per_target = std::ranges::any_of(actor.passives(), [&](const Passive& passive) {
    return passive.id.as_text() == passive_id && passive.document.flag("per_target");
  });
  const std::string key = hit_key(passive_id, per_target, target);
  if (is_spent(actor, key)) return false;
  actor.passive_state.set(key, true);
  return true;
}

std::vector<BleedApplication> extra_bleeds(Battle& battle, Unit& actor, const Unit& target,
                                           const BleedApplication& first) {
  std::vector<BleedApplication> extras;
  for (const Passive& passive : actor.passives()) {
    const bool extends = passive.type == "first_successful_bleed_extra_layers";
    if (!extends && (passive.type != kAddBleed ||
                     passive.trigger != "after_first_successful_bleed_application")) {
      continue;
    }
    const bool per_target = extends || passive.document.flag("per_target");
    // These suffixes differ from those of hit_key, so the counts of bleeds do not mix with the
    // flags of direct hits.
    const std::string key =
        passive.key(per_target ? ":bleed_target:" + target.id.as_text() : ":bleed_global");
    const int64_t limit = extends ? passive.integer("max_uses_per_target", 1) : 1;
    if (!limit_available(actor.passive_state.integer(key), limit)) continue;
    battle.count_up(actor, key, "bleed modifier uses");
    BleedApplication extra = {.layers = std::max<int64_t>(1, passive.integer("layers", 1)),
                              .duration_actions = first.duration_actions,
                              .stat = passive.document.text_or("source_stat", first.stat)};
    // An extending passive copies the first bleed's snapshot damage and its duration, unless its
    // policy fixes three actions. The other kind leaves the snapshot damage unset and takes its
    // own duration, at least 1, or else that of the first bleed.
    if (extends) {
      extra.snapshot_damage = first.snapshot_damage;
      if (passive.document.text("duration_policy") == "fixed_three_actions") {
        extra.duration_actions = 3;
      }
    } else {
      extra.duration_actions =
          std::max<int64_t>(1, passive.integer("duration_actions", first.duration_actions));
    }
    extras.push_back(extra);
  }
  return extras;
}

}  // namespace battles
