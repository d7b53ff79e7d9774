#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"

class GameView;

// What the player wants to know of a thing before he takes, buys or learns it. Whatever offers one
// asks here, so that nobody pays for what he couldn't use.
struct OfferWords {
  // What it does, which of the prince's skills it helps, and what of it would be too much for him.
  // An upgrade grows from the level before to this one; a piece of equipment is as its instance.
  static std::string about(const GameView& game, const std::string& category, const std::string& id,
                           int64_t level = 1, const Value& piece = Object{});
  // Which of his skills it helps, in a line of its own; "" where it needs none.
  static std::string help_of(const GameView& game, const std::string& category,
                             const std::string& id);
};
