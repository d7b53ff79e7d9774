#pragma once

#include <string_view>

#include "core/value.h"

// What a call answers that could not do what it was asked. The error tells people what is wrong;
// where callers have to tell failures apart, a code does so.
inline Value failure(std::string_view error) {
  return Object{{"ok", false}, {"error", error}};
}
inline Value failure(std::string_view code, std::string_view error) {
  return Object{{"ok", false}, {"code", code}, {"error", error}};
}
// The same with the document that it is about, as it stands, for a screen that shows an older one.
inline Value failure(std::string_view code, std::string_view error, const Value& document) {
  return Object{{"ok", false}, {"code", code}, {"error", error}, {"document", document}};
}
// What work that is done in steps answers: at which of them it ended, and why.
inline Value step_failure(std::string_view step, std::string_view error) {
  return Object{{"ok", false}, {"step", step}, {"error", error}};
}
