#pragma once

#include <memory>

#include "engine/control/control.h"

// The paper kit as the game's screens use it: texts, buttons, drawings, and dialogs to open.
std::unique_ptr<Control> paper_page();
