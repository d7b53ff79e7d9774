#pragma once

#include <memory>
#include <string>
#include <utility>

#include "engine/control/chained.h"

// An icon for whatever has an id: its picture, or else a small emblem in ink, drawn after words in
// the id.
class FeatureIconArt : public Chained<FeatureIconArt> {
 public:
  explicit FeatureIconArt(std::string content_id) : content_id_(std::move(content_id)) {}

  static std::unique_ptr<Control> view(const std::string& id, Vec2 dimensions);

 protected:
  void draw(Canvas& canvas) override;

 private:
  std::string content_id_;
};
