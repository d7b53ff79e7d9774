#pragma once

#include "services/content_checks/field_checks.h"

// What the player can choose in a room.
struct RoomOptionChecks : FieldChecks {
  static void _validate_room_options(const ContentPlace& options);
};
