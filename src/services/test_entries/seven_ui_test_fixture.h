#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Moments of a fresh campaign: "map2", "map3", "intro", "revive7" (a battle lost on the seventh
// day), "guild", "event-" and the rest of an event's id, and "search", "wild", "goblin" or "bone"
// on an expedition.
struct SevenUiTestFixture {
  static void apply(const ContentDB& content, Value& run, const std::string& mode);
};
