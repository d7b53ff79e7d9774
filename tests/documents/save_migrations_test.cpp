/*
 * Takes documents of older schema versions through SaveMigrations and checks what comes out,
 * mostly by validating it: errors_of() gives the validator's messages as text, and "[]" means
 * none. The old documents are either written out by hand or made from present ones by lowering
 * schema_version and changing a few fields. Runs are tried alone and also inside a profile's
 * journals, where they have to be migrated together with the profile.
 */
#include "services/saves/save_migrations.h"

#include <gtest/gtest.h>

#include "core/json.h"
#include "documents/errors_of.h"
#include "services/campaign/campaign_transition.h"
#include "services/saves/testing/played.h"

namespace {

// Expects the migration itself to succeed and returns only the document. Whether that document is
// sound is a separate question, which the callers put to errors_of().
Value migrated(const std::string& kind, const Value& document) {
  const Value result = SaveMigrations::migrate(kind, document);
  EXPECT_TRUE(result.flag("ok")) << result.text("error");
  return result["document"];
}

TEST(SaveMigrations, BringTheFirstRunsToToday) {
  // Version 0 with nothing but an id and a seed: all that is checked below has been filled in by
  // the migration.
  const Value first =
      Object{{"schema_version", 0}, {"run_id", played::kRunId}, {"run_seed", played::kRunSeed}};
  Value run = migrated("run", first);
  EXPECT_EQ(run["schema_version"], SaveMigrations::CURRENT_SCHEMA_VERSION);
  EXPECT_EQ(run["battle_rules_version"], 1);
  EXPECT_EQ(run["campaign"]["mode"], "demo7");
  EXPECT_EQ(run["chapter1"]["intro_seen"], true);
  EXPECT_EQ(run["chapter1"]["flags"]["guild_fee_notice_seen"], false);
  EXPECT_EQ(run["legacy_progress"]["historical_income_unknown"], true);
  // A second pass must report that it did nothing and return an equal document.
  EXPECT_EQ(SaveMigrations::migrate("run", run)["migrated"], false);
  EXPECT_EQ(migrated("run", run), run);

  // The same run with three fields more, which name its content and random rules. With them the
  // migrated run has to pass the validator as well.
  Value told = first;
  told.set("content_version", "1");
  told.set("content_hash", std::string(64, 'a'));
  told.set("rng_rules_version", "1");
  EXPECT_EQ(errors_of("run", migrated("run", told)), "[]");
}

TEST(SaveMigrations, LeaveWhatIsOfTodayAlone) {
  for (const char* const kind : {"run", "meta"}) {
    // The nested run still says version 0 and the checksum is a mere "x". Both must stay, as the
    // version of the outer document alone decides that there is nothing to do.
    const Value today = Object{{"schema_version", SaveMigrations::CURRENT_SCHEMA_VERSION},
                               {"cycle", Object{{"terminal_run", Object{{"schema_version", 0}}}}},
                               {"checksum", "x"}};
    EXPECT_EQ(migrated(kind, today), today);
  }
}

// Each row is an old document, and what it has afterwards beside what is newer still.
TEST(SaveMigrations, BringOldPartsToTheirNewForm) {
  // In the long row, battle "a" is over and shrinks to a receipt in which its two events are only
  // counted. Battle "b" keeps its events because battle_in_progress still names it. The floor
  // becomes counts, 2 nodes with 1 discovered, and growth_rooms lists n1 but not the combat room
  // n2. The 5 in floor_history is no object and passes through unchanged.
  const struct {
    const char* kind;
    const char* before;
    const char* after;
  } kCases[] = {
      {"meta", R"({"schema_version": 23, "checksum": "x"})", R"({"checksum": ""})"},
      {"meta", R"({"schema_version": 0, "game_version": "0.1"})",
       R"({"game_version": "0.1", "state_kind": "meta", "save_generation": 0,
           "timestamp": "1970-01-01T00:00:00Z", "permanent_state": {"schema_version": 1, "values": {}},
           "transactions": {"schema_version": 1, "applied_ids": [], "pending": {}}, "checksum": ""})"},
      // Of what is over only receipts stay.
      {"run", R"({"schema_version": 15, "chapter1": null, "battle_in_progress": {"battle_id": "b"},
           "generated_results": {
             "battles": {
               "a": {"battle_id": "a", "status": "resolved", "events": [1, 2], "result": {"code": "victory"}, "event_hash": "e"},
               "b": {"battle_id": "b", "status": "resolved", "events": [1, 2], "result": {"code": "victory"}, "event_hash": "e"}},
             "explorations": {"e": {"outcome": "defeated", "floor_history": [5, {
               "floor": 1, "graph_hash": "h", "discovered_node_ids": ["n1"],
               "graph_snapshot": {"nodes": {"n1": {"room_kind": "equipment", "room_id": "r"}, "n2": {"room_kind": "combat"}}}}]}}}})",
       R"({"chapter1": null, "battle_in_progress": {"battle_id": "b"},
           "generated_results": {
             "battles": {
               "a": {"schema_version": 1, "archived_receipt": true, "battle_id": "a", "battle_rules_version": 0,
                     "status": "archived", "input_hash": "", "event_hash": "e", "final_state_hash": "", "result_hash": "",
                     "event_count": 2, "result": {"code": "victory"}},
               "b": {"battle_id": "b", "status": "resolved", "events": [1, 2], "result": {"code": "victory"}, "event_hash": "e"}},
             "explorations": {"e": {"outcome": "defeated", "archive_receipt_version": 1, "floor_history": [5, {
               "archive_receipt_version": 1, "floor": 1, "graph_hash": "h", "node_count": 2, "discovered_count": 1,
               "resolved_count": 0, "cleared_count": 0, "movement_count": 0, "special_room_schedule_snapshot": {},
               "growth_rooms": [{"room_id": "r", "instance_id": "n1", "generated": true, "discovered": true,
                                 "resolved": false, "miss_reason": "not_chosen_before_withdraw_or_defeat"}]}]}}},
           "checksum": ""})"},
  };
  for (const auto& [kind, before, after] : kCases) {
    const Value now = migrated(kind, Json::parse(before).value);
    EXPECT_EQ(now["schema_version"], SaveMigrations::CURRENT_SCHEMA_VERSION);
    const Value expected = Json::parse(after).value;
    // Only the members named in the row are compared, so a later migration that adds other fields
    // does not break it.
    for (const auto& [name, value] : expected.members()) EXPECT_EQ(now[name], value) << name;
  }
}

// Such a save is damaged: it must be refused, so that its backup is tried, and not be played on
// with another prince.
TEST(SaveMigrations, InventNoPrince) {
  Value run = played::run_on_day(5);
  run.set("schema_version", 7);
  run.set("chapter1", "schema_version", 5);
  run.erase("chapter1", "prince");
  // Migrating succeeds even here, as migrated() expects. It is the validator that has to find the
  // missing prince.
  EXPECT_NE(errors_of("run", migrated("run", run)), "[]");
}

// Every version from the last reset of a run's campaign on leads to a sound run, wherever it stood.
TEST(SaveMigrations, KeepWhatARunHas) {
  Value run = played::with_pursuer("victory", 14);
  // Both fields are taken out, so that each version has to lead to a sound run without having them
  // beforehand.
  run.erase("legacy_progress");
  run.erase("chapter1", "dry_rations");
  for (int64_t version = 15; version < SaveMigrations::CURRENT_SCHEMA_VERSION; ++version) {
    // Only the version changes from round to round; the migrated copy is never fed back. Each
    // version is thus tried on the same content, battle in progress included.
    run.set("schema_version", version);
    const Value now = migrated("run", run);
    EXPECT_EQ(errors_of("run", now), "[]") << version;
    EXPECT_EQ(now["battle_in_progress"], run["battle_in_progress"]);
    EXPECT_EQ(now["chapter1"]["party"], run["chapter1"]["party"]);
  }
}

// A profile's journal names its target by hash, which must follow the target through every version.
TEST(SaveMigrations, TakeAProfilesRunsAlong) {
  const Value won = played::with_pursuer("victory", 7);
  for (int64_t version = 14; version < SaveMigrations::CURRENT_SCHEMA_VERSION; ++version) {
    Value target = played::run_on_day(7);
    target.set("schema_version", version);
    // A leftover field that shows which steps ran on the target: see the last check of the loop.
    target.set("chapter1", "legacy_gold_gain_pending", 5);
    Value profile = played::profile_of(won);
    profile.set("schema_version", version);
    Value journal = CampaignTransition::lock_result(won, 7)["journal"];
    journal.set("target_run", target);
    // The hash is taken after the version and the extra field are set, because it must fit the old
    // target exactly as it stands in the journal. The migration then has to renew it, or the
    // validator would find target and hash apart.
    journal.set("target_hash", CampaignTransition::payload_hash(target));
    journal.set("target_generation", 2);
    profile.set("cycle", "campaign_transition", journal);
    const Value now = migrated("meta", profile);
    EXPECT_EQ(errors_of("meta", now), "[]") << version;
    const Value kept = now["cycle"]["campaign_transition"]["target_run"];
    EXPECT_EQ(kept["schema_version"], SaveMigrations::CURRENT_SCHEMA_VERSION);
    // Targets of versions 14 to 17 lose the field on the way. From 18 on that step lies behind
    // them and the field stays.
    EXPECT_EQ(kept["chapter1"].has("legacy_gold_gain_pending"), version > 17);
  }
}

// So does the run whose last battle is being fought again.
TEST(SaveMigrations, TakeTheRunOfARevivedPrinceAlong) {
  for (int64_t version = 23; version < SaveMigrations::CURRENT_SCHEMA_VERSION; ++version) {
    // The run is made anew in each round and gets its old version before it goes into the journal,
    // so profile and working_run start from the same version.
    Value run = played::run_on_day(5);
    Value profile = played::profile_of(run);
    run.set("schema_version", version);
    profile.set("schema_version", version);
    profile.set("cycle", "battle_revive",
                Object{{"stage", "retry"}, {"run_id", run["run_id"]}, {"working_run", run}});
    EXPECT_EQ(errors_of("meta", migrated("meta", profile)), "[]") << version;
  }
}

}  // namespace
