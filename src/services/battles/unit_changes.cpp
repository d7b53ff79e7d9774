#include "services/battles/unit_changes.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>

#include "core/text_format.h"
#include "services/battles/unit_view.h"
#include "sim/battle/bleeding.h"

namespace {

constexpr int64_t kMostBleedLayers = battles::kMaxBleedLayers;

// An event that tells a new value.
struct NewValue {
  std::string_view event;
  const char* field;    // what changes in the view
  const char* told_as;  // the member that tells it; null when it is always the same
  Value value;          // that value, or what counts where the event does not tell it
};

const NewValue kNewValues[] = {{"action_opportunity_started", "action_bar_bp", "action_bar_bp", 0},
                               {"action_opportunity_started", "action_bar_exact", nullptr, true},
                               {"action_bar_gained", "action_bar_bp", "action_bar_bp", 0},
                               {"action_bar_gained", "action_bar_exact", nullptr, true},
                               {"direct_damage", "hp", "hp_after", 0},
                               {"status_damage", "hp", "hp_after", 0},
                               {"shared_damage", "hp", "hp_after", 0},
                               {"healed", "hp", "hp_after", 0},
                               {"death_prevented", "hp", "hp_after", 1},
                               {"death_prevented", "alive", nullptr, true},
                               {"shield_added", "shield", "total", 0},
                               {"unit_died", "alive", nullptr, false},
                               {"unit_died", "hp", nullptr, 0},
                               {"unit_died", "intent", nullptr, Object{}},
                               {"summon_forced_removed", "alive", nullptr, false},
                               {"summon_forced_removed", "hp", nullptr, 0},
                               {"summon_forced_removed", "intent", nullptr, Object{}},
                               {"unit_revived", "alive", nullptr, true},
                               {"unit_revived", "hp", "hp", 1},
                               {"phase_changed", "phase", "phase", 0}};

// A stunned unit forgets what it was about to do.
void skip_action(const Value& event, Value& view) {
  if (event.text("reason") == "stun") view.set("intent", Object{});
}

// Shows what an enemy is about to do.
void intend(const Value& event, Value& view) {
  view.set("intent", Object{{"skill_id", event.text("skill_id")},
                            {"target_ids", event["target_ids"].as_array()},
                            {"defense_broken", false}});
}

// A broken defense stays in sight, but will not come.
void break_defense(const Value&, Value& view) {
  view.set("intent", "defense_broken", true);
}

// Wears the shields down.
void absorb_damage(const Value& event, Value& view) {
  view.set("shield", std::max<int64_t>(0, view.integer("shield") - event.integer("amount")));
}

// Marks a weakened or stunned unit.
void apply_status(const Value& event, Value& view) {
  const std::string& status = event.text("status");
  if (status == "weak") view.set("weak_remaining_actions", event.integer("remaining_actions", 1));
  if (status == "stun") view.set("stunned", true);
}

// Takes such a mark away.
void remove_status(const Value& event, Value& view) {
  const std::string& status = event.text("status");
  if (status == "weak") view.set("weak_remaining_actions", 0);
  if (status == "stun") view.set("stunned", false);
}

// Lets the unit bleed from one more wound.
void add_bleed(const Value& event, Value& view) {
  view.push("bleed", Object{{"layer_id", event["layer_id"]},
                            {"source_unit", event["source_unit"]},
                            {"source_skill", event.text("skill_id")},
                            {"snapshot_damage", event.integer("snapshot_damage")},
                            {"remaining_actions", event.integer("remaining_actions")}});
}

void drop_layers(const Value& layer_ids, Value& view) {
  Value kept = Value::array();
  for (const Value& layer : view["bleed"]) {
    if (!layer_ids.contains(layer["layer_id"])) kept.push(layer);
  }
  view.set("bleed", kept);
}

// Closes a wound that has bled long enough.
void expire_bleed(const Value& event, Value& view) {
  drop_layers(Value::array({event["layer_id"]}), view);
}

// Closes the wounds that were healed.
void remove_bleed(const Value& event, Value& view) {
  drop_layers(event["layer_ids"], view);
}

// Lets wounds bleed on for longer.
void refresh_bleed(const Value& event, Value& view) {
  for (size_t i = 0; i < view["bleed"].size(); ++i) {
    if (!event["layer_ids"].contains(view["bleed"][i]["layer_id"])) continue;
    view.set("bleed", i, "remaining_actions", event.integer("duration"));
  }
}

// The event only tells how many layers moved, so as many others stand for them.
void receive_bleed(const Value& event, Value& view) {
  const int64_t room = kMostBleedLayers - static_cast<int64_t>(view["bleed"].size());
  const int64_t count = std::min(event.integer("requested_layers"), room);
  for (int64_t i = 0; i < count; ++i) {
    const Value index = event.integer("index", -1);
    view.push("bleed", Object{{"layer_id", TextFormat::fill("transfer:%08d:%02d", {index, i})},
                              {"source_unit", event["from_unit"]},
                              {"source_skill", event["passive_id"]},
                              {"snapshot_damage", 0},
                              {"remaining_actions", 3}});
  }
}

// A revived unit may return to another cell.
void stand_up(const Value& event, Value& view) {
  if (event.has("position")) view.set("position", UnitView::cell_of(event["position"]));
}

}  // namespace

const std::string& UnitChanges::unit_of(const Value& event) {
  if (event.has("to_unit")) return event.text("to_unit");
  return event.text(event.has("target_unit") ? "target_unit" : "unit_id");
}

void UnitChanges::apply(const Value& event, Value& view) {
  using Change = void (*)(const Value& event, Value& view);
  static const std::unordered_map<std::string_view, Change> kChanges = {
      {"action_skipped", skip_action},      {"intent_generated", intend},
      {"intent_updated", intend},           {"defense_intent_broken", break_defense},
      {"shield_absorbed", absorb_damage},   {"status_applied", apply_status},
      {"status_removed", remove_status},    {"bleed_layer_added", add_bleed},
      {"bleed_layer_reapplied", add_bleed}, {"bleed_layer_expired", expire_bleed},
      {"bleed_removed", remove_bleed},      {"bleed_refreshed", refresh_bleed},
      {"bleed_transferred", receive_bleed}, {"unit_revived", stand_up}};
  const std::string& type = event.text("type");
  for (const auto& [name, field, told_as, value] : kNewValues) {
    if (name != type) continue;
    view.set(field, told_as ? event.integer(told_as, value.as_int()) : value);
  }
  const auto change = kChanges.find(type);
  if (change != kChanges.end()) change->second(event, view);
}
