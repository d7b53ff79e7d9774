#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Sha256 {

std::array<uint8_t, 32> digest(std::string_view bytes);
// The digest as 64 lowercase hexadecimal digits.
std::string hex(std::string_view bytes);

}  // namespace Sha256
