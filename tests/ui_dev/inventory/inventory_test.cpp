/*
 * Checks the parts behind the inventory screens: functions that rearrange units and skills in a
 * draft, a pager that cuts a list into pages of twelve, and filters that silence the drag board
 * while their choices are open. The draft functions return a new value, and a move that isn't
 * allowed returns the old arrangement. The pager and the filters are worked through the player's
 * presses, with a frame in between where the screen has to catch up.
 */
#include "core/json.h"
#include "ui_dev/inventory/equipment_inventory_filters.h"
#include "ui_dev/inventory/ui_draft.h"
#include "ui_dev/inventory/ui_drag_board.h"
#include "ui_dev/inventory/ui_inventory_pager.h"
#include "ui_dev/paper_fixture.h"

namespace {

using PaperInventoryTest = PaperFixture;

TEST(DraftTest, UnitsSwapTheirPlaces) {
  const Value before = Json::parse(R"({"a": {"row": "front", "column": "left", "since": 1},
                                       "b": {"row": "back", "column": "right"}})")
                           .value;
  // A free place simply takes the unit. An occupied one swaps: b goes to the front left, and a to
  // the back right where b stood. A moved unit keeps just its row and column, so a loses its
  // "since" both times. With nullptr the draft must stay as it was, because the unit, the row or
  // the column is unknown.
  const std::tuple<const char*, const char*, const char*, const char*> kCases[] = {
      {"a", "middle", "left",
       R"({"a":{"column":"left","row":"middle"},"b":{"column":"right","row":"back"}})"},
      {"b", "front", "left",
       R"({"a":{"row":"back","column":"right"},"b":{"row":"front","column":"left"}})"},
      {"c", "front", "left", nullptr},
      {"a", "top", "left", nullptr},
      {"a", "front", "far", nullptr}};
  for (const auto& [unit, row, column, after] : kCases) {
    const Value expected = after ? Json::parse(after).value : before;
    EXPECT_EQ(UiDraft::move_unit(before, unit, row, column), expected) << unit << row << column;
  }
}

TEST(DraftTest, SkillsSwapReplaceOrFollow) {
  const Value learned = Json::parse(R"(["a","b","c","d"])").value;
  // Targets count from 0 to 2. A skill put on another swaps with it if it is already chosen, and
  // replaces it if not. A target behind the last skill means the end, so "b" at 2 follows "a"
  // without a gap, and "a" at 2 in "a", "b" moves behind "b". Nothing changes for "e", which isn't
  // learned, nor for targets 3 and -1.
  const std::tuple<const char*, const char*, int, const char*> kCases[] = {
      {R"(["a","b"])", "c", 2, R"(["a","b","c"])"},
      {R"(["a","b","c"])", "a", 2, R"(["c","b","a"])"},
      {R"(["a","b"])", "a", 2, R"(["b","a"])"},
      {R"(["a","b","c"])", "d", 1, R"(["a","d","c"])"},
      {R"(["a"])", "b", 2, R"(["a","b"])"},
      {R"(["a"])", "a", 0, R"(["a"])"},
      {R"(["a"])", "e", 0, R"(["a"])"},
      {R"(["a"])", "b", 3, R"(["a"])"},
      {R"(["a"])", "b", -1, R"(["a"])"}};
  for (const auto& [before, skill, target, after] : kCases) {
    EXPECT_EQ(UiDraft::place_skill(Json::parse(before).value, learned, skill, target),
              Json::parse(after).value)
        << before << skill << target;
  }
}

TEST_F(PaperInventoryTest, APagerShowsTwelveAtATime) {
  auto& pager = screen_.add<UiInventoryPager>();
  int changes = 0;
  pager.page_changed.connect([&] { ++changes; });
  Value items = Value::array();
  for (int i = 0; i < 13; ++i) items.push(i);
  EXPECT_FALSE(pager.visible());
  pager.set_total(13);
  frames(1);
  EXPECT_EQ(player_.read(), "(上一页)\n1–12 / 13\n[下一页]\n");
  EXPECT_EQ(pager.window(items).size(), 12u);
  EXPECT_TRUE(player_.press("下一页"));
  EXPECT_EQ(player_.read(), "[上一页]\n13–13 / 13\n(下一页)\n");
  // The items count from 0 and the label from 1, so the thirteenth item is the number 12.
  EXPECT_EQ(pager.window(items), Value::array({12}));
  EXPECT_FALSE(player_.press("下一页"));
  EXPECT_EQ(changes, 1);
  pager.set_total(12);
  EXPECT_EQ(pager.page(), 0);
  EXPECT_FALSE(pager.visible());
  pager.set_total(40);
  pager.set_page(9);
  pager.set_total(40);
  // Forty items fill four pages, numbered 0 to 3, so page 9 ends up as the last one. The same
  // total keeps the page unless the second argument asks to begin anew.
  EXPECT_EQ(pager.page(), 3);
  pager.set_total(40, true);
  EXPECT_EQ(pager.page(), 0);
}

TEST_F(PaperInventoryTest, FiltersLetThroughWhatIsChosen) {
  const Value ring = Object{{"rarity", "rare"}, {"equipment_slot", "ring"}};
  // Quality comes first, then slot, and 0 lets everything through. The ring passes quality 3 and
  // slot 4; both choices must agree, so 3 with slot 1 fails. Numbers that name no choice, such as
  // 7 and -1, filter nothing.
  const std::tuple<int, int, bool> kCases[] = {{0, 0, true},  {3, 0, true}, {7, -1, true},
                                               {2, 0, false}, {0, 4, true}, {3, 1, false}};
  for (const auto& [quality, slot, passes] : kCases) {
    EXPECT_EQ(EquipmentInventoryFilters::matches(ring, {quality, slot}), passes) << quality << slot;
  }
}

TEST_F(PaperInventoryTest, TheBoardRestsWhileAFilterIsOpen) {
  EquipmentInventoryFilters::State state;
  auto& column = screen_.add<Column>().cover();
  // The board is made before it has a parent because attach() needs it, yet it joins the column
  // after the filters. Moving the pointer leaves the board where it is in memory, so the reference
  // given to attach() still holds.
  auto board = std::make_unique<UiDragBoard>();
  int changes = 0;
  EquipmentInventoryFilters::attach(
      column, state, [&] { ++changes; }, *board);
  UiDragBoard& below = column.add(std::move(board));
  below.add_tile(below, "剑", "", Object{{"id", "sword"}}, {});
  frames(1);
  EXPECT_TRUE(player_.press("全部部位"));
  EXPECT_FALSE(below.hears(Hearing::kInput));
  frames(1);
  EXPECT_TRUE(player_.press("护甲"));
  EXPECT_TRUE(below.hears(Hearing::kInput));
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(state.slot, 2);
  frames(1);
  EXPECT_TRUE(player_.press("全部品质"));
  // The board is sent away while a choice is open. Closing the choice would normally wake it
  // again, which must not happen to a board on its way out.
  UiMotion::dismiss(&below);
  frames(1);
  EXPECT_TRUE(player_.press("稀有"));
  EXPECT_FALSE(below.hears(Hearing::kInput));  // it is leaving
}

}  // namespace
