/*
 * Spends the chapter's time and turns a day that is over into the next morning, or into the
 * pursuer's evening on a chapter's last day. The public steps return a changed copy, so a failure
 * leaves the caller's chapter as it was. spend_time and force_end_day_after_event set
 * pending_day_end; finalize_pending_day demands that mark, checks that nothing is unresolved, and
 * then moves on. request_next_day does the forcing and the finalizing in one go, behind a check of
 * its own.
 */
#include "services/economy/day_time_service.h"

#include <algorithm>

#include "core/failure.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/economy/partner_gifts.h"
#include "sim/rules/bounded_integer.h"

namespace {

// Basis points of the prince's full health: with 120 max_hp he regains 18, or 24 with the warm
// stone.
constexpr int64_t kSleep = 1500;
constexpr int64_t kWarmSleep = 2000;
constexpr const char* kWarmStone = "artifact_ch1_warm_stone";

// The prince wakes with most of his wounds.
void heal_prince(Value& chapter) {
  const bool is_warm = chapter["inventory"]["artifact_ids"].contains(kWarmStone);
  const Value prince = chapter["prince"];
  const int64_t max_hp = prince.integer("max_hp", 1);
  // Multiplied before dividing, since the share alone would round down to 0. Even so, a max_hp of
  // 6 regains nothing without the stone, as 9000 / 10000 is 0.
  const int64_t healing = max_hp * (is_warm ? kWarmSleep : kSleep) / 10000;
  chapter.set("prince", "current_hp", std::min(max_hp, prince.integer("current_hp") + healing));
}

// His companions wake as good as new.
void restore_party(Value& chapter) {
  const auto rest = [](Value companion) {
    companion.set("current_hp", companion.integer("max_hp", 1));
    companion.set("down_today", false);
    return companion;
  };
  // The loop walks this copy while it writes to the chapter. Partners who were not recruited keep
  // their state.
  const Value party = chapter["party"];
  for (const auto& [id, partner] : party["recruited_partners"].members()) {
    if (partner.flag("recruited")) {
      chapter.set("party", "recruited_partners", id, rest(partner));
    }
  }
  if (party["hireling"].is_object()) chapter.set("party", "hireling", rest(party["hireling"]));
}

// What the first chapter's stories lose, or are promised, with a day that ends.
void end_day_of_stories(Value& chapter, int64_t day) {
  // Takes the number of the day that ends, not of the one that begins. Only a story still inactive
  // is closed; one that is under way or done stays as it is.
  if ((day == 5 || day == 6) && chapter["series"]["gray_wolf"].text("status") == "inactive") {
    chapter.set("series", "gray_wolf", "status", "missed");
    chapter.set("series", "gray_wolf", "scheduled_hook", false);
  }
  if (day == 4 && !chapter["dungeons"].flag("bone_unlocked")) {
    chapter.set("dungeons", "bone_unlock_guaranteed", true);
  }
}

}  // namespace

// What costs nothing never ends the day, not even when nothing is left of it.
Value DayTimeService::spend_time(const Value& chapter, int64_t amount) {
  if (amount < 0) return failure("invalid_cost", "time cost cannot be negative");
  // Spending exactly what is left is allowed. With 2 left and a cost of 5 this is -3, reported as
  // 3 missing.
  const int64_t left = chapter.integer("time_current") - amount;
  if (left < 0) {
    return failure("insufficient_time", "missing " + std::to_string(-left) + " time");
  }
  Value next = chapter;
  next.set("time_current", left);
  // This only marks the day as over; finalize_pending_day still has to be called to end it.
  if (amount > 0 && left == 0) next.set("pending_day_end", true);
  return Object{{"ok", true}, {"chapter1", next}};
}

Value DayTimeService::request_next_day(const Value& chapter) {
  if (_has_day_change_blocker(chapter)) {
    return failure("flow_blocked", "day change is disabled during a blocking flow");
  }
  // Forcing cannot fail, so its chapter is taken unchecked. When finalizing is refused, the
  // caller's chapter still has its unspent time.
  return finalize_pending_day(force_end_day_after_event(chapter)["chapter1"]);
}

Value DayTimeService::force_end_day_after_event(const Value& chapter) {
  Value next = chapter;
  next.set("time_current", 0);
  next.set("pending_day_end", true);
  return Object{{"ok", true}, {"chapter1", next}};
}

Value DayTimeService::finalize_pending_day(const Value& chapter) {
  if (!chapter.flag("pending_day_end")) {
    return failure("day_end_not_pending", "pending_day_end is required");
  }
  // The mark stays in the caller's chapter, so the same call can succeed once the player has
  // settled what is open.
  if (_has_resolution_blocker(chapter)) {
    return failure("flow_blocked", "current flow must finish before day end");
  }
  const int64_t day = chapter.integer("day", 1);
  if (day > ChapterContext::LAST_IMPLEMENTABLE_DAY) {
    return failure("chapter_unavailable", "no playable day beyond 21");
  }
  // On a last day the number of the day stays and no time is refilled. Only the mark goes, so a
  // second call in a row fails with day_end_not_pending.
  const bool pursuer_comes = day == ChapterContext::last_day(chapter);
  Value next = chapter;
  std::string operation;
  if (pursuer_comes) {
    next.set("pending_day_end", false);
    if (day == 7) next.set("day7_pursuer_state", "preparation");
    operation = "day" + std::to_string(day) + "_pursuer_preparation";
  } else {
    // The stories need the ending day and the morning the one after it: ending day 4 can promise
    // the bone dungeon, then day 5 begins.
    end_day_of_stories(next, day);
    next = reset_and_recover_for_day(next, day + 1);
    operation = "advanced_to_day_" + std::to_string(day + 1);
  }
  next.set("diagnostic", "last_operation", operation);
  Value change =
      Object{{"ok", true}, {"chapter1", next}, {"entered_pursuer_preparation", pursuer_comes}};
  // Day 7 is told by day7_pursuer_state instead, so a caller must not count on milestone_day being
  // there.
  if (pursuer_comes && day != 7) change.set("milestone_day", day);
  return change;
}

Value DayTimeService::reset_and_recover_for_day(const Value& chapter, int64_t day) {
  Value next = chapter;
  next.set("day", day);
  // The gifts are booked under the day that ended: the morning of day 9 uses day 8. Their own flag
  // keeps a repeated morning from giving them twice.
  PartnerGifts::daily_partners(next, BoundedInteger::add(day, -1));
  next.set("time_current", next.integer("time_max", 30));
  next.set("pending_day_end", false);
  next.set("daily_service_usage", Object{});
  next.erase("interaction_feedback", "dialogue");
  next.set("explored_today", false);
  heal_prince(next);
  restore_party(next);
  return next;
}

// Whatever holds the player up also keeps the day from ending.
bool DayTimeService::_has_day_change_blocker(const Value& chapter) {
  return !Chapter1State::blocking_reason(chapter).empty();
}

// An open conversation is not among these; it is looked at by itself.
bool DayTimeService::_has_resolution_blocker(const Value& chapter) {
  // One of these is enough to hold the day open. A feedback draft counts by itself, even when no
  // feedback is pending.
  return !InteractionFeedback::pending(chapter).empty() ||
         chapter["interaction_feedback"]["draft"].is_object() ||
         chapter["world_level_up"].is_object() ||
         chapter["exploration"].flag("exploration_active") || chapter.flag("resolution_pending") ||
         chapter.flag("arrival_resolution_pending") ||
         chapter["event_battle_context"].is_object() ||
         !ActionGateRules::milestone_reason(chapter).empty() ||
         Chapter1State::has_unresolved_event(chapter);
}
