#pragma once

#include <memory>

#include "engine/draw/picture.h"

// Pictures that are worked out instead of loaded: a sheet of 64 by 48 pixels with a cell of its own
// colour in each corner, and a frame for nine-patches.
std::shared_ptr<Picture> gallery_sheet();
std::shared_ptr<Picture> gallery_frame();
