#pragma once

#include <string>
#include <string_view>

#include "core/value.h"
#include "services/content/content_db.h"

// What counts only up to a limit, however many of the prince's things add to it.
struct StatLimits {
  // How far a stat counts, and how far his things would take it: `unlimited` is that of
  // RuntimeBuildResolver::resolve_prince(). "" for a stat without a limit.
  static std::string describe(std::string_view stat, const Value& unlimited);
  // A line for each limit at which something would be lost if his chapter came to be as `then`; see
  // WhatIf.
  static Value lines(const ContentDB& content, const Value& now, const Value& then);
};
