#include "line.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <sstream>

void Line::fail(const std::string& why) const {
  std::fprintf(stderr, "line %d: %s\n", number, why.c_str());
  std::exit(1);
}

const std::string& Line::word(size_t index) const {
  if (index >= words.size()) fail("something is missing at the end");
  return words[index];
}

double Line::number_in(const std::string& text) const {
  char* end = nullptr;
  double number = std::strtod(text.c_str(), &end);
  if (end == text.c_str()) fail("\"" + text + "\" is no number");
  if (*end == '/') number /= std::strtod(end + 1, &end);
  if (*end != 0) fail("\"" + text + "\" is no number");
  return number;
}

Range Line::range_in(const std::string& text) const {
  const size_t dots = text.find("..");
  if (dots == std::string::npos) return {number_in(text), number_in(text)};
  return {number_in(text.substr(0, dots)), number_in(text.substr(dots + 2))};
}

double Line::pitch_in(const std::string& text) const {
  constexpr int kSteps[] = {9, 11, 0, 2, 4, 5, 7};  // from a to g, above the c below
  const bool known = text.size() >= 2 && text[0] >= 'a' && text[0] <= 'g';
  if (!known) fail("\"" + text + "\" is no note");
  int step = kSteps[text[0] - 'a'];
  if (text[1] == '#') ++step;
  if (text[1] == 'b') --step;
  return 440 * std::pow(2, (step - 9) / 12.0 + text.back() - '4');
}

std::vector<Line> read_lines(const std::string& path) {
  std::ifstream file(path);
  std::vector<Line> lines;
  std::string text;
  for (int number = 1; std::getline(file, text); ++number) {
    std::istringstream stream(text);
    Line line{number, {}};
    for (std::string word; stream >> word && word != "#";) line.words.push_back(word);
    if (!line.words.empty()) lines.push_back(line);
  }
  return lines;
}
