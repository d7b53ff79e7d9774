/*
 * Looks up speakers, nodes and labels in the dialogue catalog and picks what fits the chapter as
 * it stands. Conditions are tested against the facts that events use, widened by flags for the
 * place, the stories and the dungeons. Only tag_reply writes to a chapter, and there only to the
 * feedback draft.
 */
#include "services/rooms/dialogue_data.h"

#include "core/memo.h"
#include "services/rooms/event_resolver.h"
#include "sim/rules/rule_interpreter.h"

namespace {

// What events can ask about, and what only talks can.
Value context_of(const Value& chapter) {
  Value context = EventResolver::_rule_context(chapter);
  const Value series = chapter["series"];
  // Each state becomes a flag with the state in its name, so that a condition can ask for it as a
  // plain flag. A chapter without a wolf status gets "gray_wolf_none".
  const std::string states[] = {
      "at_location_" + chapter.text("location_id"),
      "gray_wolf_" + series["gray_wolf"].text_or("status", "none"),
      "magic_disaster_" + series["magic_disaster"].text_or("status", "none"),
      "gray_wolf_ruins_" + series["gray_wolf"].text_or("ruins_state", "inactive")};
  for (const std::string& state : states) context.set("flags", state, true);
  // Dungeon facts that aren't booleans, such as the id of the dungeon with the survivor's boon,
  // are left out of the flags.
  for (const auto& [name, value] : chapter["dungeons"].members()) {
    if (value.is_bool()) context.set("flags", name, value);
  }
  return context;
}

}  // namespace

Value DialogueData::catalog(const ContentDB& content) {
  return content.get_dialogue_catalog();
}

Value DialogueData::speaker(const ContentDB& content, const std::string& speaker_id) {
  return content.get_dialogue_item("speakers", speaker_id, Object{});
}

std::string DialogueData::binding(const ContentDB& content, const std::string& interaction_id) {
  return content.get_dialogue_item("bindings", interaction_id).to_text();
}

Value DialogueData::node(const ContentDB& content, const std::string& node_id) {
  return content.get_dialogue_item("nodes", node_id, Object{});
}

Value DialogueData::context(const Value& chapter) {
  // Kept between calls, since entry_node may test many conditions on one chapter. What is built
  // here must depend on nothing but the chapter, which is the key.
  static Memo<Value> known;
  return known.of(chapter, [&] { return context_of(chapter); });
}

bool DialogueData::matches(const Value& chapter, const Value& condition) {
  const RuleResult result = RuleInterpreter::evaluate_condition(condition, context(chapter));
  return result.ok && result.value.as_bool();
}

std::string DialogueData::entry_node(const ContentDB& content, const std::string& speaker_id,
                                     const Value& chapter) {
  const Value record = speaker(content, speaker_id);
  // The first variant that holds wins, so their order in the catalog is their priority. A
  // condition that can't be evaluated merely skips its variant.
  for (const Value& variant : record["entry_variants"]) {
    if (matches(chapter, variant["condition"])) return variant["node_id"].to_text();
  }
  return record["entry_node"].to_text();
}

std::string DialogueData::topic_text(const ContentDB& content, const std::string& interaction_id,
                                     const std::string& fallback) {
  const Value text_id = content.get_dialogue_item("topic_texts", interaction_id);
  return text_id.is_null() ? fallback : content.get_text(text_id.as_text());
}

void DialogueData::tag_reply(const ContentDB& content, Value& chapter,
                             const std::string& interaction_id, const std::string& choice_id,
                             bool success) {
  // Without a speaker in the draft the chapter stays untouched.
  if (chapter["interaction_feedback"]["draft"]["speaker_id"].to_text().empty()) return;
  // Lines are kept by interaction, then choice, then outcome; a missing one falls back to a
  // general acknowledgement.
  const Value outcomes = content.get_dialogue_item("receipt_lines", interaction_id)[choice_id];
  chapter.set("interaction_feedback", "draft", "dialogue_reply_text_id",
              outcomes.text_or(success ? "success" : "failure", "text_dialogue_reply_ack"));
}
