#include "services/world/day_end.h"

#include "services/campaign/chapter_progress.h"
#include "services/documents/chapter_context.h"
#include "services/economy/day_time_service.h"
#include "services/text/refusal.h"
#include "services/world/world_texts.h"

namespace {

// Lets the rest of the run know what the clock has done.
Value change_day(Value& run, Value change) {
  if (!change.flag("ok")) return change;
  ChapterProgress::apply_day_result(run, change);
  run.set("chapter1", change["chapter1"]);
  return Object{{"ok", true}};
}

}  // namespace

// An expedition that was begun with the last of the time keeps the evening waiting.
bool DayEnd::is_due(const Value& run) {
  const Value chapter = run["chapter1"];
  return chapter.flag("pending_day_end") && chapter["exploration"].is_null() &&
         !ChapterContext::has_open_dialogue(run) &&
         !DayTimeService::_has_resolution_blocker(chapter);
}

Value DayEnd::finalize(Value& run) {
  return change_day(run, DayTimeService::finalize_pending_day(run["chapter1"]));
}

Value DayEnd::next_day(Value& run) {
  if (ChapterContext::has_open_dialogue(run)) {
    return refusal("dialogue_pending", world_texts::kFinishTalking, run);
  }
  run.set("chapter1", "location_panel_open", false);
  return change_day(run, DayTimeService::request_next_day(run["chapter1"]));
}
