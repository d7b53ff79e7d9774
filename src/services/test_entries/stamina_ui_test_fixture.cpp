/*
 * Puts a run onto the first floor of a dungeon with hardly any stamina left. The "guild" moment
 * prepares the run, then a `StagedExpedition` is built and adjusted beside it. The run gets the
 * expedition only at the end, so an early return after "guild" leaves it without this one.
 */
#include "services/test_entries/stamina_ui_test_fixture.h"

#include "services/exploration/stamina_supplies.h"
#include "services/test_entries/chapter3_test_entry.h"
#include "services/test_entries/seven_ui_test_fixture.h"
#include "services/test_entries/staged_expedition.h"

namespace {

constexpr char kDungeon[] = "dungeon_ch1_goblin_camp";

// Puts two of his things and some gold into the loot that he could lose.
void carry_loot(const Value& owned, Value& exploration) {
  // Needs two pieces in the inventory. The copies get ids of their own, ending in 0 and 1, so that
  // they aren't taken for the pieces he owns.
  for (int i = 0; i < 2; ++i) {
    Value piece = owned[i];
    piece.set("instance_id", "equipment/stamina-ui/pending-" + std::to_string(i));
    piece.set("pending", true);
    exploration.push("pending_loot", "equipment_instances", piece);
  }
  exploration.set("pending_loot", "gold", 30);
}

}  // namespace

void StaminaUiTestFixture::apply(const ContentDB& content, Value& run, const std::string& mode) {
  if (!Chapter3TestEntry::enabled_on_page()) return;
  const bool is_last_step = mode == "exhaust";
  SevenUiTestFixture::apply(content, run, "guild");
  StagedExpedition trip(content, run, "exploration/stamina-ui/0001", kDungeon,
                        run.text("run_seed"));
  if (!trip.make_floor(1)) return;
  const Value prince = run["chapter1"]["prince"];
  const Value entry = trip.state["entry_node_id"];
  const Value only_entry = Value::array({entry});
  // Only the entry is known and done. `stand_in` won't do here, as it would put the whole floor
  // behind him.
  trip.state.set_all({{"formal_equipment_baseline",
                       Object{{"equipment", prince["equipment"]},
                              {"equipped_instance_ids", prince["equipped_instance_ids"]}}},
                      {"discovered_node_ids", only_entry},
                      {"resolved_node_ids", only_entry},
                      {"cleared_node_ids", only_entry},
                      {"status", "active"}});
  trip.state.set("current_floor_graph", "nodes", entry.as_text(), "status", "safe");
  if (!StaminaSupplies::initialize_floor(content, trip.rng, run["chapter1"], trip.state)
           .flag("ok")) {
    return;
  }
  // Set after the supplies are initialised, so that these amounts are the ones that stay: 1 for
  // the last step, otherwise 3.
  trip.state.set("stamina", "current", is_last_step ? 1 : 3);
  run.set("chapter1", "dry_rations", 1);
  if (is_last_step) {
    carry_loot(run["chapter1"]["inventory"]["equipment_instances"], trip.state);
  } else {
    // Lists all of the dungeon's stamina rooms under the entry, where he already stands.
    trip.state.set("stamina", "supplies", entry.as_text(),
                   content.get_definition("dungeons", kDungeon)["stamina_room_ids"]);
  }
  trip.put_into(run);
}
