/*
 * Rewrites a run so that a chosen situation of the first chapter comes next. Both setups ask
 * refuse_in_release first, then have clear_the_way drop what was going on, and write the situation
 * itself last. That order matters, because clear_the_way also sets the day and resets the fields
 * that tell what the prince is busy with.
 */
#include "services/world/trial_setups.h"

#include <algorithm>

#include "core/failure.h"
#include "core/host.h"
#include "services/documents/chapter1_state.h"
#include "services/rooms/event_resolver.h"

namespace {

Value refuse_in_release(const Value& run) {
  // Null means that the caller may go on; anything else is the answer it returns.
  return has_tag("debug") ? Value()
                          : failure("debug_only", "this command exists in debug builds only", run);
}

// Ends whatever the prince was in the middle of. On an earlier day he can't have trained and eaten
// as much.
void clear_the_way(Value& run, int64_t day) {
  run.change("chapter1", [&](Value& chapter) {
    // Has to be asked before the new day is stored. Going from day 5 to day 3 resets both growths,
    // going from 3 to 5 keeps them.
    if (day < chapter.integer("day")) {
      chapter.set("prince", "training_growth", Chapter1State::NO_GROWTH);
      chapter.set("prince", "meal_growth", Chapter1State::NO_GROWTH);
    }
    chapter.set_all({{"day", day},
                     {"exploration", nullptr},
                     {"arrival_resolution_pending", false},
                     {"resolution_pending", false},
                     {"location_panel_open", false},
                     {"pending_day_end", false},
                     {"event_battle_context", nullptr},
                     {"day7_pursuer_state", "inactive"}});
    chapter.set("interaction_feedback", "draft", nullptr);
  });
  run.set("battle_in_progress", nullptr);
}

}  // namespace

Value TrialSetups::setup_diagnostic_event(const ContentDB& content, RngService& rng, Value& run,
                                          const std::string& event_id, int64_t day,
                                          const std::string& location_id) {
  const Value refusal = refuse_in_release(run);
  if (!refusal.is_null()) return refusal;
  // A day outside the chapter moves to its nearer end: 0 becomes 1, and 12 becomes 7.
  clear_the_way(run, std::clamp<int64_t>(day, 1, 7));
  // The event is made from the chapter as it stands, so the place and the count of arrivals have
  // to be written first.
  run.change("chapter1", [&](Value& chapter) {
    chapter.set("location_id", location_id);
    chapter.set("arrival_counter", chapter.integer("arrival_counter") + 1);
  });
  const Value made =
      EventResolver::create_diagnostic_instance(content, rng, run["chapter1"], event_id);
  if (!made.flag("ok")) return made;
  const Value event = made["event_instance"];
  run.set("chapter1", "current_event", event);
  run.set("generated_results", "events", event.text("instance_id"), event);
  return Object{{"ok", true}};
}

Value TrialSetups::setup_diagnostic_day7(Value& run) {
  const Value refusal = refuse_in_release(run);
  if (!refusal.is_null()) return refusal;
  clear_the_way(run, 7);
  run.set("chapter1", "time_current", 1);
  // clear_the_way leaves `current_event` alone, so it is dropped here; the other setup puts a new
  // event in its place.
  run.set("chapter1", "current_event", nullptr);
  run.set("chapter1", "flags", "first_pursuer_prepared", true);
  return Object{{"ok", true}};
}
