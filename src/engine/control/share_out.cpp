#include "engine/control/share_out.h"

#include <algorithm>

void share_out(std::vector<Length>& lengths, float room) {
  // Whoever needs more than its share gets what it needs, which leaves less to share.
  for (bool settled = false; !settled;) {
    float rest = room;
    float shares = 0;
    for (const Length& one : lengths) {
      if (one.share <= 0) rest -= one.needed;
      shares += std::max(one.share, 0.0f);
    }
    settled = true;
    for (Length& one : lengths) {
      if (one.share <= 0 || rest * one.share >= one.needed * shares) continue;
      one.share = 0;
      settled = false;
    }
    if (!settled) continue;
    for (Length& one : lengths) {
      if (one.share > 0) one.needed = rest * one.share / shares;
    }
  }
}
