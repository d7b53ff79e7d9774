#pragma once

#include <concepts>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/value.h"

// How one type of C++ is written as a plain value, so that a function can be called by name. `read`
// answers false when the value does not fit. A type without a plain form is made callable by
// specialising this.
template <class T>
struct Argument;

template <>
struct Argument<Value> {
  static bool read(const Value& plain, Value& out) { return out = plain, true; }
  static Value write(const Value& value) { return value; }
};

template <>
struct Argument<bool> {
  static bool read(const Value& plain, bool& out) { return out = plain.as_bool(), plain.is_bool(); }
  static Value write(bool truth) { return truth; }
};

template <std::integral T>
struct Argument<T> {
  static bool read(const Value& plain, T& out) {
    out = static_cast<T>(plain.as_int());
    return plain.is_int() && std::in_range<T>(plain.as_int());
  }
  static Value write(T integer) { return integer; }
};

template <>
struct Argument<double> {
  static bool read(const Value& plain, double& out) {
    return out = plain.as_real(), plain.is_real() || plain.is_int();
  }
  static Value write(double real) { return real; }
};

template <>
struct Argument<std::string> {
  static bool read(const Value& plain, std::string& out) {
    return out = plain.as_text(), plain.is_text();
  }
  static Value write(const std::string& text) { return text; }
};

template <class T>
struct Argument<std::vector<T>> {
  static bool read(const Value& plain, std::vector<T>& out) {
    out.clear();
    for (const Value& element : plain) {
      T item;
      if (!Argument<T>::read(element, item)) return false;
      out.push_back(std::move(item));
    }
    return plain.is_array();
  }
  static Value write(const std::vector<T>& items) {
    Value plain = Value::array();
    for (const T& item : items) plain.push(Argument<T>::write(item));
    return plain;
  }
};

template <class T>
struct Argument<std::optional<T>> {
  static Value write(const std::optional<T>& item) {
    return item ? Argument<T>::write(*item) : Value();
  }
};

// The plain arguments of a call, which are read one after the other.
class GivenArguments {
 public:
  // Defaults stand for those that are left out at the end.
  GivenArguments(const Value& given, const std::vector<Value>& defaults, size_t parameters)
      : given_(given), defaults_(defaults), parameters_(parameters) {}

  bool are_too_many() const { return given_.size() > parameters_; }
  // Reads the next one; false when there is none that fits.
  template <class T>
  bool read(T& out) {
    const size_t at = next_++;
    if (at < given_.size()) return Argument<T>::read(given_[at], out);
    const size_t default_at = at + defaults_.size() - parameters_;
    return default_at < defaults_.size() && Argument<T>::read(defaults_[default_at], out);
  }

 private:
  const Value& given_;
  const std::vector<Value>& defaults_;
  const size_t parameters_;
  size_t next_ = 0;
};
