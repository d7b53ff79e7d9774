#include "check_content/lint/source_words.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "core/host.h"
#include "core/is.h"

namespace {

using Words = std::map<std::string, std::string>;

constexpr size_t kKeyDigits = 12;

// Everything in quotes in a text that consists of letters, digits and "_".
std::vector<std::string> quoted_words(const std::string& text) {
  const auto belongs = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
  std::vector<std::string> words;
  for (size_t at = text.find('"'); at != text.npos; at = text.find('"', at + 1)) {
    const auto start = text.begin() + static_cast<std::ptrdiff_t>(at) + 1;
    const auto end = std::find_if_not(start, text.end(), belongs);
    if (end != text.end() && *end == '"') words.emplace_back(start, end);
  }
  return words;
}

// Adds the words of a file. One with many texts of its own may write their keys in two pieces: what
// they have in common, and the digits at the end of each.
void add_file(const std::string& path, const std::string& text, Words& words) {
  std::string common;
  for (const std::string& word : quoted_words(text)) {
    if (word.starts_with("text_") && word.ends_with('_')) {
      common = word;
    } else if (!common.empty() && Is::lower_hex(word, kKeyDigits)) {
      words.emplace(common + word, path);
    } else if (std::ranges::count(word, '_') > 1 && !word.ends_with('_')) {
      words.emplace(word, path);
    }
  }
}

// Reads all sources in a folder. What stands there for tests and for this search is not part of the
// game.
void read_folder(const std::string& folder, const SourceReader& read) {
  for (const std::string& name : host().resources->list(folder)) {
    const std::string path = folder + "/" + name;
    if (name.ends_with(".cpp") || name.ends_with(".h")) {
      read(path, host().resources->read(path).text.as_text());
    } else if (name.find('.') == name.npos && name != "testing" && name != "lint") {
      read_folder(path, read);
    }
  }
}

}  // namespace

void for_each_source(const SourceReader& read) {
  read_folder("src", read);
}

std::map<std::string, std::string> source_words() {
  Words words;
  for_each_source(
      [&](const std::string& path, const std::string& text) { add_file(path, text, words); });
  return words;
}
