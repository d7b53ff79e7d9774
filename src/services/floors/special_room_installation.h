#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Puts a new floor's special room into its graph, and now and then somebody into a bed.
struct SpecialRoomInstallation {
  // Furnishes the current floor, once: {ok}, or {ok: false, code, error}. The chapter counts the
  // beds of the whole run.
  static Value install_floor(const ContentDB& content, RngService& rng, Value& chapter,
                             Value& exploration);
  // The nearest free place above or below another, by the side (1 or -1).
  static Value _annex_position(const Value& nodes, const Value& anchor_position, int64_t side);
};
