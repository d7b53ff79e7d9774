#pragma once

#include <optional>
#include <string_view>

#include "services/content/content_place.h"
#include "services/content/content_vocabulary.h"
#include "sim/rules/rule_interpreter.h"

// The checks that every family of rules uses. A family is a class that derives from this one, so
// that it calls them by their bare names. Each takes the place that it judges and reports there.
struct FieldChecks : ContentVocabulary {
  // Those of the fields that are there must be of a kind.
  static void _validate_typed_fields(const ContentPlace& object, Words fields, Value::Kind kind);
  // The field, if it is there, must hold one of the words.
  static void _validate_enum_field(const ContentPlace& object, std::string_view field, Words words);

  // Whether a text has the form of an id: lowercase words of letters and digits, joined by "_".
  static bool is_snake_case(std::string_view id);

  // The words that a field may hold.
  static const WordList& enum_values(std::string_view name) { return *field(name).enum_values; }

  // A document's own versions must be those of this game and of the manifest.
  static void check_versions(const ContentPlace& document, const Value& manifest,
                             std::string_view schema_message, std::string_view content_message);
  // Each of the fields must be there, whatever it holds; "%s" becomes its name.
  static void require_presence(const ContentPlace& object, Words fields, std::string_view message);
  // No other field may be there.
  static void _validate_exact_dictionary_keys(const ContentPlace& object, Words allowed);
  // The field must hold an integer from 0 on, or a share in basis points.
  static void _validate_non_negative_int(const ContentPlace& object, std::string_view field);
  static void _validate_bp(const ContentPlace& object, std::string_view field);
  // The fields must be integers from 0 on that make up the whole.
  static void check_shares(const ContentPlace& object, Words fields, int64_t whole,
                           std::string_view field_message, std::string_view total_message);
  // A cell of a formation.
  static void _validate_position(const ContentPlace& position);
  // What stands under the name of a field that refers to definitions: an id, "" for none, or a list
  // of ids.
  static void _validate_reference_value(std::string_view field, const ContentPlace& value);
  // No two members of a set may stand for the same.
  static void _validate_stable_set_unique(const ContentPlace& set, std::string_view set_name);

  // Reports what the rule language found wrong with the value of this place, whose own path it was
  // not given.
  static void _append_rule_validation(const ContentPlace& place, const RuleResult& result);
  static void check_formula(const ContentPlace& formula);
  static void check_condition(const ContentPlace& condition);
  // The truth of a condition that is the same in every state of the game, or nothing.
  static std::optional<bool> _constant_condition(const Value& condition);
};
