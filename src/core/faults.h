#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "core/value.h"

// Collects what is wrong with a document, as messages.
//
//   const Faults faults(errors, "run.party");
//   faults.require(party["members"].size() <= 3, ".members cannot exceed three");
//   faults.require_each(party, {"gold", "food"}, Is::not_negative, ".%s must not be negative");
//
// Sound documents cost nothing but the tests: messages are only made for faults.
class Faults {
 public:
  using Test = bool (*)(const Value& value);

  // What every message begins with may be said once; it must outlive this.
  explicit Faults(Value& errors, std::string_view path = {}) : errors_(errors), path_(path) {}

  void report(std::string_view message) const { errors_.push(std::string(path_).append(message)); }
  // Both tell whether all was sound.
  bool require(bool holds, std::string_view message) const {
    if (!holds) report(message);
    return holds;
  }
  // Reports each field that does not hold what it should; "%s" becomes its name.
  bool require_each(const Value& record, std::initializer_list<std::string_view> fields, Test holds,
                    std::string_view message) const;

  Value& errors() const { return errors_; }

 private:
  Value& errors_;
  std::string_view path_;
};
