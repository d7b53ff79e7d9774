#include "services/descriptions/effect_sentence.h"

#include "core/text_format.h"
#include "services/text/player_text.h"

namespace {

constexpr char kAtMost[] = "text_code_effect_at_most";

Value word(std::string_view field, const Value& effect) {
  if (field.starts_with('-')) return -effect.integer(field.substr(1));
  const int64_t number = effect.integer(field);
  if (field == "max_uses" || field == "max_triggers") return effect_sentence::at_most(number);
  if (field.ends_with("_bp")) return static_cast<double>(number) / 100;
  return number;
}

}  // namespace

std::string effect_sentence::fill(const std::string& text_key, const std::vector<Value>& words) {
  return TextFormat::fill(PlayerText::text(text_key), words);
}

std::string effect_sentence::tell(const std::string& text_key, Words fields, const Value& effect) {
  std::vector<Value> words;
  for (const std::string_view field : fields) words.push_back(word(field, effect));
  return fill(text_key, words);
}

std::string effect_sentence::tell(std::span<const Sentence> sentences, std::string_view type,
                                  const Value& effect) {
  for (const Sentence& sentence : sentences) {
    if (sentence.type == type) return tell(sentence.text, sentence.fields, effect);
  }
  return "";
}

std::string effect_sentence::at_most(int64_t times) {
  return times == 0 ? "" : fill(kAtMost, {times});
}

std::string effect_sentence::percent(int64_t share_bp) {
  return TextFormat::decimals(static_cast<double>(share_bp) / 100, 1) + "%";
}
