#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/floors/floor_queries.h"
#include "services/floors/floor_rules.h"
#include "sim/rng/rng_service.h"

// Generates the floors of the dungeons, each as a graph of rooms. The same run seed, content and
// request give the same floor for ever, on every machine: what is drawn from which stream, and in
// which order, is never changed for a generation strategy that has been played. New expeditions use
// strategy 3; floors of the others live on in saved runs.
//
// A floor is made in this order: its layout, the exit point, what is settled about its rooms, the
// rooms from the entry onwards, and a last examination of the whole.
struct FloorGraphGenerator : FloorRules, FloorQueries {
  static constexpr int64_t GRAPH_SCHEMA_VERSION = 1;

  // {ok, graph, graph_hash}, or {ok: false, code, error, errors}.
  static Value generate(const ContentDB& content, RngService& rng, const Value& request);
  // Examines a floor against the request for it: {ok, errors, computed_hash, node_count,
  // edge_count}.
  static Value validate_graph(const Value& graph, const Value& request);
};
