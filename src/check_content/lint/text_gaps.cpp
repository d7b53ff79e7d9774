#include <algorithm>
#include <string>

#include "check_content/lint/content_lint.h"
#include "check_content/lint/source_fillings.h"
#include "check_content/lint/source_words.h"
#include "core/log.h"
#include "core/text_format.h"
#include "services/content/content_errors.h"
#include "services/content/content_vocabulary.h"
#include "services/text/display_locale.h"
#include "services/text/text_pattern.h"
#include "services/text/text_tools.h"

namespace {

constexpr char kPercentSign = '0' + static_cast<int>(TextPattern::Kind::kPercent);

// The kinds of a text's placeholders in their order, as digits.
std::string placeholders(const std::string& text) {
  std::string kinds;
  for (const TextPattern::Piece& piece : TextPattern::split(text)) {
    if (piece.next != TextPattern::Kind::kEnd)
      kinds += static_cast<char>('0' + static_cast<int>(piece.next));
  }
  return kinds;
}

// How many words a text takes in.
size_t count_gaps(const std::string& text) {
  const std::string kinds = placeholders(text);
  return static_cast<size_t>(
      std::ranges::count_if(kinds, [](char kind) { return kind != kPercentSign; }));
}

// Everything that is shown needs an English form that takes the same words in. What begins or ends
// with a line break is joined to others, and then each line is translated by itself.
void check_english(const ContentPlace& text) {
  std::string_view line = text->as_text();
  while (line.starts_with('\n')) line.remove_prefix(1);
  while (line.ends_with('\n')) line.remove_suffix(1);
  const std::string english = DisplayLocale::translate(std::string(line));
  if (!ContentLint::is_all_english(english)) {
    text.fault("no_english", "'%s' has no English form.", {line});
  } else if (placeholders(english) != placeholders(text->as_text())) {
    text.fault("wrong_placeholders", "'%s' and '%s' have different placeholders.",
               {*text, english});
  }
}

// What is shown in place of a technical message has no words to take in.
void check_registry(const ContentPlace& entries) {
  for (const ContentPlace& entry : entries) {
    const ContentPlace text = entry["text"];
    check_english(text);
    if (entry->has("placeholders") || placeholders(text->as_text()).empty()) continue;
    text.fault("wrong_placeholders", "Nothing fills the placeholders of '%s' here.", {*text});
  }
}

// Some texts stand where they are shown and not in a catalog: the names in the dialogues of the
// later chapters, and all small talk.
void check_written_out(const ContentPlace& place) {
  constexpr WordList kShown = {"speaker", "name", "question", "answer"};
  if (kShown.contains(place.name()) && place->is_text()) check_english(place);
  for (const ContentPlace& inner : place) check_written_out(inner);
}

// The rules write some texts out where they use them. What stands behind "//" is for readers only.
void check_rules(const std::string& path, const std::string& source, Value& errors) {
  if (!path.starts_with("src/services/")) return;
  const std::string file = path.substr(0, path.find('.'));
  for (const std::string_view line : TextTools::split(source, "\n")) {
    const auto parts = TextTools::split(line.substr(0, line.find("//")), "\"");
    for (size_t i = 1; i < parts.size(); i += 2) {
      if (!DisplayLocale::_has_chinese(parts[i])) continue;  // a mark only joins other texts
      const Value text = TextTools::replace_all(std::string(parts[i]), "\\n", "\n");
      check_english(ContentPlace(file, text, errors));
    }
  }
}

// Names and descriptions are shown as they are, so nothing would fill their placeholders.
void check_unfilled(const ContentPlace& place, const Value& strings) {
  if (place.name() == "text_id" || place.name().ends_with("_text_id")) {
    const std::string& text = strings.text(place->as_text());
    if (!placeholders(text).empty()) {
      place.fault("wrong_placeholders", "Nothing fills the placeholders of '%s' here.", {text});
    }
  }
  for (const ContentPlace& inner : place) check_unfilled(inner, strings);
}

}  // namespace

// Chinese marks are U+3000 to U+303F and U+FF00 to U+FFEF.
bool ContentLint::is_all_english(const std::string& text) {
  return !DisplayLocale::_has_chinese(text) && text.find("\xe3\x80") == text.npos &&
         text.find("\xef\xbc") == text.npos && text.find("\xef\xbd") == text.npos;
}

void ContentLint::find_text_gaps(const ContentDB& content, Value& errors) {
  const Value own = TextTools::read_catalog("content/text/code_zh_cn.json")["strings"];
  const Value strings = content.export_bundle()["texts"]["zh_cn"]["strings"];
  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    for_each(content, category, errors,
             [&](const ContentPlace& definition) { check_unfilled(definition, strings); });
  }
  for (const auto& [key, path] : source_words()) {
    if (!key.starts_with("text_") || own.has(key) || strings.has(key)) continue;
    errors.push(ContentErrors::_make_error("no_text", key,
                                           path + " shows this text, which no catalog has."));
  }

  for (const Filling& filling : source_fillings()) {
    const std::string& text = (own.has(filling.key) ? own : strings).text(filling.key);
    if (text.empty() || count_gaps(text) == filling.words) continue;
    errors.push(ContentErrors::_make_error(
        "wrong_placeholders", filling.key,
        TextFormat::fill("%s fills %d words into '%s'.", {filling.source, filling.words, text})));
  }

  const std::string language = DisplayLocale::language();
  DisplayLocale::set_language("en");
  // It would tell each gap once more.
  const Log::Sink log = Log::redirect([](Log::Level, const std::string&) {});
  for_each_source([&](const std::string& path, const std::string& source) {
    check_rules(path, source, errors);
  });
  const ContentPlace texts("texts.zh_cn.strings", strings, errors);
  for (const ContentPlace& text : texts) check_english(text);
  const ContentPlace own_texts("texts.code_zh_cn.strings", own, errors);
  for (const ContentPlace& text : own_texts) check_english(text);
  const Value registry = TextTools::read_catalog("src/ui_dev/player_text_registry.json")["entries"];
  check_registry(ContentPlace("player_text_registry.entries", registry, errors));
  const Value chapters = content.export_bundle()["chapter_dialogues"];
  check_written_out(ContentPlace("chapter_dialogues", chapters, errors));
  const Value chatter = TextTools::read_catalog("content/text/daily_chatter.json");
  check_written_out(ContentPlace("texts.daily_chatter", chatter, errors));
  Log::redirect(log);
  DisplayLocale::set_language(language);
}
