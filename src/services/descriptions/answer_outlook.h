#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What an answer will bring and take besides its price, mostly in the words of the receipt that
// tells of it later; "" where nothing shows. Where a test or a battle decides, both outcomes are
// told. Relics, and what is drawn by lot, are only called by their kind.
struct AnswerOutlook {
  // An answer in a talk of the later chapters.
  static std::string of_talk(const ContentDB& content, const Value& run, const Value& choice);
  // An option of an event of the world.
  static std::string of_event(const ContentDB& content, const Value& chapter, const Value& option);
  // An option in a room of an expedition.
  static std::string of_room(const ContentDB& content, const Value& chapter, const Value& option);

  // What an answer is that brings nothing at once, whatever it costs: whether it is told apart from
  // the other answers on a later day, or leads to more of them; "" where it does neither.
  static std::string of_later(const ContentDB& content, const Value& run, const Value& answer,
                              const Value& answers);
  // On a page where some answers tell what they bring and take, the others say that they do
  // neither.
  static void fill_gaps(Value& details);
};
