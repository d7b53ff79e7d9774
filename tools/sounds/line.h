#pragma once

#include <string>
#include <vector>

#include "random.h"

// A line of a score: its words, and where it stands.
struct Line {
  int number = 0;
  std::vector<std::string> words;

  // Ends the program, telling what is wrong here.
  [[noreturn]] void fail(const std::string& why) const;
  // The word at a place; there has to be one.
  const std::string& word(size_t index) const;
  double number_at(size_t index) const { return number_in(word(index)); }
  // "2", "0.5" or "3/2".
  double number_in(const std::string& text) const;
  // A number, or two with ".." between them.
  Range range_in(const std::string& text) const;
  // The frequency of a note such as "a4" or "bb3".
  double pitch_in(const std::string& text) const;
};

// The lines of a score without its comments, which begin with "# ".
std::vector<Line> read_lines(const std::string& path);
