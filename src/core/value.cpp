#include "core/value.h"

#include <algorithm>
#include <array>
#include <bit>

#include "core/text_format.h"

static_assert(sizeof(Member) == 24 || sizeof(void*) < 8);  // documents consist of them

namespace {

constexpr uint64_t kOnes = 0x0101010101010101u;
constexpr uint64_t kHighs = 0x8080808080808080u;

// The byte that stands for a hash; never 0, as where there is no member.
uint64_t tag_of(uint32_t hash) {
  return (hash >> 25) | 0x80;
}

constexpr uint32_t kFree = 0xffffffff;
// The room of a container that begins to grow.
constexpr size_t kFirstRoom = 4;
// Far beyond any document; a damaged index never asks for the machine's whole memory.
constexpr size_t kLargestIndex = 1 << 24;

const Value kNothing = nullptr;

// Names repeat endlessly in documents, so the latest ones are shared instead of made anew. Those
// whose hashes meet stand together, the latest in front.
const Value& shared_text(std::string_view text, uint32_t hash) {
  using Meeting = std::array<Value, 4>;
  static auto& recent = *new std::array<Meeting, 2048>;
  Meeting& known = recent[hash % recent.size()];
  for (const Value& one : known) {
    if (one.is_text() && one.as_text() == text) return one;
  }
  std::rotate(known.begin(), known.end() - 1, known.end());
  return known.front() = Value(text);
}

}  // namespace

size_t Value::ObjectNode::find(std::string_view name, uint32_t hash) const {
  const auto is_it = [&](size_t position) {
    return members[position].hash_ == hash && members[position].name() == name;
  };
  if (!index) {
    for (size_t first = 0; first < members.size(); first += 8) {
      // A byte without a difference borrows into its highest bit. It may do so for its neighbour
      // too, which does no harm.
      const uint64_t difference = tags[first / 8] ^ (kOnes * tag_of(hash));
      uint64_t alike = (difference - kOnes) & ~difference & kHighs;
      for (; alike != 0; alike &= alike - 1) {
        const size_t position = first + static_cast<size_t>(std::countr_zero(alike)) / 8;
        if (is_it(position)) return position;
      }
    }
    return members.size();
  }
  const std::vector<uint32_t>& slots = *index;
  size_t slot = hash & (slots.size() - 1);
  while (slots[slot] != kFree && !is_it(slots[slot])) slot = (slot + 1) & (slots.size() - 1);
  return slots[slot] == kFree ? members.size() : slots[slot];
}

void Value::ObjectNode::note_tag(size_t position) {
  tags[position / 8] |= tag_of(members[position].hash_) << (position % 8 * 8);
}

void Value::ObjectNode::append(Member member) {
  const uint32_t hash = member.hash_;
  members.push_back(std::move(member));
  if (members.size() <= kTagged) return note_tag(members.size() - 1);
  if (!index || members.size() * 2 > index->size()) return rebuild_index();
  std::vector<uint32_t>& slots = *index;
  size_t slot = hash & (slots.size() - 1);
  while (slots[slot] != kFree) slot = (slot + 1) & (slots.size() - 1);
  slots[slot] = static_cast<uint32_t>(members.size() - 1);
}

void Value::ObjectNode::rebuild_index() {
  index.reset();
  tags = {};
  for (size_t i = 0; i < std::min(members.size(), kTagged); ++i) note_tag(i);
  if (members.size() <= kTagged) return;
  size_t size = 64;
  while (size < members.size() * 3) size *= 2;
  index = std::make_unique<std::vector<uint32_t>>(size, kFree);
  for (size_t i = 0; i < members.size(); ++i) {
    size_t slot = members[i].hash_ & (size - 1);
    while ((*index)[slot] != kFree) slot = (slot + 1) & (size - 1);
    (*index)[slot] = static_cast<uint32_t>(i);
  }
}

uint32_t Value::hash_at_run_time(std::string_view text) {
  return mix(text.data(), text.size());
}

Value Value::common(std::string_view text) {
  return shared_text(text, hash_of(text));
}

Value::Value(std::string text) : kind_(Kind::kText) {
  payload_.text = new TextNode{1, std::move(text)};
}

// An empty container for whoever fills it, in one piece with so much room.
Value Value::with_room(Kind kind, size_t room) {
  Value made;
  if (kind == Kind::kArray)
    made.payload_.array = ArrayNode::make(room);
  else
    made.payload_.object = ObjectNode::make(room);
  made.kind_ = kind;
  return made;
}

// A fifth of all containers are empty. They share one of their kind.
const Value& Value::nothing_in(Kind kind) {
  static const Value& array = *new Value(with_room(Kind::kArray, 0));
  static const Value& object = *new Value(with_room(Kind::kObject, 0));
  return kind == Kind::kArray ? array : object;
}

Value Value::array(const Value* elements, size_t count) {
  if (count == 0) return nothing_in(Kind::kArray);
  Value made = with_room(Kind::kArray, count);
  for (size_t i = 0; i < count; ++i) made.payload_.array->elements.push_back(elements[i]);
  return made;
}

// Frees the content that nobody shares any more. Containers inside containers wait in a list, so
// that no depth of nesting can exhaust the stack.
void Value::destroy() {
  if (kind_ == Kind::kText) {
    delete payload_.text;
    return;
  }
  static std::vector<Value>& waiting = *new std::vector<Value>;  // outlives every static value
  static bool emptying = false;
  Value container;
  std::swap(container.payload_, payload_);
  std::swap(container.kind_, kind_);
  if (emptying) {
    *container.payload_.references = 1;
    waiting.push_back(std::move(container));
    return;
  }
  const auto free_node = [](Value& dying) {
    if (dying.kind_ == Kind::kArray)
      delete_with_room(dying.payload_.array);
    else
      delete_with_room(dying.payload_.object);
    dying.kind_ = Kind::kNull;
  };
  emptying = true;
  free_node(container);
  while (!waiting.empty()) {
    Value next = std::move(waiting.back());
    waiting.pop_back();
    free_node(next);
  }
  emptying = false;
}

double Value::as_real(double otherwise) const {
  if (is_real()) return payload_.real;
  return is_int() ? static_cast<double>(payload_.integer) : otherwise;
}

const std::string& Value::text(std::string_view name) const& {
  const Value* found = find(name);
  return (found ? *found : kNothing).as_text();
}

Value Value::as_object() const {
  return is_object() ? *this : Object{};
}

Value Value::as_array() const {
  return is_array() ? *this : array();
}

std::string Value::to_text() const {
  switch (kind_) {
    case Kind::kBool:
      return payload_.integer ? "true" : "false";
    case Kind::kInt:
      return std::to_string(payload_.integer);
    case Kind::kReal:
      return TextFormat::shortest(payload_.real);
    default:
      return as_text();
  }
}

std::vector<std::string> Value::names() const {
  std::vector<std::string> names;
  names.reserve(size());
  for (const auto& [name, value] : members()) names.push_back(name);
  return names;
}

int64_t Value::index_of(const Value& element) const {
  const Value* found = std::find(begin(), end(), element);
  return found == end() ? -1 : found - begin();
}

bool Value::contains(const Value& element) const {
  return index_of(element) >= 0;
}

const Value* Value::find_hashed(std::string_view name, uint32_t hash) const {
  const ObjectNode& node = *payload_.object;
  const size_t position = node.find(name, hash);
  return position < node.members.size() ? &node.members[position].value_ : nullptr;
}

const Value* Value::find_at(size_t index) const {
  return is_array() && index < size() ? begin() + index : nullptr;
}

// The array behind this value, for this value alone; anything else becomes an empty array.
Value::ArrayNode& Value::own_array() {
  if (!is_array()) *this = array();
  if (payload_.array->references > 1) {
    Value copy = with_room(Kind::kArray, std::max(kFirstRoom, size() + 1));
    for (const Value& element : *this) copy.payload_.array->elements.push_back(element);
    *this = std::move(copy);
  }
  return *payload_.array;
}

// The object behind this value, for this value alone; anything else becomes an empty object.
Value::ObjectNode& Value::own_object() {
  if (!is_object()) *this = Object();
  if (payload_.object->references > 1) {
    const ObjectNode& shared = *payload_.object;
    Value copy = with_room(Kind::kObject, std::max(kFirstRoom, size() + 1));
    for (const Member& member : shared.members) copy.payload_.object->members.push_back(member);
    copy.payload_.object->tags = shared.tags;
    if (shared.index) {
      copy.payload_.object->index = std::make_unique<std::vector<uint32_t>>(*shared.index);
    }
    *this = std::move(copy);
  }
  return *payload_.object;
}

// The member of that name to be changed, made when there is none.
Value& Value::step_hashed(std::string_view name, uint32_t hash) {
  ObjectNode& node = own_object();
  const size_t position = node.find(name, hash);
  if (position == node.members.size()) node.append(Member(name, hash, Value()));
  return node.members[position].value_;
}

void Value::set_all(const Member* members, size_t count) {
  ObjectNode& node = own_object();
  node.members.reserve(node.members.size() + count);
  // Most names are new. One bit for each tells which of them need a closer look.
  uint64_t seen = 0;
  for (const Member& known : node.members) seen |= uint64_t{1} << (known.hash_ % 64);
  const bool stays_small = node.members.size() + count <= ObjectNode::kTagged;
  for (const Member* at = members; at != members + count; ++at) {
    const uint64_t bit = uint64_t{1} << (at->hash_ % 64);
    const size_t position = seen & bit ? node.find(at->name(), at->hash_) : node.members.size();
    seen |= bit;
    if (position < node.members.size()) {
      node.members[position].value_ = at->value_;
    } else if (stays_small) {
      node.members.push_back(*at);
      node.note_tag(position);
    } else {
      node.append(*at);
    }
  }
}

// The element at that index to be changed, made when there is none.
Value& Value::step_at(size_t index) {
  TrailingItems<Value>& elements = own_array().elements;
  index = std::min(index, kLargestIndex);
  while (elements.size() <= index) elements.push_back(Value());
  return elements[index];
}

void Value::push_here(Value element) {
  own_array().elements.push_back(std::move(element));
}

bool Value::erase_member(std::string_view name) {
  if (!has(name)) return false;
  ObjectNode& node = own_object();
  node.members.erase(node.find(name, hash_of(name)));
  node.rebuild_index();
  return true;
}

bool Value::erase_element(size_t index) {
  if (!find_at(index)) return false;
  own_array().elements.erase(index);
  return true;
}

void Value::insert(size_t index, Value element) {
  TrailingItems<Value>& elements = own_array().elements;
  elements.insert(std::min(index, elements.size()), std::move(element));
}

void Value::reserve(size_t count) {
  if (empty())
    *this = with_room(is_object() ? Kind::kObject : Kind::kArray, count);
  else if (is_object())
    own_object().members.reserve(count);
  else
    own_array().elements.reserve(count);
}

void Value::clear() {
  if (is_object())
    *this = Object();
  else
    *this = array();
}

void Value::sort(const std::function<bool(const Value&, const Value&)>& before) {
  TrailingItems<Value>& elements = own_array().elements;
  std::stable_sort(elements.begin(), elements.end(), before);
}

bool Value::equal(const Value& left, const Value& right) {
  // Containers still to be compared stand in a list, so that no nesting exhausts the stack.
  std::vector<std::pair<const Value*, const Value*>> open;
  const auto differ_or_wait = [&open](const Value& a, const Value& b) {
    if (a.same(b)) return false;
    if (a.kind_ != b.kind_ || a.size() != b.size()) return true;
    if (a.is_text()) return a.payload_.text->text != b.payload_.text->text;
    if (a.is_real()) return a.payload_.real != b.payload_.real;
    if (a.is_bool() || a.is_int()) return true;
    open.emplace_back(&a, &b);
    return false;
  };
  if (differ_or_wait(left, right)) return false;
  while (!open.empty()) {
    const auto [a, b] = open.back();
    open.pop_back();
    if (a->is_array()) {
      for (size_t i = 0; i < a->size(); ++i) {
        if (differ_or_wait(a->begin()[i], b->begin()[i])) return false;
      }
      continue;
    }
    const auto& others = *b->payload_.object;
    for (const Member& member : a->payload_.object->members) {
      const size_t position = others.find(member.name_->text, member.hash_);
      if (position == others.members.size()) return false;
      if (differ_or_wait(member.value_, others.members[position].value_)) return false;
    }
  }
  return true;
}

Member::Member(std::string_view name, uint32_t hash, Value value)
    : name_(shared_text(name, hash).payload_.text), value_(std::move(value)), hash_(hash) {
  ++name_->references;
}

Member::~Member() {
  if (name_ && --name_->references == 0) delete name_;
}

Object::Object(const Member* members, size_t count)
    : Value(count == 0 ? nothing_in(Kind::kObject) : with_room(Kind::kObject, count)) {
  if (count > 0) set_all(members, count);
}
