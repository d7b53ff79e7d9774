#pragma once

#include <string>
#include <string_view>

#include "core/failure.h"
#include "services/text/player_text.h"

// A failure in words that the player reads, by the key of their text.
inline Value refusal(const std::string& text_key) {
  return failure(PlayerText::text(text_key));
}
inline Value refusal(std::string_view code, const std::string& text_key) {
  return failure(code, PlayerText::text(text_key));
}
// The same with the run as it stands.
inline Value refusal(std::string_view code, const std::string& text_key, const Value& run) {
  return failure(code, PlayerText::text(text_key), run);
}
