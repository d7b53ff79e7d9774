/*
 * Decides what the player is offered now. A table pairs a condition on the run with the function
 * that adds the steps for it, and the first condition that holds adds its steps alone, so the
 * order of the table is the order of precedence. A profile that is due comes before the whole
 * table.
 */
#include "play_text/next_steps.h"

#include <algorithm>

#include "play_text/campaign_steps.h"
#include "play_text/expedition_steps.h"
#include "play_text/world_steps.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"

namespace {

Value expedition(const Value& run) {
  return run["chapter1"]["exploration"];
}

// A moment of the game, and what can be done in it.
struct Moment {
  bool (*is_now)(const Value& run);
  void (*add)(StepList& list);
};

// The first that fits counts: the player can do nothing else then.
const Moment kMoments[] = {
    {NextSteps::is_opening,
     [](StepList& list) { list.add("Wake up", "Chapter1Service.complete_intro"); }},
    {[](const Value& run) { return run["chapter1"]["event_battle_context"].is_object(); },
     world_steps::add_battle},
    {[](const Value& run) { return run["chapter1"]["world_level_up"].is_object(); },
     world_steps::add_growth},
    {[](const Value& run) { return !InteractionFeedback::pending(run["chapter1"]).empty(); },
     [](StepList& list) {
       // The list was made from the same run that the condition looked at, so its chapter holds
       // the receipt that was found there.
       list.add("Go on", "Chapter1Service.acknowledge_result",
                Value::array({InteractionFeedback::pending(list.chapter)["id"]}));
     }},
    {[](const Value& run) { return expedition(run)["blocking_choice"].is_object(); },
     expedition_steps::add_choice},
    {[](const Value& run) { return expedition(run)["room_resolution"].is_object(); },
     expedition_steps::add_room},
    {[](const Value& run) { return expedition(run).is_object(); }, expedition_steps::add_floor},
    {[](const Value& run) { return run["chapter1"]["current_event"].is_object(); },
     world_steps::add_event},
    {campaign_steps::is_chapter_over, campaign_steps::add_chapter_end},
    {ChapterContext::has_open_dialogue, world_steps::add_talk},
    {[](const Value&) { return true; }, world_steps::add_place}};

}  // namespace

// A chapter without intro_seen counts as one whose opening has been told.
bool NextSteps::is_opening(const Value& run) {
  return !run["chapter1"].flag("intro_seen", true) && ChapterContext::active_chapter(run) == 1;
}

Value NextSteps::list(const ContentDB& content, const Value& run, const Value& cycle) {
  StepList list(content, run);
  if (campaign_steps::is_profile_due(cycle)) {
    campaign_steps::add_profile(list, cycle);
    return list.steps();
  }
  // The last entry fits every run, so find_if never returns the end of the table and its result
  // can be used at once. Entries may overlap: a trip with a blocking_choice also fits the plain
  // expedition entry further down, but only add_choice runs, so narrower conditions must stay
  // above wider ones.
  std::ranges::find_if(kMoments, [&](const Moment& moment) {
    return moment.is_now(run);
  })->add(list);
  return list.steps();
}
