/*
 * Takes the largest need among the children, plus the padding; with none shown, the padding alone
 * remains.
 */
#include "engine/control/padded.h"

#include <algorithm>

float Padded::content_width() const {
  float most = 0;
  each_shown([&](Control& child) { most = std::max(most, child.needed_width()); });
  return most + padding().sum().x;
}

float Padded::content_height(float width) const {
  float most = 0;
  // Heights are measured at the width within the padding, where arrange() places the children.
  const float room = width - padding().sum().x;
  each_shown([&](Control& child) { most = std::max(most, height_in(child, room)); });
  return most + padding().sum().y;
}

void Padded::arrange() {
  const Rect room = Rect{{}, size()}.shrunk(padding());
  each_shown([&](Control& child) { place(child, room); });
}
