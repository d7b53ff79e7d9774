/*
 * Resolves laboratory presets over the fixture's small chapter and compares the stats, the budget,
 * the trace and the errors that come back. The tests start from default_preset, change some fields
 * and hand the preset to resolve, which answers with a profile or with a list of errors.
 * migrate_preset gets a preset whose metadata no longer fits the content. Expected messages are
 * built from the same constants as the service's, so a reworded text breaks nothing here, but a
 * changed order of checks does.
 */
#include "core/text_format.h"
#include "lab/lab_fixture.h"
#include "lab/lab_messages.h"
#include "services/text/player_text.h"

using namespace lab_messages;

namespace {

class LabPresets : public LabFixture {};

TEST_F(LabPresets, BeginAsARunDoes) {
  const Value preset = lab_.default_preset();
  // The same size, and each listed field present, together leave no room for a field that the list
  // doesn't know.
  EXPECT_EQ(preset.size(), BattleLabService::PRESET_FIELDS.size());
  for (const std::string_view field : BattleLabService::PRESET_FIELDS) {
    EXPECT_TRUE(preset.has(field)) << field;
  }
  const Value resolved = lab_.resolve(preset);
  ASSERT_TRUE(resolved.flag("ok")) << resolved.text("error");
  // 84 fits 60 and 6 for each of 4 points of constitution, the rule that the free mode below shows
  // with 100000 points.
  EXPECT_EQ(resolved["profile"]["final_stats"]["max_hp"], 84);
  EXPECT_EQ(resolved["profile"]["final_stats"]["attack"], 12);
  EXPECT_EQ(resolved["budget"], json(R"({"level": 1, "upgrade_selections": 0, "training_days": 0,
                                         "training_time": 0})"));
  const Value trace = resolved["trace"];
  EXPECT_EQ(trace[0]["source"], "initial");
  EXPECT_EQ(trace[1]["id"], "equipment_ch1_broken_royal_sword");
  EXPECT_EQ(trace[1]["source"], Value::array({"initial"}));
  EXPECT_EQ(trace.size(), 5);
}

// Everything at once that a player could have on the fourth day.
TEST_F(LabPresets, GiveAWholePartyItsPlaces) {
  Value preset = lab_.default_preset();
  const Value changes = json(R"json({
      "level": 4, "day": 4, "current_hp": 50, "partner_id": "unit_ch1_partner_hearn", "partner_enhanced": true,
      "hireling_id": "unit_ch1_hireling_archer",
      "equipment": {"weapon": "equipment_ch1_axe", "necklace": "equipment_ch1_cord"},
      "upgrade_levels": {"upgrade_ch1_might": 2, "upgrade_ch1_oath": 1},
      "artifact_ids": ["artifact_ch1_pebble", "artifact_ch1_pebble", "artifact_ch1_crown"],
      "endpoint_passive_ids": ["upgrade_ch1_goblin_end", "upgrade_ch1_bone_end"],
      "training": [{"day": 1, "attribute": "might"}, {"day": 3, "attribute": "might"}]})json");
  // A member replaces the preset's whole value, so the equipment is just these two slots, with
  // nothing of the default's merged in.
  for (const auto& [name, value] : changes.members()) preset.set(name, value);
  const Value resolved = lab_.resolve(preset);
  ASSERT_TRUE(resolved.flag("ok")) << resolved.text("error");
  // The selections are the sum of the upgrade levels, 2 + 1, which is what level 4 grants. The two
  // endpoint passives don't count among them.
  EXPECT_EQ(resolved["budget"], json(R"({"level": 4, "upgrade_selections": 3, "training_days": 2,
                                         "training_time": 10})"));
  const Value stats = resolved["profile"]["final_stats"];
  EXPECT_EQ(stats["might"], 4 + 2 + 4);
  // The division comes last and cuts: 106 * 11 is 1166, and a tenth of it is 116.
  EXPECT_EQ(stats["max_hp"], (60 + 6 * 6 + 10) * 11 / 10);
  const Value chapter = resolved["chapter1"];
  EXPECT_EQ(chapter["prince"]["current_hp"], 50);
  EXPECT_EQ(chapter["series"]["hearn"]["state"], 4);
  EXPECT_EQ(chapter["party"]["hireling"]["current_hp"], 40);
  for (const Value& source : resolved["trace"]) {
    if (source["id"] == "upgrade_ch1_might") {
      EXPECT_EQ(source["level"], 2);
    }
    if (source["id"] == "equipment_ch1_cord") {
      EXPECT_EQ(source["name"], "一根绳");
    }
  }
}

// One set of changes and the errors they must give. The order of the errors counts, as they are
// also joined into one text.
struct Fault {
  const char* changes;  // of a sound preset
  std::vector<std::string> errors;
};

// Puts the name of a field or source behind the message. Where the message follows the name, as
// with kNoObject, the rows put the name in front themselves.
std::string text(const char* message, const std::string& about = "") {
  return PlayerText::text(message) + about;
}

// Fields that a row doesn't name keep their sound default, so its errors come from its own
// changes. Wrong types are told without judging the value as well: a level of 1.5 is no integer,
// but isn't called an invalid level too.
TEST_F(LabPresets, TellEverythingThatIsWrong) {
  // Level 1 grants 0 selections, and 1 is taken.
  const std::string no_budget = TextFormat::fill(text(kUpgradeBudget), {1, 0, 1});
  // Errors stand in the order of the checks, not of the JSON: the seed is third in the first row
  // and its error comes last. One entry can earn two errors, as the lost armor does. The budget
  // must be met exactly, so 5 selections of 7 at level 8 are wrong too; the 5 fits 2 + 1 + 1 + 1,
  // without the invalid 6. A crown may not be repeated, though the pebble above may. Health ends
  // at the default's best of 84, so 85 fails just as 0 does.
  const Fault kFaults[] = {
      {R"({"lab_version": "older", "mood": 1, "seed": null, "equipment": [], "training": {}, "level": 1.5,
           "partner_enhanced": 1, "hireling_id": 7})",
       {text(kOldMetadata), text(kUnknownField, "mood"), "equipment" + text(kNoObject),
        "training" + text(kNoList), "level" + text(kNoInteger), "partner_enhanced" + text(kNoTruth),
        "hireling_id" + text(kNoText), "seed" + text(kNoText)}},
      {R"({"schema_version": 2, "mode": "easy", "seed": "x", "level": 100, "day": 8})",
       {text(kUnknownSchema), text(kUnknownMode), text(kInvalidSeed), text(kInvalidLevel),
        text(kInvalidDay)}},
      {R"({"equipment": {"hat": "", "weapon": "equipment_ch1_cord", "ring": "equipment_ch1_sketch",
           "armor": "equipment_lost"}})",
       {text(kUnknownSlot, "hat"), text(kWrongSlot, "equipment_ch1_cord"),
        text(kUnknownSource, "equipment_lost"), text(kWrongSlot, "equipment_lost"),
        text(kUnknownSource, "equipment_ch1_sketch")}},
      {R"({"learned_skill_ids": ["skill_ch1_prince_lacerate", "skill_ch1_prince_lacerate",
                                 "skill_ch1_hearn_precision_shot"],
           "equipped_skill_ids": ["skill_ch1_prince_lacerate", "a", "b", "a"]})",
       {text(kRepeatedEntry, "skill_ch1_prince_lacerate"), text(kRepeatedEntry, "a"),
        text(kTooManySkills), text(kUnlearnableSkill, "skill_ch1_hearn_precision_shot"),
        text(kUnlearnedSkill, "a"), text(kUnlearnedSkill, "b"), text(kUnlearnedSkill, "a")}},
      {R"({"level": 8, "upgrade_levels": {"upgrade_ch1_might": 6, "upgrade_ch1_oath": 2,
           "upgrade_ch1_old_way": 1, "upgrade_ch1_wide_cuts": 1, "upgrade_ch1_bone_end": 1}})",
       {text(kInvalidUpgradeLevel, "upgrade_ch1_might"), text(kOncePerRun),
        text(kRetiredUpgrade, "upgrade_ch1_old_way"), text(kRequiredSkill, "upgrade_ch1_wide_cuts"),
        text(kNoLevelUpgrade, "upgrade_ch1_bone_end"),
        TextFormat::fill(text(kUpgradeBudget), {8, 7, 5})}},
      {R"({"upgrade_levels": {"upgrade_ch1_might": 1}})", {no_budget}},
      {R"({"artifact_ids": ["artifact_ch1_crown", "artifact_ch1_crown", "artifact_ch1_prototype"]})",
       {text(kRepeatedArtifact, "artifact_ch1_crown"), text(kLabArtifact)}},
      {R"({"endpoint_passive_ids": ["upgrade_ch1_goblin_end", "upgrade_ch1_goblin_other_end",
                                    "upgrade_ch1_might"]})",
       {text(kSameEndpoint), text(kNoEndpointPassive, "upgrade_ch1_might")}},
      {R"({"day": 2, "training": [{"day": 1, "attribute": "might"}, {"day": 3, "attribute": "might"},
           {"day": 1, "attribute": "willpower"}, {"day": 2, "attribute": "luck"}, 5,
           {"day": 2, "attribute": "dexterity"}]})",
       {text(kInvalidTraining), text(kInvalidTraining), text(kInvalidTraining),
        text(kMalformedTraining), text(kNoTraining)}},
      {R"({"mode": "free", "free_attributes": {"might": 100001, "dexterity": 0, "constitution": 4,
           "luck": 1}})",
       {text(kUnknownAttribute), text(kInvalidAttribute), text(kInvalidAttribute)}},
      {R"({"partner_id": "unit_ch1_hireling_archer", "hireling_id": "unit_ch1_partner_hearn"})",
       {text(kNoPartner), text(kNoHireling)}},
      {R"({"partner_enhanced": true, "formation": {"unit_ch1_goblin": {"row": "front", "column": "left"},
           "unit_ch1_prince": {"row": "roof", "column": "left"}}})",
       {text(kEnhancedNobody), text(kUnknownMember), text(kInvalidCell)}},
      {R"({"current_hp": 0})", {text(kInvalidHealth)}},
      {R"({"current_hp": -5})", {text(kInvalidHealth)}},
      {R"({"current_hp": 85})", {text(kInvalidHealth)}},
      {R"({"hireling_id": "unit_ch1_hireling_archer",
           "formation": {"unit_ch1_hireling_archer": {"row": "middle", "column": "center"}}})",
       {text(kSharedCell)}}};
  for (const auto& [changes, expected] : kFaults) {
    // Each row gets a fresh default, or the faults of one would show up in the next.
    Value preset = lab_.default_preset();
    for (const auto& [name, value] : json(changes).members()) preset.set(name, value);
    Value errors = Value::array();
    std::string error;
    // Both forms of the answer come from one list: the array, and the messages joined by a
    // full-width semicolon with none in front of the first.
    for (const std::string& message : expected) {
      errors.push(message);
      error += (error.empty() ? "" : "；") + message;
    }
    // The whole answer is compared, so a failed resolve may carry nothing besides these three
    // members, such as half a profile.
    EXPECT_EQ(Json::write_indented(lab_.resolve(preset)),
              Json::write_indented(Object{{"ok", false}, {"errors", errors}, {"error", error}}))
        << changes;
  }
  // The rows can only set fields, so a missing one is tried here. It gives the same error as the
  // null seed in the first row.
  Value preset = lab_.default_preset();
  preset.erase("seed");
  EXPECT_EQ(lab_.resolve(preset)["errors"], Value::array({"seed" + text(kNoText)}));
}

// In the default mode each of these is an error: the prototype is for the laboratory only, the old
// way is retired, and three levels of it exceed the 0 selections of level 1.
TEST_F(LabPresets, AllowEverythingExperimentalInFreeMode) {
  Value preset = lab_.default_preset();
  preset.set("mode", "free");
  preset.set("artifact_ids", Value::array({"artifact_ch1_prototype"}));
  preset.set("upgrade_levels", Object{{"upgrade_ch1_old_way", 3}});
  preset.set("free_attributes", "constitution", 100000);
  const Value resolved = lab_.resolve(preset);
  ASSERT_TRUE(resolved.flag("ok")) << resolved.text("error");
  // 60 + 6 * 100000. This is the highest attribute allowed, as 100001 is refused above.
  EXPECT_EQ(resolved["profile"]["final_stats"]["max_hp"], 600060);
}

TEST_F(LabPresets, MoveToNewContentOnlyIfTheyHoldThere) {
  Value preset = lab_.default_preset();
  preset.set("content_hash", "of yesterday");
  preset.erase("lab_version");
  // Old or missing metadata alone is enough for resolve to refuse a preset; only migrate_preset
  // replaces it, and it names what it replaced.
  EXPECT_FALSE(lab_.resolve(preset).flag("ok"));
  const Value migrated = lab_.migrate_preset(preset);
  ASSERT_TRUE(migrated.flag("ok"));
  EXPECT_EQ(migrated["preset"], lab_.default_preset());
  EXPECT_EQ(migrated["changed_metadata"], Value::array({"content_hash", "lab_version"}));

  // Migration mends metadata and nothing else: a source that the content lacks stays an error.
  preset.set("artifact_ids", Value::array({"artifact_lost"}));
  EXPECT_EQ(lab_.migrate_preset(preset)["errors"],
            Value::array({text(kUnknownSource, "artifact_lost")}));
}

}  // namespace
