#include "console/testing/run_names.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string_view>
#include <unordered_map>

namespace {

// Shorter names are often almost the same as others.
constexpr size_t kShortest = 5;

using Words = std::unordered_map<std::string, int>;

bool belongs_to_name(char c) {
  return c == '_' || (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z');
}

// Counts the words that stand in quotes in the sources below a folder.
void count_words(const char* folder, Words& counts) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    const std::string extension = entry.path().extension();
    if (extension != ".cpp" && extension != ".h") continue;
    std::ostringstream text;
    text << std::ifstream(entry.path()).rdbuf();
    const std::string source = text.str();
    for (size_t at = source.find('"'); at != source.npos; at = source.find('"', at + 1)) {
      const auto start = source.begin() + static_cast<std::ptrdiff_t>(at) + 1;
      const auto end = std::find_if_not(start, source.end(), belongs_to_name);
      if (end != source.end() && *end == '"') ++counts[std::string(start, end)];
    }
  }
}

// What the game and its tests speak of, and how often.
const Words& spoken_words() {
  static const Words words = [] {
    Words counts;
    count_words("src", counts);
    count_words("tests", counts);
    return counts;
  }();
  return words;
}

// Whether one letter too many, too few or wrong, or two that changed places, make all the
// difference. One of several things is no misspelling.
bool is_almost(std::string_view one, std::string_view other) {
  if (one.size() < other.size()) std::swap(one, other);
  if (one.size() > other.size() + 1) return false;
  const auto [left, right] = std::ranges::mismatch(one, other);
  const std::string_view rest = one.substr(left - one.begin());
  const std::string_view other_rest = other.substr(right - other.begin());
  if (one.size() > other.size()) return rest != "s" && rest.substr(1) == other_rest;
  if (rest.empty() || rest.substr(1) == other_rest.substr(1)) return true;
  return rest[0] == other_rest[1] && rest[1] == other_rest[0] &&
         rest.substr(2) == other_rest.substr(2);
}

// What a name was probably meant to be; "" when nothing speaks against it. Ids, which name their
// chapter or have parts, are no names, and numbered ones differ by their number.
std::string meant_by(const std::string& name) {
  const auto is_digit = [](char c) { return c >= '0' && c <= '9'; };
  if (name.size() < kShortest || !std::ranges::all_of(name, belongs_to_name) ||
      std::ranges::any_of(name, is_digit)) {
    return "";
  }
  const Words& words = spoken_words();
  const auto found = words.find(name);
  if (found != words.end() && found->second > 1) return "";
  for (const auto& [word, count] : words) {
    if (count > 1 && word != name && is_almost(word, name)) return word;
  }
  return "";
}

}  // namespace

std::string RunNames::find_misspelt(const Value& run) {
  static std::unordered_map<std::string, std::string> meanings;
  for (const auto& [name, value] : run.members()) {
    const auto known = meanings.find(name);
    const std::string meant =
        known != meanings.end() ? known->second : meanings[name] = meant_by(name);
    if (!meant.empty()) return name + ", or is it " + meant + "?";
    const std::string within = find_misspelt(value);
    if (!within.empty()) return name + "." + within;
  }
  for (const Value& element : run) {
    const std::string within = find_misspelt(element);
    if (!within.empty()) return within;
  }
  return "";
}
