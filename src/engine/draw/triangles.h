#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/draw/geometry.h"

// The area inside a path; negative when it goes against the clock, as seen on the screen.
float area_of(const std::vector<Vec2>& path);

// Cuts a simple polygon into triangles of its points' numbers.
std::vector<std::array<uint32_t, 3>> triangles_of(const std::vector<Vec2>& path);
