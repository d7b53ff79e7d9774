#pragma once

#include <string>

#include "core/value.h"

// Tells whether what a command has saved can be shown as it stands. Where the game goes on by
// itself, as into a fight or to the next level, the screen first takes a fresh look.
bool can_be_shown(const Value& response);

// What the player can do about a disk that takes nothing more, or "" for any other failure.
std::string storage_trouble(const Value& failure);
// Why a command has failed, as the player may read it. What the disk says is for nobody but us.
std::string reason_of(const Value& failure, const std::string& otherwise);

// Whether all that is played now is gone once the game closes.
bool plays_for_now();
// What becomes of it then: what the caller says of a journey that is kept, or that this one isn't.
std::string after_closing(const std::string& kept);
