#pragma once

#include "random.h"
#include "room.h"
#include "samples.h"

// Where a sound comes from, and how loud it is.
struct Place {
  double level = 0;  // in decibels
  double side = 0;   // from -1, the left, to 1
  double far = 0;    // from 0, beside the ear, to 1
};

// All that is heard together, for both ears. What goes on beyond the end of a scene that repeats is
// heard at its beginning, so that nobody hears where it begins.
class Scene {
 public:
  Scene(double seconds, bool repeats);

  void add(const Signal& sound, double at, const Place& place);
  // Sound without a beginning or an end. It has to be longer than the scene by kOverlap.
  void add_lasting(const Signal& sound, const Place& place);
  // Adds what the room answers, and brings everything to a loudness; see Loudness.
  void finish(Room room, double room_level, double loudness);

  const Signal& left() const { return left_; }
  const Signal& right() const { return right_; }

  static constexpr double kOverlap = 4;  // seconds

 private:
  void put(const Signal& sound, double at, const Place& place);
  void end_softly();

  Signal left_;
  Signal right_;
  Signal to_room_left_;
  Signal to_room_right_;
  bool repeats_;
};
