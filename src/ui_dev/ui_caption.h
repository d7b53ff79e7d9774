#pragma once

#include <string>

#include "engine/tree/node.h"

// What the player reads on a button.
struct UiCaption {
  // Its own text, or the first of what lies on it.
  static std::string of(const Node& button);
};
