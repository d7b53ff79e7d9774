/*
 * Checks what the game tells the scripts of a web page about itself: where the player is, which
 * buttons he can press and how far a battle has come. The game writes this as attributes through
 * scripts, and the fixture puts them together again from the scripts that the page has received.
 * Which attributes appear depends on the host's tags, so these are set before a page is opened.
 */
#include "core/json.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/game_screen_fixture.h"

namespace {

class PaperWebContractTest : public GameScreenFixture {
 protected:
  // The attributes as the scripts have left them.
  Value attributes() {
    // The scripts are gone through in order and a later value replaces an earlier one. An
    // attribute that was written once therefore stays until something overwrites it.
    Value all = Object{};
    for (const std::string& script : world_.page.scripts) {
      const size_t begin = script.find('{');
      if (!script.starts_with("Object.assign(document") || begin == script.npos) continue;
      const Value written = Json::parse(script.substr(begin, script.rfind('}') + 1 - begin)).value;
      for (const auto& [name, value] : written.members()) all.set(name, value);
    }
    return all;
  }
  // How far down a button is, as the page tells it.
  int64_t told_height(const std::string& text) {
    const std::string caption = PlayerText::resolve(text);
    // The map is a JSON text inside an attribute, so it has to be parsed a second time.
    const Value map = Json::parse(attributes().text("controlMap")).value;
    for (const Value& control : map["controls"]) {
      if (control.text("text") == caption) return control.integer("y");
    }
    // No height on a page, so a caller can tell a button that is missing from one at the very top.
    return -1;
  }
  // Lets time pass in front of a window. Gives the number of pictures that it showed.
  int watch(double seconds) {
    int pictures = 0;
    // A second is 50 steps of 0.02, so watch(3) takes 150 steps and watch(0.02) a single one.
    for (int i = 0; i < static_cast<int>(seconds * 50); ++i) {
      loop().advance(0.02);
      if (!stage_.needs_drawing()) continue;
      Canvas canvas;
      stage_.draw(canvas);
      stage_.pictured.emit();
      ++pictures;
    }
    return pictures;
  }
};

TEST_F(PaperWebContractTest, ScriptsCanSeeWhereThePlayerIsAndWhatHeCanPress) {
  host().tags = {"web", "debug"};
  open("next_day");
  frames(60);
  Value all = attributes();
  EXPECT_EQ(all.text("day"), "1");
  EXPECT_EQ(all.text("explorationActive"), "false");
  EXPECT_EQ(all.text("playerPage"), "next_day");
  EXPECT_EQ(all.text("lifecycle"), "active_run");
  const Value map = Json::parse(all.text("controlMap")).value;
  EXPECT_EQ(map["logicalWidth"], Value(1080));
  EXPECT_GE(told_height(kSleep), 0);

  const size_t count = world_.page.scripts.size();
  game().redraw();
  frames(60);
  // The redraw gives the same attributes as before, and these must not be written again.
  EXPECT_EQ(world_.page.scripts.size(), count) << "nothing has changed";
}

TEST_F(PaperWebContractTest, ScriptsFindTheButtonsThatWereScrolled) {
  host().tags = {"web", "debug"};
  open("growth");
  watch(3);
  const int64_t before = told_height(kGiveBack);
  const ScrollArea& scroll = game().dialog()->scroll;
  const Vec2 finger = scroll.stage_rect().center();
  player_.finger_down(finger);
  for (int i = 1; i <= 5; ++i) {
    player_.move_finger(finger - Vec2{0, 40.0f * static_cast<float>(i)});
    watch(0.02);
  }
  player_.finger_up(finger - Vec2{0, 200});
  watch(5);
  // The finger moved by 200 in five steps of 40, so anything beyond that was added after it was
  // lifted.
  EXPECT_GT(scroll.offset(), 200) << "it ran on by itself";
  // The button moves up by as much as the page was scrolled: from 1500 with an offset of 260 it
  // comes to 1240. One unit is allowed, as the told height is a whole number.
  EXPECT_NEAR(static_cast<float>(told_height(kGiveBack)),
              static_cast<float>(before) - scroll.offset(), 1);
  EXPECT_EQ(watch(2), 0) << "a page that rests is left alone";
}

TEST_F(PaperWebContractTest, ABattleIsToldStepByStep) {
  host().tags = {"web"};
  open("battle");
  frames(34 * 3);
  const Value all = attributes();
  // A step of the battle takes 34 frames, so three times that brings the cursor to 3.
  EXPECT_EQ(all.text("playbackCursor"), "3");
  EXPECT_FALSE(all.has("playbackDeterministicHash"));
  EXPECT_FALSE(all.has("controlMap"));
}

TEST_F(PaperWebContractTest, DevelopersCanCompareBattles) {
  host().tags = {"web", "debug"};
  open("battle");
  const Value all = attributes();
  EXPECT_EQ(all.text("playbackEventHash"), game().run()["battle_in_progress"].text("event_hash"));
  EXPECT_EQ(all.text("playbackResultHash").size(), 64u);
  EXPECT_EQ(all.text("playbackDeterministicHash").size(), 64u);
  const Value shown = Json::parse(all.text("battleArtIds")).value;
  EXPECT_TRUE(shown.contains("unit_ch1_prince")) << all.text("battleArtIds");
  game().replay.drop();
  game().redraw();
  // The attribute has to be overwritten with an empty text. If it were merely left out, the hash
  // of the dropped battle would still stand on the page.
  EXPECT_EQ(attributes()["playbackDeterministicHash"], "");
}

}  // namespace
