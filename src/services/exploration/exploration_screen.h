#pragma once

#include "core/value.h"

// What the screen shows of an expedition.
struct ExplorationScreen {
  // {ok, document, chapter1, entries, exploration, graph_model} of a run. The entries are the
  // expeditions that it could set out on.
  static Value model(const Value& run, const Value& entries);
  // {nodes, edges, graph_hash}: the floor as the prince knows it; empty without an expedition.
  static Value graph_model(const Value& exploration);
};
