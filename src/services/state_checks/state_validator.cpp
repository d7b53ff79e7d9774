/*
 * Gathers everything wrong with a run or meta document into one array of messages, which the
 * `Faults` objects and the static methods share, so that a failed check seldom stops the ones
 * after it. `validate` looks at the envelope, then at the content by kind, and then compares the
 * document with the last canonical one of that kind. Runs kept inside a meta document come back to
 * `_validate_run`, which remembers its findings. The remembered results and the accepted documents
 * are static and outlast the call, so what is remembered for a value must depend on that value
 * alone.
 */
#include "services/state_checks/state_validator.h"

#include <algorithm>
#include <map>
#include <set>

#include "core/canonical_json.h"
#include "core/is.h"
#include "core/memo.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/state_checks/campaign_checks.h"
#include "services/state_checks/chapter1_state_checks.h"
#include "services/stories/beggar_quest_rules.h"
#include "sim/rng/rng_service.h"

namespace {

// Takes over what others have found.
void append(const Value& more, const Faults& faults) {
  // These messages are already complete, so callers pass a `Faults` without a prefix; one with a
  // prefix would put a second path in front of them.
  for (const Value& error : more) faults.report(error.as_text());
}

// Examines what every document begins with.
void check_envelope(const std::string& kind, const Value& document, const Faults& faults) {
  // `validate` examines no content for an unknown kind. Without this test, a document whose
  // state_kind repeats the same unknown word would pass the comparison below and get through on
  // its envelope alone.
  faults.require(kind == "run" || kind == "meta", "unknown state kind");
  faults.require(document["schema_version"] == StateValidator::SCHEMA_VERSION,
                 "unsupported schema_version");
  faults.require(document["state_kind"] == kind, "state_kind mismatch");
  faults.require_each(document, {"game_version", "timestamp", "checksum"}, Is::text,
                      "%s must be a string");
  faults.require(Is::not_negative(document["save_generation"]),
                 "save_generation must be non-negative");
}

// Exchanges in special rooms can enhance a piece, wherever the prince keeps it.
void check_enhancements(const Value& instances, const Faults& faults) {
  // A piece may lack the field, so absence passes and just a value that is there gets tested.
  for (const Value& instance : instances) {
    faults.require(
        !instance.has("special_enhancement") || Is::not_negative(instance["special_enhancement"]),
        "equipment special_enhancement must be a nonnegative integer");
  }
}

// Examines what a run keeps from its first day on.
void check_identity(const Value& run, const std::string& seed, const Faults& faults) {
  faults.require_each(run, {"run_id", "content_version", "content_hash", "run_seed"},
                      Is::filled_text, "run.%s must be a non-empty string");
  faults.require(Is::positive(run["rng_rules_version"]),
                 "run.rng_rules_version must be a positive integer");
  // The run must already store the canonical form. The test for an empty seed is needed because an
  // empty run_seed would otherwise equal an empty canonical seed and pass.
  faults.require(!seed.empty() && run["run_seed"] == seed,
                 "run.run_seed must be canonical 128-bit hexadecimal");
  faults.require(Is::hash(run["content_hash"]),
                 "run.content_hash must be 64 lowercase hexadecimal characters");
}

// Whether random streams can go on from a checkpoint; most saves leave it as it was.
bool can_import(const Value& checkpoint) {
  static Memo<bool> known;
  // The import is tried on a temporary service, so the check changes no streams in use, and its
  // outcome is kept under the checkpoint's value.
  return known.of(checkpoint,
                  [&] { return RngService().import_state(checkpoint) == RngService::Status::kOk; });
}

// Examines the checkpoint of the run's random streams.
void check_streams(const Value& run, const std::string& seed, const Faults& faults) {
  const Value checkpoint = run["rng_streams"];
  // An empty object fails as well. Leaving here gives one message instead of a further one for
  // each field that cannot be read.
  if (!faults.require(checkpoint.is_object() && !checkpoint.empty(),
                      "run.rng_streams must be an object")) {
    return;
  }
  // The comparison uses the canonical seed from `run_errors`, not the text in the run, so a
  // checkpoint that repeats a seed in the wrong form is reported too.
  faults.require(checkpoint["run_seed"].to_text() == seed,
                 "run.rng_streams.run_seed must match run.run_seed");
  // The two defaults differ on purpose: if both versions are missing, -1 is compared with -2 and
  // the check fails, where equal defaults would let it pass.
  faults.require(
      checkpoint.integer("rng_rules_version", -1) == run.integer("rng_rules_version", -2),
      "run.rng_streams.rng_rules_version must match run.rng_rules_version");
  faults.require(checkpoint.text("derivation_id") == RngService::DERIVATION_ID,
                 "run.rng_streams.derivation_id is unsupported");
  faults.require(can_import(checkpoint), "run.rng_streams is not a valid RNG checkpoint");
}

void check_results(const Value& results, const Faults& faults) {
  if (!faults.require(results.is_object(), "run.generated_results must be an object")) return;
  faults.require_each(results, {"events", "explorations", "rewards", "upgrades", "battles"},
                      Is::object, "run.generated_results.%s must be an object");
}

// Examines the quest of the beggars, and the blessing from an earlier one.
void check_beggars(const Value& flags, const std::string& run_id, const Faults& faults) {
  // A run without the quest passes. One that has it must hold progress that fits this run's ID,
  // which is why the ID is handed in.
  if (flags.has(BeggarQuestRules::QUEST_KEY)) {
    const Value quest = flags[BeggarQuestRules::QUEST_KEY];
    faults.require(BeggarQuestRules::validate_progress(quest, run_id).flag("ok"),
                   "invalid beggar quest identity");
  }
  if (flags.has(BeggarQuestRules::BLESSING_KEY)) {
    const Value blessing = flags[BeggarQuestRules::BLESSING_KEY];
    // An empty object passes as a blessing that is not there; anything in it must be valid for
    // this run's ID. The test for an object comes first, so that `_valid_blessing` is not asked
    // about other values.
    faults.require(blessing.is_object() &&
                       (blessing.empty() || BeggarQuestRules::_valid_blessing(blessing, run_id)),
                   "invalid beggar blessing identity");
  }
}

// Everything in a run but its envelope and its ledger.
Value run_errors(const Value& run) {
  // The array is new for each examination because `_validate_run` remembers it under the run.
  // Nothing but the run may influence what is put in here, or a remembered result would be wrong
  // for the next caller.
  Value errors = Value::array();
  const Faults faults(errors);
  const Value chapter = run["chapter1"];
  const Value flags = chapter["flags"];
  const Value disguises = flags["special_disguise_count"];
  // The count may be missing; if present, 0, 1 and 2 pass and 3 fails. `Is::not_negative` goes
  // first, so `as_int` is applied just to a value that passed it.
  faults.require(!flags.has("special_disguise_count") ||
                     (Is::not_negative(disguises) && disguises.as_int() <= 2),
                 "special_disguise_count must be between zero and two");
  // Equipment lies in two places, the inventory and the loot not yet taken from an exploration,
  // and both must keep the same rule.
  check_enhancements(chapter["inventory"]["equipment_instances"], faults);
  check_enhancements(chapter["exploration"]["pending_loot"]["equipment_instances"], faults);

  // Worked out once, so that the run's own seed and the one in its checkpoint are measured against
  // the same canonical text.
  const std::string seed = RngService::canonicalize_run_seed(run.text("run_seed"));
  check_identity(run, seed, faults);
  check_streams(run, seed, faults);
  check_results(run["generated_results"], faults);
  faults.require(Is::positive(run["battle_rules_version"]),
                 "run.battle_rules_version must be a positive integer");
  // The key must be present even when no battle is on: null says that there is none, while a
  // missing key is a fault. `_validate_battle_record` then accepts null without further checks.
  if (faults.require(run.has("battle_in_progress"),
                     "run.battle_in_progress must be explicit and nullable")) {
    StateValidator::_validate_battle_record(run["battle_in_progress"], run, errors);
  }
  if (faults.require(run.has("chapter1"), "run.chapter1 must be explicit")) {
    append(Chapter1StateChecks::validate(chapter)["errors"], faults);
  }
  append(CampaignChecks::validate(run), faults);
  append(CycleProgressionRules::validate_run(run), faults);
  check_beggars(flags, run["run_id"].to_text(), faults);
  return errors;
}

// Examines the ledger's entries, each of which counts once.
void check_applied_and_pending(const Value& transactions, const Faults& faults) {
  const Value applied = transactions["applied_ids"];
  const Value pending = transactions["pending"];
  std::set<std::string> accepted;
  if (faults.require(applied.is_array(), "meta.transactions.applied_ids must be an array")) {
    for (const Value& id : applied) {
      const std::string& name = id.as_text();
      // The tests are chained, so an ID gets at most one message, and one that fails is not
      // inserted. With valid IDs in the order a, c, b, d, just b is reported, since d is still
      // compared with c. Uniqueness comes before order because a repeat of the largest ID would
      // otherwise be reported as badly sorted.
      if (faults.require(RngService::is_valid_context_id(name),
                         "meta transaction IDs must be stable strings") &&
          faults.require(!accepted.contains(name), "meta transaction IDs must be unique") &&
          faults.require(accepted.empty() || name > *accepted.rbegin(),
                         "meta transaction IDs must be stored in stable sorted order")) {
        accepted.insert(name);
      }
    }
  }
  if (!faults.require(pending.is_object(), "meta.transactions.pending must be an object")) return;
  // This needs the set filled above: an ID found there has already been counted, and a pending
  // record under it could count the same transaction again.
  for (const auto& [id, record] : pending.members()) {
    if (faults.require(RngService::is_valid_context_id(id),
                       "meta pending transaction IDs must be stable strings")) {
      faults.require(!accepted.contains(id), "meta transaction cannot be both applied and pending");
    }
    faults.require(record.is_object(), "meta pending transaction records must be objects");
  }
}

}  // namespace

// Examines the envelope, then the kind, and at last whether all of it can be written.
Value StateValidator::validate(const std::string& kind, const Value& document) {
  Value errors = Value::array();
  const Faults faults(errors);
  check_envelope(kind, document, faults);
  if (kind == "run") {
    _validate_run(document, errors);
    // This stands outside `_validate_run`, so it is applied to a run document itself and not by
    // this path to the runs inside a meta document.
    append(LegacyProgress::validate(document), faults);
  } else if (kind == "meta") {
    _validate_meta(document, errors);
  }
  // Each document has most of its parts in common with the one before.
  static auto& accepted = *new std::map<std::string, Value>;
  // The document last accepted under this kind serves as the basis for comparison; runs and meta
  // documents are kept apart, since they have little in common. The map is allocated and not
  // freed, so it is not destroyed at program exit.
  const Value canonical = CanonicalJson::validate_value(document, accepted[kind]);
  const bool can_be_saved = canonical.flag("ok");
  if (!can_be_saved) {
    faults.report("not serializable: " + canonical.text_or("error", "unknown") + " at " +
                  canonical.text_or("path", "$"));
  }
  const bool requires_rewrite = !can_be_saved || canonical.flag("requires_rewrite");
  // Just a document that is already canonical may become the next basis. Errors in its content do
  // not matter here, because they say nothing about how it is written.
  if (!requires_rewrite) accepted[kind] = document;
  // The two answers are independent: a document can be ok and still need a rewrite. One that
  // cannot be serialized is not ok and is marked for a rewrite too.
  return Object{
      {"ok", errors.empty()}, {"errors", errors}, {"canonical_requires_rewrite", requires_rewrite}};
}

// Remembers the last runs, since a profile shows the same ones again with each save.
void StateValidator::_validate_run(const Value& run, Value& errors) {
  static Memo<Value, 6> known;
  // The messages are remembered, not merely whether there were some, and are appended on each
  // call. A faulty run that is met again therefore still reports all its faults to the new list.
  append(known.of(run, [&] { return run_errors(run); }), Faults(errors));
}

// Examines the battle that a run is in; how it was fought is told by its hashes.
void StateValidator::_validate_battle_record(const Value& record, const Value& run, Value& errors) {
  if (record.is_null()) return;
  // The prefix goes before each message, which is why those below begin with a space or a dot:
  // ".status must be prepared or resolved" becomes "run.battle_in_progress.status must be prepared
  // or resolved".
  const Faults own(errors, "run.battle_in_progress");
  if (!own.require(record.is_object(), " must be null or an object")) return;
  own.require(record["schema_version"] == 1, ".schema_version must be 1");
  own.require(RngService::is_valid_context_id(record.text("battle_id")),
              ".battle_id must be a stable string");
  // The comparison with the run waits until the version is a positive integer, so a missing one is
  // not reported twice, nor matched with one missing in the run.
  if (own.require(Is::positive(record["battle_rules_version"]),
                  ".battle_rules_version must be a positive integer")) {
    own.require(record["battle_rules_version"] == run["battle_rules_version"],
                ".battle_rules_version must match the run");
  }
  own.require(Is::positive(record["event_format_version"]),
              ".event_format_version must be a positive integer");
  own.require(Is::one_of(record["status"], {"prepared", "resolved"}),
              ".status must be prepared or resolved");
  own.require(record["run_seed"].is_text() && record["run_seed"] == run["run_seed"],
              ".run_seed must match the run");
  own.require(record["rng_rules_version"] == run["rng_rules_version"],
              ".rng_rules_version must match the run");
  const Value input = record["input_snapshot"];
  if (own.require(input.is_object() && !input.empty(),
                  ".input_snapshot must be a non-empty object")) {
    // The snapshot repeats these fields of the record, and both copies must agree. Equality alone
    // would not notice a field missing from both, so the values themselves are tested elsewhere,
    // on the record or the run.
    for (const char* field : {"battle_id", "battle_rules_version", "event_format_version",
                              "run_seed", "rng_rules_version", "input_hash", "battle_rng_start"}) {
      if (input[field] == record[field]) continue;
      own.report(".input_snapshot." + std::string(field) + " must match its battle record");
    }
  }
  own.require(Is::hash(record["input_hash"]),
              ".input_hash must be 64 lowercase hexadecimal characters");
  // The full path is passed because that method makes its own `Faults` and does not know the
  // prefix used here.
  _validate_rng_snapshot(record["battle_rng_start"], "run.battle_in_progress.battle_rng_start",
                         errors);
  // A prepared battle has no outcome to examine yet. From here on, events, hashes, result and
  // final random state are required.
  if (record.text("status") != "resolved") return;

  own.require(record["events"].is_array(), ".events must be an array when resolved");
  own.require_each(record, {"event_hash", "final_state_hash", "result_hash"}, Is::hash,
                   ".%s must be 64 lowercase hexadecimal characters when resolved");
  own.require(
      !record.has("event_sequence_hash") || record["event_sequence_hash"] == record["event_hash"],
      ".event_sequence_hash alias must match event_hash");
  own.require_each(record, {"final_state", "result"}, Is::object,
                   ".%s must be an object when resolved");
  _validate_rng_snapshot(record["battle_rng_end"], "run.battle_in_progress.battle_rng_end", errors);
}

void StateValidator::_validate_rng_snapshot(const Value& snapshot, const std::string& path,
                                            Value& errors) {
  const Faults own(errors, path);
  if (!own.require(snapshot.is_object(), " must be an object")) return;
  own.require(Is::filled_text(snapshot["algorithm"]), ".algorithm must be a non-empty string");
  own.require(Is::not_negative(snapshot["raw_draw_count"]),
              ".raw_draw_count must be a non-negative integer");
  const Value state = snapshot["state"];
  // The tests build on each other: first four entries, then eight lowercase hexadecimal digits in
  // each. If either fails, the return keeps the test for zeros from judging words that are
  // malformed.
  if (!own.require(state.is_array() && state.size() == 4, ".state must contain four words") ||
      !own.require(
          std::ranges::all_of(state, [](const Value& word) { return Is::lower_hex(word, 8); }),
          ".state words must be eight lowercase hexadecimal characters")) {
    return;
  }
  // One word that differs is enough: three times 00000000 followed by 00000001 passes.
  own.require(std::ranges::any_of(state, [](const Value& word) { return word != "00000000"; }),
              ".state cannot be all zero");
}

void StateValidator::_validate_meta(const Value& meta, Value& errors) {
  const Faults faults(errors);
  // The cycle may be missing, while permanent_state and transactions below must be there as
  // objects.
  if (meta.has("cycle")) _validate_cycle(meta["cycle"], errors);
  const Value permanent = meta["permanent_state"];
  if (faults.require(permanent.is_object(), "meta.permanent_state must be an object")) {
    faults.require(permanent["schema_version"] == 1,
                   "meta.permanent_state.schema_version must be 1");
    faults.require(permanent["values"].is_object(),
                   "meta.permanent_state.values must be an object");
  }
  const Value transactions = meta["transactions"];
  if (faults.require(transactions.is_object(), "meta.transactions must be an object")) {
    faults.require(transactions["schema_version"] == 1,
                   "meta.transactions.schema_version must be 1");
    check_applied_and_pending(transactions, faults);
  }
}
