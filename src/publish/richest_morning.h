#pragma once

#include <string>

#include "services/content/content_db.h"

// A player's files on the morning on which he had the most, out of the campaigns of some careful
// players. No pursuer comes on that day.
struct RichestMorning {
  std::string run;
  std::string profile;

  static RichestMorning find(const ContentDB& content);
};
