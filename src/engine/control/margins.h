/*
 * Hands its margins to Padded, which adds them to its measures and takes them off the children's
 * room.
 */
#pragma once

#include "engine/control/chained.h"
#include "engine/control/padded.h"

// Keeps a distance around its content.
class Margins : public Chained<Margins, Padded> {
 public:
  explicit Margins(const Sides& margins) : margins_(margins) {}
  explicit Margins(float margin) : margins_(Sides::all(margin)) {}

  void set_margins(const Sides& margins) {
    margins_ = margins;
    // The cached measures include the old margins.
    relayout();
  }

 protected:
  Sides padding() const override { return margins_; }

 private:
  Sides margins_;
};
