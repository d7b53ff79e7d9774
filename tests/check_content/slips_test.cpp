#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "check_content/lint/content_lint.h"
#include "core/disk_files.h"
#include "core/json.h"
#include "core/testing/changed.h"
#include "core/testing/test_host.h"
#include "services/content/content_files.h"
#include "services/text/text_tools.h"

namespace {

constexpr char kTalks2[] = "chapter_dialogues.chapter_2.definitions";
constexpr char kTalks3[] = "chapter_dialogues.chapter_3.definitions";
constexpr char kEvents2[] = "chapter_dialogues.chapter_2.world_events";
constexpr char kEvents3[] = "chapter_dialogues.chapter_3.world_events";
constexpr char kRooms[] = "catalogs.rooms.definitions";

// A bundle with one entry of a list changed, which is known by its id.
Value slipped(const Value& bundle, const std::string& list, const std::string& id,
              const std::string& field, const std::string& value) {
  Value entries = bundle;
  for (const std::string_view step : TextTools::split(list, ".")) entries = entries[step];
  const auto* const entry =
      std::ranges::find(entries, id, [](const Value& entry) { return entry.text("id"); });
  EXPECT_NE(entry, entries.end()) << id;
  const Json::Parsed parsed = Json::parse(value);
  EXPECT_TRUE(parsed.ok) << value;
  const std::string place = std::to_string(entry - entries.begin());
  return changed(bundle, list + "." + place + "." + field, parsed.value);
}

// Everything that is found but what so small a bundle may lack, and the words for what things do.
std::string findings(const Value& bundle) {
  ContentDB content;
  content.load_unchecked(bundle);
  std::string found;
  for (const Value& finding : ContentLint::run(content)) {
    if (Is::one_of(finding["code"],
                   {"lost_id", "no_english", "no_text", "unmet", "unsaid_effect"})) {
      continue;
    }
    found += finding.text("message") + "\n";
  }
  return found;
}

// Each row is something that an author easily gets wrong, with all that he is told. Without it the
// prince could be held somewhere for good, or his story would stop.
TEST(Slips, AreToldBeforeTheyLockARun) {
  const Value sound = ContentFiles::read(DiskFiles("tests"), "fixtures/campaign", true)["bundle"];
  const TestHost nowhere;  // without the program's sources, which would be read anew for each row
  EXPECT_EQ(findings(sound), "");
  const struct {
    const char* list;
    const char* id;
    const char* field;
    const char* value;
    const char* expected;
  } kSlips[] = {
      // In the world.
      {kTalks2, "C2-E-ROBBER", "choices.0.choice_id", R"("GO ON")",
       "Nothing can be fought or tested under 'GO ON': write it with A to Z, digits, - and _.\n"},
      {kTalks2, "C2-N-CLERK", "choices.1.choice_id", R"("拿")",
       "Nothing can be fought or tested under '拿': write it with A to Z, digits, - and _.\n"},
      {kTalks2, "C2-N-CLERK", "choices.0.choice_id", R"("LIFT IT")",
       "Nothing can be fought or tested under 'LIFT IT': write it with A to Z, digits, - and _.\n"},
      {kTalks2, "C2-E-ROBBER", "choices.1.next", R"("$battle")",
       "In the world no talk goes on at '$battle'.\n"},
      {kTalks2, "C2-N-CLERK", "choices.0.on_failure", R"("$service")",
       "In the world no talk goes on at '$service'.\n"},
      {kTalks2, "C2-N-CLERK", "choices.0.action",
       R"({"type": "attribute_check", "attribute": "might"})",
       "An attribute is tested here, so 'difficulty' must be \"easy\", \"normal\", \"hard\" or "
       "\"extreme\".\n"},
      {kTalks3, "dialogue_npc_ch3_clerk", "choices.0.action.difficulty", R"("heavy")",
       "An attribute is tested here, so 'difficulty' must be \"easy\", \"normal\", \"hard\" or "
       "\"extreme\".\n"},
      {kTalks2, "C2-N-CLERK", "choices.0.effects.0.type", R"("pending_story_item")",
       "Only rooms know 'pending_story_item', so nobody can answer this.\n"},
      {kTalks3, "dialogue_npc_ch3_clerk", "choices.1.action.encounter_cycle.1",
       R"("encounter_ch3_wolves")",
       "No battle begins here with 'encounter_ch3_wolves': Encounter does not exist: "
       "encounter_ch3_wolves (request.encounter_id)\n"},
      {kTalks3, "dialogue_npc_ch3_isaac", "choices.0.action.battle_mode", R"("standard")",
       "'encounter_ch3_spar_sword' is fought as \"nonlethal_spar\", so this must say so.\n"},
      {kTalks2, "C2-N-KARL", "choices.0.action.encounter_id", R"("encounter_ch3_spar_archer")",
       "No battle begins here with 'encounter_ch3_spar_archer': Enemy encounter members must use "
       "enemy definitions. (encounter.members[0].unit_id)\n"},
      {kTalks2, "C2-N-KARL", "choices.1.effects.1.path", R"("Q.karl")",
       "'Q.karl' must be an object, or the run could not be saved.\n"},
      {kTalks2, "C2-N-KARL", "choices.1.effects.1.path", R"("Q.carl.state")",
       "The chapter has no place 'Q.carl.state', so nobody can answer this.\n"},
      {kTalks2, "C2-N-CLERK", "choices.0.effects.0", R"({"type": "gold", "amuont": 5})",
       "This changes nothing unless 'amount' says how much.\n"
       "Nobody reads 'amuont' here: 'amount' may be meant. What is read stands in "
       "known_fields.cpp.\n"},
      {kTalks2, "C2-N-OLIVIA", "allowed_locations", R"(["map_ch2_pass"])",
       "'奥莉薇亚' stands at 'map_ch2_town' (player_interaction_projection.cpp), where no talk "
       "begins at 'C2-N-OLIVIA'.\n"},
      {kTalks3, "dialogue_npc_ch3_isaac", "allowed_locations", R"(["map_ch3_gate"])",
       "'dialogue_npc_ch3_isaac' is never said there.\n"},
      {kTalks2, "C2-N-KARL", "choices.1.conditions",
       R"({"path": "Q.karl.state", "op": "eq", "value": "rescued"})",
       "Conditions stand in a list: without \"[\" and \"]\" none counts.\n"},
      {kTalks2, "C2-N-KARL", "choices.1.conditions",
       R"([{"path": "R.day", "op": "gt_path", "value": "Q.last_talks.C2-N-KARL"},
           {"path": "R.dya", "op": "eq", "value": 8}, {"path": "Q.karl.stat", "op": "eq", "value": "unmet"},
           {"path": "BUILD.strength", "op": "gt", "value": 8}, {"path": "R.flags.rang", "op": "eq", "value": true}])",
       "No condition finds anything at 'R.dya'.\nNo condition finds anything at 'Q.karl.stat'.\n"
       "No condition finds anything at 'BUILD.strength'.\n"
       "No condition finds anything at 'R.flags.rang'.\n"},
      {kTalks2, "C2-E-ROBBER", "choices.1.gold_cost", "-5",
       "'gold_cost' must be an integer from 0 on.\n"},
      {kTalks2, "menu", "choices.0.action.service_id", R"("service_ch2_soup")",
       "'service_ch2_soup' is no definition of services.\n"},
      {kTalks3, "menu", "choices.0.action",
       R"({"type": "exploration_entry", "dungeon_id": "dungeon_ch3_forgery"})",
       "'dungeon_ch3_forgery' is no definition of dungeons.\n"},
      {kTalks3, "menu", "choices.0.action",
       R"({"type": "legacy_partner_upgrade_topic", "event_id": "event_hearn"})",
       "'event_hearn' is no definition of events.\n"},
      {kTalks3, "morning", "choices.0.conditions",
       R"([{"path": "R.gold", "op": "gte", "value": 1}])",
       "One answer must be free, without conditions and sure to work, or nobody can leave.\n"},
      {kTalks3, "morning", "choices.0.effects",
       R"([{"type": "consume_story_item", "item_id": "story_ch3_cargo_seal"}])",
       "One answer must be free, without conditions and sure to work, or nobody can leave.\n"},
      {kTalks3, "morning", "choices.0.time_cost", "1",
       "One answer must be free, without conditions and sure to work, or nobody can leave.\n"},
      {kTalks3, "morning", "choices.0.next", R"("morning")",
       "No answer leads out of this talk: it goes round in a circle.\n"},
      {kTalks2, "C2-P01", "choices.0.effects.0",
       R"({"type": "set", "path": "Q.pursuer.state", "value": "prepared"})",
       "Day 14 never ends when a talk changes its pursuer.\n"},
      {kTalks3, "dialogue_npc_ch3_isaac", "choices.1.effects.1",
       R"({"type": "set", "path": "Q.pursuer.state", "value": "gone"})",
       "Day 21 only ends with a pursuer who is \"prepared\".\n"},
      {kEvents3, "ch3_first_morning", "once_per_chapter", "false",
       "This begins again at once after 'morning/LEAVE': make it once_per_chapter, or let the "
       "answer end a condition.\n"},
      {kEvents2, "ch2_first_morning", "",
       R"({"id": "ch2_first_morning", "location_id": "map_ch2_relay", "dialogue_root": "morning", "trigger": "day_start", "conditions": [{"path": "Q.karl.state", "op": "eq", "value": "rescued"}]})",
       "This begins again at once after 'morning/LEAVE': make it once_per_chapter, or let the "
       "answer end a condition.\n"},
      {kEvents2, "ch2_robber", "",
       R"({"id": "ch2_robber", "location_id": "map_ch2_relay", "dialogue_root": "C2-E-ROBBER", "trigger": "day_start", "once_per_chapter": true})",
       "On day 8 this waits behind 'morning' until the game is opened again: let each answer there "
       "set 'Q.morning' to \"$day\", and ask here that it is another day.\n"},
      // In a room.
      {kTalks2, "C2-D-SAMPLE", "choices.0.failure_effects.0.type", R"("gold")",
       "Rooms know no 'gold', so nobody can answer this.\n"},
      {kTalks2, "C2-D-SAMPLE", "choices.0.next", R"("$topics")",
       "In a room no talk goes on at '$topics'.\n"},
      {kTalks2, "C2-D-SAMPLE", "choices.0.action",
       R"({"type": "attribute_check", "attribute": "might"})",
       "An attribute is tested here, so 'difficulty' must be \"easy\", \"normal\", \"hard\" or "
       "\"extreme\".\n"},
      {kTalks2, "C2-D-SAMPLE", "choices.0.choice_id", R"("TAKE IT")",
       "Nothing can be fought or tested under 'TAKE IT': write it with A to Z, digits, - and _.\n"},
      {kRooms, "room_ch2_fort_prison", "chapter2_dialogue_root", R"("C2-D-PRISSON")",
       "Nobody ever says this: no person, event, room or answer leads here.\n"
       "No talk of its chapter begins at 'C2-D-PRISSON', so nobody can enter.\n"},
      {kRooms, "room_ch3_forge_quest", "quest_key", R"("grey")",
       "This must be 'gray', or the story never goes on.\n"
       "'grey' is no quest, so nobody can enter.\n"},
      {kRooms, "room_ch3_forge_quest", "story_item_id", R"("story_ch3_seal")",
       "This must be 'story_ch3_cargo_seal', or the story never goes on.\n"},
      {kTalks2, "C2-D-SAMPLE", "choices.0.effects.0.item_id", R"("story_ch2_sample")",
       "This must be 'story_ch2_abbey_sample', or the story never goes on.\n"},
      {kTalks2, "C2-D-PRISON", "choices.0.temporary_ally", R"("unit_ch2_karl")",
       "'unit_ch2_karl' is no partner, so the battle never begins.\n"},
      {kTalks2, "dropped", "choices.0.conditions",
       R"([{"path": "R.gold", "op": "gte", "value": 1}])",
       "One answer must be free, without conditions and sure to work, or nobody can leave.\n"},
      {kTalks2, "C2-D-SAMPLE", "choices.0.time_cost", "2",
       "Rooms know no 'time_cost', so it changes nothing.\n"},
      {kTalks2, "C2-D-SAMPLE", "choices.0.gold_cost", "2",
       "Rooms know no 'gold_cost', so it changes nothing.\n"},
      {kTalks2, "C2-D-SAMPLE", "choices.0.source_claim_id", R"("sample")",
       "Rooms know no 'source_claim_id', so it changes nothing.\n"},
      // Elsewhere.
      {"chapter_dialogues.chapter_2.partner_profiles", "profile_karl", "integer_additions.speed",
       "2", "No partner can gain 'speed': no battle would begin with him.\n"},
      {"catalogs.dungeons.definitions", "dungeon_ch2_ogre_fortress", "endpoint_passive_pool.0",
       R"("upgrade_ch1_might")",
       "'upgrade_ch1_might' is no \"endpoint_passive\", so nobody could leave the boss.\n"},
      {kTalks2, "C2-N-KARL", "choices.1.effects.1.value", R"("joinde")",
       "Nothing ever asks whether 'Q.karl.state' is \"joinde\".\n"},
      {kTalks2, "C2-N-KARL", "choices.2.conditions.0.value", R"("joinde")",
       "Nothing ever makes 'Q.karl.state' \"joinde\".\n"},
      {"catalogs.services.definitions", "service_ch2_healing", "interaction_actor", R"("医师")",
       "Nobody ever says this: no person, event, room or answer leads here.\n"
       "Nobody called '医师' talks in this chapter.\n"},
      {"catalogs.artifacts.definitions", "artifact_ch2_final_bleedmark", "quest_only", "false",
       "This must be true, or special rooms give away what day 14 needs.\n"},
      {kRooms, "room_ch3_dungeon_supply_camp", "reward_profile",
       R"({"artifact_pool": ["artifact_ch2_final_stoneoath"]})",
       "Only the end of day 14 gives 'artifact_ch2_final_stoneoath', or too few are left then.\n"},
  };
  for (const auto& slip : kSlips) {
    EXPECT_EQ(findings(slipped(sound, slip.list, slip.id, slip.field, slip.value)), slip.expected)
        << slip.id << "." << slip.field << " = " << slip.value;
  }
}

}  // namespace
