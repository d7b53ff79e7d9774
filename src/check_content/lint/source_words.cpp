#include "check_content/lint/source_words.h"

#include <algorithm>
#include <cctype>

#include "core/host.h"

namespace {

using Words = std::map<std::string, std::string>;

// Adds the words of a file.
void add_file(const std::string& path, Words& words) {
  const std::string text = host().resources->read(path).text;
  const auto belongs = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
  for (size_t at = text.find('"'); at != text.npos; at = text.find('"', at + 1)) {
    const auto start = text.begin() + static_cast<std::ptrdiff_t>(at) + 1;
    const auto end = std::find_if_not(start, text.end(), belongs);
    if (end == text.end() || *end != '"' || std::count(start, end, '_') < 2) continue;
    if (end[-1] != '_') words.emplace(std::string(start, end), path);
  }
}

// Adds the words of all files in a folder. What stands there for tests and for this search is not
// part of the game.
void add_folder(const std::string& folder, Words& words) {
  for (const std::string& name : host().resources->list(folder)) {
    const std::string path = folder + "/" + name;
    if (name.ends_with(".cpp") || name.ends_with(".h")) {
      add_file(path, words);
    } else if (name.find('.') == name.npos && name != "testing" && name != "lint") {
      add_folder(path, words);
    }
  }
}

}  // namespace

std::map<std::string, std::string> source_words() {
  Words words;
  add_folder("src", words);
  return words;
}
