/*
 * Small tests that judge one value by its kind and, for some, by its content. Those that take
 * nothing but the value fit the `Test` pointer of `Faults::require_each`, which hands them null
 * for a missing field.
 */
#pragma once

#include <algorithm>
#include <initializer_list>
#include <string_view>

#include "core/value.h"

// What a field may hold.
namespace Is {

inline bool integer(const Value& value) {
  return value.is_int();
}
// The kind comes first, so null fails, and so does a real such as 2.0.
inline bool not_negative(const Value& value) {
  return value.is_int() && value.as_int() >= 0;
}
inline bool positive(const Value& value) {
  return value.is_int() && value.as_int() > 0;
}
// These two judge integers only; whether there must be one, another rule says.
inline bool not_below_zero(const Value& value) {
  // The fallback 0 passes, so a missing field is not reported.
  return value.as_int(0) >= 0;
}
inline bool not_below_one(const Value& value) {
  // Here the fallback has to be 1, as 0 would fail.
  return value.as_int(1) >= 1;
}
inline bool text(const Value& value) {
  return value.is_text();
}
inline bool filled_text(const Value& value) {
  return value.is_text() && !value.as_text().empty();
}
inline bool truth(const Value& value) {
  return value.is_bool();
}
inline bool yes(const Value& value) {
  return value.as_bool();
}
inline bool no(const Value& value) {
  // Not simply the opposite of `yes`: null or 0 is no answer and fails.
  return value.is_bool() && !value.as_bool();
}
inline bool array(const Value& value) {
  return value.is_array();
}
inline bool filled_array(const Value& value) {
  return value.is_array() && !value.empty();
}
inline bool object(const Value& value) {
  return value.is_object();
}
inline bool object_or_null(const Value& value) {
  return value.is_object() || value.is_null();
}
// One of a few words.
template <class Words>
bool one_of(const Value& value, const Words& words) {
  return value.is_text() && std::ranges::count(words, value.as_text()) > 0;
}
inline bool one_of(const Value& value, std::initializer_list<std::string_view> words) {
  // The template argument is spelled out so that this calls the template above and not itself
  // again.
  return one_of<decltype(words)>(value, words);
}
// The length counts digits, not bytes, and capitals fail: "ab" passes for 2, "AB" does not.
inline bool lower_hex(const Value& value, size_t length) {
  const std::string& text = value.as_text();
  return text.size() == length && std::ranges::all_of(text, [](char digit) {
           return (digit >= '0' && digit <= '9') || (digit >= 'a' && digit <= 'f');
         });
}
// A SHA-256 as it is written everywhere.
inline bool hash(const Value& value) {
  return lower_hex(value, 64);
}

}  // namespace Is
