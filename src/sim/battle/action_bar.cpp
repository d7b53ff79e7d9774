/*
 * Decides who acts next. Each living unit's bar grows by its speed for every tick, and whoever has
 * reached kActionThreshold is ready; when nobody is, next_ready_batch jumps ahead by the fewest
 * ticks that fill some bar. The steady part of the speed, base_speed, is worked out once when
 * Battle::add lets the unit join, while speed_value puts the changing bonuses on top at each call.
 * Nothing here takes a bar down again after an action.
 */
#include "sim/battle/action_bar.h"

#include <algorithm>
#include <utility>

#include "sim/battle/passive_bonuses.h"

namespace battles {
namespace {

constexpr int64_t kFirstStrikeBar = 6000;

bool is_scaled_summon(const Unit& unit) {
  return unit.summon_snapshot.flag("prince_scaling_applied");
}

bool has_own_speed(const Battle& battle, const Unit& unit) {
  return (battle.rules_version >= 4 || unit.passive_state.integer("growth:summon_potential") > 0) &&
         is_scaled_summon(unit) && unit.stats.document.has("action_speed");
}

// Moves every bar to the moment when the next unit is ready; false when none moves.
bool advance_time(Battle& battle, const UnitList& living) {
  std::array<int64_t, UnitList::kMost> speeds;
  // Nobody is ready when this runs, so a moving bar needs at least one tick and 0 can mean that no
  // time is found yet. Bars of 4000 and 0 with speeds of 150 and 200 need 40 and 50 ticks; after
  // 40 they stand at 10000 and 8000.
  int64_t ticks = 0;
  for (size_t i = 0; i < living.size(); ++i) {
    speeds[i] = speed_value(battle, living[i]);
    if (speeds[i] <= 0) continue;
    const int64_t needed = ticks_until_ready(living[i], speeds[i]);
    ticks = ticks == 0 ? needed : std::min(ticks, needed);
  }
  if (ticks == 0) return false;
  for (size_t i = 0; i < living.size(); ++i) {
    const Exact gain = multiply(speeds[i], ticks);
    if (gain.error) return battle.fail({"action_bar", gain.error}), false;
    living[i].action_bar = battle.sum(living[i].action_bar, gain.value, "action bar");
  }
  battle.emit("time_advanced", {{"ticks", ticks}});
  return true;
}

}  // namespace

int64_t initial_action_bar(const Battle& battle, const Unit& unit) {
  const Value initial = unit.document["initial"];
  int64_t bar = initial.integer("action_bar_bp");
  // A value in basis points wins over one in percent, even when it is 0. 35 percent become 3500.
  if (!initial.has("action_bar_bp")) {
    bar = multiply(initial.integer("action_bar_percent"), 100).value;
  }
  bar = std::max<int64_t>(0, bar);
  if (unit.role.as_text() == "prince" && battle.flags.flag("first_strike")) {
    bar = std::max(bar, kFirstStrikeBar);
  }
  for (const Passive& passive : unit.passives()) {
    if (passive.type == "battle_start_action_bar_minimum") {
      bar = std::max(bar, passive.integer("amount_bp"));
    }
  }
  return bar;
}

Exact usual_speed(int64_t agility, int64_t growth) {
  // Agility counts for less the more of it there is: 20 gives 20 * 100 / 40 + 100 = 150, and
  // without growth no amount goes past 200.
  Exact speed = multiply_divide(agility, 100 + growth, 20 + agility);
  speed.value += 100;
  return speed;
}

Exact base_speed(const Battle& battle, const Unit& unit) {
  if (has_own_speed(battle, unit)) {
    return {.value = std::max<int64_t>(1, unit.stats.document.integer("action_speed"))};
  }
  if (is_scaled_summon(unit) && unit.tagged_or_named("magic_hound")) {
    const Exact willpower =
        multiply(2, unit.summon_snapshot["summoner_stats"].integer("willpower"));
    return willpower.error ? willpower : add(110, willpower.value);
  }
  return usual_speed(
      std::max<int64_t>(0, unit.stats.agility),
      std::max<int64_t>(0, unit.passive_state.integer("growth:dexterity_potential")));
}

int64_t speed_value(Battle& battle, const Unit& unit) {
  const Exact bonus = add(unit.stats.extra_speed_bp, dynamic_speed_bonus_bp(battle, unit));
  if (bonus.error) return battle.fail({"speed bonus", bonus.error}), 0;
  const int64_t extra = std::clamp(bonus.value, unit.slowest_bp, kMaxExtraSpeed);
  const Exact& base = unit.base_speed;
  // base_speed can't end the battle itself, so its fault waits in the unit until the speed is
  // needed here.
  const Exact speed = base.error ? base : multiply_divide(base.value, kWhole + extra, kWhole);
  if (speed.error) return battle.fail({"speed", speed.error}), 0;
  return std::max<int64_t>(1, speed.value);
}

int64_t ticks_until_ready(const Unit& unit, int64_t speed) {
  return ceil_divide(std::max<int64_t>(0, kActionThreshold - unit.action_bar), speed);
}

UnitList next_ready_batch(Battle& battle) {
  const UnitList living = battle.living();
  const auto is_ready = [](const Unit& unit) { return unit.action_bar >= kActionThreshold; };
  UnitList ready = living.where(is_ready);
  if (ready.empty()) {
    if (!advance_time(battle, living)) return {};
    ready = living.where(is_ready);
  }
  // Shuffles from the back with one draw less than there are units, so a single one costs no draw.
  // Starting in the order of ids leaves the result to the generator alone.
  for (size_t i = ready.size(); i-- > 1;) {
    const int64_t other = battle.rng.next_bounded(static_cast<int64_t>(i) + 1);
    std::swap(ready.begin()[i], ready.begin()[other]);
  }
  battle.emit("ready_batch", {{"unit_ids", ready.ids()}});
  return ready;
}

}  // namespace battles
