#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/font.h"

// A line of a text as it is shown.
struct TextLine {
  size_t begin = 0;  // bytes of the text
  size_t end = 0;
  float width = 0;
  bool shortened = false;  // ends in an ellipsis, which counts in the width
};

// How a text is broken into lines: at line breaks, else between words and between Chinese
// characters, and inside a word only if it is longer than a line. Closing punctuation never begins
// a line and opening punctuation never ends one. Blanks around a break take no room. The last line
// of a paragraph is no mere scrap where the line before it can spare a word.
struct TextBreaker {
  const Font& font;
  int size;
  float width;            // of a line; 0 breaks only where the text says so
  size_t line_limit = 0;  // the last line that fits is shortened; 0 is no limit

  std::vector<TextLine> lines(std::string_view text) const;
  // As many lines, but as like in width as they can be: no word is left alone on the last one. Two
  // sentences that fill two lines get one each.
  std::vector<TextLine> balanced_lines(std::string_view text) const;

 private:
  TextLine next_line(std::string_view text, size_t begin) const;
  std::vector<TextLine> two_sentences(std::string_view text) const;
  void fill_last(std::string_view text, TextLine& before, TextLine& last) const;
  TextLine shortened(std::string_view text, size_t begin) const;
};
