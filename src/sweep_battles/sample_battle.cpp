/*
 * Takes a company's chapter state and an encounter all the way to a finished battle. The party is
 * resolved first; then a request with the enemies' scaling is adjusted to the cycle, built into a
 * battle input and simulated. A party or a build that fails is returned at once as it is, so the
 * caller finds its error where the battle would have been.
 */
#include "sweep_battles/sample_battle.h"

#include "services/builds/battle_input_builder.h"
#include "services/builds/encounter_scaling.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/content/testing/sample_bundle.h"
#include "services/documents/chapter_context.h"
#include "sim/battle/battle_simulator.h"
#include "sim/rng/rng_service.h"

namespace {

// All dungeons of a chapter grow harder in the same way: from stage to stage in the first one, from
// floor to floor later.
Value strength(const Value& chapter, int64_t stage) {
  // Loaded on the first call and kept for all later battles.
  static const Value dungeons = SampleBundle::all_chapters()["catalogs"]["dungeons"]["definitions"];
  for (const Value& dungeon : dungeons) {
    if (dungeon["chapter"] != chapter || !dungeon.has("scaling")) continue;
    // The first dungeon of the chapter that has a scaling decides. The stage goes in twice,
    // counted from one and from zero: stage 2 is passed as 3 and as 2.
    return EncounterScaling::for_battle(dungeon, stage + 1, "", false, stage);
  }
  return Object{};
}

}  // namespace

Value SampleBattle::fight(const ContentDB& content, const Value& chapter, const Value& encounter,
                          int64_t stage, const std::string& run_seed, int64_t cycle) {
  const Value context =
      Object{{"mode", encounter.flag("solo_prince") ? "prince_only" : "standard"}};
  const Value party = RuntimeBuildResolver::build_player_units(content, chapter, context);
  if (!party.flag("ok")) return party;
  const Value enemies = strength(encounter["chapter"], stage);
  // A new service from the same seed, so the number of draws spent on choosing the company does
  // not shift those made here.
  RngService rng(run_seed);
  Value request = Object{{"battle_id", "battle/sample"},
                         {"encounter_id", encounter["id"]},
                         {"player_units", party["player_units"]},
                         {"flags", Object{{"first_pursuer_prepared", false},
                                          {"second_pursuer_prepared", false},
                                          {"third_pursuer_prepared", false}}},
                         {"enemy_stat_scale_bp", Object{{"max_hp", enemies["max_hp_bp"]},
                                                        {"attack", enemies["attack_bp"]},
                                                        {"agility", enemies["agility_bp"]}}},
                         {"enemy_stat_add", Object{{"defense", enemies["defense_add"]}}}};
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  // Chapter 2 asks for version 4 and chapter 3 for 5, while the first leaves the member out.
  if (number > 1) request.set("battle_rules_version", number + 2);
  const Value run = Object{{"cycle_difficulty", CycleProgressionRules::difficulty_profile(cycle)}};
  const Value built = BattleInputBuilder::build(
      content, CycleProgressionRules::scale_request(request, run, content), rng);
  if (!built.flag("ok")) return built;
  Value battle = BattleSimulator::simulate(built["battle_input"]);
  // Rematch needs this input to fight the battle again.
  battle.set("battle_input", built["battle_input"]);
  return battle;
}
