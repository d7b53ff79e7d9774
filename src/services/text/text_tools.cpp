/*
 * Small string helpers, and the reading of JSON objects from the game's own files.
 */
#include "services/text/text_tools.h"

#include "core/host.h"
#include "core/json.h"

namespace TextTools {

// Replaces every occurrence.
std::string replace_all(std::string text, std::string_view from, std::string_view to) {
  // The search goes on behind what was put in, so a `to` that contains `from` is not replaced
  // again. `from` must not be empty, or the loop would find it forever.
  for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size())) {
    text.replace(at, from.size(), to);
  }
  return text;
}

std::string short_shares(std::string text) {
  return replace_all(std::move(text), ".0%", "%");
}

// Cuts a text at every separator.
std::vector<std::string_view> split(std::string_view text, std::string_view separator) {
  std::vector<std::string_view> parts;
  size_t start = 0;
  for (size_t at = text.find(separator); at != text.npos; at = text.find(separator, start)) {
    parts.push_back(text.substr(start, at - start));
    start = at + separator.size();
  }
  // The rest is added even when empty, so there is one part more than separators.
  parts.push_back(text.substr(start));
  return parts;
}

// Reads a file that came with the game.
Value read_catalog(const std::string& path) {
  const Json::Parsed parsed = Json::parse(host().resources->read(path).text.as_text());
  return parsed.value.is_object() ? parsed.value : Value();
}

}  // namespace TextTools
