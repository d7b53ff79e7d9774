/*
 * Plays one use of a service on a copy of the chapter: a receipt is begun, LocationService applies
 * the service, and the receipt is finished with the result. Training and meals replace the plain
 * result with the growth of an attribute. The run receives the chapter, and the domain if one came
 * back, only at the end, so a service that fails leaves the run as it was.
 */
#include "services/world/service_visit.h"

#include <algorithm>

#include "core/text_format.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/rooms/dialogue_data.h"
#include "services/text/attribute_names.h"
#include "services/text/player_text.h"
#include "services/world/location_service.h"
#include "services/world/player_interaction_projection.h"

namespace {

constexpr char kUsed[] = "text_code_service_chapter1_service_18a4dbc6a9a7";
constexpr char kTrained[] = "text_code_service_chapter1_service_a15c3553473f";
constexpr char kTrainedOnly[] = "text_trained_enough";
constexpr char kAte[] = "text_code_service_chapter1_service_6f7768003b6b";

// What one does every day is told in several ways, which take turns: the usual one and the others.
std::string text_of_day(const Value& chapter, const std::string& usual, const Value& others) {
  // With two others the days go round in threes: day 1 gives others[0], day 2 others[1], and day 3
  // has the remainder 0 and gives the usual one. Without others the division is by 1, so the usual
  // one is told daily.
  const int64_t turn = chapter.integer("day", 1) % (others.size() + 1);
  return turn == 0 ? usual : others[turn - 1].as_text();
}

// Whoever heals has words of his own for a prince without a wound, who may bring a hurt companion.
std::string text_for_unhurt(const Value& service, const char* field, const Value& chapter) {
  const Value prince = chapter["prince"];
  // Empty when he is hurt, as with 30 of 40 health, or when the service has no such text; callers
  // then turn to the text of the day.
  return prince.integer("current_hp") < prince.integer("max_hp") ? "" : service.text(field);
}

void begin_receipt(const ContentDB& content, Value& chapter, const Value& domain,
                   const std::string& service_id, const std::string& option_id) {
  InteractionFeedback::begin(chapter,
                             ReceiptLines::definition_name(content, "services", service_id),
                             option_id.empty() ? service_id : option_id, domain);
  InteractionFeedback::note(
      chapter, {{"return_npc", PlayerInteractionProjection::host_of(service_id, content)},
                {"speaker_id", DialogueData::binding(content, service_id)},
                {"dialogue_reply_text_id", "text_dialogue_reply_service"}});
  const std::string choice = option_id.empty() ? "confirm" : option_id;
  // Only a choice that the receipt lines know is tagged; otherwise the general reply noted above
  // remains.
  if (content.get_dialogue_item("receipt_lines", service_id).has(choice)) {
    DialogueData::tag_reply(content, chapter, service_id, choice, true);
  }
  const Value service = content.get_definition("services", service_id);
  // Read back after the tagging, so that whatever reply stands in the draft by now serves as the
  // usual one.
  const Value reply = chapter["interaction_feedback"]["draft"]["dialogue_reply_text_id"];
  std::string text_id = text_for_unhurt(service, "unhurt_reply_text_id", chapter);
  if (text_id.empty()) {
    text_id = text_of_day(chapter, reply.as_text(), service["other_reply_text_ids"]);
  }
  InteractionFeedback::note(chapter, {{"dialogue_reply_text_id", text_id}});
}

// Which text tells what came of it.
std::string result_text_id(const Value& service, const std::string& option_id,
                           const Value& chapter) {
  const std::string& usual = service.text("result_text_id");
  for (const Value& option : service["options"]) {
    // A chosen option settles the text at once, by its own or the usual one; neither health nor
    // day is asked.
    if (option.text("id") == option_id) return option.text_or("result_text_id", usual);
  }
  const std::string unhurt = text_for_unhurt(service, "unhurt_result_text_id", chapter);
  return unhurt.empty() ? text_of_day(chapter, usual, service["other_result_text_ids"]) : unhurt;
}

// Tells by how much an attribute has grown.
void finish_growth(Value& chapter, const char* name, const Value& receipt) {
  const std::string& attribute = receipt.text("attribute");
  const std::string label = AttributeNames::of(attribute);
  const Value before = receipt["before"];
  const Value after = receipt["after"];
  std::string body;
  if (std::string_view(name) == "meal") {
    body = TextFormat::fill(PlayerText::text(kAte),
                            {label, receipt["gain"], label, before[attribute], after[attribute]});
  } else if (before["max_hp"] == after["max_hp"]) {
    // Health is told only if its maximum has changed.
    body = TextFormat::fill(PlayerText::text(kTrainedOnly),
                            {label, label, before[attribute], after[attribute]});
  } else {
    body = TextFormat::fill(PlayerText::text(kTrained),
                            {label, label, before[attribute], after[attribute], before["max_hp"],
                             after["max_hp"], chapter["prince"]["current_hp"]});
  }
  // Takes the place of the plain result that use_service has finished with before, and passes no
  // text id.
  InteractionFeedback::finish(chapter, "", body);
  InteractionFeedback::note(chapter, {{name, receipt}});
}

}  // namespace

Value ServiceVisit::use_service(const ContentDB& content, RngService& rng, Value& run,
                                const std::string& service_id, const std::string& option_id) {
  Value chapter = run["chapter1"];
  const Value domain = ChapterContext::domain(run);
  begin_receipt(content, chapter, domain, service_id, option_id);
  // The receipt must have begun by now: apply gets the chapter with it, and finish works on the
  // chapter that apply hands back.
  const Value used = LocationService::apply(content, chapter, service_id, option_id, rng, domain);
  if (!used.flag("ok")) return used;
  chapter = used["chapter1"];
  const Value service = content.get_definition("services", service_id);
  const std::string name = ReceiptLines::definition_name(content, "services", service_id);
  // Asks the chapter still in the run, not the new one: a prince healed from 30 to 40 of 40 would
  // otherwise get the words for somebody unhurt.
  const std::string text_id = result_text_id(service, option_id, run["chapter1"]);
  InteractionFeedback::finish(chapter, text_id, TextFormat::fill(PlayerText::text(kUsed), {name}));
  if (used.has("training_receipt")) {
    finish_growth(chapter, "training", used["training_receipt"]);
    // Kept under a name of its own, since finish_growth has finished the receipt without a text
    // id.
    InteractionFeedback::note(chapter, {{"lesson_text_id", text_id}});
  }
  if (used.has("meal_receipt")) finish_growth(chapter, "meal", used["meal_receipt"]);
  run.set("chapter1", chapter);
  if (used.has("chapter2")) run.set(ChapterContext::domain_key(run), used["chapter2"]);
  return Object{{"ok", true}};
}
