/*
 * Checks how dialogue is chosen from the content and the state of a chapter. The manifest's
 * dialogue part leads from an event to its speaker, and from there to the node that opens the
 * talk. Conditions are judged by flags and stats that are derived from the chapter, which the
 * second test looks at directly. Replies are written back into the chapter.
 */
#include "services/rooms/dialogue_data.h"

#include <gtest/gtest.h>

#include "core/json.h"

namespace {

// A hunter and a cook. The hunter offers one event and greets people at the camp differently.
constexpr char kDialogue[] = R"json({
  "speakers": {
    "hunter": {"entry_node": "hello", "entry_variants": [
      {"condition": {"op": "compare", "comparator": "gte", "left": {"op": "stat", "key": "lost"}, "right": {"op": "const", "value": 0}}, "node_id": "hello"},
      {"condition": {"op": "has_flag", "key": "at_location_map_ch1_camp"}, "node_id": "camp"}]}},
  "nodes": {"soup": {"speaker_id": "cook"}},
  "bindings": {"event_a": "hunter"},
  "receipt_lines": {"event_a": {"pay": {"success": "text_line"}}},
  "topic_texts": {"event_a": "text_answer"}
})json";

TEST(DialogueData, FindsWhoSpeaksAndWhat) {
  ContentDB content;
  content.load_unchecked(Object{
      {"manifest", Object{{"default_locale", "en"}, {"dialogue", Json::parse(kDialogue).value}}},
      {"texts", Object{{"en", Object{{"strings", Object{{"text_answer", "Fine."}}}}}}}});
  EXPECT_EQ(DialogueData::binding(content, "event_a"), "hunter");
  EXPECT_EQ(DialogueData::binding(content, "event_b"), "");
  EXPECT_EQ(DialogueData::speaker(content, "nobody"), Object{});
  EXPECT_EQ(DialogueData::node(content, "soup").text("speaker_id"), "cook");
  // The topic leads to a text id, and that to the string in the default locale. The last argument
  // is used where there is no topic.
  EXPECT_EQ(DialogueData::topic_text(content, "event_a", "?"), "Fine.");
  EXPECT_EQ(DialogueData::topic_text(content, "room_a", "?"), "?");

  // The first variant asks for a stat that there is not, so it never holds.
  Value chapter = Object{{"location_id", "map_ch1_camp"}};
  // The camp's variant asks for a flag that no one sets by hand: it follows from the chapter's
  // location_id.
  EXPECT_EQ(DialogueData::entry_node(content, "hunter", chapter), "camp");
  chapter.set("location_id", "map_ch1_market");
  // Away from the camp no variant holds, and the speaker's entry_node is used.
  EXPECT_EQ(DialogueData::entry_node(content, "hunter", chapter), "hello");
  EXPECT_EQ(DialogueData::entry_node(content, "nobody", chapter), "");

  const auto reply = [&](const char* interaction, const char* choice, bool success) {
    DialogueData::tag_reply(content, chapter, interaction, choice, success);
    return chapter["interaction_feedback"]["draft"].text("dialogue_reply_text_id");
  };
  // A draft without a speaker gets no reply, and the chapter must stay exactly as it was.
  const Value before = chapter;
  EXPECT_EQ(reply("event_a", "pay", true), "");
  EXPECT_EQ(chapter, before);
  chapter.set("interaction_feedback", "draft", "speaker_id", "hunter");
  EXPECT_EQ(reply("event_a", "pay", true), "text_line");
  // Only success has a line of its own for this choice. Failure, like an event without lines, gets
  // the general acknowledgement.
  EXPECT_EQ(reply("event_a", "pay", false), "text_dialogue_reply_ack");
  EXPECT_EQ(reply("event_b", "pay", true), "text_dialogue_reply_ack");
}

TEST(DialogueData, ConditionsSeeTheStateOfTheWorld) {
  const Value context = DialogueData::context(
      Json::parse(R"({"day": 3, "location_id": "map_ch1_camp", "flags": {"paid": true},
        "series": {"gray_wolf": {"status": "abandoned", "abandoned_day": 2, "ruins_state": "scheduled"},
                   "hearn": {"state": 3, "battle_wins": 2}},
        "dungeons": {"goblin_unlocked": true, "bone_unlocked": false, "visits": 2}})")
          .value);
  // Flags from the chapter stand beside derived ones, such as gray_wolf_abandoned from the status.
  // The unlocked dungeons are carried over, but visits is a number and does not become a flag.
  EXPECT_EQ(
      Json::write_canonical(context["flags"]),
      R"({"ailin_effective_healing_seen":false,"ailin_enhancement_selected":false,)"
      R"("ailin_four_bleed_seen":false,"at_location_map_ch1_camp":true,"bone_unlocked":false,)"
      R"("carried_home_today":false,"goblin_unlocked":true,"gray_wolf_abandoned":true,)"
      R"("gray_wolf_ruins_scheduled":true,)"
      R"("hearn_enhancement_selected":true,"magic_disaster_none":true,"paid":true})");
  EXPECT_EQ(context["stats"].integer("current_day"), 3);
  EXPECT_EQ(context["stats"].integer("gray_wolf_ruins_day"), 3);
  // The chapter gives no level, so this is the default.
  EXPECT_EQ(context["stats"].integer("level"), 1);
}

}  // namespace
