#pragma once

#include "services/content_checks/field_checks.h"

// What a location offers: rest, meals, training, shops and the like.
struct ServiceChecks : FieldChecks {
  static void check_service(const ContentPlace& service);
  static void _validate_artifact_shop_service(const ContentPlace& service);
  // The anomalous crystal of the first chapter can be kept or handed over, at a fixed price.
  static void _validate_crystal_purification_service(const ContentPlace& service);
};
