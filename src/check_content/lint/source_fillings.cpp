#include "check_content/lint/source_fillings.h"

#include <algorithm>
#include <cctype>
#include <map>

#include "check_content/lint/source_words.h"

namespace {

using std::string_view;
using Keys = std::map<std::string, std::string, std::less<>>;  // by the constants that hold them

bool belongs_to_name(unsigned char c) {
  return std::isalnum(c) || c == '_';
}

// The name at the beginning of a text, or the one at its end.
string_view first_name(string_view text) {
  const auto* const end = std::find_if_not(text.begin(), text.end(), belongs_to_name);
  return text.substr(0, static_cast<size_t>(end - text.begin()));
}
string_view last_name(string_view text) {
  size_t start = text.size();
  while (start > 0 && belongs_to_name(static_cast<unsigned char>(text[start - 1]))) --start;
  return text.substr(start);
}

// Takes the constants of a source over, as in `constexpr char kDaysLeft[] = "text_...";`.
void add_constants(string_view text, Keys& keys) {
  constexpr string_view kStart = " = \"text_";
  for (size_t at = text.find(kStart); at != text.npos; at = text.find(kStart, at + 1)) {
    string_view before = text.substr(0, at);
    if (before.ends_with("[]")) before.remove_suffix(2);
    keys[std::string(last_name(before))] = first_name(text.substr(at + 4));
  }
}

// How many words stand in the braces that a text begins with.
size_t count_words(string_view list) {
  int depth = 0;
  bool quoted = false;
  size_t words = 0;
  bool is_empty = true;
  for (size_t at = 0; at < list.size(); ++at) {
    const char c = list[at];
    if (c == '"' && list[at - 1] != '\\') quoted = !quoted;
    if (quoted) {
      is_empty = false;
      continue;
    }
    if (c == ')' || c == ']' || c == '}') --depth;
    if (depth == 0 && at > 0) break;
    if (depth == 1 && c == ',') ++words;
    is_empty = is_empty && (at == 0 || std::isspace(static_cast<unsigned char>(c)));
    if (c == '(' || c == '[' || c == '{') ++depth;
  }
  return is_empty ? 0 : words + 1;
}

// Skips blanks and one of several other characters.
string_view behind(string_view text, string_view others) {
  while (!text.empty() && (std::isspace(static_cast<unsigned char>(text.front())) ||
                           others.find(text.front()) != others.npos)) {
    text.remove_prefix(1);
  }
  return text;
}

// Notes how a text is filled, if that is what stands behind its key.
void add_filling(const std::string& key, string_view rest, const std::string& source,
                 std::vector<Filling>& fillings) {
  rest = behind(rest, ")");
  if (!rest.starts_with(',')) return;
  rest = behind(rest.substr(1), "");
  if (rest.starts_with('{')) fillings.push_back({key, count_words(rest), source});
}

// Looks for keys, and for constants in calls.
void add_fillings(string_view text, const Keys& keys, const std::string& source,
                  std::vector<Filling>& fillings) {
  for (size_t at = 0; at < text.size();) {
    const string_view name = first_name(text.substr(at));
    const string_view rest = text.substr(at + name.size());
    if (name.starts_with("text_") && rest.starts_with('"')) {
      add_filling(std::string(name), rest.substr(1), source, fillings);
    } else if (const auto key = keys.find(name); key != keys.end() && rest.starts_with(')')) {
      add_filling(key->second, rest, source, fillings);
    }
    at += name.size() + 1;
  }
}

}  // namespace

std::vector<Filling> source_fillings() {
  Keys shared;
  for_each_source([&](const std::string& path, const std::string& text) {
    if (path.ends_with(".h")) add_constants(text, shared);
  });
  std::vector<Filling> fillings;
  for_each_source([&](const std::string& path, const std::string& text) {
    Keys keys = shared;
    add_constants(text, keys);
    add_fillings(text, keys, path, fillings);
  });
  return fillings;
}
