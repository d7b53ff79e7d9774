/*
 * Moves a freshly staged run to the moment that the page's parameter names. `apply` picks the
 * moment: two prefixes hand the rest of the name to other fixtures, and three names are staged
 * here by writing straight into the run. It is called at the end of the third chapter's fixture,
 * whose prince, inventory and day these stages rely on.
 */
#include "services/test_entries/feature_ui_test_fixture.h"

#include <string>

#include "core/host.h"
#include "services/rooms/demon_contract_rules.h"
#include "services/rooms/room_resolver.h"
#include "services/test_entries/chapter3_test_entry.h"
#include "services/test_entries/seven_ui_test_fixture.h"
#include "services/test_entries/staged_expedition.h"
#include "services/test_entries/staged_profile.h"
#include "services/test_entries/stamina_ui_test_fixture.h"

namespace {

// A defeat on the fifteenth day, which waits to be settled.
void stage_settlement(const ContentDB& content, Value& run) {
  run.set("legacy_progress", "gold_earned", 750);
  run.set("legacy_progress", "artifacts_acquired", 3);
  // Written by hand, with no choice made and no trait selected yet. `days` agrees with day 15,
  // which the third chapter's fixture sets.
  run.set("phase7_terminal", Object{{"victory", false},
                                    {"battle_id", "qa/feature-ui/terminal"},
                                    {"settlement_config", content.get_balance()["meta_cycle"]},
                                    {"days", 15},
                                    {"choice", Object{}},
                                    {"traits", Value::array()},
                                    {"remaining_groups", 0},
                                    {"trait_selected", ""}});
}

// The guild, with one thing to sell.
void stage_guild(Value& run) {
  run.set("chapter1", "location_id", "map_ch3_guild");
  // The inventory must already hold a piece of equipment, as the spare is made from the first one.
  // Its own `instance_id` keeps the two apart.
  Value spare = run["chapter1"]["inventory"]["equipment_instances"][0];
  spare.set("instance_id", "equipment/feature-ui/spare");
  run.push("chapter1", "inventory", "equipment_instances", spare);
}

// The demon's offer, after a boss who never touched the prince.
void stage_demon(const ContentDB& content, Value& run) {
  StagedExpedition trip(content, run, "exploration/ui-fixture/0001", "dungeon_ch3_forge",
                        StagedProfile::kSeed);
  // Without a floor the trip isn't put into the run, which then stays at the chapter's first
  // morning.
  if (!trip.make_floor(6)) return;
  trip.stand_in(trip.state.text("exit_node_id"));
  trip.state = RoomResolver::mark_current_resolved(trip.state, "cleared");
  trip.state.set_all(
      {{"status", "boss_reward"},
       {"boss_defeated", true},
       {"demon_flawless_boss", true},
       {"room_resolution",
        Object{{"type", "battle"}, {"status", "boss_continue"}, {"battle_kind", "boss"}}}});
  // The offer is made from the trip's state, so the boss's defeat and the flawless mark have to be
  // set before it. `put_into` follows, so that the run receives the offer too.
  trip.state.set("blocking_choice",
                 DemonContractRules::offer(content, trip.rng, run["chapter1"], trip.state));
  trip.put_into(run);
}

}  // namespace

void FeatureUiTestFixture::apply(const ContentDB& content, Value& run) {
  // Also guards the next line, which follows `page`.
  if (!Chapter3TestEntry::enabled_on_page()) return;
  const std::string mode = host().page->query_parameter("feature-ui-test");
  constexpr std::string_view kStamina = "stamina-";
  constexpr std::string_view kSeven = "seven-";
  if (mode.starts_with(kStamina)) {
    // Only what follows the prefix is passed on: "seven-map2" reaches SevenUiTestFixture as
    // "map2".
    StaminaUiTestFixture::apply(content, run, mode.substr(kStamina.size()));
  } else if (mode.starts_with(kSeven)) {
    SevenUiTestFixture::apply(content, run, mode.substr(kSeven.size()));
  } else if (mode == "settlement") {
    stage_settlement(content, run);
  } else if (mode == "guild") {
    stage_guild(run);
  } else if (mode == "demon") {
    stage_demon(content, run);
  }
}
