#pragma once

#include "services/content_checks/definition_index.h"
#include "services/content_checks/field_checks.h"

// What rooms, dungeons and shops hand out stands in other catalogs: it must be there, formal, and
// of the right chapter and tier.
struct OfferChecks : FieldChecks {
  static void check_room(const ContentPlace& room, const DefinitionIndex& index);
  static void check_dungeon(const ContentPlace& dungeon, const DefinitionIndex& index);
  static void check_shop(const ContentPlace& service, const DefinitionIndex& index);
};
