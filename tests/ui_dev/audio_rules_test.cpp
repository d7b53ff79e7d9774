/*
 * Checks which music and ambience go with each state of the game, with their scales, fade and
 * marks. Small helpers put together the JSON of a screen, resolve() turns it into a scene, and
 * told() writes that down as one line to compare with the table. In the end the sounds of all rows
 * are held against the cue catalog, so that the table has to cover it.
 */
#include "ui_dev/audio/audio_scene_rules.h"

#include <gtest/gtest.h>

#include <set>

#include "core/json.h"
#include "ui_dev/audio/audio_cue_catalog.h"

namespace {

// Drops the parser's error; the test notices broken text because the result is then no object.
Value json(const std::string& text) {
  return Json::parse(text).value;
}

// The screen of an expedition whose current room is as told.
std::string expedition(const std::string& dungeon, const std::string& room,
                       const std::string& more = "") {
  // The extra text lands inside "exploration", behind the floor graph, so it must begin with a
  // comma. The room is stored under "r", the id that the current room names.
  return R"({"exploration": {"exploration_id": "e", "current_room_instance_id": "r", "dungeon_id": ")" +
         dungeon + R"(", "current_floor_graph": {"nodes": {"r": )" + room + "}}" + more + "}}";
}

// The first four fields are handed to resolve(), and the last is the line that told() must give.
struct Situation {
  const char* page;
  std::string model;
  bool battle;
  const char* lifecycle;
  // What is heard: music, ambience, both scales, the fade, and "live", "battle", "tension".
  const char* heard;
};

// Writes a scene down in one line.
std::string told(const AudioScene& scene) {
  // Whoever holds lets the present sound go on, so the other fields don't matter.
  if (scene.hold) return "the same";
  char text[200];
  // Cuts off what doesn't fit and still ends the text, so long cue names can't write past the
  // buffer.
  std::snprintf(text, sizeof text, "%s/%s %.2f %.2f %.1f%s%s%s", scene.music.c_str(),
                scene.ambience.c_str(), scene.music_scale, scene.ambience_scale, scene.fade,
                scene.live ? " live" : "", scene.battle ? " battle" : "",
                scene.tension ? " tension" : "");
  return text;
}

std::string at(const std::string& location) {
  return R"({"document": {"chapter1": {"location_id": ")" + location + R"("}}})";
}

// The model must end with its closing brace, which is taken off to append the document. It can't
// come from at(), which has a "document" already and would give the key twice; such rows put
// "chapter1" at the top instead.
std::string battle(const std::string& input, std::string model) {
  model.pop_back();
  return model + R"(, "document": {"battle_in_progress": {"input_snapshot": )" + input + "}}}";
}

}  // namespace

// The page goes first: "settings" holds even in a battle, and "main" has the menu's music wherever
// one stands. Then a battle goes before the lifecycle, as the row with "settlement" and a battle
// shows.
TEST(AudioSceneRules, GiveEachSituationItsSound) {
  const std::string camp = "dungeon_ch1_goblin_camp";
  // A room that changes nothing. Against it, "high" danger adds tension, an entry room lowers the
  // music to 0.80 and has no tension even with "boss" danger, and a demon contract changes the
  // ambience and takes the tension away.
  const std::string plain = R"({"room_kind": "battle", "danger": "low"})";
  // Battles lower the ambience to 0.65 and shorten the fade from 1.6 to 0.7. Boss music has
  // several causes: the kind "boss" or "pursuer", the final encounter's id, or a "boss" tag on an
  // enemy, who needn't be the first. Unknown places sound like a town and unknown dungeons like
  // stone, unless the exploration is of the type "wilderness".
  const Situation situations[] = {
      {"settings", at("map_ch2_pass"), true, "active_run", "the same"},
      {"main", at("map_ch2_pass"), false, "active_run", "menu/ 1.00 1.00 1.6"},
      {"growth", "{}", false, "settlement", "menu/ 1.00 1.00 1.6"},
      {"", "{}", false, "settlement", "haven/ 1.00 1.00 1.6"},
      {"", "{}", false, "terminal_choices", "haven/ 1.00 1.00 1.6"},
      {"", "{}", false, "start_draft", "menu/ 1.00 1.00 1.6"},
      {"", "{}", true, "settlement", "journey/amb_town 1.00 0.65 0.7 live battle"},

      {"", at("map_ch1_temporary_base"), false, "", "journey/amb_fire 1.00 1.00 1.6 live"},
      {"", at("map_ch1_adventurer_guild"), false, "", "journey/amb_hall 1.00 1.00 1.6 live"},
      {"", at("map_ch1_wilderness_depths"), false, "", "journey/amb_forest 1.00 1.00 1.6 live"},
      {"", at("map_ch2_guild"), false, "", "journey/amb_hall 1.00 1.00 1.6 live"},
      {"", at("map_ch2_warehouse"), false, "", "journey/amb_yard 1.00 1.00 1.6 live"},
      {"", at("map_ch2_relay"), false, "", "journey/amb_fire 1.00 1.00 1.6 live"},
      {"", at("map_ch2_pass"), false, "", "journey/amb_wind 1.00 1.00 1.6 live"},
      {"", at("map_ch3_guild"), false, "", "journey/amb_hall 1.00 1.00 1.6 live"},
      {"", at("map_ch3_depot"), false, "", "journey/amb_yard 1.00 1.00 1.6 live"},
      {"", at("map_ch3_orphanage"), false, "", "journey/amb_refuge 1.00 1.00 1.6 live"},
      {"", at("map_ch3_hideout"), false, "", "journey/amb_refuge 1.00 1.00 1.6 live"},
      {"", at("map_ch3_gate"), false, "", "journey/amb_wind 1.00 1.00 1.6 live"},
      {"", at("map_ch3_dragon_valley"), false, "", "journey/amb_forest 1.00 1.00 1.6 live"},
      {"", at("map_ch3_final_throne"), false, "", "dungeon/amb_throne 1.00 1.00 1.6 live"},
      {"", at("anywhere"), false, "", "journey/amb_town 1.00 1.00 1.6 live"},

      {"", expedition(camp, plain), false, "", "dungeon/amb_mine 1.00 1.00 1.6 live"},
      {"", expedition(camp, R"({"danger": "high"})"), false, "",
       "dungeon/amb_mine 1.00 1.00 1.6 live tension"},
      {"", expedition(camp, R"({"room_kind": "entry", "danger": "boss"})"), false, "",
       "dungeon/amb_mine 0.80 1.00 1.6 live"},
      {"", expedition("dungeon_ch1_wilderness_depths", plain), false, "",
       "journey/amb_forest 1.00 1.00 1.6 live"},
      {"", expedition("dungeon_ch1_bone_catacomb", plain), false, "",
       "dungeon/amb_stone 1.00 1.00 1.6 live"},
      {"", expedition("dungeon_ch2_ogre_fortress", plain), false, "",
       "dungeon/amb_fortress 1.00 1.00 1.6 live"},
      {"", expedition("dungeon_ch2_corrupted_abbey", plain), false, "",
       "dungeon/amb_abbey 1.00 1.00 1.6 live"},
      {"", expedition("dungeon_ch3_forge", plain), false, "",
       "dungeon/amb_forge 1.00 1.00 1.6 live"},
      {"", expedition("dungeon_ch3_archive", plain), false, "",
       "dungeon/amb_archive 1.00 1.00 1.6 live"},
      {"", expedition("new", plain), false, "", "dungeon/amb_stone 1.00 1.00 1.6 live"},
      {"", expedition("new", plain, R"(, "exploration_type": "wilderness")"), false, "",
       "journey/amb_forest 1.00 1.00 1.6 live"},
      {"",
       expedition(camp, R"({"danger": "high"})",
                  R"(, "blocking_choice": {"type": "demon_contract"})"),
       false, "", "dungeon/amb_demon 1.00 1.00 1.6 live"},

      {"", battle(R"({"battle_kind": "boss"})", expedition(camp, R"({"danger": "boss"})")), true,
       "", "boss/amb_mine 1.00 0.65 0.7 live battle tension"},
      {"", battle(R"({"teams": {"enemy": [{}, {"tags": ["boss"]}]}})", expedition(camp, plain)),
       true, "", "boss/amb_mine 1.00 0.65 0.7 live battle"},
      {"",
       battle(R"({"battle_kind": "normal", "teams": {"enemy": [{"tags": []}]}})",
              expedition(camp, plain)),
       true, "", "dungeon/amb_mine 1.00 0.65 0.7 live battle"},
      {"",
       battle(R"({"battle_kind": "pursuer"})",
              "{\"chapter1\": {\"location_id\": \"map_ch1_temporary_base\"}}"),
       true, "", "boss/amb_fire 1.00 0.65 0.7 live battle"},
      {"",
       battle(R"({"encounter_id": "encounter_ch3_final_sovereign"})",
              "{\"chapter1\": {\"location_id\": \"map_ch3_final_throne\"}}"),
       true, "", "boss/amb_throne 1.00 0.65 0.7 live battle"},
  };
  std::set<std::string> heard;
  for (const Situation& one : situations) {
    const Value model = json(one.model);
    // Stops the whole test, as a row with broken JSON would otherwise be judged by an empty model.
    ASSERT_TRUE(model.is_object()) << one.model;
    const AudioScene scene =
        AudioSceneRules::resolve(one.page, model, one.battle, Object{{"lifecycle", one.lifecycle}});
    EXPECT_EQ(told(scene), one.heard) << one.model;
    heard.insert({scene.music, scene.ambience});
  }
  // Works both ways: each music and ambience cue must occur in some row, and no cue of another
  // kind may. Whoever adds such a cue to the catalog has to add a situation that plays it.
  for (const AudioCueCatalog::Cue& cue : AudioCueCatalog::CUES) {
    const bool chosen_here =
        cue.kind == AudioCueCatalog::Kind::kMusic || cue.kind == AudioCueCatalog::Kind::kAmbience;
    EXPECT_EQ(heard.contains(std::string(cue.id)), chosen_here) << cue.id;
  }
}
