#pragma once

#include "services/content/content_place.h"
#include "services/content/content_vocabulary.h"

// The checks that every family of rules uses. A family is a class that derives from this one, so
// that it calls them by their bare names. Each takes the place that it judges and reports there.
struct FieldChecks : ContentVocabulary {
  // Those of the fields that are there must be of a kind.
  static void _validate_typed_fields(const ContentPlace& object, ContentPlace::Fields fields,
                                     Value::Kind kind);
  // The field, if it is there, must hold one of the words.
  static void _validate_enum_field(const ContentPlace& object, std::string_view field,
                                   const WordList& words);

  // Whether a text has the form of an id: lowercase words of letters and digits, joined by "_".
  static bool is_snake_case(std::string_view id);
};
