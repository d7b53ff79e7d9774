/*
 * Parses JSON by recursive descent: `run` reads one value, `read_value` picks a reader by the next
 * character, and arrays and objects call it again for what they contain. All readers share the
 * position `at_` and move it past what they have taken. Each answers false after a fault, which
 * its callers pass straight up, so the first message is the one reported. Elements and members
 * gather on two shared stacks until their container closes.
 */
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "core/json.h"

namespace Json {
namespace {

// Texts up to this length mostly occur again, as the names of things.
constexpr size_t kMostlyCommon = 24;

// Reads one text from front to back and stops at the first fault.
class Parser {
 public:
  Parser(std::string_view text, Numbers numbers) : text_(text), numbers_(numbers) {}

  Parsed run() {
    Parsed parsed;
    skip_space();
    parsed.ok = read_value(parsed.value, 0);
    skip_space();
    if (parsed.ok && at_ < text_.size()) parsed.ok = fail("unexpected text after the end");
    if (!parsed.ok) {
      parsed.value = Value();
      parsed.error = error_;
      parsed.line = 1;
      // Lines are counted only after a fault, so sound texts don't pay for it. An escape cut off
      // by the end leaves `at_` beyond the text, hence the second bound.
      for (size_t i = 0; i < at_ && i < text_.size(); ++i) parsed.line += text_[i] == '\n';
    }
    return parsed;
  }

 private:
  bool fail(const char* error) {
    error_ = error;
    return false;
  }

  // At the end this gives a zero character, which begins no value and matches no sign, so the
  // readers fail there without a test of their own.
  char peek() const { return at_ < text_.size() ? text_[at_] : '\0'; }

  void skip_space() {
    while (at_ < text_.size() &&
           (text_[at_] == ' ' || text_[at_] == '\n' || text_[at_] == '\r' || text_[at_] == '\t')) {
      ++at_;
    }
  }

  bool read_word(std::string_view word, Value meaning, Value& out) {
    // Only the word's own length is compared. In "truex" the word is taken, and whoever reads on
    // stumbles over the "x".
    if (text_.substr(at_, word.size()) != word) return fail("unknown word");
    at_ += word.size();
    out = std::move(meaning);
    return true;
  }

  bool read_value(Value& out, int depth) {
    // The outermost value has depth 0 and each container adds one, so 512 still passes and 513
    // fails. This bounds the recursion.
    if (depth > kDeepest) return fail("nested too deeply");
    switch (peek()) {
      case '{':
        return read_object(out, depth);
      case '[':
        return read_array(out, depth);
      case '"': {
        std::string text;
        if (!read_text(text)) return false;
        out = text.size() <= kMostlyCommon ? Value::common(text) : Value(std::move(text));
        return true;
      }
      case 't':
        return read_word("true", true, out);
      case 'f':
        return read_word("false", false, out);
      case 'n':
        return read_word("null", nullptr, out);
      default:
        return read_number(out);
    }
  }

  bool read_array(Value& out, int depth) {
    // Marks where this array's elements begin on the shared stack. In [1,[2,3]] the inner array
    // starts at 1, takes places 1 and 2, and cuts the stack back to one element before the outer
    // one pushes it.
    const size_t first = elements_.size();
    ++at_;
    skip_space();
    // Only here may an array close without an element; after a comma a value must follow, so
    // "[1,]" fails.
    if (peek() == ']') {
      ++at_;
      out = Value::array();
      return true;
    }
    while (true) {
      skip_space();
      Value element;
      if (!read_value(element, depth + 1)) return false;
      elements_.push_back(std::move(element));
      skip_space();
      const char next = peek();
      if (next != ',' && next != ']') return fail("expected ',' or ']'");
      ++at_;
      if (next == ']') break;
    }
    out = Value::array(elements_.data() + first, elements_.size() - first);
    elements_.resize(first);
    return true;
  }

  bool read_object(Value& out, int depth) {
    const size_t first = members_.size();
    ++at_;
    skip_space();
    if (peek() == '}') {
      ++at_;
      out = Object();
      return true;
    }
    std::string name;
    while (true) {
      skip_space();
      if (peek() != '"') return fail("expected a member name");
      name.clear();
      if (!read_text(name)) return false;
      skip_space();
      if (peek() != ':') return fail("expected ':'");
      ++at_;
      skip_space();
      Value member;
      if (!read_value(member, depth + 1)) return false;
      // The name is not moved, so that its buffer serves the next member. Repeated names are not
      // sorted out here: both reach the Object constructor.
      members_.emplace_back(name, std::move(member));
      skip_space();
      const char next = peek();
      if (next != ',' && next != '}') return fail("expected ',' or '}'");
      ++at_;
      if (next == '}') break;
    }
    out = Object(members_.data() + first, members_.size() - first);
    members_.erase(members_.begin() + static_cast<std::ptrdiff_t>(first), members_.end());
    return true;
  }

  bool read_number(Value& out) {
    const size_t start = at_;
    if (peek() == '-') ++at_;
    const size_t digits = at_;
    while (is_digit(peek())) ++at_;
    if (at_ == digits) return fail(at_ < text_.size() ? "unexpected character" : "unexpected end");
    // A lone zero is fine, also in "-0" and "0.5"; "01" and "-01" are not.
    if (at_ - digits > 1 && text_[digits] == '0') return fail("number with a leading zero");
    bool whole = true;
    if (peek() == '.') {
      whole = false;
      ++at_;
      if (!is_digit(peek())) return fail("number without digits after its point");
      while (is_digit(peek())) ++at_;
    }
    if (peek() == 'e' || peek() == 'E') {
      whole = false;
      ++at_;
      if (peek() == '+' || peek() == '-') ++at_;
      if (!is_digit(peek())) return fail("number without digits in its exponent");
      while (is_digit(peek())) ++at_;
    }
    const std::string_view written = text_.substr(start, at_ - start);
    int64_t integer = 0;
    if (whole) {
      const char* end = written.data() + written.size();
      // Digits that don't fit 64 bits, such as 9223372036854775808, clear `whole` and go on as a
      // real.
      whole = std::from_chars(written.data(), end, integer).ec == std::errc();
    }
    const bool safe = integer >= kSafeIntegerMin && integer <= kSafeIntegerMax;
    // 9007199254740993 is above the safe bounds: read exactly it stays this integer, read by value
    // it becomes the real 9007199254740992.
    if (whole && (safe || numbers_ == Numbers::kExact)) {
      out = integer;
      return true;
    }
    // strtod needs a terminated string, which a piece of the text is not. A number like 1e999
    // becomes infinity and is no fault.
    const double real = std::strtod(std::string(written).c_str(), nullptr);
    out = numbers_ == Numbers::kExact ? Value(real) : whole_number(real);
    return true;
  }

  static bool is_digit(char c) { return c >= '0' && c <= '9'; }

  // Appends to `out`, so a caller that uses its string again has to clear it first. Plain
  // characters are copied in whole runs.
  bool read_text(std::string& out) {
    ++at_;
    while (true) {
      const size_t start = at_;
      while (at_ < text_.size() && is_plain(text_[at_])) ++at_;
      out.append(text_, start, at_ - start);
      if (at_ >= text_.size()) return fail("text without an end");
      const auto c = static_cast<unsigned char>(text_[at_]);
      if (c == '"') {
        ++at_;
        return true;
      }
      if (c < 0x20) return fail("control character in a text");
      // Only a backslash or a byte from 0x80 up can get here.
      if (!(c == '\\' ? read_escape(out) : read_wide(out))) return false;
    }
  }

  static bool is_plain(char c) {
    return static_cast<unsigned char>(c) >= 0x20 && static_cast<unsigned char>(c) < 0x80 &&
           c != '"' && c != '\\';
  }

  // Takes over one character of several bytes after checking that it is well-formed UTF-8.
  bool read_wide(std::string& out) {
    const auto byte = [this](size_t i) {
      // Bytes past the end read as zero, which no check below accepts, so a character cut short is
      // refused.
      return at_ + i < text_.size() ? static_cast<unsigned char>(text_[at_ + i]) : 0u;
    };
    const unsigned first = byte(0);
    const size_t length = first >= 0xf0 ? 4 : first >= 0xe0 ? 3 : 2;
    // The narrower bounds refuse characters written longer than needed (after e0 and f0),
    // surrogates (after ed) and code points above 10ffff (after f4).
    unsigned low = 0x80, high = 0xbf;  // bounds of the second byte
    if (first == 0xe0) low = 0xa0;
    if (first == 0xed) high = 0x9f;
    if (first == 0xf0) low = 0x90;
    if (first == 0xf4) high = 0x8f;
    bool sound = first >= 0xc2 && first <= 0xf4 && byte(1) >= low && byte(1) <= high;
    for (size_t i = 2; i < length; ++i) sound = sound && (byte(i) & 0xc0) == 0x80;
    if (!sound) return fail("invalid UTF-8");
    out.append(text_, at_, length);
    at_ += length;
    return true;
  }

  bool read_escape(std::string& out) {
    static constexpr char kLetters[] = "\"\\/bfnrt";
    static constexpr char kMeanings[] = "\"\\/\b\f\n\r\t";
    ++at_;
    const char letter = peek();
    ++at_;
    if (letter == 'u') return read_code_point(out);
    // strchr would find the terminator for a zero character, so that is ruled out first.
    const char* found = letter ? std::strchr(kLetters, letter) : nullptr;
    if (!found) return fail("unknown escape");
    // Both tables must keep the same order: "n" is at place 6 in each.
    out += kMeanings[found - kLetters];
    return true;
  }

  bool read_hex(unsigned& unit) {
    const char* start = text_.data() + at_;
    const char* end = start + 4;
    // Comparing the end pointer demands all four digits: "12g4" stops at the "g" and fails.
    if (at_ + 4 > text_.size() || std::from_chars(start, end, unit, 16).ptr != end) {
      return fail("escape without four hexadecimal digits");
    }
    at_ += 4;
    return true;
  }

  bool read_code_point(std::string& out) {
    unsigned point = 0;
    if (!read_hex(point)) return false;
    if (point >= 0xd800 && point < 0xdc00) {
      unsigned low = 0;
      if (text_.substr(at_, 2) != "\\u") return fail("half of a surrogate pair");
      at_ += 2;
      if (!read_hex(low)) return false;
      if (low < 0xdc00 || low > 0xdfff) return fail("half of a surrogate pair");
      point = 0x10000 + ((point - 0xd800) << 10) + (low - 0xdc00);
    } else if (point >= 0xdc00 && point < 0xe000) {
      return fail("half of a surrogate pair");
    }
    // Adds a following byte with six bits of the code point. U+00E9 becomes c3 from its upper bits
    // and a9 from `tail(0)`.
    const auto tail = [&](int shift) {
      out += static_cast<char>(0x80 | ((point >> shift) & 0x3f));
    };
    if (point < 0x80) {
      out += static_cast<char>(point);
    } else if (point < 0x800) {
      out += static_cast<char>(0xc0 | (point >> 6));
      tail(0);
    } else if (point < 0x10000) {
      out += static_cast<char>(0xe0 | (point >> 12));
      tail(6);
      tail(0);
    } else {
      out += static_cast<char>(0xf0 | (point >> 18));
      tail(12);
      tail(6);
      tail(0);
    }
    return true;
  }

  // Of all containers that are still open. So each is made in its final size, in one piece, which
  // whoever reads the document later profits from.
  std::vector<Value> elements_;
  std::vector<Member> members_;
  std::string_view text_;
  Numbers numbers_;
  size_t at_ = 0;
  const char* error_ = "";
};

}  // namespace

Value whole_number(double real) {
  // The range is tested before the cast, which is undefined for reals that no int64_t can hold. So
  // 3.0 becomes 3, while 2.5 and infinity stay reals.
  const bool safe = std::fabs(real) <= static_cast<double>(kSafeIntegerMax);
  return safe && std::trunc(real) == real ? Value(static_cast<int64_t>(real)) : Value(real);
}

Parsed parse(std::string_view text, Numbers numbers) {
  return Parser(text, numbers).run();
}

}  // namespace Json
