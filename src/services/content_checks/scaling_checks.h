#pragma once

#include "services/content_checks/field_checks.h"

// How enemies grow from stage to stage of an expedition. A dungeon states it twice: as the table
// that its designers read, and in the form that battles are prepared with.
struct ScalingChecks : FieldChecks {
  static void _validate_phase5_scaling(const ContentPlace& dungeon);
  static void _validate_phase5_scaling_runtime(const ContentPlace& scaling,
                                               std::string_view exploration_type);
};
