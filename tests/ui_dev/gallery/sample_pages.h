#pragma once

#include <vector>

#include "ui_dev/gallery/sample_game.h"

// Parts of the list of all sample pages.
std::vector<SamplePage> battle_pages();
std::vector<SamplePage> expedition_pages();
