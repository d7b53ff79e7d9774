/*
 * Works out from a dungeon's authored scaling how strong its enemies are on a floor, and how much
 * experience a victory gives. for_battle makes the choice between a strength that grows by floor,
 * the unchanged one, one authored for that very floor, and the profile of a stage. When no saved
 * stage is given, strength_stage derives it from the floor. Nothing is stored between calls.
 */
#include "services/builds/encounter_scaling.h"

#include <algorithm>

#include "services/builds/unit_snapshots.h"
#include "sim/rules/bounded_integer.h"

namespace {

using BoundedInteger::kWhole;

// Higher stages are not looked up; they are grown from the profile of this one.
constexpr int64_t kLastAuthoredStage = 5;

// In the later chapters the boss is as authored, and the others grow with every floor.
bool spares_boss(const Value& dungeon) {
  const std::string& policy = dungeon["scaling"].text("policy");
  return policy == "ch2_boss_identity_before_per_floor" ||
         policy == "ch3_boss_identity_before_per_floor";
}

// The boss waits at the end of the dungeon.
bool is_boss_floor(const Value& dungeon, int64_t floor) {
  // A dungeon that names no depth ends on floor 6.
  return floor == dungeon.integer("endpoint_depth", 6);
}

// Writes a strength down.
Value strength(int64_t max_hp_bp, int64_t attack_bp, int64_t defense_add, int64_t agility_bp) {
  return Object{{"max_hp_bp", max_hp_bp},
                {"attack_bp", attack_bp},
                {"defense_add", defense_add},
                {"agility_bp", agility_bp}};
}

// The strength that changes nothing.
Value as_authored() {
  return strength(kWhole, kWhole, 0, kWhole);
}

// How many floors lie above this one.
int64_t floors_above(int64_t floor) {
  // Floor 4 has 3 floors above it. Floor 0 and negative floors count as floor 1, so the answer is
  // never below 0.
  return std::max<int64_t>(1, floor) - 1;
}

// The strength that grows by the same steps from floor to floor.
Value strength_by_floor(const Value& steps, int64_t floor) {
  const int64_t climbed = floors_above(floor);
  const auto factor = [&](int64_t start, const char* step) {
    return BoundedInteger::add(start, BoundedInteger::share(climbed, steps.integer(step)));
  };
  // Defense rises by one for each full group of floors: with groups of 3, floor 6 gives 5 / 3 = 1
  // and floor 7 gives 6 / 3 = 2. A group of 0 counts as 1, which keeps the division defined.
  return strength(factor(steps.integer("max_hp_start_bp"), "max_hp_step_bp"),
                  factor(steps.integer("attack_start_bp"), "attack_step_bp"),
                  climbed / std::max<int64_t>(1, steps.integer("defense_every_floors")),
                  factor(steps.integer("agility_start_bp", kWhole), "agility_step_bp"));
}

// A factor that grows by the same share so many times, rounded down every time.
int64_t compound(int64_t factor, int64_t step_bp, int64_t times) {
  // Three steps of 10300 take 10000 to 10300, 10609 and then 10927. Once a step changes nothing,
  // further ones cannot either, so the loop ends early even when the count is very large.
  for (int64_t last = -1; times > 0 && factor != last; --times) {
    last = factor;
    factor = UnitSnapshots::_mul_bp_floor(factor, step_bp);
  }
  return factor;
}

}  // namespace

int64_t EncounterScaling::strength_stage(const Value& dungeon, int64_t floor) {
  const Value scaling = dungeon["scaling"];
  if (spares_boss(dungeon)) {
    return is_boss_floor(dungeon, floor) ? 0 : floors_above(floor);
  }
  if (floor == scaling.integer("boss_fixed_floor", -1)) return 0;
  // The first row that spans the floor wins, so the order of overlapping rows matters. A row
  // without a lower bound starts at floor 1.
  for (const Value& row : scaling["schedule"]) {
    if (floor >= row.integer("floor_min", 1) && floor <= row.integer("floor_max")) {
      return row.integer("stage");
    }
  }
  // Without a fitting row, three floors share a stage: 1 to 3 give 0, and 13 to 15 give 4. With
  // the usual numbers floor 16 gives 5, and floor 19 gives 5 + 3 / 3 = 6.
  const int64_t stage_five_floor = scaling.integer("stage_five_floor_min", 16);
  if (floor < stage_five_floor) return floors_above(floor) / 3;
  const int64_t interval = scaling["post_stage_5"].integer("interval", 3);
  return kLastAuthoredStage +
         BoundedInteger::add(floor, -stage_five_floor) / std::max<int64_t>(1, interval);
}

Value EncounterScaling::strength_profile(const Value& dungeon, int64_t stage) {
  const Value scaling = dungeon["scaling"];
  Value profile = as_authored();
  // The loop does not stop at a match, so the last row for a stage wins. Without a match the
  // unchanged strength remains.
  for (const Value& authored : scaling["stage_profiles"]) {
    if (authored.is_object() &&
        authored.integer("stage", -1) == std::min(stage, kLastAuthoredStage)) {
      profile = authored;
    }
  }
  // Stage 7 takes the profile of stage 5 and is 2 beyond it. Up to stage 5 this is 0, and the
  // profile goes out as authored.
  const int64_t beyond = stage - std::min(stage, kLastAuthoredStage);
  if (beyond == 0) return profile;
  const Value step = scaling["post_stage_5"];
  // The usual step is taken when the dungeon authors none, and a factor that the profile lacks
  // starts from the whole.
  const auto grow = [&](const char* factor, int64_t usual) {
    profile.set(factor,
                compound(profile.integer(factor, kWhole), step.integer(factor, usual), beyond));
  };
  grow("max_hp_bp", 12200);
  grow("attack_bp", 11500);
  grow("agility_bp", 10300);
  profile.set("defense_add",
              BoundedInteger::add(profile.integer("defense_add"),
                                  BoundedInteger::share(beyond, step.integer("defense_add", 1))));
  return profile;
}

Value EncounterScaling::for_battle(const Value& dungeon, int64_t floor,
                                   const std::string& battle_kind, bool scaling_excluded,
                                   int64_t saved_stage) {
  const Value scaling = dungeon["scaling"];
  const bool is_spared = battle_kind == "boss" || scaling_excluded;
  if (spares_boss(dungeon)) {
    return is_spared || is_boss_floor(dungeon, floor) ? as_authored()
                                                      : strength_by_floor(scaling, floor);
  }
  // This stands before the test for spared battles, so in a dungeon with steps per floor a boss
  // grows like the others.
  if (!scaling["per_floor"].empty()) {
    Value steps = scaling["per_floor"];
    // Agility starts from the whole here, whatever start the steps may name.
    steps.set("agility_start_bp", kWhole);
    return strength_by_floor(steps, floor);
  }
  if (is_spared) return as_authored();
  // A strength authored for this floor goes before any stage, even a saved one.
  const Value own = scaling["floor_profiles"][std::to_string(floor)];
  if (own.is_object()) return own;
  // Stage 0 can be a saved stage, so only a negative number sends the question back to the floor.
  return strength_profile(dungeon, saved_stage >= 0 ? saved_stage : strength_stage(dungeon, floor));
}

int64_t EncounterScaling::notice_stage(const Value& dungeon, int64_t floor) {
  const bool has_own = dungeon["scaling"]["floor_profiles"].has(std::to_string(floor));
  // Floor 3 with a profile of its own gives 103. Floor 6 gives its stage even when it has one.
  return floor >= 2 && floor <= 5 && has_own ? 100 + floor : strength_stage(dungeon, floor);
}

// Each chapter keeps its factors in another place; the third pays what is authored.
int64_t EncounterScaling::victory_xp(const Value& dungeon, int64_t base_xp,
                                     const std::string& battle_kind, bool fixed_reward) {
  const std::string& chapter = dungeon.text("chapter");
  if (chapter == "chapter_3" || fixed_reward || dungeon.text("exploration_type") != "dungeon" ||
      battle_kind == "boss") {
    return base_xp;
  }
  const Value factors = chapter == "chapter_2" ? dungeon["reward_rules"] : dungeon;
  // Bosses have already left above, and a kind other than elite is paid as ordinary.
  const char* const kind =
      battle_kind == "elite" ? "elite_victory_xp_bp" : "ordinary_victory_xp_bp";
  // A factor that is not authored leaves the experience whole. With 5000, 200 becomes 100.
  return BoundedInteger::share(base_xp, factors.integer(kind, kWhole), kWhole);
}
