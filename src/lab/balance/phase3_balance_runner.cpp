/*
 * Runs the balance suite from the bundle on disk to the finished report. load_bundle reads the
 * file and evens out its numbers. run_suite then checks the frame, has the builds audited and
 * resolved, hashes the result, fights the samples of each build and judges the summaries. A fault
 * before the first battle ends in a failed report with the same basic fields, so a reader can
 * treat both kinds alike.
 */
#include "lab/balance/phase3_balance_runner.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "core/canonical_json.h"
#include "core/failure.h"
#include "core/host.h"
#include "core/text_format.h"
#include "lab/balance/balance_sample.h"
#include "lab/balance/build_summary.h"
#include "lab/balance/phase3_build_resolver.h"
#include "services/saves/state_factory.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr char kFormalSource[] = "formal_chapter_1_content_ids_only";
// Binds the bundle, not the caller: run_suite may be asked for another number, but then the run is
// not a formal one.
constexpr int64_t kFormalSamples = 300;
// _gradient_ok reads the summaries at the places 0 to 3, so this number and its comparisons belong
// together.
constexpr size_t kBuilds = 4;

// Turns reals that are as good as whole into integers; others stay, and no report takes them.
Value with_whole_numbers(const Value& value) {
  if (value.is_real()) {
    const double real = value.as_real();
    // The tolerance grows with the number, as the precision of a real does. At 3.00001 it is about
    // 0.00003, so the value becomes 3, while 3.5 stays a real.
    const double tolerance = std::max(1e-5, 1e-5 * std::abs(real));
    // The bound of 2^63 keeps the cast within int64_t, beyond which it would be undefined.
    // Infinities and NaN fail these comparisons and stay reals.
    const bool is_whole = real - std::floor(real) < tolerance && std::abs(real) < 0x1p63;
    return is_whole ? Value(static_cast<int64_t>(real)) : value;
  }
  Value result = value;
  // The test for an array stands in the loop's condition, so other values skip the loop and come
  // back as they were copied.
  for (size_t i = 0; value.is_array() && i < value.size(); ++i) {
    result.set(i, with_whole_numbers(value[i]));
  }
  for (const auto& [name, member] : value.members()) result.set(name, with_whole_numbers(member));
  return result;
}

// The report of a suite that could not begin.
Value failed_report(const Value& bundle, const std::string& reason) {
  // Builds and samples are empty lists rather than absent, so that readers can loop over them. The
  // names go through to_text because the bundle may have failed its checks and hold anything
  // there.
  return Object{{"schema_version", Phase3BalanceRunner::BALANCE_SCHEMA_VERSION},
                {"status", "FAIL"},
                {"formal_run", false},
                {"balance_version", bundle["balance_version"].to_text()},
                {"test_suite_id", bundle["test_suite_id"].to_text()},
                {"builds", Value::array()},
                {"samples", Value::array()},
                {"failures", Value::array({reason})}};
}

// Tells all that is wrong with the builds, and what is known of them.
Value failed_audit(const Value& bundle, const Value& audit) {
  Value report =
      failed_report(bundle, "build source audit failed: " + TextFormat::joined(audit["errors"]));
  // Set only when the audit itself failed. A report that failed at another step before the battles
  // has no such field.
  report.set("source_audit_status", "FAIL");
  report.set("source_trace_hash", audit["source_trace_hash"]);
  report.set("source_trace_rows", audit["rows"]);
  return report;
}

// Names the battles that can't be trusted; a long list says no more than its beginning.
Value failures_of(const Value& samples) {
  Value failures = Value::array();
  for (const Value& sample : samples) {
    // After the limit of 100 is reached the loop goes on but adds nothing, so the list keeps the
    // earliest failures in the order of the samples.
    if (sample.flag("valid") || failures.size() >= Phase3BalanceRunner::MAX_REPORTED_FAILURES) {
      continue;
    }
    // Sample 7 of a build "a" begins with "a/0007".
    failures.push(TextFormat::fill("%s/%04d · %s",
                                   {sample["build_id"], sample["sample_index"], sample["error"]}));
  }
  return failures;
}

// One hash for everything that happened, to compare whole runs by.
std::string hash_of(const Value& samples) {
  // Each sample becomes a list of seven values without names, so the order of the names below is
  // part of the hash, as is the order of the samples. Changing either makes the hashes of older
  // runs useless for comparison.
  Value list = Value::array();
  for (const Value& sample : samples) {
    Value hashes = Value::array();
    for (const char* name : {"build_id", "sample_index", "seed", "input_hash", "event_hash",
                             "final_state_hash", "result_hash"}) {
      hashes.push(sample[name]);
    }
    list.push(hashes);
  }
  return CanonicalJson::hash(list);
}

}  // namespace

// Takes numbers as other programs write them: 3.0 is 3.
Value Phase3BalanceRunner::load_bundle(const std::string& path) {
  const FileText file = host().resources->read(path);
  if (!file.ok()) return failure("balance bundle is missing: " + path);
  const Json::Parsed parsed = Json::parse(file.text.as_text());
  if (!parsed.value.is_object()) return failure("balance bundle must be a JSON object");
  // Done before anything is checked or hashed, so that 1 and 1.0 in the file lead to the same
  // bundle. run_suite doesn't repeat it for a bundle from elsewhere.
  return Object{{"ok", true}, {"bundle", with_whole_numbers(parsed.value)}};
}

// The checks go from the frame to the content and then to the hash, and each returns at once on a
// fault. No battle is fought until all have passed.
Value Phase3BalanceRunner::run_suite(const ContentDB& content, const Value& raw_bundle,
                                     int64_t requested_samples, bool replay_every_sample,
                                     const Progress& progress) {
  const std::string invalid = _validate_bundle(raw_bundle);
  if (!invalid.empty()) return failed_report(raw_bundle, invalid);
  // Stands before the audit, which looks up the pieces of the builds in the content.
  if (!content.is_loaded()) {
    return failed_report(raw_bundle, "ContentDB must be loaded before balance sampling");
  }
  const Value audit = Phase3BuildResolver::resolve_bundle(content, raw_bundle);
  if (!audit.flag("ok")) return failed_audit(raw_bundle, audit);
  // From here on the resolved bundle counts, whose builds also carry the units and final stats.
  // The raw one serves only for reports of failure.
  const Value bundle = audit["bundle"];
  // Because the resolved builds are hashed, balance_hash changes also when the content gives the
  // prince other stats, even if the file of builds stays the same.
  const Value hashed = CanonicalJson::sha256(bundle);
  if (!hashed.flag("ok")) {
    return failed_report(raw_bundle,
                         TextFormat::fill("balance bundle could not be hashed at %s: %s",
                                          {hashed.text("path"), hashed.text("error")}));
  }

  const int64_t formal_samples = bundle.integer("formal_sample_count");
  // Zero and negative requests mean the bundle's own number, so the default of -1 gives a formal
  // run.
  const int64_t samples_per_build = requested_samples > 0 ? requested_samples : formal_samples;
  Value summaries = Value::array();
  Value samples = Value::array();
  for (const Value& build : bundle["builds"]) {
    // Kept apart from the samples of the whole suite, because a summary must see one build alone.
    Value own_samples = Value::array();
    for (int64_t i = 0; i < samples_per_build; ++i) {
      const Value sample =
          BalanceSample::_run_sample(content, bundle, build, i, replay_every_sample);
      own_samples.push(sample);
      samples.push(sample);
      // An empty std::function throws when called, and the default is an empty one.
      if (progress) progress(sample);
    }
    summaries.push(BuildSummary::_summarize_build(build, own_samples));
  }

  // Only the number decides, so asking for 300 outright is as formal as leaving the request out.
  const bool is_formal = samples_per_build == formal_samples;
  const bool gradient_pass = _gradient_ok(summaries);
  const bool prepared_coverage = _prepared_coverage(bundle["builds"]);
  const bool passes = gradient_pass && prepared_coverage &&
                      std::all_of(summaries.begin(), summaries.end(), [](const Value& summary) {
                        // A single anomaly in any build fails the suite, even if its win rate
                        // meets the target.
                        return summary.flag("target_pass") && summary.integer("anomaly_count") == 0;
                      });
  // With four builds, 300 samples each make a total of 1200 and can give "PASS". With 20 each the
  // best result is "SMOKE_PASS".
  return Object{{"schema_version", BALANCE_SCHEMA_VERSION},
                {"status", !passes     ? "FAIL"
                           : is_formal ? "PASS"
                                       : "SMOKE_PASS"},
                {"formal_run", is_formal},
                {"game_version", StateFactory::DEFAULT_GAME_VERSION},
                {"battle_rules_version", BATTLE_RULES_VERSION},
                {"rng_rules_version", RngService::RNG_RULES_VERSION},
                {"content_version", content.get_content_version()},
                {"content_hash", content.get_content_hash()},
                {"balance_version", bundle["balance_version"].to_text()},
                {"test_suite_version", bundle["test_suite_version"]},
                {"balance_hash", hashed["hash"]},
                {"balance_changes",
                 bundle.has("balance_changes") ? bundle["balance_changes"] : Value::array()},
                {"test_suite_id", bundle["test_suite_id"]},
                {"seed_derivation", bundle["seed_derivation"].to_text()},
                {"samples_per_build", samples_per_build},
                {"total_samples", samples.size()},
                {"replay_every_sample", replay_every_sample},
                {"source_audit_status", "PASS"},
                {"source_trace_hash", audit["source_trace_hash"]},
                {"source_trace_rows", audit["rows"]},
                {"prepared_flag_coverage", prepared_coverage},
                {"gradient_pass", gradient_pass},
                {"suite_hash", hash_of(samples)},
                {"builds", summaries},
                {"samples", samples},
                {"failures", failures_of(samples)}};
}

// Looks at the frame; the builds themselves are audited with the content.
std::string Phase3BalanceRunner::_validate_bundle(const Value& bundle) {
  // A missing version reads as -1 and so fails like a wrong one.
  if (bundle.integer("schema_version", -1) != BALANCE_SCHEMA_VERSION) {
    return "balance schema_version must be 1";
  }
  if (bundle.integer("battle_rules_version", -1) != BATTLE_RULES_VERSION) {
    return "battle_rules_version must remain 1";
  }
  if (bundle.text("test_suite_id").empty() || bundle.text("encounter_id").empty()) {
    return "test_suite_id and encounter_id are required";
  }
  if (bundle.integer("test_suite_version") <= 0) return "test_suite_version must be positive";
  if (bundle.text("source_policy") != kFormalSource) {
    return "formal Chapter 1 source policy is required";
  }
  if (bundle.has("balance_changes") && !bundle["balance_changes"].is_array()) {
    return "balance_changes must be an array";
  }
  if (bundle.integer("formal_sample_count") != kFormalSamples) {
    return "formal sample count must be exactly 300 per build";
  }
  const Value builds = bundle["builds"];
  if (!builds.is_array() || builds.size() != kBuilds) {
    return "exactly four versioned builds are required";
  }
  std::set<std::string> ids;
  for (const Value& build : builds) {
    if (!build.is_object()) return "every build must be an object";
    const std::string& id = build.text("build_id");
    // insert tells in second whether the id was new, so one test both remembers the id and finds a
    // duplicate.
    if (id.empty() || !ids.insert(id).second || build.integer("build_version") <= 0) {
      return "build IDs must be unique and versioned";
    }
    if (!BuildSummary::is_bp_range(build["expected_win_rate_bp"]) ||
        build["prince_skill_ids"].empty()) {
      return id + " has an incomplete target or source loadout";
    }
    // Gates are optional: without any there is nothing to loop over, but each one given must be a
    // proper range.
    for (const auto& [category, range] : build["damage_share_gates_bp"].members()) {
      if (!BuildSummary::is_bp_range(range)) return id + " has a malformed damage-share gate";
    }
  }
  return "";
}

// Leaves open which of B and C is the stronger.
bool Phase3BalanceRunner::_gradient_ok(const Value& summaries) {
  // Guards the fixed places read below.
  if (summaries.size() != kBuilds) return false;
  const auto rate = [&](size_t build) { return summaries[build].integer("win_rate_bp", -1); };
  // The places are those in the bundle, so the builds must stand there in the order A, B, C, D;
  // their ids are not looked at. Rates of 2000, 5000, 4000 and 5000 pass, as B may equal D. A must
  // stay strictly below both B and C.
  return rate(0) < rate(1) && rate(1) <= rate(3) && rate(0) < rate(2) && rate(2) <= rate(3);
}

// Wants to see both ways in which the pursuer's soldiers come.
bool Phase3BalanceRunner::_prepared_coverage(const Value& builds) {
  const auto is_prepared = [](const Value& build) { return build.flag("first_pursuer_prepared"); };
  // With no builds any_of is false, so an empty list counts as not covered.
  return std::any_of(builds.begin(), builds.end(), is_prepared) &&
         !std::all_of(builds.begin(), builds.end(), is_prepared);
}
