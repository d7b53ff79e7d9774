#pragma once

#include "core/value.h"

// Tells whether what a command has saved can be shown as it stands. Where the game goes on by
// itself, as into a fight or to the next level, the screen first takes a fresh look.
bool can_be_shown(const Value& response);
