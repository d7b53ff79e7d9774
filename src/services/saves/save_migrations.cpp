#include "services/saves/save_migrations.h"

#include <algorithm>
#include <charconv>
#include <initializer_list>
#include <iterator>
#include <string_view>

#include "core/text_format.h"
#include "services/battles/battle_records.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/expedition_skill_rules.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/special_room_runtime.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/exploration_archive_receipt.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/special_room_rules.h"
#include "services/saves/state_factory.h"
#include "services/saves/wave2_run_state.h"
#include "sim/rng/rng_service.h"

namespace {

const Value kDone = Object{{"ok", true}};

// Tells why a document cannot be brought up to date.
Value refuse(bool readonly, const std::string& error) {
  return Object{{"ok", false}, {"readonly", readonly}, {"error", error}};
}

// Gives a document what it did not have yet.
void add_missing(Value& document, const char* name, const Value& value) {
  if (!document.has(name)) document.set(name, value);
}

// Runs a change on the chapter, if the run has one.
template <class Change>
void change_chapter(Value& run, const Change& change) {
  Value chapter = run["chapter1"];
  if (!chapter.is_object()) return;
  change(chapter);
  run.set("chapter1", chapter);
}

// Brings the chapter to its current form, or begins one.
void renew_chapter(Value& run) {
  run.set("chapter1", Chapter1State::migrate_legacy(run["chapter1"]));
}

// Brings the chapter to its current form, if the run has one.
void renew_existing_chapter(Value& run) {
  if (run["chapter1"].is_object()) renew_chapter(run);
}

// Gives the first documents what every later one begins with.
void add_envelope(Value& document, const char* kind) {
  document.set("state_kind", kind);
  add_missing(document, "save_generation", 0);
  add_missing(document, "timestamp", "1970-01-01T00:00:00Z");
  add_missing(document, "game_version", "legacy-schema-0");
}

// Gives the first runs their archives and their random streams.
void begin_run(Value& run) {
  add_envelope(run, "run");
  add_missing(run, "generated_results", StateFactory::empty_results());
  const std::string& rules = run.text("rng_rules_version");
  const char* const end = rules.data() + rules.size();
  int64_t version = 0;
  if (const auto [read_to, error] = std::from_chars(rules.data(), end, version);
      !rules.empty() && error == std::errc() && read_to == end) {
    run.set("rng_rules_version", version);
  }
  if (run["run_seed"].is_text()) {
    add_missing(run, "rng_streams", RngService(run.text("run_seed")).export_state());
  }
}

// Gives the first profiles their ledgers.
Value begin_meta(Value& meta) {
  add_envelope(meta, "meta");
  add_missing(meta, "permanent_state", StateFactory::empty_permanent_state());
  add_missing(meta, "transactions", StateFactory::empty_transactions());
  return kDone;
}

// Ends the battles of the first rules, which nobody can go on with.
void reset_battles(Value& run) {
  run.set("battle_rules_version", 1);
  run.set("battle_in_progress", nullptr);
}

// Gives a run the world that it plays in.
void begin_chapter(Value& run) {
  if (!run.has("chapter1")) run.set("chapter1", Chapter1State::create());
}

// Gives the chapter a place for the receipts of what the player does.
void reset_feedback(Value& run) {
  change_chapter(run, [](Value& chapter) {
    chapter.set("interaction_feedback", InteractionFeedback::empty());
  });
}

// Gives a run its way through the chapters.
void begin_campaign(Value& run) {
  run.set("campaign", ChapterContext::create_campaign());
  run.set("chapter2", ChapterContext::create_chapter2());
  renew_chapter(run);
}

// Gives a run the story of the third chapter.
void begin_chapter3(Value& run) {
  run.set("chapter3", Chapter3State::create());
}

// Leaves only receipts of old battles, which used to be kept whole.
void compact_battles(Value& run) {
  BattleRecords::compact_archive(run);
}

// Opens the ledger of what the run earns, and that of the demons.
void begin_ledger(Value& run) {
  if (run["chapter1"]["prince"].is_object()) {
    run.set("chapter1", "prince", "demon_blessing_ids", Value::array());
    run.set("chapter1", "prince", "demon_health_cost", 0);
  }
  LegacyProgress::initialize(run, true);
}

// Spares a run that is under way the introduction.
void skip_intro(Value& run) {
  change_chapter(run, [](Value& chapter) { chapter.set("intro_seen", true); });
}

// Lets the rules that came with a version add what they need.
template <void (*kMigrate)(Value& chapter)>
void complete_chapter(Value& run) {
  change_chapter(run, kMigrate);
}

// Gives an expedition its ways out, its skills and the view of its last floor.
void complete_exits(Value& run) {
  change_chapter(run, [](Value& chapter) {
    ExplorationExitRules::migrate_chapter(chapter);
    Value exploration = chapter["exploration"];
    if (!exploration.is_object()) return;
    add_missing(exploration, "expedition_skills", ExpeditionSkillRules::empty());
    add_missing(exploration, "boss_floor_preview", Object{});
    chapter.set("exploration", exploration);
  });
}

// Leaves only receipts of old expeditions, which used to be kept whole.
void compact_explorations(Value& run) {
  ExplorationArchiveReceipt::compact_run(run);
  Wave2RunState::initialize(run);
}

// The runs that a profile keeps are fields of its cycle and of the journals in it. The run of a
// final battle is not among them: it stays as it was saved.
constexpr std::string_view kKeptRuns[] = {"terminal_run", "activation_run", "locked_run",
                                          "working_run", "target_run"};

// Migrates a run that a profile keeps. What is refused refuses the whole profile.
Value migrate_kept_run(Value& run) {
  const Value migrated = SaveMigrations::migrate("run", run);
  if (migrated.flag("ok")) run = migrated["document"];
  return migrated;
}

// Leaves only receipts of the old battles of a run that a profile keeps.
Value compact_kept_run(Value& run) {
  BattleRecords::compact_archive(run);
  return kDone;
}

// Changes the runs of one record, and tells of the first that was refused.
Value change_runs_of(Value& record, Value (*change)(Value& run)) {
  for (const std::string_view field : kKeptRuns) {
    Value run = record[field];
    if (!run.is_object() || run.empty()) continue;
    const Value changed = change(run);
    if (!changed.flag("ok")) return changed;
    record.set(field, run);
  }
  return kDone;
}

// The journal names the run that it is about to write by its hash.
void sign_target(Value& cycle) {
  const Value target = cycle["campaign_transition"]["target_run"];
  if (!target.is_object()) return;
  cycle.set("campaign_transition", "target_hash", CampaignTransition::payload_hash(target));
}

// Changes all runs that a profile keeps, in its cycle itself and in the journals named.
Value change_kept_runs(Value& meta, std::initializer_list<const char*> journals,
                       Value (*change)(Value& run)) {
  Value cycle = meta["cycle"];
  if (!cycle.is_object()) return kDone;
  const Value changed = change_runs_of(cycle, change);
  if (!changed.flag("ok")) return changed;
  for (const char* name : journals) {
    Value journal = cycle[name];
    if (!journal.is_object()) continue;
    const Value changed = change_runs_of(journal, change);
    if (!changed.flag("ok")) return changed;
    cycle.set(name, journal);
  }
  sign_target(cycle);
  meta.set("cycle", cycle);
  return kDone;
}

// Until there were journals, a profile kept runs that had ended or were about to begin.
Value migrate_first_runs(Value& meta) {
  return change_kept_runs(meta, {"start_draft"}, migrate_kept_run);
}

// Takes the runs along that stand in a draft or at the end of a chapter.
Value migrate_runs(Value& meta) {
  return change_kept_runs(meta, {"start_draft", "campaign_transition"}, migrate_kept_run);
}

// Makes the same runs smaller.
Value compact_runs(Value& meta) {
  return change_kept_runs(meta, {"start_draft", "campaign_transition"}, compact_kept_run);
}

// Takes the runs along, and the earnings of the one that is about to be written.
Value migrate_runs_and_ledger(Value& meta) {
  const Value migrated = migrate_runs(meta);
  Value target = meta["cycle"]["campaign_transition"]["target_run"];
  if (!migrated.flag("ok") || !target.is_object()) return migrated;
  LegacyProgress::observe(target);
  Value cycle = meta["cycle"];
  cycle.set("campaign_transition", "target_run", target);
  sign_target(cycle);
  meta.set("cycle", cycle);
  return kDone;
}

// Takes the runs along, the one whose battle is fought again among them.
Value migrate_runs_and_revive(Value& meta) {
  return change_kept_runs(meta, {"start_draft", "campaign_transition", "battle_revive"},
                          migrate_kept_run);
}

// What leads from one version to the next, from 0 on. Only a profile's step can refuse.
struct Step {
  void (*run)(Value& run) = nullptr;
  Value (*meta)(Value& meta) = nullptr;
};

constexpr Step kSteps[] = {{begin_run, begin_meta},
                           {reset_battles},
                           {begin_chapter},
                           {renew_chapter},
                           {renew_chapter},
                           {renew_chapter},
                           {renew_chapter},
                           {renew_chapter},
                           {reset_feedback},
                           {renew_existing_chapter},
                           {},
                           {},
                           {renew_existing_chapter, migrate_first_runs},
                           {begin_campaign, migrate_first_runs},
                           {begin_chapter3, migrate_runs},
                           {compact_battles, compact_runs},
                           {begin_ledger, migrate_runs},
                           {skip_intro, migrate_runs_and_ledger},
                           {complete_chapter<StaminaRules::migrate_chapter>, migrate_runs},
                           {complete_chapter<HiddenRoomRules::migrate_chapter>, migrate_runs},
                           {complete_chapter<SpecialRoomRules::migrate_chapter>, migrate_runs},
                           {complete_chapter<SpecialRoomRuntime::migrate_chapter>, migrate_runs},
                           {complete_exits, migrate_runs},
                           {compact_explorations, migrate_runs_and_revive}};
static_assert(std::size(kSteps) == SaveMigrations::CURRENT_SCHEMA_VERSION,
              "each version of the saved documents needs one row that leads to it: add the row, or "
              "raise StateValidator::SCHEMA_VERSION");
static_assert(std::all_of(kSteps + 12, std::end(kSteps),
                          [](const Step& step) { return step.meta != nullptr; }),
              "profiles keep runs too: let the new row take them along by migrate_runs_and_revive");

}  // namespace

// What is said of a document that no version of the game has written.
Value SaveMigrations::_failure(const std::string& error) {
  return refuse(false, error);
}

// Goes from version to version, since each step only knows the one before.
Value SaveMigrations::migrate(const std::string& kind, const Value& source) {
  const bool is_run = kind == "run";
  const Value from = source["schema_version"];
  if (!is_run && kind != "meta") return _failure("unknown save kind: " + kind);
  if (!from.is_int()) return _failure("schema_version must be an integer");
  if (from.as_int() > CURRENT_SCHEMA_VERSION) {
    return refuse(true, TextFormat::fill("save schema %d is newer than supported schema %d",
                                         {from, CURRENT_SCHEMA_VERSION}));
  }
  if (from.as_int() < 0) return _failure("missing schema_version");
  if (is_run && source["chapter1"].integer("schema_version") > Chapter1State::SCHEMA_VERSION) {
    return refuse(true, "unsupported future chapter state");
  }
  Value document = source;
  const bool is_old = from.as_int() < CURRENT_SCHEMA_VERSION;
  for (int64_t version = from.as_int(); version < CURRENT_SCHEMA_VERSION; ++version) {
    const Step& step = kSteps[version];
    if (is_run && step.run) step.run(document);
    if (!is_run && step.meta) {
      const Value changed = step.meta(document);
      if (!changed.flag("ok")) return changed;
    }
  }
  if (is_old) {
    document.set("schema_version", CURRENT_SCHEMA_VERSION);
    document.set("checksum", "");
  }
  return Object{{"ok", true},
                {"document", document},
                {"migrated", is_old},
                {"from_version", from},
                {"to_version", CURRENT_SCHEMA_VERSION}};
}
