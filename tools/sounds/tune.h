#pragma once

#include <map>
#include <string>
#include <vector>

#include "band.h"
#include "line.h"
#include "scene.h"

// The written music of a score:
//
//   tempo 88                          beats a minute
//   bar 4                             beats; every | has to stand at the end of one
//   chord Dm d3 a3 d4 f4              notes, from the lowest
//   figure walk 1/2 1 3 2 4 - 3+4     each so many beats: notes of a chord by number, or none
//   section theme
//     flute -2 0.3: d5:3/2 e5:1/2 a4:2 | -:4 |
//     string: walk Dm Dm C*2
//     drum: D:1 t? k! t
//   play theme theme ending
//
// A part has a level in decibels and a side from -1 to 1. A note keeps the length of the one before
// unless it says its own. "!" makes it strong, "?" soft. A drum has the strokes D in its middle,
// and t and k at its rim.
class Tune {
 public:
  // Takes up a line; false if it is none of these.
  bool read(const Line& line);
  // How long everything lasts; 0 without any music.
  double seconds() const;
  void play(Scene& scene, Random& random) const;

 private:
  struct Part {
    std::string instrument;
    double level = 0;
    double side = 0;
    std::vector<Note> notes;  // in beats
    double beats = 0;
  };
  struct Figure {
    double step = 0;
    std::vector<std::string> items;
    bool needs_chord = false;
  };
  using Chord = std::vector<double>;
  struct Section {
    std::vector<Part> parts;
    double beats = 0;
  };

  void read_part(const Line& line);
  void read_note(const Line& line, std::string word, Part& part, double& length) const;
  void play_figure(const Line& line, const Figure& figure, const Chord& chord, Part& part) const;
  std::vector<double> pitches(const Line& line, const std::string& word, const Chord& chord) const;
  void add(Part& part, const std::vector<double>& pitches, double length, double strength) const;
  void play(const Part& part, double from, Scene& scene, Random& random) const;

  double tempo_ = 90;
  double bar_ = 4;
  std::map<std::string, Chord> chords_;
  std::map<std::string, Figure> figures_;
  std::map<std::string, Section> sections_;
  std::string section_;  // that is being read
  std::vector<std::string> order_;
};
