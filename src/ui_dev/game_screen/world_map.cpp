/*
 * Shows the painting of the current chapter with a button over each place that has a look and is
 * not hidden. show_world() compares what the drawing depends on with the record of the last call
 * and rebuilds everything when they differ. Fitted scales the painting and the signs by one
 * factor, which keeps them aligned. A pressed sign leads to choose(), which opens the panel of the
 * current place or stores a move in the game's state and turns to the page for it.
 */
#include "ui_dev/game_screen/world_map.h"

#include <algorithm>

#include "engine/control/box.h"
#include "services/documents/chapter_context.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "services/world/map_service.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/place_look.h"

namespace {

constexpr char kHere[] = "text_code_ui_world_map_b826d566acc5";
constexpr char kTooLate[] = "text_code_ui_world_map_f83028955529";
constexpr char kNoRoad[] = "text_code_ui_world_map_d6684e8ddee1";
constexpr char kNotNow[] = "text_code_ui_world_map_ab868a2eb5bf";

// A chapter's painting, and the place on the page that it is fitted into.
struct Painting {
  const char* name;
  Vec2 source;
  Vec2 canvas;
};
// The order is that of the chapters, since show_world() takes the entry at chapter - 1. A further
// chapter needs an entry here as well as a picture file.
constexpr Painting kPaintings[] = {{"FormalWorldMap", {1246, 1263}, {984, 1000}},
                                   {"FormalChapter2WorldMap", {1122, 1402}, {984, 1050}},
                                   {"Chapter3IllustratedMap", {1122, 1402}, {984, 1050}}};

// Where the painting lies on its canvas, and how much smaller it is there.
struct Fitted {
  // The smaller ratio is taken, so the whole painting fits, and what is left over is split evenly.
  // For the first one, 984 / 1246 is about 0.790 and 1000 / 1263 about 0.792: the width decides,
  // the height becomes about 997.4, and the picture starts about 1.3 below the top.
  explicit Fitted(const Painting& painting)
      : factor(
            std::min(painting.canvas.x / painting.source.x, painting.canvas.y / painting.source.y)),
        rect{(painting.canvas - painting.source * factor) / 2, painting.source * factor} {}

  // A sign has a least size so that its text has room. One of 200 by 90 at a factor of 0.75 would
  // be 150 by 67.5 and is raised to 180 by 82, or to 280 by 124 in English. It grows around its
  // center and so stays over the painted spot.
  Rect place_of(const PlaceLook& look) const {
    const bool english = DisplayLocale::is_english();
    const Vec2 least = english ? Vec2{280, 124} : Vec2{180, 82};
    const Vec2 wanted = look.sign.size * factor;
    const Vec2 size{std::max(wanted.x, least.x), std::max(wanted.y, least.y)};
    const Vec2 shift = english ? look.english_shift : Vec2{};
    return {rect.position + look.sign.center() * factor - size / 2 + shift, size};
  }

  // Has to be declared before rect: members are initialized in this order, and rect is computed
  // from the factor.
  float factor;
  Rect rect;
};

// Shows what there is where the prince stands, or what going elsewhere would take.
void choose(GameView& game, const Value& node) {
  // Both are reset before the choice is looked at, so they are gone even if the move is refused
  // below.
  game.state.npc = Object{};
  game.state.service_id.clear();
  if (node.flag("current")) {
    game.state.page.clear();
    game.send({"Chapter1Service.open_location_panel"});
    return;
  }
  // The node is as old as the last drawing, so the move is worked out again from the chapter as it
  // is now. If it is no longer possible, the page stays as it is.
  const Value move = MapService::preview_move(game.content, game.chapter(), node.text("map_id"));
  if (!move.flag("enabled")) return;
  game.state.move = move;
  game.turn_to("move");
}

// What the way there costs, or why nobody goes.
std::string state_of(const Value& node) {
  // Being there comes before all else: the current place shows kHere even if it is also enabled. A
  // reason other than the two named below, or none, ends as kNotNow.
  if (node.flag("enabled") && !node.flag("current")) return PlaceWords::costs(node);
  const std::string reason = node.text("disabled_reason");
  return node.flag("current")            ? kHere
         : reason == "not_adjacent"      ? kNoRoad
         : reason == "insufficient_time" ? kTooLate
                                         : kNotNow;
}

void add_sign(GameView& game, Control& map, const Value& node, const Rect& place) {
  const bool english = DisplayLocale::is_english();
  const bool is_here = node.flag("current");
  const bool is_open = node.flag("enabled");
  const std::string name = game.name_of("maps", node.text("map_id"));
  // The current place can be pressed even if its node is not enabled, since that opens its panel.
  // The node is captured by value because the list it comes from ends with show_world(); the game
  // is captured by reference and has to outlive the sign.
  auto& sign = game.add_action(
      map, "", [&game, node] { choose(game, node); }, is_open || is_here);
  Phase8Art::decorate_button(sign, is_here)
      .set_name(node.text("map_id"))
      .set_min_size(place.size)
      .set_position(place.position)
      .set_size(place.size)
      .set_tooltip(PlayerText::resolve(name));
  // Only the padding is to change, so the style is read back after the decoration, altered and set
  // again. Done before decorate_button(), the change could be overwritten.
  Style ground = sign.style(Part::kNormal);
  ground.padding = Sides::all(10);
  sign.set_style(Part::kNormal, ground);
  auto& column = sign.add<Column>();
  column.set_content_align(Align::kCenter);
  const auto add_line = [&](const std::string& text, int size, const Color& tint) {
    column.add(UiDesign::text(text, size, tint, english))
        .set_line_limit(english ? 2 : 1)
        .set_text_align(Align::kCenter, Align::kCenter);
  };
  add_line(name, english ? 22 : 24, is_open || is_here ? UiDesign::INK : UiDesign::MUTED);
  add_line(state_of(node), 18, is_here ? UiDesign::INK : UiDesign::MUTED);
}

}  // namespace

void WorldMap::show_world(GameView& game) {
  const int64_t chapter = ChapterContext::chapter_for_state(game.chapter());
  const Value nodes = MapService::graph_model(game.content, game.chapter())["nodes"];
  // Whatever alters a sign has to be in this record, or the map would go on showing the old one.
  // The nodes bring the costs and reasons, and the language decides the size of the signs.
  const Value shown = Value::array(
      {chapter, nodes, game.busy, DisplayLocale::is_english(), game.content.get_content_hash()});
  if (shown == shown_) return;
  shown_ = shown;
  clear();
  const Painting& painting = kPaintings[chapter - 1];
  const Fitted fitted(painting);
  set_name(painting.name).set_min_size(painting.canvas).set_align(Align::kCenter, Align::kStart);
  const std::string file = "world-ch" + std::to_string(chapter) + "-sep21.png";
  // Stretching does not distort the picture, as the rectangle keeps the proportions given in
  // kPaintings.
  add(Phase8Art::picture(file, fitted.rect.size, Fit::kStretch))
      .set_position(fitted.rect.position)
      .set_size(fitted.rect.size);
  for (const Value& node : nodes) {
    const PlaceLook* const look = PlaceLook::find(node.text("map_id"));
    // A place without a look gets no sign, so a new one cannot be reached from this map until
    // PlaceLook knows it.
    if (look && !look->is_hidden()) add_sign(game, *this, node, fitted.place_of(*look));
  }
}
