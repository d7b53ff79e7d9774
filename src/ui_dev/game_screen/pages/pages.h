#pragma once

#include <cstdint>

class Dialog;
class GameView;
class Value;

// The pages and dialogs of the game, each in a file of its name. A page builds itself into
// GameView::column, a dialog opens one. When each of them is due, the table in due_page.cpp tells.

// In front of the game.
void title_page(GameView& game);

// The journey, which lies under its dialogs.
void main_page(GameView& game);
void show_health(GameView& game, int64_t health);
// The places of the world, or the rooms of the floor.
void add_map_panel(GameView& game);

// What the run makes the player look at.
void error_dialog(GameView& game);
void intro_dialog(GameView& game);
void receipt_dialog(GameView& game);
// What all receipts share: the lines that tell what has changed, and their last button.
void add_changes(GameView& game, Dialog& dialog, const Value& receipt);
void acknowledge(GameView& game, const Value& receipt);

// What the player has opened.
void move_dialog(GameView& game);
void next_day_dialog(GameView& game);
