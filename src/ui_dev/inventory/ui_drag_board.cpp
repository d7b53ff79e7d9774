#include "ui_dev/inventory/ui_drag_board.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "core/loop.h"
#include "engine/control/stage.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_item_art.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr float kDragDistance = 20;
constexpr double kHoldSeconds = 0.24;       // until a finger on a list's tile can drag it
constexpr double kLongestFrame = 1.0 / 30;  // a slow frame doesn't turn a swipe into a hold
constexpr double kNoMouseAfterTouch = 0.8;  // some systems send a touch again as a mouse's click

// A tile that keys can choose, too.
class TilePanel : public Panel {
 public:
  explicit TilePanel(std::function<void()> accept)
      : Panel(UiDesign::box()), accept_(std::move(accept)) {
    set_focusable(true);
    set_style(Part::kFocus, UiDesign::box(kClear, UiDesign::GOLD, 3));
  }

  bool on_key(const InputEvent& event) override {
    if (event.accepts()) accept_();
    return event.accepts();
  }

 protected:
  void draw(Canvas& canvas) override {
    Panel::draw(canvas);
    if (has_focus() && stage()->shows_focus()) style(Part::kFocus).draw(canvas, {{}, size()});
  }

 private:
  std::function<void()> accept_;
};

std::unique_ptr<Column> texts(const std::string& title, const std::string& subtitle,
                              bool is_fighter) {
  auto column = std::make_unique<Column>();
  if (is_fighter) {
    constexpr float kBesidePicture = 159;
    const int size = UiDesign::fitting_size(PlayerText::resolve(title), 32, kBesidePicture, 2);
    column->add(UiDesign::text(title, size)).set_line_limit(2);
  } else {
    column->add(UiDesign::text(title, 36));
  }
  column->add(UiDesign::text(subtitle, 30, UiDesign::MUTED));
  column->grow_width();
  column->set_content_align(Align::kCenter);
  return column;
}

// What stands beside a tile's texts, if there is a picture.
std::unique_ptr<Control> picture_of(const Value& payload, bool is_fighter,
                                    const std::string& item_art_id) {
  const std::string& id = payload.text("id");
  if (is_fighter && Phase8Art::battle_unit(id)) return Phase8Art::unit_view(id, {84, 112});
  if (Phase8ItemArt::has_item(item_art_id)) return Phase8ItemArt::view(item_art_id, {108, 144});
  return nullptr;
}

bool is_compatible(const Value& payload, const Value& target) {
  if (payload.empty() || target.empty()) return false;
  const std::string kind = payload["kind"].to_text();
  if (kind != target["kind"].to_text()) return false;
  return kind != "equipment" || payload["slot"] == target["slot"];
}

}  // namespace

Panel& UiDragBoard::add_tile(Control& parent, const std::string& title, const std::string& subtitle,
                             const Value& payload, const Value& target, float height,
                             const std::string& item_art_id) {
  auto& tile = parent.add<TilePanel>(
      [this, payload, target] { tap(payload.as_object(), target.as_object()); });
  tile.set_min_height(height).grow_width().set_hits(
      payload.flag("scrollable") || payload.empty() ? Hits::kPass : Hits::kStop);
  const bool is_fighter = payload.text("kind") == "formation";
  if (auto picture = picture_of(payload, is_fighter, item_art_id)) {
    auto& row = tile.add<Row>(is_fighter ? 8 : 12);
    row.add(std::move(picture));
    row.add(texts(title, subtitle, is_fighter));
  } else {
    tile.add(texts(title, subtitle, is_fighter));
  }
  tiles_.push_back({&tile, payload.as_object(), target.as_object(), title});
  return tile;
}

void UiDragBoard::clear_tiles(Control& parent) {
  _cancel();
  std::erase_if(
      tiles_, [&](const Tile& tile) { return !tile.control || tile.control->parent() == &parent; });
  parent.clear();
}

void UiDragBoard::_cancel(bool clear_selection) {
  if (preview_) preview_->free();
  preview_ = nullptr;
  press_.reset();
  holding_ = {};
  if (clear_selection) selected_ = Object{};
  highlight();
}

void UiDragBoard::left() {
  if (preview_) preview_->free();
  Column::left();
}

// Reads the pointer before the controls do.
bool UiDragBoard::input(const InputEvent& event) {
  using Kind = InputEvent::Kind;
  if (!visible_in_tree()) return false;
  if (event.from_touch) return event.kind == Kind::kMouseMove && keeps_from_list(event.position);
  switch (event.kind) {
    case Kind::kTouch:
      ignore_mouse_until_ = loop().time() + kNoMouseAfterTouch;
      if (event.pressed) return !press_ && begin(event.position, event.finger);
      if (!is_pressed_by(event.finger)) return false;
      if (!event.cancelled) return finish(event.position);
      _cancel();
      return true;
    case Kind::kTouchMove:
      return is_pressed_by(event.finger) && move(event.position);
    case Kind::kMouseButton:
      if (event.button != MouseButton::kLeft || loop().time() < ignore_mouse_until_) return false;
      if (event.pressed) return begin(event.position, kMouse);
      return is_pressed_by(kMouse) && finish(event.position);
    case Kind::kMouseMove:
      return is_pressed_by(kMouse) && move(event.position);
    default:
      if (!event.cancels() || (!press_ && selected_.empty())) return false;
      _cancel();
      return true;
  }
}

// Whether the list around a tile may not follow a finger, since that drags the tile.
bool UiDragBoard::keeps_from_list(Vec2 point) const {
  if (!press_ || !press_->is_in_list() || press_->tile.payload.empty()) return false;
  return press_->dragging ||
         (press_->held >= kHoldSeconds && (point - press_->origin).length() > kDragDistance);
}

const UiDragBoard::Tile* UiDragBoard::tile_at(Vec2 point) const {
  for (const Tile& tile : tiles_) {
    if (tile.control && tile.control->visible_in_tree() &&
        tile.control->seen_rect().contains(point)) {
      return &tile;
    }
  }
  return nullptr;
}

// A list still gets the touch, since that may be meant for it.
bool UiDragBoard::begin(Vec2 point, int finger) {
  const Tile* const tile = tile_at(point);
  if (!tile) return false;
  press_ = Press{*tile, finger, point};
  holding_ = loop().each_frame(
      [this](double seconds) { press_->held += std::min(seconds, kLongestFrame); });
  return !press_->is_in_list();
}

bool UiDragBoard::move(Vec2 point) {
  const bool is_far = (point - press_->origin).length() > kDragDistance;
  const bool can_drag = !press_->tile.payload.empty();
  if (press_->is_in_list() && (!can_drag || (!press_->dragging && press_->held < kHoldSeconds))) {
    if (is_far) _cancel(false);  // the list scrolls
    return false;
  }
  if (is_far && can_drag) press_->dragging = true;
  if (press_->dragging) drag(point);
  return true;
}

// Shows what is dragged, over everything else, and where it could go.
void UiDragBoard::drag(Vec2 point) {
  if (!preview_) {
    preview_ = &stage()->add<Panel>(UiDesign::box(UiDesign::CARD, UiDesign::GOLD, 3, 20));
    preview_->set_size({470, 110}).set_level(100, true);
    preview_->add(UiDesign::text(press_->tile.title, 38));
  }
  preview_->set_position(point - Vec2{160, 130});
  highlight(tile_at(point));
}

bool UiDragBoard::finish(Vec2 point) {
  const Tile* const found = tile_at(point);
  const std::optional<Tile> tile = found ? std::optional(*found) : std::nullopt;
  const Press press = *press_;
  _cancel(false);
  if (press.dragging) {
    selected_ = Object{};
    if (tile && is_compatible(press.tile.payload, tile->target)) {
      placed.emit(press.tile.payload, tile->target);
    }
  } else if (tile) {
    tap(tile->payload, tile->target);
  }
  highlight();
  return true;
}

// Places what is selected, or selects what the tile carries.
void UiDragBoard::tap(Value payload, Value target) {
  if (!hears(Hearing::kInput) || !visible_in_tree()) return;
  if (is_compatible(selected_, target)) {
    placed.emit(std::exchange(selected_, Object{}), target);
  } else {
    selected_ = payload.as_object();
    inspected.emit(payload, target);
  }
  highlight();
}

// Marks the selected tile, and the one on which the dragged one could be dropped.
void UiDragBoard::highlight(const Tile* hovered) {
  for (Tile& tile : tiles_) {
    const bool is_selected = !selected_.empty() && selected_ == tile.payload;
    const bool takes = &tile == hovered && is_compatible(press_->tile.payload, tile.target);
    const bool marked = is_selected || takes;
    if (!tile.control || std::exchange(tile.marked, marked) == marked) continue;
    tile.control->set_style(
        Part::kNormal,
        marked ? UiDesign::box(UiDesign::SELECTED, UiDesign::GOLD, 3) : UiDesign::box());
  }
}
