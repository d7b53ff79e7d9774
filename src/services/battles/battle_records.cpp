/*
 * Carries a battle's record from its input to the receipt that is left of it, and holds it
 * together by hashes. A prepared record is made from the battle input and the run; the
 * simulation's response turns it into a resolved one with a hash for each part in kHashedParts;
 * the verifying methods work the same hashes out again and compare. Two methods bring the outcome
 * back into the run: the state of the battle's random stream and the charges spent.
 * `compact_archive` cuts down the records that the run no longer points to.
 */
#include "services/battles/battle_records.h"

#include <algorithm>
#include <initializer_list>
#include <map>
#include <set>
#include <string_view>

#include "core/canonical_json.h"
#include "core/failure.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/builds/frozen_records.h"

namespace {

constexpr auto& field_or = FrozenRecords::field_or;

// The first name that is there wins, even if its value is null; the answer is null when none is
// there.
Value first_member(const Value& document, std::initializer_list<const char*> names) {
  for (const char* name : names) {
    if (document.has(name)) return document[name];
  }
  return {};
}

// The parts of a resolved record, each with the name of its hash.
constexpr std::pair<const char*, const char*> kHashedParts[] = {
    {"events", "event_hash"}, {"final_state", "final_state_hash"}, {"result", "result_hash"}};

// Whether a record's input is the one whose hash it names.
Value verify_input(const Value& record) {
  const Value snapshot = record["input_snapshot"];
  if (!snapshot.is_object()) {
    return step_failure("invalid_battle_record", "resolved battle input snapshot is missing");
  }
  const std::string hash = BattleRecords::_input_hash(snapshot);
  if (hash.empty() || hash != record.text("input_hash")) {
    return step_failure("battle_hash_mismatch", "saved input_hash does not match its snapshot");
  }
  return Object{{"ok", true}};
}

// The battles that a run still points to: the current one and those that end the chapters.
std::set<std::string> preserved_battle_ids(const Value& run) {
  // A battle named here keeps its full record in `compact_archive`, so a new place in the run that
  // points to a battle belongs in this list.
  const Value chapter = run["chapter1"];
  return {run["battle_in_progress"].text("battle_id"),
          chapter.text("day7_pursuer_battle_id"),
          chapter["exploration"].text("active_battle_session_id"),
          run["chapter2"]["pursuer"].text("battle_id"),
          run["chapter3"]["pursuer"].text("battle_id"),
          run["campaign"]["final_challenge"].text("battle_id")};
}

}  // namespace

// Leaves out input_hash, because a hash cannot cover itself. Callers take an empty answer as a
// failure.
std::string BattleRecords::_input_hash(Value battle_input) {
  battle_input.erase("input_hash");
  return CanonicalJson::hash(battle_input);
}

// The seed and the RNG rules come from the run, not from the input; `_validate_input_snapshot` is
// where the two are compared. Most missing fields get a default here and are not refused.
Value BattleRecords::_make_prepared_record(const Value& battle_input, const Value& run) {
  return Object{{"schema_version", BATTLE_RECORD_SCHEMA_VERSION},
                {"battle_id", field_or(battle_input, "battle_id", "")},
                {"battle_rules_version",
                 field_or(battle_input, "battle_rules_version", BATTLE_RULES_VERSION)},
                {"event_format_version",
                 field_or(battle_input, "event_format_version", DEFAULT_EVENT_FORMAT_VERSION)},
                {"status", "prepared"},
                {"run_seed", run["run_seed"]},
                {"rng_rules_version", field_or(run, "rng_rules_version", -1)},
                {"input_snapshot", battle_input},
                {"input_hash", field_or(battle_input, "input_hash", "")},
                {"battle_rng_start", field_or(battle_input, "battle_rng_start", Object{})}};
}

Value BattleRecords::_make_resolved_record(const Value& prepared, const Value& response) {
  constexpr const char* kStep = "invalid_simulation_result";
  Value final_state = first_member(response, {"final_state", "final_snapshot"});
  // The state may also lie within the summary, which is looked at last.
  if (final_state.is_null()) final_state = response["summary"]["final_state"];
  const Value rng_end =
      first_member(response, {"battle_rng_end", "rng_final_snapshot", "battle_rng_snapshot"});

  Value record = prepared;
  record.set("status", "resolved");
  record.set("events", first_member(response, {"events", "event_sequence"}));
  record.set("final_state", final_state);
  record.set("result", first_member(response, {"result", "summary"}));
  if (!record["events"].is_array()) {
    return step_failure(kStep, "simulation result must contain an event array");
  }
  if (!final_state.is_object()) {
    return step_failure(kStep, "simulation result must contain final_state");
  }
  if (!record["result"].is_object()) {
    return step_failure(kStep, "simulation result must contain result or summary");
  }
  if (!rng_end.is_object()) {
    return step_failure(kStep, "simulation result must contain the final battle RNG state");
  }
  for (const auto& [part, hash_name] : kHashedParts) {
    const Value hashed = CanonicalJson::sha256(record[part]);
    if (!hashed.flag("ok")) {
      return step_failure("non_canonical_simulation_result",
                          hashed.text_or("error", "simulation result is not canonical"));
    }
    record.set(hash_name, hashed["hash"]);
  }
  // Playback refuses a record in which this second name differs from event_hash.
  record.set("event_sequence_hash", record["event_hash"]);
  record.set("battle_rng_end", rng_end);
  if (response["metrics"].is_object()) record.set("metrics", response["metrics"]);
  // The input comes last: a prepared record whose snapshot does not match its hash gives a failure
  // instead of a resolved record.
  const Value verified = verify_input(record);
  return verified.flag("ok") ? Object{{"ok", true}, {"record", record}} : verified;
}

// Looks at the shape first, then at the hashes of kHashedParts, then at the input; the first that
// does not fit is the answer.
Value BattleRecords::_verify_resolved_record(const Value& record) {
  if (!record["events"].is_array() || !record["final_state"].is_object() ||
      !record["result"].is_object()) {
    return step_failure("invalid_battle_record", "resolved battle payload is incomplete");
  }
  for (const auto& [part, hash_name] : kHashedParts) {
    const Value hashed = CanonicalJson::sha256(record[part]);
    if (!hashed.flag("ok") || hashed.text("hash") != record.text(hash_name)) {
      return step_failure("battle_hash_mismatch",
                          TextFormat::fill("saved %s does not match its payload", {hash_name}));
    }
  }
  return verify_input(record);
}

Value BattleRecords::_normalize_battle_input(const Value& battle_input) {
  const Value snapshot = battle_input["battle_rng_snapshot"];
  // An input that already has battle_rng_start, or has no snapshot to move there, comes back
  // unchanged.
  if (battle_input.has("battle_rng_start") || !snapshot.is_object()) return battle_input;
  Value normal = battle_input;
  normal.set("battle_rng_start", snapshot);
  normal.erase("battle_rng_snapshot");
  // The name of the field is part of what is hashed, so moving the state changes the hash. If none
  // can be made, the old one stays, and `_validate_input_snapshot` refuses the input.
  if (const std::string hash = _input_hash(normal); !hash.empty()) normal.set("input_hash", hash);
  return normal;
}

Value BattleRecords::_validate_input_snapshot(const Value& battle_input, const Value& run) {
  if (!has_supported_rules(battle_input)) {
    return step_failure("unsupported_battle_rules",
                        "battle input requires a supported rules version from 1 through 5");
  }
  // The tests are worked out while the list is built, so none may rely on one before it; the loop
  // reports the first that fails.
  const std::pair<bool, const char*> tests[] = {
      {battle_input.integer("event_format_version", -1) > 0,
       "event_format_version must be positive"},
      {RngService::is_valid_context_id(battle_input.text("battle_id")),
       "battle_id must be a stable ID"},
      {battle_input["run_seed"].to_text() == run["run_seed"].to_text(),
       "battle input seed does not match RunState"},
      {battle_input["rng_rules_version"] == run["rng_rules_version"],
       "battle input RNG rules do not match RunState"},
      {battle_input["battle_rng_start"].is_object(), "battle input requires battle_rng_start"}};
  for (const auto& [holds, error] : tests) {
    if (!holds) return step_failure("invalid_input", error);
  }
  const std::string hash = _input_hash(battle_input);
  if (hash.empty() || hash != battle_input.text("input_hash")) {
    return step_failure("input_hash_mismatch", "battle input hash is missing or invalid");
  }
  return Object{{"ok", true}};
}

bool BattleRecords::_apply_rng_end_to_run(Value& run, const Value& record, RngService* rng) {
  const Value end = record["battle_rng_end"];
  Value streams = run["rng_streams"]["streams"];
  if (!end.is_object() || !streams.is_array()) return false;
  const std::string& battle_id = record.text("battle_id");
  Value stream = end;
  // The name and the battle's id are set here whatever the end state says, so that the key below
  // is the one of this battle.
  stream.set("stream_name", RngService::STREAM_BATTLE);
  stream.set("stable_context_id", battle_id);
  const auto key_of = [](const Value& stream) {
    return stream.text("stream_name") + RngService::STREAM_KEY_SEPARATOR +
           stream.text("stable_context_id");
  };
  const std::string key = key_of(stream);
  const auto* const known = std::ranges::find(streams, key, key_of);
  // When the run has no such stream, the search ends behind the last one and the index is the
  // count: with 3 streams the new one goes to index 3.
  streams.set(static_cast<size_t>(known - streams.begin()), stream);
  // This is the order of the whole keys. Streams of one name share the start of their keys, so
  // their ids alone decide.
  const auto comes_before = [&](const Value& left, const Value& right) {
    return left.text("stream_name") == right.text("stream_name")
               ? left.text("stable_context_id") < right.text("stable_context_id")
               : key_of(left) < key_of(right);
  };
  if (!std::is_sorted(streams.begin(), streams.end(), comes_before)) streams.sort(comes_before);
  run.set("rng_streams", "streams", streams);
  if (!rng) return true;
  Xoshiro128SS* const live = rng->get_stream(RngService::STREAM_BATTLE, battle_id);
  // A false answer from here comes after the run was changed.
  return live && live->restore_state_hex(stream["state"], stream.integer("raw_draw_count", -1));
}

// Notes for each source how many charges its passive has spent. The count replaces the one noted
// before and is not added to it.
bool BattleRecords::apply_passive_charge_usage(Value& chapter, const Value& record) {
  constexpr std::string_view kRunLimited = ":run_limited";
  std::map<std::string, std::string> sources;  // by the passive's instance id
  for (const Value& unit : record["input_snapshot"]["teams"]["player"]) {
    for (const auto& [instance, passive] : unit["passives"].members()) {
      sources[instance] = passive.text("source_id");
    }
  }
  Value used = chapter["prince"]["passive_charges_used"].as_object();
  bool changed = false;
  for (const Value& unit : record["final_state"]["teams"]["player"]) {
    const Value state = unit["passive_state"];
    for (const auto& [name, value] : state.members()) {
      // With "p1:run_limited" true, the instance is "p1" and its count stands under "p1:uses".
      if (!name.ends_with(kRunLimited) || !value.as_bool()) continue;
      const std::string instance = name.substr(0, name.size() - kRunLimited.size());
      const std::string source = sources[instance];
      const int64_t spent = std::max<int64_t>(0, state.integer(instance + ":uses"));
      // A passive that the input did not know has no source and is passed over. The default -1
      // differs from any count, which is 0 or more, so a source first seen with 0 is noted too.
      if (source.empty() || used.integer(source, -1) == spent) continue;
      used.set(source, spent);
      changed = true;
    }
  }
  if (changed) chapter.set("prince", "passive_charges_used", used);
  return changed;
}

// Keeps the hashes, the result and the number of events, but not the events, the final state or
// the input. With the status archived it can no longer be played back, since playback takes only
// resolved records.
Value BattleRecords::archive_receipt(const Value& record) {
  const Value events = record["events"];
  const Value result = record["result"];
  return Object{{"schema_version", field_or(record, "schema_version", 1)},
                {ARCHIVE_RECEIPT_KEY, true},
                {"battle_id", field_or(record, "battle_id", "")},
                {"battle_rules_version", field_or(record, "battle_rules_version", 0)},
                {"status", "archived"},
                {"input_hash", field_or(record, "input_hash", "")},
                {"event_hash", field_or(record, "event_hash", "")},
                {"final_state_hash", field_or(record, "final_state_hash", "")},
                {"result_hash", field_or(record, "result_hash", "")},
                {"event_count", events.is_array() ? events.size() : 0},
                {"result", result.is_object() ? result : Object{{"code", ""}}}};
}

bool BattleRecords::compact_archive(Value& run) {
  const std::set<std::string> preserved = preserved_battle_ids(run);
  bool changed = false;
  for (const auto& [id, record] : run["generated_results"]["battles"].members()) {
    // Receipts are passed over, so a second call on the same run finds nothing left to do and
    // answers false.
    if (!record.is_object() || record.flag(ARCHIVE_RECEIPT_KEY) || preserved.contains(id)) continue;
    run.set("generated_results", "battles", id, archive_receipt(record));
    changed = true;
  }
  return changed;
}

bool BattleRecords::has_failed(const Value& record) {
  return Is::one_of(record["result"]["code"], {"simulation_failed", "sim_failed"});
}

bool BattleRecords::has_supported_rules(const Value& battle) {
  return std::ranges::count(SUPPORTED_BATTLE_RULES, battle.integer("battle_rules_version", -1)) > 0;
}
