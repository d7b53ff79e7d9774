#pragma once

#include <string>

#include "core/booking.h"
#include "core/value.h"

// Hands what the game has measured to the recorder in its page, which puts together how long each
// touch took to be answered. A page without ?phase6_metrics=1 in its address has none.
struct InteractionMetrics {
  // Set when the page asks for measurements; until then a mark costs nothing.
  static inline bool enabled = false;

  // Puts the recorder into the page if that asks for it.
  static void install();
  static void mark(const std::string& key, const Value& detail = {});
  // Tells that the game has drawn a frame.
  static void _frame();

 private:
  static inline Booking frames_;
};
