#pragma once

#include "services/content_checks/definition_index.h"
#include "services/content_checks/field_checks.h"

// The catalogs of definitions: their heads, the ids, and what every definition must carry.
struct CatalogChecks : FieldChecks {
  // Judges all definitions and takes up those whose ids can be used.
  static DefinitionIndex _validate_catalogs(const Value& manifest, const ContentPlace& catalogs);
  static void _validate_required_definition_fields(std::string_view category,
                                                   const ContentPlace& definition);
};
