#include "services/profile/new_cycle.h"

#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/meta_cycle_rules.h"
#include "sim/rng/rng_service.h"

Value NewCycle::create(const Value& values, const std::string& legacy_root) {
  Value cycle = Object{{"version", 1},
                       {"profile_id", "profile-" + RngService::generate_secure_run_seed()},
                       {"revision", 0},
                       {"balance", values.integer("legacy", values.integer("will"))},
                       {"levels", values["attribute_levels"].as_object()},
                       {"investments", values["investments"].as_object()},
                       {"investment_repair", Value::array()},
                       {"lifecycle", "meta_ready"},
                       {"active_run_id", ""},
                       {"run_count", 0},
                       {"difficulty", 1},
                       {"unlocked_difficulties", Value::array({1})},
                       {"start_draft", Object{}},
                       {"terminal_run", Object{}},
                       {"settlement", Object{}},
                       {"settlements", Object{}},
                       {"operations", Object{}},
                       {"ad_requests", Object{}},
                       {"ad_rights", Object{}},
                       {"migration_source", legacy_root},
                       {"legacy_active_run", false},
                       {"legacy_terminal_without_award", ""}};
  cycle.set("levels", "time", values.integer("time_level"));
  cycle.set("levels", "starting_candidates", 0);
  for (const std::string_view direction : MetaCycleRules::DIRECTIONS) {
    const int64_t level = cycle["levels"].integer(direction);
    if (level > 0 && !cycle["investments"].has(direction)) {
      cycle.push("investment_repair", direction);
    }
    cycle.set("levels", direction, level);
    cycle.set("investments", direction, cycle["investments"].integer(direction));
  }
  return cycle;
}

void NewCycle::adopt(Value& cycle, const Value& run) {
  const bool has_ended = run["chapter1"].text("day7_pursuer_state") == "resolved";
  cycle.set("active_run_id", run["run_id"]);
  cycle.set("legacy_active_run", true);
  cycle.set("lifecycle", has_ended ? "meta_ready" : "active_run");
  if (has_ended) cycle.set("legacy_terminal_without_award", run["run_id"]);
}

void NewCycle::_normalize_growth(Value& cycle) {
  CycleProgressionRules::normalize(cycle);
  for (const std::string_view direction : MetaCycleRules::ADVANCED_DIRECTIONS) {
    for (const char* const record : {"levels", "investments"}) {
      if (!cycle[record].has(direction)) cycle.set(record, direction, 0);
    }
  }
}
