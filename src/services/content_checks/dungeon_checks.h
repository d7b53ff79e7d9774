#pragma once

#include "services/content_checks/field_checks.h"

// What every dungeon has, whether an expedition leads through it or it is fought through in a row.
struct DungeonChecks : FieldChecks {
  static void check_dungeon(const ContentPlace& dungeon);
};
