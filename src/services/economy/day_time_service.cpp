#include "services/economy/day_time_service.h"

#include "core/failure.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/interaction_feedback.h"

// What costs nothing never ends the day, not even when nothing is left of it.
Value DayTimeService::spend_time(const Value& chapter, int64_t amount) {
  if (amount < 0) return failure("invalid_cost", "time cost cannot be negative");
  const int64_t left = chapter.integer("time_current") - amount;
  if (left < 0) {
    return failure("insufficient_time", "missing " + std::to_string(-left) + " time");
  }
  Value next = chapter;
  next.set("time_current", left);
  if (amount > 0 && left == 0) next.set("pending_day_end", true);
  return Object{{"ok", true}, {"chapter1", next}};
}

// Whatever holds the player up also keeps the day from ending.
bool DayTimeService::_has_day_change_blocker(const Value& chapter) {
  return !Chapter1State::blocking_reason(chapter).empty();
}

// An open conversation is not among these; it is looked at by itself.
bool DayTimeService::_has_resolution_blocker(const Value& chapter) {
  return !InteractionFeedback::pending(chapter).empty() ||
         chapter["interaction_feedback"]["draft"].is_object() ||
         chapter["world_level_up"].is_object() ||
         chapter["exploration"].flag("exploration_active") || chapter.flag("resolution_pending") ||
         chapter.flag("arrival_resolution_pending") ||
         chapter["event_battle_context"].is_object() ||
         !ActionGateRules::milestone_reason(chapter).empty() ||
         Chapter1State::has_unresolved_event(chapter);
}
