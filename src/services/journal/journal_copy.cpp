/*
 * Serves the journal's texts from its own JSON file, and content texts in the language asked for.
 */
#include "services/journal/journal_copy.h"

#include "core/log.h"
#include "core/text_format.h"
#include "services/text/display_locale.h"
#include "services/text/text_tools.h"

namespace {

// The initializer reads the file when the catalog creates the object.
struct CopyFile {
  Value copy = TextTools::read_catalog("src/ui_dev/quest_journal_copy.json");
};

}  // namespace

const Value& JournalCopy::file() {
  return TextTools::catalog<CopyFile>().copy;
}

std::string JournalCopy::text(const std::string& key, bool english) {
  const std::string text = file()["strings"][key].text(english ? "en" : "zh");
  // A missing text doesn't stop the journal; the row just shows nothing there.
  if (text.empty()) Log::warning("The journal has no text '" + key + "'");
  return text;
}

std::string JournalCopy::fill(const std::string& key, bool english,
                              const std::vector<Value>& words) {
  return TextFormat::fill(text(key, english), words);
}

std::string JournalCopy::translated(const std::string& chinese, bool english) {
  // A text without an English version stays Chinese rather than empty.
  return english ? DisplayLocale::authored_english().text_or(chinese, chinese) : chinese;
}
