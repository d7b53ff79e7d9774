#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <functional>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/node_memory.h"
#include "core/trailing_items.h"

class Member;
class Members;

// One type for every document of the game: a run, a definition, a battle, an answer.
//
// Copying is free: copies share their content until one of them changes, so a rule works on
// `Value next = chapter;` and nobody else sees it. A copy is also the way to keep a part while the
// document around it changes.
//
// Reading never fails: what is missing or of another kind reads as nothing, or as the default that
// the caller names.
//   for (const Value& unit : battle["units"])
//     if (unit.integer("hp") > 0 && unit["position"].text("row") == "front") ...
//
// Changes name the way to their place, and the last argument is what goes there:
//   next.set("prince", "hp", 12);      next.set("units", 3, "alive", false);
//   next.push("flags", "met_hearn");   next.erase("exploration", "blocking_choice");
// No reference into a document can be had for changing, so that no copy ever changes by accident.
class [[nodiscard]] Value {
 public:
  enum class Kind : uint8_t { kNull, kBool, kInt, kReal, kText, kArray, kObject };

  Value() = default;
  Value(std::nullptr_t) {}
  Value(std::same_as<bool> auto truth) : kind_(Kind::kBool) { payload_.integer = truth; }
  template <std::integral T>
  requires(!std::same_as<T, bool>) Value(T integer) : kind_(Kind::kInt) {
    payload_.integer = static_cast<int64_t>(integer);
  }
  Value(double real) : kind_(Kind::kReal) { payload_.real = real; }
  Value(const char* text) : Value(std::string(text)) {}
  Value(std::string_view text) : Value(std::string(text)) {}
  Value(std::string text);
  Value(const Value& other) : payload_(other.payload_), kind_(other.kind_) { retain(); }
  Value(Value&& other) noexcept : payload_(other.payload_), kind_(other.kind_) {
    other.kind_ = Kind::kNull;
  }
  Value& operator=(const Value& other) { return *this = Value(other); }
  Value& operator=(Value&& other) noexcept {
    std::swap(kind_, other.kind_);
    std::swap(payload_, other.payload_);
    return *this;
  }
  ~Value() { release(); }

  // A text that occurs again and again, such as the type of an event: equal ones share one copy.
  static Value common(std::string_view text);
  // An array of the given elements. Objects are written as `Object{{"ok", true}, {"value", 3}}`.
  static Value array(std::initializer_list<Value> elements = {}) {
    return array(elements.begin(), elements.size());
  }
  static Value array(const std::vector<Value>& elements) {
    return array(elements.data(), elements.size());
  }
  static Value array(const Value* elements, size_t count);

  Kind kind() const { return kind_; }
  bool is_null() const { return kind_ == Kind::kNull; }
  bool is_bool() const { return kind_ == Kind::kBool; }
  bool is_int() const { return kind_ == Kind::kInt; }
  bool is_real() const { return kind_ == Kind::kReal; }
  bool is_text() const { return kind_ == Kind::kText; }
  bool is_array() const { return kind_ == Kind::kArray; }
  bool is_object() const { return kind_ == Kind::kObject; }

  // The value itself, or the default when it is of another kind.
  int64_t as_int(int64_t otherwise = 0) const { return is_int() ? payload_.integer : otherwise; }
  bool as_bool(bool otherwise = false) const {
    return is_bool() ? payload_.integer != 0 : otherwise;
  }
  double as_real(double otherwise = 0) const;
  // The text itself where the document cannot change, and a copy where it can: what is read stays
  // valid either way.
  inline const std::string& as_text() const&;
  std::string as_text() & { return std::as_const(*this).as_text(); }
  std::string as_text() && { return std::as_const(*this).as_text(); }
  // The value itself, or an empty object or array when it is of another kind.
  Value as_object() const;
  Value as_array() const;
  // Any plain value written out, as messages show it: 5 as "5", a text as itself, null as "".
  std::string to_text() const;

  // Members and elements; nothing when there is none.
  Value operator[](std::string_view name) const {
    const Value* found = find(name);
    return found ? *found : Value();
  }
  template <std::integral T>
  Value operator[](T index) const {
    const Value* found = find_at(static_cast<size_t>(index));
    return found ? *found : Value();
  }
  bool has(std::string_view name) const { return find(name) != nullptr; }
  int64_t integer(std::string_view name, int64_t otherwise = 0) const {
    const Value* found = find(name);
    return found ? found->as_int(otherwise) : otherwise;
  }
  bool flag(std::string_view name, bool otherwise = false) const {
    const Value* found = find(name);
    return found ? found->as_bool(otherwise) : otherwise;
  }
  const std::string& text(std::string_view name) const&;
  std::string text(std::string_view name) & { return std::as_const(*this).text(name); }
  std::string text(std::string_view name) && { return std::as_const(*this).text(name); }
  std::string text_or(std::string_view name, std::string otherwise) const {
    const Value* found = find(name);
    return found && found->is_text() ? found->as_text() : std::move(otherwise);
  }

  // The number of elements or members; 0 for everything else.
  inline size_t size() const;
  bool empty() const { return size() == 0; }
  // The elements of an array, in order; none for everything else.
  inline const Value* begin() const;
  inline const Value* end() const;
  // The members of an object in the order in which they were added, as pairs of name and value.
  inline Members members() const;
  std::vector<std::string> names() const;
  bool contains(const Value& element) const;
  // The place of the first equal element, or -1.
  int64_t index_of(const Value& element) const;

  // Puts a value at a place: names and indices lead there, the value comes last. Objects are made
  // on the way where there is nothing; an index behind the end makes room filled with null.
  template <class... Args>
  requires(sizeof...(Args) >= 2) void set(Args&&... args) {
    with_last_as_value([](Value& place, Value value) { place = std::move(value); },
                       std::forward<Args>(args)...);
  }
  // Puts several members into this object.
  void set_all(std::initializer_list<Member> members) { set_all(members.begin(), members.size()); }
  void set_all(const Member* members, size_t count);
  // Appends to the array at a place, or to this one when only the value is given.
  template <class... Args>
  requires(sizeof...(Args) >= 1) void push(Args&&... args) {
    with_last_as_value([](Value& place, Value value) { place.push_here(std::move(value)); },
                       std::forward<Args>(args)...);
  }
  // Removes a member or an element; the last argument says which. Tells whether it was there.
  template <class... Steps>
  requires(sizeof...(Steps) >= 1) bool erase(const Steps&... steps) { return erase_step(steps...); }
  // Lets a function change the part at a place, and answers what the function does:
  //   run.change("chapter1", "prince", [&](Value& prince) { prince.set("xp", xp); });
  // Meanwhile the part is not in the document: what the function needs of the rest it reads before.
  template <class... Args>
  requires(sizeof...(Args) >= 2) auto change(Args&&... args) {
    return change_part(std::forward_as_tuple(std::forward<Args>(args)...),
                       std::make_index_sequence<sizeof...(Args) - 1>());
  }
  // Takes a part out to change it without copying; what is left there is null. Put it back by
  // `set`, or use `change`.
  template <class... Steps>
  requires(sizeof...(Steps) >= 1) Value take(const Steps&... steps) {
    return std::exchange(place(steps...), Value());
  }
  void insert(size_t index, Value element);
  void reserve(size_t count);
  void clear();
  // Sorts the elements; equal ones keep their order.
  void sort(const std::function<bool(const Value&, const Value&)>& before);

  // Whether both are one and the same content, not merely equal: caches ask this.
  bool same(const Value& other) const {
    return kind_ == other.kind_ && (is_null() || payload_.integer == other.payload_.integer);
  }
  // Equal content. Members may stand in another order; 3 and 3.0 and true are all different.
  friend bool operator==(const Value& left, const Value& right) { return equal(left, right); }

  // The members or elements themselves for readers that may not copy; valid until the document
  // changes.
  const Value* find(std::string_view name) const {
    return is_object() ? find_hashed(name, hash_of(name)) : nullptr;
  }
  const Value* find_at(size_t index) const;
  inline std::span<const Member> members_in_place() const;

 private:
  friend class Member;
  friend class Members;
  friend class Object;
  struct TextNode;
  struct ArrayNode;
  struct ObjectNode;
  union Payload {
    int64_t integer = 0;
    double real;
    uint32_t* references;  // every node begins with its count of references
    TextNode* text;
    ArrayNode* array;
    ObjectNode* object;
  };

  bool is_shared_kind() const { return kind_ >= Kind::kText; }
  void retain() const {
    if (is_shared_kind()) ++*payload_.references;
  }
  void release() {
    if (is_shared_kind() && --*payload_.references == 0) destroy();
  }
  void destroy();
  static bool equal(const Value& left, const Value& right);

  template <size_t size>
  static uint64_t load(const char* at) {
    uint64_t bytes = 0;
    std::memcpy(&bytes, at, size);
    return bytes;
  }
  // Mixes eight bytes at a time, the last ones together with some before them. Only speed depends
  // on its quality.
  static uint32_t mix(const char* at, size_t size) {
    const char* const end = at + size;
    uint64_t hash = size * 0x9e3779b97f4a7c15u;
    const auto add = [&hash](uint64_t bytes) {
      hash = (hash ^ bytes) * 0xff51afd7ed558ccdu;
      hash ^= hash >> 32;
    };
    if (size >= 8) {
      for (; end - at > 8; at += 8) add(load<8>(at));
      add(load<8>(end - 8));
    } else if (size >= 4) {
      add(load<4>(at) | load<4>(end - 4) << 32);
    } else if (size > 0) {
      add(load<1>(at) | load<1>(at + size / 2) << 8 | load<1>(end - 1) << 16);
    }
    return static_cast<uint32_t>(hash);
  }
  static uint32_t hash_at_run_time(std::string_view text);
  // The compiler works out the hash of a name that the code spells out.
  [[gnu::always_inline]] static uint32_t hash_of(std::string_view text) {
    const size_t size = text.size();
    if (__builtin_constant_p(size)) return mix(text.data(), size);
    return hash_at_run_time(text);
  }
  const Value* find_hashed(std::string_view name, uint32_t hash) const;

  static Value with_room(Kind kind, size_t room);
  static const Value& nothing_in(Kind kind);
  ArrayNode& own_array();
  ObjectNode& own_object();
  Value& step(std::string_view name) { return step_hashed(name, hash_of(name)); }
  Value& step_hashed(std::string_view name, uint32_t hash);
  Value& step_at(size_t index);
  bool erase_member(std::string_view name);
  bool erase_element(size_t index);
  void push_here(Value element);

  Value& place() { return *this; }
  template <class Step, class... Rest>
  Value& place(const Step& first, const Rest&... rest) {
    if constexpr (std::integral<Step>) {
      return step_at(static_cast<size_t>(first)).place(rest...);
    } else {
      return step(first).place(rest...);
    }
  }
  template <class Step, class... Rest>
  bool erase_step(const Step& first, const Rest&... rest) {
    constexpr bool kIndex = std::integral<Step>;
    if constexpr (sizeof...(Rest) == 0 && kIndex) {
      return erase_element(static_cast<size_t>(first));
    } else if constexpr (sizeof...(Rest) == 0) {
      return erase_member(first);
    } else {
      const Value* inner = nullptr;
      if constexpr (kIndex)
        inner = find_at(static_cast<size_t>(first));
      else
        inner = find(first);
      return inner && !inner->is_null() && place(first).erase_step(rest...);
    }
  }
  // The first arguments lead to the part, the last is the function.
  template <class Args, size_t... I>
  auto change_part(Args args, std::index_sequence<I...>) {
    auto& change = std::get<sizeof...(I)>(args);
    Value part = take(std::get<I>(args)...);
    if constexpr (std::is_void_v<decltype(change(part))>) {
      change(part);
      set(std::get<I>(args)..., std::move(part));
    } else {
      auto answer = change(part);
      set(std::get<I>(args)..., std::move(part));
      return answer;
    }
  }
  // Turns the last argument into a value before the first change, since it may be a part of this.
  template <class Action, class... Args>
  void with_last_as_value(Action action, Args&&... args) {
    auto all = std::forward_as_tuple(std::forward<Args>(args)...);
    constexpr size_t kSteps = sizeof...(Args) - 1;
    Value value(std::get<kSteps>(std::move(all)));
    [&]<size_t... I>(std::index_sequence<I...>) {
      action(place(std::get<I>(all)...), std::move(value));
    }
    (std::make_index_sequence<kSteps>());
  }

  Payload payload_;
  Kind kind_ = Kind::kNull;
};

// A named value inside an object: `for (const auto& [name, value] : document.members())`.
class Member {
 public:
  [[gnu::always_inline]] Member(std::string_view name, Value value)
      : Member(name, Value::hash_of(name), std::move(value)) {}
  Member(const Member& other) : Member(other.name_, other.hash_, other.value_) { ++*references(); }
  Member(Member&& other) noexcept
      : name_(std::exchange(other.name_, nullptr)),
        value_(std::move(other.value_)),
        hash_(other.hash_) {}
  Member& operator=(Member other) noexcept {
    std::swap(name_, other.name_);
    std::swap(hash_, other.hash_);
    std::swap(value_, other.value_);
    return *this;
  }
  ~Member();

  inline const std::string& name() const;
  const Value& value() const { return value_; }
  // Equal names have equal hashes.
  uint32_t hash() const { return hash_; }
  // The same name with another value.
  Member with(Value value) const {
    ++*references();
    return Member(name_, hash_, std::move(value));
  }
  template <size_t I>
  decltype(auto) get() const {
    if constexpr (I == 0)
      return name();
    else
      return value();
  }

 private:
  friend class Value;
  Member(std::string_view name, uint32_t hash, Value value);
  Member(Value::TextNode* name, uint32_t hash, Value value)
      : name_(name), value_(std::move(value)), hash_(hash) {}
  uint32_t* references() const { return reinterpret_cast<uint32_t*>(name_); }

  Value::TextNode* name_;
  // The hash fits into the room that a value leaves behind its kind.
  [[no_unique_address]] Value value_;
  uint32_t hash_;
};

template <>
struct std::tuple_size<Member> : std::integral_constant<size_t, 2> {};
template <>
struct std::tuple_element<0, Member> {
  using type = const std::string&;
};
template <>
struct std::tuple_element<1, Member> {
  using type = const Value&;
};

// The members of an object for a loop. It holds the object, so the document may change meanwhile.
class Members {
 public:
  explicit Members(Value holder) : holder_(std::move(holder)) {}
  inline const Member* begin() const;
  inline const Member* end() const;

 private:
  Value holder_;
};

// An object written out: `return Object{{"ok", false}, {"path", path}, {"error", "no such room"}};`
class [[nodiscard]] Object : public Value {
 public:
  Object() : Object(nullptr, 0) {}
  Object(std::initializer_list<Member> members) : Object(members.begin(), members.size()) {}
  Object(const Member* members, size_t count);
};

// What shared values point to.
struct Value::TextNode {
  static void* operator new(size_t bytes) { return NodeMemory::take(bytes); }
  static void operator delete(void* node, size_t bytes) { NodeMemory::give_back(node, bytes); }

  uint32_t references = 1;
  std::string text;
};

struct Value::ArrayNode {
  explicit ArrayNode(size_t room) : elements(room) {}
  static ArrayNode* make(size_t room) { return make_with_room<ArrayNode, Value>(room); }

  uint32_t references = 1;
  uint32_t bytes = 0;
  TrailingItems<Value> elements;
};

struct Value::ObjectNode {
  explicit ObjectNode(size_t room) : members(room) {}
  static ObjectNode* make(size_t room) { return make_with_room<ObjectNode, Member>(room); }

  // The position of a member, or the number of members.
  size_t find(std::string_view name, uint32_t hash) const;
  void append(Member member);
  void rebuild_index();
  void note_tag(size_t position);

  static constexpr size_t kTagged = 24;

  uint32_t references = 1;
  uint32_t bytes = 0;
  // One byte of each of the first members' hashes, to be compared eight at a time.
  std::array<uint64_t, kTagged / 8> tags = {};
  // Of objects with more members: open addressing, a power of two in size.
  std::unique_ptr<std::vector<uint32_t>> index;
  TrailingItems<Member> members;
};

inline const std::string& Value::as_text() const& {
  static const std::string kNone;
  return is_text() ? payload_.text->text : kNone;
}

inline size_t Value::size() const {
  if (is_array()) return payload_.array->elements.size();
  return is_object() ? payload_.object->members.size() : 0;
}

inline const Value* Value::begin() const {
  return is_array() ? payload_.array->elements.begin() : nullptr;
}

inline const Value* Value::end() const {
  return begin() + (is_array() ? size() : 0);
}

inline std::span<const Member> Value::members_in_place() const {
  if (!is_object()) return {};
  return {payload_.object->members.begin(), payload_.object->members.size()};
}

inline Members Value::members() const {
  return Members(*this);
}

inline const std::string& Member::name() const {
  return name_->text;
}

inline const Member* Members::begin() const {
  return holder_.is_object() ? holder_.payload_.object->members.begin() : nullptr;
}

inline const Member* Members::end() const {
  return begin() + (holder_.is_object() ? holder_.size() : 0);
}
