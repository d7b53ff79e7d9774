/*
 * Plays a battle record back as a set of unit views. The constructor builds them from the input
 * snapshot, and apply() takes the events one by one in their order: it first updates the scene as
 * a whole, then lets UnitChanges alter the view of the unit concerned. show_end() replaces all
 * views with ones built from the final state. snapshot() reads whatever stands at that moment.
 */
#include "services/battles/battle_scene.h"

#include <string_view>
#include <utility>

#include "services/battles/unit_changes.h"
#include "services/battles/unit_view.h"
#include "services/content/fighter_words.h"

using std::string;

namespace {

constexpr const char* kTeams[] = {"player", "enemy"};

}  // namespace

BattleScene::BattleScene(const Value& record)
    : input_(record["input_snapshot"]),
      final_state_(record["final_state"]),
      final_result_(record["result"]) {
  for (const char* const team : kTeams) {
    for (const Value& unit : input_["teams"][team]) {
      const Value view = UnitView::of_snapshot(unit, team, false);
      if (!view.text("instance_id").empty()) units_.set(view.text("instance_id"), view);
    }
  }
  // Kept apart because units_ grows with each newcomer; show_end() tells by it who joined later.
  starting_units_ = units_;
}

void BattleScene::apply(const Value& event) {
  const string& type = event.text("type");
  if (type == "time_advanced") {
    let_time_pass();
  } else if (type == "action_opportunity_started") {
    active_unit_id_ = event.text("unit_id");
  } else if (type == "skill_started") {
    begin_skill(event);
  } else if (type == "action_opportunity_finished") {
    end_action();
  } else if (type == "unit_summoned") {
    enter(event);
  } else if (type == "battle_finished") {
    result_ = event["result"];
    winner_ = event["winner"];
  } else if (type == "simulation_failed") {
    result_ = type;
  }
  const string& id = UnitChanges::unit_of(event);
  // An event about nobody gives "" here, and others may name a unit without a view.
  if (!units_.has(id)) return;
  Value view = units_.take(id);
  UnitChanges::apply(event, view);
  units_.set(id, std::move(view));
}

void BattleScene::show_end() {
  Value units = Object{};
  for (const char* const team : kTeams) {
    for (const Value& unit : final_state_["teams"][team]) {
      const string& id = unit.text("instance_id");
      if (unit.is_object()) {
        units.set(id, UnitView::of_final_state(unit, team, !starting_units_.has(id)));
      }
    }
  }
  units_ = units;
  // Presence decides, not content: an empty winner in the final state still goes before the
  // result's winner.
  result_ = final_state_.has("result") ? final_state_["result"] : final_result_["code"];
  winner_ = final_state_.has("winner") ? final_state_["winner"] : final_result_["winner"];
  end_action();
}

Value BattleScene::snapshot() const {
  Value units = Value::array();
  units.reserve(units_.size());
  for (const auto& [id, unit] : units_.members()) {
    Value view = unit;
    view.set("bleed_layers", unit["bleed"].size());
    units.push(std::move(view));
  }
  // Ids compare as text, so "u10" comes before "u2". units_ keeps its own order, which
  // formations() goes by.
  units.sort([](const Value& left, const Value& right) {
    return left.text("instance_id") < right.text("instance_id");
  });
  return Object{{"active_unit_id", active_unit_id_},
                {"current_skill_id", current_skill_id_},
                {"current_target_ids", current_target_ids_},
                {"result", result_},
                {"winner", winner_},
                {"formations", formations()},
                {"units", std::move(units)}};
}

Value BattleScene::unit_in_input(const string& id) const {
  for (const char* const team : kTeams) {
    for (const Value& unit : input_["teams"][team]) {
      if (unit.text("instance_id") == id) return unit;
    }
  }
  const Value blueprints = input_["summon_blueprints"];
  // The id of a summoned unit may stand nowhere in the input, but enter() noted its blueprint's id
  // as definition_id, which leads back here.
  const Value own = blueprints[unit(id).text("definition_id")];
  if (own.is_object()) return own;
  for (const auto& [name, blueprint] : blueprints.members()) {
    // A blueprint without an instance_id reads as "", which an empty id would otherwise match.
    if (!id.empty() && blueprint.text("instance_id") == id) return blueprint;
  }
  return reinforcement(id);
}

Value BattleScene::formations() const {
  // Built once, with "" in each cell, so that readers find the whole grid even where nobody
  // stands.
  static const Value kEmpty = [] {
    Value empty = Object{};
    for (const char* const team : kTeams) {
      for (const std::string_view row : FighterWords::POSITION_ROWS) {
        for (const std::string_view column : FighterWords::POSITION_COLUMNS) {
          empty.set(team, row, column, "");
        }
      }
    }
    return empty;
  }();
  // Somebody may stand where another one has fallen; the last who came is shown.
  Value formations = kEmpty;
  for (const auto& [id, unit] : units_.members()) {
    const string& team = unit.text("team");
    const string& cell = unit.text("position");
    const size_t gap = cell.find('_');
    // A cell is row, underscore, column: "front_left" would have its gap at 5 and give "front" and
    // "left". Units without such a cell or with an unknown team are left out.
    if (gap == string::npos || !formations.has(team)) continue;
    formations.set(team, cell.substr(0, gap), cell.substr(gap + 1), unit["instance_id"]);
  }
  return formations;
}

Value BattleScene::reinforcement(const string& id) const {
  for (const Value& rule : input_["phase_rules"]) {
    for (const Value& unit : rule["reinforcements"]) {
      if (unit.text("instance_id") == id) return unit;
    }
  }
  return {};
}

Value BattleScene::at_the_end(const string& id) const {
  for (const char* const team : kTeams) {
    for (const Value& unit : final_state_["teams"][team]) {
      if (unit.text("instance_id") == id) return unit;
    }
  }
  return {};
}

// Bars fill as time goes by, but no event tells how far.
void BattleScene::let_time_pass() {
  // For the living the flag turns true again with the next action_opportunity_started or
  // action_bar_gained, where UnitChanges sets the bar anew.
  for (const auto& [id, unit] : units_.members()) {
    if (unit.flag("alive")) units_.set(id, "action_bar_exact", false);
  }
}

void BattleScene::begin_skill(const Value& event) {
  active_unit_id_ = event.text("unit_id");
  current_skill_id_ = event.text("skill_id");
  current_target_ids_ = event["target_ids"].as_array();
}

void BattleScene::end_action() {
  active_unit_id_ = "";
  current_skill_id_ = "";
  current_target_ids_ = Value::array();
}

void BattleScene::enter(const Value& event) {
  const string& id = event.text("unit_id");
  if (id.empty() || units_.has(id)) return;
  Value unit = input_["summon_blueprints"][event.text("blueprint_id")];
  if (!unit.is_object()) unit = reinforcement(id);
  // When the input knows neither a blueprint nor a reinforcement, a bare living unit stands in, so
  // that later events find a view.
  if (!unit.is_object()) unit = Object{{"initial", Object{{"alive", true}}}};

  string side = unit.text("team");
  // A unit that names no team joins its summoner's, or the enemy if that is unknown too.
  if (side.empty()) side = units_[event.text("summoner_unit_id")].text_or("team", "enemy");
  Value view = UnitView::of_snapshot(unit, side, true);
  view.set("team", side);
  view.set("instance_id", id);
  if (event.has("blueprint_id")) view.set("definition_id", event["blueprint_id"]);
  for (const char* const field : {"summoner_unit_id", "action_bar_bp"}) {
    if (event.has(field)) view.set(field, event[field]);
  }
  if (event.has("position")) view.set("position", UnitView::cell_of(event["position"]));
  // No event tells what a summoner adds to the health of those whom he calls.
  const Value health = at_the_end(id)["stats"]["max_hp"];
  // Such a unit enters at full health by its final maximum: 120 there shows as 120 of 120.
  // Reinforcements and units missing from the final state keep what their snapshot gave.
  if (!event.flag("reinforcement") && health.is_int()) {
    view.set_all({{"hp", health}, {"max_hp", health}});
  }
  units_.set(id, view);
}
