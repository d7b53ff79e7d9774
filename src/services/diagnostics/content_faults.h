#pragma once

#include "core/value.h"

// What the diagnostics tell of content that could not be loaded: a line for each of its faults.
Value content_faults(const Value& loaded);
