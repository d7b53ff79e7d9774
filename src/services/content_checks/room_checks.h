#pragma once

#include "services/content_checks/field_checks.h"

// The rooms of dungeons and of the wilderness.
struct RoomChecks : FieldChecks {
  static void check_room(const ContentPlace& room);
  // A special room is an empty template, which the schedule of special rooms fills.
  static void _validate_special_room_definition(const ContentPlace& room);
  // A room that expeditions come through.
  static void _validate_phase5_room(const ContentPlace& room);
};
