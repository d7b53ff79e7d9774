#include "engine/draw/triangles.h"

#include <numeric>

namespace {

// Twice the area of a triangle; positive when it turns with the clock, as seen on the screen.
float turn(Vec2 a, Vec2 b, Vec2 c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

}  // namespace

float area_of(const std::vector<Vec2>& path) {
  float doubled = 0;
  for (size_t i = 0; i < path.size(); ++i) {
    const Vec2 next = path[(i + 1) % path.size()];
    doubled += path[i].x * next.y - path[i].y * next.x;
  }
  return doubled / 2;
}

// Takes off one corner after another that has no other point in it. A path that crosses itself
// ends with what is left.
std::vector<std::array<uint32_t, 3>> triangles_of(const std::vector<Vec2>& path) {
  const float direction = area_of(path) > 0 ? 1 : -1;
  std::vector<uint32_t> left(path.size());
  std::iota(left.begin(), left.end(), 0);
  std::vector<std::array<uint32_t, 3>> triangles;
  const auto is_free = [&](const std::array<uint32_t, 3>& corner) {
    const Vec2 a = path[corner[0]];
    const Vec2 b = path[corner[1]];
    const Vec2 c = path[corner[2]];
    if (turn(a, b, c) * direction < 0) return false;
    for (const uint32_t other : left) {
      const Vec2 p = path[other];
      if (p == a || p == b || p == c) continue;
      if (turn(a, b, p) * direction >= 0 && turn(b, c, p) * direction >= 0 &&
          turn(c, a, p) * direction >= 0) {
        return false;
      }
    }
    return true;
  };
  for (size_t at = 0, tried = 0; left.size() > 2 && tried < left.size();) {
    const size_t count = left.size();
    const std::array<uint32_t, 3> corner{left[(at + count - 1) % count], left[at % count],
                                         left[(at + 1) % count]};
    if (is_free(corner)) {
      triangles.push_back(corner);
      left.erase(left.begin() + static_cast<long>(at % count));
      tried = 0;
    } else {
      ++at;
      ++tried;
    }
  }
  return triangles;
}
