#pragma once

#include <string_view>
#include <vector>

// The form of the combat modifiers that equipment, upgrades and artifacts bring into a battle. Each
// has an `instance_id`, a `source_id` and a `type` beside the fields named here.
struct ModifierSchema {
  // A field that holds one of a few words.
  struct Choice {
    std::string_view field;
    std::vector<std::string_view> values;
  };
  struct Type {
    std::string_view name;
    std::vector<std::string_view> required;
    std::vector<std::string_view> optional = {};
    // Fields that must be at least 1.
    std::vector<std::string_view> positive = {};
    std::vector<Choice> choices = {};
    // The moment that such a modifier waits for; it is written into battle inputs with the others.
    std::string_view trigger = {};
    // Those of its fields that are among NUMERIC_FIELDS, in the same order.
    std::vector<std::string_view> numeric = {};
  };

  static const std::vector<Type> MODIFIER_TYPES;
  // Fields that hold a whole number from 0 on, whatever the type.
  static const std::vector<std::string_view> NUMERIC_FIELDS;
  // Shares of the full health; none goes beyond 10000.
  static const std::vector<std::string_view> THRESHOLD_FIELDS;

  // The type of that name, or null.
  static const Type* find(std::string_view name);
};
