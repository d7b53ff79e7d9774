#pragma once

#include "services/content_checks/field_checks.h"

// The dungeons of the second and third chapter: two in each, six floors deep, with a boss at their
// end.
struct CampaignDungeonChecks : FieldChecks {
  static void _validate_chapter2_dungeon(const ContentPlace& dungeon);
  static void _validate_chapter3_dungeon(const ContentPlace& dungeon);
};
