/*
 * Checks where layout() puts the rooms of a floor, what project() lets the player know of them,
 * and how the map behaves in a running game. The layout test builds bare graphs and turns places
 * into slot numbers of a grid four wide and six high. The others open the sample's floor page and
 * read the expedition from the game; there, rooms are pressed by name, and sent() tells which
 * command has gone out since it was last asked.
 */
#include "services/saves/testing/played.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/game_screen_fixture.h"
#include "ui_dev/game_screen/phase8_floor_map.h"

namespace {

class PaperFloorMapTest : public GameScreenFixture {
 protected:
  // A floor with rooms at those places, one behind the other on the way down.
  static Value floor_with(const std::vector<std::pair<int, int>>& places) {
    // There are no edges, so the slots expected for these graphs come from the positions alone.
    Value graph = Object{{"nodes", Object{}}, {"edges", Value::array()}};
    for (size_t i = 0; i < places.size(); ++i) {
      const std::string id = "room/" + std::to_string(10 + i);
      const auto [x, y] = places[i];
      graph.set("nodes", id, Object{{"position", Object{{"x", x}, {"y", y}}}});
    }
    return graph;
  }
  // The rooms' slots, counted row by row from the top left corner.
  static std::vector<int> slots(const Value& graph) {
    std::vector<int> slots;
    for (const auto& [id, place] : Phase8FloorMap::layout(graph)) {
      // The grid starts at (136, 114) and spans 712 by 772, with the last column and row at a
      // share of 1. A room a third across and two fifths down has column 1 and row 2, thus slot 2
      // * 4 + 1 = 9. Rounding swallows small shifts off the grid.
      const Vec2 share = (place - Vec2{136, 114}) / Vec2{712, 772};
      slots.push_back(static_cast<int>(std::lround(share.y * 5) * 4 + std::lround(share.x * 3)));
    }
    return slots;
  }
  static std::string name_of(std::string room_id) {
    std::ranges::replace(room_id, '/', '_');
    return room_id;
  }
};

TEST_F(PaperFloorMapTest, AFloorIsLaidOutByItsGraphAlone) {
  using Slots = std::vector<int>;
  EXPECT_EQ(slots(floor_with({{0, 0}})), Slots{9});
  const std::vector<std::pair<int, int>> path = {{0, 0}, {2, 0}, {4, 0}, {6, 0}, {8, 0}, {10, 0}};
  EXPECT_EQ(slots(floor_with(path)), (Slots{1, 5, 9, 13, 17, 21}));
  for (const int side : {1, -1}) {
    // Three rooms leave the path sideways at its third room. For side 1 the path moves to column 0
    // and they fill 9, 10 and 11; side -1 gives the mirror image, with the path in column 3.
    auto branched = path;
    for (const int step : {2, 4, 6}) branched.emplace_back(4, side * step);
    EXPECT_EQ(slots(floor_with(branched)), side > 0 ? (Slots{0, 4, 8, 12, 16, 20, 9, 10, 11})
                                                    : (Slots{3, 7, 11, 15, 19, 23, 10, 9, 8}));
  }
  Value graph = floor_with(path);
  const Phase8FloorMap::Places before = Phase8FloorMap::layout(graph);
  graph.set("nodes", "room/hidden", Object{{"hidden_room", true}});
  graph.push("edges", Object{{"from", "room/12"}, {"to", "room/hidden"}});
  Phase8FloorMap::Places after = Phase8FloorMap::layout(graph);
  // The room has no position, only an edge from room/12 in slot 9. It lands beside it: the shares
  // of about 0.656 and 0.406 round to column 2 and row 2, which is slot 10.
  EXPECT_NEAR(after["room/hidden"].x, 603.25f, 0.01f);
  EXPECT_NEAR(after["room/hidden"].y, 427.625f, 0.01f);
  after.erase("room/hidden");
  EXPECT_EQ(after, before) << "nothing moves for a room that comes to light";
}

// The sample has walked two rooms into the dungeon.
TEST_F(PaperFloorMapTest, OnlyWhatThePrinceHasSeenCanBeSeen) {
  open("floor");
  const Value expedition = game().expedition();
  const Value rooms = expedition["current_floor_graph"]["nodes"];
  const Value shown = Phase8FloorMap::project(game().content, expedition);
  EXPECT_LT(shown["nodes"].size(), rooms.size());
  for (const Value& node : shown["nodes"]) {
    EXPECT_EQ(node["name"] == "还没去过", !node.flag("visited")) << node.text("id");
    EXPECT_EQ(node.flag("visited"), expedition["discovered_node_ids"].contains(node["id"]));
  }
  for (const Value& edge : shown["edges"]) {
    const auto is_visited = [&](const char* end) {
      return expedition["discovered_node_ids"].contains(edge[end]);
    };
    EXPECT_TRUE(is_visited("from") || is_visited("to")) << "a way between two unknown rooms";
    EXPECT_EQ(edge.flag("walked"), is_visited("from") && is_visited("to"));
  }
}

TEST_F(PaperFloorMapTest, APressOnARoomAsksAndGoesThere) {
  open("floor");
  const std::string here = game().expedition().text("current_room_instance_id");
  std::string next, back;
  for (const Value& node : Phase8FloorMap::project(game().content, game().expedition())["nodes"]) {
    // Leaves out his own room and those that are not enabled. Where several fit, the last one
    // found is pressed.
    if (node.text("id") == here || !node.flag("enabled")) continue;
    (node.flag("visited") ? back : next) = node.text("id");
  }
  const auto command = [&](const std::string& target) {
    return "ExplorationService.move_to \"" + target + "\" \"" + here + "\"";
  };
  EXPECT_TRUE(player_.press(name_of(back)));
  EXPECT_TRUE(game().audio.click_player.playing());
  EXPECT_EQ(sent(), command(back)) << "a known way needs no question";
  EXPECT_TRUE(player_.press(name_of(next)));
  EXPECT_EQ(sent(), "");
  EXPECT_TRUE(player_.press(kGoIn));
  EXPECT_EQ(sent(), command(next));
  EXPECT_TRUE(game().state.room_panel_open);
}

// So the marker can walk from the old room to the new one.
TEST_F(PaperFloorMapTest, TheMapStaysOnItsFloor) {
  open("floor");
  // A weak handle doesn't keep the control alive, so it turns false once the map is destroyed.
  const Weak<Control> map = stage_.find<Control>("FixedFloorMap");
  game().turn_to("journal");
  game().turn_to("");
  ASSERT_TRUE(map);
  EXPECT_TRUE(map->visible_in_tree());
  game().model.set("exploration", "current_floor", 2);
  game().redraw();
  EXPECT_TRUE(map) << "it builds itself anew";
  game().open_shell("main");
  wait();
  game().redraw();
  EXPECT_FALSE(map);
}

}  // namespace
