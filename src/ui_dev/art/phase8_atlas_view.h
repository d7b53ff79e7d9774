#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/control/chained.h"

// Shows one figure of a sheet on which others reach into its rectangle: only what lies within a
// polygon. Both are measured in the sheet's pixels.
class Phase8AtlasView : public Chained<Phase8AtlasView> {
 public:
  Phase8AtlasView(std::shared_ptr<Picture> source, const Rect& region, std::vector<Vec2> polygon)
      : source_(std::move(source)), region_(region), polygon_(std::move(polygon)) {}

 protected:
  void draw(Canvas& canvas) override;

 private:
  std::shared_ptr<Picture> source_;
  Rect region_;
  std::vector<Vec2> polygon_;
};
