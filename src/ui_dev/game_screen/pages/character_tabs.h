#pragma once

#include <string>

#include "core/value.h"

class Dialog;
class GameView;

// Parts of the prince's sheet that have a file of their own.
void status_tab(GameView& game, Dialog& dialog);
void gear_tab(GameView& game, Dialog& dialog);
void skills_tab(GameView& game, Dialog& dialog);
// Who fights beside whoever gave to all beggars; "" where nobody does.
std::string beggars_help(const Value& chapter);
