#pragma once

#include "core/value.h"

// Examines the campaign of a run, and what it keeps of the later chapters' stories.
struct CampaignChecks {
  // A list of what is wrong.
  static Value validate(const Value& run);
};
