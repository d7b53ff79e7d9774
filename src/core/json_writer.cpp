#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <vector>

#include "core/json.h"
#include "core/text_format.h"

namespace Json {
namespace {

// The place of the first character from `at` on that must be escaped, or the text's size.
size_t next_special(std::string_view text, size_t at) {
  constexpr uint64_t kOnes = 0x0101010101010101u;
  constexpr uint64_t kHighs = 0x8080808080808080u;
  // Eight at a time: subtracting 1 from a zero byte borrows into its highest bit.
  for (; at + 8 <= text.size(); at += 8) {
    uint64_t bytes;
    std::memcpy(&bytes, text.data() + at, 8);
    const uint64_t quotes = bytes ^ (kOnes * '"');
    const uint64_t slashes = bytes ^ (kOnes * '\\');
    const uint64_t found = ((bytes - kOnes * 0x20) & ~bytes) | ((quotes - kOnes) & ~quotes) |
                           ((slashes - kOnes) & ~slashes);
    if (found & kHighs) break;
  }
  for (; at < text.size(); ++at) {
    const auto c = static_cast<unsigned char>(text[at]);
    if (c < 0x20 || c == '"' || c == '\\') break;
  }
  return at;
}

void append_escape(std::string& out, char c) {
  static constexpr char kHex[] = "0123456789abcdef";
  static constexpr std::string_view kNamed = "\b\f\n\r\t\"\\";
  static constexpr std::string_view kLetters = "bfnrt\"\\";
  out += '\\';
  const size_t named = kNamed.find(c);
  if (named != kNamed.npos) {
    out += kLetters[named];
  } else {
    out += "u00";
    out += kHex[c >> 4];
    out += kHex[c & 15];
  }
}

enum class Style { kStored, kSorted, kCanonical, kIndented };

// Writes a value with a list of its own for the open containers, so that no nesting is too deep.
class Writer {
 public:
  explicit Writer(Style style) : style_(style), out_(room()) { out_.clear(); }

  std::string run(const Value& root) {
    begin(root);
    while (!open_.empty()) step();
    return out_;
  }

 private:
  // Large documents are written again and again; room that is there already need not grow.
  static std::string& room() {
    static std::string room;
    return room;
  }

  struct Container {
    const Value* elements;  // of an array
    bool is_array;
    size_t size;
    size_t next;
    size_t first_member;  // where an object's members begin in `order_`
  };

  // Writes a plain value, or opens a container.
  void begin(const Value& value) {
    switch (value.kind()) {
      case Value::Kind::kArray:
        out_ += '[';
        open_.push_back({value.begin(), true, value.size(), 0, 0});
        break;
      case Value::Kind::kObject:
        out_ += '{';
        open_.push_back({nullptr, false, value.size(), 0, order_.size()});
        collect_members(value);
        break;
      case Value::Kind::kText:
        append_quoted(out_, value.as_text());
        break;
      case Value::Kind::kInt:
        append_integer(value.as_int());
        break;
      case Value::Kind::kNull:
        out_ += "null";
        break;
      case Value::Kind::kReal:
        // A text can hold a number that is too large for any real; this reads as one again.
        if (std::isinf(value.as_real())) {
          out_ += value.as_real() < 0 ? "-1e999" : "1e999";
          break;
        }
        [[fallthrough]];
      default:
        out_ += value.to_text();
    }
  }

  void append_integer(int64_t integer) {
    char digits[24];
    const std::string_view text(
        digits, std::to_chars(digits, digits + sizeof digits, integer).ptr - digits);
    if (style_ != Style::kCanonical || (integer >= kSafeIntegerMin && integer <= kSafeIntegerMax)) {
      out_ += text;
      return;
    }
    out_ += "{\"";
    out_ += kInt64Tag;
    out_ += "\":\"";
    out_ += text;
    out_ += "\"}";
  }

  void collect_members(const Value& object) {
    const size_t first = order_.size();
    const Members members = object.members();
    bool sorted = true;
    for (const Member& member : members) {
      sorted = sorted && (order_.size() == first || order_.back()->name() < member.name());
      order_.push_back(&member);
    }
    if (sorted || style_ == Style::kStored || style_ == Style::kIndented) return;
    std::sort(order_.begin() + static_cast<std::ptrdiff_t>(first), order_.end(),
              [](const Member* a, const Member* b) { return a->name() < b->name(); });
  }

  // Writes the next element of the innermost container, or closes it.
  void step() {
    Container& container = open_.back();
    const size_t index = container.next++;
    if (index == container.size) return close();
    if (index > 0) out_ += ',';
    new_line();
    if (container.is_array) return begin(container.elements[index]);
    const Member& member = *order_[container.first_member + index];
    append_quoted(out_, member.name());
    out_ += ':';
    if (style_ == Style::kIndented) out_ += ' ';
    begin(member.value());
  }

  void close() {
    const Container container = open_.back();
    open_.pop_back();
    if (container.size > 0) new_line();
    out_ += container.is_array ? ']' : '}';
    if (!container.is_array) order_.resize(container.first_member);
  }

  void new_line() {
    if (style_ != Style::kIndented) return;
    out_ += '\n';
    out_.append(2 * open_.size(), ' ');
  }

  Style style_;
  std::string& out_;
  std::vector<Container> open_;
  std::vector<const Member*> order_;
};

}  // namespace

std::string write(const Value& value) {
  return Writer(Style::kStored).run(value);
}
std::string write_canonical(const Value& value) {
  return Writer(Style::kCanonical).run(value);
}
std::string write_sorted(const Value& value) {
  return Writer(Style::kSorted).run(value);
}
std::string write_indented(const Value& value) {
  return Writer(Style::kIndented).run(value);
}

void append_quoted(std::string& out, std::string_view text) {
  out += '"';
  size_t written = 0;
  for (size_t i = next_special(text, 0); i < text.size(); i = next_special(text, i + 1)) {
    out.append(text, written, i - written);
    written = i + 1;
    append_escape(out, text[i]);
  }
  out.append(text, written, text.size() - written);
  out += '"';
}

}  // namespace Json
