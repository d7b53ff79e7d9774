/*
 * Holds a value and the most it is measured against, which stays fixed after construction.
 */
#pragma once

#include "engine/control/chained.h"

// Shows how much of something is there.
//
//   column.add<ProgressBar>(hp, max_hp).set_min_height(10).set_style(Part::kFilled, …);
class ProgressBar : public Chained<ProgressBar> {
 public:
  explicit ProgressBar(double value = 0, double most = 1) : value_(value), most_(most) {}

  double value() const { return value_; }
  // Keeps the value as given, even beyond the most; draw() limits only the share.
  ProgressBar& set_value(double value);

 protected:
  void draw(Canvas& canvas) override;
  const Look Theme::*look_in_theme() const override { return &Theme::progress_bar; }

 private:
  double value_;
  const double most_;
};
