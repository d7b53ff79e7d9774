/*
 * Replaces the chapter in a run with a fresh one and stages a single moment in it. `apply` calls
 * `begin_chapter` first for each mode, then at most one of the stages, which add to that clean
 * state: a trip into a dungeon, a lost battle, a guild visit or an event. Battles, events and
 * rooms are made by the game's own builders and resolvers, so the run holds records of the kind
 * they produce. A stage that can't get its result returns early and leaves out what it hadn't yet
 * written.
 */
#include "services/test_entries/seven_ui_test_fixture.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "core/json.h"
#include "core/log.h"
#include "services/battles/battle_records.h"
#include "services/builds/battle_input_builder.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/exploration/stamina_supplies.h"
#include "services/rooms/event_resolver.h"
#include "services/test_entries/chapter3_test_entry.h"
#include "services/test_entries/staged_expedition.h"
#include "sim/battle/battle_simulator.h"

namespace {

constexpr char kWilderness[] = "dungeon_ch1_wilderness_depths";
constexpr char kPassage[] = "room_ch1_wilderness_neutral_passage";

struct Trip {
  std::string_view mode;
  const char* dungeon_id;
};
// "search" and "wild" share a dungeon; they differ in that "search" looks for a floor with the
// passage.
constexpr Trip kTrips[] = {{"search", kWilderness},
                           {"wild", kWilderness},
                           {"goblin", "dungeon_ch1_goblin_camp"},
                           {"bone", "dungeon_ch1_bone_catacomb"}};

// The first morning of a chapter, with nothing behind it.
void begin_chapter(Value& run, int64_t number, bool intro_seen) {
  constexpr const char* kPlaces[] = {"map_ch1_temporary_base", "map_ch2_relay", "map_ch3_hideout"};
  // Campaign and chapter are made anew, so whatever the caller had staged in them is gone,
  // inventory and flags included. `number` must be 1 to 3, as it picks the place below.
  Value campaign = ChapterContext::create_campaign("campaign");
  campaign.set_all({{"active_chapter", number},
                    {"chapter2_complete", number == 3},
                    {"available_through_day", 21}});
  Value chapter = Chapter1State::create();
  // The day comes from the number: 1 * 7 - 6 = 1, 2 * 7 - 6 = 8, 3 * 7 - 6 = 15. The battle rules
  // follow as 3, 4 and 5.
  chapter.set_all({{"intro_seen", intro_seen},
                   {"day", number * 7 - 6},
                   {"location_id", kPlaces[number - 1]},
                   {"gold", 400}});
  chapter.set("flags", "first_guild_arrival_done", true);
  chapter.set("flags", "time_rules_v6", true);
  run.set_all(
      {{"campaign", campaign}, {"chapter1", chapter}, {"battle_rules_version", number + 2}});
  // The later chapters' intros count as seen in every mode; `intro_seen` decides about the first
  // one alone.
  run.set("chapter2", "intro_seen", true);
  run.set("chapter3", "intro_seen", true);
}

// Fights the first pursuer with a prince who can only lose.
void stage_defeat(const ContentDB& content, Value& run) {
  // One id joins the parts: the chapter's pursuer state, the battle request and the key under
  // which the record is stored all use it.
  constexpr char kBattle[] = "battle/seven-ui/day-07/pursuer";
  run.set("chapter1", "day", 7);
  run.set("chapter1", "day7_pursuer_state", "battle");
  run.set("chapter1", "day7_pursuer_battle_id", kBattle);
  RngService rng;
  if (rng.import_state(run["rng_streams"]) != RngService::Status::kOk) return;
  // One hit point of five and zeros for attack and defence make the defeat as good as certain, and
  // the result is still checked below.
  Value weakness = Object{{"max_hp", 5}, {"hp", 1}, {"agility", 1}};
  for (const char* const stat :
       {"attack", "physical_raw_damage", "weapon_attack", "defense", "dexterity", "might",
        "constitution", "willpower", "critical_rate_bp", "damage_bonus_bp"}) {
    weakness.set(stat, 0);
  }
  const Value request =
      Object{{"battle_id", kBattle},
             {"encounter_id", "encounter_ch1_first_pursuer"},
             {"battle_rules_version", 3},
             {"flags", Object{{"first_pursuer_prepared", false}}},
             {"player_units", Value::array({Object{{"stable_instance_id", "player_prince_001"},
                                                   {"unit_id", "unit_ch1_prince"},
                                                   {"skill_ids", Value::array()},
                                                   {"current_hp", 1},
                                                   {"stat_overrides", weakness}}})}};
  const Value built = BattleInputBuilder::build(content, request, rng);
  if (!built.flag("ok")) return Log::error(Json::write(built));
  // The record is made from the same normalized input that was fought, so that battle and record
  // agree.
  const Value input = BattleRecords::_normalize_battle_input(built["battle_input"]);
  const Value fought = BattleSimulator::simulate(input);
  // Any other outcome would leave nothing to revive from, so it is logged and no record is stored.
  if (!fought.flag("ok") || fought["result"].text("code") != "defeat") {
    return Log::error("revive fixture must lose");
  }
  const Value resolved = BattleRecords::_make_resolved_record(
      BattleRecords::_make_prepared_record(input, run), fought);
  if (!resolved.flag("ok")) return;
  const Value record = resolved["record"];
  // Building the battle was given this generator, so its state goes back into the run.
  run.set("rng_streams", rng.export_state());
  run.set("battle_in_progress", record);
  run.set("generated_results", "battles", kBattle, record);
  // Has to follow the setting of `rng_streams` above, which could otherwise overwrite what this
  // puts into the run.
  BattleRecords::_apply_rng_end_to_run(run, record);
}

// The guild, with three things to sell.
void stage_guild(const ContentDB& content, Value& run) {
  constexpr const char* kThings[] = {"equipment_ch1_light_string_bow",
                                     "equipment_ch1_broken_royal_sword",
                                     "equipment_ch1_shadow_guard_leather"};
  run.set("chapter1", "location_id", "map_ch1_adventurer_guild");
  Value inventory = run["chapter1"]["inventory"];
  for (size_t i = 0; i < std::size(kThings); ++i) {
    const Value definition = content.get_definition("equipment", kThings[i]);
    // Starts from the first thing he owns, so fields not set below are taken over from it. The
    // index keeps the ids apart, from spare-0 to spare-2.
    Value spare = inventory["equipment_instances"][0];
    spare.set_all({{"instance_id", "equipment/seven-ui/spare-" + std::to_string(i)},
                   {"definition_id", kThings[i]},
                   {"rarity", definition.text("rarity")},
                   {"equipment_slot", definition.text("equipment_slot")}});
    inventory.push("equipment_instances", spare);
    // The list of ids is kept in step with the list of instances.
    inventory.push("equipment_ids", kThings[i]);
  }
  run.set("chapter1", "inventory", inventory);
}

// Makes one event wait at the place where it belongs. An id that the content doesn't have leaves
// the chapter's first morning as it is.
void stage_event(const ContentDB& content, Value& run, const std::string& event_id) {
  const Value definition = content.get_definition("events", event_id);
  if (definition.empty()) return;
  // Set before the event is made, because the resolver is given the chapter and should find the
  // prince at the event's place.
  run.set("chapter1", "location_id", definition["location_id"]);
  RngService rng(run.text("run_seed"));
  const Value made =
      EventResolver::create_diagnostic_instance(content, rng, run["chapter1"], event_id);
  if (made.flag("ok")) run.set("chapter1", "current_event", made["event_instance"]);
}

// The room that can be searched on any floor; "" when a floor has none.
std::string passage_on(const Value& exploration) {
  const Value rooms = exploration["current_floor_graph"]["nodes"];
  for (const auto& [id, room] : rooms.members()) {
    // The key is the node's id on this floor, and it is what the caller needs to place the prince;
    // `room_id` says which room from the content lies there.
    if (room.text("room_id") == kPassage) return std::string(id);
  }
  return "";
}

// An expedition's first floor, with one room left.
void stage_trip(const ContentDB& content, Value& run, const char* dungeon_id, bool searches) {
  constexpr int kMostFloors = 25;
  StagedExpedition trip(content, run, "exploration/seven-ui/0001", dungeon_id,
                        run.text("run_seed"));
  bool is_made = trip.make_floor(1);
  // Makes the first floor again until one has the passage. One floor is made before the loop and
  // up to 24 in it, 25 in all. The last isn't tested here, but the search below looks at it too.
  for (int floors = 1; searches && floors < kMostFloors; ++floors) {
    if (is_made && !passage_on(trip.state).empty()) break;
    is_made = trip.make_floor(1);
  }
  if (!is_made) return;
  const std::string passage = searches ? passage_on(trip.state) : "";
  // Without a passage, because none was wanted or none turned up, the prince stands at the exit.
  trip.stand_in(passage.empty() ? trip.state.text("exit_node_id") : passage);
  const Value rested =
      StaminaSupplies::initialize_floor(content, trip.rng, run["chapter1"], trip.state);
  // The supplies are laid out before the room is entered, and the trip goes into the run only if
  // both succeed.
  if (rested.flag("ok") && trip.enter_room(run)) trip.put_into(run);
}

}  // namespace

void SevenUiTestFixture::apply(const ContentDB& content, Value& run, const std::string& mode) {
  if (!Chapter3TestEntry::enabled_on_page()) return;
  constexpr std::string_view kEvent = "event-";
  // "map2" and "map3" need nothing more than this. A mode that is not known ends here as well, on
  // the first chapter's first morning.
  begin_chapter(run, mode == "map2" ? 2 : mode == "map3" ? 3 : 1, mode != "intro");
  const auto* const trip = std::ranges::find(kTrips, mode, &Trip::mode);
  if (trip != std::end(kTrips)) {
    stage_trip(content, run, trip->dungeon_id, mode == "search");
  } else if (mode == "revive7") {
    stage_defeat(content, run);
  } else if (mode == "guild") {
    stage_guild(content, run);
  } else if (mode.starts_with(kEvent)) {
    // The mode carries the id without its beginning: "event-x" becomes "event_ch1_x".
    stage_event(content, run, "event_ch1_" + mode.substr(kEvent.size()));
  }
}
