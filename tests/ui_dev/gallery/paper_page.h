#pragma once

#include <memory>

#include "engine/control/control.h"

// The paper kit as the game's screens use it: texts, buttons, drawings, and dialogs to open.
std::unique_ptr<Control> paper_page();
// Pictures of people, things and places, and the options of a talk.
std::unique_ptr<Control> art_page();
// Tiles to drag: a formation, and a pack with its filters and pages.
std::unique_ptr<Control> inventory_page();
// All that can be heard: places, and the sounds under the hand.
std::unique_ptr<Control> sound_page();
