#pragma once

#include <vector>

#include "engine/control/chained.h"

// The ways between the rooms of a floor's map.
class FloorRoutes : public Chained<FloorRoutes> {
 public:
  struct Route {
    Vec2 from;
    Vec2 to;
    bool walked;
    friend bool operator==(const Route&, const Route&) = default;
  };

  void show(std::vector<Route> routes) {
    if (routes == routes_) return;
    routes_ = std::move(routes);
    redraw();
  }

 protected:
  void draw(Canvas& canvas) override {
    constexpr Color kShadow{0.18f, 0.19f, 0.13f, 0.65f};
    for (const Route& route : routes_) {
      canvas.line(route.from, route.to, kShadow, 10);
      canvas.line(route.from, route.to, Color::hex(route.walked ? 0xe8dec0 : 0xfff2cc), 5);
    }
  }

 private:
  std::vector<Route> routes_;
};
