#pragma once

#include <algorithm>
#include <cmath>

// A place, a distance or a size. x goes to the right, y goes down.
struct Vec2 {
  float x = 0;
  float y = 0;

  friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
  friend Vec2 operator/(Vec2 a, Vec2 b) { return {a.x / b.x, a.y / b.y}; }
  friend Vec2 operator*(Vec2 a, float factor) { return {a.x * factor, a.y * factor}; }
  friend Vec2 operator/(Vec2 a, float divisor) { return {a.x / divisor, a.y / divisor}; }
  Vec2 operator-() const { return {-x, -y}; }
  Vec2& operator+=(Vec2 other) { return *this = *this + other; }
  Vec2& operator-=(Vec2 other) { return *this = *this - other; }
  friend bool operator==(Vec2, Vec2) = default;

  float length() const { return std::hypot(x, y); }
  // The vector of length 1 in the same direction; nothing points nowhere.
  Vec2 direction() const {
    const float l = length();
    return l > 0 ? *this / l : Vec2();
  }
  static Vec2 at_angle(float angle) { return {std::cos(angle), std::sin(angle)}; }
  static Vec2 smaller(Vec2 a, Vec2 b) { return {std::min(a.x, b.x), std::min(a.y, b.y)}; }
  static Vec2 larger(Vec2 a, Vec2 b) { return {std::max(a.x, b.x), std::max(a.y, b.y)}; }
};

// Something for each side of a rectangle: margins, border widths, padding.
struct Sides {
  float left = 0;
  float top = 0;
  float right = 0;
  float bottom = 0;

  static Sides all(float width) { return {width, width, width, width}; }
  Vec2 before() const { return {left, top}; }
  Vec2 after() const { return {right, bottom}; }
  Vec2 sum() const { return before() + after(); }
  friend bool operator==(const Sides&, const Sides&) = default;
};

// An upright rectangle.
struct Rect {
  Vec2 position;
  Vec2 size;

  static Rect between(Vec2 begin, Vec2 end) { return {begin, end - begin}; }
  Vec2 end() const { return position + size; }
  Vec2 center() const { return position + size / 2; }
  bool empty() const { return !(size.x > 0 && size.y > 0); }
  // The right and the bottom edge belong to the neighbours.
  bool contains(Vec2 p) const {
    return p.x >= position.x && p.y >= position.y && p.x < end().x && p.y < end().y;
  }
  bool touches(const Rect& other) const { return !common(other).empty(); }
  // What lies in both; without size if nothing does.
  Rect common(const Rect& other) const {
    const Vec2 begin = Vec2::larger(position, other.position);
    return between(begin, Vec2::larger(begin, Vec2::smaller(end(), other.end())));
  }
  Rect grown(const Sides& by) const { return between(position - by.before(), end() + by.after()); }
  Rect grown(float by) const { return grown(Sides::all(by)); }
  Rect shrunk(const Sides& by) const { return between(position + by.before(), end() - by.after()); }
  friend bool operator==(const Rect&, const Rect&) = default;
};

// How a node's own coordinates lie in those around it: turned, scaled and moved.
struct Transform {
  Vec2 x_axis = {1, 0};
  Vec2 y_axis = {0, 1};
  Vec2 origin;

  static Transform moved(Vec2 by) { return {{1, 0}, {0, 1}, by}; }
  // Scales and turns around the pivot, a point in own coordinates, then moves.
  static Transform placed(Vec2 position, float angle, Vec2 scale, Vec2 pivot = {}) {
    const Vec2 turn = Vec2::at_angle(angle);
    Transform t{turn * scale.x, Vec2{-turn.y, turn.x} * scale.y, position + pivot};
    t.origin -= t.x_axis * pivot.x + t.y_axis * pivot.y;
    return t;
  }

  Vec2 operator()(Vec2 p) const { return x_axis * p.x + y_axis * p.y + origin; }
  // First the inner one, then this one.
  Transform operator*(const Transform& inner) const {
    return {x_axis * inner.x_axis.x + y_axis * inner.x_axis.y,
            x_axis * inner.y_axis.x + y_axis * inner.y_axis.y, (*this)(inner.origin)};
  }
  // The way back; one that flattens everything leads to its origin.
  Transform inverse() const {
    const float area = x_axis.x * y_axis.y - x_axis.y * y_axis.x;
    if (area == 0) return {{}, {}, {}};
    Transform t{Vec2{y_axis.y, -x_axis.y} / area, Vec2{-y_axis.x, x_axis.x} / area, {}};
    t.origin = -t(origin);
    return t;
  }
  // The upright rectangle around the transformed one.
  Rect operator()(const Rect& r) const {
    const Vec2 a = (*this)(r.position);
    const Vec2 b = x_axis * r.size.x;
    const Vec2 c = y_axis * r.size.y;
    const Vec2 least = {std::min(b.x, 0.0f) + std::min(c.x, 0.0f),
                        std::min(b.y, 0.0f) + std::min(c.y, 0.0f)};
    return {a + least, b + c - least - least};
  }
  // How many times longer lines get, on average of both directions.
  float scale() const { return std::sqrt(std::abs(x_axis.x * y_axis.y - x_axis.y * y_axis.x)); }
  friend bool operator==(const Transform&, const Transform&) = default;
};
