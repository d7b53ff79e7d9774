#include "core/canonical_json.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <vector>

#include "core/json_gap.h"
#include "core/sha256.h"
#include "core/text_format.h"

namespace {

Value fault_at(std::string path, std::string error) {
  return Object{{"ok", false}, {"path", std::move(path)}, {"error", std::move(error)}};
}

bool is_safe(int64_t integer) {
  return integer >= Json::kSafeIntegerMin && integer <= Json::kSafeIntegerMax;
}

// Walks a value in its stored order and stops at the first thing that cannot be persisted. The open
// containers stand in a list: it bounds the stack, and it is the path of a fault. What the value
// shares with one that needs no second look is passed over.
class Check {
 public:
  explicit Check(const Value& root, const Value& plain = {}) {
    accept(root, &plain);
    while (error_.empty() && !open_.empty()) step();
  }

  bool requires_rewrite() const { return requires_rewrite_; }

  std::optional<Value> fault() const {
    if (error_.empty()) return std::nullopt;
    std::string path = "$";
    for (const Container& container : open_) {
      if (container.next == 0) break;  // the fault lies in this object itself
      const size_t index = container.next - 1;
      if (container.members) {
        path += "." + container.members[index].name();
      } else {
        path += "[" + std::to_string(index) + "]";
      }
    }
    return fault_at(path, error_);
  }

 private:
  struct Container {
    const Value* elements;
    const Member* members;
    size_t next;
    size_t size;
    const Value* plain;     // its counterpart; null when there is none
    size_t next_plain = 0;  // element
  };

  void accept(const Value& value, const Value* plain) {
    if (plain && value.same(*plain)) return;
    if (value.is_int()) {
      requires_rewrite_ = requires_rewrite_ || !is_safe(value.as_int());
    } else if (value.is_real()) {
      error_ = "floating-point values are forbidden in persistent state";
    } else if (value.is_array()) {
      open_.push_back({value.begin(), nullptr, 0, value.size(), plain});
    } else if (value.is_object()) {
      open_.push_back({nullptr, value.members().begin(), 0, value.size(), plain});
      if (value.has(Json::kInt64Tag)) error_ = "reserved int64 tag cannot be used as an object key";
    }
  }

  void step() {
    Container& container = open_.back();
    if (container.next == container.size) {
      open_.pop_back();
      return;
    }
    const size_t index = container.next++;
    const Value& value =
        container.members ? container.members[index].value() : container.elements[index];
    const Value* plain = nullptr;
    if (container.plain && !value.empty()) {
      plain = container.members ? container.plain->find(container.members[index].name())
                                : counterpart(container, value);
    }
    accept(value, plain);
  }

  // Elements come and go, so the same one may stand a little further on.
  static const Value* counterpart(Container& container, const Value& element) {
    constexpr size_t kReach = 8;
    const size_t first = container.next_plain;
    for (size_t i = first; i < first + kReach; ++i) {
      const Value* const plain = container.plain->find_at(i);
      if (!plain) break;
      if (!element.same(*plain)) continue;
      container.next_plain = i + 1;
      return plain;
    }
    return container.plain->find_at(first);
  }

  std::vector<Container> open_;
  bool requires_rewrite_ = false;
  std::string error_;
};

Value without_checksum(const Value& document) {
  Value content = document;
  content.erase("checksum");
  return content;
}

// The canonical text of a document that can be persisted. Documents are large and each of them is
// hashed, so it is written only once: without the checksum, which is then put into its place. It is
// lost as soon as anything else is written.
class DocumentText {
 public:
  explicit DocumentText(const Value& document) {
    const auto written = Json::write_with_gap(without_checksum(document).as_object(), kName);
    is_whole_ = written.has_value();
    if (written) text_ = *written;
  }
  // Whether all of the document can be persisted.
  bool is_whole() const { return is_whole_; }

  std::string hash() const { return Sha256::hex(text_.text); }
  std::string with_checksum(const std::string& checksum) const {
    const std::string_view before = text_.text.substr(0, text_.gap);
    const std::string_view after = text_.text.substr(text_.gap);
    std::string whole;
    whole.reserve(text_.text.size() + checksum.size() + 32);
    whole += before;
    if (before.size() > 1) whole += ',';
    Json::append_quoted(whole, kName);
    whole += ':';
    Json::append_quoted(whole, checksum);
    if (after[0] != ',' && after[0] != '}') whole += ',';
    whole += after;
    return whole;
  }

 private:
  static constexpr char kName[] = "checksum";

  Json::Gapped text_ = {"{}", 1};
  bool is_whole_ = false;
};

// Compares a document with its own checksum, and writes its canonical text on the way.
Value verify(const Value& document, std::string& canonical_text) {
  const Value* stored = document.find("checksum");
  if (!stored || (stored->is_text() && stored->as_text().empty())) {
    return fault_at("$.checksum", "missing checksum");
  }
  const Value content = without_checksum(document);
  const Check check(content);
  if (const auto fault = check.fault()) return *fault;
  const DocumentText text(document);
  const std::string checksum = TextFormat::lowercase(stored->as_text());
  if (checksum != text.hash()) return fault_at("$.checksum", "checksum mismatch");
  canonical_text = text.with_checksum(stored->as_text());
  return Object{
      {"ok", true}, {"checksum", checksum}, {"requires_rewrite", check.requires_rewrite()}};
}

// The integer of a tag object's text, when it is the one way to write an integer that needs a tag.
std::optional<int64_t> decode_tag(const Value& value) {
  if (!value.is_object() || value.size() != 1) return std::nullopt;
  const Value tag = value[Json::kInt64Tag];
  const std::string& digits = tag.as_text();
  int64_t integer = 0;
  const char* end = digits.data() + digits.size();
  const auto read = std::from_chars(digits.data(), end, integer);
  if (read.ec != std::errc() || read.ptr != end) return std::nullopt;
  if (std::to_string(integer) != digits || is_safe(integer)) return std::nullopt;
  return integer;
}

}  // namespace

Value CanonicalJson::encode(const Value& value) {
  const std::optional<std::string_view> text = Json::write_persistent(value);
  if (!text) return *Check(value).fault();
  return Object{{"ok", true}, {"text", *text}};
}

Value CanonicalJson::validate_value(const Value& value, const Value& accepted) {
  const Check check(value, accepted);
  if (const auto fault = check.fault()) return *fault;
  return Object{{"ok", true}, {"requires_rewrite", check.requires_rewrite()}};
}

Value CanonicalJson::sha256(const Value& value) {
  Value encoded = encode(value);
  if (encoded.flag("ok")) encoded.set("hash", Sha256::hex(encoded.text("text")));
  return encoded;
}

std::string CanonicalJson::hash(const Value& value) {
  const std::optional<std::string_view> text = Json::write_persistent(value);
  return text ? Sha256::hex(*text) : "";
}

Value CanonicalJson::checksum_document(const Value& document) {
  return sha256(without_checksum(document));
}

Value CanonicalJson::with_checksum(const Value& document, bool skip_revalidation) {
  if (!skip_revalidation) {
    if (const auto fault = Check(without_checksum(document)).fault()) return *fault;
  }
  const DocumentText text(document);
  if (!text.is_whole()) return fault_at("$", "the document cannot be persisted");
  const std::string checksum = text.hash();
  Value signed_document = document;
  signed_document.set("checksum", checksum);
  return Object{{"ok", true},
                {"document", signed_document},
                {"text", text.with_checksum(checksum)},
                {"checksum", checksum}};
}

Value CanonicalJson::verify_document(const Value& document) {
  std::string canonical_text;
  return verify(document, canonical_text);
}

Value CanonicalJson::parse_document(std::string_view text) {
  Json::Parsed parsed = Json::parse(text);
  if (!parsed.ok) {
    return fault_at(
        "$", "JSON parse error at line " + std::to_string(parsed.line) + ": " + parsed.error);
  }
  if (!parsed.value.is_object()) return fault_at("$", "save root must be an object");
  // The parser has judged the numbers already; what is left are the tags, which hardly occur.
  if (text.find("varen_int64") != text.npos || text.find("\\u") != text.npos) {
    _normalize_owned_parsed_numbers(parsed.value);
  }
  std::string canonical;
  const Value verified = verify(parsed.value, canonical);
  if (!verified.flag("ok")) return verified;
  return Object{{"ok", true},
                {"document", std::move(parsed.value)},
                {"canonical_text", std::move(canonical)}};
}

Value CanonicalJson::_normalize_parsed_numbers(const Value& value) {
  Value copy = value;
  _normalize_owned_parsed_numbers(copy);
  return copy;
}

void CanonicalJson::_normalize_owned_parsed_numbers(Value& value) {
  if (value.is_real()) {
    value = Json::whole_number(value.as_real());
  } else if (const auto integer = decode_tag(value)) {
    value = *integer;
  } else if (value.is_array()) {
    for (size_t i = 0; i < value.size(); ++i) {
      Value element = value.take(i);
      _normalize_owned_parsed_numbers(element);
      value.set(i, std::move(element));
    }
  } else if (value.is_object()) {
    for (const std::string& name : value.names()) {
      Value member = value.take(name);
      _normalize_owned_parsed_numbers(member);
      value.set(name, std::move(member));
    }
  }
}
