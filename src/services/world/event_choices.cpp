/*
 * Leads an event from its opening to its outcome, with the chapter in the run as the memory
 * between the steps. start_side_quest puts an event into current_event; choose_event_option takes
 * the price, makes the check and sets resolution_pending; resolve then applies the effects that
 * fit the saved check. An option with a battle also saves event_battle_context, and is_unresolved
 * then answers false.
 */
#include "services/world/event_choices.h"

#include <algorithm>

#include "core/failure.h"
#include "core/text_format.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/economy/day_time_service.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/event_resolver.h"
#include "services/text/refusal.h"
#include "services/world/world_texts.h"

using namespace world_texts;

namespace {

// Begins the receipt, with the person who stands for the event.
void begin_receipt(const ContentDB& content, Value& chapter, const std::string& event_id,
                   const std::string& option_id) {
  InteractionFeedback::begin(chapter, ReceiptLines::definition_name(content, "events", event_id),
                             option_id);
  // An event without a bound speaker keeps a receipt that names no person.
  const std::string speaker_id = DialogueData::binding(content, event_id);
  if (speaker_id.empty()) return;
  const Value speaker = DialogueData::speaker(content, speaker_id);
  InteractionFeedback::note(
      chapter,
      {{"speaker_id", speaker_id}, {"return_npc", content.get_text(speaker.text("name_text_id"))}});
}

// Keeps what identifies the battle and the prince's health before it. The battle_id is read from
// the event, so it must be set there first.
Value battle_context(const Value& event, const Value& option, const Value& prince) {
  return Object{{"event_instance_id", event["instance_id"]},
                {"option_id", option["id"]},
                {"battle_id", event["battle_id"]},
                {"encounter_id", option["battle_encounter_id"]},
                {"battle_mode", option.text_or("battle_mode", "standard")},
                {"prebattle_prince_hp", prince.integer("current_hp", 1)},
                {"status", "choice_saved"}};
}

}  // namespace

Value EventChoices::start_side_quest(const ContentDB& content, const RngService& rng, Value& run,
                                     const std::string& event_id) {
  const Value chapter = run["chapter1"];
  if (chapter["flags"].flag("chapter3_action_lock")) {
    return refusal("chapter3_milestone", kWorldIsClosed, run);
  }
  if (!InteractionFeedback::pending(chapter).empty()) {
    return refusal("result_confirmation", kUnseenResult, run);
  }
  if (chapter["world_level_up"].is_object()) {
    return failure("pending_level_up", "finish the saved upgrade choice first", run);
  }
  if (Chapter1State::has_unresolved_event(chapter) || chapter.flag("resolution_pending") ||
      chapter["exploration"].is_object()) {
    return failure("event_already_open", "close or resolve the current event first", run);
  }
  // The caller's event_id is not taken on trust: it must be among the quests that are open to this
  // chapter now.
  const Value quests = EventResolver::list_available_side_quests(content, chapter);
  if (std::ranges::none_of(
          quests, [&](const Value& quest) { return quest.text("event_id") == event_id; })) {
    return failure("sidequest_unavailable", "sidequest is not available at the current location",
                   run);
  }
  RngService streams =
      rng;  // the run keeps its own, so the same quest meets the same enemies again
  const Value built =
      EventResolver::create_side_quest_instance(content, streams, chapter, event_id);
  // Up to here the run is unchanged, so a quest that can't be built leaves no trace.
  if (!built.flag("ok")) return built;
  const Value event = built["event_instance"];
  run.set("chapter1", "location_panel_open", false);
  run.set("chapter1", "current_event", event);
  run.set("chapter1", "diagnostic", "last_operation", "open_sidequest_" + event_id);
  // The event is kept a second time under its instance id, apart from current_event.
  run.set("generated_results", "events", event.text("instance_id"), event);
  return Object{{"ok", true}};
}

Value EventChoices::choose_event_option(const ContentDB& content, RngService& rng, Value& run,
                                        const std::string& option_id) {
  Value chapter = run["chapter1"];
  Value event = chapter["current_event"];
  if (!event.is_object() || chapter.flag("resolution_pending")) {
    return failure("event_unavailable", "a presented event without pending resolution is required",
                   run);
  }
  const Value option = EventResolver::find_option(event, option_id);
  if (option.empty()) {
    return failure("unknown_option", "option is not part of the saved event snapshot", run);
  }
  // Settles whether the costs can be paid before any are taken. The gold is later subtracted
  // without another test. The refusal carries the availability along, so the caller can show what
  // is lacking.
  const Value availability = EventResolver::option_availability(chapter, option);
  if (!availability.flag("enabled")) {
    Value refused = failure("option_unavailable", "option costs cannot be paid", run);
    refused.set("availability", availability);
    return refused;
  }
  begin_receipt(content, chapter, event.text("event_id"), option_id);
  const Value paid = DayTimeService::spend_time(chapter, option.integer("time_cost"));
  if (!paid.flag("ok")) return paid;
  // Spending time yields a new chapter. The gold must come off that one, or the time spent would
  // be lost.
  chapter = paid["chapter1"];
  chapter.set("gold", chapter.integer("gold") - option.integer("gold_cost"));
  // Gets the caller's generator and not a copy as in start_side_quest, so what is drawn here moves
  // the run's streams on.
  const Value check = EventResolver::perform_check(rng, chapter, event, option, &content);
  if (!check.flag("ok")) return check;
  // The choice and its check are saved with the event, so resolve can work from them later without
  // a new check.
  event.set("selected_option_id", option_id);
  event.set("check_record", check["record"]);
  if (!option.text("battle_encounter_id").empty()) {
    // Instance "e7" with option "fight" gives "battle/e7/fight". This must stand before
    // battle_context, which copies the id.
    event.set("battle_id",
              TextFormat::concat({"battle/", event.text("instance_id"), "/", option_id}));
    chapter.set("event_battle_context", battle_context(event, option, chapter["prince"]));
  }
  // The event was changed apart from the chapter, so it has to be put back before the chapter goes
  // into the run.
  chapter.set("current_event", event);
  chapter.set("resolution_pending", true);
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}

// Tells whether resolve is due: an option has been chosen, the event is still open, and no battle
// context stands in the way.
bool EventChoices::is_unresolved(const Value& chapter) {
  return chapter.flag("resolution_pending") && Chapter1State::has_unresolved_event(chapter) &&
         chapter["event_battle_context"].is_null();
}

// Call it once an option has been chosen, since it reads selected_option_id and the check record
// from the saved event. The run is written at the very end, so a failure on the way leaves it as
// it was.
Value EventChoices::resolve(const ContentDB& content, Value& run) {
  const Value event = run["chapter1"]["current_event"];
  const std::string& event_id = event.text("event_id");
  const Value option = EventResolver::find_option(event, event.text("selected_option_id"));
  // A record that says nothing about success counts as a success.
  const bool success = event["check_record"].flag("success", true);
  const Value applied = EventResolver::apply_effects(
      content, run["chapter1"], option[success ? "success_effects" : "failure_effects"].as_array());
  if (!applied.flag("ok")) return applied;
  const Value completed =
      EventResolver::complete_event(applied["chapter1"], success ? "success" : "failure");
  if (!completed.flag("ok")) return completed;
  Value chapter = completed["chapter1"];
  // The text for the outcome comes first; an option without one falls back on its result_text_id.
  const std::string text_id = option.text_or(success ? "success_text_id" : "failure_text_id",
                                             option.text("result_text_id"));
  chapter.set("location_panel_open", true);
  chapter.set("diagnostic", "last_player_text_id", text_id);
  InteractionFeedback::finish(chapter, text_id,
                              ReceiptLines::event_fallback(content, event_id, option, success));
  DialogueData::tag_reply(content, chapter, event_id, option.text("id"), success);
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}
