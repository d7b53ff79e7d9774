/*
 * Builds two sides of nine cards each and fills them from a replay snapshot. The constructor fixes
 * which team, row and column each card stands for and keeps that in cells_; show_snapshot then
 * looks up every cell in the snapshot's formations and hands its card a unit or an empty object.
 * card_of searches what the cards show at that moment, so a unit can be found only after a
 * snapshot has placed it.
 */
#include "ui_dev/game_screen/battle_field.h"

#include <map>
#include <string_view>

#include "engine/control/grid.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/game_view.h"

namespace {

constexpr char kEnemies[] = "text_code_ui_battle_field_f07898bd653a";
constexpr char kFriends[] = "text_code_ui_battle_field_bcacb40df81b";

// What lies under the cells: the ground of the dungeon or of the trading country, or a bare floor.
std::string ground_of(const GameView& game) {
  if (game.in_expedition()) return game.expedition().text("dungeon_id");
  const std::string place = BattleField::place_of(game);
  // Any other place gets "", so the "map_ch3_gate" that place_of may return leads to the bare
  // floor.
  return place.starts_with("map_ch2_") ? place : "";
}

}  // namespace

std::string BattleField::place_of(const GameView& game) {
  const Value battle = game.run()["battle_in_progress"]["input_snapshot"];
  return battle["encounter_id"] == "encounter_ch3_gate_final" ? "map_ch3_gate"
                                                              : game.chapter().text("location_id");
}

BattleField::BattleField(const GameView& game, bool is_wide) : game_(game) {
  set_gap(6);
  if (is_wide) {
    auto& sides = add<Row>(24);
    add_side(sides.add<Column>(6).grow_width(), "player", true);
    add_side(sides.add<Column>(6).grow_width(), "enemy", true);
  } else {
    add_side(*this, "enemy", false);
    add_side(*this, "player", false);
  }
}

void BattleField::add_side(Control& side, const char* team, bool is_wide) {
  const bool is_enemy = std::string_view(team) == "enemy";
  side.add(UiDesign::text(is_enemy ? kEnemies : kFriends, 26,
                          is_enemy ? UiDesign::RED : UiDesign::GREEN));
  constexpr const char* kRows[] = {"back", "middle", "front"};
  constexpr const char* kColumns[] = {"left", "center", "right"};
  auto& grid = side.add<Grid>(3, Vec2{8, 6});
  // The grid is three across, so in a wide field i / 3 counts columns of the formation and not
  // rows. With i = 5 the wide player side gets front center and the wide enemy side back center;
  // in a narrow field the enemy gets middle right.
  for (int i = 0; i < 9; ++i) {
    // The side that comes first has its front row last.
    const int row = is_wide ? i % 3 : i / 3;
    const char* const column = kColumns[is_wide ? i / 3 : i % 3];
    // cells_ grows with each card, so the grounds are numbered 0 to 17 across both sides.
    auto ground = Phase8Art::battle_ground(ground_of(game_), static_cast<int>(cells_.size()));
    cells_.push_back({team, kRows[is_enemy == is_wide ? 2 - row : row], column,
                      &grid.add<BattleCard>(std::move(ground))});
  }
}

void BattleField::show_snapshot(const Value& snapshot) {
  const auto cursor = static_cast<size_t>(snapshot.integer("cursor"));
  std::map<std::string, Value> units;
  for (Value unit : snapshot["units"]) {
    const std::string id = unit.text("instance_id");
    // The unit is a copy, so the bar's value at this cursor is added without touching the
    // snapshot.
    unit.set("action_bar_bp", game_.replay.action_bars.at(id, cursor));
    units[id] = unit;
  }
  const std::string acting = snapshot.text("active_unit_id");
  // Cells without a unit are updated too; otherwise a unit that moved or vanished would stay on
  // its old card.
  for (const Cell& cell : cells_) {
    const std::string id = snapshot["formations"][cell.team][cell.row].text(cell.column);
    const auto unit = units.find(id);
    const bool is_taken = unit != units.end();
    cell.card->show_unit(game_, is_taken ? unit->second : Object{}, is_taken && id == acting);
  }
}

BattleCard* BattleField::card_of(const Value& instance_id) const {
  for (const Cell& cell : cells_) {
    // An empty id must match nobody, or it could find a cell where no one stands.
    if (!instance_id.as_text().empty() && cell.card->instance_id() == instance_id.as_text()) {
      return cell.card;
    }
  }
  return nullptr;
}
