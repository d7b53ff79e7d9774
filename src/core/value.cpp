#include "core/value.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "core/text_format.h"

namespace {

// Objects up to this size are searched from the front; larger ones keep an index.
constexpr size_t kIndexedFrom = 12;
constexpr uint32_t kFree = 0xffffffff;
// Far beyond any document; a damaged index never asks for the machine's whole memory.
constexpr size_t kLargestIndex = 1 << 24;

const Value kNothing = nullptr;

// Mixes eight bytes at a time; only speed depends on its quality.
uint32_t hash_of(std::string_view text) {
  uint64_t hash = text.size() * 0x9e3779b97f4a7c15u;
  const char* at = text.data();
  size_t left = text.size();
  for (; left >= 8; at += 8, left -= 8) {
    uint64_t chunk;
    std::memcpy(&chunk, at, 8);
    hash = (hash ^ chunk) * 0xff51afd7ed558ccdu;
    hash ^= hash >> 32;
  }
  uint64_t tail = 0;
  for (size_t i = 0; i < left; ++i) tail |= uint64_t{static_cast<uint8_t>(at[i])} << (8 * i);
  hash = (hash ^ tail) * 0xff51afd7ed558ccdu;
  return static_cast<uint32_t>(hash ^ (hash >> 32));
}

}  // namespace

size_t Value::ObjectNode::find(std::string_view name, uint32_t hash) const {
  const auto is_it = [&](const Member& member) {
    return member.hash_ == hash && member.name_->text == name;
  };
  if (index.empty()) {
    return static_cast<size_t>(std::find_if(members.begin(), members.end(), is_it) -
                               members.begin());
  }
  size_t slot = hash & (index.size() - 1);
  while (index[slot] != kFree && !is_it(members[index[slot]]))
    slot = (slot + 1) & (index.size() - 1);
  return index[slot] == kFree ? members.size() : index[slot];
}

void Value::ObjectNode::append(Member member) {
  members.push_back(std::move(member));
  if (members.size() < kIndexedFrom) return;
  if (members.size() * 2 > index.size()) return rebuild_index();
  size_t slot = members.back().hash_ & (index.size() - 1);
  while (index[slot] != kFree) slot = (slot + 1) & (index.size() - 1);
  index[slot] = static_cast<uint32_t>(members.size() - 1);
}

void Value::ObjectNode::rebuild_index() {
  index.clear();
  if (members.size() < kIndexedFrom) return;
  size_t size = 32;
  while (size < members.size() * 3) size *= 2;
  index.assign(size, kFree);
  for (size_t i = 0; i < members.size(); ++i) {
    size_t slot = members[i].hash_ & (size - 1);
    while (index[slot] != kFree) slot = (slot + 1) & (size - 1);
    index[slot] = static_cast<uint32_t>(i);
  }
}

Value::Value(std::string text) : kind_(Kind::kText) {
  payload_.text = new TextNode{1, std::move(text)};
}

Value Value::array(std::initializer_list<Value> elements) {
  return array(std::vector<Value>(elements));
}

Value Value::array(std::vector<Value> elements) {
  Value made;
  made.kind_ = Kind::kArray;
  made.payload_.array = new ArrayNode{1, std::move(elements)};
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
      delete dying.payload_.array;
    else
      delete dying.payload_.object;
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

const Value* Value::find(std::string_view name) const {
  if (!is_object()) return nullptr;
  const ObjectNode& node = *payload_.object;
  const size_t position = node.find(name, hash_of(name));
  return position < node.members.size() ? &node.members[position].value_ : nullptr;
}

const Value* Value::find_at(size_t index) const {
  return is_array() && index < size() ? begin() + index : nullptr;
}

// The array behind this value, for this value alone; anything else becomes an empty array.
Value::ArrayNode& Value::own_array() {
  if (!is_array()) *this = array();
  if (payload_.array->references > 1) *this = array(payload_.array->elements);
  return *payload_.array;
}

// The object behind this value, for this value alone; anything else becomes an empty object.
Value::ObjectNode& Value::own_object() {
  if (!is_object()) *this = Object();
  if (payload_.object->references > 1) {
    Value copy;
    copy.payload_.object = new ObjectNode{1, payload_.object->members, payload_.object->index};
    copy.kind_ = Kind::kObject;
    *this = std::move(copy);
  }
  return *payload_.object;
}

// The member of that name to be changed, made when there is none.
Value& Value::step(std::string_view name) {
  ObjectNode& node = own_object();
  const size_t position = node.find(name, hash_of(name));
  if (position == node.members.size()) node.append(Member(name, Value()));
  return node.members[position].value_;
}

// The element at that index to be changed, made when there is none.
Value& Value::step_at(size_t index) {
  std::vector<Value>& elements = own_array().elements;
  if (index >= elements.size()) elements.resize(std::min(index, kLargestIndex) + 1);
  return elements[std::min(index, kLargestIndex)];
}

void Value::push_here(Value element) {
  own_array().elements.push_back(std::move(element));
}

bool Value::erase_member(std::string_view name) {
  if (!has(name)) return false;
  ObjectNode& node = own_object();
  node.members.erase(node.members.begin() +
                     static_cast<std::ptrdiff_t>(node.find(name, hash_of(name))));
  node.rebuild_index();
  return true;
}

bool Value::erase_element(size_t index) {
  if (!find_at(index)) return false;
  std::vector<Value>& elements = own_array().elements;
  elements.erase(elements.begin() + static_cast<std::ptrdiff_t>(index));
  return true;
}

void Value::insert(size_t index, Value element) {
  std::vector<Value>& elements = own_array().elements;
  elements.insert(elements.begin() + static_cast<std::ptrdiff_t>(std::min(index, elements.size())),
                  std::move(element));
}

void Value::reserve(size_t count) {
  if (is_object())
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
  std::vector<Value>& elements = own_array().elements;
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

// Names repeat endlessly in documents, so the latest ones are shared instead of made anew.
Member::Member(std::string_view name, Value value)
    : hash_(hash_of(name)), value_(std::move(value)) {
  static auto& recent = *new std::array<Value, 2048>;
  Value& known = recent[hash_ % recent.size()];
  if (!known.is_text() || known.as_text() != name) known = Value(name);
  name_ = known.payload_.text;
  ++name_->references;
}

Member::~Member() {
  if (name_ && --name_->references == 0) delete name_;
}

Object::Object() {
  payload_.object = new ObjectNode;
  kind_ = Kind::kObject;
}

Object::Object(std::initializer_list<Member> members) : Object() {
  payload_.object->members.reserve(members.size());
  for (const Member& member : members) set(member.name(), member.value());
}
