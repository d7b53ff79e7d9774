/*
 * Plans a hidden room for the current floor and stores the plan in `exploration` under
 * "hidden_room". A blank plan is stored first; then the floor is checked, the room to hide it next
 * to is found, and one stream draws the outcome and what belongs to it. All draws share that
 * stream, so their order decides the result. A floor that cannot hide a room still succeeds and
 * keeps the blank plan.
 */
#include "services/floors/hidden_room_plan.h"

#include <algorithm>

#include "core/is.h"
#include "core/text_format.h"
#include "services/builds/level_up_service.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/stamina_rules.h"
#include "services/floors/floor_queries.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/room_texts.h"
#include "services/rooms/special_room_rules.h"
#include "services/text/refusal.h"

namespace {

// Matched to the weights below by place, so both need the same length and order. The weights add
// up to 100: stamina has 40 parts of them, a trap 8.
constexpr const char* kOutcomes[] = {"stamina", "artifact", "passive", "trap"};
const Value kOutcomeWeights = Value::array({40, 32, 20, 8});
constexpr const char* kTraps[] = {"hp", "stamina", "weakness"};
// How often the best artifacts are looked at first, where there are any.
constexpr int64_t kBestArtifactBp = 1000;
constexpr size_t kPassives = 3;

bool can_hide_one(const Value& exploration) {
  const Members rooms = exploration["current_floor_graph"]["nodes"].members();
  return StaminaRules::enabled(exploration) &&
         Is::one_of(SpecialRoomRules::extra_source(exploration), {"legacy", "hidden_reward"}) &&
         std::ranges::none_of(
             rooms, [](const Member& room) { return room.value().text("room_kind") == "boss"; });
}

// The room farthest from the entry that is no battle, or "".
std::string farthest_room(const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  const Value adjacency = FloorQueries::_build_adjacency(graph["nodes"], graph["edges"]);
  std::vector<std::string> ids = graph["nodes"].names();
  // Sorted so that a tie goes to the id that comes first: if b and c are both 3 steps away, b
  // stays, since an equal distance does not replace it.
  std::ranges::sort(ids);
  std::string farthest;
  // Starts at -1 so that the entry itself, at distance 0, can still be chosen, while a negative
  // distance cannot.
  int64_t greatest = -1;
  for (const std::string& id : ids) {
    if (RoomResolver::DIRECT_BATTLE_KINDS.contains(graph["nodes"][id].text("room_kind"))) continue;
    const int64_t distance =
        FloorQueries::_shortest_distance(exploration.text("entry_node_id"), id, adjacency);
    if (distance <= greatest) continue;
    greatest = distance;
    farthest = id;
  }
  return farthest;
}

std::string draw_artifact(const ContentDB& content, Xoshiro128SS& stream, const Value& chapter,
                          const Value& exploration, const Value& definition) {
  Value best = Value::array();
  Value others = Value::array();
  for (const Value& id : definition["reward_profile"]["artifact_pool"]) {
    const Value artifact = content.get_definition("artifacts", id.as_text());
    (artifact.text("acquisition_tier") == "a" ? best : others).push(id);
  }
  // The chance is tried only where there are best artifacts; without them this line takes nothing
  // from the stream.
  const bool is_best = !best.empty() && stream.chance_fixed(kBestArtifactBp);
  return ExplorationLootService::_choose_artifact(
      content, stream, chapter, exploration, Object{{"artifact_pool", is_best ? best : others}},
      "");
}

// {ok, passive_ids}
Value draw_passives(const ContentDB& content, Xoshiro128SS& stream, const Value& chapter,
                    const Value& definition) {
  const Value known = LevelUpService::bonus_passive_candidates(content, chapter);
  if (!known.flag("ok")) return known;
  Value ids = Value::array();
  Value weights = Value::array();
  for (const Value& candidate : known["candidates"]) {
    if (!definition["hidden_passive_pool"].contains(candidate["id"])) continue;
    ids.push(candidate["id"]);
    weights.push(candidate["weight"]);
  }
  Value drawn = Value::array();
  // Draws without repeats: the chosen place is erased from both lists, which must stay in step.
  // From weights 5, 3, 2 a draw of place 1 leaves 5, 2. Fewer than three candidates are all taken,
  // and none at all gives an empty list that is still ok.
  while (drawn.size() < kPassives && !ids.empty()) {
    const int64_t place = stream.weighted_index(weights);
    drawn.push(ids[place]);
    ids.erase(place);
    weights.erase(place);
  }
  return Object{{"ok", true}, {"passive_ids", drawn}};
}

Value node_of(const std::string& id, const Value& definition, const Value& anchor) {
  Value position = anchor["position"].as_object();
  // One step beside the anchor, which falls between the rows of a floor laid out with spacing 2:
  // an anchor at y = -4 gives -3.
  position.set("y", position.integer("y") + 1);
  return Object{{"instance_id", id},
                {"room_id", definition["id"]},
                {"room_kind", definition["room_kind"]},
                {"definition_snapshot", definition},
                {"position", position},
                {"status", "unvisited"},
                {"encounter_id", ""},
                {"hidden_room", true}};
}

}  // namespace

Value HiddenRoomPlan::initialize_floor(const ContentDB& content, RngService& rng,
                                       const Value& chapter, Value& exploration) {
  Value hidden = HiddenRoomRules::empty();
  hidden.set("initialized", true);
  hidden.set("floor", exploration["current_floor"]);
  // Stored before the checks, so that a floor without a hidden room counts as initialized too.
  exploration.set("hidden_room", hidden);
  if (!can_hide_one(exploration)) return Object{{"ok", true}};
  const std::string anchor = farthest_room(exploration);
  if (anchor.empty()) return refusal(room_texts::kNowhereToHide);
  const Value dungeon =
      content.get_definition("dungeons", StaminaRules::definition_id(exploration));
  const Value definition = content.get_definition("rooms", dungeon.text("hidden_room_id"));
  if (definition.empty()) return refusal(room_texts::kNothingToHide);
  const std::string context = TextFormat::fill(
      "%s/floor/%d/hidden-room", {exploration["exploration_id"], exploration["current_floor"]});
  Xoshiro128SS* const stream = rng.get_stream(RngService::STREAM_EXPLORATION_ROOM_CONTENT, context);
  if (!stream) return refusal(room_texts::kCannotHide);

  hidden.set("anchor_id", anchor);
  // This snapshot and "rng_after" enclose all draws of the plan, so a new draw belongs between
  // them.
  hidden.set("rng_before", stream->snapshot());
  const std::string outcome = kOutcomes[stream->weighted_index(kOutcomeWeights)];
  hidden.set("outcome", outcome);
  // The range is closed: 0 to 2 are the places in `kTraps` and have to follow its length.
  if (outcome == "trap") hidden.set("trap", kTraps[stream->next_int_closed(0, 2)]);
  if (outcome == "artifact") {
    hidden.set("artifact_id", draw_artifact(content, *stream, chapter, exploration, definition));
  }
  if (outcome == "passive") {
    const Value drawn = draw_passives(content, *stream, chapter, definition);
    if (!drawn.flag("ok")) return drawn;
    hidden.set("passive_ids", drawn["passive_ids"]);
  }
  // The context of the stream doubles as the instance id of the hidden room.
  hidden.set("node",
             node_of(context, definition, exploration["current_floor_graph"]["nodes"][anchor]));
  hidden.set("rng_after", stream->snapshot());
  exploration.set("hidden_room", hidden);
  return Object{{"ok", true}};
}
