#pragma once

#include "engine/control/chained.h"

// Puts its children side by side, and on into the next line where one doesn't fit.
class Flow : public Chained<Flow> {
 public:
  explicit Flow(Vec2 gap = {}) : gap_(gap) {}

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  template <class Function>
  float each_place(float width, Function call) const;

  Vec2 gap_;
};
