#include <gtest/gtest.h>

#include <algorithm>

#include "check_content/lint/content_lint.h"
#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/is.h"
#include "core/json.h"
#include "services/documents/chapter_context.h"
#include "services/journal/journal_copy.h"
#include "services/journal/quest_journal.h"
#include "services/profile/run_activation.h"
#include "services/rooms/dialogue_data.h"
#include "services/saves/testing/played.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

// tools/check-content tells the same, with file and line.
TEST(OwnContent, IsSoundAndSurvivesPlay) {
  const Value errors = ChosenContent::use("content", false);
  EXPECT_EQ(Json::write_indented(errors), "[]");
  EXPECT_EQ(Json::write_indented(ContentLint::run(KeptObject<ContentDB>::get())), "[]");
}

// On the day on which the captain comes nobody says what he said the day before, however far the
// prince has come with him.
TEST(OwnContent, GreetsAnewOnTheLastDay) {
  EXPECT_TRUE(ChosenContent::use("content", false).empty());
  const ContentDB& content = KeptObject<ContentDB>::get();
  const Value speakers = DialogueData::catalog(content)["speakers"];
  for (int64_t state = 0; state <= 5; ++state) {
    Value chapter = played::run_on_day(6)["chapter1"];
    chapter.set("series", "hearn", "state", state);
    chapter.set("series", "ailin", "state", state);
    const Value before = chapter;
    chapter.set("day", 7);
    for (const auto& [id, speaker] : speakers.members()) {
      if (speaker["entry_variants"].empty()) continue;
      EXPECT_NE(DialogueData::entry_node(content, id, before),
                DialogueData::entry_node(content, id, chapter))
          << id << " in state " << state;
    }
  }
}

// Whoever has been there before isn't taken for a stranger again, and what he meets isn't told in
// the last journey's words.
TEST(OwnContent, GoesOnFromWhatTheLastJourneyKnew) {
  EXPECT_TRUE(ChosenContent::use("content", false).empty());
  const ContentDB& content = KeptObject<ContentDB>::get();
  constexpr struct {
    const char* event;
    int64_t day, state;  // of the stories of Hearn and Ailin
  } kTold[] = {{"event_ch1_ailin_d1", 1, 0},        {"event_ch1_hearn_h1", 1, 0},
               {"event_ch1_base_second_jar", 2, 0}, {"event_ch1_hearn_h3", 3, 2},
               {"event_ch1_base_fourth_jar", 4, 0}, {"event_ch1_base_last_jar", 6, 0}};
  for (const auto& [event, day, state] : kTold) {
    std::string told;
    for (int64_t journey = 1; journey <= 6; ++journey) {
      Value chapter = played::run_on_day(day)["chapter1"];
      chapter.set("flags", RunActivation::past_journeys(journey, 1));
      chapter.set("series", "hearn", "state", state);
      chapter.set("series", "ailin", "state", state);
      std::string tells;
      for (const std::string telling : {"", "_again", "_third"}) {
        const Value conditions =
            content.get_definition("events", event + telling)["trigger_conditions"];
        const bool holds = std::ranges::all_of(conditions, [&](const Value& condition) {
          return DialogueData::matches(chapter, condition);
        });
        if (holds) tells += event + telling;
      }
      EXPECT_EQ(tells == event, journey == 1) << tells;
      EXPECT_FALSE(content.get_definition("events", tells).empty()) << tells << " in " << journey;
      EXPECT_NE(tells, told) << "in journey " << journey;
      told = tells;
    }
  }
}

// On the first day everybody has a greeting for the first journey, and two for all that follow.
TEST(OwnContent, GreetsOtherwiseThanInTheLastJourney) {
  EXPECT_TRUE(ChosenContent::use("content", false).empty());
  const ContentDB& content = KeptObject<ContentDB>::get();
  for (const auto& [id, speaker] : DialogueData::catalog(content)["speakers"].members()) {
    if (speaker["entry_variants"].empty()) continue;
    std::string first;
    std::string last;
    for (int64_t journey = 1; journey <= 6; ++journey) {
      Value chapter = played::run_on_day(1)["chapter1"];
      chapter.set("flags", RunActivation::past_journeys(journey, 1));
      chapter.set("flags", "event_ch1_guild_board/own_name", true);
      const std::string greeting = DialogueData::entry_node(content, id, chapter);
      if (journey == 1) first = greeting;
      EXPECT_EQ(greeting == first, journey == 1) << id << " in journey " << journey;
      EXPECT_NE(greeting, last) << id << " in journey " << journey;
      last = greeting;
    }
  }
}

// An event that begins only with an arrival can't be had by a prince who is there already.
TEST(OwnContent, LetsThePrinceDoWhatTheJournalCallsReady) {
  EXPECT_TRUE(ChosenContent::use("content", false).empty());
  for (const auto& [stage, row] : JournalCopy::file()["first_stages"].members()) {
    for (const Value& id : row["ready_events"]) {
      const Value event = KeptObject<ContentDB>::get().get_definition("events", id.as_text());
      EXPECT_EQ(event["interaction_type"], "side_quest") << stage;
      EXPECT_EQ(event["location_id"], row["target_id"]) << stage;
    }
  }
  // However he tells of it in this journey, Hearn waits at his last cairn.
  for (int64_t journey = 1; journey <= 4; ++journey) {
    Value run = played::run_on_day(3);
    run.set("chapter1", "flags", RunActivation::past_journeys(journey, 1));
    run.set("chapter1", "series", "hearn", "state", 2);
    const Value quests = QuestJournal::project(KeptObject<ContentDB>::get(), run, "en")["quests"];
    const auto* const hearn = std::ranges::find(
        quests, "journal_hearn", [](const Value& quest) { return quest.text("id"); });
    ASSERT_NE(hearn, quests.end());
    EXPECT_EQ((*hearn)["status"], "ready") << "in journey " << journey;
  }
}

// Only one of the two can be found on a trip, and the cairn comes first.
TEST(OwnContent, SendsThePrinceToTheCairnBeforeTheMoonwort) {
  EXPECT_TRUE(ChosenContent::use("content", false).empty());
  const ContentDB& content = KeptObject<ContentDB>::get();
  Value run = played::run_on_day(4);
  run.set("chapter1", "series", "ailin", "state", 2);
  const auto next_step = [&](int64_t state_of_hearn) {
    run.set("chapter1", "series", "hearn", "state", state_of_hearn);
    const Value quests = QuestJournal::project(content, run, "en")["quests"];
    const auto* const row = std::ranges::find(quests, "journal_ailin",
                                              [](const Value& quest) { return quest.text("id"); });
    return row == quests.end() ? "" : row->text("next");
  };
  EXPECT_EQ(next_step(1), JournalCopy::text("next_ailin_after_cairn", true));
  EXPECT_EQ(next_step(2), JournalCopy::text("next_ailin_slope", true));
}

// On the seventh day there is one trip left, and it has room for one errand.
TEST(OwnContent, SendsNobodyOutForWhatNoTripCanBringAnyMore) {
  EXPECT_TRUE(ChosenContent::use("content", false).empty());
  const struct {
    const char* why;
    int64_t day, state_of_hearn, time;
    bool has_explored;
    const char *hearn, *ailin;
  } kCases[] = {{"the day before", 6, 1, 30, true, "active", "active"},
                {"one trip for both", 7, 1, 30, false, "active", "ended"},
                {"the trip is hers", 7, 2, 30, false, "ready", "active"},
                {"back from the trip", 7, 1, 20, true, "ended", "ended"},
                {"not enough of the day", 7, 1, 9, false, "ended", "ended"}};
  for (const auto& test : kCases) {
    Value run = played::run_on_day(test.day);
    run.set("chapter1", "series", "ailin", "state", 2);
    run.set("chapter1", "series", "hearn", "state", test.state_of_hearn);
    run.set("chapter1", "time_current", test.time);
    run.set("chapter1", "explored_today", test.has_explored);
    const Value journal = QuestJournal::project(KeptObject<ContentDB>::get(), run, "en");
    for (const Value& quest : journal["quests"]) {
      if (quest["id"] == "journal_hearn") EXPECT_EQ(quest["status"], test.hearn) << test.why;
      if (quest["id"] == "journal_ailin") EXPECT_EQ(quest["status"], test.ailin) << test.why;
      // Nor does it go on telling what to do first.
      if (quest["status"] == "ended") EXPECT_NE(quest["next"], "") << test.why;
    }
  }
}

// Whoever walks with the prince can't have been there for long.
TEST(OwnContent, LetsCompanionsComeToTheirPlacesWithThePrince) {
  EXPECT_TRUE(ChosenContent::use("content", false).empty());
  constexpr struct {
    int64_t day;
    const char* talk_id;
    const char* usual;
    const char* came_along;
  } kPlaces[] = {
      {9, "C2-N-AILIN", "text_c2_n_ailin", "text_c2_n_ailin_came_along"},
      {16, "dialogue_npc_ch3_ailin", "text_dialogue_npc_ch3_ailin",
       "text_dialogue_npc_ch3_ailin_came_along"},
  };
  const ContentDB& content = KeptObject<ContentDB>::get();
  for (const auto& [day, talk_id, usual, came_along] : kPlaces) {
    const std::string talk = talk_id;
    Value run = played::run_on_day(day);
    const auto first_words = [&](const char* companion) {
      run.set("chapter1", "party", "active_partner_id", companion);
      const Value chapter = run["chapter1"];
      return Chapter2WorldDialogueRuntime::opening_text(
          content, Chapter2WorldDialogueRuntime::find_node(content, chapter, talk),
          Chapter2WorldDialogueRuntime::context_at(chapter, talk, talk), chapter,
          ChapterContext::domain(run));
    };
    EXPECT_EQ(first_words("unit_ch1_partner_hearn"), content.get_text(usual));
    EXPECT_EQ(first_words("unit_ch1_partner_ailin"), content.get_text(came_along));
  }
}

// A coat that stays in the bag is tried on, and no more.
TEST(OwnContent, ButtonsUpTheOldCoatOnlyOfWhoeverWearsIt) {
  EXPECT_TRUE(ChosenContent::use("content", false).empty());
  const ContentDB& content = KeptObject<ContentDB>::get();
  Value run = played::run_on_day(21);
  for (const std::string node : {"bran_coat", "bran_coat_named"}) {
    for (const bool is_worn : {true, false}) {
      run.set("chapter1", "prince", "equipment", "armor",
              is_worn ? "equipment_ch1_shadow_guard_leather" : "equipment_ch1_customs_door");
      const Value chapter = run["chapter1"];
      const std::string words = Chapter2WorldDialogueRuntime::opening_text(
          content, Chapter2WorldDialogueRuntime::find_node(content, chapter, node),
          Chapter2WorldDialogueRuntime::context_at(chapter, "dialogue_npc_ch3_bran", node), chapter,
          ChapterContext::domain(run));
      EXPECT_EQ(words == content.get_text("text_c3_bran_coat_carried"), !is_worn) << words;
    }
  }
}

// What the tests play all three chapters with. It may lack what only screens need, but no place,
// and what tests set before the prince needs no floor.
TEST(OwnContent, HasASmallCampaignForTests) {
  const Value errors = ChosenContent::use("tests/fixtures/campaign", false);
  EXPECT_EQ(Json::write_indented(errors), "[]");
  for (const Value& finding : ContentLint::run(KeptObject<ContentDB>::get())) {
    const bool is_place = finding.text("path").starts_with("map_");
    EXPECT_TRUE(!is_place &&
                Is::one_of(finding["code"], {"lost_id", "no_english", "no_text", "unmet"}))
        << Json::write(finding);
  }
}

}  // namespace
