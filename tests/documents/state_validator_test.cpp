/*
 * Checks the validator from both sides: documents that play can produce must give no message, and
 * broken ones must give exactly the messages expected. runs() and profiles() build the sound
 * documents by name, and most tests start from these, either as they are or after changing one
 * place. A table on disk names single faults, another test puts a wrong kind of value into one
 * field after another, and the last one damages documents at random and migrates them before
 * validating.
 */
#include "services/state_checks/state_validator.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <random>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/dotted_path.h"
#include "core/host.h"
#include "core/is.h"
#include "core/json.h"
#include "core/testing/changed.h"
#include "core/testing/damage.h"
#include "documents/errors_of.h"
#include "services/campaign/campaign_transition.h"
#include "services/documents/hidden_room_rules.h"
#include "services/profile/new_cycle.h"
#include "services/saves/save_migrations.h"
#include "services/saves/state_factory.h"
#include "services/saves/testing/played.h"

namespace {

// Puts a run of day 5 on the given floor of a dungeon. The fixture content is loaded at the first
// call only and then shared by all later ones.
Value expedition(const char* dungeon, int64_t floor) {
  static const Value errors = [] {
    // Choosing content changes the files of the host, so the former ones are put back afterwards
    // and the fixtures do not stay in place for other tests.
    const Files* const own_files = host().resources;
    const Value errors = ChosenContent::use("tests/fixtures/floors", true);
    host().resources = own_files;
    return errors;
  }();
  // Stands outside the static part, so every test that relies on the fixtures fails if they did
  // not load, and not just the first.
  EXPECT_TRUE(errors.empty()) << Json::write(errors);
  return played::with_expedition(played::run_on_day(5), KeptObject<ContentDB>::get(), dungeon,
                                 floor);
}

// Profiles with each of the journals that keep a run.
std::vector<std::pair<std::string, Value>> profiles() {
  const Value run = played::run_on_day(5);
  const Value profile = played::profile_of(run);
  Value draft = profile;
  draft.set("cycle", "lifecycle", "start_draft");
  const Value pool = Value::array(
      {Object{{"id", "a"}}, Object{{"id", "b"}}, Object{{"id", "c"}}, Object{{"id", "d"}}});
  // The parts have to agree: of the four in the pool "a" is selected, which leaves b, c and d as
  // candidates and a candidate_count of 3.
  draft.set("cycle", "start_draft",
            Object{{"candidate_ids", Value::array({"b", "c", "d"})},
                   {"candidate_count", 3},
                   {"pick_count", 2},
                   {"selected_id", "a"},
                   {"selected_ids", Value::array({"a"})},
                   {"pool", pool}});
  const Value won = played::with_pursuer("victory", 7);
  Value milestone = played::profile_of(won);
  const Value journal = CampaignTransition::lock_result(won, 7)["journal"];
  milestone.set("cycle", "campaign_transition", journal);
  // Goes one stage further than the milestone: the journal now holds the next run as well. Its
  // hash is computed from that very run, since the two must match.
  Value target = milestone;
  target.set("cycle", "campaign_transition", "target_run", run);
  target.set("cycle", "campaign_transition", "target_hash", CampaignTransition::payload_hash(run));
  target.set("cycle", "campaign_transition", "target_generation", 9);
  Value revive = profile;
  revive.set("cycle", "battle_revive",
             Object{{"stage", "retry"}, {"run_id", run["run_id"]}, {"working_run", run}});
  Value lost = played::with_pursuer("defeat", 21);
  // Set before the run is copied into the profile, so that terminal_run carries the flag too.
  lost.set("phase7_terminal_pending", true);
  Value ended = played::profile_of(lost);
  ended.set("cycle", "lifecycle", "terminal_choices");
  ended.set("cycle", "terminal_run", lost);
  // The names are the first words of the rows in broken_documents.json. They must also differ from
  // those in runs(), because both lists go into one map there.
  return {{"meta", StateFactory::create_meta_state()},
          {"profile", profile},
          {"draft", draft},
          {"milestone", milestone},
          {"target", target},
          {"revive", revive},
          {"ended", ended}};
}

// Runs at different points, from a newly created one to one inside a dungeon. A new entry here is
// validated, can be named in the table and takes part in the random damage.
std::vector<std::pair<std::string, Value>> runs() {
  return {{"new", StateFactory::create_run_state(played::kRunId, "sample-1", std::string(64, 'c'),
                                                 played::kRunSeed, 1)},
          {"run", played::run_on_day(5)},
          {"prepared", played::with_battle(played::run_on_day(9), "battle/1", "encounter")},
          {"battle", played::with_pursuer("victory", 14)},
          {"gate", played::with_pursuer("defeat", 21)},
          {"camp", expedition("dungeon_ch1_goblin_camp", 4)}};
}

TEST(StateValidator, AcceptsWhatPlayMakes) {
  for (const auto& [name, run] : runs()) EXPECT_EQ(errors_of("run", run), "[]") << name;
  for (const auto& [name, meta] : profiles()) EXPECT_EQ(errors_of("meta", meta), "[]") << name;
}

TEST(StateValidator, AcceptsExpeditionsFloorAfterFloor) {
  for (const char* dungeon : {"", "dungeon_ch1_goblin_camp", "dungeon_ch2_ogre_fortress"}) {
    for (int64_t floor = 1; floor <= 6; ++floor) {
      const Value run = expedition(dungeon, floor);
      const Value exploration = run["chapter1"]["exploration"];
      EXPECT_FALSE(exploration["current_floor_graph"]["nodes"].empty());
      EXPECT_EQ(errors_of("run", run), "[]") << dungeon << " " << floor;
    }
    // Going down is saved before the next floor is there.
    Value run = expedition(dungeon, 3);
    // The state between two floors: the number is already 4, but there is no graph yet. The three
    // ids would point to rooms of the old floor, so they are emptied together with it.
    Value exploration = run["chapter1"]["exploration"];
    exploration.set("current_floor", 4);
    exploration.set("current_floor_graph", Object{});
    exploration.set("hidden_room", HiddenRoomRules::empty());
    for (const char* id : {"current_room_instance_id", "entry_node_id", "exit_node_id"}) {
      exploration.set(id, "");
    }
    run.set("chapter1", "exploration", exploration);
    EXPECT_EQ(errors_of("run", run), "[]") << dungeon;
  }
}

// Each line of the table is one change to a sound document, with all messages that it must give:
// ["document way", new value, message, ...]. A line of mere text is a heading.
TEST(StateValidator, TellsEveryFault) {
  // The path is relative, so the tests must be started from the directory that holds "tests". A
  // file that cannot be opened gives an empty text, which is no JSON, and the assertion below
  // stops the test.
  std::ifstream file("tests/documents/broken_documents.json");
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  const Json::Parsed table = Json::parse(text);
  ASSERT_TRUE(table.ok && !table.value.empty()) << table.line << ": " << table.error;
  std::map<std::string, std::pair<std::string, Value>> documents;
  for (const auto& [name, run] : runs()) documents[name] = {"run", run};
  for (const auto& [name, meta] : profiles()) documents[name] = {"meta", meta};
  for (const Value& line : table.value) {
    if (line.is_text()) continue;
    const std::string place = line[0].as_text();
    // The first space parts the document's name from the way to the field: "run chapter1.day"
    // changes chapter1.day in the document "run". A name that is not in the map makes at() throw.
    const size_t space = place.find(' ');
    const auto& [kind, document] = documents.at(place.substr(0, space));
    const Value broken = changed(document, place.substr(space + 1), line[1]);
    // The row is built again with the messages really found, then compared as text. Number, order
    // and wording of the messages all count, and a failure prints the row as it would have to
    // read.
    Value found = Value::array({line[0], line[1]});
    for (const Value& error : StateValidator::validate(kind, broken)["errors"]) found.push(error);
    EXPECT_EQ(Json::write(line), Json::write(found));
  }
}

// Whoever gives a document a new field has it examined too.
TEST(StateValidator, ExaminesEveryField) {
  // Whatever else stands there is read as nothing.
  constexpr std::string_view kReadAnyhow[] = {"chapter1.day7_pursuer_battle_id",
                                              "chapter1.exploration.generation_strategy_version",
                                              "chapter1.inventory.equipment_ids",
                                              "chapter1.inventory.equipment_instances",
                                              "chapter1.inventory.artifact_ids",
                                              "chapter1.inventory.story_item_ids",
                                              "chapter1.inventory.crystal_ids",
                                              "chapter1.inventory.herb_ids",
                                              "chapter1.party.active_partner_id",
                                              "chapter3.text_revision",
                                              "chapter3.world_dialogue",
                                              "legacy_progress.version",
                                              "legacy_progress.historical_income_unknown",
                                              "cycle.version",
                                              "cycle.active_run_id",
                                              "cycle.migration_source",
                                              "cycle.legacy_active_run",
                                              "cycle.legacy_terminal_without_award"};
  // The bare profile is given a fresh cycle here, so that the fields of a cycle can be gone
  // through as well.
  Value new_profile = StateFactory::create_meta_state();
  new_profile.set("cycle", NewCycle::create(Object{}, ""));
  // A part must be present in its document, since one without members would leave the inner loop
  // nothing to test. Only direct members are changed, so an object further down needs a row of its
  // own to have its fields tried one by one.
  const struct {
    const char* kind;
    Value document;
    const char* part;  // "" for the document itself
  } kParts[] = {{"run", played::run_on_day(5), ""},
                {"run", played::run_on_day(5), "chapter1"},
                {"run", played::run_on_day(5), "chapter1.prince"},
                {"run", played::run_on_day(5), "chapter1.party"},
                {"run", played::run_on_day(5), "chapter1.inventory"},
                {"run", expedition("dungeon_ch1_goblin_camp", 4), "chapter1.exploration"},
                {"run", played::run_on_day(5), "legacy_progress"},
                {"run", played::run_on_day(5), "campaign"},
                {"run", played::run_on_day(9), "chapter2"},
                {"run", played::run_on_day(16), "chapter3"},
                {"meta", StateFactory::create_meta_state(), ""},
                {"meta", new_profile, "cycle"}};
  for (const auto& [kind, document, part] : kParts) {
    const std::string way = *part ? std::string(part) + "." : "";
    const Value fields = *part ? DottedPath::get(document, part) : document;
    for (const auto& [name, value] : fields.members()) {
      if (Is::one_of(Value(way + name), kReadAnyhow)) continue;
      // The new value has to be of a kind that cannot be right. Null may stand where an object is
      // allowed, so null and objects become 7, while a number, text, flag or array becomes an
      // object.
      const bool may_be_object = value.is_object() || value.is_null();
      const Value odd = may_be_object ? Value(7) : Value(Object{{"odd", 1}});
      const Value broken = changed(document, way + name, odd);
      EXPECT_NE(errors_of(kind, broken), "[]")
          << "StateValidator accepts anything as " << way << name;
    }
  }
}

// Whatever a document has become, migrating and examining it ends with an answer.
TEST(StateValidator, SurvivesAnyDamage) {
  const auto sound = {std::pair("run", runs()), std::pair("meta", profiles())};
  // The fixed seed gives the same damage in every run, so a failure can be repeated. Changing the
  // lists of documents or the order of the draws changes the whole sequence.
  std::mt19937 random(11);
  for (int i = 0; i < 10000; ++i) {
    for (const auto& [kind, documents] : sound) {
      Value document = documents[random() % documents.size()].second;
      // Odd rounds claim a random older version, from 0 to one below the present, and so go
      // through the migrations. Even rounds keep the version they have, unless the damage hits it.
      if (i % 2) document.set("schema_version", random() % StateValidator::SCHEMA_VERSION);
      // One to three changes, each made to the result of the one before.
      for (int times = 1 + random() % 3; times > 0; --times) {
        document = with_other_kind(document, random);
      }
      const Value migrated = SaveMigrations::migrate(kind, document);
      // No particular verdict is expected, only a consistent one: an error is there exactly when
      // the migration was refused.
      ASSERT_EQ(migrated.flag("ok"), !migrated.has("error"));
      // The document is examined even after a refused migration, so the validator has to cope with
      // whatever is returned then.
      const Value result = StateValidator::validate(kind, migrated["document"]);
      ASSERT_EQ(result.flag("ok"), result["errors"].empty());
    }
  }
}

}  // namespace
