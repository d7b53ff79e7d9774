// Fights that the player sees.
#include "services/battles/battle_records.h"
#include "services/builds/battle_input_builder.h"
#include "services/saves/testing/played.h"
#include "services/world/world_battles.h"
#include "sim/battle/battle_simulator.h"
#include "ui_dev/gallery/sample_pages.h"

namespace {

using Game = SampleServices;

// The hunter and an archer go along.
void gather_friends(Game& game) {
  // The party is changed here and put back into the run by the last line. The archer comes with 31
  // of 40 health, so one of the company is already hurt.
  Value party = game.run["chapter1"]["party"];
  party.set("active_partner_id", "unit_ch1_partner_hearn");
  party.set("recruited_partners", "unit_ch1_partner_hearn", "recruited", true);
  party.set("hireling", Object{{"unit_id", "unit_ch1_hireling_archer"},
                               {"instance_id", "hire/archer/0001"},
                               {"max_hp", 40},
                               {"current_hp", 31},
                               {"down_today", false}});
  game.run.set("chapter1", "party", party);
}

// The same behind the pass, where the ground is the place's own, or at the outer gate.
template <int64_t day, const char* place, const char* encounter_id>
void show_later_battle(Game& game) {
  // This replaces the whole run, so the place, the friends and the fight have to come after it.
  game.run = played::run_on_day(day);
  game.run.set("chapter1", "location_id", place);
  gather_friends(game);
  show_battle(game, encounter_id);
}
// A template argument of pointer type must name an object with static storage, which a string
// literal cannot be. Hence these named arrays.
constexpr char kTown[] = "map_ch2_town";
constexpr char kRobbers[] = "encounter_ch1_event_sorry_robber";
constexpr char kGate[] = "map_ch3_gate";
constexpr char kGatekeeper[] = "encounter_ch3_gate_final";

void show_door(Game& game) {
  show_battle(game, "encounter_ch1_goblin_gate_clerks");
}

}  // namespace

// A fight that the prince has met on his way, and that the player has not seen yet.
void show_battle(SampleServices& game, const char* encounter_id) {
  // The context must be in the run first, as the pending battle is read from there and the request
  // is made from that battle.
  game.run.set("chapter1", "event_battle_context",
               Object{{"battle_id", "battle/sample"}, {"encounter_id", encounter_id}});
  const Value battle = WorldBattles::pending(game.run);
  const Value request = WorldBattles::request(game.content(), game.run, battle)["request"];
  RngService rng;
  // The generator starts from the run's own streams, so the same run leads to the same draws. Its
  // later state is not put back into the run.
  rng.import_state(game.run["rng_streams"]);
  const Value built = BattleInputBuilder::build(game.content(), request, rng);
  const Value input = BattleRecords::_normalize_battle_input(built["battle_input"]);
  // The fight is simulated to its end here, before anybody sees it. The prepared record and the
  // simulation get the same normalized input, and the resolved record joins the two.
  game.run.set("battle_in_progress", BattleRecords::_make_resolved_record(
                                         BattleRecords::_make_prepared_record(input, game.run),
                                         BattleSimulator::simulate(input))["record"]);
}

std::vector<SamplePage> battle_pages() {
  return {
      {"battle", show_door},
      {"battle_party",
       [](Game& game) {
         // The friends join first, because show_battle makes its request from the run as it finds
         // it.
         gather_friends(game);
         show_battle(game, "encounter_ch1_bone_boss");
       }},
      {"battle_town", show_later_battle<9, kTown, kRobbers>},
      {"battle_gate", show_later_battle<21, kGate, kGatekeeper>},
      {"battle_failed",
       [](Game& game) {
         // A whole record is made first, and then its result is replaced by one that holds nothing
         // but the code.
         show_door(game);
         game.run.set("battle_in_progress", "result", Object{{"code", "simulation_failed"}});
       }},
      {"speed_offer",
       [](Game& game) {
         show_door(game);
         game.state.speed_offer = true;
         game.state.speed_request = "sample/ad/1";
       }},
  };
}
