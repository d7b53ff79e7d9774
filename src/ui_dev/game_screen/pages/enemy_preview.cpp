#include <algorithm>
#include <map>

#include "core/is.h"
#include "engine/control/grid.h"
#include "services/content/content_db.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

constexpr char kTitle[] = "text_code_ui_enemy_preview_0a79ff4f3741";
constexpr char kElite[] = "text_code_ui_enemy_preview_0425e9c31a48";
constexpr char kLeader[] = "[Boss]";
constexpr char kAbout[] = "text_code_ui_enemy_preview_618be75fcb47";
constexpr char kOrdinary[] = "text_code_ui_enemy_preview_4e949d779366";

// What a fighter is known for. The last one is for whatever has no name yet.
constexpr std::pair<const char*, const char*> kTraits[] = {
    {"bleed_immunity", "text_code_ui_enemy_preview_51541b1aeff3"},
    {"boss_status_resistance", "text_code_ui_enemy_preview_a8d86d6d019e"},
    {"first_direct_flat_reduction", "text_code_ui_enemy_preview_c67633e46a04"},
    {"group_damage", "text_code_ui_enemy_preview_be515c40070e"},
    {"low_health_damage", "text_code_ui_enemy_preview_c19100360fbf"},
    {"low_health_damage_speed", "text_code_ui_enemy_preview_3352a69a0684"},
    {"low_health_defense", "text_code_ui_enemy_preview_6510cc794d01"},
    {"pack_speed", "text_code_ui_enemy_preview_01a3c2299796"},
    {"threshold_defense_stance", "text_code_ui_enemy_preview_a9a8b153c52b"},
    {"", "text_code_ui_enemy_preview_d9d2d4561284"},
};

// What his blows can do besides.
constexpr std::pair<const char*, const char*> kAilments[] = {
    {"stun", "text_code_ui_enemy_preview_stuns"},
    {"bleed", "text_code_ui_enemy_preview_wounds"},
    {"weakness", "text_code_ui_enemy_preview_weakens"},
};

std::string trait_of(const std::string& type) {
  const auto* const end = std::end(kTraits) - 1;
  const auto* const found = std::find_if(std::begin(kTraits), end,
                                         [&](const auto& trait) { return type == trait.first; });
  return PlayerText::text(found->second);
}

// The members that are the first of their kind.
Value kinds_of(const Value& members) {
  Value kinds = Value::array();
  for (const Value& member : members) {
    const bool is_known = std::ranges::any_of(
        kinds, [&](const Value& kind) { return kind["unit_id"] == member["unit_id"]; });
    if (!is_known) kinds.push(member);
  }
  return kinds;
}

void add_pictures(const GameView& game, Column& column, const Value& members) {
  constexpr int kMostColumns = 3;
  Value shown = Value::array();
  for (const Value& member : kinds_of(members)) {
    if (Phase8Art::battle_unit(member.text("unit_id"))) shown.push(member["unit_id"]);
  }
  if (shown.empty()) return;
  auto& grid = column.add<Grid>(std::min<int>(kMostColumns, shown.size()), Vec2{12, 12});
  for (const Value& id : shown) {
    auto& figure = grid.add<Column>().grow_width();
    figure.add(Phase8Art::unit_view(id.as_text(), {0, 200}));
    figure.add(UiDesign::text(game.name_of("units", id.as_text()), 28))
        .set_text_align(Align::kCenter, Align::kStart);
  }
}

// What stands on a card of the field: who it is, and whether he is more than the others.
std::string card_text(const GameView& game, const std::string& unit_id, bool is_elite) {
  const Value unit = game.content.get_definition("units", unit_id);
  const std::string name = game.name_of("units", unit_id);
  if (unit.flag("boss_tag") || unit["tags"].contains("boss")) return name + "\n" + kLeader;
  if (is_elite || unit["tags"].contains("elite")) return name + "\n" + PlayerText::text(kElite);
  return name;
}

void add_field(const GameView& game, Column& column, const Value& members, bool is_elite) {
  std::map<std::string, std::string> cells;
  for (const Value& member : members) {
    const Value place = member["position"];
    cells[place.text("row") + "/" + place.text("column")] = member.text("unit_id");
  }
  auto& grid = column.add<Panel>(UiDesign::box(UiDesign::BG, UiDesign::LINE, 1, 12))
                   .add<Grid>(3, Vec2{6, 6});
  for (const char* const row : {"back/", "middle/", "front/"}) {
    for (const char* const place : {"left", "center", "right"}) {
      const auto cell = cells.find(std::string(row) + place);
      auto& card = grid.add<Panel>(UiDesign::box(UiDesign::CARD, UiDesign::LINE, 2, 8));
      card.set_min_size({280, 104}).grow_width();
      card.add(UiDesign::text(cell == cells.end() ? " " : card_text(game, cell->second, is_elite)))
          .set_font_size(32)
          .set_text_align(Align::kCenter, Align::kCenter);
    }
  }
}

// What a skill does, without the full stop: the last sentence of its description tells it.
std::string use_of(const GameView& game, const Value& skill_id) {
  const Value skill = game.content.get_definition("skills", skill_id.to_text());
  std::string use = PlayerText::resolve(game.content.get_text(skill.text("description_text_id")));
  for (const std::string_view stop : {".", "。"}) {
    if (use.ends_with(stop)) use.resize(use.size() - stop.size());
  }
  for (const std::string_view end : {". ", "! ", "? ", "\" ", "。", "！", "？", "”"}) {
    const size_t found = use.rfind(end);
    if (found != std::string::npos) use.erase(0, found + end.size());
  }
  return use.empty() ? PlayerText::text(kOrdinary) : use;
}

// Whether one of these skills, from the one at that place on, can bring an ailment.
bool brings(const GameView& game, const Value& skills, size_t first, const char* ailment) {
  for (size_t i = first; i < skills.size(); ++i) {
    const Value skill = game.content.get_definition("skills", skills[i].as_text());
    for (const Value& effect : skill["status_effects"]) {
      if (effect["status"] == ailment) return true;
    }
  }
  return false;
}

void add_about(const GameView& game, Column& column, const std::string& unit_id) {
  const Value unit = game.content.get_definition("units", unit_id);
  Value skills = Value::array();
  for (const Value& id : unit["skill_priority"]) skills.push(game.name_of("skills", id.as_text()));
  if (skills.empty()) skills.push(game.name_of("skills", "normal_attack"));
  Value traits = Value::array();
  for (const Value& passive : unit["passives"]) traits.push(trait_of(passive.text("type")));
  // Whoever has nothing else about him is told by what his first skill does, ailments and all.
  const size_t told = traits.empty() ? 1 : 0;
  if (traits.empty()) traits.push(use_of(game, unit["skill_priority"][0]));
  for (const auto& [ailment, text] : kAilments) {
    if (brings(game, unit["skill_priority"], told, ailment)) traits.push(PlayerText::text(text));
  }
  column.add(UiDesign::text(
      TextFormat::fill(PlayerText::text(kAbout),
                       {game.name_of("units", unit_id), TextFormat::joined(skills, "、"),
                        TextFormat::joined(traits, "；")}),
      UiDesign::META, UiDesign::MUTED));
}

}  // namespace

// Shows whom the prince will meet in a battle, where they stand and what they can do.
void add_enemy_preview(const GameView& game, Column& column, const std::string& encounter_id,
                       const std::string& battle_kind) {
  const Value members = game.content.get_definition("encounters", encounter_id)["members"];
  add_pictures(game, column, members);
  column.add(UiDesign::text(kTitle, 34, UiDesign::GOLD));
  add_field(game, column, members, battle_kind == "elite");
  for (const Value& kind : kinds_of(members)) add_about(game, column, kind.text("unit_id"));
}
