#pragma once

#include <concepts>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "sim/rng/rng_service.h"
#include "sim/rng/xoshiro128ss.h"
#include "sim/rules/rule_interpreter.h"

// How one type of C++ is written as plain JSON in a line of the console. `read` answers false when
// the JSON does not fit. A type without a plain form is made callable by specialising this.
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

template <>
struct Argument<RuleResult> {
  static Value write(const RuleResult& result) { return result; }
};

// A generator is given by its snapshot.
template <>
struct Argument<Xoshiro128SS> {
  static bool read(const Value& plain, Xoshiro128SS& out) {
    return out.restore_state_hex(plain["state"], plain.integer("raw_draw_count"));
  }
  static Value write(const Xoshiro128SS& generator) { return generator.snapshot(); }
};

template <>
struct Argument<Xoshiro128SS*> {
  static Value write(const Xoshiro128SS* generator) {
    return generator ? generator->snapshot() : Value();
  }
};

// An RNG service is given as {run_seed, checkpoint}, the latter null while it has no streams.
template <>
struct Argument<RngService> {
  static bool read(const Value& plain, RngService& out) {
    const Value checkpoint = plain["checkpoint"];
    return (checkpoint.is_null() || out.import_state(checkpoint) == RngService::Status::kOk) &&
           (!checkpoint.is_null() || plain.text("run_seed").empty() ||
            out.configure_run_seed(plain.text("run_seed")) == RngService::Status::kOk);
  }
  static Value write(const RngService& service) {
    const Value checkpoint = service.export_state();
    return Object{{"run_seed", service.get_run_seed()},
                  {"checkpoint", checkpoint["streams"].empty() ? Value() : checkpoint}};
  }
};

template <>
struct Argument<RngService::Status> {
  static Value write(RngService::Status status) {
    static constexpr const char* kNames[] = {"ok", "invalid parameter", "already in use",
                                             "unrecognised", "corrupt"};
    return kNames[static_cast<int>(status)];
  }
};
