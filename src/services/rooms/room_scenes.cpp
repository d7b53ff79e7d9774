/*
 * Chooses how a room looks when the prince enters it and puts together the options that go with
 * that look. `enter` gathers the scenes that fit, narrows them by what was told before, picks one
 * by a stable roll and notes it in the chapter's flags, on which the next choice depends.
 * `options` then joins the chosen scene with the room's definition.
 */
#include "services/rooms/room_scenes.h"

#include <algorithm>
#include <vector>

#include "core/text_format.h"
#include "services/documents/journey_turn.h"
#include "services/economy/balance_revision_rules.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/room_resolver.h"

namespace {

constexpr char kTwice[] = "/twice";        // after the mark of a scene
constexpr char kLastFloor[] = "told_on/";  // before a text: the floor where it was told last

// Keeps those of which something holds, if there are any.
template <class Test>
void prefer(std::vector<Value>& scenes, Test holds) {
  // Where none passes, the list stays as it is, so narrowing never empties it.
  if (std::ranges::any_of(scenes, holds)) {
    std::erase_if(scenes, [&](const Value& scene) { return !holds(scene); });
  }
}

Value floor_of(const Value& chapter) {
  const Value exploration = chapter["exploration"];
  return TextFormat::fill(
      "%s/%d", {exploration.text("exploration_id"), exploration.integer("current_floor")});
}

// All that the room can look like now.
std::vector<Value> scenes_of(const Value& chapter, const Value& room, const Value& definition) {
  std::vector<Value> scenes;
  int64_t place = 0;
  const auto add = [&](Value scene) {
    const bool is_here =
        !scene.has("encounter_id") || scene["encounter_id"] == room["encounter_id"];
    const bool holds =
        !scene.has("condition") || DialogueData::matches(chapter, scene["condition"]);
    // Counted for scenes that are dropped below too, so that a scene keeps its place, and thereby
    // its turn, when the conditions of others change.
    scene.set("has_its_turn", JourneyTurn::has(chapter, place++));
    if (is_here && holds) scenes.push_back(scene);
  };
  // The room's plain description has neither encounter nor condition and is always in, so there is
  // at least one scene to choose from.
  add(Object{{"text_id", definition["description_text_id"]}, {"options", definition["options"]}});
  for (const Value& scene : definition["scenes"]) add(scene);
  return scenes;
}

}  // namespace

Value RoomScenes::enter(Value& chapter, const Value& room, const Value& definition) {
  std::vector<Value> scenes = scenes_of(chapter, room, definition);
  const auto is_told = [&](const Value& scene, const char* times = "") {
    return chapter["flags"].flag(mark_of(scene.text("text_id")) + times);
  };
  const Value floor = floor_of(chapter);
  const auto is_told_here = [&](const Value& scene) {
    return chapter["flags"][kLastFloor + scene.text("text_id")] == floor;
  };
  const std::string trip = chapter["exploration"].text("exploration_id") + "/";
  // Each wish narrows what the one before has left, so the earlier ones weigh more. A scene told
  // twice on an earlier trip still beats one already told on this floor.
  prefer(scenes, [&](const Value& scene) { return !is_told_here(scene); });
  prefer(scenes, [&](const Value& scene) {
    return !chapter["flags"].text(kLastFloor + scene.text("text_id")).starts_with(trip);
  });
  prefer(scenes, [&](const Value& scene) { return !is_told(scene) && scene.has("condition"); });
  prefer(scenes, [&](const Value& scene) { return !is_told(scene); });
  prefer(scenes, [&](const Value& scene) { return !is_told(scene, kTwice); });
  prefer(scenes, [](const Value& scene) { return scene.flag("has_its_turn"); });
  Value scene = scenes[static_cast<size_t>(BalanceRevisionRules::stable_roll(
      chapter, room.text("instance_id"), static_cast<int64_t>(scenes.size())))];
  // Has to be asked before the floor is noted below, which would make it true for every scene.
  if (is_told_here(scene)) scene.set("told_here", true);
  // The first telling sets the plain mark, and later ones the mark with "/twice".
  chapter.set("flags", mark_of(scene.text("text_id")) + (is_told(scene) ? kTwice : ""), true);
  chapter.set("flags", kLastFloor + scene.text("text_id"), floor);
  return scene;
}

Value RoomScenes::options(const Value& definition, const Value& scene) {
  Value options = Value::array();
  for (const Value& said : scene["options"]) {
    // An id that the definition lacks gives an empty option, which then consists of the scene's
    // members alone.
    Value option = RoomResolver::_find_option(definition["options"], said.text("id"));
    Value finds = option["search_profile"];
    // Joined one by one, since copying the scene's members below replaces the whole profile. From
    // {a: 1, b: 2} and the scene's {b: 3} comes {a: 1, b: 3}.
    for (const auto& [name, member] : said["search_profile"].members()) finds.set(name, member);
    for (const auto& [name, member] : said.members()) option.set(name, member);
    // An empty profile is not added, because RoomResolver takes its mere presence as the sign of a
    // search.
    if (!finds.empty()) option.set("search_profile", finds);
    options.push(option);
  }
  return options;
}

std::string RoomScenes::mark_of(const std::string& text_id) {
  return "scene/" + text_id;
}
