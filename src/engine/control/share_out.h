#pragma once

#include <vector>

// A length that is needed at least, and the share of spare room that it takes; mostly none.
struct Length {
  float needed = 0;
  float share = 0;
};

// Makes the lengths that have a share fill the room that the others leave, each by its share but
// none shorter than it needs.
void share_out(std::vector<Length>& lengths, float room);
