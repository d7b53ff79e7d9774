#include "services/campaign/legacy_progress.h"

#include <algorithm>

#include "core/faults.h"
#include "core/is.h"

namespace {

constexpr const char* kPending = "legacy_gold_gain_pending";

// A sum that stays at the largest number, since what comes from a damaged save may be any.
int64_t sum(int64_t left, int64_t right) {
  int64_t total = 0;
  return __builtin_add_overflow(left, right, &total) ? (left < 0 ? INT64_MIN : INT64_MAX) : total;
}

// How much more there is of something than there was.
int64_t growth(int64_t before, int64_t now) {
  return now <= std::max<int64_t>(0, before) ? 0 : now - std::max<int64_t>(0, before);
}

}  // namespace

void LegacyProgress::initialize(Value& run, bool historical) {
  const Value chapter = run["chapter1"];
  if (run.has("legacy_progress") || !chapter.is_object()) return;
  const Value artifacts = chapter["inventory"]["artifact_ids"];
  run.set("legacy_progress", Object{{"version", 1},
                                    {"gold_earned", 0},
                                    {"artifacts_acquired", artifacts.size()},
                                    {"last_gold", chapter.integer("gold")},
                                    {"last_artifacts", counts(artifacts)},
                                    {"historical_income_unknown", historical}});
}

Value LegacyProgress::counts(const Value& ids) {
  Value counts = Object{};
  for (const Value& id : ids) {
    const std::string name = id.to_text();
    counts.set(name, counts.integer(name) + 1);
  }
  return counts;
}

void LegacyProgress::add_gold(Value& chapter, int64_t amount) {
  chapter.set("gold", std::max<int64_t>(0, sum(chapter.integer("gold"), amount)));
  if (amount > 0) chapter.set(kPending, sum(chapter.integer(kPending), amount));
}

void LegacyProgress::observe(Value& run) {
  initialize(run, true);
  Value ledger = run["legacy_progress"];
  if (!ledger.is_object()) return;
  const Value chapter = run["chapter1"];
  const int64_t gold = chapter.integer("gold");
  const int64_t gained =
      std::max(chapter.integer(kPending), growth(ledger.integer("last_gold"), gold));
  ledger.set("gold_earned", sum(ledger.integer("gold_earned"), gained));
  ledger.set("last_gold", gold);

  const Value artifacts = counts(chapter["inventory"]["artifact_ids"]);
  const Value known = ledger["last_artifacts"];
  int64_t acquired = ledger.integer("artifacts_acquired");
  for (const auto& [id, count] : artifacts.members()) {
    acquired = sum(acquired, growth(known.integer(id), count.as_int()));
  }
  ledger.set("artifacts_acquired", acquired);
  ledger.set("last_artifacts", artifacts);

  run.set("legacy_progress", ledger);
  if (chapter.has(kPending)) run.erase("chapter1", kPending);
}

Value LegacyProgress::validate(const Value& run) {
  Value errors = Value::array();
  const Faults faults(errors);
  const Value ledger = run["legacy_progress"];
  if (ledger.is_null()) return errors;
  if (!faults.require(ledger.is_object(), "legacy_progress must be an object")) return errors;
  faults.require_each(ledger, {"gold_earned", "artifacts_acquired", "last_gold"}, Is::not_negative,
                      "legacy_progress.%s must be a nonnegative integer");
  faults.require(ledger["last_artifacts"].is_object(),
                 "legacy_progress.last_artifacts must be an object");
  return errors;
}
