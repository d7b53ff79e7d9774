/*
 * Checks that the journal can be shown in both languages. Its copy is tested first by itself: each
 * string needs a Chinese and an English text with equally many placeholders, and each key that a
 * row names must be among the strings. Then the stages of the dialogue catalog's stories are held
 * against the copy's first_stages.
 */
#include "check_content/lint/content_lint.h"
#include "core/text_format.h"
#include "services/journal/journal_copy.h"
#include "services/text/text_pattern.h"

namespace {

// How many words a text takes in.
size_t count_gaps(const std::string& text) {
  size_t count = 0;
  for (const TextPattern::Piece& piece : TextPattern::split(text)) {
    using Kind = TextPattern::Kind;
    // A piece tells what follows it. The end of the text and a printed percent sign take in no
    // word, so they don't count.
    if (piece.next != Kind::kEnd && piece.next != Kind::kPercent) ++count;
  }
  return count;
}

void check_text(const ContentPlace& text) {
  const std::string chinese = text->text("zh");
  const std::string english = text->text("en");
  // A text that is missing gets this fault alone, as comparing its placeholders would only report
  // the same gap twice. The comparison is by number, so a different order passes.
  if (chinese.empty() || english.empty()) {
    text.fault("no_text", "The journal's '%s' is not written in both languages.", {text.name()});
  } else if (count_gaps(chinese) != count_gaps(english)) {
    text.fault("wrong_placeholders", "'%s' and '%s' have different placeholders.",
               {chinese, english});
  }
}

// Looks at every definition of a row, wherever it stands: they all tell a status.
void check_rows(const ContentPlace& place, const Value& strings) {
  // A status is what marks a row. Both keys may be left out, but one that is given must have its
  // text.
  if (place->has("status")) {
    for (const char* const field : {"next_key", "note_key"}) {
      const std::string key = place->text(field);
      if (key.empty() || strings.has(key)) continue;
      place[field].fault("no_text", "The journal has no text '%s'.", {key});
    }
  }
  for (const ContentPlace& inner : place) check_rows(inner, strings);
}

}  // namespace

void ContentLint::find_journal_gaps(const ContentDB& content, Value& errors) {
  const Value& copy = JournalCopy::file();
  const ContentPlace journal("journal", copy, errors);
  const ContentPlace strings = journal["strings"];
  for (const ContentPlace& text : strings) check_text(text);
  check_rows(journal, *strings);

  const Value journal_of_talks = content.get_dialogue_catalog()["journal"];
  const ContentPlace stories("dialogue.journal", journal_of_talks, errors);
  for (const ContentPlace& story : stories) {
    for (const Value& stage : (*story)["stages"]) {
      const std::string text = stage.text("text_id");
      // Looked up by the text_id of the stage, while the fault is placed at the story that holds
      // it.
      if (copy["first_stages"].has(text)) continue;
      story.fault("no_text", "The journal's copy has no row for '%s'.", {text});
    }
  }
}
