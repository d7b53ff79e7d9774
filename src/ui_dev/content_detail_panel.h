#pragma once

#include <functional>
#include <string>

#include "engine/control/control.h"

// A card that tells about a skill, an artifact or anything else with an id, and may offer to do
// something with it.
struct ContentDetailPanel {
  static Control& open(Control& parent, const std::string& title, const std::string& description,
                       const std::string& item_id = "", const std::string& action_text = "",
                       std::function<void()> action = {});
};
