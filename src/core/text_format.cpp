#include "core/text_format.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace TextFormat {
namespace {

// One "%" placeholder as written: its flags, width, precision and letter.
struct Placeholder {
  bool left = false;
  bool plus = false;
  bool zeros = false;
  size_t width = 0;
  int precision = -1;
  char letter = 0;
  size_t length = 0;  // 0 when the text at this place is no placeholder
};

constexpr size_t kWidestField = 256;

// Reads the placeholder that begins at a percent sign.
Placeholder read_placeholder(std::string_view pattern, size_t start) {
  Placeholder found;
  size_t at = start + 1;
  for (; at < pattern.size(); ++at) {
    if (pattern[at] == '-')
      found.left = true;
    else if (pattern[at] == '+')
      found.plus = true;
    else if (pattern[at] == '0')
      found.zeros = true;
    else
      break;
  }
  const auto number = [&] {
    size_t value = 0;
    for (; at < pattern.size() && std::isdigit(static_cast<unsigned char>(pattern[at])); ++at) {
      value = std::min(value * 10 + static_cast<size_t>(pattern[at] - '0'), kWidestField);
    }
    return value;
  };
  found.width = number();
  if (at < pattern.size() && pattern[at] == '.') {
    ++at;
    found.precision = static_cast<int>(number());
  }
  if (at >= pattern.size() ||
      std::string_view("dsf%").find(pattern[at]) == std::string_view::npos) {
    return {};
  }
  found.letter = pattern[at];
  found.length = at + 1 - start;
  return found;
}

// Writes one argument the way its placeholder asks; false when it does not fit there.
bool write_argument(const Placeholder& place, const Value& argument, std::string& out) {
  std::string body;
  if (place.letter == 's') {
    body = argument.to_text();
  } else {
    if (!argument.is_int() && !argument.is_real()) return false;
    if (place.letter == 'f') {
      body = decimals(argument.as_real(), place.precision < 0 ? 6 : place.precision);
    } else {
      body = argument.is_int() ? argument.to_text() : decimals(std::trunc(argument.as_real()), 0);
    }
    if (place.plus && body[0] != '-') body.insert(0, "+");
  }
  const size_t missing = body.size() < place.width ? place.width - body.size() : 0;
  if (place.left) {
    body.append(missing, ' ');
  } else if (place.zeros && place.letter != 's') {
    body.insert(body[0] == '-' || body[0] == '+' ? 1 : 0, missing, '0');
  } else {
    body.insert(0, missing, ' ');
  }
  out += body;
  return true;
}

}  // namespace

// Joins texts with one piece of memory.
std::string concat(std::initializer_list<std::string_view> parts) {
  size_t size = 0;
  for (const std::string_view part : parts) size += part.size();
  std::string text;
  text.reserve(size);
  for (const std::string_view part : parts) text += part;
  return text;
}

// Joins the texts of a list, as for a message of several faults.
std::string joined(const Value& texts, std::string_view between) {
  std::string all;
  for (const Value& text : texts) {
    if (&text != texts.begin()) all += between;
    all += text.as_text();
  }
  return all;
}

// Puts arguments where the placeholders stand.
std::string fill(std::string_view pattern, const std::vector<Value>& arguments) {
  std::string out;
  size_t next = 0;
  for (size_t at = 0; at < pattern.size();) {
    const Placeholder place = pattern[at] == '%' ? read_placeholder(pattern, at) : Placeholder();
    if (place.length == 0) {
      out += pattern[at++];
      continue;
    }
    if (place.letter == '%') {
      out += '%';
    } else if (next >= arguments.size() || !write_argument(place, arguments[next++], out)) {
      out += pattern.substr(at, place.length);
    }
    at += place.length;
  }
  return out;
}

// Puts members where their names stand in braces.
std::string fill_named(std::string_view pattern, const Value& arguments) {
  std::string out;
  for (size_t at = 0; at < pattern.size();) {
    const size_t close = pattern[at] == '{' ? pattern.find('}', at) : std::string_view::npos;
    const Value* argument = close == std::string_view::npos
                                ? nullptr
                                : arguments.find(pattern.substr(at + 1, close - at - 1));
    if (argument) {
      out += argument->to_text();
      at = close + 1;
    } else {
      out += pattern[at++];
    }
  }
  return out;
}

// Writes a number for people. The C library rounds halves differently from place to place.
std::string decimals(double number, int count) {
  char buffer[512];
  count = std::clamp(count, 0, 15);
  const double unit = std::pow(10.0, count);
  const double scaled = std::floor(std::fabs(number) * unit + 0.5);
  if (!(scaled < 9007199254740992.0)) {
    std::snprintf(buffer, sizeof buffer, "%.*f", count, number);
    return buffer;
  }
  const auto units = static_cast<long long>(scaled);
  const auto whole = static_cast<long long>(unit);
  const char* sign = number < 0 && units != 0 ? "-" : "";
  if (count == 0) {
    std::snprintf(buffer, sizeof buffer, "%s%lld", sign, units);
  } else {
    std::snprintf(buffer, sizeof buffer, "%s%lld.%0*lld", sign, units / whole, count,
                  units % whole);
  }
  return buffer;
}

// Makes capital letters small, whatever the machine's language.
std::string lowercase(std::string_view text) {
  std::string lower(text);
  for (char& c : lower) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
  return lower;
}

// Makes small letters capital, whatever the machine's language.
std::string uppercase(std::string_view text) {
  std::string upper(text);
  for (char& c : upper) c = c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
  return upper;
}

// Writes a number for programs, which read the very same one again.
std::string shortest(double number) {
  char buffer[64];
  for (int digits = 15; digits <= 17; ++digits) {
    std::snprintf(buffer, sizeof buffer, "%.*g", digits, number);
    if (std::strtod(buffer, nullptr) == number) break;
  }
  std::string text = buffer;
  if (text.find_first_not_of("-0123456789") == std::string::npos) text += ".0";
  return text;
}

}  // namespace TextFormat
