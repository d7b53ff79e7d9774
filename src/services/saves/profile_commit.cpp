/*
 * Raises the cycle's revision, saves the profile and, after a failure, reads it back to compare.
 */
#include "services/saves/profile_commit.h"

Task<Value> ProfileCommit::save(SaveService* saves, Value meta, std::string injected_failure) {
  const Value cycle = meta.change("cycle", [](Value& cycle) {
    cycle.set("revision", cycle.integer("revision") + 1);
    return cycle;
  });
  const Value saved = co_await saves->save("meta", meta, injected_failure);
  if (saved.flag("ok")) co_return saved;
  const Value stored = co_await saves->load("meta");
  // The whole cycle must match, new revision included; otherwise the first failure is answered.
  co_return stored.flag("ok") && stored["document"]["cycle"] == cycle ? stored : saved;
}
