/*
 * Replaces a text by its revised Chinese wording from one JSON catalog, and gives the caller's own
 * text back where no revision applies.
 */
#include "services/content/dialogue_copy.h"

#include "services/text/display_locale.h"
#include "services/text/text_tools.h"

namespace {

// The file as it stands, or nothing when it is of another version.
struct Revisions {
  Revisions() {
    const Value file = TextTools::read_catalog("src/ui_dev/dialogue_copy_zh.json");
    // Texts and chatter stay as constructed, so no revision from such a file is used.
    if (file.integer("schema_version") != 1) return;
    texts = file["texts"];
    chatter = file["chatter"];
  }

  Value texts;
  Value chatter;
};

}  // namespace

std::string DialogueCopy::text(const std::string& text_id, const std::string& current,
                               const std::string& locale) {
  if (locale != "zh_cn" || DisplayLocale::is_english()) return current;
  return TextTools::catalog<Revisions>().texts.text_or(text_id, current);
}

std::string DialogueCopy::chatter_text(const std::string& topic_id, const std::string& field,
                                       const std::string& current) {
  // Other field names get the current text without a look into the catalog.
  if (DisplayLocale::is_english() || (field != "question" && field != "answer")) return current;
  return TextTools::catalog<Revisions>().chatter[topic_id].text_or(field, current);
}
