#include "engine/control/centered.h"

void Centered::arrange() {
  each_shown([this](Control& child) {
    const float width = child.needed_width();
    const Vec2 needed = {width, child.needed_height(width)};
    place(child, {(size() - needed) / 2, needed});
  });
}
