#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <tuple>

#include "core/value.h"
#include "services/battles/battle_scene.h"

// Replays a battle that was fought: some events at each step, as many as the speed says. What it
// shows depends on the record and on how far the replay has come, never on speed or pauses.
//
// Whoever shows the battle calls `advance` from a timer of his own, and animates the visual events
// that it answers. A failure is {ok: false, code, error}.
class BattlePlaybackModel {
 public:
  static constexpr int64_t MODEL_SCHEMA_VERSION = 1;
  static constexpr int64_t PLAYER_SPEEDS[] = {1, 2, 6};
  static constexpr int64_t DEVELOPMENT_SPEEDS[] = {4};

  // Both answer {ok, status, snapshot}. A record that cannot be trusted leaves the model empty.
  // The development speeds are only for a debug build that asks for them.
  Value load_resolved_record(const Value& record, bool development_mode = false);
  Value restart();

  // {ok, speed}
  Value set_speed(int64_t multiplier);
  // What a press on a speed's button does: a second one brings back the ordinary speed.
  void toggle_speed(int64_t multiplier) {
    std::ignore = set_speed(speed_ == multiplier ? 1 : multiplier);
  }
  int64_t get_speed() const { return speed_; }
  // {ok, paused, snapshot}
  Value set_paused(bool value);
  Value toggle_paused() { return set_paused(!paused_); }
  bool is_paused() const { return paused_; }

  bool is_complete() const { return !record_.empty() && cursor_ == events_.size(); }
  int64_t get_cursor() const { return static_cast<int64_t>(cursor_); }

  // Takes one step: {ok, processed, raw_events, visual_events, snapshot}.
  Value advance(bool include_hashes = true);

  // What there is to draw, with hashes that tell whether two replays agree.
  Value snapshot() const;
  // The same without hashes, which cost more than all the rest.
  Value presentation_snapshot() const;
  // {cursor, event_count, complete, paused, speed}
  Value playback_status() const;
  // What a replay shows at this point, whoever watches it, and its hash.
  Value deterministic_snapshot() const;
  std::string deterministic_hash() const;
  // The hash of the events so far.
  std::string processed_event_hash() const;

  // What there is to see of one unit; empty when there is none.
  Value unit_snapshot(const std::string& instance_id) const;
  // How the screen shows an event at this point of the battle.
  Value classify_event(const Value& event) const;

  // What the record says about the end.
  Value saved_final_state() const { return part("final_state"); }
  Value saved_rng_end() const { return part("battle_rng_end"); }
  // {input_hash, event_hash, final_state_hash, result_hash}
  Value saved_hashes() const;

 private:
  const Value& projection() const;
  Value with_controls(Value shown) const;
  Value part(const char* name) const;

  Value record_ = Object{};
  Value events_ = Value::array();
  BattleScene scene_;
  size_t cursor_ = 0;  // the next event
  int64_t speed_ = 1;
  bool paused_ = false;
  bool development_mode_ = false;
  Value last_visual_events_ = Value::array();

  // What was worked out for this cursor.
  struct Known {
    Value projection;
    Value deterministic_snapshot;
    std::optional<std::string> event_hash;
    std::optional<std::string> deterministic_hash;
  };
  mutable Known known_;
};
