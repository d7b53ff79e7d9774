#pragma once

#include <vector>

#include "ui_dev/gallery/sample_game.h"

// Has the prince meet a fight on his way that the player has not seen yet.
void show_battle(SampleServices& game, const char* encounter_id);

// Parts of the list of all sample pages.
std::vector<SamplePage> profile_pages();
std::vector<SamplePage> battle_pages();
std::vector<SamplePage> expedition_pages();
