#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The table at the base where the prince decides who comes with him and where everybody stands.
struct TacticsTable {
  // Where the party would stand now, unit id to cell. Whoever comes later gives way.
  static Value formation_draft(const ContentDB& content, const Value& chapter);
  // Has them stand there from now on: {ok}.
  static Value save_default_formation(Value& run, const Value& formation);
  // Takes another partner along, or none for "": {ok}.
  static Value switch_partner(Value& run, const std::string& partner_id);
};
