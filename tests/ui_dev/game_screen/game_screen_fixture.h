#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/control/picture_view.h"
#include "ui_dev/gallery/sample_game.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/paper_fixture.h"

using namespace button_texts;

// Somebody in front of the game. The services only note what they are asked for.
//
//   open("next_day");                       // a moment of the sample pages
//   EXPECT_TRUE(player_.press(kSleep));
//   EXPECT_EQ(sent(), "Chapter1Service.next_day");
class GameScreenFixture : public PaperFixture {
 protected:
  // Shows the game at a moment, once `prepare` has changed something of it.
  void open(const std::string& page, const std::function<void(SampleServices&)>& prepare = {}) {
    auto services = SamplePage::at(page);
    services_ = services.get();
    if (prepare) prepare(*services);
    const ScreenState state = services->state;
    stage_.change_scene(std::make_unique<GameScreen>(std::move(services), state));
    UiMotion::reduced_motion = true;  // its own preferences say otherwise
    wait();
  }
  GameView& game() { return static_cast<GameScreen&>(*stage_.scene()).view(); }

  // Whether that picture is seen anywhere in a part of the screen.
  static bool shows(const Node& node, const Picture& picture) {
    return std::ranges::any_of(node.children(), [&](const auto& child) {
      const auto* const view = dynamic_cast<const PictureView*>(child.get());
      return (view && view->shown().get() == &picture) || shows(*child, picture);
    });
  }

  // Lets the services answer, and forgets what the screen asked to know where it stands.
  static void wait() { frames(20); }
  // The commands since the last time, without what the screen asks by itself.
  std::string sent() {
    wait();
    std::string lines;
    for (const std::string& line : std::exchange(services_->asked, {})) {
      if (line.ends_with(".snapshot") || line.ends_with(".initialize")) continue;
      lines += (lines.empty() ? "" : "\n") + line;
    }
    return lines;
  }

  SampleServices* services_ = nullptr;
};
