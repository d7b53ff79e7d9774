#pragma once

#include <cstdint>

#include "core/task.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/saves/daily_checkpoint_save_service.h"

// Leads an observer through hidden rooms on three floors of a dungeon. The page's parameter
// `observer-step` names the floor, 1 to 3; each begins next to its hidden room, once the one before
// is done with.
struct HiddenRoomObservationFixture {
  static constexpr const char* FLAG = "hidden_observer_step";  // of the chapter: the floor

  // 0 when the page asks for none.
  static int64_t requested_step();
  static Task<Value> install(DailyCheckpointSaveService& saves, const ContentDB& content,
                             Value meta);
  // Writes the run once its floor is done with: the page will be opened anew for the next one, and
  // the game itself writes only in the morning.
  static Task<> keep(DailyCheckpointSaveService& saves, Value run);
  // Puts a floor into a run: {ok}, or {ok: false, error}.
  static Value build_step(const ContentDB& content, Value& run, int64_t step);
};
