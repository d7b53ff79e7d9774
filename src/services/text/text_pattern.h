#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// A catalog text with placeholders, recognised in finished strings: "%d 天后" matches "3 天后" and
// gives back "3". Placeholders are printf-like ("%d", "%+d", "%.1f", "%s", "%%") or names in
// braces.
class TextPattern {
 public:
  explicit TextPattern(std::string_view source);

  // Without anything to capture a text needs no pattern.
  bool captures() const { return !captures_.empty(); }
  // How many characters are fixed; the pattern with the most of them is tried first.
  size_t specificity() const { return specificity_; }

  // What stands in place of the placeholders, when the whole text fits.
  std::optional<std::vector<std::string_view>> match(std::string_view text) const;

  // A text cut at its placeholders, each piece telling which kind follows it.
  enum class Kind { kInteger, kReal, kAnything, kPercent, kEnd };
  struct Piece {
    std::string_view literal;
    Kind next;
  };
  static std::vector<Piece> split(std::string_view text);

 private:
  class Attempt;

  std::vector<std::string> literals_;  // one more than there are captures
  std::vector<Kind> captures_;
  std::string anchor_;  // the longest literal: a text without it cannot match
  size_t specificity_ = 0;
};
