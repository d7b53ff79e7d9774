/*
 * Shrinks the record of an expedition to a receipt: whole floors with their graphs give way to
 * counts, the rooms that offered lasting growth, and the schedule of special rooms. A receipt is
 * made either from an exploration that is ending or from a record already stored in the run, and
 * both ways reduce their floors by the same function. The version key marks what has been reduced,
 * on records and on floors alike, so going over the same data again changes nothing.
 */
#include "services/exploration/exploration_archive_receipt.h"

#include "services/rooms/special_room_rules.h"

namespace {

constexpr const char* kVersionKey = "archive_receipt_version";

// A missing field is accepted, but one of the wrong kind is not, so that a floor or record of
// unexpected shape is left as it is instead of being reduced to wrong counts.
bool is_absent_or(Value::Kind kind, const Value& record, const char* field) {
  return !record.has(field) || record[field].kind() == kind;
}

// Whether a floor was kept with all its rooms, as it was until receipts came.
bool is_full(const Value& floor) {
  const Value graph = floor["graph_snapshot"];
  for (const char* list :
       {"discovered_node_ids", "resolved_node_ids", "cleared_node_ids", "movement_history"}) {
    if (!is_absent_or(Value::Kind::kArray, floor, list)) return false;
  }
  return graph.is_object() && is_absent_or(Value::Kind::kObject, graph, "nodes") &&
         is_absent_or(Value::Kind::kObject, floor, "special_room_schedule_snapshot");
}

// The rooms that would have made the prince stronger for good, whether he found them or not. They
// are ordered by id, since a floor that was saved and loaded has forgotten any other order.
Value growth_rooms(const Value& floor) {
  Value rooms = Value::array();
  for (const auto& [id, node] : floor["graph_snapshot"]["nodes"].members()) {
    const std::string& kind = node.text("room_kind");
    // Other kinds of room survive only in the node count.
    if (kind != "equipment" && kind != "skill_special") continue;
    const bool resolved = floor["resolved_node_ids"].contains(id);
    rooms.push(Object{{"room_id", node["room_id"]},
                      {"instance_id", id},
                      {"generated", true},
                      {"discovered", floor["discovered_node_ids"].contains(id)},
                      {"resolved", resolved},
                      {"miss_reason", resolved ? "" : "not_chosen_before_withdraw_or_defeat"}});
  }
  // The ids are compared as text, so "n10" comes before "n2".
  rooms.sort([](const Value& left, const Value& right) {
    return left.text("instance_id") < right.text("instance_id");
  });
  return rooms;
}

// The floor that an expedition ended on, as its history would keep it.
Value current_floor(const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  Value movements = Value::array();
  for (const Value& movement : exploration["movement_history"]) {
    // The exploration keeps the movements of all its floors in one list, so those of earlier
    // floors have to be left out or they would be counted again here.
    if (movement["floor"] == exploration["current_floor"]) movements.push(movement);
  }
  return Object{{"floor", exploration["current_floor"]},
                {"graph_hash", graph["graph_hash"]},
                {"graph_snapshot", graph},
                {"discovered_node_ids", exploration["discovered_node_ids"]},
                {"resolved_node_ids", exploration["resolved_node_ids"]},
                {"cleared_node_ids", exploration["cleared_node_ids"]},
                {"movement_history", movements},
                {"special_room_schedule_snapshot", SpecialRoomRules::current_record(exploration)}};
}

}  // namespace

// Adds the last floor, unless the history has it already.
Value ExplorationArchiveReceipt::from_exploration(const Value& exploration,
                                                  const std::string& outcome) {
  Value floors = Value::array();
  for (const Value& floor : exploration["floor_history"]) {
    if (floor.is_object()) floors.push(floor_receipt(floor));
  }
  const Value graph = exploration["current_floor_graph"];
  // Only the last floor of the history is compared. If it is floor 3 and the prince is on floor 3,
  // nothing is added; if he is on floor 4, that floor follows. The number can be read from a
  // reduced floor too, since the receipt keeps it.
  const bool is_known = !floors.empty() && floors[floors.size() - 1].integer("floor") ==
                                               exploration.integer("current_floor");
  if (!graph.empty() && !is_known) floors.push(floor_receipt(current_floor(exploration)));
  return Object{{kVersionKey, VERSION},
                {"exploration_id", exploration.text("exploration_id")},
                {"exploration_type", exploration.text("exploration_type")},
                {"dungeon_id", exploration.text("dungeon_id")},
                {"outcome", outcome},
                {"admission_payment", exploration["admission_payment"].as_object()},
                {"last_floor", exploration.integer("current_floor")},
                {"battle_wins", exploration.integer("battle_wins")},
                {"elite_wins", exploration.integer("elite_wins")},
                {"boss_defeated", exploration.flag("boss_defeated")},
                {"floor_history", floors},
                {"last_graph_hash", graph.text("graph_hash")}};
}

Value ExplorationArchiveReceipt::floor_receipt(const Value& floor) {
  // A floor that is already reduced has no lists left to count, so a second pass would overwrite
  // its numbers. It is returned unchanged, as is one that is not in the full form.
  if (floor.has(kVersionKey) || !is_full(floor)) return floor;
  return Object{
      {kVersionKey, VERSION},
      {"floor", floor.integer("floor")},
      {"graph_hash", floor.text("graph_hash")},
      {"node_count", floor["graph_snapshot"]["nodes"].size()},
      {"discovered_count", floor["discovered_node_ids"].size()},
      {"resolved_count", floor["resolved_node_ids"].size()},
      {"cleared_count", floor["cleared_node_ids"].size()},
      {"movement_count", floor["movement_history"].size()},
      {"growth_rooms", growth_rooms(floor)},
      {"special_room_schedule_snapshot", floor["special_room_schedule_snapshot"].as_object()}};
}

Value ExplorationArchiveReceipt::receipt(const Value& record) {
  if (record.has(kVersionKey) || !is_absent_or(Value::Kind::kArray, record, "floor_history")) {
    return record;
  }
  Value floors = Value::array();
  for (const Value& floor : record["floor_history"]) {
    // Entries that are not objects stay in place here, whereas a receipt made from an exploration
    // drops them.
    floors.push(floor.is_object() ? floor_receipt(floor) : floor);
  }
  // Starts from the whole record, so all fields but the floors and the version are kept as they
  // were stored.
  Value receipt = record;
  receipt.set("floor_history", floors);
  receipt.set(kVersionKey, VERSION);
  return receipt;
}

bool ExplorationArchiveReceipt::compact_run(Value& run) {
  bool changed = false;
  for (const auto& [id, record] : run["generated_results"]["explorations"].members()) {
    const Value compact = receipt(record);
    // A record that `receipt` hands back untouched is not written again and does not count as a
    // change. A second call on the same run therefore returns false.
    if (compact.same(record)) continue;
    run.set("generated_results", "explorations", id, compact);
    changed = true;
  }
  return changed;
}
