#pragma once

#include <limits>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/text/refusal.h"

// What a rule works with that changes the profile between, before and after its runs. After a
// failure nothing of it is kept.
struct ProfileChange {
  const ContentDB& content;
  // The profile's `cycle`, which the rule changes.
  Value cycle;
  // What the player asked for. It is kept in the log of the profile, with what the rule adds to it.
  Value arguments;
  // The answer to loading the run that is being played, where the rule needs one.
  Value run = {};

  Value settings() const { return content.get_balance()["meta_cycle"].as_object(); }

  static Value done() { return Object{{"ok", true}}; }
  static Value refuse(const char* code, const char* text_key) { return refusal(code, text_key); }
  // Whether the sum of two amounts can still be counted.
  static bool can_add(int64_t amount, int64_t more) {
    return amount <= std::numeric_limits<int64_t>::max() - more;
  }
};
