#pragma once

#include <string>
#include <vector>

#include "engine/testing/player.h"
#include "services/text/filled_text.h"

// Somebody in front of the game's screens, who knows its texts by their keys: what stands there can
// be reworded without him.
//
//   EXPECT_TRUE(player_.press(button_texts::kSleep));
//   EXPECT_TRUE(player_.sees("text_artifact_ch1_warm_stone")) << player_.read();
class PaperPlayer : public Player {
 public:
  using Player::Player;

  bool press(const std::string& text, const std::vector<Value>& values = {}) {
    return Player::press(filled_text(text, values));
  }
  bool sees(const std::string& text, const std::vector<Value>& values = {}) {
    return read().find(filled_text(text, values)) != std::string::npos;
  }
};
