#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/floors/floor_request.h"
#include "services/floors/floor_topology.h"

// Plans what stands where on a floor, so that no descent is starved or spoilt: one recovery room, a
// battle before the exit, at most one more room that does the prince good, and as many battles as
// the floor's size asks for. Quest rooms keep their places; neutral rooms fill the rest.
struct FloorBenefitBudget {
  // Takes what is scheduled by slot. Answers {ok, overrides, benefit_count, deferred_special_ids},
  // the last being scheduled rooms for which this floor has no room; or {ok: false, code, error}.
  static Value reserve(const ContentDB& content, RngService& rng, const Value& dungeon,
                       const FloorRequest& request, const FloorTopology& topology,
                       const Value& scheduled, const std::string& base_context,
                       Value& stream_records);
};
