#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// How the laboratory calls things. Everything is in the display's language.
struct LabWords {
  // An artifact's name stands below its tier.
  static std::string name(const ContentDB& content, const std::string& category,
                          const std::string& id);
  static std::string description(const ContentDB& content, const std::string& category,
                                 const std::string& id);
  // With the room below it, where that has a name of its own.
  static std::string encounter(const ContentDB& content, const Value& encounter);
  static std::string position(const Value& position);
  // Who has how much health, from unit id to health.
  static std::string health(const Value& units);
  static std::string result(const std::string& code);
};
