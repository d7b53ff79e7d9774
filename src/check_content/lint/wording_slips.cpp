#include <algorithm>
#include <cctype>
#include <string>

#include "check_content/lint/content_lint.h"
#include "services/journal/journal_copy.h"
#include "services/text/display_locale.h"
#include "services/text/text_tools.h"

namespace {

using std::string_view;

constexpr WordList kMeasures = {"枚", "点", "件", "场", "天", "次", "个",   "层",
                                "级", "位", "名", "条", "份", "轮", "回合", "世界本源"};
// Words that are spelled otherwise in Britain, and what may stand behind them.
constexpr WordList kAmerican = {
    "armor",    "center",   "color",   "defense", "favor",   "favorite",  "flavor",
    "gotten",   "gray",     "harbor",  "honor",   "jewelry", "maneuver",  "neighbor",
    "odor",     "parlor",   "plow",    "rumor",   "skeptic", "skeptical", "theater",
    "traveler", "apologiz", "organiz", "realiz",  "recogniz"};
constexpr WordList kEndings = {"", "s", "e", "es", "ed", "ing", "er", "ful"};
// Full-width marks and curly quotes.
constexpr WordList kChineseMarks = {"，", "。", "：", "；", "！", "？", "（", "）",
                                    "、", "「", "」", "“",  "”",  "‘",  "’"};
// Shorter quotations may be names and sounds, which English writes without marks.
constexpr size_t kSentence = 8;

struct Wording {
  const std::string& chinese;
  const std::string& english;  // "" when there is none
};

// Each of these gives the words that went wrong, or "".

// As in "3枚": most texts have a blank there.
std::string tight_number(const Wording& text) {
  const string_view all = text.chinese;
  for (const string_view measure : kMeasures) {
    for (size_t at = all.find(measure); at != all.npos; at = all.find(measure, at + 1)) {
      const string_view before = all.substr(0, at);
      const bool is_number =
          !before.empty() && std::isdigit(static_cast<unsigned char>(before.back()));
      if (is_number || before.ends_with("%d")) return std::string(measure);
    }
  }
  return "";
}

std::string closed_hint(const Wording& text) {
  return text.chinese.find("。）") == text.chinese.npos ? "" : "。）";
}

// What a sign or a note says stands behind a colon.
std::string lost_quotation(const Wording& text) {
  if (text.english.empty() || text.english.find('"') != text.english.npos) return "";
  const auto parts = TextTools::split(text.chinese, "：“");
  for (size_t i = 1; i < parts.size(); ++i) {
    const string_view quotation = parts[i].substr(0, parts[i].find("”"));
    std::string words(quotation);
    for (const string_view mark : kChineseMarks) words = TextTools::replace_all(words, mark, "");
    // A character takes three bytes.
    if (words.size() >= 3 * kSentence) return std::string(quotation);
  }
  return "";
}

std::string american_word(const Wording& text) {
  const auto is_letter = [](unsigned char c) { return std::isalpha(c); };
  const auto end = text.english.end();
  for (auto at = std::find_if(text.english.begin(), end, is_letter); at != end;) {
    const auto behind = std::find_if_not(at, end, is_letter);
    std::string word(at, behind);
    word[0] = static_cast<char>(std::tolower(word[0]));
    for (const string_view american : kAmerican) {
      if (word.starts_with(american) && kEndings.contains(word.substr(american.size()))) {
        return {at, behind};
      }
    }
    at = std::find_if(behind, end, is_letter);
  }
  return "";
}

std::string chinese_mark(const Wording& text) {
  for (const string_view mark : kChineseMarks) {
    if (text.english.find(mark) != text.english.npos) return std::string(mark);
  }
  return "";
}

constexpr struct {
  std::string (*find)(const Wording& text);
  const char* message;
} kSlips[] = {
    {tight_number, "Put a blank between the number and '%s'."},
    {closed_hint, "Write '）' for '%s': a hint in brackets has no full stop."},
    {lost_quotation, "Quote '%s' in English as well."},
    {american_word, "'%s' is American: spell it as in Britain."},
    {chinese_mark, "'%s' stands in the English, too: give it a line of its own in en.json."},
};

void check(const ContentPlace& text, const std::string& chinese, const std::string& english) {
  for (const auto& slip : kSlips) {
    const std::string found = slip.find({chinese, english});
    if (!found.empty()) text.fault("wording", slip.message, {found});
  }
}

void check_text(const ContentPlace& text) {
  const std::string& chinese = text->as_text();
  // What has no Chinese word in it is shown to English players as it is.
  const std::string as_it_is = DisplayLocale::_has_chinese(chinese) ? "" : chinese;
  check(text, chinese, DisplayLocale::authored_english().text_or(chinese, as_it_is));
}

}  // namespace

void ContentLint::find_wording_slips(const ContentDB& content, Value& errors) {
  const Value own = TextTools::read_catalog("content/text/code_zh_cn.json")["strings"];
  const Value strings = content.export_bundle()["texts"]["zh_cn"]["strings"];
  const ContentPlace own_texts("texts.code_zh_cn.strings", own, errors);
  const ContentPlace texts("texts.zh_cn.strings", strings, errors);
  for (const ContentPlace& text : own_texts) check_text(text);
  for (const ContentPlace& text : texts) check_text(text);

  const Value chatter = TextTools::read_catalog("content/text/daily_chatter.json");
  const ContentPlace small_talk("texts.daily_chatter", chatter, errors);
  for (const auto& [speaker, character] : chatter["characters"].members()) {
    for (const Value& topic : character["topics"]) {
      check_text(small_talk.under(topic.text("id"), topic["question"]));
      check_text(small_talk.under(topic.text("id"), topic["answer"]));
    }
  }
  const ContentPlace journal("journal", JournalCopy::file(), errors);
  const ContentPlace lines = journal["strings"];
  for (const ContentPlace& line : lines) check(line, line->text("zh"), line->text("en"));
}
