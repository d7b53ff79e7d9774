/*
 * Projects saved runs into the quest journal and checks what each row and the main line tell the
 * player. The fixture swaps the second chapter's stories in the copy file and adds matching
 * dialogues and events to a content database of its own, so that the expected rows depend on
 * small, known data. Each test then takes a run on some day, changes the fields that matter and
 * reads the journal again. The cases mostly sit on both sides of a limit, such as the last day,
 * the price or the hours left.
 */
#include "services/journal/quest_journal.h"

#include "core/disk_files.h"
#include "core/host.h"
#include "core/json.h"
#include "services/journal/journal_copy.h"
#include "services/stories/beggar_quest_rules.h"
#include "world/world_fixture.h"

namespace {

constexpr char kCopyPath[] = "src/ui_dev/quest_journal_copy.json";

// The game's files with a few stories of the second chapter.
class JournalFiles : public DiskFiles {
 public:
  // The resources in use at this moment are remembered as the layer below. This has to happen
  // before the fixture makes this object the host's resources, or read would end up calling
  // itself.
  JournalFiles() : DiskFiles("."), below_(*host().resources) {
    Value copy = Json::parse(DiskFiles::read(kCopyPath).text.as_text()).value;
    // Stages refer to dialogue nodes, choices and events by name. These names must match the
    // definitions that the fixture adds below, since they are how a stage is tied to what the
    // prince can do.
    const Value stories = Json::parse(R"({
      "karl": {"title": {"zh": "卡尔", "en": "Karl"}, "stages": {
          "accepted": {"target_kind": "dungeons", "target_id": "dungeon_ch2_ogre_fortress",
                       "note_key": "next_jars", "last_day": 13},
          "joined": {"status": "active", "next_key": "next_jars"}},
        "training": {"status": "ready", "target_id": "map_ch2_guild", "next_key": "gold",
                     "source_node": "train", "source_choice": "LEARN"},
        "too_late": {"status": "ended", "next_key": "gold"}},
      "magic": {"title": {"zh": "药", "en": "Medicine"}, "stages": {
          "available": {"status": "available", "target_id": "map_ch2_town",
                        "source_node": "ask", "source_event": "asks", "source_choice": "YES"}}}
    })")
                              .value;
    // Only the second chapter is replaced; the texts and stories of the others stay those of the
    // real copy file.
    copy.set("chapters", "2", stories);
    text_ = Json::write(copy);
  }
  FileText read(const std::string& path) const override {
    FileText file = below_.read(path);
    if (path == kCopyPath) file.text = text_;
    return file;
  }

 private:
  const Files& below_;
  std::string text_;
};

class JournalTest : public WorldFixture {
 protected:
  JournalTest() {
    host().resources = &files_;
    host().number = Host::latest_number++;
    // A copy of the shared content is extended and loaded into this fixture's own database, which
    // leaves the shared one unchanged.
    Value bundle = content().export_bundle();
    const auto add = [&](const char* list, const char* entry) {
      bundle.push("chapter_dialogues", "chapter_2", list, Json::parse(entry).value);
    };
    // Makes the training reachable in two steps: the event "hall" at the guild opens this
    // dialogue, and its choice TO leads on to "train".
    add("definitions", R"({"id": "hall", "choices": [{"choice_id": "TO", "next": "train"}]})");
    // The lesson costs 5 gold, can be claimed once and pays 30. The stone is worth another 20 to
    // somebody who already has it.
    add("definitions", R"({"id": "train", "choices": [
        {"choice_id": "LEARN", "gold_cost": 5, "source_claim_id": "taught", "effects": [
            {"type": "gold", "amount": 30},
            {"type": "grant_item_once", "item_id": "artifact_ch1_warm_stone",
             "duplicate_gold": 20}]}]})");
    add("definitions", R"({"id": "ask", "choices": [
        {"choice_id": "YES", "effects": [
            {"type": "set", "path": "Q.magic.state", "value": "accepted"}]}]})");
    add("world_events", R"({"id": "hall", "trigger": "manual", "dialogue_root": "hall",
                            "location_id": "map_ch2_guild"})");
    // Can happen once per chapter, so after it is consumed nobody makes the offer of the "ask"
    // dialogue any more.
    add("world_events", R"({"id": "asks", "trigger": "manual", "dialogue_root": "ask",
                            "location_id": "map_ch2_town", "once_per_chapter": true})");
    content_.load_unchecked(bundle);
  }
  ~JournalTest() override {
    // Puts the test campaign back in place for the tests that follow, and expects no errors from
    // loading it.
    EXPECT_EQ(ChosenContent::use("tests/fixtures/campaign", true), Value::array());
  }

  Value journal(const Value& run) { return QuestJournal::project(content_, run, "zh"); }
  static Value row(const Value& journal, const std::string& id) {
    for (const Value& row : journal["quests"]) {
      if (row.text("id") == id) return row;
    }
    // A null value stands for a quest without a row, which differs from a row that says "ended".
    return Value();
  }

  JournalFiles files_;
  ContentDB content_;
};

TEST_F(JournalTest, CallsOnlyThatReadyWhichThePrinceCanReallyDo) {
  // The prince has exactly the price of the lesson, and already owns the stone, so both limits are
  // met with nothing to spare.
  Value run = played::run_on_day(9);
  run.set("chapter1", "gold", 5);
  run.set("chapter1", "inventory", "artifact_ids", Value::array({"artifact_ch1_warm_stone"}));
  run.set("chapter2", "karl", Object{{"state", "joined"}, {"victories", 5}});
  const Value ready = row(journal(run), "chapter2/karl");
  EXPECT_EQ(ready["status"], "ready");
  // Five victories are shown as 3 of 3: the count stops at what is needed.
  EXPECT_EQ(ready["progress"], "并肩赢了 3 / 3 场");
  // 30 gold from the lesson and 20 for the stone he already has. The price of 5 is not taken off.
  EXPECT_EQ(ready["reward"], "50 枚金币");
  EXPECT_EQ(journal(run)["suggested"]["id"], "chapter2/karl");

  // Each case spoils one condition on a copy of the run that was ready: 4 gold instead of 5, the
  // claim already used, or too little time to get there.
  const struct {
    const char* why;
    void (*change)(Value& run);
  } kCases[] = {
      {"too dear", [](Value& run) { run.set("chapter1", "gold", 4); }},
      {"had before", [](Value& run) { run.set("chapter2", "source_claims", "taught", true); }},
      {"too far for today", [](Value& run) { run.set("chapter1", "time_current", 6); }},
  };
  for (const auto& test : kCases) {
    Value changed = run;
    test.change(changed);
    const Value active = row(journal(changed), "chapter2/karl");
    EXPECT_EQ(active["status"], "active") << test.why;
    // A reward is told only with a row that is ready, so it has to vanish together with that
    // status.
    EXPECT_EQ(active["reward"], "") << test.why;
  }
  run.set("chapter2", "karl", "victories", 1);
  EXPECT_EQ(row(journal(run), "chapter2/karl")["progress"], "并肩赢了 1 / 3 场");
}

// The row's own note makes way for a closed door only.
TEST_F(JournalTest, TellsWhereAWayIsClosed) {
  // Karl's errand points to the fortress. It is first open, then closed while still unlocked, and
  // at last the day goes past 13, the last one given in the stage.
  Value run = played::run_on_day(9);
  run.set("chapter2", "karl", Object{{"state", "accepted"}});
  const auto note = [&] { return row(journal(run), "chapter2/karl").text("note"); };
  run.set("chapter2", "fortress", "unlocked", true);
  EXPECT_EQ(note(), JournalCopy::text("next_jars", false));
  run.set("chapter2", "fortress", "closed", true);
  EXPECT_EQ(note(), JournalCopy::text("dungeon_closed", false));
  run.set("chapter1", "day", 14);
  EXPECT_EQ(row(journal(run), "chapter2/karl")["status"], "ended");
}

// What lies in a dungeon needs one more trip, and what Karl waits for needs it a day earlier.
TEST_F(JournalTest, EndsAnErrandWithTheLastTripForIt) {
  // One trip a day is assumed. Having been out on day 12 still leaves day 13, but having been out
  // on day 13 leaves nothing. Without a trip yet on that day the hours decide: 30 are enough, 7
  // are not.
  const struct {
    int64_t day;
    bool was_out;
    int64_t time;
    const char* status;
  } kCases[] = {{12, true, 30, "active"},
                {13, false, 30, "active"},
                {13, false, 7, "ended"},
                {13, true, 30, "ended"}};
  for (const auto& test : kCases) {
    Value run = played::run_on_day(test.day);
    run.set("chapter2", "karl", Object{{"state", "accepted"}});
    run.set("chapter2", "fortress", "unlocked", true);
    run.set("chapter1", "explored_today", test.was_out);
    run.set("chapter1", "time_current", test.time);
    const Value errand = row(journal(run), "chapter2/karl");
    EXPECT_EQ(errand["status"], test.status) << test.day << " " << test.time;
    // The row has to give this reason whenever it has ended, and must not give it while a trip is
    // left.
    const bool is_told = errand["next"] == JournalCopy::text("no_trip_left", false);
    EXPECT_EQ(is_told, errand["status"] == "ended") << test.day << " " << test.time;
  }
}

TEST_F(JournalTest, LooksOutForHatsAsLongAsAnyIsStillToBeHeldOut) {
  Value run = played::run_on_day(21);
  const auto status = [&] { return row(journal(run), "beggar").text("status"); };
  // The first beggar is paid already, so the status hangs on the second one alone. On day 21 his
  // appearance on day 21 keeps the search going; moved to day 20 it is over.
  run.change("chapter1", "flags", BeggarQuestRules::QUEST_KEY, [](Value& quest) {
    quest.set("paid_ids", Value::array({"beggar_ch3_1"}));
    quest.set("appearance_days", "beggar_ch3_1", 21);
    quest.set("appearance_days", "beggar_ch3_2", 21);
  });
  EXPECT_EQ(status(), "active");
  run.set("chapter1", "flags", BeggarQuestRules::QUEST_KEY, "appearance_days", "beggar_ch3_2", 20);
  EXPECT_EQ(status(), "ended");
}

TEST_F(JournalTest, KeepsAnOfferOnlyWhileSomebodyMakesIt) {
  Value run = played::run_on_day(9);
  run.set("chapter2", "magic", Object{{"state", "available"}});
  EXPECT_EQ(row(journal(run), "chapter2/magic")["status"], "available");
  // With its event consumed the offer disappears from the journal altogether, although the quest's
  // state still says available. Declining it, on the other hand, leaves a row that tells how it
  // ended.
  run.set("chapter2", "consumed_events", Value::array({"asks"}));
  EXPECT_TRUE(row(journal(run), "chapter2/magic").is_null());
  run.set("chapter2", "magic", "state", "declined");
  const Value over = row(journal(run), "chapter2/magic");
  EXPECT_EQ(over["status"], "ended");
  EXPECT_EQ(over["next"], "王子没有答应。");
}

TEST_F(JournalTest, TellsWhatTheChapterIsAboutAndWhatComesNext) {
  // The first chapter counts down to day 7, so day 2 has five days left, day 3 has four, and day 7
  // itself gets words instead of a number. An exploration field that holds an empty object already
  // counts as being inside, and then no target is named.
  const struct {
    const char* moment;
    int64_t day;
    const char* countdown;
    const char* next;
    const char* target;
    void (*change)(Value& run);
  } kCases[] = {
      {"first days", 2, "还有 5 天。", "先去", "map_ch1_adventurer_guild",
       [](Value& run) { run.erase("chapter1", "flags", "first_guild_arrival_done"); }},
      {"nothing open", 2, "还有 5 天。", "趁还有力气", "map_ch1_wilderness_depths",
       [](Value& run) { run.set("chapter1", "dungeons", Object{}); }},
      {"back home", 3, "还有 4 天。", "在", "map_ch1_temporary_base",
       [](Value& run) { run.set("chapter1", "explored_today", true); }},
      {"last day", 7, "就是今天。", "追兵今晚到", "", [](Value&) {}},
      {"inside", 3, "还有 4 天。", "先从里面走出来", "",
       [](Value& run) { run.set("chapter1", "exploration", Object{}); }},
      {"the pursuer", 7, "他们到了。", "打赢他们", "",
       [](Value& run) { run.set("chapter1", "day7_pursuer_state", "battle"); }},
  };
  for (const auto& test : kCases) {
    Value run = played::run_on_day(test.day);
    // Set before the case makes its change, because the first case takes this flag away again.
    run.set("chapter1", "flags", "first_guild_arrival_done", true);
    test.change(run);
    const Value main = journal(run)["main"];
    EXPECT_EQ(main["countdown"], test.countdown) << test.moment;
    // Only the beginning is compared, since place names may follow.
    EXPECT_TRUE(main.text("next").starts_with(test.next)) << test.moment << main.text("next");
    EXPECT_EQ(main["target_id"], test.target) << test.moment;
  }
  // A chapter that has nothing but its day is enough for the main line. Five days from day 9 lead
  // to day 14.
  EXPECT_EQ(QuestJournal::project(content_, Object{{"chapter1", Object{{"day", 9}}}},
                                  "en")["main"]["days_remaining"],
            5);
}

// The way takes time, too, and whoever arrives with none left only sees the evening there. Only
// wounds are a reason to rest.
TEST_F(JournalTest, ProposesOnlyWhatTheDayStillHasTimeFor) {
  // Neighbouring rows differ in one thing to show where the advice tips over: at the base on day
  // 3, 19 hours allow a dungeon and 18 only the wilderness; at the guild on day 9, 8 hours are
  // enough and 7 are late. One wound against none separates resting or preparing from training or
  // being free.
  const struct {
    int64_t day;
    const char* place;
    int64_t time;
    bool was_out;
    int64_t wounds;
    const char* next;
  } kCases[] = {
      {3, "map_ch1_temporary_base", 19, false, 1, "explore_next"},
      {3, "map_ch1_temporary_base", 18, false, 1, "wilderness_next"},
      {3, "map_ch1_temporary_base", 12, false, 1, "prepare_at_base"},
      {3, "map_ch1_temporary_base", 12, false, 0, "train_at_base"},
      {9, "map_ch2_guild", 8, false, 1, "explore_through_guild"},
      {9, "map_ch2_guild", 7, false, 1, "late"},
      {9, "map_ch2_relay", 7, true, 1, "rest_at_base"},
      {9, "map_ch2_relay", 7, true, 0, "free"},
      {16, "map_ch3_guild", 14, true, 1, "prepare_at_base"},
      {16, "map_ch3_guild", 10, true, 1, "rest_at_base"},
      {16, "map_ch3_guild", 6, true, 0, "late"},
      {16, "map_ch3_hideout", 3, true, 1, "late"},
  };
  for (const auto& test : kCases) {
    Value run = played::run_on_day(test.day);
    run.change("chapter1", [&](Value& chapter) {
      chapter.set("flags", "first_guild_arrival_done", true);
      chapter.set("dungeons", "goblin_unlocked", true);
      chapter.set_all({{"location_id", test.place},
                       {"time_current", test.time},
                       {"explored_today", test.was_out}});
      // Wounds are taken off the full health, so 0 means unhurt whatever the prince's maximum is.
      const int64_t health = chapter["prince"].integer("max_hp");
      chapter.set("prince", "current_hp", health - test.wounds);
    });
    run.set("chapter2", "fortress", "unlocked", true);
    const Value main = journal(run)["main"];
    // The target's name fills the first gap and a bar the second, whose real value the test does
    // not know. The comparison stops at the bar; in a text without a second gap it covers the
    // whole.
    const std::string expected = JournalCopy::fill(test.next, false, {main["target_name"], "|"});
    EXPECT_TRUE(main.text("next").starts_with(expected.substr(0, expected.find('|'))))
        << test.place << " " << test.time << ": " << main.text("next");
  }
}

TEST(JournalGrowthTest, CountsTheExperienceThatIsMissing) {
  const Value chapter = Object{{"prince", Object{{"level", 1}, {"xp", 10}}}};
  // With 10 points now and 16 missing, the next level is reached at 26.
  EXPECT_EQ(QuestJournal::growth(chapter, true), "16 more experience to the next level.");
  // A level-up that waits for its choice comes first, even as an empty object, and is told without
  // looking at the prince.
  EXPECT_EQ(QuestJournal::growth(Object{{"world_level_up", Object{}}}, true),
            "You have gained a level. Choose what to learn.");
}

}  // namespace
