/*
 * Finds out whether a furnished floor lacks its stamina setup, its hidden room or its special
 * rooms, and adds them to the expedition under way. The steps share one set of random streams, so
 * their order decides what each of them draws. The run is written only after all of them have
 * succeeded. A merchant's menu is renewed apart from this, directly in the chapter.
 */
#include "services/exploration/older_expeditions.h"

#include <algorithm>

#include "services/documents/stamina_rules.h"
#include "services/exploration/stamina_supplies.h"
#include "services/floors/hidden_room_plan.h"
#include "services/rooms/special_room_menu.h"
#include "services/rooms/special_room_rules.h"

bool OlderExpeditions::needs_repair(const Value& exploration) {
  // Without the stamina rules, or while there is no floor graph yet, there is nothing to repair.
  return StaminaRules::enabled(exploration) && !exploration["current_floor_graph"].empty() &&
         (!exploration["stamina"].flag("initialized") ||
          !exploration["hidden_room"].flag("initialized") ||
          SpecialRoomRules::needs_floor_snapshot(exploration));
}

Value OlderExpeditions::repair(const ContentDB& content, RngService& rng, Value& run) {
  const Value chapter = run["chapter1"];
  Value exploration = chapter["exploration"];
  Value done = StaminaSupplies::initialize_floor(content, rng, chapter, exploration);
  if (!done.flag("ok")) return done;
  // One missing part is enough to bring a floor here, so the others may exist already. The hidden
  // room is skipped in that case, while the other two steps are called regardless.
  if (!exploration["hidden_room"].flag("initialized")) {
    done = HiddenRoomPlan::initialize_floor(content, rng, chapter, exploration);
    if (!done.flag("ok")) return done;
  }
  done = SpecialRoomRules::ensure_floor(content, rng, exploration);
  if (!done.flag("ok")) return done;
  // Saved together with the new parts, so that later draws don't start again from the state before
  // the repair.
  exploration.set("exploration_rng_state", rng.export_state());
  run.set("chapter1", "exploration", exploration);
  return Object{{"ok", true}};
}

void OlderExpeditions::refresh_merchant(const ContentDB& content, Value& chapter) {
  const Value exploration = chapter["exploration"];
  const std::string here = exploration.text("current_room_instance_id");
  const Value merchant = exploration["special_rooms"]["rooms"][here];
  if (!exploration["room_resolution"].flag("special_room") ||
      merchant.text("kind") != "mysterious_merchant" || merchant.flag("closed")) {
    return;
  }
  // A merchant row with any value other than "artifact" marks an old menu. Only then does the
  // revision rise, say from 2 to 3; the menu is refreshed either way.
  const bool is_outdated =
      std::ranges::any_of(exploration["room_resolution"]["options"], [](const Value& row) {
        return row.text("action") == "merchant" && row.text("value") != "artifact";
      });
  if (is_outdated) {
    chapter.set("exploration", "special_rooms", "rooms", here, "revision",
                merchant.integer("revision") + 1);
  }
  SpecialRoomMenu::refresh(content, chapter);
}
