#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/json.h"
#include "core/value.h"
#include "services/content/word_list.h"
#include "sim/rules/rule_interpreter.h"
#include "sim/rules/rule_path.h"

// What all records have in common that are frozen into a battle: whole numbers that any reader of
// JSON keeps exactly, known fields only, and nothing that could be run. Only the first fault is
// told.
struct FrozenRecords {
  // A fault in a field of the record at a path, or in the record itself when no field is named.
  static RuleResult fault(std::string_view path, std::string_view field, std::string_view message);
  // The path of an element of the list in a field, or of the list at the path when none is named.
  static std::string element_of(std::string_view path, std::string_view field, size_t index);

  // The field of a record, or the default where there is none.
  static Value field_or(const Value& record, std::string_view field, const Value& otherwise);

  static bool is_whole(const Value& value, int64_t lowest = Json::kSafeIntegerMin,
                       int64_t highest = Json::kSafeIntegerMax) {
    return value.is_int() && value.as_int() >= lowest && value.as_int() <= highest;
  }
  // Whether every element is a filled text that stands there once.
  static bool are_distinct_texts(const Value& list);
  // A cell of the formation, as in {row: "front", column: "left"}.
  static bool _is_position(const Value& value);

  static RuleResult _validate_exact_keys(const Value& value, const Words& allowed,
                                         std::string_view path);
  static RuleResult require_fields(const Value& value, const Words& required, std::string_view path,
                                   std::string_view message);
  // A list of distinct words, at least one.
  static RuleResult _validate_unique_enum_array(const Value& value, const Words& allowed,
                                                std::string_view path);
  static RuleResult _validate_no_executable_value(const Value& value, const RulePath& path);
};
