/*
 * Walks through the character pages as a player would and checks the texts shown and the commands
 * sent. A test opens a named page, often after changing the sample save through a callback, then
 * presses buttons or taps tiles and waits for the page to settle before reading it. Choices gather
 * in the game's state and reach the service when the player confirms, so sent() is checked after
 * that press. Expected texts are Chinese unless the language is switched first.
 */
#include "core/json.h"
#include "services/descriptions/artifact_presentation.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "ui_dev/game_screen/game_screen_fixture.h"

namespace {

class PaperCharacterTest : public GameScreenFixture {
 protected:
  // Taps the tile on which that stands.
  void tap(const std::string& text) {
    // The text must match a label exactly; with duplicates, the first one in tree order is tapped.
    // The tap lands on the label's centre and so reaches the tile beneath it.
    const Label* const label = label_in(game().dialogs, text);
    // A failed assertion leaves just this helper. The test that called it goes on, and its later
    // checks may fail as a result.
    ASSERT_TRUE(label) << text;
    const Vec2 place = label->stage_rect().center();
    player_.mouse_down(place);
    player_.mouse_up(place);
    wait();
  }

 private:
  // Searches depth first: a child is compared before its own children, and the starting node
  // itself is not compared. Null means that no label has this text.
  static const Label* label_in(const Node& node, const std::string& text) {
    for (const auto& child : node.children()) {
      const auto* const label = dynamic_cast<const Label*>(child.get());
      if (label && label->text() == text) return label;
      if (const Label* const inner = label_in(*child, text)) return inner;
    }
    return nullptr;
  }
};

TEST_F(PaperCharacterTest, SkillsChangePlacesUntilTheyAreSettled) {
  open("character_skills");
  EXPECT_FALSE(player_.press(kSettleSkills)) << "nothing has changed yet";
  EXPECT_TRUE(
      player_.press(PlayerText::text("text_skill_ch1_prince_royal_thrust") + "（第 2 位）"));
  wait();
  EXPECT_TRUE(player_.press("放到第 1 位"));
  wait();
  // The second skill was moved to place 1, so the two have changed places.
  const Value skills =
      Value::array({"skill_ch1_prince_royal_thrust", "skill_ch1_prince_deflect_counter"});
  EXPECT_EQ(game().state.draft_skills, skills);
  // Going to another tab and back must not lose the draft, or settling would have nothing new to
  // send.
  EXPECT_TRUE(player_.press("状态"));
  wait();
  EXPECT_TRUE(player_.press("技能"));
  wait();
  EXPECT_TRUE(player_.press(kSettleSkills));
  EXPECT_EQ(sent(), "Chapter1Service.set_equipped_skills " + Json::write(skills));
}

// All lines of a card together could be taken for another text.
TEST_F(PaperCharacterTest, EachLineOfACardIsTranslatedByItself) {
  DisplayLocale::set_language("en");
  open("character_skills");
  EXPECT_TRUE(player_.press("Parry and Riposte (no. 1)"));
  wait();
  const std::string card = player_.read();
  // The line break is part of the expected text, so both sentences must be translated and still
  // stand on lines of their own.
  EXPECT_NE(card.find("The next 2 physical hits do 35% less damage, until the next turn.\n"
                      "Strikes back for Attack × 1.06."),
            std::string::npos)
      << card;
}

// Otherwise a skill and what improves it would each say something else.
TEST_F(PaperCharacterTest, ASkillHasTheFiguresThatItHasInThePrincesFights) {
  // A row names a skill, one gain and the figure before and after a single level of it, such as
  // 35% to 45% less damage or a cooldown of 3 turns to 2.
  const struct {
    const char* skill;
    const char* kind;
    const char* gain;
    const char* before;
    const char* after;
  } kCases[] = {
      {"skill_ch1_prince_summon_hound", "upgrade_levels", "upgrade_ch1_second_whistle",
       "（上限 1）", "（上限 2）"},
      {"skill_ch1_prince_deflect_counter", "upgrade_levels", "upgrade_ch1_steady_guard",
       "伤害减少 35%", "伤害减少 45%"},
      {"skill_ch1_prince_deflect_counter", "upgrade_levels", "upgrade_ch1_early_return",
       "冷却 3 回合", "冷却 2 回合"},
      {"skill_ch1_prince_magic_bolt", "permanent_growth", "willpower_potential", "意志×3.40",
       "意志×3.43"},
  };
  for (const auto& known : kCases) {
    // The description is fetched anew at each call, so the same lambda serves the plain save and
    // the improved one.
    const auto told = [&] { return game().description_of("skills", known.skill); };
    open("character_skills");
    EXPECT_NE(told().find(known.before), std::string::npos) << told();
    open("character_skills", [&](SampleServices& services) {
      services.run.set("chapter1", "prince", known.kind, known.gain, 1);
    });
    EXPECT_NE(told().find(known.after), std::string::npos) << told();
  }
}

TEST_F(PaperCharacterTest, ASkillThatIsGoneIsToldAndReplaced) {
  open("character_skills", [](SampleServices& services) {
    services.run.set("chapter1", "prince", "equipped_skill_ids",
                     Value::array({"skill_ch1_forgotten", "skill_ch1_prince_royal_thrust"}));
  });
  EXPECT_TRUE(player_.sees("text_code_ui_skills_tab_466340a736f0")) << player_.read();
  // Settling works at once, without any change by the player, because the missing skill has
  // already been dropped from the draft. What is sent holds the one skill that is left.
  EXPECT_TRUE(player_.press(kSettleSkills));
  EXPECT_EQ(sent(), R"(Chapter1Service.set_equipped_skills ["skill_ch1_prince_royal_thrust"])");
}

TEST_F(PaperCharacterTest, AThingIsPutOnFromWhatIsToldAboutIt) {
  open("character_gear");
  tap(PlayerText::text("text_equipment_ch1_goblin_cleaver"));
  EXPECT_NE(player_.read().find("换装后的属性"), std::string::npos);
  EXPECT_TRUE(player_.press(kPutOn));
  EXPECT_EQ(sent(), R"(Chapter1Service.equip_item "equipment_ch1_goblin_cleaver")");
  open("character_gear");
  // This opens what is worn as a weapon, and there the button to put it on must be absent.
  tap("武器");
  EXPECT_FALSE(player_.press(kPutOn)) << "he wears it";
}

TEST_F(PaperCharacterTest, GearCanChangeBeforeABattle) {
  open("room_battle");
  EXPECT_TRUE(player_.press(kPrepare));
  wait();
  // Going back has to lead to the room's battle page, where the fight can still be started.
  EXPECT_TRUE(player_.press(kBack));
  wait();
  EXPECT_TRUE(player_.press(kFight));
  EXPECT_EQ(sent(), "ExplorationService.start_room_battle");
}

TEST_F(PaperCharacterTest, EachActiveEffectIsToldOnce) {
  open("character_effects");
  const Value relic = game().content.get_definition("artifacts", "artifact_ch1_blood_covenant");
  const std::string page = player_.read();
  for (const Value& modifier : relic["combat_modifiers"]) {
    // Each modifier is wrapped as a relic of its own, so the first line returned belongs to it and
    // can be looked for separately.
    const Value alone = Object{{"combat_modifiers", Value::array({modifier})}};
    const std::string told = ArtifactPresentation::effect_lines(alone)[0].as_text();
    // The page writes whole percentages without a decimal, so "5.0%" has to become "5%" before the
    // search.
    const std::string line = TextTools::replace_all(PlayerText::resolve(told), ".0%", "%");
    const size_t at = page.find(line);
    EXPECT_NE(at, page.npos) << line << "\n" << page;
    // The second search starts one character later and must find nothing. If the line is missing
    // altogether, npos + 1 wraps to 0 and this check still passes, so just the one above fails.
    EXPECT_EQ(page.find(line, at + 1), page.npos) << line << "\n" << page;
  }
}

TEST_F(PaperCharacterTest, AnEffectOfTwoThingsIsToldWithTheirNumber) {
  open("character_effects", [](SampleServices& services) {
    services.run.set("chapter1", "inventory", "artifact_ids",
                     Value::array({"artifact_ch1_legion_pact", "artifact_ch3_twin_feather_knot"}));
  });
  // Equal lines are merged and counted with ×2; the bonus itself is not added up to +2.
  EXPECT_TRUE(player_.sees("召唤上限 +1。 ×2")) << player_.read();
}

TEST_F(PaperCharacterTest, WhateverStillHelpsOrHindersIsAnActiveEffect) {
  // A row pairs a text with the change to the save that brings it about. The lambdas capture
  // nothing, so they fit a plain function pointer.
  const struct {
    const char* effect;
    void (*change)(Value& chapter);
  } kCases[] = {
      {"甩开流血、虚弱、眩晕的机会 +20%",
       [](Value& chapter) {
         // The value is in hundredths of a percent: 2000 is told as 20%.
         chapter.set("flags", "next_battle_status_resistance_bonus_bp", 2000);
       }},
      {"你会虚弱", [](Value& chapter) { chapter.set("prince", "next_battle_weakness", true); }},
      {"全队都会虚弱",
       [](Value& chapter) { chapter.set("flags", "party_next_battle_weakness", true); }},
      {"普通攻击伤害 +6",
       [](Value& chapter) {
         chapter.set("prince", "equipment", "ring", "equipment_ch2_thumbprint_ring");
       }},
      {"对首领伤害 +10%",
       [](Value& chapter) {
         chapter.set("prince", "pursuer_trait_snapshots",
                     Value::array({Object{{"description", "对首领伤害 +10%。"}}}));
       }},
      {"旧相识会来帮你打架",
       [](Value& chapter) {
         chapter.set("flags", "beggar_blessing", Object{{"run_id", "sample"}});
       }},
      {"下一次雇人：一共便宜 40 金币",
       [](Value& chapter) { chapter.set("flags", "next_hire_discount", 40); }},
  };
  for (const auto& [effect, change] : kCases) {
    open("character_effects");
    // The unchanged save comes first and must not show the text, which proves that the change
    // below is what causes it.
    EXPECT_FALSE(player_.sees(effect)) << player_.read();
    open("character_effects",
         [&change = change](SampleServices& services) { services.run.change("chapter1", change); });
    EXPECT_TRUE(player_.sees(effect)) << effect << "\n" << player_.read();
  }
}

TEST_F(PaperCharacterTest, StatsTellWhatTheyAreMadeOf) {
  open("character");
  const std::string page = player_.read();
  EXPECT_NE(page.find("综合速度：116"), std::string::npos) << page;
  // The button's text includes the current value, so this press also checks that attack is 14, the
  // same figure that the explanation must give.
  EXPECT_TRUE(player_.press("攻击  14"));
  EXPECT_NE(player_.read().find("现在：14"), std::string::npos);
}

}  // namespace
