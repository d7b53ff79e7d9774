#include "core/sha256.h"

#include <openssl/sha.h>

namespace Sha256 {

std::array<uint8_t, 32> digest(std::string_view bytes) {
  std::array<uint8_t, 32> result;
  SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), result.data());
  return result;
}

std::string hex(std::string_view bytes) {
  static constexpr char kHex[] = "0123456789abcdef";
  std::string text;
  text.reserve(64);
  for (const uint8_t byte : digest(bytes)) {
    text += kHex[byte >> 4];
    text += kHex[byte & 15];
  }
  return text;
}

}  // namespace Sha256
