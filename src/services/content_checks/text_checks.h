#pragma once

#include "services/content_checks/definition_index.h"
#include "services/content_checks/field_checks.h"

// The text catalogs, and every text that a definition names.
struct TextChecks : FieldChecks {
  static void _validate_texts(const Value& manifest, const ContentPlace& texts,
                              const DefinitionIndex& index);
  // Every member called "text_id" or ending so must name a text, at any depth.
  static void _validate_text_references_recursive(const ContentPlace& place, const Value& strings,
                                                  const std::string& locale);
  // The texts that references are looked up in.
  static Value default_strings(const Value& manifest, const Value& texts);
};
