/*
 * Presses the signs of the map screen and checks the command that each press sends, where a sign
 * stands in two languages, and how long the sign objects live. The player acts on what the stage
 * shows, while sign() looks up a control by the id of its place. A press that returns false means
 * that nothing there could be pressed.
 */
#include "ui_dev/game_screen/game_screen_fixture.h"

namespace {

class PaperWorldMapTest : public GameScreenFixture {
 protected:
  Control* sign(const char* map_id) { return stage_.find<Control>(map_id); }
};

TEST_F(PaperWorldMapTest, ASignLeadsToItsPlaceOrShowsWhatIsHere) {
  open("map");
  EXPECT_TRUE(player_.press("map_ch1_temporary_base"));
  EXPECT_EQ(sent(), "Chapter1Service.open_location_panel");
  EXPECT_FALSE(player_.press("map_ch1_adventurer_guild")) << "no road leads there";
  EXPECT_TRUE(player_.press("map_ch1_refugee_settlement"));
  wait();
  EXPECT_TRUE(player_.press(kTravel));
  EXPECT_EQ(
      sent(),
      R"(Chapter1Service.confirm_move "map_ch1_refugee_settlement" "map_ch1_temporary_base" 3)");
}

TEST_F(PaperWorldMapTest, SignsStandWhereThePaintingHasThem) {
  const auto is_near = [](const Rect& rect, Vec2 place, Vec2 size) {
    const auto close = [](float a, float b) { return std::abs(a - b) < 0.1f; };
    return close(rect.position.x, place.x) && close(rect.position.y, place.y) &&
           close(rect.size.x, size.x) && close(rect.size.y, size.y);
  };
  open("map");
  EXPECT_TRUE(is_near(sign("map_ch1_wilderness_depths")->rect(), {392.5f, 209.8f}, {200.6f, 82}));
  DisplayLocale::set_language("en");
  open("map");
  EXPECT_TRUE(is_near(sign("map_ch1_wilderness_depths")->rect(), {352.8f, 188.8f}, {280, 124}));
}

TEST_F(PaperWorldMapTest, TheMapStaysWhileOnlyDialogsChange) {
  open("map");
  // A weak pointer tells the same sign from a rebuilt one that looks alike: it equals the found
  // sign while the map is kept, and turns false once the old sign is freed.
  const Weak<Control> old = sign("map_ch1_temporary_base");
  game().turn_to("next_day");
  game().turn_to("");
  wait();
  EXPECT_NE(stage_.find("FormalWorldMap"), nullptr);
  EXPECT_EQ(old, sign("map_ch1_temporary_base"));
  game().model.set("chapter1", "time_current", 1);
  game().redraw();
  wait();
  EXPECT_FALSE(old) << "now it is too late to go anywhere";
}

}  // namespace
