#pragma once

#include <map>
#include <string>
#include <vector>

#include "line.h"
#include "scene.h"

// What goes on at a place, or under a hand:
//
//   always noise hz 80..600 swell 0.5 over 3..8 level -6       all the time
//   every 4..19 whistle hz 2400 to 1900 times 2..3 apart 0.3   now and then, after so many seconds
//   at 0.2 struck hz 200 like wood rings 0.1                   once
//   and noise hz 500..2000 fades 0.1                           each time together with the one
//   above
//
// There are noise, struck, whistle, voice and chant, and the band's string, bell, drum and flute.
// Every number but for the bounds of a noise may be a range, from which each time another one is
// taken. All of them have a level, a side from -1 to 1, how far off they are from 0 to 1, how many
// times they come and how far apart.
class Happenings {
 public:
  // Takes up a line; false if it is none of these.
  bool read(const Line& line);
  void play(Scene& scene, double seconds, Random& random) const;

 private:
  struct Sound {
    Line line;
    std::string kind;
    std::map<std::string, std::string> traits;

    double trait(const std::string& name, const Range& usual, Random& random) const;
    Range bounds(const std::string& name, const Range& usual) const;
    Signal play(Random& random) const;
    Place place(Random& random) const;
  };
  struct Happening {
    bool always = false;
    Range pause;     // between two times; without an end, it happens once
    double at = -1;  // the moment of the only time
    std::vector<Sound> sounds;
  };

  static Sound read_sound(const Line& line, size_t from);
  static void play_always(const Sound& sound, Scene& scene, double seconds, Random& random);
  static void play_once(const Happening& happening, Scene& scene, double at, Random& random);

  std::vector<Happening> happenings_;
};
