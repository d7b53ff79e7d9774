/*
 * Turns a pool from the content into one picked id, together with a record of how the pick came
 * about. Entries are checked, those that may not come are left out, and the rest are sorted by id
 * before the stream is asked for a weighted index, so the order in which a pool is written has no
 * bearing on the pick. A room may take two draws from the same stream, first for its kind and then
 * for the room itself; an optional pool takes one at most. Faults come back in the pick's failure,
 * which has to be tested before its id is used.
 */
#include "services/floors/room_selection.h"

#include <algorithm>
#include <map>
#include <utility>

#include "services/floors/floor_rules.h"

namespace {

using Candidates = RoomSelection::Candidates;

// The answer of a draw that failed.
RoomSelection::Pick no_pick(const std::string& code, const std::string& path,
                            const std::string& message) {
  return {.failure = FloorRules::_failure(code, path, message)};
}

// Names an entry of a pool in a fault's path.
std::string entry_path(const std::string& pool, size_t index) {
  return pool + "[" + std::to_string(index) + "]";
}

// The id of a pool's entry, which is that id or an object with it.
std::string entry_id(const Value& entry, const char* id_field) {
  // A text entry is its own id. An object is read by the field that suits its pool and falls back
  // to "id", so {"room_id": "a"} and {"id": "a"} name the same room.
  if (entry.is_text()) return entry.as_text();
  return entry.text(entry.has(id_field) ? id_field : "id");
}

// Ids must be stable, and no two alike.
bool is_new_id(const std::string& id, std::vector<std::string>& seen) {
  // The id is remembered as well as tested, so an entry must pass through here once: a second call
  // with the same id and list is refused.
  if (!RngService::is_valid_context_id(id) || std::ranges::count(seen, id) > 0) return false;
  seen.push_back(id);
  return true;
}

// Draws by weight; -1 when no candidate has any.
int64_t draw(const Candidates& candidates, FloorStream& stream) {
  // The weights stand in the candidates' order, which is what makes the resulting index valid for
  // the candidates too. Sorting or filtering them between the draw and the lookup would yield
  // another pick.
  std::vector<Value> weights;
  for (const SelectionCandidate& candidate : candidates) weights.push_back(candidate.weight);
  return stream->weighted_index(Value::array(std::move(weights)));
}

// Brings candidates into an order that does not depend on who wrote them down.
void sort_by_id(Candidates& candidates) {
  std::ranges::sort(candidates, {}, &SelectionCandidate::id);
}

// Collects the rooms of a pool that may be drawn, or answers the pool's first fault.
Value collect_rooms(const ContentDB& content, const Value& pool, const RoomFilter& filter,
                    const Value& excluded_kinds, const std::string& required_kind,
                    Candidates& rooms) {
  // This list also holds the ids of rooms that are left out further down, so a room listed twice
  // is a fault even if its kind is excluded.
  std::vector<std::string> seen;
  for (size_t i = 0; i < pool.size(); ++i) {
    const Value entry = pool[i];
    const std::string path = entry_path("room_pool", i);
    if (!entry.is_text() && !entry.is_object()) {
      return FloorRules::_failure("invalid_room_pool", path,
                                  "room pool entries must be strings or objects");
    }
    const std::string id = entry_id(entry, "room_id");
    if (!is_new_id(id, seen)) {
      return FloorRules::_failure("invalid_room_pool", path, "room IDs must be unique stable IDs");
    }
    const Value definition = content.get_definition("rooms", id);
    if (definition.empty()) {
      return FloorRules::_failure("unknown_room", path, "room definition does not exist");
    }
    const Value kind = definition["room_kind"];
    // Leaving a room out is no fault. The weight is read after these tests, so it matters just for
    // rooms that may come.
    if (excluded_kinds.contains(kind)) continue;
    if (!required_kind.empty() && kind.as_text() != required_kind) continue;
    if (filter._room_is_filtered(id, definition)) continue;
    // The entry's weight goes before that of the definition: with a selection_weight of 5 and an
    // entry that says 2, the room counts 2; without a weight in the entry it counts 5. A weight of
    // 0 is accepted and keeps the room among the recorded candidates.
    const int64_t weight = entry.integer("weight", definition.integer("selection_weight"));
    if (weight < 0) {
      return FloorRules::_failure("invalid_room_pool", path + ".weight",
                                  "room weight cannot be negative");
    }
    rooms.push_back({id, weight, entry, definition});
  }
  sort_by_id(rooms);
  return {};
}

// Draws a kind by the weights and leaves only its rooms. Answers the roll's snapshot.
RoomSelection::Pick draw_kind(Candidates& rooms, const Value& weights, FloorStream& stream) {
  // The map orders the kinds by name, and each group keeps the order by id in which its rooms
  // arrive, so neither is sorted again. The rooms are moved out here; the caller's list becomes
  // usable once the drawn group is put back, and after a failure it must be dropped.
  std::map<std::string, Candidates> by_kind;
  for (SelectionCandidate& room : rooms) {
    by_kind[room.definition.text("room_kind")].push_back(std::move(room));
  }
  Candidates kinds;
  for (const auto& [kind, members] : by_kind) {
    Value ids = Value::array();
    bool any_weight = false;
    for (const SelectionCandidate& room : members) {
      // Noted before any weight is looked at, so the eligible ids include rooms of weight 0.
      ids.push(room.id);
      any_weight = any_weight || room.weight > 0;
    }
    const int64_t weight = weights.integer(kind);
    // A kind takes part when it has a weight above 0 and so does at least one of its rooms;
    // otherwise the draw for a room that follows could find nothing. With weights {combat: 3,
    // rest: 1} and every rest room at 0, combat is the one kind left to draw.
    if (weight <= 0 || !any_weight) continue;
    kinds.push_back(
        {kind, weight, Object{{"room_kind", kind}, {"eligible_definition_ids", std::move(ids)}}});
  }
  if (kinds.empty()) {
    return no_pick("empty_room_category_pool", "room_category_weights",
                   "no positively weighted room category has an eligible definition");
  }
  // Taken ahead of the draw, because drawing moves the stream on and the record needs its state
  // from both sides.
  const Value before = stream.snapshot();
  const int64_t index = draw(kinds, stream);
  if (index < 0) {
    return no_pick("room_category_selection_failed", "room_category_weights",
                   "room category pool has no positive weighted candidate");
  }
  rooms = std::move(by_kind[kinds[index].id]);
  Value snapshot = RoomSelection::_selection_snapshot(kinds, index, stream, before);
  // The draws for kind and room share one stream and therefore one context. The suffix tells their
  // records apart, as in "f1/room-kind" beside "f1"; the stream itself keeps its context.
  snapshot.set("stable_context_id", stream.context().as_text() + "/room-kind");
  return {.selected_id = kinds[index].id, .snapshot = std::move(snapshot)};
}

// The record of a pick among candidates with these ids.
Value snapshot_of(const Value& ids, const Value& candidates, int64_t selected_index,
                  FloorStream& stream, const Value& before) {
  // The ids and candidates run in parallel, and the index must be valid for both, so failed draws
  // are turned away before this point. The state after the draw is read here, so nothing else may
  // draw from the stream between the pick and this call.
  return Object{{"candidate_ids", ids},
                {"candidates", candidates},
                {"selected_index", selected_index},
                {"selected_id", ids[selected_index]},
                {"selected_candidate", candidates[selected_index]},
                {"stream_name", stream.name()},
                {"stable_context_id", stream.context()},
                {"rng_before", before},
                {"rng_after", stream.snapshot()}};
}

}  // namespace

// Draws a kind of room where kinds have weights, then one of its rooms.
RoomSelection::Pick RoomSelection::_select_room(const ContentDB& content, const Value& pool,
                                                const RoomFilter& filter,
                                                const Value& excluded_kinds, FloorStream& stream,
                                                const std::string& required_kind,
                                                const Value& category_profile) {
  Candidates rooms;
  Value fault = collect_rooms(content, pool, filter, excluded_kinds, required_kind, rooms);
  // On a fault the list may already hold part of the pool, so the fault is dealt with before the
  // rooms are looked at.
  if (!fault.is_null()) return {.failure = std::move(fault)};
  if (rooms.empty()) {
    return no_pick("empty_room_pool", "room_pool",
                   "random room node requires a non-empty room pool");
  }

  const Value weights = category_profile["weights"];
  const char* mode = required_kind.empty() ? "definition_weight_only"
                                           : "required_room_kind_then_definition_weight";
  Pick kind;
  // A required kind goes before the category weights. The rooms are already narrowed down to it,
  // so a draw among kinds would have nothing to decide.
  if (required_kind.empty() && !weights.empty()) {
    mode = "room_kind_then_definition_weight";
    kind = draw_kind(rooms, weights, stream);
    if (!kind.failure.is_null()) return kind;
  }

  // When a kind was drawn, this is the state which that draw left behind, so the two records
  // follow on from each other.
  const Value before = stream.snapshot();
  const int64_t index = draw(rooms, stream);
  if (index < 0) {
    return no_pick("room_selection_failed", "room_pool",
                   "room pool has no positive weighted candidate");
  }
  Value snapshot = _selection_snapshot(rooms, index, stream, before);
  snapshot.set("selection_mode", mode);
  snapshot.set("category_profile_id", category_profile.text_or("profile_id", "unconfigured"));
  snapshot.set("category_weights", weights.as_object());
  snapshot.set("required_room_kind", required_kind);
  if (!kind.snapshot.is_null()) snapshot.set("room_kind_selection", kind.snapshot);
  return {.selected_id = rooms[index].id,
          .definition = rooms[index].definition,
          .snapshot = std::move(snapshot)};
}

RoomSelection::Pick RoomSelection::_select_optional_pool(const Value& pool, const char* id_field,
                                                         FloorStream& stream,
                                                         int64_t strength_stage) {
  if (!pool.is_null() && !pool.is_array()) {
    return no_pick("invalid_candidate_pool", id_field, "candidate pool must be an array");
  }
  // No entries means no draw: the stream stays where it is, and the pick has neither a failure nor
  // an id. A pool whose entries all miss the strength stage is a different case and goes on to the
  // draw without candidates.
  if (pool.empty()) return {.snapshot = _fixed_selection(NOTHING, stream)};
  Candidates candidates;
  std::vector<std::string> seen;
  for (size_t i = 0; i < pool.size(); ++i) {
    const Value entry = pool[i];
    if (!entry.is_text() && !entry.is_object()) {
      return no_pick("invalid_candidate_pool", entry_path(id_field, i),
                     "candidate must be a string or object");
    }
    // A bound that is not given defaults to the stage itself and so excludes nothing; both bounds
    // are inclusive. At stage 3, a minimum of 4 drops the entry since 4 > 3, while a maximum of 3
    // keeps it.
    if (entry.integer("stage_minimum", strength_stage) > strength_stage ||
        entry.integer("stage_maximum", strength_stage) < strength_stage) {
      continue;
    }
    const std::string id = entry_id(entry, id_field);
    const int64_t weight = entry.integer("weight", 1);
    // Ids are compared among the entries that fit the stage. One id may therefore be listed twice
    // with separate ranges, say 1 to 2 and 3 to 5, to give it a different weight in each.
    if (weight < 0 || !is_new_id(id, seen)) {
      return no_pick("invalid_candidate_pool", entry_path(id_field, i),
                     "candidate ID/weight is invalid or duplicated");
    }
    candidates.push_back({id, weight, entry});
  }
  sort_by_id(candidates);
  const Value before = stream.snapshot();
  const int64_t index = draw(candidates, stream);
  if (index < 0) {
    return no_pick("candidate_selection_failed", id_field, "candidate pool has no positive weight");
  }
  return {.selected_id = candidates[index].id,
          .snapshot = _selection_snapshot(candidates, index, stream, before)};
}

// Writes down a draw with all that could have been drawn.
Value RoomSelection::_selection_snapshot(const Candidates& candidates, int64_t selected_index,
                                         FloorStream& stream, const Value& before) {
  Value ids = Value::array();
  Value entries = Value::array();
  for (const SelectionCandidate& candidate : candidates) {
    const Value id = candidate.id;
    ids.push(id);
    entries.push(Object{{"id", id}, {"weight", candidate.weight}, {"candidate", candidate.entry}});
  }
  return snapshot_of(ids, entries, selected_index, stream, before);
}

Value RoomSelection::_fixed_selection(const Value& selected_id, FloorStream& stream) {
  // Nothing is drawn here, so this one state serves as both before and after.
  const Value now = stream.snapshot();
  if (selected_id.as_text().empty()) {
    Value snapshot = NO_PICK;
    snapshot.set("stream_name", stream.name());
    snapshot.set("stable_context_id", stream.context());
    snapshot.set("rng_before", now);
    snapshot.set("rng_after", now);
    return snapshot;
  }
  const Value candidate = Object{{"id", selected_id}, {"weight", 1}, {"candidate", selected_id}};
  // A settled id is written down as a draw from a pool of one, with index 0, so the record has the
  // same shape as that of a real draw.
  return snapshot_of(Value::array({selected_id}), Value::array({candidate}), 0, stream, now);
}
