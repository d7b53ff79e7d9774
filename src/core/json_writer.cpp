#include <algorithm>
#include <charconv>
#include <vector>

#include "core/json.h"
#include "core/text_format.h"

namespace Json {
namespace {

enum class Style { kStored, kCanonical, kIndented };

// Writes a value with a list of its own for the open containers, so that no nesting is too deep.
class Writer {
 public:
  explicit Writer(Style style) : style_(style) {}

  std::string run(const Value& root) {
    begin(root);
    while (!open_.empty()) step();
    return std::move(out_);
  }

 private:
  struct Container {
    const Value* value;
    size_t next;
    size_t first_member;  // where its sorted members begin in `order_`
  };

  // Writes a plain value, or opens a container.
  void begin(const Value& value) {
    switch (value.kind()) {
      case Value::Kind::kArray:
        out_ += '[';
        open_.push_back({&value, 0, 0});
        break;
      case Value::Kind::kObject:
        out_ += '{';
        open_.push_back({&value, 0, order_.size()});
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
      default:
        out_ += value.to_text();
    }
  }

  void append_integer(int64_t integer) {
    char digits[24];
    const std::string_view text(
        digits, std::to_chars(digits, digits + sizeof digits, integer).ptr - digits);
    if (style_ != Style::kCanonical ||
        (integer >= kSafeIntegerMin && integer <= kSafeIntegerMax)) {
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
    if (sorted || style_ != Style::kCanonical) return;
    std::sort(order_.begin() + static_cast<std::ptrdiff_t>(first), order_.end(),
              [](const Member* a, const Member* b) { return a->name() < b->name(); });
  }

  // Writes the next element of the innermost container, or closes it.
  void step() {
    Container& container = open_.back();
    const bool array = container.value->is_array();
    const size_t index = container.next++;
    if (index == container.value->size()) {
      const size_t first_member = container.first_member;
      open_.pop_back();
      if (index > 0) new_line();
      out_ += array ? ']' : '}';
      if (!array) order_.resize(first_member);
      return;
    }
    if (index > 0) out_ += ',';
    new_line();
    if (array) return begin(container.value->begin()[index]);
    const Member& member = *order_[container.first_member + index];
    append_quoted(out_, member.name());
    out_ += style_ == Style::kIndented ? ": " : ":";
    begin(member.value());
  }

  void new_line() {
    if (style_ != Style::kIndented) return;
    out_ += '\n';
    out_.append(2 * open_.size(), ' ');
  }

  Style style_;
  std::string out_;
  std::vector<Container> open_;
  std::vector<const Member*> order_;
};

}  // namespace

std::string write(const Value& value) { return Writer(Style::kStored).run(value); }
std::string write_canonical(const Value& value) { return Writer(Style::kCanonical).run(value); }
std::string write_indented(const Value& value) { return Writer(Style::kIndented).run(value); }

void append_quoted(std::string& out, std::string_view text) {
  out += '"';
  size_t written = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    const auto c = static_cast<unsigned char>(text[i]);
    if (c >= 0x20 && c != '"' && c != '\\') continue;
    out.append(text, written, i - written);
    written = i + 1;
    static constexpr char kHex[] = "0123456789abcdef";
    switch (c) {
      case '\b': out += "\\b"; break;
      case '\f': out += "\\f"; break;
      case '\n': out += "\\n"; break;
      case '\r': out += "\\r"; break;
      case '\t': out += "\\t"; break;
      case '"':
      case '\\':
        out += '\\';
        out += static_cast<char>(c);
        break;
      default:
        out += "\\u00";
        out += kHex[c >> 4];
        out += kHex[c & 15];
    }
  }
  out.append(text, written, text.size() - written);
  out += '"';
}

}  // namespace Json
