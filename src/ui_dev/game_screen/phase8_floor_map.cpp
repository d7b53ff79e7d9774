#include "ui_dev/game_screen/phase8_floor_map.h"

#include <algorithm>
#include <set>

#include "core/text_format.h"
#include "engine/control/box.h"
#include "engine/control/margins.h"
#include "services/documents/stamina_rules.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/floor_routes.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_motion.h"

namespace {

// How a room looks to the prince: the first of these that holds.
struct RoomLook {
  bool (*holds)(const Value& node);
  Color wash;
  const char* state;
  Color tint;
};
const RoomLook kLooks[] = {
    {[](const Value& node) { return node.flag("current"); }, Color::hex(0xe9d2b9),
     "text_code_ui_phase8_floor_map_4fbaa8801e98", UiDesign::RED},
    {[](const Value& node) { return node.flag("cleared"); }, Color::hex(0xdce4c6),
     "text_code_ui_phase8_floor_map_1fa76f696932", UiDesign::GREEN},
    {[](const Value& node) { return node.flag("enabled"); }, Color::hex(0xfff4d8),
     "text_code_ui_phase8_floor_map_aa7bad4bc428", UiDesign::MUTED},
    {[](const Value&) { return true; }, Color::hex(0xece5d4),
     "text_code_ui_phase8_floor_map_4195c28b0ef5", UiDesign::MUTED},
};

// The rooms next to those for which something holds.
template <class Holds>
std::set<std::string> neighbours(const Value& edges, Holds holds) {
  std::set<std::string> ids;
  for (const Value& edge : edges) {
    const std::string from = edge.text("from");
    const std::string to = edge.text("to");
    if (holds(from)) ids.insert(to);
    if (holds(to)) ids.insert(from);
  }
  return ids;
}

std::string scene_of(const Value& exploration) {
  const std::string file = Phase8Art::scene_file(StaminaRules::definition_id(exploration));
  return file.empty() ? "world-terrain.png" : file;
}

constexpr float kNameWidth = 196;  // on a card

// Whether a Chinese name would take a second line, for which a card has no room beside its state.
bool is_long(const std::string& name) {
  constexpr int64_t kFits = 6;
  return std::ranges::count_if(name, [](char byte) { return (byte & 0xC0) != 0x80; }) > kFits;
}

}  // namespace

Value Phase8FloorMap::project(const ContentDB& content, const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  const Value rooms = graph["nodes"];
  const std::string here = exploration.text("current_room_instance_id");
  std::set<std::string> visited;
  for (const Value& id : exploration["discovered_node_ids"]) visited.insert(id.as_text());
  visited.insert(here);
  std::erase_if(visited, [&](const std::string& id) { return !rooms.has(id); });

  std::set<std::string> visible =
      neighbours(graph["edges"], [&](const std::string& id) { return visited.contains(id); });
  visible.insert(visited.begin(), visited.end());
  const std::set<std::string> adjacent =
      neighbours(graph["edges"], [&](const std::string& id) { return id == here; });

  Value nodes = Value::array();
  for (const std::string& id : visible) {
    const Value room = rooms[id];
    if (room.is_null()) continue;
    nodes.push(Object{
        {"id", id},
        {"name", PlayerInteractionProjection::visible_room_name(content, room, exploration, id)},
        {"current", id == here},
        {"visited", visited.contains(id)},
        {"cleared", exploration["cleared_node_ids"].contains(id)},
        {"enabled", id == here || adjacent.contains(id)}});
  }
  Value edges = Value::array();
  for (const Value& edge : graph["edges"]) {
    const bool knows_from = visited.contains(edge.text("from"));
    const bool knows_to = visited.contains(edge.text("to"));
    if (!knows_from && !knows_to) continue;
    edges.push(
        Object{{"from", edge["from"]}, {"to", edge["to"]}, {"walked", knows_from && knows_to}});
  }
  return Object{{"nodes", nodes}, {"edges", edges}};
}

void Phase8FloorMap::configure(const ContentDB& content, const Value& exploration, bool busy) {
  const std::string key = TextFormat::fill(
      "%s/%s/%d", {exploration.text("exploration_id"), exploration.text("dungeon_id"),
                   exploration.integer("current_floor")});
  const bool is_new = key != floor_key_ || rooms_.empty();
  const Value graph = exploration["current_floor_graph"];
  projection = project(content, exploration);
  if (is_new) build(exploration);
  if (places_.size() != graph["nodes"].size()) places_ = layout(graph);
  floor_key_ = key;
  shade_->update_stamina(exploration);
  update_rooms(busy, !is_new);
}

// Lays out the ground on which the rooms appear.
void Phase8FloorMap::build(const Value& exploration) {
  marker_way_.stop();
  clear();
  rooms_.clear();
  places_.clear();
  marker_room_.clear();
  set_name("FixedFloorMap").set_min_size(MAP_SIZE).set_clips(true);
  set_align(Align::kCenter, Align::kStart);

  auto& ground = add(Phase8Art::picture(scene_of(exploration), MAP_SIZE, Fit::kCover)).cover();
  add<Panel>(Style::flat({0.95f, 0.91f, 0.80f, 0.12f})).cover();
  routes_ = &add<FloorRoutes>().cover();
  shade_ = &add<StaminaShade>();
  shade_->attach_background(ground);
  marker_ = &add<Panel>(Phase8Art::frame(0, UiDesign::RED, true));
  marker_->set_level(2).set_size(CARD_SIZE);
  add<Panel>(Phase8Art::frame(0, kWhite, true)).cover().set_level(3);
}

void Phase8FloorMap::update_rooms(bool busy, bool animate) {
  std::vector<FloorRoutes::Route> routes;
  for (const Value& edge : projection["edges"]) {
    routes.push_back({places_[edge.text("from")], places_[edge.text("to")], edge.flag("walked")});
  }
  routes_->show(std::move(routes));
  for (const Value& node : projection["nodes"]) {
    const std::string id = node.text("id");
    if (!rooms_.contains(id)) rooms_[id] = add_room(node, animate);
    update_room(rooms_[id], node, busy);
    if (node.flag("current") && id != marker_room_) {
      move_marker(places_[id] - CARD_SIZE / 2, animate && !marker_room_.empty());
      marker_room_ = id;
    }
  }
}

Phase8FloorMap::Room Phase8FloorMap::add_room(const Value& node, bool animate) {
  const bool english = DisplayLocale::is_english();
  const std::string id = node.text("id");
  std::string name = id;
  std::replace(name.begin(), name.end(), '/', '_');
  auto& card = add<Button>();
  Phase8Art::decorate_button(card, node.flag("current"))
      .set_name(name)
      .set_level(1)
      .set_position(places_[id] - CARD_SIZE / 2)
      .set_size(CARD_SIZE)
      .on_press([this, id] { room_selected.emit(id, rooms_[id].current); });
  auto& lines = card.add<Margins>(Sides{2, 0, 2, 0}).cover().add<Column>(3);
  lines.set_content_align(Align::kCenter);
  const auto add_line = [&](int size) -> Label* {
    return &lines.add(UiDesign::text("", size)).set_text_align(Align::kCenter, Align::kCenter);
  };
  Room room{&card, add_line(english ? 24 : 30), add_line(english ? 22 : 24)};
  room.name->set_line_limit(2);
  if (animate) UiMotion::present(card, false);
  return room;
}

void Phase8FloorMap::update_room(Room& room, const Value& node, bool busy) {
  const bool enabled = node.flag("enabled");
  const auto* const look =
      std::ranges::find_if(kLooks, [&](const RoomLook& one) { return one.holds(node); });
  const std::string name = PlayerText::resolve(node.text("name"));
  const std::string state = PlayerText::resolve(look->state);
  room.current = node.flag("current");
  room.card->set_disabled(busy || !enabled)
      .set_cursor(enabled ? Pointer::kHand : Pointer::kArrow)
      .set_tooltip(name + " – " + state);
  room.name->set_text(name);
  const bool english = DisplayLocale::is_english();
  const int size = english ? 24 : is_long(name) ? 25 : 30;
  room.name->set_font_size(UiDesign::fitting_size(name, size, kNameWidth, english ? 2 : 1));
  room.name->set_color(enabled || node.flag("cleared") ? UiDesign::INK : UiDesign::MUTED);
  const int number = static_cast<int>(look - std::begin(kLooks));
  if (number == room.look) return;
  room.look = number;
  const Style paper = Phase8Art::frame(10, look->wash);
  room.card->set_style(Part::kNormal, paper).set_style(Part::kDisabled, paper);
  room.state->set_text(state);
  room.state->set_color(look->tint);
}

void Phase8FloorMap::move_marker(Vec2 place, bool animate) {
  marker_way_.stop();
  if (animate && in_tree() && !UiMotion::reduced_motion) {
    marker_way_ = marker_->animate().to(kPosition, place, 0.2, ease::cubic_out);
  } else {
    marker_->set_position(place);
  }
}
