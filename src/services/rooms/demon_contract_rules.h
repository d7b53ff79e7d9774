#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The demon who offers a bargain to whoever beats a dungeon's master without a scratch: a blessing
// for a tenth of his best health, for the rest of the run.
struct DemonContractRules {
  static constexpr int64_t COST_BP = 1000;

  // Whether the prince lost no health in a battle that he won, not even for a moment.
  static bool prince_unhurt(const Value& record);
  // The choice among up to three blessings; empty when the demon doesn't come.
  static Value offer(const ContentDB& content, RngService& rng, const Value& chapter,
                     const Value& exploration);
  // Takes one of them at the price that was named, or "leave": {ok, chapter1}, or
  // {ok: false, code, error}.
  static Value accept(const ContentDB& content, const Value& chapter, const std::string& choice_id,
                      const std::string& selected_id);
};
