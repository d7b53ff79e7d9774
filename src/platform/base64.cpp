/*
 * Turns bytes into padded base64 text and back, keeping no state between calls.
 */
#include "platform/base64.h"

#include <cstdint>

namespace {

constexpr std::string_view kLetters =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

// Writes three bytes as four letters; "=" fills up the last four.
std::string Base64::encode(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t i = 0; i < bytes.size(); i += 3) {
    uint32_t three = 0;
    for (size_t k = i; k < i + 3; ++k) {
      // Past the end zeros stand in, so the last group still makes four letters.
      three = three << 8 | (k < bytes.size() ? static_cast<uint8_t>(bytes[k]) : 0u);
    }
    for (int shift = 18; shift >= 0; shift -= 6) text += kLetters[three >> shift & 63];
  }
  // Four bytes make eight letters, and 3 - 4 % 3 = 2 of them become "=". The outer % 3 turns 3
  // into 0 when nothing is missing.
  const size_t missing = (3 - bytes.size() % 3) % 3;
  return text.replace(text.size() - missing, missing, missing, '=');
}

// Reads six bits from each letter.
std::string Base64::decode(std::string_view text) {
  if (text.size() % 4 != 0) return "";
  while (!text.empty() && text.back() == '=') text.remove_suffix(1);
  // One letter over holds six bits, too few for a byte.
  if (text.size() % 4 == 1) return "";
  std::string bytes;
  bytes.reserve(text.size() / 4 * 3 + 2);
  uint32_t pending = 0;
  int bits = 0;
  for (const char letter : text) {
    const size_t value = kLetters.find(letter);
    if (value == kLetters.npos) return "";
    pending = pending << 6 | static_cast<uint32_t>(value);
    bits += 6;
    if (bits < 8) continue;
    bits -= 8;
    bytes += static_cast<char>(pending >> bits & 255);
  }
  return bytes;
}
