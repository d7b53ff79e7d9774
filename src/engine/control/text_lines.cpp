#include "engine/control/text_lines.h"

#include <algorithm>
#include <utility>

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

// Tells whether a line ends where a word goes on.
bool splits_word(std::string_view text, const TextLine& line) {
  const auto is_letter = [&](size_t at) {
    const auto byte = static_cast<unsigned char>(text[at]);
    return byte < 0x80 && byte != ' ' && byte != '\n';
  };
  return line.end > line.begin && line.end < text.size() && is_letter(line.end - 1) &&
         is_letter(line.end);
}

bool ends_sentence(char32_t character) {
  return std::u32string_view(U"。！？.!?").find(character) != std::u32string_view::npos;
}

size_t skip_blanks(std::string_view text, size_t at) {
  while (at < text.size() && text[at] == ' ') ++at;
  return at;
}

}  // namespace

std::vector<TextLine> TextBreaker::lines(std::string_view text) const {
  std::vector<TextLine> lines;
  bool in_paragraph = false;
  for (size_t begin = 0; begin <= text.size();) {
    TextLine line = next_line(text, begin);
    size_t next = skip_blanks(text, line.end);  // they hang over the line's end
    const bool more = next < text.size();
    const bool ends_paragraph = !more || text[next] == '\n';
    if (more && ends_paragraph) next = skip_blanks(text, next + 1);
    const bool last = line_limit > 0 && lines.size() + 1 == line_limit;
    if (last && (more || (width > 0 && line.width > width))) line = shortened(text, begin);
    if (ends_paragraph && in_paragraph) fill_last(text, lines.back(), line);
    in_paragraph = !ends_paragraph;
    lines.push_back(line);
    if (last || !more) break;
    begin = next;
  }
  return lines;
}

// Looks for the narrowest lines that are no more than before.
std::vector<TextLine> TextBreaker::balanced_lines(std::string_view text) const {
  constexpr int kSteps = 6;
  std::vector<TextLine> best = lines(text);
  if (width <= 0 || best.size() < 2 || best.back().shortened) return best;
  if (best.size() == 2) {
    if (std::vector<TextLine> sentences = two_sentences(text); !sentences.empty()) return sentences;
  }
  float too_narrow = width / 2;
  float enough = width;
  for (int step = 0; step < kSteps; ++step) {
    const float tried = (too_narrow + enough) / 2;
    std::vector<TextLine> narrower = TextBreaker{font, size, tried}.lines(text);
    const bool fits = narrower.size() == best.size() &&
                      std::none_of(narrower.begin(), narrower.end(),
                                   [&](const TextLine& line) { return splits_word(text, line); });
    (fits ? enough : too_narrow) = tried;
    if (fits) best = std::move(narrower);
  }
  return best;
}

// Breaks a text between two sentences, if it has no more and neither line is much the shorter.
std::vector<TextLine> TextBreaker::two_sentences(std::string_view text) const {
  size_t middle = 0;
  char32_t before = 0;
  for (size_t at = 0; at < text.size();) {
    const size_t start = at;
    const char32_t character = next_character(text, at);
    if (character == '\n') return {};
    if (ends_sentence(before) && (character == ' ' || may_break(before, character))) {
      if (middle > 0) return {};
      middle = start;
    }
    before = character;
  }
  if (middle == 0) return {};
  const TextLine first = next_line(text.substr(0, middle), 0);
  const TextLine second = next_line(text, skip_blanks(text, middle));
  const auto [less, more] = std::minmax(first.width, second.width);
  const bool fits = first.end == middle && second.end == text.size() && less > more / 3;
  return fits ? std::vector{first, second} : std::vector<TextLine>{};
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

// Moves words from the line before it to a last line that holds next to nothing.
void TextBreaker::fill_last(std::string_view text, TextLine& before, TextLine& last) const {
  const float scrap = std::min(3 * static_cast<float>(size), width / 3);
  while (!last.shortened && last.width < scrap) {
    const TextBreaker narrower{font, size, before.width - 1};
    const TextLine shorter = narrower.next_line(text, before.begin);
    const TextLine fuller = next_line(text, skip_blanks(text, shorter.end));
    if (splits_word(text, shorter) || fuller.end != last.end || fuller.width > shorter.width)
      return;
    before = shorter;
    last = fuller;
  }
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
