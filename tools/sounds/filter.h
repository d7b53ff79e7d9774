#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

#include "samples.h"

// Splits a signal at a frequency. What lies around it comes out as the band, the more so the
// smaller the width is.
class Filter {
 public:
  explicit Filter(double hz, double width = 1.4) : width_(static_cast<float>(width)) { tune(hz); }

  void tune(double hz) {
    pitch_ =
        static_cast<float>(std::tan(std::numbers::pi * std::clamp(hz, 10.0, 0.45 * kRate) / kRate));
    share_ = 1 / (1 + pitch_ * (pitch_ + width_));
  }
  void take(float sample) {
    high = (sample - (width_ + pitch_) * band_ - low_) * share_;
    const float band_step = pitch_ * high;
    band = band_step + band_;
    band_ = band + band_step;
    const float low_step = pitch_ * band;
    low = low_step + low_;
    low_ = low + low_step;
  }

  float low = 0;
  float band = 0;
  float high = 0;

 private:
  float width_;
  float pitch_ = 0;
  float share_ = 0;
  float band_ = 0;
  float low_ = 0;
};
