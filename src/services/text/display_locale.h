#pragma once

#include <string>

#include "core/value.h"

// The display language, and the English form of finished Chinese strings. Rules and documents only
// know the Chinese texts; translation happens when something is shown.
struct DisplayLocale {
  static constexpr size_t CACHE_LIMIT = 2048;
  static constexpr const char* CURRENCY_NAME_ZH = "世界本源";
  static constexpr const char* CURRENCY_NAME_EN = "World Essence";

  // "zh" or "en". The page decides before the command line, that before the build's tags; the first
  // call settles it.
  static std::string language();
  // Changes the language; what was translated so far is forgotten.
  static void set_language(const std::string& value);
  static bool is_english() { return language() == "en"; }
  // Has the next call of `language` decide anew.
  static void forget_language();

  static std::string translate(const std::string& value);
  // Translated words one after another, parted as the language does it.
  static std::string listed(const Value& words);
  // The same of whole sentences.
  static std::string paragraph(const Value& sentences);
  // The English of whole Chinese strings as authors have written it, read at the first use.
  static const Value& authored_english();
  // Every string whose translation still holds Chinese, with what it came to.
  static const Value& missing();

  static bool _has_chinese(std::string_view text);
};
