#include "core/json.h"
#include "ui_dev/game_screen/game_screen_fixture.h"

namespace {

class PaperWebContractTest : public GameScreenFixture {
 protected:
  // The attributes as the scripts have left them.
  Value attributes() {
    Value all = Object{};
    for (const std::string& script : world_.page.scripts) {
      const size_t begin = script.find('{');
      if (!script.starts_with("Object.assign(document") || begin == script.npos) continue;
      const Value written = Json::parse(script.substr(begin, script.rfind('}') + 1 - begin)).value;
      for (const auto& [name, value] : written.members()) all.set(name, value);
    }
    return all;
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
  bool can_sleep = false;
  for (const Value& control : map["controls"]) can_sleep |= control.text("text") == "睡吧";
  EXPECT_TRUE(can_sleep);

  const size_t count = world_.page.scripts.size();
  game().redraw();
  frames(60);
  EXPECT_EQ(world_.page.scripts.size(), count) << "nothing has changed";
}

TEST_F(PaperWebContractTest, ABattleIsToldStepByStep) {
  host().tags = {"web"};
  open("battle");
  frames(34 * 3);
  const Value all = attributes();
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
  const Value shown = Json::parse(all.text("battleArtIds")).value;
  EXPECT_TRUE(shown.contains("unit_ch1_prince")) << all.text("battleArtIds");
}

}  // namespace
