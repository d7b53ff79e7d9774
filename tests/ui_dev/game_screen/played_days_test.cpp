#include <random>

#include "ui_dev/gallery/played_days.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/paper_fixture.h"

namespace {

// Somebody who presses whatever there is, in the real game with its own content.
class PaperPlayedDaysTest : public PaperFixture {
 protected:
  void begin() {
    ScreenState state;
    state.shell_page.clear();
    stage_.change_scene(std::make_unique<GameScreen>(std::make_unique<PlayedDays>(), state));
    UiMotion::reduced_motion = true;
    frames(40);
  }
  GameView& game() { return static_cast<GameScreen&>(*stage_.scene()).view(); }

  // The buttons that can be pressed now.
  static void collect(const Node& node, std::vector<Button*>& buttons) {
    for (const auto& child : node.children()) {
      auto* const button = dynamic_cast<Button*>(child.get());
      if (button && button->visible_in_tree() && !button->disabled()) buttons.push_back(button);
      collect(*child, buttons);
    }
  }
};

TEST_F(PaperPlayedDaysTest, WhateverIsPressedThereIsAlwaysSomethingToDo) {
  begin();
  std::mt19937 random(getenv("SEED") ? atoi(getenv("SEED")) : 7);
  const char* const count = getenv("PRESSES");
  std::string last;
  for (int press = 0; press < (count ? atoi(count) : 60); ++press) {
    std::vector<Button*> buttons;
    Control& dialogs = game().dialogs;
    collect(dialogs.children().empty() ? *stage_.scene() : static_cast<Node&>(dialogs), buttons);
    std::erase_if(buttons, [](Button* button) {
      return button->text() == "菜单" || button->text() == "主菜单";
    });
    const std::string page = player_.read();
    EXPECT_EQ(page.find("text_"), std::string::npos) << page;
    if (getenv("SHOW")) {
      const size_t at = page.find("[睡觉]") != page.npos   ? page.find("[睡觉]") + 9
                        : page.find("(睡觉)") != page.npos ? page.find("(睡觉)") + 9
                                                           : 0;
      std::printf("---- %d day %d time %d gold %d hp %d lv %d page=%s %s %s\n%s", press,
                  (int)game().chapter().integer("day"),
                  (int)game().chapter().integer("time_current"),
                  (int)game().chapter().integer("gold"),
                  (int)game().chapter()["prince"].integer("current_hp"),
                  (int)game().chapter()["prince"].integer("level"), game().state.page.c_str(),
                  DuePage::of(game()).name, game().state.error.c_str(), page.substr(at).c_str());
    }
    if (buttons.size() > 4 && dialogs.children().empty())
      std::erase_if(buttons, [](Button* button) {
        return button->text() == "莱昂" || button->text() == "地图" || button->text() == "札记" ||
               button->text() == "睡觉";
      });
    ASSERT_FALSE(buttons.empty()) << page;
    if (game().replay.loaded) {
      frames(100);
      continue;
    }
    Button* const button = buttons[random() % buttons.size()];
    last = button->text().empty() ? button->name() : button->text();
    if (getenv("SHOW")) std::printf(">>>> %s\n", last.c_str());
    button->press();
    frames(30);
  }
}

}  // namespace
