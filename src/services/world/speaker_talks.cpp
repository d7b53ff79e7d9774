/*
 * Leads one conversation, whose whole state is the dialogue object in the chapter's feedback.
 * Opening writes it with speaker, node, day and place; an answer must fit all four, and then moves
 * it to the next node or erases it. Both calls read a copy of the chapter and write the run last,
 * so a refused call leaves the conversation where it was.
 */
#include "services/world/speaker_talks.h"

#include <algorithm>

#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/rooms/dialogue_data.h"
#include "services/text/refusal.h"
#include "services/world/cook_meal_rules.h"
#include "services/world/player_interaction_projection.h"
#include "services/world/world_texts.h"

using namespace world_texts;

namespace {

constexpr char kNotHere[] = "text_code_service_chapter1_service_4bd33798f512";
constexpr char kChanged[] = "text_code_service_chapter1_service_f11da65143ac";
constexpr char kNoSuchAnswer[] = "text_code_service_chapter1_service_39f409978f0f";
constexpr char kNotNow[] = "text_code_service_chapter1_service_623e751af72a";

// Where the cook tells what is in the pot.
constexpr char kMenu[] = "dialogue_cook_food";
constexpr char kMeal[] = "service_ch1_settlement_meal";

// Opening stores these fields and advancing compares the same ones, so a field added here also
// becomes a condition for later answers.
Value context_at(const Value& chapter, const std::string& speaker_id, const std::string& node_id) {
  return Object{{"speaker_id", speaker_id},
                {"node_id", node_id},
                {"day", chapter["day"]},
                {"location_id", chapter["location_id"]}};
}

}  // namespace

Value SpeakerTalks::open_dialogue(const ContentDB& content, Value& run,
                                  const std::string& speaker_id) {
  const Value chapter = run["chapter1"];
  if (!Chapter1State::blocking_reason(chapter).empty()) {
    return refusal("dialogue_blocked", kCannotTalk, run);
  }
  const Value present = PlayerInteractionProjection::objects(content, chapter, Value::array(),
                                                             ChapterContext::domain(run));
  const auto is_speaker = [&](const Value& object) {
    return object.text("speaker_id") == speaker_id;
  };
  // The empty id is refused by itself, since an object without a speaker could otherwise match it.
  if (speaker_id.empty() || std::ranges::none_of(present, is_speaker)) {
    return refusal("speaker_unavailable", kNotHere, run);
  }
  run.set("chapter1", "interaction_feedback", "dialogue",
          context_at(chapter, speaker_id, DialogueData::entry_node(content, speaker_id, chapter)));
  return Object{{"ok", true}};
}

Value SpeakerTalks::advance_dialogue(const ContentDB& content, const RngService& rng, Value& run,
                                     const std::string& speaker_id, const std::string& node_id,
                                     const std::string& choice_id) {
  const Value chapter = run["chapter1"];
  if (!Chapter1State::blocking_reason(chapter).empty()) {
    return refusal("dialogue_blocked", kCannotTalk, run);
  }
  Value context = chapter["interaction_feedback"]["dialogue"];
  // An answer sent again after the talk has moved on names the old node and is refused, as is one
  // to a talk opened on day 3 when it is day 4 by now.
  for (const auto& [name, value] : context_at(chapter, speaker_id, node_id).members()) {
    if (context[name] != value) return refusal("stale_dialogue", kChanged, run);
  }
  // Leaving needs no entry among the choices, but must pass the check above. It opens the location
  // panel, which a choice with close_dialogue does not.
  if (choice_id == "leave") {
    run.erase("chapter1", "interaction_feedback", "dialogue");
    run.set("chapter1", "location_panel_open", true);
    return Object{{"ok", true}};
  }
  const Value choices = DialogueData::node(content, node_id)["choices"];
  const auto* const choice = std::ranges::find(
      choices, choice_id, [](const Value& choice) { return choice.text("choice_id"); });
  if (choice == choices.end()) {
    return refusal("unknown_dialogue_choice", kNoSuchAnswer, run);
  }
  // Tested against the chapter as it is now, so naming a choice of this node is not enough.
  if (!DialogueData::matches(chapter, (*choice)["condition"])) {
    return refusal("dialogue_choice_unavailable", kNotNow, run);
  }
  if (choice->flag("close_dialogue")) {
    run.erase("chapter1", "interaction_feedback", "dialogue");
    return Object{{"ok", true}};
  }
  // Whoever begins anew may have something else to say by now.
  std::string next = choice->text("next_dialogue_id");
  if (next == DialogueData::speaker(content, speaker_id).text("entry_node")) {
    next = DialogueData::entry_node(content, speaker_id, chapter);
  }
  context.set("node_id", next);
  context.set("last_choice_text_id", (*choice)["choice_text_id"]);
  // The context is carried on from node to node, so the dish would still stand there after the
  // talk has left the menu.
  context.erase("meal_text_id");
  if (next == kMenu) {
    // Only a preview, with a const rng. If it fails, the talk stays at the node before.
    const Value meal =
        CookMealRules::preview(content.get_definition("services", kMeal), chapter, rng);
    if (!meal.flag("ok")) return meal;
    context.set("meal_text_id", meal["dish_text_id"]);
  }
  run.set("chapter1", "interaction_feedback", "dialogue", context);
  return Object{{"ok", true}};
}
