/*
 * Turns a list of traits into a question of their ids, and writes the chosen one to the prince
 * together with a full copy of it.
 */
#include "services/campaign/pursuer_traits.h"

Value PursuerTraits::choice(const Value& traits, const std::string& choice_id) {
  Value ids = Value::array();
  for (const Value& trait : traits) ids.push(trait["id"]);
  return Object{{"type", "pursuer_trait"}, {"choice_id", choice_id}, {"candidate_ids", ids}};
}

void PursuerTraits::give(Value& run, const Value& traits, const std::string& trait_id) {
  Value snapshots = Value::array();
  for (const Value& trait : traits) {
    if (trait["id"] == trait_id) snapshots.push(trait);
  }
  // Both lists are replaced, not extended, so an earlier trait goes.
  run.set("chapter1", "prince", "pursuer_trait_ids", Value::array({trait_id}));
  run.set("chapter1", "prince", "pursuer_trait_snapshots", snapshots);
}
