/*
 * Checks a saved battle and steps through its events without fighting it again. Loading runs the
 * record through kTests, then `restart` builds the scene at cursor 0; each `advance` applies the
 * next events to the scene and classifies them for the screen. The snapshots are built in layers:
 * `projection` from the record and the scene, then the hash of the events so far, then what the
 * viewer has chosen. The lower layers are kept in known_ for one cursor, so whatever moves the
 * cursor or changes the scene must clear it.
 */
#include "services/battles/battle_playback_model.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/canonical_json.h"
#include "core/failure.h"
#include "core/host.h"
#include "services/battles/battle_records.h"
#include "services/battles/visual_event.h"

namespace {

// Whether a part of a record is the one whose hash it names.
bool has_hash(const Value& record, const char* part, const char* hash) {
  const std::string real = CanonicalJson::hash(record[part]);
  // An empty hash is no match, even when the record names an empty one.
  return !real.empty() && real == record.text(hash);
}

// Whether an event is of the kind that the record was written with.
bool has_event_format(const Value& record, const Value& event) {
  // The two defaults differ, so a version that is missing on both sides is no match.
  return event.integer("event_format_version", -1) == record.integer("event_format_version", -2);
}

// Whether the events are numbered from 0 on, as far as they are in the record's format.
bool has_event_order(const Value& record) {
  int64_t index = 0;
  for (const Value& event : record["events"]) {
    if (event.integer("index", -1) != index++) return false;
    // An event in another format ends the check here, so that the later format test refuses the
    // record with its own code.
    if (!has_event_format(record, event)) break;
  }
  return true;
}

// What a record must hold before it is replayed; the first that it does not hold refuses it.
struct Test {
  bool (*holds)(const Value& record);
  const char* code;
  const char* error;
};
// The order is part of the rule. The tests of shape come first because the later ones walk and
// hash these parts, and the caller gets the code of the first that fails.
constexpr Test kTests[] = {
    {[](const Value& record) { return record.text("status") == "resolved"; }, "battle_not_resolved",
     "Playback accepts only resolved battle records."},
    {[](const Value& record) {
       return record["input_snapshot"].is_object() && !record["input_snapshot"].empty();
     },
     "missing_input_snapshot", "Resolved playback requires input_snapshot."},
    {[](const Value& record) { return record["events"].is_array(); }, "missing_events",
     "Resolved playback requires an event array."},
    {[](const Value& record) { return record["final_state"].is_object(); }, "missing_final_state",
     "Resolved playback requires final_state."},
    {[](const Value& record) { return record["battle_rng_end"].is_object(); }, "missing_rng_end",
     "Resolved playback requires the saved final battle RNG state."},
    {[](const Value& record) {
       // The hash must be named twice, by the record and by the snapshot itself; `_input_hash`
       // leaves that field out when it works it out.
       const Value input = record["input_snapshot"];
       const std::string hash = BattleRecords::_input_hash(input);
       return !hash.empty() && hash == record.text("input_hash") &&
              hash == input.text("input_hash");
     },
     "input_hash_mismatch", "Saved input_snapshot does not match input_hash."},
    {has_event_order, "invalid_event_sequence",
     "Saved battle events must have contiguous indexes starting at zero."},
    {[](const Value& record) {
       return std::ranges::all_of(
           record["events"], [&](const Value& event) { return has_event_format(record, event); });
     },
     "event_format_mismatch", "Every saved event must match the record event format version."},
    {[](const Value& record) { return has_hash(record, "events", "event_hash"); },
     "event_hash_mismatch", "Saved battle events do not match event_hash."},
    {[](const Value& record) { return has_hash(record, "final_state", "final_state_hash"); },
     "final_state_hash_mismatch", "Saved final_state does not match final_state_hash."},
    {[](const Value& record) {
       // The second name for the event hash may be missing, but when it is there it must agree.
       return !record.has("event_sequence_hash") ||
              record["event_sequence_hash"] == record["event_hash"];
     },
     "event_hash_alias_mismatch", "event_sequence_hash must equal event_hash."}};

Value not_loaded() {
  return failure("record_not_loaded", "A resolved battle record must be loaded before playback.");
}

}  // namespace

// Starts from a fresh model, so a refused record leaves nothing of the one before, and a new one
// begins at speed 1.
Value BattlePlaybackModel::load_resolved_record(const Value& record, bool development_mode) {
  *this = BattlePlaybackModel();
  for (const Test& test : kTests) {
    if (!test.holds(record)) return failure(test.code, test.error);
  }
  record_ = record;
  events_ = record["events"];
  development_mode_ = development_mode && has_tag("debug");
  return restart();
}

// Goes back to the first event but keeps the speed and the development mode.
Value BattlePlaybackModel::restart() {
  if (record_.empty()) return not_loaded();
  scene_ = BattleScene(record_);
  cursor_ = 0;
  paused_ = false;
  last_visual_events_ = Value::array();
  // This has to come before `snapshot`, which would otherwise answer from the old cursor.
  known_ = {};
  return Object{{"ok", true}, {"status", "restarted"}, {"snapshot", snapshot()}};
}

Value BattlePlaybackModel::set_speed(int64_t multiplier) {
  const bool for_development = std::ranges::count(DEVELOPMENT_SPEEDS, multiplier) > 0;
  // A development speed is known but may be forbidden, so it passes here and gets its own code
  // below. A refusal leaves the speed as it was.
  if (!for_development && std::ranges::count(PLAYER_SPEEDS, multiplier) == 0) {
    return failure("unsupported_speed", "Playback speed must be 1, 2, 4, or 6.");
  }
  if (for_development && !development_mode_) {
    return failure("development_speed_forbidden",
                   "4x playback is unavailable outside development mode.");
  }
  speed_ = multiplier;
  return Object{{"ok", true}, {"speed", speed_}};
}

Value BattlePlaybackModel::set_paused(bool value) {
  // known_ stays as it is, because pausing is not part of what it holds.
  paused_ = value;
  return Object{{"ok", true}, {"paused", paused_}, {"snapshot", snapshot()}};
}

// While paused or at the end this still succeeds, with 0 processed and no visual events.
Value BattlePlaybackModel::advance(bool include_hashes) {
  if (record_.empty()) return not_loaded();
  Value raw_events = Value::array();
  Value visual_events = Value::array();
  if (!paused_ && !is_complete()) {
    // Near the end a step is shorter: at cursor 8 of 10 events, speed 6 takes two.
    const size_t end = std::min(events_.size(), cursor_ + static_cast<size_t>(speed_));
    for (; cursor_ < end; ++cursor_) {
      const Value event = events_[cursor_];
      // The scene changes first, so an event is classified by the scene that it leaves behind.
      scene_.apply(event);
      raw_events.push(event);
      visual_events.push(classify_event(event));
    }
    // This happens once, since a finished replay no longer enters this block.
    if (is_complete()) scene_.show_end();
    known_ = {};
  }
  last_visual_events_ = visual_events;
  return Object{{"ok", true},
                {"processed", raw_events.size()},
                {"raw_events", raw_events},
                {"visual_events", visual_events},
                {"snapshot", include_hashes ? snapshot() : presentation_snapshot()}};
}

Value BattlePlaybackModel::snapshot() const {
  Value shown = with_controls(deterministic_snapshot());
  // The hash is taken without the controls, so two replays at different speeds agree at the same
  // cursor.
  shown.set("deterministic_hash", deterministic_hash());
  return shown;
}

Value BattlePlaybackModel::presentation_snapshot() const {
  return with_controls(projection());
}

Value BattlePlaybackModel::playback_status() const {
  return Object{{"cursor", cursor_},
                {"event_count", events_.size()},
                {"complete", is_complete()},
                {"paused", paused_},
                {"speed", speed_}};
}

Value BattlePlaybackModel::deterministic_snapshot() const {
  if (known_.deterministic_snapshot.is_null()) {
    Value shown = projection();
    shown.set("processed_event_hash", processed_event_hash());
    known_.deterministic_snapshot = shown;
  }
  return known_.deterministic_snapshot;
}

std::string BattlePlaybackModel::deterministic_hash() const {
  // The optional tells a hash not yet worked out from one that came out empty.
  if (!known_.deterministic_hash) {
    known_.deterministic_hash = CanonicalJson::hash(deterministic_snapshot());
  }
  return *known_.deterministic_hash;
}

std::string BattlePlaybackModel::processed_event_hash() const {
  if (!known_.event_hash) {
    // Hashes the events from the first on, not just the latest step. At the end this equals the
    // record's event_hash, which loading has checked.
    const std::vector<Value> processed(events_.begin(), events_.begin() + cursor_);
    known_.event_hash = CanonicalJson::hash(Value::array(processed));
  }
  return *known_.event_hash;
}

Value BattlePlaybackModel::unit_snapshot(const std::string& instance_id) const {
  return scene_.unit(instance_id).as_object();
}

Value BattlePlaybackModel::classify_event(const Value& event) const {
  return VisualEvent::of(event, scene_);
}

Value BattlePlaybackModel::saved_hashes() const {
  Value hashes = Object{};
  for (const char* name : {"input_hash", "event_hash", "final_state_hash", "result_hash"}) {
    hashes.set(name, record_.text(name));
  }
  return hashes;
}

// What there is to draw at this point, whoever watches it.
const Value& BattlePlaybackModel::projection() const {
  if (known_.projection.is_null()) {
    known_.projection = Object{{"battle_id", record_.text("battle_id")},
                               {"cursor", cursor_},
                               {"event_count", events_.size()},
                               {"complete", is_complete()},
                               {"saved_event_hash", record_.text("event_hash")},
                               {"saved_final_state_hash", record_.text("final_state_hash")}};
    for (const auto& [name, value] : scene_.snapshot().members()) {
      known_.projection.set(name, value);
    }
  }
  return known_.projection;
}

// Adds what the viewer has chosen, which belongs to no hash.
Value BattlePlaybackModel::with_controls(Value shown) const {
  shown.set("model_schema_version", MODEL_SCHEMA_VERSION);
  shown.set("speed", speed_);
  shown.set("paused", paused_);
  shown.set("development_mode", development_mode_);
  shown.set("last_visual_events", last_visual_events_);
  return shown;
}

// A part of the record that is an object.
Value BattlePlaybackModel::part(const char* name) const {
  return record_.empty() ? Object{} : record_[name];
}
