/*
 * Lays out controls on a stage and uses them through a simulated player with mouse, fingers, keys
 * and text. A test adds controls, runs a frame to settle their places, then acts and checks
 * rectangles, callbacks, focus or the text that player_.read() finds on the stage. The frame has
 * to come before whatever depends on places, because new or changed controls are laid out only
 * then. Time passes only through loop().advance(), which makes scrolling, tooltips and animations
 * repeatable. The last test acts at random while parts of the stage are freed.
 */
#include <gtest/gtest.h>

#include <array>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "core/disk_files.h"
#include "core/loop.h"
#include "core/testing/test_host.h"
#include "engine/control/box.h"
#include "engine/control/button.h"
#include "engine/control/centered.h"
#include "engine/control/flow.h"
#include "engine/control/grid.h"
#include "engine/control/label.h"
#include "engine/control/layer.h"
#include "engine/control/margins.h"
#include "engine/control/number_field.h"
#include "engine/control/option_list.h"
#include "engine/control/panel.h"
#include "engine/control/scroll_area.h"
#include "engine/control/slider.h"
#include "engine/control/stage.h"
#include "engine/control/text_field.h"
#include "engine/drawn.h"
#include "engine/gallery/gallery.h"
#include "engine/testing/player.h"

// Writes a rectangle into failure messages.
void PrintTo(const Rect& rect, std::ostream* out) {
  *out << rect.position.x << "," << rect.position.y << " " << rect.size.x << "x" << rect.size.y;
}

namespace {

// A plain thing to lay out.
class Thing : public Chained<Thing> {
 public:
  explicit Thing(Vec2 size = {}) { set_min_size(size); }
};

class ControlTest : public testing::Test {
 protected:
  ControlTest() { host().resources = &resources_; }

  // The places of a control's children, as the last frame settled them.
  static std::vector<Rect> places(const Control& control) {
    // A frame of no length settles the layout without moving animations or timers on.
    loop().advance(0);
    std::vector<Rect> places;
    for (const auto& child : control.children()) places.push_back(child->as_control()->rect());
    return places;
  }

  // The order matters: the player is built on the stage, and the world is there before both and
  // outlives them.
  TestHost world_;
  DiskFiles resources_{"build/sanitized/resources"};
  Stage stage_{{1000, 800}};
  Player player_{stage_};
};

TEST_F(ControlTest, ARowSharesWhatItsChildrenLeave) {
  Row& row = stage_.add<Row>(10).set_size({400, 50});
  row.add<Thing>(Vec2{60, 20});
  row.add<Thing>(Vec2{200, 0}).grow_width();  // needs more than its share
  row.add<Thing>(Vec2{10, 30}).grow_width().set_align(Align::kFill, Align::kCenter);
  row.add<Thing>(Vec2{50, 50}).hide();
  Thing& last = row.add<Thing>(Vec2{10, 10}).grow_width();
  last.set_align(Align::kEnd, Align::kEnd);
  // Four visible children leave 400 - 3 * 10 - 60 = 310 to the three that grow. A third is too
  // little for the one that needs 200, so it gets 200 and the others share 110, 55 each. The last
  // keeps its own size at the end of its share, from 345 to 400. The hidden child takes neither
  // room nor a gap.
  EXPECT_EQ(places(row), (std::vector<Rect>{{{0, 0}, {60, 50}},
                                            {{70, 0}, {200, 50}},
                                            {{280, 10}, {55, 30}},
                                            {},
                                            {{390, 40}, {10, 10}}}));
}

TEST_F(ControlTest, ATextThatWrapsPushesDownWhatIsBeneathIt) {
  Column& column = stage_.add<Column>(4).set_size({300, 0});
  Label& text = column.add<Label>("一二三四五六七八九十", 30).set_wraps(true).set_line_spacing(0);
  column.add<Thing>(Vec2{0, 10});
  const float line = text.font()->line_height(30);
  // Ten characters of size 30 fill the width of 300 exactly and must still fit on one line. The
  // eleventh starts a second, and at 150 five fit, which makes three lines.
  EXPECT_NEAR(places(column)[1].position.y, line + 4, 1);
  text.set_text("一二三四五六七八九十一");
  EXPECT_NEAR(places(column)[1].position.y, 2 * line + 4, 1);
  column.set_size({150, 0});
  EXPECT_NEAR(places(column)[1].position.y, 3 * line + 4, 1);
  EXPECT_EQ(text.line_count(), 3);
}

TEST_F(ControlTest, GridsFlowsAndFramesPlaceTheirChildren) {
  Grid& grid = stage_.add<Grid>(2, Vec2{10, 6}).set_size({210, 0});
  for (const Vec2 size : {Vec2{30, 10}, Vec2{20, 40}, Vec2{50, 20}}) {
    grid.add<Thing>(size).grow_width();
  }
  // Two columns share 210 - 10, so each is 100 wide. The first row is as high as its highest
  // child, 40, and the second begins after the gap of 6.
  EXPECT_EQ(places(grid),
            (std::vector<Rect>{{{0, 0}, {100, 40}}, {{110, 0}, {100, 40}}, {{0, 46}, {100, 20}}}));
  EXPECT_EQ(grid.size(), (Vec2{210, 66}));
  grid.set_centers_rest(true);
  // The single child of the last row moves to the middle, (210 - 100) / 2 = 55.
  EXPECT_EQ(places(grid).back(), (Rect{{55, 46}, {100, 20}}));

  Flow& flow = stage_.add<Flow>(Vec2{10, 5}).set_size({100, 0});
  for (const Vec2 size : {Vec2{60, 10}, Vec2{30, 20}, Vec2{40, 10}}) flow.add<Thing>(size);
  // 60 + 10 + 30 fills the 100 exactly. The third child goes to a new line, beneath the higher of
  // the first two and a gap of 5.
  EXPECT_EQ(places(flow),
            (std::vector<Rect>{{{0, 0}, {60, 10}}, {{70, 0}, {30, 20}}, {{0, 25}, {40, 10}}}));

  Centered& middle = stage_.add<Centered>();
  middle.cover();
  Panel& panel = middle.add<Panel>(Style::flat(kWhite, 20));
  panel.add<Margins>(Sides{1, 2, 3, 4}).add<Thing>(Vec2{100, 50});
  // The thing and its margins are 104 by 56, and the panel adds 20 on each side. (1000 - 144) / 2
  // = 428 and (800 - 96) / 2 = 352.
  EXPECT_EQ(places(middle), (std::vector<Rect>{{{428, 352}, {144, 96}}}));
  stage_.resize({500, 800});
  EXPECT_EQ(places(middle), (std::vector<Rect>{{{178, 352}, {144, 96}}}));

  // Left and right both count from the right edge of the stage, now at 500, so they are 220 and
  // 468. Top and bottom count from its top.
  Thing& corner = stage_.add<Thing>().pin({1, 0, 1, 0}, {-280, 32, -32, 128});
  loop().advance(0);
  EXPECT_EQ(corner.rect(), (Rect{{220, 32}, {248, 96}}));
}

TEST_F(ControlTest, WhoHearsOfANewSizeMayChangeItsNeighbours) {
  Row& row = stage_.add<Row>().set_size({400, 50});
  Thing& first = row.add<Thing>(Vec2{10, 10}).grow_width();
  row.add<Thing>(Vec2{10, 10}).set_name("second");
  // This runs while the row places its children, and takes one away and adds others. The row has
  // to cope with the changed list and share the width again: eight of 20 leave 400 - 160 = 240 for
  // the first. Later calls find nothing more to change.
  first.resized.connect([&] {
    if (Node* const second = row.find("second")) second->take_out();
    while (row.children().size() < 9) row.add<Thing>(Vec2{20, 10});
  });
  EXPECT_EQ(places(row).back(), (Rect{{380, 0}, {20, 50}}));
  EXPECT_EQ(first.size().x, 240);
}

TEST_F(ControlTest, TextsBreakWhereReadersExpectIt) {
  const std::shared_ptr<Font> font = Theme::plain().font;
  const auto written = [](const std::string& text, const std::vector<TextLine>& lines) {
    std::string all;
    for (const TextLine& line : lines) {
      // Lines are ranges of bytes in the text. Each one is closed by a bar, after an ellipsis if
      // it was shortened.
      all += text.substr(line.begin, line.end - line.begin) + (line.shortened ? "…|" : "|");
    }
    return all;
  };
  struct Case {
    const char* text;
    // The width in units of the font size. The tables add a little, such as 4.1 for four wide
    // characters, so that rounding can't push out the last one.
    float ems;
    // The greatest number of lines, or 0 for no limit.
    size_t limit;
    const char* lines;
  };
  // Lines are filled from the start, with a few exceptions. A comma doesn't begin a line and an
  // opening quote doesn't end one, so the character before the comma moves down with it. Spaces at
  // a break vanish, and an empty text still has one line. Nine characters at a width of eight
  // break into six and three, not eight and one. A word that is too long breaks inside.
  for (const Case& one : std::vector<Case>{
           {"", 5, 0, "|"},
           {"走吧\n\n好", 5, 0, "走吧||好|"},
           {"走吧 \n 好", 5, 0, "走吧|好|"},
           {"一二三四五六", 4.1f, 0, "一二三四|五六|"},
           {"一二三四，五六", 4.1f, 0, "一二三|四，五六|"},
           {"一二三“四五”", 4.1f, 0, "一二三|“四五”|"},
           {"the prince travels", 6, 0, "the prince|travels|"},
           {"ab   cd", 1.5f, 0, "ab|cd|"},
           {"cooldown -2", 5.6f, 0, "cooldown|-2|"},
           {"wwwwwwwwww", 3, 0, "wwww|wwww|ww|"},
           {"一二三四五六七八九", 8.1f, 0, "一二三四五六|七八九|"},  // no scrap at the end
           {"who goes home today so late", 11, 0, "who goes home today|so late|"},
           {"一二三四五六", 4.1f, 1, "一二三…|"},
           {"一二三四", 4.1f, 1, "一二三四|"},
           {"一二\n三四\n五", 4.1f, 2, "一二|三四…|"},
       }) {
    const TextBreaker breaker{*font, 20, one.ems * 20, one.limit};
    EXPECT_EQ(written(one.text, breaker.lines(one.text)), one.lines);
  }
  // Balanced lines are made alike in width instead of filling the first: six characters at a width
  // of five become three and three. The end of a sentence is preferred as a break, and "off-duty"
  // stays whole.
  for (const Case& one : std::vector<Case>{
           {"the prince travels on", 9, 0, "the prince|travels on|"},
           {"一二三四五六", 5.1f, 0, "一二三|四五六|"},
           {"an off-duty cook", 6, 0, "an off-duty|cook|"},
           {"a prince of all roads", 6.5f, 1, "a prince of…|"},
           {"一二三四五六七。八九十。", 9, 0, "一二三四五六七。|八九十。|"},
           {"go home right now. It is late.", 13, 0, "go home right now.|It is late.|"},
           {"一\n二三", 9, 0, "一|二三|"}}) {
    const TextBreaker breaker{*font, 20, one.ems * 20, one.limit};
    EXPECT_EQ(written(one.text, breaker.balanced_lines(one.text)), one.lines);
  }
}

TEST_F(ControlTest, APressCountsOnlyWhereItBeganAndEnded) {
  int pressed = 0;
  Button& button = stage_.add<Button>("走").set_size({100, 100}).on_press([&] { ++pressed; });
  loop().advance(0);
  EXPECT_EQ(player_.read(), "[走]\n");
  EXPECT_TRUE(player_.press("走"));
  player_.mouse_down({50, 50});
  player_.mouse_up({200, 50});
  player_.mouse_down({200, 50});
  player_.mouse_up({50, 50});
  player_.finger_down({50, 50});
  player_.cancel_finger({50, 50});
  // Only the first press counts. The next two left or entered the button while the mouse was down,
  // and the finger was cancelled.
  EXPECT_EQ(pressed, 1);
  player_.touch("走");
  player_.press_key(Key::kEnter);  // it has the focus since it was pressed
  EXPECT_EQ(pressed, 3);
  button.set_disabled(true);
  EXPECT_FALSE(player_.press("走"));
  button.set_disabled(false);
  Thing& cover = stage_.add<Thing>();
  cover.cover();
  // The cover has no size until a frame has settled it, so nothing could hit it before.
  loop().advance(0);
  // By default a plain control lets presses through to what lies beneath it.
  EXPECT_TRUE(player_.press("走"));
  cover.set_hits(Hits::kStop);
  EXPECT_FALSE(player_.press("走"));
  EXPECT_EQ(pressed, 4);
  button.set_level(1);  // over the cover, though it comes before it
  EXPECT_TRUE(player_.press("走"));
  // A layer lies over the stage's other children, so the button's own level doesn't help against
  // it.
  stage_.add<Layer>(90).add<Thing>().set_hits(Hits::kStop).cover();
  loop().advance(0);
  EXPECT_FALSE(player_.press("走"));
}

TEST_F(ControlTest, AFingerThatScrollsPressesNothing) {
  ScrollArea& area = stage_.add<ScrollArea>().set_size({300, 400});
  Column& column = area.add<Column>();
  int pressed = 0;
  int started = 0;
  area.scroll_started.connect([&] { ++started; });
  for (int i = 0; i < 10; ++i) {
    column.add<Button>("x").set_min_height(100).on_press([&] { ++pressed; });
  }
  loop().advance(0);
  // Ten buttons of 100 make 1000, and 400 of that show.
  EXPECT_EQ(area.most_offset(), 600);
  player_.finger_down({50, 250});
  // Ten pixels are still within what a press allows, so nothing scrolls yet.
  player_.move_finger({50, 240});
  EXPECT_EQ(area.offset(), 0);
  player_.move_finger({50, 200});
  loop().advance(0.02);
  player_.move_finger({50, 150});
  loop().advance(0.02);
  // The offset follows the finger's whole way from 250 to 150, including the part before scrolling
  // began.
  EXPECT_EQ(area.offset(), 100);
  player_.finger_up({50, 150});
  EXPECT_EQ(pressed, 0);
  EXPECT_EQ(started, 1);
  // Four seconds are enough for the list to run on after the finger has left and come to rest.
  for (int i = 0; i < 200; ++i) loop().advance(0.02);
  EXPECT_GT(area.offset(), 150);  // it ran on
  const float rested = area.offset();
  loop().advance(0.02);
  EXPECT_EQ(area.offset(), rested);

  player_.turn_wheel({50, 50}, 100);
  EXPECT_EQ(area.offset(), 600);
  column.children()[0]->set_name("first");
  EXPECT_FALSE(player_.touch("first"));  // it is out of sight
  area.set_offset(0);
  EXPECT_TRUE(player_.touch("x"));
  EXPECT_EQ(pressed, 1);

  // Button 7 lies from 700 to 800. The area scrolls just far enough to show its end: 800 - 400 =
  // 400.
  area.set_follows_focus(true);
  column.children()[7]->as_control()->take_focus();
  EXPECT_EQ(area.offset(), 400);
}

TEST_F(ControlTest, EventsGoTheirWayUntilSomebodyKeepsThem) {
  class Listener : public Thing {
   public:
    Listener(std::string* heard, const char* name) : heard_(heard) {
      set_name(name);
      set_focusable(true);
    }
    bool input(const InputEvent&) override { return hear("input"); }
    bool unhandled_input(const InputEvent&) override { return hear("rest"); }
    bool unhandled_key(const InputEvent&) override { return hear("key"); }
    bool shortcut(const InputEvent&) override { return hear("shortcut"); }
    bool on_key(const InputEvent&) override { return hear("control"); }

   private:
    // Notes who heard the event and in which round, and keeps it if this is the round named in
    // keeps. With keeps empty nobody keeps anything, so the event goes the whole way.
    bool hear(const std::string& what) {
      *heard_ += name() + "-" + what + " ";
      return what == keeps;
    }
    std::string* heard_;

   public:
    std::string keeps;
  };
  std::string heard;
  auto& outer = stage_.add<Listener>(&heard, "outer");
  auto& inner = outer.add<Listener>(&heard, "inner");
  inner.take_focus();
  InputEvent event;
  event.kind = InputEvent::Kind::kKey;
  event.key = Key('x');
  event.pressed = true;
  stage_.send(event);
  // Each round goes from the inner control to the outer before the next round begins. The focus
  // decides which control hears on_key first.
  EXPECT_EQ(heard,
            "inner-input outer-input inner-control outer-control inner-key outer-key "
            "inner-rest outer-rest inner-shortcut outer-shortcut ");
  heard.clear();
  inner.set_hears(Hearing::kInput, false);
  inner.set_hears(Hearing::kUnhandledKeys, false);
  outer.keeps = "key";
  stage_.send(event);
  // Inner is left out of the two rounds it no longer hears. Outer keeps the event in the key
  // round, so the rounds for the rest and the shortcuts don't happen.
  EXPECT_EQ(heard, "outer-input inner-control outer-control outer-key ");
}

TEST_F(ControlTest, KeysMoveTheFocusOnlyToWhatCanHaveIt) {
  Column& column = stage_.add<Column>().set_size({300, 0});
  std::vector<Button*> all;
  for (const char* name : {"a", "b", "x", "c", "d"}) all.push_back(&column.add<Button>(name));
  all[1]->set_focusable(false);
  all[2]->set_disabled(true);
  // Takes out the disabled "x", so that the indices below mean a, b, c and d. It is still in the
  // column and has to be passed over, as does b.
  all.erase(all.begin() + 2);
  loop().advance(0);
  player_.press_key(Key::kTab);
  EXPECT_TRUE(all[0]->has_focus());
  player_.press_key(Key::kTab);
  EXPECT_TRUE(all[2]->has_focus());
  player_.press_key(Key::kDown);
  EXPECT_TRUE(all[3]->has_focus());
  // From the last one the focus goes around to the first, and the key with shift goes back the
  // same way.
  player_.press_key(Key::kTab);
  EXPECT_TRUE(all[0]->has_focus());
  player_.press_key(Key::kTab, true);
  EXPECT_TRUE(all[3]->has_focus());
  all[3]->hide();
  player_.press_key(Key::kEnter);
  // Hiding the focused button takes the focus away, and Enter doesn't bring it back.
  EXPECT_EQ(stage_.focused(), nullptr);
}

TEST_F(ControlTest, KeysScrollWhereNothingElseCanHaveTheFocus) {
  auto& list = stage_.add<ScrollArea>();
  list.set_size({300, 200});
  auto& column = list.add<Column>();
  Button& only = column.add<Button>("only");
  // A tall column without anything to focus, so an arrow key finds no other target and scrolls the
  // list instead.
  column.add<Column>().set_min_size({10, 900});
  loop().advance(0);
  player_.press_key(Key::kTab);
  EXPECT_TRUE(only.has_focus());
  player_.press_key(Key::kUp);
  // At the top there is nowhere to go, so the offset stays at 0.
  EXPECT_EQ(list.offset(), 0);
  player_.press_key(Key::kDown);
  EXPECT_GT(list.offset(), 0);
  for (int i = 0; i < 9; ++i) player_.press_key(Key::kDown);
  EXPECT_EQ(list.offset(), list.most_offset());
  player_.press_key(Key::kUp);
  EXPECT_LT(list.offset(), list.most_offset());
  EXPECT_TRUE(only.has_focus());
}

TEST_F(ControlTest, ArrowsGoThroughAListBeforeTheyLeaveIt) {
  auto& column = stage_.add<Column>();
  column.set_size({300, 300});
  auto& list = column.add<ScrollArea>().set_follows_focus(true).grow_height();
  auto& rows = list.add<Column>();
  std::vector<Button*> all;
  // Nine rows of 80 need 720, but the list gets at most the 240 that the button beneath leaves.
  // Most rows are out of sight, while that button always shows.
  for (int i = 0; i < 9; ++i) all.push_back(&rows.add<Button>("row").set_min_height(80));
  Button& beneath = column.add<Button>("beneath").set_min_height(60);
  loop().advance(0);
  player_.press_key(Key::kTab);
  for (size_t i = 1; i < all.size(); ++i) {
    player_.press_key(Key::kDown);
    // Lets the list follow the focus before the next key looks for a neighbour.
    loop().advance(0);
    EXPECT_TRUE(all[i]->has_focus()) << i;
  }
  player_.press_key(Key::kDown);
  EXPECT_TRUE(beneath.has_focus());
}

TEST_F(ControlTest, WhatComesUnderTheMouseLooksSo) {
  // The mouse comes first and doesn't move again, so the frame itself has to find out what is now
  // beneath it.
  player_.move_mouse({50, 50});
  Button& button = stage_.add<Button>("走").set_size({100, 100});
  loop().advance(0);
  EXPECT_EQ(stage_.hovered(), &button);
  button.hide();
  loop().advance(0);
  EXPECT_EQ(stage_.hovered(), nullptr);
}

TEST_F(ControlTest, TheWindowTakesTextOnlyForAField) {
  // Nothing here hands this window to the stage: creating it is enough for it to be told. It notes
  // what it was last asked for.
  class Keyboard : public Window {
   public:
    void take_text(std::optional<Rect> place) override { this->place = place; }
    void set_pointer(Pointer pointer) override { this->pointer = pointer; }
    std::optional<Rect> place;
    Pointer pointer = Pointer::kArrow;
  } keyboard;
  stage_.add<TextField>().set_position({20, 30}).set_size({300, 80});
  loop().advance(0);
  player_.mouse_down({100, 100});
  // The text's place lies 12 inside the field on each side: 300 - 24 = 276 and 80 - 24 = 56.
  EXPECT_EQ(keyboard.place, (Rect{{32, 42}, {276, 56}}));
  player_.write("二十");  // what comes next stands behind it
  // The place begins at the caret, so it moves right as text is written, while its end stays at 32
  // + 276 = 308.
  EXPECT_GT(keyboard.place->position.x, 32);
  EXPECT_FLOAT_EQ(keyboard.place->end().x, 308);
  EXPECT_EQ(keyboard.pointer, Pointer::kText);
  player_.mouse_up({100, 100});
  player_.mouse_down({500, 500});
  EXPECT_EQ(keyboard.place, std::nullopt);
}

TEST_F(ControlTest, AnOptionListDropsDownAndTellsWhatWasChosen) {
  int chosen = -1;
  std::string order;
  OptionList& list = stage_.add<OptionList>().set_options({"全部", "普通", "稀有"});
  list.set_size({300, 60}).on_choose([&](int index) { chosen = index; });
  list.opening.connect([&] { order += "opening "; });
  list.closed.connect([&] { order += "closed "; });
  loop().advance(0);
  EXPECT_TRUE(player_.press("全部"));
  loop().advance(0);
  // The open list shows its three rows beside the closed button, so the chosen text is read twice.
  EXPECT_EQ(player_.read(), "[全部]\n[全部]\n[普通]\n[稀有]\n");
  EXPECT_TRUE(player_.press("稀有"));
  loop().advance(0);
  EXPECT_EQ(chosen, 2);
  EXPECT_EQ(player_.read(), "[稀有]\n");
  EXPECT_TRUE(player_.press("稀有"));
  loop().advance(0);
  // Closes the list without choosing, so the option stays and "closed" is still told.
  player_.mouse_down({900, 700});  // beside the list
  loop().advance(0);
  EXPECT_EQ(player_.read(), "[稀有]\n");
  EXPECT_EQ(order, "opening closed opening closed ");
}

TEST_F(ControlTest, AnOpenListKeepsTheKeys) {
  int chosen = -1;
  int pressed = 0;
  OptionList& list = stage_.add<OptionList>().set_options({"全部", "普通", "稀有"});
  list.set_size({300, 60}).on_choose([&](int index) { chosen = index; });
  stage_.add<Button>("后面").set_position({500, 0}).on_press([&] { ++pressed; });
  loop().advance(0);
  player_.press("全部");
  loop().advance(0);
  // The focus starts on the chosen row, 0. Four tabs take it to 1, 2, 0 and 1, and the right arrow
  // mustn't lead out to the button beside the list.
  for (const Key key : {Key::kTab, Key::kTab, Key::kTab, Key::kTab, Key::kRight, Key::kEnter}) {
    player_.press_key(key);
  }
  EXPECT_EQ(chosen, 1);  // once around the list and on
  EXPECT_TRUE(list.has_focus());
  loop().advance(0);
  player_.press("普通");
  loop().advance(0);
  // Three pixels above the first row is still inside the open list but on none of its rows, so the
  // press doesn't close it. The next tab has to return to the first row and not to the button
  // behind.
  const Vec2 edge = player_.find("全部")->stage_rect().position - Vec2{0, 3};
  player_.mouse_down(edge);  // takes the focus from the rows
  player_.mouse_up(edge);
  player_.press_key(Key::kTab);
  player_.press_key(Key::kEnter);
  EXPECT_EQ(chosen, 0);
  EXPECT_EQ(pressed, 0);
}

TEST_F(ControlTest, TheKnobOfAScrollBarShowsThatItCanBeTaken) {
  ScrollArea& area = stage_.add<ScrollArea>().set_size({60, 60});
  area.add<Thing>(Vec2{10, 200});
  const auto knob = [&] {
    loop().advance(0);
    Drawn drawn;
    stage_.draw(drawn.canvas);
    drawn.show();
    // A pixel on the knob, in the bar at the right edge. The content is 200 high in an area of 60,
    // so there is a bar.
    return drawn.at(54, 10);
  };
  const unsigned plain = knob();
  player_.move_mouse({54, 10});
  EXPECT_NE(knob(), plain);
  player_.move_mouse({10, 10});
  EXPECT_EQ(knob(), plain);
}

TEST_F(ControlTest, FieldsAndSlidersTakeWhatThePlayerDoes) {
  std::string written;
  TextField& field = stage_.add<TextField>("种子").set_size({300, 60});
  field.on_change([&](const std::string& text) { written = text; });
  loop().advance(0);
  // Beyond the end of the text, so the caret goes behind the last character.
  player_.mouse_down({290, 30});
  player_.mouse_up({290, 30});
  player_.write("一2");
  EXPECT_EQ(written, "种子一2");
  player_.press_key(Key::kLeft);
  // Deletes the whole character before the caret, though it takes several bytes, and leaves the 2.
  player_.press_key(Key::kBackspace);
  // With shift this selects back to the start, so the x replaces both characters there.
  player_.press_key(Key::kHome, true);
  player_.write("x");
  EXPECT_EQ(written, "x2");

  int64_t number = 0;
  NumberField& numbers = stage_.add<NumberField>(1, 100).set_position({0, 100});
  numbers.set_value(99).on_change([&](int64_t value) { number = value; });
  loop().advance(0);
  player_.press("+");
  player_.press("+");
  // 99 + 1 reaches the limit, and the second press stays there.
  EXPECT_EQ(number, 100);
  Control* const digits = numbers.children()[1]->as_control();
  player_.mouse_down(digits->stage_rect().center());
  player_.mouse_up(digits->stage_rect().center());
  player_.press_key(Key::kEnd);
  // Three strokes for the three digits of 100.
  for (int i = 0; i < 3; ++i) player_.press_key(Key::kBackspace);
  // The letter is dropped, which leaves 42. Enter makes sure that the number is taken over.
  player_.write("4z2");
  player_.press_key(Key::kEnter);
  EXPECT_EQ(number, 42);

  double volume = 0;
  Slider& slider = stage_.add<Slider>(0, 100, 5).set_position({0, 300}).set_size({420, 40});
  slider.on_change([&](double value) { volume = value; });
  loop().advance(0);
  player_.mouse_down({210, 320});
  EXPECT_EQ(volume, 50);
  // The slider keeps following the pressed mouse outside of its bounds and stops at its greatest
  // value.
  player_.move_mouse({900, 0});
  EXPECT_EQ(volume, 100);
  player_.mouse_up({900, 0});
  player_.press_key(Key::kLeft);
  EXPECT_EQ(volume, 95);
}

// Only a finger that moves sideways, or lifts where it came down, is meant for the slider.
TEST_F(ControlTest, AFingerOnItsWayThroughAListLeavesTheSliders) {
  auto& list = stage_.add<ScrollArea>().set_size({400, 200});
  auto& column = list.add<Column>();
  Slider& slider = column.add<Slider>(0, 100).set_value(80).set_min_height(60);
  column.add<Panel>().set_min_height(900);
  loop().advance(0);
  const auto swipe = [&](Vec2 way) {
    // Asked anew for each swipe, because the list may have scrolled the slider elsewhere.
    const Vec2 start = slider.stage_rect().center();
    player_.finger_down(start);
    // Two steps, so that the direction has to be decided while the finger is still on its way.
    player_.move_finger(start + way / 2);
    player_.move_finger(start + way);
    player_.finger_up(start + way);
    loop().advance(0);
  };
  swipe({5, -20});
  EXPECT_EQ(slider.value(), 80);
  const float moved = list.offset();
  EXPECT_GT(moved, 0);
  swipe({120, 15});
  EXPECT_GT(slider.value(), 80);
  EXPECT_EQ(list.offset(), moved);
  // The finger lifts where it came down, in the middle, so the slider jumps to about 50.
  swipe({});
  EXPECT_NEAR(slider.value(), 50, 1);
}

TEST_F(ControlTest, ATooltipShowsUpWhereTheMouseRests) {
  stage_.add<Button>("剑").set_size({100, 100}).set_tooltip("旧王的长剑");
  loop().advance(0);
  player_.move_mouse({50, 50});
  loop().advance(0.3);
  // Moving on within the button doesn't start the wait again: 0.3 seconds weren't enough, but 0.6
  // together are.
  player_.move_mouse({60, 50});
  EXPECT_EQ(player_.read(), "[剑]\n");
  loop().advance(0.3);
  EXPECT_EQ(player_.read(), "[剑]\n旧王的长剑\n");
  // A press hides the tooltip. The mouse has to leave and come back before it shows again.
  player_.press("剑");
  EXPECT_EQ(player_.read(), "[剑]\n");
  player_.move_mouse({500, 50});
  player_.move_mouse({50, 50});
  loop().advance(0.6);
  EXPECT_EQ(player_.read(), "[剑]\n旧王的长剑\n");
  player_.move_mouse({500, 50});
  EXPECT_EQ(player_.read(), "[剑]\n");
}

// Whoever presses a button that gives way to something else hasn't asked what that is.
TEST_F(ControlTest, NoTooltipShowsUpForWhatComesBeneathARestingMouse) {
  stage_.add<Button>("剑").set_size({100, 100}).set_tooltip("旧王的长剑");
  loop().advance(0);
  player_.move_mouse({50, 50});
  player_.press("剑");
  // Covers the first button under a mouse that rests. Even a long wait shows no tooltip until the
  // mouse moves, if only by two pixels.
  stage_.add<Button>("盾").set_size({100, 100}).set_tooltip("旧王的盾牌");
  loop().advance(1);
  EXPECT_EQ(player_.read(), "[剑]\n[盾]\n");
  player_.move_mouse({52, 50});
  loop().advance(1);
  EXPECT_EQ(player_.read(), "[剑]\n旧王的盾牌\n[盾]\n");
}

TEST_F(ControlTest, WhatGrowsIsDrawnSharplyOnceItRests) {
  class Counting : public Thing {
   public:
    // Counts how often the control itself is asked to draw. What it drew before can be shown
    // again, scaled, without a call.
    int drawn = 0;

   protected:
    void draw(Canvas& canvas) override {
      ++drawn;
      canvas.rect({{}, size()}, kWhite);
    }
  };
  Counting& thing = stage_.add<Counting>();
  thing.set_size({10, 10});
  Canvas canvas;
  const auto draw = [&] {
    loop().advance(0.1);
    if (!stage_.needs_drawing()) return;
    canvas.clear(1);
    stage_.draw(canvas);
  };
  draw();
  thing.animate().to(kScale, {2, 2}, 1);
  for (int frame = 0; frame < 9; ++frame) draw();
  // The nine frames cover 0.9 of the second that growing takes. So far the first drawing was
  // reused at each size.
  EXPECT_EQ(thing.drawn, 1);
  for (int frame = 0; frame < 9; ++frame) draw();
  // It reaches its full size in these frames and is drawn once more for it. After that nothing is
  // left to draw.
  EXPECT_EQ(thing.drawn, 2);
  EXPECT_FALSE(stage_.needs_drawing());
}

// Somebody uses the gallery without any plan while parts of it are freed. The address sanitizer
// watches.
TEST_F(ControlTest, AnythingMayBeFreedWhileItIsUsed) {
  for (unsigned seed = 0; seed < 30; ++seed) {
    // The seed decides everything that follows, so a failing run can be repeated.
    std::mt19937 random(seed);
    const auto pick = [&](size_t count) { return random() % count; };
    Stage stage({1080, 1920});
    Player player(stage);
    Canvas canvas;
    for (int frame = 0; frame < 150; ++frame) {
      // The scene itself may have been freed in the last frame, so there has to be a new one
      // before it is used.
      if (!stage.scene() || pick(30) == 0) {
        stage.change_scene(std::make_unique<Gallery>());
        // The stage owns the gallery by now, so it is reached through the stage.
        static_cast<Gallery*>(stage.scene())->open(static_cast<int>(pick(6)));
      }
      const Vec2 place = {static_cast<float>(pick(1080)), static_cast<float>(pick(1300))};
      switch (pick(8)) {
        case 0:
          player.mouse_down(place);
          break;
        case 1:
          player.mouse_up(place);
          break;
        case 2:
          player.finger_down(place);
          break;
        case 3:
          player.finger_up(place);
          break;
        case 4:
          player.move_finger(place);
          break;
        case 5:
          player.turn_wheel(place, pick(2) ? 1 : -1);
          break;
        case 6:
          player.press_key(std::array{Key::kTab, Key::kEnter, Key::kDown, Key::kEscape}[pick(4)]);
          break;
        case 7:
          player.write("一");
          break;
      }
      // Whatever a screen lets go: a scene, a layer, a page or a part of it.
      std::vector<Node*> parts;
      // Collected anew in each frame, after the input, since pointers from before may belong to
      // something already freed.
      for (const auto& child : stage.children()) parts.push_back(child.get());
      if (Node* const page = static_cast<Gallery*>(stage.scene())->page()) {
        parts.push_back(page);
        for (const auto& child : page->children()) parts.push_back(child.get());
      }
      Node* const part = parts[pick(parts.size())];
      // One time in eight the part is freed, and in an eighth of the other cases it is taken out
      // instead.
      if (pick(8) == 0) {
        part->free();
      } else if (pick(8) == 0) {
        part->take_out();
      }
      // Between 0 and 0.15 seconds, so parts go both in the midst of animations and without any
      // time passing.
      loop().advance(0.05 * static_cast<double>(pick(4)));
      canvas.clear(1);
      // Drawing right after the removal makes anything that still points to the part read it,
      // which the sanitizer reports.
      stage.draw(canvas);
    }
  }
}

}  // namespace
