#pragma once

#include "services/content/content_place.h"
#include "services/content_checks/definition_index.h"

// Follows every reference between definitions: all must lead somewhere, formal content must not
// need content outside the playable game, and all of it must be reached from the entry points.
struct ReferenceGraph {
  static void check(const ContentPlace& manifest, const DefinitionIndex& index);
};
