/*
 * Drives a drag board with mouse, keys and fingers and compares what its two signals report. The
 * signals "placed" and "inspected" each append a line to one string, which told() hands over and
 * empties, so a check sees what has happened since the last one. Tests advance time by hand where
 * a layout, a hold or a rolling list needs it.
 */
#include <algorithm>

#include "engine/control/scroll_area.h"
#include "engine/control/tooltip.h"
#include "ui_dev/inventory/ui_drag_board.h"
#include "ui_dev/paper_fixture.h"
#include "ui_dev/ui_confirm_panel.h"

namespace {

const Value kSword = Object{{"kind", "equipment"}, {"slot", "weapon"}, {"id", "sword"}};
const Value kHand = Object{{"kind", "equipment"}, {"slot", "weapon"}};
const Value kFinger = Object{{"kind", "equipment"}, {"slot", "ring"}};

// Two slots above a list of twenty swords, of which the first is another one.
class DragBoardTest : public PaperFixture {
 protected:
  // The fourth argument of add_tile is what a tile carries and the fifth what it takes. The two
  // slots therefore carry nothing, and the swords take nothing.
  DragBoardTest() {
    board_.cover();
    board_.placed.connect(
        [this](const Value& payload, const Value& target) { tell("placed", payload, target); });
    board_.inspected.connect(
        [this](const Value& payload, const Value& target) { tell("inspected", payload, target); });
    hand_ = &board_.add_tile(slots_, "武器", "", {}, kHand);
    finger_ = &board_.add_tile(slots_, "戒指", "", {}, kFinger);
    Value listed = kSword;
    listed.set("scrollable", true);
    for (int i = 0; i < 20; ++i) {
      listed.set("id", "sword" + std::to_string(i));
      swords_.push_back(&board_.add_tile(pack_, "剑", "普通", listed, {}));
    }
    // place() aims by the tiles' rects, so the layout has to run before a test can press one.
    frames(1);
  }

  // Writes a line such as "placed sword0>weapon". A side without an id or slot stays blank:
  // "inspected >ring" is a look at the ring slot with nothing in hand.
  void tell(const char* what, const Value& payload, const Value& target) {
    told_ += std::string(what) + " " + payload.text("id") + ">" + target.text("slot") + "\n";
  }
  std::string told() { return std::exchange(told_, {}); }
  static Vec2 place(const Control* tile) { return tile->stage_rect().center(); }
  void click(Vec2 place) {
    player_.mouse_down(place);
    player_.mouse_up(place);
  }
  // Whether something floats under the pointer, beside the screen and the stage's tooltip.
  bool drags() {
    // The screen itself counts as one child, hence more than 1 and not more than 0.
    return std::ranges::count_if(stage_.children(), [](const auto& child) {
             return !dynamic_cast<const Tooltip*>(child.get());
           }) > 1;
  }

  // The order of these members matters: each is added to one above it, and they are initialised
  // from top to bottom before the constructor's body fills them with tiles.
  UiDragBoard& board_ = screen_.add<UiDragBoard>();
  Row& slots_ = board_.add<Row>(20);
  ScrollArea& list_ = board_.add<ScrollArea>().grow_height();
  Column& pack_ = list_.add<Column>(20);
  Panel* hand_;
  Panel* finger_;
  std::vector<Panel*> swords_;
  std::string told_;
};

TEST_F(DragBoardTest, TwoTapsOrKeysPlaceWhatFits) {
  // The first tap selects the sword and reports a look at it; the second, on a slot that fits,
  // places it and clears the selection.
  click(place(swords_[0]));
  EXPECT_EQ(told(), "inspected sword0>\n");
  click(place(hand_));
  EXPECT_EQ(told(), "placed sword0>weapon\n");
  EXPECT_TRUE(board_.selected().empty());
  click(place(swords_[1]));
  click(place(finger_));  // doesn't fit, so it is looked at
  EXPECT_EQ(told(), "inspected sword1>\ninspected >ring\n");
  EXPECT_TRUE(board_.selected().empty());

  swords_[2]->take_focus();
  player_.press_key(Key::kEnter);
  hand_->take_focus();
  player_.press_key(Key::kSpace);
  EXPECT_EQ(told(), "inspected sword2>\nplaced sword2>weapon\n");
  click(place(swords_[0]));
  player_.press_key(Key::kEscape);
  EXPECT_TRUE(board_.selected().empty());
}

TEST_F(DragBoardTest, TheMouseDragsOntoWhatFits) {
  const Vec2 from = place(swords_[0]);
  const struct {
    Vec2 to;
    const char* told;
  } kCases[] = {{place(hand_), "placed sword0>weapon\n"},
                {place(finger_), ""},
                {place(swords_[1]), ""},
                {{5, 1915}, ""}};
  for (const auto& [to, told_then] : kCases) {
    player_.mouse_down(from);
    // Fifteen units are still taken for an unsteady click, so nothing is lifted yet. The jump to
    // the target goes far enough to begin the drag.
    player_.move_mouse(from + Vec2{15, 0});
    EXPECT_FALSE(drags());
    player_.move_mouse(to);
    EXPECT_TRUE(drags());
    player_.mouse_up(to);
    frames(1);
    EXPECT_FALSE(drags());
    // A drop where nothing fits stays silent: it counts neither as placing nor as looking.
    EXPECT_EQ(told(), told_then);
  }
  player_.mouse_down(place(hand_));  // carries nothing
  player_.move_mouse(from);
  EXPECT_FALSE(drags());
  player_.mouse_up(from);
  // Without a drag, the tile under the release is the one looked at, not the slot where the press
  // began.
  EXPECT_EQ(told(), "inspected sword0>\n");
}

TEST_F(DragBoardTest, AQuickFingerScrollsAndAPatientOneDrags) {
  const Vec2 from = place(swords_[2]);
  player_.finger_down(from);
  // No time passes between touch and movement, so the list takes the finger and the sword stays
  // where it is.
  player_.move_finger(from - Vec2{0, 60});
  player_.move_finger(from - Vec2{0, 200});
  player_.finger_up(from - Vec2{0, 200});
  EXPECT_GT(list_.offset(), 100);
  EXPECT_EQ(told(), "");
  // Three seconds let the list come to rest; otherwise the offset noted next would change by
  // itself.
  frames(300);

  const float offset = list_.offset();
  const Vec2 held = place(swords_[4]);
  player_.finger_down(held);
  // A quarter of a second without movement is enough for the finger to lift the tile. From then on
  // its movements no longer scroll, as the unchanged offset shows below.
  frames(25);
  player_.finger_down(held, 1);  // a second finger changes nothing
  player_.move_finger(held - Vec2{0, 200});
  EXPECT_TRUE(drags());
  player_.move_finger(place(hand_));
  player_.finger_up(place(hand_));
  EXPECT_EQ(told(), "placed sword4>weapon\n");
  EXPECT_EQ(list_.offset(), offset);
  click(place(hand_));  // what some systems send after a touch
  EXPECT_EQ(told(), "");
  // The click straight after the touch was swallowed; 0.81 seconds later the same click counts
  // again.
  frames(81);
  click(place(hand_));
  EXPECT_EQ(told(), "inspected >weapon\n");

  player_.finger_down(held);
  player_.cancel_finger(held);
  EXPECT_EQ(told(), "");
}

TEST_F(DragBoardTest, ASwipeStaysOneOnSlowPhonesAndOnTilesThatCarryNothing) {
  Value listed = kSword;
  listed.set("scrollable", true);
  // swords_ still names the tiles that are cleared here, so this test keeps its own pointers to
  // the new ones.
  board_.clear_tiles(pack_);
  const Panel* const sword = &board_.add_tile(pack_, "剑", "普通", listed, {});
  const Panel* const empty = &board_.add_tile(pack_, "戒指", "", {}, kFinger);
  for (int i = 0; i < 20; ++i) board_.add_tile(pack_, "剑", "普通", listed, {});
  frames(1);
  for (const Panel* const tile : {sword, empty}) {
    list_.set_offset(0);
    const Vec2 from = place(tile);
    player_.finger_down(from);
    // Half a second is longer than the hold that lifts a tile elsewhere, but it passes in one
    // step. Elapsed time alone must not turn the swipe after it into a drag.
    loop().advance(0.5);  // a single frame
    player_.move_finger(from - Vec2{0, 60});
    player_.move_finger(from - Vec2{0, 120});
    EXPECT_FALSE(drags());
    player_.finger_up(from - Vec2{0, 120});
    EXPECT_GT(list_.offset(), 50);
    EXPECT_EQ(told(), "");
    frames(300);
  }
}

TEST_F(DragBoardTest, ADialogEndsADragAndKeepsTheSelection) {
  click(place(swords_[0]));
  // One sword is selected while another is being dragged, so the checks can tell which of the two
  // the dialog ends.
  player_.mouse_down(place(swords_[1]));
  player_.move_mouse(place(hand_));
  Control& dialog = UiConfirmPanel::open(screen_, "一", "", "好", {});
  frames(30);
  EXPECT_EQ(board_.selected().text("id"), "sword0");
  // Throws away the look at sword0 from the first click, so that the next check sees only what
  // comes through the dialog.
  told();
  click(place(hand_));
  EXPECT_EQ(told(), "");
  dialog.free();
  frames(1);
  click(place(hand_));
  EXPECT_EQ(told(), "placed sword0>weapon\n");
}

TEST_F(DragBoardTest, OnlyWhatIsSeenCanBeHit) {
  const Vec2 below = place(swords_[19]);
  EXPECT_GT(below.y, stage_.size().y);
  list_.set_offset(300);
  frames(1);
  // Scrolling by 300 moves the first sword to where the slot is. The slot must get the click,
  // since the list shows nothing outside its own area.
  click(place(slots_.children()[0]->as_control()));  // the first sword is scrolled beneath it
  EXPECT_EQ(told(), "inspected >weapon\n");
  click(place(swords_[3]));
  board_.clear_tiles(pack_);
  EXPECT_TRUE(board_.selected().empty());
  frames(1);
  click({500, 900});
  // This line comes from the click on sword3 before the tiles were cleared. The click at the bare
  // place has added nothing.
  EXPECT_EQ(told(), "inspected sword3>\n");
}

}  // namespace
