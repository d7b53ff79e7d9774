#pragma once

#include "services/content_checks/field_checks.h"

// The weights of random draws. No draw can span more than 2^32, so neither may a total.
struct WeightChecks : FieldChecks {
  // A pool of a room, whose items name what is drawn in that field.
  static void _validate_weighted_pool(const ContentPlace& pool, std::string_view id_field);
  // The weight of one definition among all of its category.
  static void _validate_rng_weight_field(const ContentPlace& definition, std::string_view field);
  static void _validate_catalog_weight_totals(const ContentPlace& catalogs);
};
