#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What an answer will bring and take besides its price, in the words of the receipt that tells of
// it later; "" where that changes nothing a receipt would tell. Where a test or a battle decides,
// it tells both outcomes. What is drawn by lot is only called by its kind.
struct AnswerOutlook {
  // An answer in a talk of the later chapters.
  static std::string of_talk(const ContentDB& content, const Value& run, const Value& choice);
  // An option of an event of the world.
  static std::string of_event(const ContentDB& content, const Value& chapter, const Value& option);
  // An option in a room of an expedition.
  static std::string of_room(const ContentDB& content, const Value& chapter, const Value& option);
};
