#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/documents/special_room_kinds.h"
#include "sim/rng/rng_service.h"

// The special rooms, which a schedule places beside a floor's ordinary ones.
//
// The schedule is drawn once, when an expedition begins, for six floors: which of them get an extra
// room, and whether that is a special room, an ordinary reward or a hidden one. It is kept in the
// expedition as `special_room_schedule` and only read from then on. Older saves hold schedules of
// version 1, which stay as they are.
struct SpecialRoomRules : SpecialRoomKinds {
  // The number of floors for which a schedule is drawn.
  static constexpr int64_t WINDOW = 6;

  // Gives an older save's expedition its empty schedule.
  static void migrate_chapter(Value& chapter);
  // Whether a loaded expedition is behind on what `ensure_floor` keeps.
  static bool needs_floor_snapshot(const Value& exploration);

  // Draws the schedule if there is none and notes which groups the current floor brings to light:
  // {ok, changed}, or {ok: false, code, error}.
  static Value ensure_floor(const ContentDB& content, RngService& rng, Value& exploration);
  // {ok, schedule} for the six floors from the current one on.
  static Value generate_schedule(const ContentDB& content, RngService& rng,
                                 const Value& exploration);

  // What the current floor gets beside its ordinary rooms: "special", "ordinary_reward",
  // "hidden_reward", nothing, or "legacy" where no such schedule holds.
  static std::string extra_source(const Value& exploration);
  // Turns the current floor's ordinary reward into a hidden one when its graph has no place for it.
  static void resolve_floor_budget(Value& exploration);
  // Whether a room may serve as an ordinary reward.
  static bool is_optional_reward(const Value& room);
  // The schedule's record of the current floor; empty when there is none.
  static Value current_record(const Value& exploration);

  // Appends what is wrong with an expedition's schedule.
  static void validate(const Value& exploration, Value& errors);
};
