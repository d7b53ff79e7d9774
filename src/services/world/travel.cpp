/*
 * Takes the prince along a road in two steps. confirm_move pays the time, changes the location and
 * leaves `arrival_resolution_pending` set; arrive then clears that mark and brings on what awaits
 * him. In chapter 1 that is an event drawn by meet_event; otherwise it is a conversation begun
 * through WorldTalks, and in chapter 3 the dragon's rules come before it. The two panel methods
 * switch `location_panel_open` and refuse while something else still claims the player.
 */
#include "services/world/travel.h"

#include "core/failure.h"
#include "core/log.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/economy/day_time_service.h"
#include "services/rooms/event_resolver.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/refusal.h"
#include "services/world/map_service.h"
#include "services/world/world_talks.h"
#include "services/world/world_texts.h"

using namespace world_texts;

namespace {

// Presents the event that meets the prince, if one does. One that cannot be drawn doesn't come:
// the player could do nothing about it, and would never get on.
Value meet_event(const ContentDB& content, RngService& rng, Value& run, const Value& context) {
  // The draw uses a copy of the generator, and `rng` takes that copy over only once there is an
  // event. A draw that fails or finds nothing leaves the random streams where they were.
  RngService drawn = rng;
  const Value met =
      EventResolver::generate_arrival_interaction(content, drawn, run["chapter1"], context);
  if (!met.flag("ok")) {
    Log::error("No event at " + run["chapter1"].text("location_id") + ": " + met.text("error"));
  }
  const Value event = met["event_instance"];
  if (!event.is_object()) return Object{{"ok", true}, {"open_location_panel", true}};
  rng = drawn;
  run.set("chapter1", "location_panel_open", false);
  run.set("chapter1", "current_event", event);
  // Kept under its instance id as well, beside the chapter's `current_event`.
  run.set("generated_results", "events", event.text("instance_id"), event);
  // An interaction type of "side_quest" gives the status "side_quest_presented".
  return Object{{"ok", true}, {"arrival_status", event.text("interaction_type") + "_presented"}};
}

}  // namespace

Value Travel::confirm_move(const ContentDB& content, Value& run, const std::string& target_map_id,
                           const std::string& expected_source_map_id, int64_t expected_time_cost) {
  if (ChapterContext::has_open_dialogue(run)) {
    return refusal("dialogue_pending", kFinishTalking, run);
  }
  const Value move = MapService::preview_move(content, run["chapter1"], target_map_id);
  if (!move.flag("ok")) return failure(move.text("code"), move.text("error"), run);
  if (!move.flag("enabled")) {
    return failure(move.text("disabled_reason"), move.text("disabled_reason"), run);
  }
  // The road is previewed afresh and compared with what the player agreed to. If he confirmed a
  // cost of 1 and the preview now says 2, nothing is paid and the run stays as it is.
  if (move.text("source_map_id") != expected_source_map_id ||
      move.integer("time_cost") != expected_time_cost) {
    return failure("stale_confirmation", "source location or edge cost changed before confirmation",
                   run);
  }
  const Value paid = DayTimeService::spend_time(run["chapter1"], expected_time_cost);
  if (!paid.flag("ok")) return paid;
  Value chapter = paid["chapter1"];
  // The counter goes up with each move. WorldTalks builds it into the names of its event
  // instances, which keeps two visits to one place on the same day apart.
  chapter.set_all({{"location_id", target_map_id},
                   {"location_panel_open", false},
                   {"arrival_counter", chapter.integer("arrival_counter") + 1},
                   {"arrival_resolution_pending", true}});
  chapter.set("diagnostic", "last_operation", "move_" + target_map_id);
  chapter.set("diagnostic", "run_id", run.text_or("run_id", "run"));
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}

Value Travel::arrive(const ContentDB& content, RngService& rng, Value& run) {
  const Value entered =
      EventResolver::apply_pre_event_systems(run["chapter1"], run["chapter1"].text("location_id"));
  // A working copy until it is stored further down. If the dragon's rules fail, the early return
  // leaves the arrival pending in the run.
  Value chapter = entered["chapter1"];
  chapter.set("arrival_resolution_pending", false);
  chapter.set("location_panel_open", true);
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  bool is_called = false;  // by the dragon, whom nobody interrupts
  if (number == 3) {
    const Value met = DragonQuestRules::arrival(chapter, run["run_id"].to_text());
    if (!met.flag("ok")) return met;
    chapter = met["chapter1"];
    is_called = met.flag("triggered");
  }
  // Has to be stored before anybody is met, because meet_event and WorldTalks::begin read the
  // chapter from the run.
  run.set("chapter1", chapter);
  if (number == 1) return meet_event(content, rng, run, entered["arrival_context"]);
  // The open dialogue is asked about before each moment, so a mandatory talk that has begun keeps
  // the random one from being drawn.
  for (const char* const moment : {"arrival_mandatory", "arrival_random"}) {
    if (is_called || ChapterContext::has_open_dialogue(run)) break;
    WorldTalks::begin(content, rng, run, Value::array({moment}));
  }
  return Object{{"ok", true}};
}

Value Travel::open_location_panel(Value& run) {
  const Value chapter = run["chapter1"];
  if (chapter["flags"].flag("chapter3_action_lock")) {
    return refusal("chapter3_milestone", kWorldIsClosed, run);
  }
  if (chapter["world_level_up"].is_object()) {
    return failure("pending_level_up", "finish the saved upgrade choice first", run);
  }
  if (Chapter1State::has_unresolved_event(chapter) || chapter.flag("resolution_pending") ||
      chapter["exploration"].is_object()) {
    return failure("location_panel_blocked",
                   "resolve the presented event before opening the location panel", run);
  }
  run.set("chapter1", "location_panel_open", true);
  return Object{{"ok", true}};
}

Value Travel::close_location_panel(Value& run) {
  // Closing asks for less than opening: only an unresolved event stands in its way.
  if (Chapter1State::has_unresolved_event(run["chapter1"])) {
    return failure("presented_event_must_resolve",
                   "a presented event cannot be closed as a location panel", run);
  }
  run.set("chapter1", "location_panel_open", false);
  return Object{{"ok", true}};
}
