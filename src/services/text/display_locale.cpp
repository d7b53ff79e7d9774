#include "services/text/display_locale.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/host.h"
#include "core/log.h"
#include "core/text_format.h"
#include "services/text/text_pattern.h"
#include "services/text/text_tools.h"

namespace {

using TextTools::kOldCurrencyName;
using TextTools::replace_all;

constexpr int kDeepest = 12;

// Where a string may be cut into pieces that are translated alone, and what joins them in English.
struct Separator {
  std::string_view chinese;
  std::string_view english;
};
constexpr Separator kSeparators[] = {
    {"\n\n", "\n\n"}, {"\n", "\n"},   {"  ", "  "}, {"：", ": "}, {": ", ": "}, {" / ", " / "},
    {" → ", " → "},   {" + ", " + "}, {"、", ", "}, {"，", ", "}, {"；", "; "}, {"; ", "; "},
};

// Makes the article of a name small; a sentence that begins with one stays as it is.
void shrink_article(std::string& name) {
  const auto ends_with = [&](const char* mark) { return name.ends_with(mark); };
  if ((name.starts_with("The ") || name.starts_with("A ") || name.starts_with("An ")) &&
      std::ranges::none_of(std::initializer_list<const char*>{".", "!", "?", "…", "”"},
                           ends_with)) {
    name[0] = name[0] == 'T' ? 't' : 'a';
  }
}

// Whether a name that follows stands behind other words, so that its article is small.
bool is_mid_sentence(std::string_view before) {
  const size_t last = before.find_last_not_of(' ');
  return last != before.npos && last + 1 < before.size() &&
         std::isalpha(static_cast<unsigned char>(before[last]));
}

struct AuthoredEnglish {
  Value strings = TextTools::read_catalog("content/localization/en.json")["strings"];

  AuthoredEnglish() {
    if (strings.is_array()) strings = with_chinese(strings);
  }

  // The browser gets the English without the Chinese, which the catalogs have: each text is that of
  // the next one there. A number passes over so many, and a pair brings a Chinese text of its own.
  static Value with_chinese(const Value& english) {
    std::vector<std::string> chinese;
    for (const char* path : {"content/text/zh_cn.json", "content/text/code_zh_cn.json"}) {
      const Value texts = TextTools::read_catalog(path)["strings"];
      for (const auto& [key, text] : texts.members()) chinese.push_back(text.to_text());
    }
    Value strings = Object{};
    size_t next = 0;
    for (const Value& entry : english) {
      if (entry.is_int()) {
        next += static_cast<size_t>(entry.as_int());
      } else if (entry.is_array()) {
        strings.set(entry[0].as_text(), entry[1]);
      } else {
        strings.set(chinese.at(next++), entry);
      }
    }
    return strings;
  }
};

// The English catalogs as they stand once they are read.
class EnglishCatalog {
 public:
  EnglishCatalog() {
    const Value& main = DisplayLocale::authored_english();
    if (main.is_null()) {
      Log::error("English display catalog could not be loaded");
      return;
    }
    for (const auto& [source, english] : main.members()) {
      table_.set(replace_all(source, DisplayLocale::CURRENCY_NAME_ZH, kOldCurrencyName),
                 replace_all(english.to_text(), "Legacy", DisplayLocale::CURRENCY_NAME_EN));
    }
    const Value mobile = TextTools::read_catalog("src/ui_dev/mobile_copy_en.json");
    for (const auto& [source, english] : mobile["strings"].members()) {
      table_.set(replace_all(source, DisplayLocale::CURRENCY_NAME_ZH, kOldCurrencyName),
                 english.to_text());
    }
    for (const auto& [source, english] : table_.members()) {
      TextPattern pattern(source);
      if (pattern.captures()) patterns_.push_back({std::move(pattern), english.as_text()});
    }
    std::stable_sort(patterns_.begin(), patterns_.end(), [](const Entry& a, const Entry& b) {
      return a.pattern.specificity() > b.pattern.specificity();
    });
  }

  // The English form of a piece, or as much of it as there is.
  std::string translate(std::string_view piece, int depth) const {
    if (const Value* known = table_.find(piece)) return known->as_text();
    if (depth >= kDeepest || !DisplayLocale::_has_chinese(piece)) return std::string(piece);
    std::optional<std::string> partial;
    const auto accept = [&partial](std::string& candidate) {
      if (!DisplayLocale::_has_chinese(candidate)) return true;
      if (!partial) partial = std::move(candidate);
      return false;
    };
    for (const Entry& entry : patterns_) {
      const auto captures = entry.pattern.match(piece);
      if (!captures) continue;
      std::optional<std::string> rebuilt = rebuild(entry.english, *captures, piece, depth);
      if (rebuilt && accept(*rebuilt)) return *rebuilt;
    }
    for (const Separator& separator : kSeparators) {
      const std::vector<std::string_view> parts = TextTools::split(piece, separator.chinese);
      if (parts.size() < 2) continue;
      std::string joined;
      for (const std::string_view part : parts) {
        std::string word = translate(part, depth + 1);
        if (part.data() != parts[0].data()) {
          joined += separator.english;
          if (separator.chinese == "、") shrink_article(word);
        }
        joined += word;
      }
      if (accept(joined)) return joined;
    }
    return partial ? *partial : std::string(piece);
  }

 private:
  struct Entry {
    TextPattern pattern;
    std::string english;
  };

  // Puts what the pattern captured into the English text, in order and translated.
  std::optional<std::string> rebuild(const std::string& english,
                                     const std::vector<std::string_view>& captures,
                                     std::string_view piece, int depth) const {
    std::string text;
    size_t next = 0;
    for (const TextPattern::Piece& part : TextPattern::split(english)) {
      text += part.literal;
      if (part.next == TextPattern::Kind::kPercent) text += '%';
      if (part.next == TextPattern::Kind::kPercent || part.next == TextPattern::Kind::kEnd)
        continue;
      if (next >= captures.size() || captures[next] == piece) return std::nullopt;
      std::string word = translate(captures[next++], depth + 1);
      if (is_mid_sentence(text)) shrink_article(word);
      text += word;
    }
    return text;
  }

  Value table_ = Object{};
  std::vector<Entry> patterns_;
};

struct State {
  std::string language;
  std::unordered_map<std::string, std::string> translations;
  Value missing = Object{};
};

// What this process knows of its language.
State& state() {
  static State state;
  return state;
}

// What the hosting page wishes: its address comes before its own setting.
std::string language_of_page() {
  const std::string address = host().page->query_parameter("lang");
  return address.empty() ? host().page->evaluate("window.VelmorPlatform?.language") : address;
}

// Finds the language that the player wants.
std::string decide_language() {
  std::string language = has_tag("english") || has_tag("crazygames") ? "en" : "zh";
  for (const std::string& argument : host().arguments) {
    if (argument == "--language=en" || argument == "--language=zh") language = argument.substr(11);
  }
  if (has_tag("web")) {
    const std::string wish = language_of_page();
    if (wish == "en" || wish == "zh") language = wish;
  }
  return language;
}

}  // namespace

// Decides at the first call, and keeps to it.
std::string DisplayLocale::language() {
  if (state().language.empty()) state().language = decide_language();
  return state().language;
}

void DisplayLocale::set_language(const std::string& value) {
  state() = State{value.starts_with("en") ? "en" : "zh", {}, Object{}};
}

void DisplayLocale::forget_language() {
  state() = State{};
}

// Translates a finished string, and remembers it, since screens show the same ones again and again.
std::string DisplayLocale::translate(const std::string& value) {
  if (value.empty()) return value;
  if (!is_english()) return replace_all(value, kOldCurrencyName, CURRENCY_NAME_ZH);
  auto& translations = state().translations;
  const auto known = translations.find(value);
  if (known != translations.end()) return known->second;
  std::string english = TextTools::catalog<EnglishCatalog>().translate(
      replace_all(value, CURRENCY_NAME_ZH, kOldCurrencyName), 0);
  if (_has_chinese(english) && !state().missing.has(value)) {
    state().missing.set(value, english);
    Log::warning("Untranslated player text: " + value);
  }
  if (translations.size() >= CACHE_LIMIT) translations.clear();
  return translations[value] = english;
}

std::string DisplayLocale::listed(const Value& words) {
  return TextFormat::joined(words, is_english() ? ", " : "、");
}

std::string DisplayLocale::paragraph(const Value& sentences) {
  return TextFormat::joined(sentences, is_english() ? " " : "");
}

const Value& DisplayLocale::authored_english() {
  return TextTools::catalog<AuthoredEnglish>().strings;
}

const Value& DisplayLocale::missing() {
  return state().missing;
}

// Tells whether a text holds any Chinese character; punctuation is none.
bool DisplayLocale::_has_chinese(std::string_view text) {
  // U+3400 to U+9FFF, which UTF-8 writes as E3 90 80 to E9 BF BF.
  for (size_t i = 0; i + 2 < text.size(); ++i) {
    const auto first = static_cast<uint8_t>(text[i]);
    if (first >= 0xe4 && first <= 0xe9) return true;
    if (first == 0xe3 && static_cast<uint8_t>(text[i + 1]) >= 0x90) return true;
  }
  return false;
}
