#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Sha256 {

std::array<uint8_t, 32> digest(std::string_view bytes);
// The digest as 64 lowercase hexadecimal digits.
std::string hex(std::string_view bytes);
// The digest's first four bytes as one number.
uint32_t first_word(std::string_view bytes);

}  // namespace Sha256
