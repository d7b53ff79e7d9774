#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <memory>
#include <vector>

#include "core/json.h"
#include "core/json_gap.h"
#include "core/json_look.h"

namespace Json {
namespace {

// Whether any of eight characters must be escaped: a quote, a backslash or a control character.
bool has_special(uint64_t bytes) {
  constexpr uint64_t kOnes = 0x0101010101010101u;
  constexpr uint64_t kHighs = 0x8080808080808080u;
  // Subtracting 1 from a zero byte borrows into its highest bit.
  const uint64_t quotes = bytes ^ (kOnes * '"');
  const uint64_t slashes = bytes ^ (kOnes * '\\');
  const uint64_t found = ((bytes - kOnes * 0x20) & ~bytes) | ((quotes - kOnes) & ~quotes) |
                         ((slashes - kOnes) & ~slashes);
  return found & kHighs;
}

uint64_t load(const char* at, size_t size) {
  uint64_t bytes = 0x2020202020202020u;  // spaces, which need no escape
  std::memcpy(&bytes, at, size);
  return bytes;
}

// Copies so many characters; whether none of them must be escaped.
template <size_t size>
bool copy_plain(char* to, const char* from) {
  const uint64_t bytes = load(from, size);
  std::memcpy(to, &bytes, size);
  return !has_special(bytes);
}

// Copies a text up to the first characters that must be escaped; whether there were none. The last
// characters are copied together with some before them, so that nothing beyond the text is read.
bool copy_plain(char* to, std::string_view text) {
  const char* from = text.data();
  const size_t size = text.size();
  if (size < 4) {
    for (size_t i = 0; i < size; ++i) {
      if (!copy_plain<1>(to + i, from + i)) return false;
    }
    return true;
  }
  if (size < 8) return copy_plain<4>(to, from) && copy_plain<4>(to + size - 4, from + size - 4);
  for (size_t i = 0; i + 8 < size; i += 8) {
    if (!copy_plain<8>(to + i, from + i)) return false;
  }
  return copy_plain<8>(to + size - 8, from + size - 8);
}

// The place of the first character from `at` on that must be escaped, or the text's size.
size_t next_special(std::string_view text, size_t at) {
  while (at + 8 <= text.size() && !has_special(load(text.data() + at, 8))) at += 8;
  while (at < text.size() && !has_special(load(text.data() + at, 1))) ++at;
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
  explicit Writer(Style style) : style_(style), looks_(looks()), room_(room()) {
    looks_.forget();
    use_room(0);
  }

  // What was written stays until the next writing.
  std::string_view run(const Value& root) {
    begin(root);
    while (!open_.empty()) go_on();
    return {room_.data(), static_cast<size_t>(at_ - room_.data())};
  }
  // The same of an object, and where a member of that name would stand.
  Gapped run(const Value& root, std::string_view missing_member) {
    if (begin(root)) {
      const Container& container = open_.front();
      const auto comes_later = [&](const Look::Field& field) {
        return container.members[field.place].name() > missing_member;
      };
      const std::vector<Look::Field>& fields = container.look->fields;
      gap_index_ = static_cast<size_t>(std::find_if(fields.begin(), fields.end(), comes_later) -
                                       fields.begin());
    }
    while (!open_.empty()) go_on();
    const std::string_view text(room_.data(), static_cast<size_t>(at_ - room_.data()));
    return {text, gap_ > 0 ? gap_ : text.size() - 1};
  }
  // Whether all that was written may be kept in persistent documents.
  bool is_persistent() const { return is_persistent_; }

 private:
  // Large documents are written again and again; room that is there already need not grow.
  static std::string& room() {
    static std::string& room = *new std::string(1 << 16, ' ');
    return room;
  }
  static KnownLooks& looks() {
    static KnownLooks& looks = *new KnownLooks;
    return looks;
  }

  struct Container {
    const Value* elements;  // of an array
    const Member* members;  // of an object
    const Look* look;       // where its members are sorted
    size_t size;
    size_t next;
  };

  void use_room(size_t written) {
    at_ = room_.data() + written;
    end_ = room_.data() + room_.size();
  }
  [[gnu::noinline]] void grow(size_t count) {
    const auto written = static_cast<size_t>(at_ - room_.data());
    room_.resize(2 * room_.size() + count);
    use_room(written);
  }
  // Makes sure that so many characters can be written.
  void reserve(size_t count) {
    if (static_cast<size_t>(end_ - at_) < count) grow(count);
  }
  void put(char c) {
    reserve(1);
    *at_++ = c;
  }
  void put(std::string_view text) {
    reserve(text.size());
    std::memcpy(at_, text.data(), text.size());
    at_ += text.size();
  }
  [[gnu::always_inline]] void put_quoted(std::string_view text) {
    reserve(text.size() + 2);
    if (copy_plain(at_ + 1, text)) {
      at_[0] = '"';
      at_ += text.size() + 1;
      *at_++ = '"';
      return;
    }
    std::string quoted;
    append_quoted(quoted, text);
    put(quoted);
  }
  void put_integer(int64_t integer) {
    if (integer >= 0 && integer < 10) return put(static_cast<char>('0' + integer));
    const bool is_safe = integer >= kSafeIntegerMin && integer <= kSafeIntegerMax;
    const bool needs_tag = style_ == Style::kCanonical && !is_safe;
    if (needs_tag) {
      put("{\"");
      put(kInt64Tag);
      put("\":\"");
    }
    reserve(24);
    at_ = std::to_chars(at_, at_ + 24, integer).ptr;
    if (needs_tag) put("\"}");
  }

  // Writes a plain value, or opens a container; whether it did that.
  [[gnu::always_inline]] bool begin(const Value& value) {
    switch (value.kind()) {
      case Value::Kind::kArray:
        if (value.empty()) {
          put("[]");
          break;
        }
        put('[');
        open_.push_back({value.begin(), nullptr, nullptr, value.size(), 0});
        return true;
      case Value::Kind::kObject:
        if (value.empty()) {
          put("{}");
          break;
        }
        open_object(value.members_in_place());
        return true;
      case Value::Kind::kText:
        put_quoted(value.as_text());
        break;
      case Value::Kind::kInt:
        put_integer(value.as_int());
        break;
      case Value::Kind::kBool:
        put(value.as_bool() ? "true" : "false");
        break;
      case Value::Kind::kReal:
        is_persistent_ = false;
        // A text can hold a number that is too large for any real; this reads as one again.
        put(std::isinf(value.as_real()) ? value.as_real() < 0 ? "-1e999" : "1e999"
                                        : value.to_text());
        break;
      case Value::Kind::kNull:
        put("null");
        break;
    }
    return false;
  }

  void open_object(std::span<const Member> members) {
    const Look* look = nullptr;
    if (style_ == Style::kCanonical || style_ == Style::kSorted) {
      look = looks_.find(members);
      if (!look) look = own_looks_.emplace_back(new Look(members)).get();
      is_persistent_ = is_persistent_ && !look->has_tag;
    } else {
      put('{');
    }
    open_.push_back({nullptr, members.data(), look, members.size(), 0});
  }

  // Writes the innermost container up to its next inner one, or closes it.
  void go_on() {
    Container& container = open_.back();
    while (container.next < container.size) {
      const size_t index = container.next++;
      const Value& value =
          container.look ? go_to_sorted(container, index) : go_to_stored(container, index);
      if (begin(value)) return;
    }
    const bool is_array = container.elements;
    open_.pop_back();
    if (style_ == Style::kIndented) new_line();
    put(is_array ? ']' : '}');
  }

  // Writes what stands before a value, and answers the value.
  const Value& go_to_sorted(const Container& container, size_t index) {
    const std::vector<Look::Field>& fields = container.look->fields;
    const size_t start = index == 0 ? 0 : fields[index - 1].end;
    if (index == gap_index_ && open_.size() == 1) {
      gap_ = std::max<size_t>(1, static_cast<size_t>(at_ - room_.data()));
    }
    put(std::string_view(container.look->text).substr(start, fields[index].end - start));
    return container.members[fields[index].place].value();
  }
  const Value& go_to_stored(const Container& container, size_t index) {
    if (index > 0) put(',');
    if (style_ == Style::kIndented) new_line();
    if (container.elements) return container.elements[index];
    const Member& member = container.members[index];
    put_quoted(member.name());
    put(style_ == Style::kIndented ? ": " : ":");
    return member.value();
  }

  void new_line() {
    put('\n');
    for (size_t i = 0; i < open_.size(); ++i) put("  ");
  }

  Style style_;
  KnownLooks& looks_;
  std::string& room_;
  char* at_ = nullptr;  // where the next character goes
  char* end_ = nullptr;
  bool is_persistent_ = true;
  size_t gap_index_ = SIZE_MAX;  // of the first member of the whole that stands behind the gap
  size_t gap_ = 0;
  std::vector<Container> open_;
  std::vector<std::unique_ptr<Look>> own_looks_;  // of objects unlike any other
};

}  // namespace

std::string write(const Value& value) {
  return std::string(Writer(Style::kStored).run(value));
}
std::string write_canonical(const Value& value) {
  return std::string(Writer(Style::kCanonical).run(value));
}
std::optional<std::string_view> write_persistent(const Value& value) {
  Writer writer(Style::kCanonical);
  const std::string_view text = writer.run(value);
  if (!writer.is_persistent()) return std::nullopt;
  return text;
}
std::optional<Gapped> write_with_gap(const Value& object, std::string_view missing_member) {
  Writer writer(Style::kCanonical);
  const Gapped text = writer.run(object, missing_member);
  if (!writer.is_persistent()) return std::nullopt;
  return text;
}
std::string write_sorted(const Value& value) {
  return std::string(Writer(Style::kSorted).run(value));
}
std::string write_indented(const Value& value) {
  return std::string(Writer(Style::kIndented).run(value));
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
