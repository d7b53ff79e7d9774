/*
 * Checks a stored special room schedule and appends a message for each fault, changing nothing in
 * the expedition. `validate` picks one of two walks by version: version 2 is checked against its
 * budget of extra rooms, anything else against the rules of version 1. Both go through the records
 * in floor order and gather groups and counts in the `Checks` object, then compare these with the
 * totals in the header. The records must therefore be walked before the totals are compared, and
 * each object serves for one walk.
 */
#include <algorithm>
#include <string>
#include <vector>

#include "core/faults.h"
#include "core/is.h"
#include "services/documents/exploration_state.h"
#include "services/rooms/special_room_rules.h"

namespace {

// The groups of the special rooms on floors up to one, in floor order.
Value groups_through(const Value& records, int64_t floor) {
  // Groups are gathered in record order, the same order in which `ensure_floor` appends them, so
  // the result can be compared directly with `seen_groups`.
  Value groups = Value::array();
  for (const Value& record : records) {
    if (record.flag("spawned") && record.integer("floor") <= floor) groups.push(record["group"]);
  }
  return groups;
}

// Whether a record's special room is of a group that is not taken yet, and the room that it says.
bool has_sound_room(const Value& record, const Value& groups_taken) {
  // The record names its room twice, by id and group and by the stored definition, and both must
  // agree. The group must also be the one that belongs to the room's kind. Pass the groups of the
  // earlier floors only: with the record's own group among them, the test would fail.
  const Value room = record["definition_snapshot"];
  const std::string& group = record.text("group");
  return !group.empty() && !groups_taken.contains(group) && room["id"] == record["room_id"] &&
         room.text("special_group") == group &&
         SpecialRoomRules::group_of(room.text("special_room_kind")) == group;
}

// Whether a record has no special room, and nothing that hints at one.
bool has_no_room(const Value& record) {
  return !record.flag("spawned") && record["definition_snapshot"].empty() &&
         record.text("room_id").empty() && record.text("group").empty();
}

// The floor is the one expected from the record's position, so a gap, a repeat or a wrong order
// among the records shows up here.
bool has_sound_identity(const Value& record, int64_t floor) {
  return record["floor"] == floor && record["spawned"].is_bool() &&
         record["definition_snapshot"].is_object();
}

// Whether it is written down where the random stream stood.
bool has_snapshots(const Value& document) {
  return document["rng_before"].is_object() && document["rng_after"].is_object();
}

// Both ends count, so a schedule that starts on floor 1 must end on floor 6 and hold six records.
bool spans_window(const Value& schedule) {
  const int64_t start = schedule.integer("start_floor");
  return start >= 1 && schedule.integer("end_floor") == start + SpecialRoomRules::WINDOW - 1 &&
         schedule["floor_records"].size() == SpecialRoomRules::WINDOW;
}

// Whether a random stream can have drawn it.
bool has_sound_context(const Value& schedule) {
  return RngService::is_valid_context_id(schedule.text("rng_context"));
}

// The counters at the end of the class start at zero and are never reset, so calling a check twice
// on one object would count the records twice.
class Checks {
 public:
  Checks(const Value& exploration, Value& errors)
      : exploration_(exploration),
        schedule_(exploration["special_room_schedule"]),
        records_(schedule_["floor_records"]),
        faults_(errors) {}

  void check_extra_rooms() {
    // The later steps read the lists and counts, so a broken header ends the check with one
    // message. Faults found after the header do not stop it, and several may be reported together.
    if (!schedule_.flag("initialized") || !schedule_.flag("schedule_only") ||
        !records_.is_array() || !schedule_["planned_groups"].is_array() ||
        !schedule_["seen_groups"].is_array()) {
      return faults_.report("extra room budget header invalid");
    }
    for (const char* field :
         {"start_floor", "end_floor", "observed_through_floor", "extra_room_count"}) {
      if (!Is::not_negative(schedule_[field])) {
        return faults_.report("extra room budget integer invalid");
      }
    }
    faults_.require(spans_window(schedule_), "extra room budget span invalid");
    faults_.require(has_sound_context(schedule_) && has_snapshots(schedule_),
                    "extra room budget RNG invalid");
    // Fills `groups_`, `extra_rooms_` and `ordinary_rewards_`, which the next two checks compare
    // with the header.
    for (size_t i = 0; i < records_.size(); ++i) check_extra_room(records_[i], floor_at(i));
    // Mirrors the draw: at most three extra rooms and one ordinary reward. A schedule from floor 1
    // must have at least one, while a later start may have none, as when a dungeon's remaining
    // floors are all reserved.
    faults_.require(extra_rooms_ == schedule_.integer("extra_room_count") && extra_rooms_ <= 3 &&
                        ordinary_rewards_ <= 1 &&
                        (extra_rooms_ > 0 || schedule_.integer("start_floor") != 1),
                    "extra room budget count invalid");
    faults_.require(groups_ == schedule_["planned_groups"] && has_seen_its_groups() && !is_ahead(),
                    "extra room budget progress invalid");
  }

  // An undrawn schedule is valid once its fields have the right form, so the check ends there for
  // it. The replay below relies on the types that `has_sound_fields` has established.
  void check_first_version() {
    if (!has_sound_fields() || !schedule_.flag("initialized")) return;
    faults_.require(spans_window(schedule_),
                    "special_room_schedule must span six consecutive floors");
    faults_.require(has_sound_context(schedule_), "special_room_schedule RNG context invalid");
    for (size_t i = 0; i < records_.size(); ++i) replay_floor(records_[i], i);
    // The limits follow from the rules in `replay_floor`: rooms are forced until two have come,
    // and the chance falls to zero after four.
    faults_.require(
        groups_ == schedule_["planned_groups"] && groups_.size() >= 2 && groups_.size() <= 4,
        "special_room_schedule planned groups/count mismatch");
    faults_.require(has_seen_its_groups(), "special_room_schedule seen groups mismatch");
    faults_.require(!is_ahead(), "special_room_schedule observed a future floor");
  }

 private:
  int64_t floor_at(size_t index) const {
    return schedule_.integer("start_floor") + static_cast<int64_t>(index);
  }
  bool has_seen_its_groups() const {
    return groups_through(records_, schedule_.integer("observed_through_floor")) ==
           schedule_["seen_groups"];
  }
  // A schedule may lag behind the expedition until `ensure_floor` has run, but it must not claim
  // floors that have not been reached.
  bool is_ahead() const {
    return schedule_.integer("observed_through_floor") > exploration_.integer("current_floor", 1);
  }

  // A record that is no object or has the wrong identity is left out of the counts, so one such
  // fault can bring a count fault after it.
  void check_extra_room(const Value& record, int64_t floor) {
    if (!record.is_object()) return faults_.report("extra room budget record invalid");
    if (!has_sound_identity(record, floor)) {
      return faults_.report("extra room budget identity invalid");
    }
    const std::string& source = record.text("source_kind");
    const bool is_special = source == "special";
    const bool is_ordinary = source == "ordinary_reward";
    faults_.require(record["source_kind"].is_text() &&
                        (source.empty() || is_special || is_ordinary || source == "hidden_reward"),
                    "extra room budget source invalid");
    // Any source counts as an extra room, even an unknown one, which was already reported above.
    // The reserved floors are those that `draw_floors` leaves out: floor 1, and in a dungeon the
    // boss floor and beyond.
    if (!source.empty()) {
      ++extra_rooms_;
      const bool is_dungeon = exploration_.text("exploration_type") == "dungeon";
      faults_.require(floor >= 2 && !(is_dungeon && floor >= ExplorationState::BOSS_FLOOR_INDEX),
                      "extra room budget reserved floor invalid");
    }
    if (is_ordinary) ++ordinary_rewards_;
    faults_.require(has_snapshots(record), "extra room budget record RNG invalid");
    // Only a special source carries a room. Ordinary and hidden rewards must leave the room fields
    // as empty as a floor without an extra room does.
    if (is_special) {
      faults_.require(record.flag("spawned") && has_sound_room(record, groups_),
                      "extra room budget special invalid");
      // Added only after the test, which asks that the group is not taken yet. It is added even
      // when the test failed, so that the later comparison still sees what the record says.
      groups_.push(record["group"]);
    } else {
      faults_.require(has_no_room(record), "extra room budget empty slot invalid");
    }
  }

  // The form of a first schedule, which may still be empty.
  bool has_sound_fields() {
    // The error list may already hold messages from elsewhere, so only growth from here on counts
    // as a failure of these fields.
    const size_t before = faults_.errors().size();
    faults_.require(schedule_["version"] == 1 && schedule_.flag("schedule_only"),
                    "special_room_schedule version or schedule-only flag invalid");
    faults_.require(schedule_["initialized"].is_bool(),
                    "special_room_schedule.initialized must be Boolean");
    faults_.require_each(schedule_, {"start_floor", "end_floor", "observed_through_floor"},
                         Is::not_negative, "special_room_schedule.%s invalid");
    faults_.require_each(schedule_, {"planned_groups", "seen_groups", "floor_records"}, Is::array,
                         "special_room_schedule.%s must be an array");
    faults_.require_each(schedule_, {"rng_before", "rng_after"}, Is::object,
                         "special_room_schedule.%s must be an object");
    faults_.require(schedule_["rng_context"].is_text(),
                    "special_room_schedule.rng_context must be a string");
    if (faults_.errors().size() > before) return false;
    const bool is_blank =
        records_.empty() && schedule_["planned_groups"].empty() && schedule_["seen_groups"].empty();
    // Comes after the early return because it needs the lists to be arrays. Its own fault does not
    // change the answer, but the caller stops anyway at a schedule that is not initialized.
    faults_.require(schedule_.flag("initialized") || is_blank,
                    "uninitialized special schedule contains records");
    return true;
  }

  // A first schedule rolled every floor by itself: an even chance, none once all four groups had
  // come, and certainty after three floors without, or when two rooms would not fit any more.
  void replay_floor(const Value& record, size_t index) {
    if (!record.is_object()) {
      return faults_.report("special_room_schedule floor record must be an object");
    }
    if (!has_sound_identity(record, floor_at(index))) {
      return faults_.report("special_room_schedule floor identity or snapshot invalid");
    }
    // Rebuilds from the earlier records what the roll for this floor must have been, and compares
    // it with what the record states. The count of groups so far stands for the rooms so far.
    const auto chosen = static_cast<int64_t>(groups_.size());
    const int64_t floors_left = SpecialRoomRules::WINDOW - static_cast<int64_t>(index);
    const bool pity = dry_floors_ >= 3 && chosen < 4;
    // Applies while as many rooms are still owed as floors are left. On the last floor with one
    // room so far, one floor is left and 2 - 1 = 1 is owed, so the room is forced. From two rooms
    // on the right side is 0, and it never applies.
    const bool forced = floors_left <= std::max<int64_t>(0, 2 - chosen) && chosen < 4;
    // Counted in parts of 10000. Four groups win over everything and give 0; otherwise either rule
    // gives certainty, and without them the chance stays at 5000.
    const int64_t chance = chosen >= 4 ? 0 : pity || forced ? 10000 : 5000;
    // `dry_floors_` still holds the count before this floor here. It is updated further down, and
    // only then compared with `dry_after`.
    faults_.require(record["dry_before"] == dry_floors_ && record["pity_applied"] == pity &&
                        record["minimum_forced"] == forced && record["base_chance_bp"] == 5000 &&
                        record["effective_chance_bp"] == chance,
                    "special_room_schedule density/pity record mismatch");
    faults_.require(has_snapshots(record), "special_room_schedule floor RNG snapshot missing");
    if (record.flag("spawned")) {
      faults_.require(has_sound_room(record, groups_) &&
                          record["definition_snapshot"]["special_schedule_only"].is_bool(),
                      "special_room_schedule duplicate/invalid special group");
      groups_.push(record["group"]);
      dry_floors_ = 0;
    } else {
      // An empty floor contradicts a chance of 10000, so it is a fault there even when its fields
      // are properly empty.
      faults_.require(chance != 10000 && has_no_room(record),
                      "special_room_schedule missing forced room or invalid empty slot");
      ++dry_floors_;
    }
    faults_.require(record["dry_after"] == dry_floors_,
                    "special_room_schedule dry streak mismatch");
  }

  // Held by reference, so the expedition must outlive the object. The schedule must stay declared
  // before the records, because members are initialized in this order and the records are read
  // from it.
  const Value& exploration_;
  const Value schedule_;
  const Value records_;
  const Faults faults_;

  Value groups_ = Value::array();  // of the special rooms so far
  int64_t extra_rooms_ = 0;
  int64_t ordinary_rewards_ = 0;
  // Floors in a row without a special room. A room sets it back to zero, and at three the next
  // room becomes certain while fewer than four have come.
  int64_t dry_floors_ = 0;
};

}  // namespace

void SpecialRoomRules::validate(const Value& exploration, Value& errors) {
  const Value schedule = exploration["special_room_schedule"];
  if (!schedule.is_object()) {
    errors.push("exploration.special_room_schedule must be an object");
    return;
  }
  Checks checks(exploration, errors);
  // Every other version, a missing one included, goes to the first version's check, which reports
  // it unless it is 1.
  if (schedule["version"] == 2) return checks.check_extra_rooms();
  checks.check_first_version();
}
