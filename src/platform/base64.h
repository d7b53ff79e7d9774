#pragma once

#include <string>
#include <string_view>

// Bytes as plain letters, for places that only keep text.
namespace Base64 {

std::string encode(std::string_view bytes);
// "" for what is no base64.
std::string decode(std::string_view text);

}  // namespace Base64
