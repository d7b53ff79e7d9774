/*
 * Flattens the document of a unit into the record that a replay shows. Both ways in end in
 * view_of, which takes who the unit is from one value and how it stands from another: a snapshot
 * keeps the second under `initial`, while a final state is passed as both. Where two field names
 * are tried, the first goes before the second, and the side passed in is the last resort for the
 * team.
 */
#include "services/battles/unit_view.h"

#include "sim/battle/slot.h"

namespace {

// How much damage all shields together can take.
int64_t total_of(const Value& shields) {
  int64_t total = 0;
  for (const Value& shield : shields) total += shield.integer("remaining");
  return total;
}

// The input of a battle tells who a unit is apart from how it stands `now`; a final state tells
// both in one.
Value view_of(const Value& unit, const Value& now, const std::string& side, bool summoned) {
  const Value stats = unit["stats"];
  const Value statuses = now["statuses"];
  // Without hp in `now` the hp of the stats counts, and `alive` in turn falls back on this number:
  // stats of 40 and nothing else give 40 and alive.
  const int64_t hp = now.integer("hp", stats.integer("hp"));
  return Object{
      {"instance_id", unit.text_or("instance_id", unit.text("stable_instance_id"))},
      {"definition_id", unit.text_or("definition_id", unit.text("unit_id"))},
      {"text_id", unit.text("text_id")},
      {"team", unit.text_or("team", unit.text_or("side", side))},
      {"role", unit.text("role")},
      {"owner_unit_id", unit.text_or("owner_unit_id", unit.text("owner_instance_id"))},
      {"summoner_unit_id", unit.text_or("summoner_unit_id", unit.text("summoner_instance_id"))},
      {"position", UnitView::cell_of(unit["position"])},
      {"tags", unit["tags"].as_array()},
      {"boss", unit.flag("boss_tag")},
      {"summoned", summoned},
      {"alive", now.flag("alive", hp > 0)},
      {"hp", hp},
      {"max_hp", stats.integer("max_hp")},
      {"action_bar_bp", now.integer("action_bar_bp", unit.integer("initial_action_bar_bp"))},
      {"action_bar_exact", true},
      {"shield", total_of(statuses["shields"])},
      {"bleed", statuses["bleed"].as_array()},
      {"weak_remaining_actions", statuses.integer("weak_remaining_actions")},
      {"stunned", statuses.flag("stun")},
      {"intent", now["intent"].as_object()},
      {"phase", now.integer("phase", 1)}};
}

}  // namespace

Value UnitView::of_snapshot(const Value& snapshot, const std::string& side, bool summoned) {
  return view_of(snapshot, snapshot["initial"], side, summoned);
}

Value UnitView::of_final_state(const Value& state, const std::string& side, bool summoned) {
  Value view = view_of(state, state, side, summoned);
  // view_of fills gaps with hp above 0 for `alive` and with 1 for `phase`. A final state is taken
  // at its word, so both are read again without these fallbacks.
  view.set("alive", state.flag("alive"));
  view.set("phase", state.integer("phase"));
  return view;
}

Value UnitView::cell_of(const Value& position) {
  const auto slot = battles::Slot::parse(position);
  return slot ? slot->key() : Value("invalid");
}
