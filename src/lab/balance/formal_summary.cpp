/*
 * Cuts the full report of a balance run down to what a screen shows. Fields of the report keep
 * their names and are copied only if present, while those of each build are taken through a table
 * that renames some, such as target_win_rate_bp to target. Samples and source rows are left
 * behind.
 */
#include "lab/balance/formal_summary.h"

#include <utility>

namespace {

// The same names in both.
constexpr const char* kFields[] = {"status",
                                   "source_audit_status",
                                   "total_samples",
                                   "samples_per_build",
                                   "gradient_pass",
                                   "replay_every_sample",
                                   "content_version",
                                   "content_hash",
                                   "source_trace_hash",
                                   "suite_hash",
                                   "battle_rules_version",
                                   "failures"};

// In the summary of a build, and in the report.
constexpr std::pair<const char*, const char*> kBuildFields[] = {
    {"build_id", "build_id"},
    {"target_pass", "target_pass"},
    {"wins", "wins"},
    {"losses", "losses"},
    {"win_rate_bp", "win_rate_bp"},
    {"target", "target_win_rate_bp"},
    {"wilson_95_bp", "wilson_95_bp"},
    {"shares", "damage_share_bp"},
    {"share_gate_pass", "damage_share_gate_pass"},
    {"prepared", "prepared"},
    {"average_actions_x100", "average_actions_x100"}};

}  // namespace

// Leaves out what a report lacks, as one of a suite that could not begin.
Value FormalSummary::of(const Value& report) {
  Value summary = Object{};
  for (const char* field : kFields) {
    // A missing field stays missing instead of becoming an empty value, so a failed report gives a
    // summary without total_samples or suite_hash.
    if (report.has(field)) summary.set(field, report[field]);
  }
  Value builds = Value::array();
  // A report of a suite that could not begin has an empty list here, and so has its summary.
  for (const Value& build : report["builds"]) {
    Value shown = Object{};
    for (const auto& [name, reported] : kBuildFields) shown.set(name, build[reported]);
    builds.push(shown);
  }
  summary.set("builds", builds);
  return summary;
}
