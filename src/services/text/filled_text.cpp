/*
 * Resolves the text and its text values separately before filling, because catalogs know the
 * unfilled text; numbers pass unchanged.
 */
#include "services/text/filled_text.h"

#include "core/text_format.h"
#include "services/text/player_text.h"

std::string filled_text(const std::string& text, const std::vector<Value>& values) {
  std::vector<Value> shown;
  for (const Value& value : values) {
    shown.push_back(value.is_text() ? Value(PlayerText::resolve(value.as_text())) : value);
  }
  return TextFormat::fill(PlayerText::resolve(text), shown);
}
