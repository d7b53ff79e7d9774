#pragma once

#include <string>

#include "core/value.h"

// What a room looks like this time. Rooms that stand on every floor have several `scenes`:
//
//   "scenes": [{ "text_id": "text_oak", "condition": {...},
//                "options": [{ "id": "sleep" }, { "id": "share", "result_text_id": "text_a" }] }]
//
// An option with the id of one of the room's own takes over from it what it doesn't say itself, and
// so does its `search_profile`. The room as it is counts as a scene too. Where somebody waits to
// fight, a scene with an `encounter_id` is told only of them.
struct RoomScenes {
  // The scene for the room that the prince enters: one that he hasn't seen in this run, if there is
  // any, and before all others one whose condition speaks of him. None is told a third time before
  // all were told twice, nor twice on a trip or at least a floor that leaves a choice: else it has
  // `told_here`. Journeys with odd and even numbers begin with different ones. The chapter notes
  // it.
  static Value enter(Value& chapter, const Value& room, const Value& definition);

  // What can be done in a scene, in full.
  static Value options(const Value& definition, const Value& scene);

  // The flag by which later scenes and talks know that he has seen one.
  static std::string mark_of(const std::string& text_id);
};
