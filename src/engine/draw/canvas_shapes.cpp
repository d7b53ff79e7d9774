/*
 * Turns lines, boxes, circles and polygons into triangles with soft edges. Most shapes are made of
 * closed paths with equally many points: fan() fills the innermost, and band() joins one path to
 * the next, down to a clear colour one pixel further out. stroke() and fill() build the same kind
 * of strips around paths moved sideways by beside(). Each of them calls brush() before it adds
 * corners, since that picks the batch, and counts its indices from the number of corners held
 * before its own.
 */
#include <cmath>
#include <numbers>

#include "engine/draw/canvas.h"
#include "engine/draw/triangles.h"

namespace {

constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// How many straight pieces a round corner of so many pixels needs.
int pieces_for(float pixels) {
  // This is for a quarter turn: a radius of 16 pixels gets 6 pieces, and 0 gets 1. Growing with
  // the root keeps the pieces within about a seventh of a pixel of the true arc, up to a radius of
  // 256, where 24 is reached.
  return std::clamp(static_cast<int>(std::ceil(std::sqrt(pixels) * 1.5f)), 1, 24);
}

// Goes around a rectangle that was shrunk from one with round corners, so that its edge stays
// parallel to that one's. Every path of the same `pieces` has as many points.
std::vector<Vec2> rounded(const Rect& rect, float radius, const Sides& shrunk, int pieces) {
  // Negative sides make the rectangle larger.
  const Rect inner = rect.shrunk(shrunk);
  const Vec2 begin = inner.position;
  // Keeps the path from turning inside out where the sides take away more than there is.
  const Vec2 end = Vec2::larger(inner.end(), begin);
  // The radius shrinks with the side, so that the arcs keep their centre: 8 with a border of 3
  // leaves 5. Beyond that the corner is sharp.
  const auto reach = [radius](float width) { return std::max(0.0f, radius - width); };
  const float left = reach(shrunk.left);
  const float top = reach(shrunk.top);
  const float right = reach(shrunk.right);
  const float bottom = reach(shrunk.bottom);
  // Begins at the bottom right, because angles run from the right over the bottom.
  const struct {
    Vec2 center, radius;
  } corners[] = {{{end.x - right, end.y - bottom}, {right, bottom}},
                 {{begin.x + left, end.y - bottom}, {left, bottom}},
                 {{begin.x + left, begin.y + top}, {left, top}},
                 {{end.x - right, begin.y + top}, {right, top}}};
  std::vector<Vec2> path;
  path.reserve(4 * (pieces + 1));
  for (int corner = 0; corner < 4; ++corner) {
    // Both ends of an arc are included, so each corner has `pieces` + 1 points, and the straight
    // sides come about between one corner's last point and the next one's first.
    for (int piece = 0; piece <= pieces; ++piece) {
      const float turned = static_cast<float>(corner) + static_cast<float>(piece) / pieces;
      path.push_back(corners[corner].center +
                     Vec2::at_angle(turned * kTurn / 4) * corners[corner].radius);
    }
  }
  return path;
}

// Does something to each side.
template <typename Change>
Sides changed(const Sides& sides, Change change) {
  return {change(sides.left), change(sides.top), change(sides.right), change(sides.bottom)};
}

// How far a point lies outside of a rectangle with round corners.
float distance_to(const Rect& rect, float radius, Vec2 point) {
  const Vec2 half = rect.size / 2;
  const Vec2 way = point - rect.center();
  // Measured from the centres of the round corners. In a rectangle 100 wide with radius 10, a
  // point 60 to the right of the middle has 20 here, so it lies 10 outside. Inside, the result is
  // zero or less but no true depth, as it stops at -radius.
  const Vec2 over{std::abs(way.x) - half.x + radius, std::abs(way.y) - half.y + radius};
  return Vec2::larger(over, {}).length() - radius;
}

// Makes a path of lines wider on one side by `distance`; it stays parallel to itself, but sharp
// corners don't reach further than four times that.
std::vector<Vec2> beside(const std::vector<Vec2>& path, bool closed, float distance) {
  std::vector<Vec2> moved;
  moved.reserve(path.size());
  // The path must not be empty, or this would wrap around.
  const size_t last = path.size() - 1;
  for (size_t i = 0; i <= last; ++i) {
    const Vec2 before = i > 0 ? path[i - 1] : path[last];
    const Vec2 after = i < last ? path[i + 1] : path[0];
    Vec2 in = (path[i] - before).direction();
    Vec2 out = (after - path[i]).direction();
    // The ends of an open path have one neighbour only, and so are cut off straight.
    if (!closed && i == 0) in = out;
    if (!closed && i == last) out = in;
    const Vec2 middle = (in + out).direction();
    // The cosine of half the turn. Dividing by it keeps the width even around corners: at a right
    // angle it is 0.71, so the point moves 1.41 times the distance. The lower bound of 0.25 is
    // what limits sharp corners.
    const float bend = std::max(0.25f, middle.x * out.x + middle.y * out.y);
    moved.push_back(path[i] + Vec2{-middle.y, middle.x} * (distance / bend));
  }
  return moved;
}

// Leaves out points that repeat the one before them.
std::vector<Vec2> without_repetitions(std::span<const Vec2> points) {
  std::vector<Vec2> path;
  for (const Vec2 point : points) {
    // A piece without length would have no direction for beside(). Comparing with the last point
    // kept lets many tiny steps still add up to a new one.
    if (path.empty() || (point - path.back()).length() > 1e-4f) path.push_back(point);
  }
  return path;
}

}  // namespace

// Fills a path that has no dents.
void Canvas::fan(const Path& path, const Color& color) {
  const Corner corner = brush(color);
  const uint32_t first = add(corner, path[0]);
  for (size_t i = 1; i < path.size(); ++i) {
    const uint32_t next = add(corner, path[i]);
    // All triangles share the first point, which covers the path exactly only if it has no dents.
    if (i > 1) triangle(first, next - 1, next);
  }
}

// Fills what lies between two closed paths of as many points, with colours that run into each
// other.
void Canvas::band(const Path& from, const Color& from_color, const Path& to,
                  const Color& to_color) {
  const Corner first = brush(from_color);
  const Corner second = brush(to_color);
  const auto begin = static_cast<uint32_t>(corners_.size());
  const auto count = static_cast<uint32_t>(from.size());
  // The paths alternate, so from[i] has the number begin + 2 * i, and to[i] the one after it.
  for (uint32_t i = 0; i < count; ++i) {
    add(first, from[i]);
    add(second, to[i]);
  }
  for (uint32_t i = 0; i < count; ++i) {
    const uint32_t here = begin + 2 * i;
    // The remainder leads from the last pair back to the first, which closes the ring.
    const uint32_t next = begin + 2 * ((i + 1) % count);
    triangle(here, here + 1, next);
    triangle(next, here + 1, next + 1);
  }
}

void Canvas::rect(const Rect& rect, const Color& color) {
  if (rect.empty() || color.alpha <= 0) return;
  // Edges on whole pixels need no fading. This flag makes draw() keep them there when it moves the
  // canvas.
  sharp_ = true;
  quad(brush(color), snapped(rect), {{}, {1, 1}});
}

void Canvas::outline(const Rect& rect, const Color& color, float width) {
  BoxLook look;
  look.border = color;
  look.border_width = Sides::all(width);
  // A border lies inside its box, so the box grows by half the width to centre the stroke on the
  // edge.
  box(rect.grown(width / 2), look);
}

void Canvas::box(const Rect& rect, const BoxLook& look) {
  if (rect.empty()) return;
  sharp_ = true;
  const Rect edge = snapped(rect);
  const float half = pixel() / 2;
  // Round corners must not overlap: a box of 100 by 20 with a radius of 30 gets 10.
  const float radius = std::min({look.corner_radius, edge.size.x / 2, edge.size.y / 2});
  const int pieces = pieces_for(radius / pixel());
  // All paths of the box get the same `pieces`, which band() relies on.
  const auto path = [&](const Sides& shrunk) { return rounded(edge, radius, shrunk, pieces); };
  const Sides border = changed(look.border_width, [this](float width) { return snapped(width); });

  if (look.shadow.alpha > 0) box_shadow(edge, radius, look);
  if (look.fill.alpha > 0) {
    // The fill's edge hides under the border, unless that lets it shine through.
    const float hidden = look.border.alpha >= 1 ? 0.5f : look.border.alpha > 0 ? 1.0f : 0.0f;
    // With a border of 4, the fill ends 2 inside the edge if the border is opaque, 4 inside if it
    // is translucent, and at the edge itself if it is clear.
    const auto at = [&](float more) {
      return path(changed(border, [=](float width) { return width * hidden + more; }));
    };
    // Round edges cross pixels and have to fade, from half a pixel inside to half a pixel outside.
    // Straight ones lie on whole pixels already.
    if (radius > 0) {
      const Path inside = at(half);
      fan(inside, look.fill);
      band(inside, look.fill, at(-half), look.fill.with_alpha(0));
    } else {
      fan(at(0), look.fill);
    }
  }
  if (look.border.alpha > 0 && border != Sides()) {
    // A side without width stays at zero on every path, so the bands have no area there and no
    // faint line appears.
    const auto at = [&](float part, float more) {
      return path(
          changed(border, [=](float width) { return width > 0 ? width * part + more : 0; }));
    };
    const Color faded = look.border.with_alpha(0);
    const Path outside = at(0, half);
    const Path inside = at(1, -half);
    // For a border of 3 pixels, the colour is full from 0.5 to 2.5 and fades out over one pixel on
    // either side.
    band(at(0, -half), faded, outside, look.border);
    band(outside, look.border, inside, look.border);
    band(inside, look.border, at(1, half), faded);
  }
}

// Draws a box's shadow, but only around the box, so that it doesn't show through.
void Canvas::box_shadow(const Rect& rect, float radius, const BoxLook& look) {
  const Rect shadow{rect.position + look.shadow_offset, rect.size};
  // At least one pixel, which softens a hard shadow's edge and keeps the division below from
  // meeting zero.
  const float size = std::max(look.shadow_size, pixel());
  const int pieces = pieces_for((radius + size) / pixel());
  const Path begin = rounded(rect, radius, {}, pieces);
  Path full = rounded(shadow, radius, {}, pieces);
  Path faded = rounded(shadow, radius, Sides::all(-size), pieces);
  const Corner corner = brush(look.shadow);
  const auto shade = [&](Vec2 place) {
    // Full up to the shadow's edge, then fading evenly: with a size of 10, a place 4 away keeps
    // 0.6. As it goes by the place alone, corners that are pulled to the box below get the right
    // shade too.
    const float left = 1 - std::clamp(distance_to(shadow, radius, place) / size, 0.0f, 1.0f);
    Corner shaded = corner;
    shaded.color[3] = static_cast<uint8_t>(static_cast<float>(corner.color[3]) * left);
    return add(shaded, place);
  };
  const auto count = static_cast<uint32_t>(begin.size());
  const auto first = static_cast<uint32_t>(corners_.size());
  for (uint32_t i = 0; i < count; ++i) {
    // Points that would lie beneath the box are pulled onto its edge. If the shadow is moved down
    // by 8, its upper edge falls inside the box, and the ring there shrinks to nothing.
    if (distance_to(rect, radius, full[i]) <= 0) full[i] = begin[i];
    if (distance_to(rect, radius, faded[i]) <= 0) faded[i] = begin[i];
    for (const Vec2 place : {begin[i], full[i], faded[i]}) shade(place);
  }
  // Each step has three corners: the first ring joins box and shadow edge, the second one shadow
  // edge and faded edge.
  for (uint32_t i = 0; i < count; ++i) {
    for (uint32_t ring = 0; ring < 2; ++ring) {
      const uint32_t here = first + 3 * i + ring;
      const uint32_t next = first + 3 * ((i + 1) % count) + ring;
      triangle(here, here + 1, next);
      triangle(next, here + 1, next + 1);
    }
  }
}

// Draws a line along a path, fading out over one pixel on all sides.
void Canvas::stroke(Path points, bool closed, const Color& color, float width) {
  if (points.size() < 2 || width <= 0) return;
  const float half = pixel() / 2;
  // A line thinner than a pixel is as wide as one, but fainter.
  const Color full = color.with_alpha(color.alpha * std::min(1.0f, width / pixel()));
  // Never less than half a pixel, so that the two opaque sides below can meet but not cross.
  const float reach = std::max(width / 2, half);
  if (!closed) {
    // Both directions are taken before points are inserted, which shifts the places in the path.
    const Vec2 begin = (points[1] - points[0]).direction();
    const Vec2 end = (points.back() - points[points.size() - 2]).direction();
    // Each end becomes two points, half a pixel before and behind it, between which the line
    // fades. After the insertion, points[1] is the former first one.
    points.insert(points.begin(), points[0] - begin * half);
    points[1] += begin * half;
    points.push_back(points.back() + end * half);
    points[points.size() - 2] -= end * half;
  }
  const Path sides[] = {beside(points, closed, -reach - half), beside(points, closed, half - reach),
                        beside(points, closed, reach - half), beside(points, closed, reach + half)};
  const Corner opaque = brush(full);
  const Corner clear = brush(full.with_alpha(0));
  const auto count = static_cast<uint32_t>(points.size());
  const auto first = static_cast<uint32_t>(corners_.size());
  for (uint32_t i = 0; i < count; ++i) {
    // The outermost points of an open line are clear right across, which makes its ends fade.
    const bool tip = !closed && (i == 0 || i == count - 1);
    for (int side = 0; side < 4; ++side) {
      add(tip || side == 0 || side == 3 ? clear : opaque, sides[side][i]);
    }
  }
  for (uint32_t i = 0; i < (closed ? count : count - 1); ++i) {
    for (uint32_t side = 0; side < 3; ++side) {
      const uint32_t here = first + 4 * i + side;
      const uint32_t next = first + 4 * ((i + 1) % count) + side;
      triangle(here, here + 1, next);
      triangle(next, here + 1, next + 1);
    }
  }
}

void Canvas::line(Vec2 from, Vec2 to, const Color& color, float width) {
  stroke({from, to}, false, color, width);
}

void Canvas::polyline(std::span<const Vec2> points, const Color& color, float width) {
  Path path = without_repetitions(points);
  // Three different points and the first one again are the least that closes. Going forth and back
  // between two points stays an open line.
  const bool closed = path.size() > 3 && (path.front() - path.back()).length() <= 1e-4f;
  // stroke() joins the last point to the first by itself, and the repeated one would have no
  // direction.
  if (closed) path.pop_back();
  stroke(std::move(path), closed, color, width);
}

void Canvas::arc(Vec2 center, float radius, float from, float to, int segments, const Color& color,
                 float width) {
  Path path;
  // Gives one point more than `segments`, which has to be at least 1 because of the division.
  for (int i = 0; i <= segments; ++i) {
    const float angle = from + (to - from) * static_cast<float>(i) / static_cast<float>(segments);
    path.push_back(center + Vec2::at_angle(angle) * radius);
  }
  polyline(path, color, width);
}

void Canvas::circle(Vec2 center, float radius, const Color& color, float width) {
  // pieces_for() counts for a quarter, hence the four. polyline() joins the ring when its end
  // comes back to its beginning.
  arc(center, radius, 0, kTurn, 4 * pieces_for(radius / pixel()), color, width);
}

void Canvas::disc(Vec2 center, float radius, const Color& color) {
  if (radius <= 0 || color.alpha <= 0) return;
  // A square whose radius is half its side is a circle. Nothing is snapped here, so a disc can
  // move by less than a pixel.
  const Rect rect{center - Vec2{radius, radius}, Vec2{radius, radius} * 2};
  const int pieces = pieces_for(radius / pixel());
  // A disc smaller than a pixel must not shrink beyond its centre.
  const float half = std::min(pixel() / 2, radius);
  const Path inside = rounded(rect, radius, Sides::all(half), pieces);
  fan(inside, color);
  band(inside, color, rounded(rect, radius, Sides::all(-half), pieces), color.with_alpha(0));
}

void Canvas::polygon(std::span<const Vec2> points, const Color& color) {
  fill(points, brush(color), {});
}

void Canvas::polygon(std::span<const Vec2> points, const Picture& picture,
                     std::span<const Vec2> places, const Color& tint) {
  const Cutout cutout = cut(picture, {{}, picture.size()});
  if (cutout.limits.empty()) return;
  Path texture_places;
  // There has to be a place for each point, since fill() looks them up by the point's number.
  for (const Vec2 place : places) texture_places.push_back(cutout.texture_place(place));
  fill(points, brush(cutout, tint), texture_places);
}

// Fills any simple path, fading out over one pixel at its edge.
void Canvas::fill(std::span<const Vec2> points, Corner corner, const Path& texture_places) {
  if (points.size() < 3 || corner.color[3] == 0) return;
  const Path path(points.begin(), points.end());
  // The sign of the area tells which way the path turns, so that `half` leads outward whichever
  // way the points run.
  const float half = (area_of(path) > 0 ? -pixel() : pixel()) / 2;
  const Path inside = beside(path, true, -half);
  const Path outside = beside(path, true, half);
  Corner faded = corner;
  faded.color[3] = 0;
  const auto first = static_cast<uint32_t>(corners_.size());
  const auto count = static_cast<uint32_t>(path.size());
  for (uint32_t i = 0; i < count; ++i) {
    // Both corners of a pair show the same place, so the picture runs on into the faded edge.
    if (!texture_places.empty()) corner.texture_place = faded.texture_place = texture_places[i];
    add(corner, inside[i]);
    add(faded, outside[i]);
  }
  // The triangles are found on the path itself, but drawn between the inner corners, which have
  // the even numbers.
  for (const auto& [a, b, c] : triangles_of(path)) {
    triangle(first + 2 * a, first + 2 * b, first + 2 * c);
  }
  // The strip from the inner corners to the clear outer ones is the soft edge.
  for (uint32_t i = 0; i < count; ++i) {
    const uint32_t here = first + 2 * i;
    const uint32_t next = first + 2 * ((i + 1) % count);
    triangle(here, here + 1, next);
    triangle(next, here + 1, next + 1);
  }
}
