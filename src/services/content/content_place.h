#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "core/is.h"
#include "core/value.h"
#include "services/content/word_list.h"
#include "sim/rules/rule_path.h"

// A value of the bundle under examination, with the way to it and the list that its faults go to.
//
//   for (const ContentPlace& option : room["options"]) {
//     option.require({"time_cost", "gold_cost"}, Is::not_negative, "invalid_value", "...");
//     if (option->text("id").empty()) option["id"].fault("illegal_id", "...");
//   }
//
// What is missing reads as null. A place points to the one it was reached from, so every step on
// the way has a name of its own: `room["a"]["b"]` does not compile.
class ContentPlace {
 public:
  using Predicate = bool (*)(const Value& value);

  // What a field must hold: something that a function of `Is` accepts, or one of a few words.
  class Test {
   public:
    Test(Predicate holds) : holds_(holds) {}
    Test(const WordList& words) : words_(words) {}
    Test(std::initializer_list<std::string_view> words) : words_(words) {}
    bool operator()(const Value& value) const {
      return holds_ ? holds_(value) : value.is_text() && words_.contains(value.as_text());
    }

   private:
    Predicate holds_ = nullptr;
    Words words_ = {};
  };

  ContentPlace(std::string_view name, const Value& value, Value& errors)
      : path_(name), value_(&value), errors_(errors) {}
  ContentPlace(std::string_view name, Value&& passing, Value& errors) = delete;
  ContentPlace(const ContentPlace&) = delete;

  const Value& operator*() const { return *value_; }
  const Value* operator->() const { return value_; }

  // A member, there or not.
  ContentPlace operator[](std::string_view name) const&;
  // An element of an array, or a member of an object by its position.
  ContentPlace at(size_t index) const&;
  // A value that stands elsewhere, named as if it were a member of this.
  ContentPlace under(std::string_view name, const Value& value) const& {
    return {*this, name, value};
  }
  ContentPlace operator[](std::string_view name) && = delete;
  ContentPlace at(size_t index) && = delete;

  // The elements of an array or the members of an object, in order.
  class Iterator;
  inline Iterator begin() const;
  inline Iterator end() const;

  // Its own name, if it is a member.
  std::string_view name() const { return name_; }
  std::string path() const { return path_.text(); }
  Value& errors() const { return errors_; }

  // Reports a fault here. Words fill the placeholders of the message.
  void fault(std::string_view code, std::string_view message, const std::vector<Value>& words = {},
             std::string_view content_id = {}) const;
  // Reports anything here but an object; tells whether it is one.
  bool must_be_object(std::string_view code, std::string_view message) const;
  // Reports each of the fields that does not hold what it should; "%s" becomes the field's name.
  void require(Words fields, const Test& holds, std::string_view code,
               std::string_view message) const;
  // The same for those fields that are there.
  void require_if_given(Words fields, const Test& holds, std::string_view code,
                        std::string_view message) const;

 private:
  ContentPlace(const ContentPlace& parent, std::string_view name, const Value& value)
      : path_(parent.path_, name), name_(name), value_(&value), errors_(parent.errors_) {}
  ContentPlace(const ContentPlace& parent, size_t index, const Value& value)
      : path_(parent.path_, index), value_(&value), errors_(parent.errors_) {}

  RulePath path_;
  std::string_view name_;
  const Value* value_;
  Value& errors_;
};

class ContentPlace::Iterator {
 public:
  Iterator(const ContentPlace& place, size_t index) : place_(place), index_(index) {}
  ContentPlace operator*() const { return place_.at(index_); }
  Iterator& operator++() { return ++index_, *this; }
  bool operator!=(const Iterator& other) const { return index_ != other.index_; }

 private:
  const ContentPlace& place_;
  size_t index_;
};

inline ContentPlace::Iterator ContentPlace::begin() const {
  return {*this, 0};
}

inline ContentPlace::Iterator ContentPlace::end() const {
  return {*this, value_->size()};
}
