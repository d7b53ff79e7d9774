#pragma once

#include <memory>
#include <utility>

#include "engine/control/chained.h"

// How a picture fills its control.
enum class Fit {
  kInside,   // whole, in the middle
  kCover,    // over all of it; what is too much on two sides is cut off
  kStretch,  // without keeping its shape
  kTile,     // in its own size, again and again
};

// Shows a picture. Its size doesn't depend on the picture's.
//
//   row.add<PictureView>(portrait, Vec2{148, 166});
class PictureView : public Chained<PictureView> {
 public:
  explicit PictureView(std::shared_ptr<Picture> picture = nullptr, Vec2 min_size = {},
                       Fit fit = Fit::kInside);

  const std::shared_ptr<Picture>& shown() const { return picture_; }
  PictureView& show(std::shared_ptr<Picture> picture);
  // Which part of a picture that covers its control is seen: 0 is the top, 1 the bottom.
  PictureView& set_seen_part(float share);
  // The sides of a stretched picture that keep their size, so that only its middle gives way.
  PictureView& set_kept(const Sides& kept);
  // Swaps left and right.
  PictureView& set_mirrored(bool mirrored);

 protected:
  void draw(Canvas& canvas) override;

 private:
  std::shared_ptr<Picture> picture_;
  Fit fit_;
  float seen_part_ = 0.5f;
  Sides kept_;
  bool mirrored_ = false;
};
