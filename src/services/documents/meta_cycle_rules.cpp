#include "services/documents/meta_cycle_rules.h"

#include <string>

#include "core/canonical_json.h"

namespace {

// Where a run's open level-up stands: in its expedition, or else in the world. Null for nowhere.
std::string level_up_location(const Value& chapter) {
  for (const char* const location : {"exploration", "world_level_up"}) {
    if (chapter[location].is_object()) return location;
  }
  return "";
}

}  // namespace

// Finds the open choice and what identifies the moment in which it was offered.
Value MetaCycleRules::upgrade_context(const Value& run) {
  Value chapter = run["chapter1"];
  const std::string location = level_up_location(chapter);
  const Value choice = chapter[location]["blocking_choice"];
  if (choice.text("type") != "level_up" || choice["schema_version"] != 3) return Object{};
  // What only the screen shows does not make it another choice.
  for (const char* const shown : {"diagnostic", "location_panel_open", "interaction_feedback"}) {
    chapter.erase(shown);
  }
  const Value fingerprint = CanonicalJson::sha256(Object{{"run", run["run_id"]},
                                                         {"chapter", chapter},
                                                         {"rng", run["rng_streams"]},
                                                         {"choice", choice}});
  return Object{{"location", location}, {"choice", choice}, {"fingerprint", fingerprint["hash"]}};
}

// Leaves the given run as it is.
Value MetaCycleRules::apply_entitlement(const Value& run, const Value& meta) {
  Value entitled = run;
  apply_entitlement_owned(entitled, meta);
  return entitled;
}

// A right for another choice is left alone: the run has gone on since.
void MetaCycleRules::apply_entitlement_owned(Value& run, const Value& meta) {
  const Value cycle = meta["cycle"];
  const std::string run_id = run.text("run_id");
  if (!run["chapter1"].is_object()) return;
  if (cycle.text("intro_seen_run_id") == run_id && !run["chapter1"].flag("intro_seen")) {
    run.set("chapter1", "intro_seen", true);
  }
  const Value right = cycle["ad_rights"][run_id]["advanced_upgrade"];
  if (!right.is_object()) return;
  const Value context = upgrade_context(run);
  if (context.empty() || context["fingerprint"] != right["fingerprint"]) return;
  run.set("chapter1", context.text("location"), "blocking_choice", right["choice"]);
}
