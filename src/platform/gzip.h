#pragma once

#include <string>
#include <string_view>

// Makes texts smaller, in the form that everybody can read.
namespace Gzip {

// The same bytes always give the same result: it names no file and no time.
std::string compress(std::string_view bytes);
// "" for damaged data, and for more than `most_bytes`.
std::string inflate(std::string_view compressed, size_t most_bytes);

}  // namespace Gzip
