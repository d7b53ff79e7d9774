#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/booking.h"
#include "core/value.h"
#include "engine/control/box.h"
#include "engine/control/panel.h"

// Tiles to drag onto one another, by mouse or finger, or to choose and place by two taps or by
// keys. A tile may carry something (its payload) and accept something (its target); what fits is
// decided by their `kind` and, for equipment, `slot`. The board only tells what the player did:
// whoever made it changes things and builds it anew.
//
//   auto& board = page.add<UiDragBoard>();
//   auto& slots = board.add<Row>(20);
//   board.add_tile(slots, "武器", name, {}, Object{{"kind", "equipment"}, {"slot", "weapon"}},
//   192); board.placed.connect([=](const Value& item, const Value& slot) { … });
//
// In a list, a payload with `scrollable` leaves quick swipes to the list; who holds it drags it. A
// tile that carries nothing leaves it all of them.
class UiDragBoard : public Column {
 public:
  UiDragBoard() : Column(20) {}

  Signal<Value, Value> placed;     // payload and target
  Signal<Value, Value> inspected;  // of a tile that was tapped, and is selected now

  // Adds a tile to a container within the board. A fighter's picture follows from the payload, a
  // thing's from the id.
  Panel& add_tile(Control& parent, const std::string& title, const std::string& subtitle,
                  const Value& payload, const Value& target, float height = 176,
                  const std::string& item_art_id = "");
  // Takes all out of a container before it is filled anew.
  void clear_tiles(Control& parent);
  // What the player is just doing comes to nothing.
  void _cancel(bool clear_selection = true);

  // The payload that the next tap places; empty if there is none.
  const Value& selected() const { return selected_; }

  bool input(const InputEvent& event) override;

 protected:
  void left() override;

 private:
  struct Tile {
    Weak<Panel> control;
    Value payload;
    Value target;
    std::string title;
    bool marked = false;
  };
  static constexpr int kMouse = -1;

  // A pointer that came down on a tile.
  struct Press {
    Tile tile;
    int finger;  // or kMouse
    Vec2 origin;
    double held = 0;  // for so many seconds
    bool dragging = false;

    // A list also gets what a finger does on its tiles, and on those that carry nothing.
    bool is_in_list() const {
      return finger != kMouse && (tile.payload.flag("scrollable") || tile.payload.empty());
    }
  };

  const Tile* tile_at(Vec2 point) const;
  bool is_pressed_by(int finger) const { return press_ && press_->finger == finger; }
  bool keeps_from_list(Vec2 point) const;
  bool begin(Vec2 point, int finger);
  bool move(Vec2 point);
  bool finish(Vec2 point);
  void drag(Vec2 point);
  void tap(Value payload, Value target);
  void highlight(const Tile* hovered = nullptr);

  std::vector<Tile> tiles_;
  Value selected_ = Object{};
  std::optional<Press> press_;
  Booking holding_;
  double ignore_mouse_until_ = 0;
  Weak<Panel> preview_;
};
