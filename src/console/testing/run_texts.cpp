/*
 * Walks a run depth first and stops at the first text that has Chinese in it and keeps some after
 * being resolved in English.
 */
#include "console/testing/run_texts.h"

#include <unordered_map>

#include "services/text/display_locale.h"
#include "services/text/player_text.h"

namespace {

// Whether the English form of a text still holds Chinese.
bool lacks_english(const std::string& text) {
  static std::unordered_map<std::string, bool> known;
  const auto found = known.find(text);
  if (found != known.end()) return found->second;
  const std::string language = DisplayLocale::language();
  // The language is shared by the whole program, so it is switched for this one lookup and set
  // back right after.
  DisplayLocale::set_language("en");
  const bool lacks = DisplayLocale::_has_chinese(PlayerText::resolve(text));
  DisplayLocale::set_language(language);
  return known[text] = lacks;
}

}  // namespace

std::string RunTexts::find_untranslated(const Value& run) {
  const std::string& text = run.as_text();
  if (DisplayLocale::_has_chinese(text) && lacks_english(text)) return text;
  for (const auto& [name, value] : run.members()) {
    const std::string within = find_untranslated(value);
    if (!within.empty()) return name + ": " + within;
  }
  for (const Value& element : run) {
    const std::string within = find_untranslated(element);
    // A list adds no position: a text in the list "log" is told as "log: …".
    if (!within.empty()) return within;
  }
  return "";
}
