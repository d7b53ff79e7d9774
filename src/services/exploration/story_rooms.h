#pragma once

#include "core/value.h"
#include "sim/rng/rng_service.h"

// The rooms that the world's stories want on an expedition's floors. The expedition remembers them
// as `partner_special_slot` and `longline_special_slot`, until the prince has been there.
struct StoryRooms {
  // What somebody waits for out of a dungeon of the later chapters, and the room that has it.
  struct Errand {
    const char* dungeon_id;
    const char* quest;
    const char* item;
    const char* room_id;
  };
  static constexpr Errand ERRANDS[] = {
      {"dungeon_ch2_corrupted_abbey", "magic", "story_ch2_abbey_sample", "room_ch2_abbey_sample"},
      {"dungeon_ch3_forge", "gray", "story_ch3_cargo_seal", "room_ch3_forge_quest"},
      {"dungeon_ch3_archive", "magic", "story_ch3_dispatch_record", "room_ch3_archive_quest"}};

  // Plans an expedition's rooms as it begins: {ok}, or {ok: false, code, error}. The chapter
  // remembers that the Gray Wolves were met, or missed.
  static Value _plan_special_slots(const Value& dungeon, RngService& rng, Value& chapter,
                                   Value& exploration, const Value& domain);
  // Plans the room of the third chapter's errand, which may be given while the prince is away.
  static void _plan_chapter3_objective(const Value& chapter, Value& exploration,
                                       const Value& domain);
  // What the current floor must have, as a floor's request asks for it.
  static Value _special_overrides_for_floor(const Value& exploration);
  // Moves what the prince has missed to the next floor, as he leaves this one.
  static void _reschedule_unentered_specials(Value& exploration);
};
