#include "services/diagnostics/battle_coverage.h"

#include <algorithm>
#include <initializer_list>
#include <set>
#include <string_view>
#include <utility>

#include "core/text_format.h"
#include "services/content/fighter_words.h"

namespace {

constexpr auto& kRows = FighterWords::POSITION_ROWS;
constexpr auto& kColumns = FighterWords::POSITION_COLUMNS;

// Whether every unit of a team has a cell of the grid for itself.
bool stands_in_cells(const Value& units) {
  std::set<std::pair<std::string, std::string>> cells;
  for (const Value& unit : units) {
    const Value place = unit["position"];
    const std::string& row = place.text("row");
    const std::string& column = place.text("column");
    if (!kRows.contains(row) || !kColumns.contains(column)) return false;
    if (!cells.emplace(row, column).second) return false;
  }
  return !cells.empty();
}

bool has_type(const Value& events, std::initializer_list<std::string_view> types) {
  return std::ranges::any_of(events, [&](const Value& event) {
    return std::ranges::count(types, event.text("type")) > 0;
  });
}

// Who stands in a cell. Of several it is the last.
std::string unit_in(const Value& units, std::string_view row, std::string_view column) {
  constexpr std::string_view kPrefix = "unit_ch1_";
  std::string name = "—";
  for (const Value& unit : units) {
    if (unit["position"].text("row") != row || unit["position"].text("column") != column) continue;
    name = unit.text_or("definition_id", unit.text_or("unit_id", "unit"));
    if (name.starts_with(kPrefix)) name.erase(0, kPrefix.size());
  }
  return name;
}

}  // namespace

Value BattleCoverage::of(const Value& teams, const Value& events) {
  const Value player = teams["player"];
  const Value enemy = teams["enemy"];
  const auto any_summon = [&](bool (*fits)(const Value& event)) {
    return std::ranges::any_of(events, [&](const Value& event) {
      return event.text("type") == "unit_summoned" && fits(event);
    });
  };
  const bool reinforced =
      any_summon([](const Value& event) { return event.flag("reinforcement"); });
  return Object{
      {"formation", stands_in_cells(player) && stands_in_cells(enemy)},
      {"formation_summary",
       TextFormat::fill("%d player / %d enemy · unique cells", {player.size(), enemy.size()})},
      {"intent", has_type(events, {"intent_generated", "intent_updated"})},
      {"status", has_type(events, {"status_applied", "bleed_layer_added", "status_damage"})},
      {"summon", any_summon([](const Value& event) {
         return !event.flag("reinforcement") && !event.text("summoner_unit_id").empty();
       })},
      {"boss_phase", has_type(events, {"phase_changed"}) && reinforced}};
}

Value BattleCoverage::formation_lines(const Value& teams) {
  Value lines = Value::array();
  for (const char* team : {"player", "enemy"}) {
    Value header = Value::array({TextFormat::uppercase(team)});
    for (const std::string_view column : kColumns) header.push(TextFormat::uppercase(column));
    lines.push(header);
    for (const std::string_view row : kRows) {
      Value line = Value::array({TextFormat::uppercase(row)});
      for (const std::string_view column : kColumns) line.push(unit_in(teams[team], row, column));
      lines.push(line);
    }
  }
  return lines;
}
