/*
 * Owns the units and the event log of one battle and settles how it ends. The constructor puts
 * each unit through add, which keeps both rosters sorted by id, and the lists of the living take
 * over that order. Faults in arithmetic don't stop the caller: sum, ratio and compare_products
 * hand them to fail, which keeps the first one and sets the outcome, so the end shows in
 * in_progress and not in what they return.
 */
#include "sim/battle/battle.h"

#include <algorithm>

#include "sim/battle/action_bar.h"

namespace battles {
namespace {

constexpr int kEventFormat = 1;

bool by_id(const Unit* a, const Unit* b) {
  return a->id.as_text() < b->id.as_text();
}

}  // namespace

// The generator is copied, so the caller's one doesn't move on. rules_version and flags have to be
// set before the units join, because add works out bars and speeds from them.
Battle::Battle(const Value& input, const Xoshiro128SS& rng)
    : rules_version(input.integer("battle_rules_version")),
      build_effect_scope_version(input.integer("build_effect_scope_version", 1)),
      id(input["battle_id"]),
      content_hash(input["content_hash"]),
      flags(input["flags"]),
      summon_blueprints(input["summon_blueprints"]),
      rng(rng) {
  events.reserve(256);
  for (const Value& rule : input["phase_rules"]) phase_rules.emplace_back(rule);
  for (const Team team : {Team::kPlayer, Team::kEnemy}) {
    for (const Value& unit : input["teams"][name_of(team).as_text()]) add(unit, team);
  }
}

// Also finds the fallen, since they stay in units_.
Unit* Battle::find(std::string_view unit_id) const {
  for (const auto& unit : units_) {
    if (unit->id.as_text() == unit_id) return unit.get();
  }
  return nullptr;
}

UnitList Battle::living(Team team) const {
  UnitList living;
  for (Unit* unit : roster(team)) {
    if (unit->living()) living.push(*unit);
  }
  return living;
}

UnitList Battle::living() const {
  const UnitList players = living(Team::kPlayer);
  const UnitList enemies = living(Team::kEnemy);
  std::array<Unit*, 2 * UnitList::kMost> merged;
  const auto end = std::merge(players.begin(), players.end(), enemies.begin(), enemies.end(),
                              merged.begin(), by_id);
  UnitList all;
  std::for_each(merged.begin(), end, [&](Unit* unit) { all.push(*unit); });
  return all;
}

Unit* Battle::prince(Team team) const {
  for (Unit* unit : living(team)) {
    if (unit->prince) return unit;
  }
  return nullptr;
}

int64_t Battle::total_living_hp() {
  int64_t total = 0;
  for (const Team team : {Team::kPlayer, Team::kEnemy}) {
    for (const Unit* unit : living(team)) total = sum(total, unit->stats.hp, "living hp total");
  }
  return total;
}

bool Battle::has_campaign_trait(const Unit& unit, std::string_view trait) const {
  return rules_version >= 4 && unit.role.as_text() == "prince" &&
         unit.passive_state.flag("campaign_trait:" + std::string(trait));
}

Unit& Battle::add(const Value& document, Team team) {
  // Each unit has an allocation of its own, so the pointers in teams_ stay good while units_
  // grows.
  Unit& unit = *units_.emplace_back(std::make_unique<Unit>(document, team));
  unit.action_bar = initial_action_bar(*this, unit);
  unit.base_speed = base_speed(*this, unit);
  for (const Value& layer : unit.bleed) {
    bleed_layer_serial = std::max(bleed_layer_serial, layer.integer("applied_order"));
  }
  std::vector<Unit*>& all = teams_[static_cast<size_t>(team)];
  // This can move the roster in memory, so no loop over roster() may add a unit; the lists from
  // living() are separate from it.
  all.insert(std::upper_bound(all.begin(), all.end(), &unit, by_id), &unit);
  return unit;
}

Unit* Battle::pick(const UnitList& candidates) {
  if (candidates.empty()) return nullptr;
  if (candidates.size() == 1) return &candidates[0];
  const int64_t index = rng.choose_index(static_cast<int64_t>(candidates.size()));
  return &candidates[static_cast<size_t>(index)];
}

void Battle::emit(std::string_view type, std::initializer_list<Member> members) {
  static const Member kFormat = {"event_format_version", kEventFormat};
  static const Member kIndex = {"index", nullptr};
  static const Member kType = {"type", nullptr};
  Value event = Object{};
  event.reserve(3 + members.size());
  event.set_all({kFormat, kIndex.with(events.size()), kType.with(Value::common(type))});
  event.set_all(members);
  events.push(std::move(event));
  // The comparison is for equality because fail emits one more event: that one brings the size to
  // kMostEvents + 1 and doesn't set this off again.
  if (events.size() == kMostEvents) fail({"events", "the battle log is full"});
}

void Battle::decide(Outcome decided, Team winning, const char* reason) {
  outcome = decided;
  winner = name_of(winning);
  emit("battle_finished", {{"reason", reason},
                           {"result", decided == Outcome::kVictory ? "victory" : "defeat"},
                           {"winner", winner}});
}

void Battle::check_victory() {
  if (!in_progress()) return;
  // The roster holds the fallen too, which tells a dead prince from a team that never had one.
  // With a prince, his death loses the battle although others still stand; without one, all have
  // to fall.
  const bool has_prince =
      std::ranges::any_of(roster(Team::kPlayer), [](const Unit* unit) { return unit->prince; });
  if (has_prince && !prince(Team::kPlayer)) {
    decide(Outcome::kDefeat, Team::kEnemy, "prince_dead");
  } else if (!has_prince && living(Team::kPlayer).empty()) {
    decide(Outcome::kDefeat, Team::kEnemy, "player_team_defeated");
  } else if (living(Team::kEnemy).empty()) {
    decide(Outcome::kVictory, Team::kPlayer, "enemy_team_defeated");
  }
}

void Battle::emit_failure(const std::string& code, const std::string& message) {
  emit("simulation_failed", {{"apply_hp_penalty", false},
                             {"code", code},
                             {"grant_rewards", false},
                             {"message", message},
                             {"restore_prebattle_snapshot", true}});
}

void Battle::fail(const Failure& fault) {
  if (failure) return;
  // Has to be set before the event goes out: should that one fill the log, emit calls fail again,
  // which must find the fault already there.
  failure = fault;
  outcome = Outcome::kFailed;
  emit_failure(failure.path, failure.error);
}

// Unlike fail, this replaces an earlier fault and takes back a winner.
void Battle::abort(const char* code, const char* message) {
  failure = {code, message};
  outcome = Outcome::kFailed;
  winner = "";
  emit_failure(code, message);
}

int64_t Battle::sum(int64_t left, int64_t right, const char* label) {
  const Exact sum = battles::add(left, right);
  if (sum.error) fail({label, sum.error});
  return sum.value;
}

int64_t Battle::ratio(int64_t value, int64_t maximum, const char* label) {
  // A negative value counts as 0 and a maximum below 1 as 1, so nothing is divided by zero. In
  // basis points 30 of 120 gives 2500, and a value above the maximum gives more than the whole.
  const Exact share =
      multiply_divide(std::max<int64_t>(0, value), kWhole, std::max<int64_t>(1, maximum));
  if (share.error) fail({label, share.error});
  return share.value;
}

std::optional<int> Battle::compare_products(int64_t a, int64_t b, int64_t c, int64_t d,
                                            const char* label) {
  const Exact left = multiply(a, b);
  const Exact right = multiply(c, d);
  if (left.error || right.error) {
    fail({label, left.error ? left.error : right.error});
    return std::nullopt;
  }
  return left.value < right.value ? -1 : left.value > right.value;
}

bool Battle::hp_within(const Unit& unit, int64_t basis_points, bool inclusive, const char* label) {
  // Multiplying both sides avoids the rounding of a division. In basis points, 50 of 200 health at
  // a share of 2500 compares 500000 with 500000, which counts only when inclusive. After a fault
  // the answer is false.
  const auto order =
      compare_products(unit.stats.hp, kWhole, unit.stats.max_hp, basis_points, label);
  return order && (*order < 0 || (*order == 0 && inclusive));
}

int64_t Battle::count_up(Unit& unit, const std::string& key, const char* label) {
  const int64_t count = sum(unit.passive_state.integer(key), 1, label);
  unit.passive_state.set(key, count);
  return count;
}

}  // namespace battles
