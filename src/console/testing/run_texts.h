#pragma once

#include <string>

#include "core/value.h"

// Finds texts in saved runs that nobody could read in English. Whoever puts a text together and
// keeps it needs an English form for the whole, since only that is looked up.
struct RunTexts {
  // The first one, and where it stands, as in "chapter1: flags: karl_loot_notice: …"; "" when there
  // is none.
  static std::string find_untranslated(const Value& run);
};
