#pragma once

#include "engine/control/stage.h"

// Opens the game's window with the stage in it, and its sound. A native program goes on when the
// window was closed, and gets what it ends with. In the browser this returns at once and the game
// goes on, so the stage has to outlive main().
int show_stage(Stage& stage);
