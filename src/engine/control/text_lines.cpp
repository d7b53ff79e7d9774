#include "engine/control/text_lines.h"

namespace {

constexpr std::u32string_view kNeverFirst = U"，。！？、；：）》〉」』】〕”’…—～·,.!?;:)]}%％";
constexpr std::u32string_view kNeverLast = U"（《〈「『【〔“‘([{";

// Chinese and other wide characters stand each for itself.
bool is_wide(char32_t character) {
  return character >= 0x2e80;
}

bool is_digit(char32_t character) {
  return character >= '0' && character <= '9';
}

// Tells whether a line may end between two characters.
bool may_break(char32_t before, char32_t after) {
  if (before == ' ') return after != ' ';
  if (before == '-') return after != ' ' && after != '-' && !is_digit(after);  // -2 stays whole
  if (!is_wide(before) && !is_wide(after)) return false;
  return after != ' ' && kNeverFirst.find(after) == kNeverFirst.npos &&
         kNeverLast.find(before) == kNeverLast.npos;
}

}  // namespace

std::vector<TextLine> TextBreaker::lines(std::string_view text) const {
  const auto skip_blanks = [&](size_t at) {
    while (at < text.size() && text[at] == ' ') ++at;
    return at;
  };
  std::vector<TextLine> lines;
  for (size_t begin = 0; begin <= text.size();) {
    TextLine line = next_line(text, begin);
    size_t next = skip_blanks(line.end);  // they hang over the line's end
    const bool more = next < text.size();
    if (more && text[next] == '\n') next = skip_blanks(next + 1);
    const bool last = line_limit > 0 && lines.size() + 1 == line_limit;
    if (last && (more || (width > 0 && line.width > width))) line = shortened(text, begin);
    lines.push_back(line);
    if (last || !more) break;
    begin = next;
  }
  return lines;
}

// Takes as much as fits into a line.
TextLine TextBreaker::next_line(std::string_view text, size_t begin) const {
  TextLine line = {begin, begin, 0};
  TextLine chance = line;  // how the line may end
  float reached = 0;       // with the blanks at the end
  char32_t before = 0;
  for (size_t at = begin; at < text.size() && text[at] != '\n';) {
    const size_t start = at;
    const char32_t character = next_character(text, at);
    if (before && may_break(before, character)) chance = line;
    const float advance = font.advance(character, size);
    before = character;
    reached += advance;
    if (character == ' ') continue;
    if (width > 0 && reached > width && start > begin) return chance.end > begin ? chance : line;
    line.end = at;
    line.width = reached;
  }
  return line;
}

// Takes as much as fits into a line together with the ellipsis.
TextLine TextBreaker::shortened(std::string_view text, size_t begin) const {
  TextLine line = {begin, begin, font.advance(U'…', size), true};
  float reached = line.width;  // with the blanks at the end
  for (size_t at = begin; at < text.size() && text[at] != '\n';) {
    const bool blank = text[at] == ' ';
    reached += font.advance(next_character(text, at), size);
    if (width > 0 && reached > width) break;
    if (blank) continue;
    line.width = reached;
    line.end = at;
  }
  return line;
}
