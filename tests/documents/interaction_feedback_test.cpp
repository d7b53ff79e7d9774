/*
 * Checks the receipt that tells the player what an action has changed. `begin` opens a draft with
 * the state before the action, `finish` adds the closing text, and `seal` turns the draft into a
 * pending receipt once no choice is left open. Draft and receipt both live in the chapter itself,
 * so a chapter that is reset or replaced takes them along. ReceiptLines then makes typed lines
 * from the two states in the receipt. A separate test covers the experience gained between two
 * levels.
 */
#include "services/documents/interaction_feedback.h"

#include <gtest/gtest.h>

#include <limits>

#include "console/testing/test_game.h"
#include "core/text_format.h"
#include "services/builds/level_up_service.h"
#include "services/documents/chapter_context.h"
#include "services/documents/experience.h"
#include "services/documents/fighters.h"
#include "services/documents/receipt_lines.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "sim/rules/bounded_integer.h"

namespace {

// A chapter in which things happen, and the game's content to tell of them.
class InteractionFeedbackTest : public testing::Test {
 protected:
  // What the receipt tells of a change, as "kind: text".
  std::string told_of(const std::function<void(Value& chapter)>& action) {
    // The order counts: `begin` has to capture the state before the action runs, and `seal` needs
    // a finished draft. The receipt stays in `chapter` afterwards and a waiting one is not
    // replaced, so a test that calls this again resets `chapter` first.
    InteractionFeedback::begin(chapter, "title");
    action(chapter);
    InteractionFeedback::finish(chapter, "", "body");
    InteractionFeedback::seal(chapter, game.content());
    const Value lines =
        ReceiptLines::typed_lines(InteractionFeedback::pending(chapter), game.content());
    Value told = Value::array();
    for (const Value& line : lines) told.push(line.text("kind") + ": " + line.text("text"));
    return TextFormat::joined(told, "\n");
  }
  Value slot() const { return chapter["interaction_feedback"]; }

  TestGame game;
  Value chapter = played::run_on_day(1)["chapter1"];
};

TEST_F(InteractionFeedbackTest, TellsOfOneActionUntilItWasSeen) {
  const Value before = InteractionFeedback::capture(chapter);
  InteractionFeedback::begin(chapter, "first", "option_a");
  chapter.set("gold", 7);
  // A draft is already open, so this changes neither its title nor its selection nor the captured
  // state. The gold set just before therefore still shows as a change.
  InteractionFeedback::begin(chapter, "second", "option_b");
  InteractionFeedback::seal(chapter, game.content());
  EXPECT_TRUE(slot()["pending"].is_null()) << "it is not finished";
  InteractionFeedback::finish(chapter, "", "one");
  // Until the draft is sealed, a later `finish` replaces the body, here "one" by "two", and can
  // add a continuation.
  InteractionFeedback::finish(chapter, "text_no_such_text", "two", "descend");
  InteractionFeedback::seal(chapter, game.content());

  const Value receipt = InteractionFeedback::pending(chapter);
  EXPECT_EQ(receipt.text("id"), "feedback/1");
  EXPECT_EQ(receipt.text("title") + receipt.text("selection"), "firstoption_a");
  EXPECT_EQ(receipt.text("body") + receipt.text("continuation"), "twodescend");
  EXPECT_EQ(receipt["before"], before);
  EXPECT_EQ(receipt["after"]["gold"], 7);
  EXPECT_FALSE(receipt.has("ready"));
  EXPECT_TRUE(slot()["draft"].is_null());

  // Once a receipt is pending, `finish` and `seal` leave the whole chapter as it is, so the player
  // cannot lose a receipt that was not seen yet.
  const Value waiting = chapter;
  InteractionFeedback::finish(chapter, "", "three");
  InteractionFeedback::seal(chapter, game.content());
  EXPECT_EQ(chapter, waiting);
}

TEST_F(InteractionFeedbackTest, WaitsForWhatThePlayerStillHasToChoose) {
  // Each case names a field, a value that holds the receipt back and a value that lets it go. With
  // 26 XP at level 1, for example, a level is due, and the receipt waits until it has been given.
  const struct {
    const char* name;
    const char* field;
    Value open;
    Value settled;
  } kCases[] = {
      {"a level in the world", "world_level_up", Object{{"blocking_choice", Object{}}}, nullptr},
      {"a choice below", "exploration", Object{{"blocking_choice", Object{}}},
       Object{{"blocking_choice", nullptr}}},
      {"a level that is due", "prince", Object{{"xp", 26}, {"level", 1}},
       Object{{"xp", 0}, {"level", 2}}},
      {"a due level that a choice below will give", "exploration",
       Object{{"blocking_choice", Object{}}}, Object{}},
  };
  const Value start = chapter;
  for (const auto& [name, field, open, settled] : kCases) {
    SCOPED_TRACE(name);
    chapter = start;
    chapter.set(field, open);
    // There was no `begin` here: `finish` makes a draft by itself when none is open.
    InteractionFeedback::finish(chapter, "", "done");
    InteractionFeedback::seal(chapter, game.content());
    // The first `seal` leaves the draft in its place, marked as ready. The second one can then
    // complete it without another `finish`.
    EXPECT_TRUE(slot()["draft"].flag("ready"));
    chapter.set(field, settled);
    InteractionFeedback::seal(chapter, game.content());
    EXPECT_EQ(InteractionFeedback::pending(chapter).text("body"), "done");
  }
}

TEST_F(InteractionFeedbackTest, TellsLineByLineWhatHasChanged) {
  const struct {
    const char* told;
    std::function<void(Value& chapter)> action;
  } kCases[] = {
      {"", [](Value&) {}},
      {"neutral: 时间 -3\ngold: 金币 +12\nhp_loss: 生命 -5",
       [](Value& chapter) {
         chapter.set("time_current", chapter.integer("time_current") - 3);
         chapter.set("gold", chapter.integer("gold") + 12);
         chapter.set("prince", "current_hp", chapter["prince"].integer("current_hp") - 5);
       }},
      {"neutral: 经验 +21\nneutral: 升到 2 级\nneutral: 武勇 +1",
       [](Value& chapter) {
         chapter.set("prince", "level", 2);
         // The prince starts with 10 XP at level 1, which takes 26. The missing 16 and the 5 of
         // the new level make the 21 that are told.
         chapter.set("prince", "xp", 5);
         chapter.set("prince", "might", chapter["prince"].integer("might") + 1);
       }},
      // It took 3; a level gave 1 back.
      {"neutral: 时间 -2\nneutral: 经验 +125\nneutral: 升到 4 级\nneutral: 每天时间 +1，今天也算",
       [](Value& chapter) {
         chapter.set("time_current", chapter.integer("time_current") - 3);
         // The chapter is replaced as a whole, and the open draft must come along in it, or the
         // state before would be lost. The levels add up: 10 + 125 = 135, less 26 and 43 leaves 66
         // at level 3, which is enough for level 4.
         chapter = LevelUpService::grant_xp(chapter, 125)["chapter1"];
       }},
  };
  const Value start = chapter;
  for (const auto& [told, action] : kCases) {
    chapter = start;
    chapter.set("prince", "xp", 10);
    EXPECT_EQ(told_of(action), told);
  }
}

// What stands in the domain is compared only where it was given from the beginning: a receipt that
// an earlier version has begun would tell of all that was there before.
TEST_F(InteractionFeedbackTest, TellsOfTheDomainOnlyIfItKnewItBefore) {
  Value domain = ChapterContext::create_chapter2();
  // Stands in both domains, so it must not be counted as new.
  domain.push("partner_profile_ids", "profile_old");
  Value later = domain;
  later.push("partner_profile_ids", "profile_new");
  later.set("karl", "state", "rescued");
  const Value start = chapter;
  for (const bool is_known : {true, false}) {
    chapter = start;
    // The empty object stands for a domain that was not given. There is then nothing to compare
    // with, and even `later` counts as unchanged.
    InteractionFeedback::begin(chapter, "title", "", is_known ? domain : Object{});
    EXPECT_TRUE(InteractionFeedback::is_unchanged(chapter, domain));
    EXPECT_EQ(InteractionFeedback::is_unchanged(chapter, later), !is_known);
    InteractionFeedback::finish(chapter, "", "body");
    InteractionFeedback::seal(chapter, game.content(), later);
    const Value receipt = InteractionFeedback::pending(chapter);
    // Tells by how much a list grew between the two states. The checks compare this with a bool:
    // one entry more if the domain was known, none otherwise.
    const auto added = [&](const char* list) {
      return receipt["after"][list].size() - receipt["before"][list].size();
    };
    EXPECT_EQ(added("lessons"), is_known);
    EXPECT_EQ(added("free_partners"), is_known);
    // Whether the domain was known matters up to the sealing, and the mark must not remain in the
    // finished receipt.
    EXPECT_FALSE(receipt.has("knows_domain"));
  }
}

TEST_F(InteractionFeedbackTest, TellsWhoCannotStandAnyMore) {
  constexpr char kHearn[] = "unit_ch1_partner_hearn";
  chapter.set("party", "recruited_partners", kHearn, "recruited", true);
  const Value start = chapter;
  const auto wound = [&](int64_t health) {
    chapter = start;
    return told_of([&](Value& after) {
      after.change("party", "recruited_partners", kHearn,
                   [&](Value& hearn) { hearn = Fighters::wounded(hearn, health); });
    });
  };
  // The partner starts with 62 health, so 20 left means 42 lost. At 0 the loss is the whole 62,
  // and the line adds that the partner is down for today.
  EXPECT_EQ(wound(20), "hp_loss: 赫恩的生命 -42");
  EXPECT_EQ(wound(0), "hp_loss: 赫恩的生命 -62，今天站不起来了");
}

TEST_F(InteractionFeedbackTest, TellsByNameWhoWasHurt) {
  constexpr char kHearn[] = "unit_ch1_partner_hearn";
  chapter.set("party", "recruited_partners", kHearn, "recruited", true);
  chapter.set("party", "hireling",
              Object{{"instance_id", "hireling/1"},
                     {"unit_id", "unit_ch1_hireling_swordsman"},
                     {"current_hp", 74}});
  EXPECT_EQ(told_of([&](Value& after) {
              Value fought = after["party"]["recruited_partners"];
              fought.set(kHearn, "current_hp", 41);
              // The partner's wound stands in this note alone, while the chapter's own entry is
              // left as it was. The line tells 62 - 41 = 21 and adds that the partner has rested.
              // The hireling's wound is in the chapter itself, so 74 - 59 = 15 is told without
              // such an addition.
              InteractionFeedback::note(after, {{"partners_after_battle", fought}});
              after.set("party", "hireling", "current_hp", 59);
            }),
            "hp_loss: 赫恩的生命 -21，已经歇好了\nhp_loss: 受雇剑士的生命 -15");
}

TEST_F(InteractionFeedbackTest, TellsWhyCompanionsAreWellAgainAboveGround) {
  constexpr char kAilin[] = "unit_ch1_partner_ailin";
  chapter.set("party", "recruited_partners", kAilin, "recruited", true);
  chapter.set("party", "recruited_partners", kAilin, "current_hp", 34);
  const Value start = chapter;
  const auto heal = [&](int64_t health) {
    return told_of([&](Value& after) {
      after.set("party", "recruited_partners", kAilin, "current_hp", health);
    });
  };
  // A rise from 34 to 56 is explained by the return, but one that stops at 50 is told without a
  // reason.
  EXPECT_EQ(heal(56), "hp: 艾琳的生命 +22，回来就缓过来了");
  chapter = start;
  EXPECT_EQ(heal(50), "hp: 艾琳的生命 +16");
  chapter = start;
  // With an exploration under way the same rise of 22 cannot come from the return, so the
  // explanation has to go.
  chapter.set("exploration", Object{{"stamina", Object{{"current", 5}}}});
  EXPECT_EQ(heal(56), "hp: 艾琳的生命 +22") << "somebody has closed her wounds";
}

// A damaged save can name any level.
TEST(ExperienceTest, ReckonsAnyLevelsWithinMoments) {
  constexpr int64_t kMost = std::numeric_limits<int64_t>::max();
  constexpr int64_t kLeast = std::numeric_limits<int64_t>::min();
  const auto at = [](int64_t level, int64_t xp) { return Object{{"level", level}, {"xp", xp}}; };
  // Level 1 takes 26 and level 2 takes 43. He had 10 at the start and has 2 at the end, which
  // takes off 8 and leaves 61.
  EXPECT_EQ(Experience::gained(at(1, 10), at(3, 2)), 26 + 43 - 8);
  // The result stops at the bound. Adding up level by level as far as kMost would not end within
  // moments.
  EXPECT_EQ(Experience::gained(at(1, 0), at(kMost, 0)), BoundedInteger::kTooLarge);
  // The plain differences of these levels and amounts do not fit into int64_t, so they must be
  // bounded before they can overflow.
  EXPECT_EQ(Experience::gained(at(kLeast, kMost), at(kMost, kLeast)), BoundedInteger::kTooLarge);
}

// A second piece is new although he has one, and what he still has to carry out says so.
TEST_F(InteractionFeedbackTest, CountsThingsAndNamesThem) {
  const std::string artifact = "artifact_ch1_blood_crystal";
  // Read from the content, so that the test does not depend on how the artifact is called.
  const std::string name = ReceiptLines::definition_name(game.content(), "artifacts", artifact);
  chapter.set("inventory", "artifact_ids", Value::array({artifact}));
  chapter.set("exploration", Object{{"pending_loot", Object{{"gold", 5}}}});
  EXPECT_EQ(told_of([&](Value& chapter) {
              // The same id now stands there twice. Comparing which ids are present would miss it,
              // so the pieces have to be counted.
              chapter.push("inventory", "artifact_ids", artifact);
              chapter.set("inventory", "equipment_instances", Value::array());
              // The gold in the bag goes from 5 to 8 and is told as +3, apart from the gold he
              // owns, because it counts only once it is carried out.
              chapter.set("exploration", "pending_loot",
                          Object{{"gold", 8}, {"herb_ids", Value::array({"herb_a"})}});
              chapter.set("party", "recruited_partners", "unit_ch1_partner_hearn", "recruited",
                          true);
            }),
            "artifact: 获得：" + name +
                "\ngold: 包里的金币 +3（带出去才算）\nequipment: 获得：草药（带出去才算）\n"
                "neutral: 新同伴：赫恩");
}

TEST_F(InteractionFeedbackTest, TellsAllOfItInEnglishToo) {
  // The returned lines are not used. The call is made for the receipt that it leaves in `chapter`.
  told_of([](Value& chapter) {
    chapter.set("prince", "learned_skill_ids", Value::array({"skill_ch1_prince_magic_bolt"}));
    chapter.set("prince", "upgrade_levels", "upgrade_ch1_treasure_discernment", 1);
    chapter.set("party", "recruited_partners", "unit_ch1_partner_hearn", "recruited", true);
    chapter.set("party", "hireling",
                Object{{"unit_id", "unit_ch1_hireling_spearman"}, {"instance_id", "a"}});
  });
  // The language changes after the receipt was sealed, so its lines must be made from the stored
  // states when they are read, not kept as finished Chinese text.
  DisplayLocale::set_language("en");
  const Value receipt = InteractionFeedback::pending(chapter);
  for (const Value& line : ReceiptLines::lines(receipt, game.content())) {
    const std::string english = PlayerText::resolve(line.as_text());
    EXPECT_FALSE(DisplayLocale::_has_chinese(english)) << english;
  }
  // The language is kept outside the fixture, so without this the tests that follow would go on in
  // English.
  DisplayLocale::forget_language();
}

}  // namespace
