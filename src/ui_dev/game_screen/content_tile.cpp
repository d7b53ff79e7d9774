#include "ui_dev/game_screen/content_tile.h"

#include <algorithm>

#include "engine/control/box.h"
#include "services/content/content_db.h"
#include "services/text/player_text.h"
#include "ui_dev/art/feature_icon_art.h"
#include "ui_dev/content_detail_panel.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/offer_words.h"
#include "ui_dev/inventory/equipment_detail_panel.h"

namespace {

constexpr char kHint[] = "text_code_ui_content_tile_2e004d62ce55";

constexpr Vec2 kIcon{88, 100};
constexpr float kGap = 6;

// Adds a tile with a picture, and gives the column beside that, which begins with the title.
Column& add_tile(GameView& game, Control& grid, const std::string& id, const std::string& title,
                 std::function<void()> call, bool enabled) {
  auto& tile = game.add_action(grid, "", std::move(call), enabled);
  tile.set_min_height(180).set_tooltip(PlayerText::resolve(kHint));
  auto& parts = tile.add<Column>(kGap);
  parts.set_content_align(Align::kCenter);
  auto& row = parts.add<Row>(16);
  row.add(FeatureIconArt::view(id, kIcon)).set_align(Align::kStart, Align::kCenter);
  auto& words = row.add<Column>(kGap).grow_width();
  words.set_content_align(Align::kCenter);
  words.add(UiDesign::text(title, UiDesign::META));
  return words;
}

// Tells what a thing does: beside its picture, or below it where a long text is less high.
void add_about(Column& words, const std::string& about) {
  constexpr float kWidth = 420;
  constexpr float kBeside = kWidth - kIcon.x - 16;
  const float above = std::max(kIcon.y, words.needed_height(kBeside)) + kGap;
  auto& text = words.add(UiDesign::text(about, UiDesign::META, UiDesign::MUTED));
  if (above + text.needed_height(kWidth) >= words.needed_height(kBeside)) return;
  auto below = text.take_out();
  words.parent()->parent()->add(std::move(below));
}

}  // namespace

Grid& ContentTile::add_grid(Control& parent) {
  return parent.add<Grid>(2, Vec2{18, 18}).grow_width();
}

Grid& ContentTile::add_choices(Control& parent) {
  return add_grid(parent).set_centers_rest(true);
}

std::string ContentTile::title(const GameView& game) const {
  const std::string name = PlayerText::resolve(game.name_of(category, id));
  const std::string tier =
      TextFormat::uppercase(game.content.get_definition(category, id).text("acquisition_tier"));
  const bool is_ranked = category == "artifacts" && tier.size() == 1 &&
                         std::string("CBAS").find(tier) != std::string::npos;
  return is_ranked ? "[" + tier + "] " + name : name;
}

Button& ContentTile::add_named(GameView& game, Control& grid, const std::string& id,
                               const std::string& title, std::function<void()> call,
                               const std::string& about) {
  auto& words = add_tile(game, grid, id, title, std::move(call), true);
  if (!about.empty()) add_about(words, about);
  return static_cast<Button&>(*grid.children().back());
}

Button& ContentTile::add_to(GameView& game, Control& grid, bool enabled) const {
  auto& words = add_tile(
      game, grid, id, heading.empty() ? title(game) : heading,
      [&game, self = *this] { self.show(game); }, enabled);
  if (!price.empty()) words.add(UiDesign::text(price, UiDesign::META, UiDesign::GOLD));
  if (is_offered()) add_about(words, effects(game));
  return static_cast<Button&>(*grid.children().back());
}

std::string ContentTile::effects(const GameView& game) const {
  if (is_offered() && !is_his) {
    return OfferWords::about(game, category, id, std::max<int64_t>(1, level), instance);
  }
  const int64_t known = game.chapter()["prince"]["upgrade_levels"].integer(id, 1);
  const std::string told = game.description_of(category, id, level > 0 ? level : known, instance);
  return is_his ? told + OfferWords::help_of(game, category, id) : told;
}

void ContentTile::show(GameView& game) const {
  if (category == "equipment") {
    EquipmentDetail detail = EquipmentDetail::of(game.content, id, instance);
    detail.state = PlayerText::resolve(state);
    EquipmentDetailPanel::open(game.dialogs, detail, action_text, action);
    return;
  }
  Value parts = Value::array();
  if (!state.empty()) parts.push(PlayerText::resolve(state));
  parts.push(game.story_of(category, id));
  parts.push(effects(game));
  ContentDetailPanel::open(game.dialogs, game.name_of(category, id),
                           TextFormat::joined(parts, "\n\n"), id, action_text, action);
}
