#include "core/sha256.h"

#ifdef __EMSCRIPTEN__
#include <mbedtls/sha256.h>
#else
#include <openssl/sha.h>
#endif

namespace Sha256 {

std::array<uint8_t, 32> digest(std::string_view bytes) {
  std::array<uint8_t, 32> result;
  const auto* const data = reinterpret_cast<const unsigned char*>(bytes.data());
#ifdef __EMSCRIPTEN__
  mbedtls_sha256_ret(data, bytes.size(), result.data(), 0);
#else
  SHA256(data, bytes.size(), result.data());
#endif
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
