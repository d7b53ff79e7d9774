#include "services/saves/wave2_run_state.h"

// Leaves alone what the run has already noted.
void Wave2RunState::initialize(Value& run) {
  const Value flags = run["chapter1"]["flags"];
  if (!flags.is_object()) return;
  for (const char* notice : {"dungeon_stamina_intro_seen", "guild_fee_notice_seen"}) {
    if (!flags.has(notice)) run.set("chapter1", "flags", notice, false);
  }
}
