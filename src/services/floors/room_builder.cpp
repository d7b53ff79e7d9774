/*
 * Turns one place of the layout into the full document of a room. The room is picked first, the
 * override's fields are laid over its definition, and the kind, the encounter and the reward then
 * follow from the override and that merged definition. Room and reward share one stream, the
 * encounter has another, both named after the slot. A failure at any step ends the build and is
 * returned instead of a room. The content, the RNG service, the request, the base context and the
 * stream records are held by reference and must outlive the builder.
 */
#include "services/floors/room_builder.h"

#include "core/log.h"
#include "core/text_format.h"
#include "services/floors/floor_rules.h"
#include "services/floors/room_pools.h"
#include "services/floors/special_overrides.h"
#include "services/rooms/exploration_exit_rules.h"

namespace {

// The first of several members of an override or a definition that is there.
Value first_given(std::initializer_list<const Value*> members, Value otherwise = {}) {
  // Presence is what counts: a member that is there wins even if it is empty, so an empty pool in
  // an override keeps the definition's pool from being used.
  for (const Value* member : members) {
    if (member) return *member;
  }
  return otherwise;
}

// A pool with a single candidate, for an id that an override names.
Value only(const char* id_field, const std::string& id) {
  return Value::array({Object{{id_field, id}, {"weight", 1}}});
}

// Finds those whom the prince may meet in a room.
Value encounter_pool(const TopologyNode& node, const Value& special, const Value& definition) {
  // From the most to the least specific: a named encounter, a boss encounter for the boss place
  // alone, a pool of the override, then the definition's own. If none is there the result is null,
  // which goes on to the optional selection as it is.
  if (!special.text("encounter_id").empty()) {
    return only("encounter_id", special.text("encounter_id"));
  }
  if (node.role == FloorTopology::ROLE_BOSS && !special.text("boss_encounter_id").empty()) {
    return only("encounter_id", special.text("boss_encounter_id"));
  }
  return first_given({special.find("encounter_pool"), special.find("encounter_candidates"),
                      definition.find("encounter_pool")});
}

// Finds what a room may hold for the prince.
Value reward_pool(const Value& special, const Value& definition) {
  if (!special.text("reward_id").empty()) return only("reward_id", special.text("reward_id"));
  return first_given({special.find("reward_pool"), special.find("reward_candidates"),
                      definition.find("reward_pool")});
}

// What the map shows of a room's rewards.
Value reward_category(const Value& special, const Value& definition) {
  std::string joined;
  for (const Value& category : definition["reward_categories"]) {
    if (!joined.empty()) joined += "、";
    joined += category.to_text();
  }
  // The joined list serves only where neither the override nor the definition has a
  // `reward_category`: categories "a" and "b" then show as "a、b", and no categories as "none".
  return first_given({special.find("reward_category"), definition.find("reward_category")},
                     joined.empty() ? Value::common("none") : joined);
}

// Where the map shows a room.
Value position(const TopologyNode& node) {
  return Object{{"x", node.x}, {"y", node.y}};
}

}  // namespace

// Takes the room that was settled, or draws one.
RoomSelection::Pick RoomBuilder::pick_room(const TopologyNode& node, const Value& special_override,
                                           const RoomFilter& filter, const Value& excluded_kinds,
                                           FloorStream& stream) const {
  std::string required_kind = special_override.text("required_room_kind");
  const Value room_id = special_override["room_id"];
  if (!room_id.as_text().empty()) {
    const Value definition = content_.get_definition("rooms", room_id.as_text());
    // A virtual room has an id but no definition; its kind then has to come from the override or
    // the role.
    if (definition.empty() && !special_override.flag("allow_virtual_room")) {
      return {.failure = FloorRules::_failure("unknown_room",
                                              "special_overrides." + node.slot_id + ".room_id",
                                              "overridden room definition does not exist")};
    }
    // Places that take no drawn content keep their settled room even when it is excluded, since
    // nothing would be drawn there instead. Only the excluded ids are looked at here, not the
    // settled ones or the limit on skill rooms.
    if (!node.takes_content() || !filter.excluded_room_ids.contains(room_id)) {
      return {.selected_id = room_id,
              .definition = definition,
              .snapshot = RoomSelection::_fixed_selection(room_id, stream)};
    }
    // The replacement is to have the kind of the room it stands in for, unless the override asked
    // for a kind itself. An excluded room of kind "recovery" thus leads to a draw that is given
    // "recovery" as its required kind.
    if (required_kind.empty()) required_kind = definition.text("room_kind");
    Log::warning("filtered_room_override_fallback: " + base_context_ +
                 " room=" + room_id.as_text() + " kind=" + required_kind + " slot=" + node.slot_id);
  }
  // Leaves the definition empty as well, so the kind is settled later by the override or the role.
  if (!node.takes_content()) return {.snapshot = RoomSelection::_fixed_selection("", stream)};
  return RoomSelection::_select_room(content_, room_pool_, filter, excluded_kinds, stream,
                                     required_kind, category_profile_);
}

// Chooses the room, whom it holds and what it rewards, in this order.
RoomBuilder::Built RoomBuilder::_build_room_instance(const TopologyNode& node,
                                                     const Value& special_override,
                                                     const RoomFilter& filter,
                                                     const Value& excluded_kinds) {
  // Named after the slot, so that draws for one room do not shift those for another.
  FloorStream stream(rng_, FloorStream::STREAM_ROOM_PREFERRED,
                     TextFormat::concat({base_context_, "/room/", node.slot_id}));
  if (!stream.is_available()) {
    return {.failure = FloorRules::_failure("rng_unavailable", "rng.room",
                                            "room-content RNG stream is unavailable")};
  }
  const RoomSelection::Pick room =
      pick_room(node, special_override, filter, excluded_kinds, stream);
  if (!room.failure.is_null()) return {.failure = room.failure};
  // All that follows reads this merged definition, so `room_fields` can also change the kind and
  // the pools for encounter and reward.
  const Value definition =
      SpecialOverrides::_with_fields(room.definition, special_override["room_fields"]);
  // An exit without a definition ends up as "deeper_exit" by its role. An override whose kind is
  // there but empty does not fall through to that default; it is refused below.
  const Value kind = first_given({special_override.find("kind"), special_override.find("room_kind"),
                                  definition.find("room_kind")},
                                 RoomPools::_default_kind_for_role(node.role));
  if (kind.as_text().empty()) {
    return {.failure = FloorRules::_failure("invalid_room", "rooms." + node.slot_id + ".kind",
                                            "room kind cannot be empty")};
  }

  // A stream of its own, so that drawing the encounter leaves the room stream where it was and the
  // reward drawn from that one does not depend on it.
  FloorStream encounter_stream(rng_, FloorStream::STREAM_ENCOUNTER_PREFERRED,
                               TextFormat::concat({base_context_, "/encounter/", node.slot_id}));
  if (!encounter_stream.is_available()) {
    return {.failure = FloorRules::_failure("rng_unavailable", "rng.encounter",
                                            "encounter RNG stream is unavailable")};
  }
  const RoomSelection::Pick encounter = RoomSelection::_select_optional_pool(
      encounter_pool(node, special_override, definition), "encounter_id", encounter_stream,
      request_.strength_stage);
  if (!encounter.failure.is_null()) return {.failure = encounter.failure};
  const RoomSelection::Pick reward = RoomSelection::_select_optional_pool(
      reward_pool(special_override, definition), "reward_id", stream, request_.strength_stage);
  if (!reward.failure.is_null()) return {.failure = reward.failure};
  // Both records are added only after the last step that can fail, room before encounter; a failed
  // room leaves none.
  stream_records_.push(stream._stream_record());
  stream_records_.push(encounter_stream._stream_record());

  // Gives only defaults: an override can still set another status or danger for the entry. Other
  // places start as "unresolved" and, unless their definition says more, "unknown".
  const bool is_entry = node.role == FloorTopology::ROLE_ENTRY;
  const Value categories = definition["reward_categories"];
  return {.room = Object{
              {"instance_id", node.instance_id},
              {"node_id", node.node_id},
              {"room_id", room.selected_id},
              {"room_kind", kind},
              {"status", first_given({special_override.find("status")},
                                     Value::common(is_entry ? "safe" : "unresolved"))},
              {"position", position(node)},
              {"danger", first_given({special_override.find("danger"), definition.find("danger")},
                                     Value::common(is_entry ? "safe" : "unknown"))},
              {"reward_category", reward_category(special_override, definition)},
              {"role", Value::common(node.role)},
              {"slot_id", node.slot_id},
              {"path_kind", Value::common(node.path_kind())},
              {"path_index", node.path_index},
              {"encounter_id", encounter.selected_id},
              {"reward_candidate_id", reward.selected_id},
              {"definition_snapshot", definition},
              {"reward_categories", categories.as_array()},
              {"room_selection", room.snapshot},
              {"encounter_selection", encounter.snapshot},
              {"reward_selection", reward.snapshot},
              {"special_override", special_override}}};
}

// Makes a room in which nothing was drawn.
Value RoomBuilder::_build_exit_point_instance(const TopologyNode& node,
                                              const std::string& kind) const {
  const std::string title = ExplorationExitRules::title(kind);
  // Has the same members as a room from `_build_room_instance`, with blanks where nothing was
  // picked, and "exit_point" in addition. A member added there has to be added here too if both
  // are to keep one shape.
  return Object{{"instance_id", node.instance_id},
                {"node_id", node.node_id},
                {"room_id", ""},
                {"room_kind", "exit_point"},
                {"status", "unresolved"},
                {"position", position(node)},
                {"danger", "safe"},
                {"reward_category", "none"},
                {"role", node.role},
                {"slot_id", node.slot_id},
                {"path_kind", node.path_kind()},
                {"path_index", node.path_index},
                {"encounter_id", ""},
                {"reward_candidate_id", ""},
                {"definition_snapshot", Object{{"room_kind", "exit_point"},
                                               {"exit_point_kind", kind},
                                               {"title", title},
                                               {"name", title},
                                               {"danger", "safe"},
                                               {"benefit_room", false},
                                               {"options", Value::array()}}},
                {"reward_categories", Value::array()},
                {"room_selection", RoomSelection::NO_PICK},
                {"encounter_selection", RoomSelection::NO_PICK},
                {"reward_selection", RoomSelection::NO_PICK},
                {"special_override", Object{}},
                {"exit_point", Object{{"kind", kind},
                                      {"title", title},
                                      {"cost_text", ExplorationExitRules::_cost_text(kind)}}}};
}
