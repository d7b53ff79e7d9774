#pragma once

#include <array>
#include <vector>

#include "samples.h"

// The walls, or the valley, that answer to every sound.
class Room {
 public:
  // How long an answer takes to fade by 60 decibels, and up to which frequency walls throw it back.
  Room(double seconds, double hz);
  // Gives what comes back, for both ears, while something new is heard.
  std::array<float, 2> answer(float left, float right);

 private:
  // Blurs a sound into many that follow closely, as uneven walls do.
  struct Wall {
    std::vector<float> air;
    size_t at = 0;

    float blur(float sample);
  };
  struct Way {
    std::vector<float> air;
    size_t at = 0;
    float loss = 0;
    float dull = 0;
  };

  std::array<std::array<Wall, 4>, 2> walls_;  // for each ear
  std::array<Way, 8> ways_;
  float dullness_;
};
