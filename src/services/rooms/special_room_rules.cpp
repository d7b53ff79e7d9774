/*
 * Plans the extra rooms of an expedition and answers questions about that plan. `ensure_floor` is
 * the entry point: it has `generate_schedule` draw the plan when none is initialized, then moves
 * the list of seen groups up to the current floor. The plan lives in the exploration document as
 * `special_room_schedule`, and `current_record` finds the current floor's entry in it for
 * `extra_source` and `resolve_floor_budget`. The latter belongs after the floor's graph is built,
 * since it judges by the nodes that it finds there. Draws come from one random stream in a fixed
 * order, and its snapshots are stored beside the results.
 */
#include "services/rooms/special_room_rules.h"

#include <algorithm>
#include <vector>

#include "core/failure.h"
#include "core/text_format.h"
#include "services/documents/exploration_state.h"
#include "services/documents/stamina_rules.h"
#include "services/text/refusal.h"

namespace {

// One, two or three extra rooms.
const Value kCountWeights = Value::array({35, 55, 10});
// The order here must match the order of the weights passed in `generate_schedule`, because the
// drawn index picks the name. With 65, 20 and 15 the index 1 means "ordinary_reward".
constexpr const char* kSources[] = {"special", "ordinary_reward", "hidden_reward"};
constexpr int64_t kSpecialWeight = 65;
constexpr int64_t kOrdinaryWeight = 20;
constexpr int64_t kHiddenWeight = 15;

// Used both when the dungeon offers no usable room at all and when a special slot finds each
// offered group already planned.
constexpr char kNoRooms[] = "text_code_special_room_no_rooms";
constexpr char kNoWay[] = "text_code_special_room_no_way";

// Says why there is no schedule.
Value refuse(const char* text_key) {
  return refusal("special_room_schedule", text_key);
}

// A document without the field counts as being on floor 1. `Checks::is_ahead` uses the same
// default, so the two must change together.
int64_t current_floor(const Value& exploration) {
  return exploration.integer("current_floor", 1);
}

// The schedule of an expedition, or an empty one where none was drawn.
Value schedule_of(const Value& exploration) {
  const Value stored = exploration["special_room_schedule"];
  return stored.is_object() ? stored : ExplorationState::no_special_rooms();
}

// The templates of the special rooms that a dungeon may have, ordered by id.
std::vector<Value> special_rooms(const ContentDB& content, const Value& exploration) {
  // The pool lists ids only, so each room is looked up and must pass every test: formal, enabled,
  // of a group in `KIND_GROUPS`, and not of the disguised kind.
  const Value dungeon =
      content.get_definition("dungeons", StaminaRules::definition_id(exploration));
  std::vector<Value> rooms;
  for (const Value& id : dungeon["special_room_pool_ids"]) {
    const Value room = content.get_definition("rooms", id.as_text());
    const std::string& group = room.text("special_group");
    const bool is_known = std::ranges::any_of(
        SpecialRoomRules::KIND_GROUPS, [&](const auto& kind) { return kind.group == group; });
    if (room.text("coverage") == "formal" && room.flag("enabled") && is_known &&
        room.text("special_room_kind") != SpecialRoomRules::DISGUISED) {
      rooms.push_back(room);
    }
  }
  // The weighted draw answers with an index into this list. Sorting by id makes the result
  // independent of the order in which the content lists its pool.
  std::ranges::sort(rooms, {},
                    [](const Value& room) -> const std::string& { return room.text("id"); });
  return rooms;
}

// Draws which floors of the window get an extra room. The first floor and a dungeon's boss floor
// never do.
std::vector<int64_t> draw_floors(const Value& exploration, Xoshiro128SS& stream) {
  const int64_t start = current_floor(exploration);
  std::vector<int64_t> eligible;
  const bool is_dungeon = exploration.text("exploration_type") == "dungeon";
  // The window is counted from the current floor, so a start on floor 1 leaves floors 2 to 6 and a
  // start on floor 3 leaves floors 3 to 8. In a dungeon, the boss floor and the floors after it
  // drop out too.
  for (int64_t floor = std::max<int64_t>(2, start); floor < start + SpecialRoomRules::WINDOW;
       ++floor) {
    if (!is_dungeon || floor < ExplorationState::BOSS_FLOOR_INDEX) eligible.push_back(floor);
  }
  // The index counts from zero, hence the one added: index 1, with 55 of 100 parts, means two
  // rooms.
  const auto count = static_cast<size_t>(stream.weighted_index(kCountWeights) + 1);
  std::vector<int64_t> chosen;
  // Each floor drawn is erased from the candidates, so no floor comes twice. When fewer floors are
  // eligible than rooms were drawn, the list simply ends early, and it may be empty. The order of
  // the result carries no meaning, as the caller only asks whether a floor is in it.
  while (chosen.size() < count && !eligible.empty()) {
    const auto place =
        eligible.begin() + stream.next_bounded(static_cast<int64_t>(eligible.size()));
    chosen.push_back(*place);
    eligible.erase(place);
  }
  return chosen;
}

// Draws a special room of a group that the schedule does not have yet; null when there is none.
Value draw_special_room(const std::vector<Value>& rooms, const Value& planned_groups,
                        Xoshiro128SS& stream) {
  std::vector<Value> candidates;
  std::vector<Value> weights;
  for (const Value& room : rooms) {
    if (planned_groups.contains(room["special_group"])) continue;
    candidates.push_back(room);
    // A weight that is zero or negative is raised to 1, so a usable room can still be drawn.
    weights.push_back(std::max<int64_t>(1, room.integer("selection_weight")));
  }
  if (candidates.empty()) return {};
  const int64_t index = stream.weighted_index(Value::array(std::move(weights)));
  return index < 0 ? Value() : candidates[index];
}

}  // namespace

// Only an expedition that lacks the field is touched. An existing schedule, whatever its version,
// is left alone, so running this again changes nothing.
void SpecialRoomRules::migrate_chapter(Value& chapter) {
  const Value exploration = chapter["exploration"];
  if (exploration.is_object() && !exploration.has("special_room_schedule")) {
    chapter.set("exploration", "special_room_schedule", ExplorationState::no_special_rooms());
  }
}

// Answers yes only when stamina rules apply and a floor graph exists, and then when the schedule
// is undrawn or its observed floor lies below the current one.
bool SpecialRoomRules::needs_floor_snapshot(const Value& exploration) {
  const Value schedule = schedule_of(exploration);
  return StaminaRules::enabled(exploration) && !exploration["current_floor_graph"].empty() &&
         (!schedule.flag("initialized") ||
          schedule.integer("observed_through_floor") < current_floor(exploration));
}

// The schedule is worked on as a copy and stored only at the end, so a failed draw leaves the
// exploration document as it was. A repeated call on the same floor answers with `changed` false.
Value SpecialRoomRules::ensure_floor(const ContentDB& content, RngService& rng,
                                     Value& exploration) {
  const Value unchanged = Object{{"ok", true}, {"changed", false}};
  if (!StaminaRules::enabled(exploration)) return unchanged;
  Value schedule = schedule_of(exploration);
  if (!schedule.flag("initialized")) {
    const Value generated = generate_schedule(content, rng, exploration);
    if (!generated.flag("ok")) return generated;
    schedule = generated["schedule"];
  }
  const int64_t floor = current_floor(exploration);
  if (schedule.integer("observed_through_floor") >= floor) return unchanged;
  // This walks all records up to the current floor and not just the current one, so groups on
  // floors passed since the last call are picked up too. The `contains` test keeps a group from
  // being listed twice.
  for (const Value& record : schedule["floor_records"]) {
    const Value group = record["group"];
    if (record.integer("floor") <= floor && record.flag("spawned") &&
        !schedule["seen_groups"].contains(group)) {
      schedule.push("seen_groups", group);
    }
  }
  schedule.set("observed_through_floor", floor);
  exploration.set("special_room_schedule", schedule);
  return Object{{"ok", true}, {"changed", true}};
}

Value SpecialRoomRules::generate_schedule(const ContentDB& content, RngService& rng,
                                          const Value& exploration) {
  const std::vector<Value> rooms = special_rooms(content, exploration);
  if (rooms.empty()) return refuse(kNoRooms);
  const int64_t start = current_floor(exploration);
  // The context names the stream by expedition and start floor, ending for instance in "start-1".
  // It is stored with the schedule, where the checks test its form.
  const std::string context =
      TextFormat::fill("%s/extra-room-budget/v2/start-%d", {exploration["exploration_id"], start});
  Xoshiro128SS* const stream = rng.get_stream(RngService::STREAM_EXPLORATION_SPECIAL_SLOT, context);
  if (!stream) return refuse(kNoWay);

  Value schedule = ExplorationState::no_special_rooms();
  schedule.set("version", 2);
  schedule.set("initialized", true);
  schedule.set("start_floor", start);
  schedule.set("end_floor", start + WINDOW - 1);
  schedule.set("rng_context", context);
  // Taken before the floors are drawn, so this snapshot covers the whole draw. The first record's
  // own snapshot comes after `draw_floors` and so differs from it.
  schedule.set("rng_before", stream->snapshot());
  const std::vector<int64_t> extra_floors = draw_floors(exploration, *stream);
  int64_t ordinary_weight = kOrdinaryWeight;
  for (int64_t floor = start; floor < start + WINDOW; ++floor) {
    Value record = Object{{"floor", floor},
                          {"source_kind", ""},
                          {"spawned", false},
                          {"room_id", ""},
                          {"group", ""},
                          {"definition_snapshot", Object{}},
                          {"rng_before", stream->snapshot()}};
    if (std::ranges::count(extra_floors, floor) > 0) {
      const std::string source = kSources[stream->weighted_index(
          Value::array({kSpecialWeight, ordinary_weight, kHiddenWeight}))];
      record.set("source_kind", source);
      // Allows one ordinary reward per schedule. From then on the weights are 65, 0 and 15, so a
      // later slot is special in 65 of 80 parts; the checks rely on this limit.
      if (source == "ordinary_reward") ordinary_weight = 0;
      if (source == "special") {
        const Value room = draw_special_room(rooms, schedule["planned_groups"], *stream);
        // One slot without a group left refuses the whole schedule. Three special slots, for
        // example, need three different groups among the rooms.
        if (room.is_null()) return refuse(kNoRooms);
        record.set("spawned", true);
        record.set("room_id", room["id"]);
        record.set("group", room["special_group"]);
        // The full definition is kept, so that the record can be checked later without the content
        // database.
        record.set("definition_snapshot", room);
        schedule.push("planned_groups", room["special_group"]);
      }
    }
    record.set("rng_after", stream->snapshot());
    schedule.push("floor_records", record);
  }
  schedule.set("extra_room_count", extra_floors.size());
  schedule.set("rng_after", stream->snapshot());
  return Object{{"ok", true}, {"schedule", schedule}};
}

// An empty answer means that the floor has no extra room. A missing version counts as 1 and so
// gives "legacy".
std::string SpecialRoomRules::extra_source(const Value& exploration) {
  if (schedule_of(exploration).integer("version", 1) < 2) return "legacy";
  return current_record(exploration).text("source_kind");
}

// Keeps the record as it is if at least one node is a benefit room that `is_optional_reward`
// accepts. Otherwise the source is rewritten, so a second call returns at the first line. An empty
// graph also leads to the rewrite, which is why the graph must exist first.
void SpecialRoomRules::resolve_floor_budget(Value& exploration) {
  if (extra_source(exploration) != "ordinary_reward") return;
  for (const auto& [id, node] : exploration["current_floor_graph"]["nodes"].members()) {
    const Value room = node["definition_snapshot"];
    if (room.flag("benefit_room") && is_optional_reward(room)) return;
  }
  const Value records = exploration["special_room_schedule"]["floor_records"];
  // The record is found again by equality, and its floor number tells it apart from the others.
  const int64_t place = records.index_of(current_record(exploration));
  const auto change = [&](const char* field, const char* value) {
    exploration.set("special_room_schedule", "floor_records", place, field, value);
  };
  // The room count of the schedule stays true, since a hidden reward is an extra room too. The two
  // added fields keep what was drawn and why it changed.
  change("source_kind", "hidden_reward");
  change("original_source_kind", "ordinary_reward");
  change("substitution_reason", "ordinary_slot_unavailable");
}

// Works by exclusion: a room passes unless its kind, its special kind or a dialogue root reserves
// it for another purpose. A new reserved kind must be added here, or its rooms would count as
// ordinary rewards.
bool SpecialRoomRules::is_optional_reward(const Value& room) {
  static constexpr std::string_view kOtherKinds[] = {
      "entry",           "recovery",         "preparation", "skill_special",
      "partner_special", "longline_special", "boss",        "elite"};
  static constexpr std::string_view kOtherSpecialKinds[] = {"skill", "partner", "longline"};
  return std::ranges::count(kOtherKinds, room.text("room_kind")) == 0 &&
         std::ranges::count(kOtherSpecialKinds, room.text("special_kind")) == 0 &&
         !room.has("chapter2_dialogue_root") && !room.has("chapter3_dialogue_root");
}

// Answers with an empty object and not null when no record matches, so callers can read fields
// from it directly.
Value SpecialRoomRules::current_record(const Value& exploration) {
  for (const Value& record : schedule_of(exploration)["floor_records"]) {
    if (record.integer("floor") == current_floor(exploration)) return record;
  }
  return Object{};
}
