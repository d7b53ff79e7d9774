#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// The last battle of the later cycles, after a campaign that is complete. It decides whether the
// cycle is cleared.
struct FinalChallenge {
  // Why the run cannot fight it; null when it can.
  static Value obstacle(const Value& run);
  // Has the prince stand before his last enemy: {ok}.
  static Value start(const ContentDB& content, Value& run);
  // {ok, request}: his party goes as it is, without what the chapters' stories have added.
  static Value request(const ContentDB& content, const Value& run);
  // Whether the run has ended with it already.
  static bool is_settled(const Value& run);
  // Ends the run with it: {ok}.
  static Value complete(const ContentDB& content, Value& run);
};
