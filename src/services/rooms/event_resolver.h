#pragma once

#include "core/value.h"

// The rules of the events that wait at locations. They take the chapter's document.
class EventResolver {
 public:
  // {stats, flags}: what the conditions of events and dialogues can ask about.
  static Value _rule_context(const Value& chapter);
};
