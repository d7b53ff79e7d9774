#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// By which of the ways that `SampleCompany` knows a prince fights.
struct WayOfFighting {
  // The way that what he fights with serves more than the game's things do on the whole, since
  // there is more for some ways than for others.
  static std::string of(const ContentDB& content, const Value& chapter);
};
