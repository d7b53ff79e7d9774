#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/value.h"

// Reads and writes JSON. Texts are UTF-8; only the quote, the backslash and control characters are
// escaped, in one fixed way, since stored checksums depend on it.
namespace Json {

// Integers beyond these bounds are not exact in a real, which is what other readers of JSON use.
constexpr int64_t kSafeIntegerMax = 9007199254740991;
constexpr int64_t kSafeIntegerMin = -kSafeIntegerMax;

// The name of the one member that stands for a larger integer in canonical text.
constexpr char kInt64Tag[] = "$varen_int64";

// How numbers are taken up. In files only the value counts: 3.0 and 3e0 are the integer 3, and a
// whole number beyond the safe bounds stays a real. Exactly read, notation and all digits count.
enum class Numbers { kByValue, kExact };

struct Parsed {
  bool ok = false;
  Value value;
  int line = 0;  // of the fault, from 1
  std::string error;
};

// Nested deeper than this a text is refused, so that no walk over a document exhausts the stack.
constexpr int kDeepest = 512;

Parsed parse(std::string_view text, Numbers numbers = Numbers::kByValue);

// The integer that a real stands for, or the real itself when it is none or not a safe one.
Value whole_number(double real);

// Without white space, members in their own order.
std::string write(const Value& value);
// The form that is hashed: members sorted by name, integers beyond the safe bounds as tag objects.
std::string write_canonical(const Value& value);
// The same, or nothing when the value holds what persistent documents may not: reals, and the name
// that only tag objects have. The text stays until anything else is written.
std::optional<std::string_view> write_persistent(const Value& value);
// Members sorted by name, every integer as its digits.
std::string write_sorted(const Value& value);
// For people to read: indented by two spaces, members in their own order.
std::string write_indented(const Value& value);

void append_quoted(std::string& out, std::string_view text);

}  // namespace Json
