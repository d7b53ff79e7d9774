#pragma once

#include "services/content_checks/field_checks.h"

// The places of a chapter's world and the ways between them.
struct MapChecks : FieldChecks {
  static void check_map(const ContentPlace& map);
  static void _validate_map_edges(const ContentPlace& edges);
};
