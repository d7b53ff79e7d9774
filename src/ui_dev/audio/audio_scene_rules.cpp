/*
 * Maps a page, the run's state and the cycle to one AudioScene, and keeps no state of its own.
 * resolve() goes from the outermost case inwards: settings, another title page, certain
 * lifecycles, then an expedition or the open world. A fight that is still shown is laid over the
 * scene of its place, so it takes over the ambience, and the music too unless it is a great
 * battle.
 */
#include "ui_dev/audio/audio_scene_rules.h"

#include <algorithm>
#include <string_view>

#include "ui_dev/place_look.h"

namespace {

struct DungeonSound {
  std::string_view dungeon;
  std::string_view music;
  std::string_view ambience;
};
constexpr DungeonSound kDungeons[] = {{"dungeon_ch1_wilderness_depths", "journey", "amb_forest"},
                                      {"dungeon_ch1_goblin_camp", "dungeon", "amb_mine"},
                                      {"dungeon_ch1_bone_catacomb", "dungeon", "amb_stone"},
                                      {"dungeon_ch2_ogre_fortress", "dungeon", "amb_fortress"},
                                      {"dungeon_ch2_corrupted_abbey", "dungeon", "amb_abbey"},
                                      {"dungeon_ch3_forge", "dungeon", "amb_forge"},
                                      {"dungeon_ch3_archive", "dungeon", "amb_archive"}};

AudioScene scene(std::string_view music, std::string_view ambience, bool live) {
  AudioScene result;
  result.music = music;
  result.ambience = ambience;
  result.live = live;
  return result;
}

AudioScene world_scene(const std::string& location) {
  const PlaceLook* const place = PlaceLook::find(location);
  return scene(location == "map_ch3_final_throne" ? "dungeon" : "journey",
               place ? place->ambience : "amb_town", true);
}

AudioScene dungeon_scene(const Value& exploration) {
  const auto* const found =
      std::ranges::find(kDungeons, exploration.text("dungeon_id"), &DungeonSound::dungeon);
  // A dungeon that isn't in the table is told apart by its type, and sounds like a forest or like
  // stone.
  if (found != std::end(kDungeons)) return scene(found->music, found->ambience, true);
  const bool outside = exploration.text("exploration_type") == "wilderness";
  return outside ? scene("journey", "amb_forest", true) : scene("dungeon", "amb_stone", true);
}

AudioScene expedition_scene(const Value& exploration, bool battle_playing) {
  // Returns before the room is looked at, so this scene has neither tension nor softer music. A
  // fight that is being shown takes precedence.
  if (!battle_playing && exploration["blocking_choice"].text("type") == "demon_contract") {
    return scene("dungeon", "amb_demon", true);
  }
  AudioScene result = dungeon_scene(exploration);
  const Value room =
      exploration["current_floor_graph"]["nodes"][exploration.text("current_room_instance_id")];
  const std::string& kind = room.text("room_kind");
  const std::string& danger = room.text("danger");
  // An entry or recovery room has its music at 0.8 and no tension, even if its danger is "high".
  const bool recovering = kind == "entry" || kind == "recovery";
  if (recovering) result.music_scale = 0.8f;
  result.tension = !recovering && (danger == "high" || danger == "boss");
  return result;
}

// Whether a fight is one of those that people tell of afterwards.
bool is_great_battle(const Value& input) {
  // One sign is enough: the kind of fight, this one encounter, or an enemy marked by a flag or a
  // tag.
  const std::string& kind = input.text("battle_kind");
  const Value enemies = input["teams"]["enemy"];
  return kind == "boss" || kind == "pursuer" ||
         input.text("encounter_id") == "encounter_ch3_final_sovereign" ||
         std::any_of(enemies.begin(), enemies.end(), [](const Value& unit) {
           return unit.flag("boss_tag") || unit["tags"].contains("boss");
         });
}

bool is_one_of(const std::string& word, std::initializer_list<std::string_view> words) {
  return std::ranges::find(words, word) != words.end();
}

}  // namespace

Value AudioSceneRules::chapter_of(const Value& model) {
  const Value own = model["document"]["chapter1"];
  return own.is_object() ? own : model["chapter1"].as_object();
}

Value AudioSceneRules::exploration_of(const Value& model) {
  // An empty object counts as an answer: resolve() then takes the open world, and no expedition is
  // looked for in the chapter.
  const Value shown = model["exploration"];
  return shown.is_object() ? shown : chapter_of(model)["exploration"].as_object();
}

AudioScene AudioSceneRules::resolve(const std::string& shell_page, const Value& model,
                                    bool battle_playing, const Value& cycle) {
  // Asked first, since the next test would take this page for a menu.
  if (shell_page == "settings") {
    AudioScene same;
    same.hold = true;
    return same;
  }
  if (!shell_page.empty()) return scene("menu", "", false);
  const std::string& lifecycle = cycle.text("lifecycle");
  // While a fight is shown the lifecycle is passed over, so the fight is heard to its end even if
  // the cycle has moved on.
  if (!battle_playing) {
    if (is_one_of(lifecycle, {"terminal_choices", "settlement"})) return scene("haven", "", false);
    if (is_one_of(lifecycle, {"meta_ready", "start_draft", "activating"})) {
      return scene("menu", "", false);
    }
  }
  const Value exploration = exploration_of(model);
  AudioScene result = exploration.empty() ? world_scene(chapter_of(model).text("location_id"))
                                          : expedition_scene(exploration, battle_playing);
  if (battle_playing) {
    if (is_great_battle(model["document"]["battle_in_progress"]["input_snapshot"])) {
      result.music = "boss";
    }
    // Undoes the 0.8 of a recovery room; tension stays as the room has it.
    result.music_scale = 1;
    result.ambience_scale = 0.65f;
    result.fade = 0.7;
    result.battle = true;
  }
  return result;
}
