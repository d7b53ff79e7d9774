#pragma once

#include "services/content_checks/field_checks.h"

// The manifest: versions, the catalogs it names, and the chapters it promises.
struct ManifestChecks : FieldChecks {
  static void _validate_manifest(const ContentPlace& manifest, const Value& catalogs,
                                 const Value& texts);
};
