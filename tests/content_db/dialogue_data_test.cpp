#include "services/content/dialogue_data.h"

#include <gtest/gtest.h>

#include "core/json.h"

namespace {

// An old hunter with two nodes, who offers one event.
Value dialogue() {
  return Json::parse(R"json({
    "version": 1,
    "speakers": {
      "hunter": {"name_text_id": "text_name", "intro_text_id": "text_name",
        "portrait_id": "portrait_person_silhouette", "entry_node": "hello", "entry_variants": [
          {"condition": {"op": "compare", "comparator": "gte", "left": {"op": "stat", "key": "lost"}, "right": {"op": "const", "value": 0}}, "node_id": "hello"},
          {"condition": {"op": "has_flag", "key": "at_location_map_ch1_camp"}, "node_id": "camp"}]},
      "cook": {"name_text_id": "text_name", "intro_text_id": "text_name",
        "portrait_id": "portrait_person_silhouette", "entry_node": "soup"}},
    "nodes": {
      "hello": {"speaker_id": "hunter", "text_id": "text_line", "choices": []},
      "camp": {"speaker_id": "hunter", "text_id": "text_line", "choices": [
        {"choice_id": "back", "choice_text_id": "text_answer", "condition": {"op": "always"},
         "effect": {"type": "noop"}, "close_dialogue": false, "next_dialogue_id": "hello"}]},
      "soup": {"speaker_id": "cook", "text_id": "text_line", "choices": []}},
    "bindings": {"event_a": "hunter", "room_a": "hunter"},
    "event_lines": {"event_a": "text_line"},
    "receipt_lines": {"event_a": {"pay": {"success": "text_line"}}},
    "topic_texts": {"event_a": "text_answer"},
    "placements": [{"speaker_id": "cook", "location_id": "map_a", "condition": {"op": "always"}}],
    "journal": [{"id": "hunt", "title_text_id": "text_name", "condition": {"op": "always"},
      "stages": [{"text_id": "text_name", "condition": {"op": "always"}}]}]
  })json")
      .value;
}

TEST(DialogueData, FindsWhoSpeaksAndWhat) {
  ContentDB content;
  content.load_unchecked(
      Object{{"manifest", Object{{"default_locale", "en"}, {"dialogue", dialogue()}}},
             {"texts", Object{{"en", Object{{"strings", Object{{"text_answer", "Fine."}}}}}}}});
  EXPECT_EQ(DialogueData::binding(content, "event_a"), "hunter");
  EXPECT_EQ(DialogueData::binding(content, "event_b"), "");
  EXPECT_EQ(DialogueData::speaker(content, "nobody"), Object{});
  EXPECT_EQ(DialogueData::node(content, "soup").text("speaker_id"), "cook");
  EXPECT_EQ(DialogueData::topic_text(content, "event_a", "?"), "Fine.");
  EXPECT_EQ(DialogueData::topic_text(content, "room_a", "?"), "?");

  // The first variant asks for a stat that there is not, so it never holds.
  Value chapter = Object{{"location_id", "map_ch1_camp"}};
  EXPECT_EQ(DialogueData::entry_node(content, "hunter", chapter), "camp");
  chapter.set("location_id", "map_ch1_market");
  EXPECT_EQ(DialogueData::entry_node(content, "hunter", chapter), "hello");
  EXPECT_EQ(DialogueData::entry_node(content, "nobody", chapter), "");

  const auto reply = [&](const char* interaction, const char* choice, bool success) {
    DialogueData::tag_reply(content, chapter, interaction, choice, success);
    return chapter["interaction_feedback"]["draft"].text("dialogue_reply_text_id");
  };
  const Value before = chapter;
  EXPECT_EQ(reply("event_a", "pay", true), "");
  EXPECT_EQ(chapter, before);
  chapter.set("interaction_feedback", "draft", "speaker_id", "hunter");
  EXPECT_EQ(reply("event_a", "pay", true), "text_line");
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
  EXPECT_EQ(
      Json::write_canonical(context["flags"]),
      R"({"ailin_effective_healing_seen":false,"ailin_enhancement_selected":false,)"
      R"("ailin_four_bleed_seen":false,"at_location_map_ch1_camp":true,"bone_unlocked":false,)"
      R"("goblin_unlocked":true,"gray_wolf_abandoned":true,"gray_wolf_ruins_scheduled":true,)"
      R"("hearn_enhancement_selected":true,"magic_disaster_none":true,"paid":true})");
  EXPECT_EQ(context["stats"].integer("current_day"), 3);
  EXPECT_EQ(context["stats"].integer("gray_wolf_ruins_day"), 3);
  EXPECT_EQ(context["stats"].integer("level"), 1);
}

// Each row changes one thing in the sound catalog: the way there, its new value, all messages.
TEST(DialogueData, TellsWhatIsWrongWithACatalog) {
  DefinitionIndex index;
  for (const auto& [category, id] :
       {std::pair("events", "event_a"), {"rooms", "room_a"}, {"maps", "map_a"}}) {
    index.add(category, Object{{"id", id}}, 0);
  }
  const Value strings = Object{{"text_name", "a"}, {"text_line", "b"}, {"text_answer", "c"}};
  const auto messages = [&](const Value& catalog) {
    std::string told;
    for (const Value& message : DialogueData::validate(catalog, strings, index)) {
      told += (told.empty() ? "" : "; ") + message.as_text();
    }
    return told;
  };
  EXPECT_EQ(messages(dialogue()), "");
  EXPECT_EQ(messages(Object{}), "");
  EXPECT_EQ(messages(nullptr), "dialogue must be an object");

  const struct {
    std::vector<std::string> way;
    Value value;
    const char* expected;
  } kCases[] = {
      {{"version"}, 2, "unsupported dialogue version"},
      {{"nodes"}, Value::array(), "dialogue requires nodes"},
      {{"event_lines"}, 1, "dialogue event_lines must be an object"},
      {{"receipt_lines"}, 1, "dialogue receipt_lines must be an object"},
      {{"receipt_lines", "event_b"}, Object{}, "invalid receipt interaction"},
      {{"receipt_lines", "event_a", "pay"}, 1, "invalid receipt outcomes"},
      {{"receipt_lines", "event_a", "pay", "draw"}, "text_line", "invalid receipt text"},
      {{"speakers", "cook", "intro_text_id"}, "text_lost", "missing speaker text cook"},
      {{"speakers", "cook", "portrait_id"}, "portrait_cook", "unknown portrait cook"},
      {{"speakers", "cook", "entry_node"}, "salad", "missing entry node cook"},
      {{"speakers", "cook", "entry_node"}, "hello", "entry node speaker mismatch cook"},
      {{"speakers", "cook", "entry_variants"}, 1, "entry variants must be an array"},
      {{"speakers", "cook", "entry_variants"}, Value::array({1}), "invalid entry condition"},
      {{"nodes", "soup", "choices"}, 1, "missing dialogue choices soup"},
      {{"nodes", "soup", "choices"}, Value::array({1}), "invalid dialogue choice"},
      {{"nodes", "soup", "text_id"}, "text_lost", "missing dialogue speaker/text soup"},
      {{"nodes", "soup", "text_id"},
       "text_answer",
       "dialogue prose and player choices require distinct text ids: soup"},
      {{"bindings", "map_a"}, "hunter", "missing bound interaction map_a"},
      {{"bindings", "event_a"}, "nobody", "missing bound speaker event_a"},
      {{"event_lines", "event_b"}, "text_line", "invalid dialogue event line"},
      {{"topic_texts", "event_b"}, "text_line", "invalid dialogue topic text"},
      {{"topic_texts"}, 1, "invalid dialogue topics/placements"},
      {{"placements"}, Value::array({1}), "invalid speaker placement"},
      {{"placements"},
       Value::array({Object{{"speaker_id", "cook"}}}),
       "invalid placed speaker/location; invalid speaker placement condition"},
      {{"journal"}, 1, "journal must be an array"},
      {{"journal"}, Value::array({1}), "invalid journal entry"},
  };
  for (const auto& test : kCases) {
    Value catalog = dialogue();
    const auto& way = test.way;
    if (way.size() == 1) catalog.set(way[0], test.value);
    if (way.size() == 2) catalog.set(way[0], way[1], test.value);
    if (way.size() == 3) catalog.set(way[0], way[1], way[2], test.value);
    if (way.size() == 4) catalog.set(way[0], way[1], way[2], way[3], test.value);
    EXPECT_EQ(messages(catalog), test.expected) << way.back();
  }

  const std::pair<const char*, std::pair<Value, const char*>> kChoices[] = {
      {"choice_id", {"", "duplicate/empty dialogue choice"}},
      {"choice_text_id", {nullptr, "missing dialogue choice text"}},
      {"effect",
       {Object{{"type", "noop"}, {"sequence", 0}},
        "dialogue requires a valid read-only condition/noop; gameplay uses existing service "
        "commands"}},
      {"close_dialogue", {0, "close_dialogue must be boolean"}},
      {"next_dialogue_id", {"soup", "invalid dialogue continuation"}},
  };
  for (const auto& [field, change] : kChoices) {
    Value catalog = dialogue();
    catalog.set("nodes", "camp", "choices", 0, field, change.first);
    EXPECT_EQ(messages(catalog), change.second);
  }
}

}  // namespace
