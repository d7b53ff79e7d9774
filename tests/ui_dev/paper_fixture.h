#pragma once

#include <gtest/gtest.h>

#include "core/disk_files.h"
#include "core/loop.h"
#include "core/testing/test_host.h"
#include "engine/control/area.h"
#include "engine/control/stage.h"
#include "services/text/display_locale.h"
#include "ui_dev/paper_player.h"
#include "ui_dev/scenery/sand_moon.h"
#include "ui_dev/ui_motion.h"

// A stage with a screen on it, and somebody in front.
class PaperFixture : public testing::Test {
 protected:
  PaperFixture() {
    host().resources = &resources_;
    UiMotion::reduced_motion = false;
    DisplayLocale::set_language("zh");
  }
  ~PaperFixture() override { DisplayLocale::forget_language(); }

  // Lets so many frames of 10 milliseconds pass.
  static void frames(int count) {
    for (int i = 0; i < count; ++i) loop().advance(0.01);
  }

  // The hourglass of a night.
  static const SandMoon* moon_in(const Node& node) {
    for (const auto& child : node.children()) {
      if (const auto* const moon = dynamic_cast<const SandMoon*>(child.get())) return moon;
      if (const SandMoon* const moon = moon_in(*child)) return moon;
    }
    return nullptr;
  }

  TestHost world_;
  DiskFiles resources_{"build/sanitized/resources"};
  Stage stage_{{1080, 1920}};
  PaperPlayer player_{stage_};
  Area& screen_ = stage_.add<Area>().cover();
};
