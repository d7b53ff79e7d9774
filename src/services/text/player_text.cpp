#include "services/text/player_text.h"

#include <unordered_map>
#include <unordered_set>

#include "core/log.h"
#include "services/text/display_locale.h"
#include "services/text/text_tools.h"

namespace {

// The Chinese catalogs as they stand once they are read.
struct Catalogs {
  std::unordered_map<std::string, std::string> texts;         // by key
  std::unordered_map<std::string, std::string> keys;          // by text, for the game's own ones
  std::unordered_map<std::string, std::string> replacements;  // by whole source text
  std::unordered_set<std::string> missing;

  Catalogs() {
    read_texts("content/text/zh_cn.json", false);
    read_texts("content/text/code_zh_cn.json", true);
    const Value registry = TextTools::read_catalog("src/ui_dev/player_text_registry.json");
    for (const auto& [name, entry] : registry["entries"].members()) {
      if (entry["placeholders"].empty())
        replacements[entry.text("source_text")] = entry.text("text");
    }
  }

  void read_texts(const std::string& path, bool own) {
    const Value catalog = TextTools::read_catalog(path);
    if (catalog.is_null()) Log::error("Player text catalog cannot be read: " + path);
    for (const auto& [key, text] : catalog["strings"].members()) {
      texts[key] = text.to_text();
      if (own) keys[text.to_text()] = key;
    }
  }

  // The text that the registry shows instead, or the same one.
  std::string replaced(const std::string& source) const {
    const auto found = replacements.find(source);
    return found == replacements.end() ? source : found->second;
  }
};

// The catalogs, read at the first use.
Catalogs& catalogs() {
  return TextTools::catalog<Catalogs>();
}

}  // namespace

// Looks a text up. A missing one shows its key, so that somebody notices.
std::string PlayerText::text(const std::string& key) {
  const auto found = catalogs().texts.find(key);
  if (found != catalogs().texts.end()) {
    return TextTools::replace_all(found->second, TextTools::kOldCurrencyName,
                                  DisplayLocale::CURRENCY_NAME_ZH);
  }
  if (catalogs().missing.insert(key).second) Log::error("Missing player text key: " + key);
  return key;
}

std::string PlayerText::resolve(const std::string& source) {
  const Catalogs& known = catalogs();
  const auto by_key = known.texts.find(source);
  std::string shown = by_key == known.texts.end() ? source : by_key->second;
  const auto own = known.keys.find(shown);
  if (own != known.keys.end()) shown = text(own->second);
  shown = known.replaced(shown);
  std::string lines;
  for (const std::string_view line : TextTools::split(shown, "\n")) {
    if (line.data() != shown.data()) lines += '\n';
    lines += known.replaced(std::string(line));
  }
  // A middle dot separates parts of a text; on a phone they stand below each other.
  lines = TextTools::replace_all(lines, " · ", "\n");
  lines = TextTools::replace_all(lines, "\u3000·\u3000", "\n");
  lines = TextTools::replace_all(lines, "·", " ");
  return DisplayLocale::translate(lines);
}
