#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "services/content/word_list.h"

// One sentence on an effect: a catalog text, filled with what the effect's document holds.
namespace effect_sentence {

std::string fill(const std::string& text_key, const std::vector<Value>& words);

// Fills in fields by their names. Those that end in "_bp" are shares and shown in percent, a "-"
// before a name turns its sign, and the most uses or triggers in a battle are told in words, since
// 0 sets no limit.
std::string tell(const std::string& text_key, Words fields, const Value& effect);
// An effect that is told by its fields alone, and how.
struct Sentence {
  std::string_view type;
  const char* text;
  WordList fields;
};
// The sentence of a type; "" when none of them is for it.
std::string tell(std::span<const Sentence> sentences, std::string_view type, const Value& effect);

// "，每场限 3 次", or nothing for 0.
std::string at_most(int64_t times);

// A share as text, such as "12.5%" for 1250.
std::string percent(int64_t share_bp);

}  // namespace effect_sentence
