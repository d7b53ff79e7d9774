/*
 * Recognises finished strings by the catalog text they were made from. The constructor cuts the
 * source at its placeholders and joins the pieces into fixed literals with one capture between
 * each two neighbours. A match then walks literals and captures in turn from the start of the
 * text, trying lengths for each capture and going back when the rest does not fit. The views it
 * returns point into the text given to `match`, so that text must outlive them.
 */
#include "services/text/text_pattern.h"

#include <algorithm>

namespace {

// Counts characters, not bytes.
size_t characters(std::string_view text) {
  // In UTF-8 every byte after a character's first has the form 10xxxxxx. Leaving those out counts
  // "天后" as 2 although it takes 6 bytes.
  return static_cast<size_t>(
      std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xc0) != 0x80; }));
}

// Whether a character is one of 0 to 9, whatever the machine's language.
bool is_digit(char c) {
  return c >= '0' && c <= '9';
}

// The length of the placeholder at this place and its kind; 0 when there is none.
size_t read_placeholder(std::string_view text, size_t at, TextPattern::Kind& kind) {
  using Kind = TextPattern::Kind;
  size_t end = at + 1;
  if (text[at] == '{') {
    while (end < text.size() && ((text[end] >= 'a' && text[end] <= 'z') || text[end] == '_')) ++end;
    kind = Kind::kAnything;
    // A name needs at least one letter or underscore and its closing brace, so "{}" and "{a1}"
    // stay literal text.
    return end > at + 1 && end < text.size() && text[end] == '}' ? end + 1 - at : 0;
  }
  if (text[at] != '%') return 0;
  if (end < text.size() && text[end] == '%') {
    kind = Kind::kPercent;
    return 2;
  }
  // Signs, width and precision are skipped in whatever order they come; the letter after them
  // decides the kind.
  while (end < text.size() &&
         (is_digit(text[end]) || text[end] == '-' || text[end] == '+' || text[end] == '.')) {
    ++end;
  }
  if (end >= text.size()) return 0;
  if (text[end] == 'd')
    kind = Kind::kInteger;
  else if (text[end] == 'f')
    kind = Kind::kReal;
  else if (text[end] == 's')
    kind = Kind::kAnything;
  else
    return 0;
  return end + 1 - at;
}

}  // namespace

std::vector<TextPattern::Piece> TextPattern::split(std::string_view text) {
  std::vector<Piece> pieces;
  size_t start = 0;
  for (size_t at = 0; at < text.size();) {
    Kind kind = Kind::kEnd;
    const size_t length = read_placeholder(text, at, kind);
    if (length == 0) {
      ++at;
      continue;
    }
    // For "%d 天后" this gives an empty literal followed by an integer, and the loop's end adds "
    // 天后" with kEnd.
    pieces.push_back({text.substr(start, at - start), kind});
    start = at += length;
  }
  pieces.push_back({text.substr(start), Kind::kEnd});
  return pieces;
}

TextPattern::TextPattern(std::string_view source) {
  literals_.emplace_back();
  for (const Piece& piece : split(source)) {
    specificity_ += characters(piece.literal);
    // Pieces are measured before "%%" joins them, so the anchor is a part of one literal: "50%%
    // off" has the literal "50% off" but the anchor " off".
    if (characters(piece.literal) > characters(anchor_)) anchor_ = piece.literal;
    literals_.back() += piece.literal;
    if (piece.next == Kind::kPercent) literals_.back() += '%';
    // A percent sign is fixed text and the literal goes on after it. Starting a new one here would
    // break the rule of one more literal than captures.
    if (piece.next == Kind::kPercent || piece.next == Kind::kEnd) continue;
    captures_.push_back(piece.next);
    literals_.emplace_back();
  }
}

// One try to fit a text. It remembers where it failed, so that no text takes long.
class TextPattern::Attempt {
 public:
  Attempt(const TextPattern& pattern, std::string_view text)
      : pattern_(pattern), text_(text), failed_(pattern.literals_.size() * (text.size() + 1)) {}

  bool fits(size_t piece, size_t at) {
    // Whether the rest fits depends on the piece and the place alone, not on what was captured
    // before, so a failure noted once holds for the whole attempt.
    if (failed_[piece * (text_.size() + 1) + at]) return false;
    if (fits_from_literal(piece, at)) return true;
    failed_[piece * (text_.size() + 1) + at] = true;
    return false;
  }

  std::vector<std::string_view> found;

 private:
  bool fits_from_literal(size_t piece, size_t at) {
    const std::string& literal = pattern_.literals_[piece];
    if (text_.substr(at, literal.size()) != literal) return false;
    at += literal.size();
    // After the last literal nothing may be left over.
    if (piece == pattern_.captures_.size()) return at == text_.size();
    const auto try_length = [&](size_t length) {
      found.push_back(text_.substr(at, length));
      if (fits(piece + 1, at + length)) return true;
      found.pop_back();
      return false;
    };
    // Free text is tried shortest first and may be empty; numbers below are tried longest first.
    if (pattern_.captures_[piece] == Kind::kAnything) {
      for (size_t length = 0; at + length <= text_.size(); ++length) {
        if (try_length(length)) return true;
      }
      return false;
    }
    const std::vector<size_t> lengths =
        number_lengths(at, pattern_.captures_[piece] == Kind::kReal);
    return std::any_of(lengths.rbegin(), lengths.rend(), try_length);
  }

  // How long a number that begins here can be, shortest first.
  std::vector<size_t> number_lengths(size_t at, bool real) const {
    // "-3.14" gives 2, 4 and 5. A sign without digits gives nothing, and "3." is not offered with
    // its point.
    std::vector<size_t> lengths;
    size_t end = at;
    if (end < text_.size() && (text_[end] == '+' || text_[end] == '-')) ++end;
    const size_t digits = end;
    while (end < text_.size() && is_digit(text_[end])) lengths.push_back(++end - at);
    if (!real || end == digits || end >= text_.size() || text_[end] != '.') return lengths;
    for (++end; end < text_.size() && is_digit(text_[end]);) lengths.push_back(++end - at);
    return lengths;
  }

  const TextPattern& pattern_;
  std::string_view text_;
  std::vector<bool> failed_;
};

std::optional<std::vector<std::string_view>> TextPattern::match(std::string_view text) const {
  // An empty anchor is found in any text, so a pattern without fixed text goes on to the full
  // attempt.
  if (text.find(anchor_) == text.npos) return std::nullopt;
  Attempt attempt(*this, text);
  if (!attempt.fits(0, 0)) return std::nullopt;
  return std::move(attempt.found);
}
