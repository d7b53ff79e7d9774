#pragma once

#include "services/content_checks/field_checks.h"

// Which rooms a dungeon's floors draw from.
struct RoomPoolChecks : FieldChecks {
  // The pools of each depth. With an endpoint above 0, they must cover every depth down to it and
  // none below.
  static void _validate_room_pools(const ContentPlace& pools, int64_t endpoint_depth = -1);
  // The templates of special rooms belong to their own schedule and to no ordinary pool. The place
  // is a dungeon, `rooms` all rooms by id.
  static void _validate_special_room_pool(const ContentPlace& dungeon, const Value& rooms);
  static bool _contains_schedule_only_room(const Value& value, const Value& rooms);
};
