#include "core/sha256.h"

#ifdef __EMSCRIPTEN__
#include <mbedtls/sha256.h>
#else
#include <openssl/evp.h>
#endif

namespace Sha256 {

// Hashes with the library that the build has.
std::array<uint8_t, 32> digest(std::string_view bytes) {
  std::array<uint8_t, 32> result;
#ifdef __EMSCRIPTEN__
  const auto* const data = reinterpret_cast<const unsigned char*>(bytes.data());
  mbedtls_sha256_ret(data, bytes.size(), result.data(), 0);
#else
  // Finding the algorithm takes longer than hashing a short text.
  static EVP_MD* const algorithm = EVP_MD_fetch(nullptr, "SHA256", nullptr);
  static EVP_MD_CTX* const context = EVP_MD_CTX_new();
  EVP_DigestInit_ex2(context, algorithm, nullptr);
  EVP_DigestUpdate(context, bytes.data(), bytes.size());
  EVP_DigestFinal_ex(context, result.data(), nullptr);
#endif
  return result;
}

// Writes the hash as documents keep it.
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

// Gives a part of the hash that serves as a number.
uint32_t first_word(std::string_view bytes) {
  const auto words = digest(bytes);
  return uint32_t{words[0]} << 24 | uint32_t{words[1]} << 16 | uint32_t{words[2]} << 8 | words[3];
}

}  // namespace Sha256
