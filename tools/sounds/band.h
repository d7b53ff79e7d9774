#pragma once

#include <vector>

#include "random.h"
#include "samples.h"

// A note of a melody, in seconds from the melody's beginning.
struct Note {
  double at = 0;
  double seconds = 0;
  double hz = 0;
  double strength = 0;  // from 0 to 1
};

// The small band that plays everywhere in the game.
namespace Band {

// A lute with strings in pairs.
Signal string(const Note& note, Random& random);
// A small bell with a soft hammer: the sand's own voice.
Signal bell(const Note& note, Random& random);
// A frame drum. The pitch says where the hand strikes: below 100 Hz its middle, else nearer to its
// rim.
Signal drum(const Note& note, Random& random);
// A low flute, which plays a whole melody in one breath wherever its notes touch.
Signal flute(const std::vector<Note>& melody, Random& random);

}  // namespace Band
