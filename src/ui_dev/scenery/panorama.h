#pragma once

#include <array>
#include <memory>
#include <string>

#include "engine/control/area.h"
#include "engine/draw/picture.h"

// A landscape that fills the window. An upright window shows its middle, a wide one also what lies
// left and right of that, in pictures of their own. All are fetched only when they are seen.
//
//   auto& valley = add<Panorama>("menu-background.png", "evening").cover();
//   valley.land.add<Campfire>();
class Panorama : public Chained<Panorama> {
 public:
  static constexpr Vec2 MIDDLE{1080, 1920};

  // The pictures at the sides are SIDES-left and SIDES-right.
  Panorama(const std::string& middle, const std::string& sides);

  // Fetches what a window of this size is going to show.
  void fetch(Vec2 window);

  // Whether a window shows more than the middle.
  static bool is_wide(Vec2 window);

  // What moves in the landscape. It has the coordinates of the middle picture.
  Area& land;

 protected:
  void draw(Canvas& canvas) override;

 private:
  struct Part {
    std::string file;
    float left;  // in the middle picture's coordinates
    float width;
    std::shared_ptr<Picture> picture;
  };

  void fit();

  std::array<Part, 3> parts_;
};
