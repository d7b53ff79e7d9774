/*
 * Checks the short texts that tell a player what an answer will bring, by handing AnswerOutlook a
 * choice written as JSON and comparing the exact words. Talks are told from the whole run, rooms
 * and events from its chapter1 part. Promises are found by capturing the run before and after a
 * change. The expected words rest on the content, on English as set by the fixture, and on a
 * prince ten health below his maximum.
 */
#include "services/descriptions/answer_outlook.h"

#include "core/dotted_path.h"
#include "core/json.h"
#include "core/text_format.h"
#include "services/builds/level_up_service.h"
#include "services/descriptions/promises.h"
#include "services/descriptions/upgrade_presentation.h"
#include "services/documents/interaction_feedback.h"
#include "services/text/display_locale.h"
#include "world/world_fixture.h"

namespace {

class AnswerOutlookTest : public testing::Test {
 protected:
  // The content is chosen before the run is built, because the run is made from content(). Each
  // test gets a new fixture and may change its run freely.
  AnswerOutlookTest() {
    EXPECT_EQ(ChosenContent::use("content", true), Value::array());
    DisplayLocale::set_language("en");
    run_ = played::with_expedition(played::run_on_day(3), content(), "dungeon_ch1_goblin_camp", 1);
    // Ten below the maximum caps what healing can bring: an effect of 60 is told as Health +10.
    run_.set("chapter1", "prince", "current_hp", most_health() - 10);
  }
  // The language is set by a static call and would outlast the fixture if it were not dropped
  // here.
  ~AnswerOutlookTest() override { DisplayLocale::forget_language(); }

  int64_t most_health() const { return run_["chapter1"]["prince"].integer("max_hp"); }
  static const ContentDB& content() { return KeptObject<ContentDB>::get(); }
  // Tells what differs between two runs, so the callers copy a run and change only what they want
  // to hear about.
  static std::string promised(const Value& before, const Value& after) {
    return TextFormat::joined(Promises::lines(
        content(), InteractionFeedback::capture(before["chapter1"], before["chapter2"]),
        InteractionFeedback::capture(after["chapter1"], after["chapter2"])));
  }

  Value run_;
};

TEST_F(AnswerOutlookTest, TellsWhatTheReceiptOfATalkWill) {
  // An empty text means that the answer shows nothing. With a check, what success and failure have
  // in common is told once without a condition: gold 8 in both leaves only the lost health under
  // "If not". A battle puts its effects under "If you win".
  const struct {
    const char* choice;
    const char* told;
  } kCases[] = {
      {R"({"effects": []})", ""},
      {R"({"effects": [{"type": "set", "path": "Q.spoon", "value": 1}]})", ""},
      {R"({"effects": [{"type": "hp_delta_nonlethal", "amount": -6}, {"type": "gold", "amount": 8}]})",
       "Gold +8  Health -6"},
      {R"({"effects": [{"type": "hp_delta_nonlethal", "amount": 60}]})", "Health +10"},
      {R"({"effects": [{"type": "gold", "amount": 8}, {"type": "pending_story_item"}]})",
       "Gold +8"},
      {R"({"effects": [{"type": "grant_item_once", "item_id": "artifact_ch1_oak_seed"}]})",
       "A relic"},
      {R"({"action": {"type": "attribute_check"}, "effects": [{"type": "gold", "amount": 8}],
           "failure_effects": [{"type": "hp_delta_nonlethal", "amount": -4}]})",
       "If it works: Gold +8\nIf not: Health -4"},
      {R"({"action": {"type": "attribute_check"}, "effects": [{"type": "gold", "amount": 8}],
           "failure_effects": [{"type": "gold", "amount": 8}, {"type": "hp_delta_nonlethal", "amount": -4}]})",
       "Gold +8\nIf not: Health -4"},
      {R"({"action": {"type": "battle"}, "effects": [{"type": "gold", "amount": 8}]})",
       "If you win: Gold +8"}};
  for (const auto& [choice, told] : kCases) {
    EXPECT_EQ(AnswerOutlook::of_talk(content(), run_, Json::parse(choice).value), told) << choice;
  }
}

TEST_F(AnswerOutlookTest, TellsOfARoomWhatIsCertain) {
  // Chances and bonuses count in ten-thousandths: 10000 is certain and reads like a plain gift,
  // 6000 brings in the ambush, and 2000 is written as +20%. In the case with a might check both
  // outcomes cost 5 health, so the check leaves no trace in the text.
  const struct {
    const char* option;
    const char* told;
  } kCases[] = {
      {R"({"room_success_effects": [{"type": "add_pending_gold", "amount": 3}]})", "Gold +3"},
      {R"({"room_success_effects": [{"type": "grant_pending_equipment"}]})",
       "A piece of equipment"},
      {R"({"room_success_effects": [{"type": "roll_equipment_or_ambush", "equipment_chance_bp": 10000}]})",
       "A piece of equipment"},
      {R"({"room_success_effects": [{"type": "roll_equipment_or_ambush", "equipment_chance_bp": 6000}]})",
       "A piece of equipment, or else an ambush"},
      {R"({"room_success_effects": [{"type": "set_next_battle_status_resistance_bonus_bp",
                                     "amount_bp": 2000}]})",
       "Next fight: +20% to shake off bleeding, weakness and stuns"},
      {R"({"room_success_effects": [{"type": "set_stamina_move_cost", "amount": 2}]})",
       "Every move on this floor costs 2 stamina"},
      {R"({"check_type": "might", "room_success_effects": [{"type": "lose_current_hp", "amount": 5}],
           "room_failure_effects": [{"type": "lose_current_hp", "amount": 5}]})",
       "Health -5"},
      {R"({"room_success_effects": [
              {"type": "grant_immediate_skill", "skill_id": "skill_ch1_prince_summon_hound"},
              {"type": "lose_current_hp", "amount": 5}]})",
       "Health -5  Learned: Call the Hound. Summons: Shadow Hound (limit 1)."},
      {R"({"room_success_effects": [
              {"type": "grant_immediate_skill", "skill_id": "skill_ch1_prince_execute"}]})",
       "Learned: Finish It (when an enemy is under 25% health). Physical damage: Attack × 2.00, "
       "can "
       "crit."}};
  for (const auto& [option, told] : kCases) {
    EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], Json::parse(option).value), told)
        << option;
  }
}

TEST_F(AnswerOutlookTest, TellsOfALessonAsEachLanguageIsWritten) {
  const Value lesson = Json::parse(R"({"room_success_effects": [
      {"type": "grant_immediate_skill", "skill_id": "skill_ch3_prince_flank_blade"}]})")
                           .value;
  // The language changes between calls on the same run and lesson, so a text kept from the first
  // call would show up as English in the second.
  for (const auto& [language, told] :
       {std::pair{"en",
                  "Learned: Flank Blade (when there are enemies in the middle or back row). "
                  "Physical damage: Attack × 1.35, can crit. 80% chance to stun for 1 turn."},
        {"zh",
         "学会：侧袭（中后排有敌人时）。物理伤害：攻击×1.35，可以暴击。80% 几率使目标眩晕 1 "
         "回合。"}}) {
    DisplayLocale::set_language(language);
    EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], lesson), told);
  }
}

// "Costs 1 time" and "Time +1" on one card would only puzzle.
TEST_F(AnswerOutlookTest, ALevelIsToldWithoutTheTimeThatItBrings) {
  const Value lesson =
      Json::parse(R"({"room_success_effects": [{"type": "add_immediate_xp", "amount": 400}]})")
          .value;
  // The expected level comes from the service that grants experience, so the test need not know
  // how much a level takes.
  const Value learned = LevelUpService::grant_xp(run_["chapter1"], 400)["chapter1"];
  // Without a gain in time there would be nothing to leave out, and the check below would prove
  // nothing.
  ASSERT_GT(learned.integer("time_current"), run_["chapter1"].integer("time_current"));
  EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], lesson),
            "Experience +400  Up to level " + learned["prince"]["level"].to_text());
}

TEST_F(AnswerOutlookTest, TellsTheExperienceOfAVictoryWithWhatElseItBrings) {
  constexpr char kChoice[] =
      R"({"action": {"type": "battle", "encounter_id": "encounter_ch1_goblin_boss"},
          "effects": [{"type": "xp", "amount": 18}], "failure_effects": []})";
  // The encounter's own experience is added to the 18 of the choice, as both are told in one
  // number.
  const int64_t xp =
      content().get_definition("encounters", "encounter_ch1_goblin_boss").integer("victory_xp");
  run_.set("chapter1", "exploration", nullptr);
  EXPECT_EQ(AnswerOutlook::of_talk(content(), run_, Json::parse(kChoice).value),
            "If you win: Experience +" + std::to_string(18 + xp));
}

// Beside a way that costs time, "Time +3" was read as its price.
TEST_F(AnswerOutlookTest, CallsTimeThatIsWonBackSaved) {
  run_.set("chapter1", "time_current", 20);
  // An effect of an event names a key and gives its value as an operation, here a constant. The
  // gold of a talk, by contrast, is a type with an amount.
  const Value option = Json::parse(R"({"success_effects": [
      {"sequence": 0, "type": "add_int", "key": "time_current", "value": {"op": "const", "value": 3}},
      {"sequence": 1, "type": "add_int", "key": "prince_hp", "value": {"op": "const", "value": -9}}]})")
                           .value;
  EXPECT_EQ(AnswerOutlook::of_event(content(), run_["chapter1"], option),
            "Saves 3 time  Health -9");
}

// His companion wakes whatever he answers.
TEST_F(AnswerOutlookTest, DoesNotPromiseTheRestThatEveryEventBrings) {
  constexpr char kHearn[] = "unit_ch1_partner_hearn";
  // Hearn has 18 of 80 health, so being forced down takes exactly these 18. The answer that only
  // gives gold must not mention him, hurt as he is.
  run_.set("chapter1", "party", "recruited_partners", kHearn,
           Object{{"recruited", true}, {"max_hp", 80}, {"current_hp", 18}});
  const auto told = [&](const char* effects) {
    const Value option = Object{{"success_effects", Json::parse(effects).value}};
    return AnswerOutlook::of_event(content(), run_["chapter1"], option);
  };
  EXPECT_EQ(told(R"([{"sequence": 0, "type": "add_int", "key": "gold",
                      "value": {"op": "const", "value": 8}}])"),
            "Gold +8");
  EXPECT_EQ(told(R"([{"sequence": 0, "type": "set_flag", "key": "party_forced_down",
                      "value": true}])"),
            "Hearn's health -18, down for today");
}

// One may leave him alone, so it has to be worth the fight.
TEST_F(AnswerOutlookTest, TellsWhatAWonFightInARoomGives) {
  // of_room takes no room as an argument and has to find it in the run, so this is called before
  // each of the checks below.
  const auto enter = [&](const char* id) {
    run_.set(
        "chapter1", "exploration", "room_resolution",
        Object{{"room_id", id}, {"room_kind", content().get_definition("rooms", id)["room_kind"]}});
  };
  enter("room_ch1_goblin_neutral_passage");
  // The cost in room_success_effects is told as certain, while victory_effects join the experience
  // and loot of the won fight.
  const Value duel = Json::parse(R"({"battle_encounter_id": "encounter_ch1_bone_knight_vigil",
      "room_success_effects": [{"type": "lose_current_hp", "amount": 5}],
      "victory_effects": [{"type": "grant_immediate_stat", "stat": "dexterity", "amount": 1}]})")
                         .value;
  EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], duel),
            "Health -5\nIf you win: Experience +20  Dexterity +1  Gold  A piece of equipment");

  // The same fight is told in two rooms, so the difference comes from the room: the experience
  // stays 8, but gold, equipment and relic appear only in the first.
  const Value fight = Object{{"battle_encounter_id", "encounter_ch1_goblin_queue"}};
  enter("room_ch1_wilderness_stacked_bones");
  EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], fight),
            "If you win: Experience +8  Gold  A piece of equipment  A relic");
  enter("room_ch1_goblin_arrivals");  // where gold is a matter of luck
  EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], fight),
            "If you win: Experience +8");
}

// Whoever is unhurt would otherwise take a rest for an answer that does nothing.
TEST_F(AnswerOutlookTest, TellsTheUnhurtThatTheyCouldRest) {
  // An amount of 500 is 5%, which comes to 4 health here and fits into the 10 that are missing. At
  // full health no number is left to tell, so the text names the healing itself.
  const Value rest =
      Json::parse(R"({"room_success_effects": [{"type": "heal_prince_bp", "amount_bp": 500}]})")
          .value;
  EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], rest), "Health +4");
  run_.set("chapter1", "prince", "current_hp", most_health());
  EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], rest),
            "Heals (you aren't hurt now)");
}

// The result must confirm what the answer has promised, so both are read from the same.
TEST_F(AnswerOutlookTest, TellsWhatHelpsOnALaterDay) {
  // The day decides whether a promise is still worth telling: the same flag speaks of the evening
  // of day 7 on day 3 and says nothing on day 9. The value counts as well: Isaac's state gives no
  // line for met, but one for released.
  const struct {
    int64_t day;
    const char* place;
    Value value;
    const char* told;
  } kCases[] = {
      {3, "chapter1.flags.first_pursuer_prepared", true,
       "Evening of day 7: one reinforcement fewer"},
      {9, "chapter1.flags.first_pursuer_prepared", true, ""},  // it was about another evening
      {9, "chapter2.pursuer.prepared", true, "Evening of day 14: one reinforcement fewer"},
      {3, "chapter1.series.hearn.state", 2, "Hearn may join you later on"},
      {16, "chapter2.isaac.state", "met", ""},
      {16, "chapter2.isaac.state", "released",
       "Isaac can join you: Strikes whoever stands in front, hard, and usually stuns him."},
      {9, "chapter2.partner_profile_ids", Value::array({"profile_karl_wall"}),
       "Karl  Defence +3  Maximum health +28"}};
  for (const auto& [day, place, value, told] : kCases) {
    Value before = run_;
    // The day is set before the copy is made, so the two runs differ only in the place under test.
    before.set("chapter1", "day", day);
    Value after = before;
    DottedPath::set(after, place, value);
    EXPECT_EQ(promised(before, after), told) << day << " " << place;
  }
}

TEST_F(AnswerOutlookTest, TellsWhatTheTrustOfACompanionIsWorth) {
  constexpr char kJoined[] = "chapter1.party.recruited_partners.unit_ch1_partner_hearn.recruited";
  Value after = run_;
  DottedPath::set(after, "chapter1.series.hearn.state", 3);
  DottedPath::set(after, kJoined, true);
  EXPECT_EQ(promised(run_, after), "") << "he joins, which is told by itself";
  Value before = run_;
  // Now he has joined in both runs and only the state differs, so the trust itself is told.
  DottedPath::set(before, kJoined, true);
  EXPECT_EQ(promised(before, after), "Makes Hearn better in a fight");
}

TEST_F(AnswerOutlookTest, TellsWhatTheSecondPromiseOfAKindIsWorth) {
  const Value choice =
      Json::parse(R"({"effects": [{"type": "next_hire_discount", "amount": 20}]})").value;
  EXPECT_EQ(AnswerOutlook::of_talk(content(), run_, choice),
            "Next time you hire: 20 gold less in all");
  // The better of two hiring discounts stays: with 20 in hand another 20 adds nothing, and 24
  // makes the offer useless.
  for (const auto& [promised, told] :
       {std::pair{20, "you have that already"}, {24, "no use, since you have better already"}}) {
    run_.set("chapter1", "flags", "next_hire_discount", promised);
    EXPECT_EQ(AnswerOutlook::of_talk(content(), run_, choice),
              TextFormat::fill("Next time you hire: 20 gold less in all (%s)", {told}));
  }
}

// Also of a better one.
TEST_F(AnswerOutlookTest, TellsWhichPromiseANewOneTakesThePlaceOf) {
  const Value option = Json::parse(R"({"room_success_effects": [
      {"type": "set_next_battle_status_resistance_bonus_bp", "amount_bp": 2000}]})")
                           .value;
  const std::string shake_off = "to shake off bleeding, weakness and stuns";
  // Unlike the hiring discount, this bonus is overwritten even by a smaller one. With 2000 on
  // offer, 1000 improves, 2000 stays the same and 4500 drops, which the text has to admit.
  for (const auto& [promised, told] : {std::pair{1000, "+20% " + shake_off + " (instead of +10%)"},
                                       {2000, "+20% " + shake_off + " (you have that already)"},
                                       {4500, "your +45% " + shake_off + " falls to +20%"}}) {
    run_.set("chapter1", "flags", "next_battle_status_resistance_bonus_bp", promised);
    EXPECT_EQ(AnswerOutlook::of_room(content(), run_["chapter1"], option), "Next fight: " + told);
  }
}

TEST_F(AnswerOutlookTest, TellsQuietAnswersApart) {
  // The second answer sets Q.swap, which no other here sets, and so matters later. The third also
  // sets a path of its own, but its own condition reads it and shuts the answer once it was given,
  // which is not worth a promise.
  const Value answers = Json::parse(R"([
      {"next": "$close", "effects": [{"type": "set", "path": "Q.met", "value": true}]},
      {"next": "$close", "effects": [{"type": "set", "path": "Q.met", "value": true},
                                     {"type": "set", "path": "Q.swap", "value": "alone"}]},
      {"next": "$close", "effects": [{"type": "set", "path": "Q.asked", "value": true}],
       "conditions": [{"path": "Q.asked", "op": "neq", "value": true}]}])")
                            .value;
  const char* const kTold[] = {"", "Matters later", ""};
  for (size_t i = 0; i < answers.size(); ++i) {
    EXPECT_EQ(AnswerOutlook::of_later(content(), run_, answers[i], answers), kTold[i]);
  }
  // A blank gets words only when an answer beside it has some; two blanks stay blank.
  Value details = Value::array({"", "Gold +8"});
  AnswerOutlook::fill_gaps(details);
  EXPECT_EQ(details, Value::array({"No gain, no loss for now", "Gold +8"}));
  details = Value::array({"", ""});
  AnswerOutlook::fill_gaps(details);
  EXPECT_EQ(details, Value::array({"", ""}));
}

TEST_F(AnswerOutlookTest, SaysThatThereIsMoreToChooseWhereThereIs) {
  const Value answers =
      content().get_chapter_dialogue_node("chapter_3", "dialogue_event_ch3_noel")["choices"];
  Value run = played::run_on_day(16);
  EXPECT_EQ(AnswerOutlook::of_later(content(), run, answers[0], answers), "");
  // The calls before and after differ in this flag alone, so it is what opens more choices behind
  // the first answer.
  run.set("chapter1", "flags", "read_the_name_on_the_jar", true);
  EXPECT_EQ(AnswerOutlook::of_later(content(), run, answers[0], answers), "More to choose");
}

TEST_F(AnswerOutlookTest, AnUpgradeNamesTheSkillsThatItHelps) {
  constexpr char kUseless[] = "None of the skills you carry would use it.";
  // Three outcomes are kept apart: a carried skill that the upgrade helps is named, skills that
  // could not use it draw the warning, and otherwise nothing is said. Silence covers a prince
  // without skills, but also the bone drill beside a thrust: it names Parry and Riposte when
  // carried, yet does not count as useless without it.
  const struct {
    const char* upgrade;
    const char* skill;
    const char* told;
  } kCases[] = {
      {"upgrade_ch1_return_to_sender", "skill_ch1_prince_deflect_counter",
       "Helps Parry and Riposte"},
      {"upgrade_ch1_return_to_sender", "skill_ch1_prince_royal_thrust", kUseless},
      {"upgrade_ch1_return_to_sender", nullptr, ""},
      {"upgrade_ch1_endpoint_bone_drill", "skill_ch1_prince_deflect_counter",
       "Helps Parry and Riposte"},
      {"upgrade_ch1_endpoint_bone_drill", "skill_ch1_prince_royal_thrust", ""},
      {"upgrade_ch1_red_trail", "skill_ch1_prince_royal_thrust", kUseless},
      {"upgrade_ch3_read_it_backwards", "skill_ch1_prince_royal_thrust", kUseless},
      {"upgrade_ch2_endpoint_abbey_kneeling_stone", "skill_ch1_prince_royal_thrust", kUseless},
      // These have tags of magic or bleeding, and help a thrust as well.
      {"upgrade_ch1_inner_rhythm", "skill_ch1_prince_royal_thrust", ""},
      {"upgrade_ch1_demon_handshake", "skill_ch1_prince_royal_thrust", ""},
      {"upgrade_ch1_demon_appetite", "skill_ch1_prince_royal_thrust", ""},
      {"upgrade_ch3_endpoint_forge_red_hot", "skill_ch1_prince_royal_thrust", ""},
      {"upgrade_ch1_treasure_discernment", "skill_ch1_prince_royal_thrust", ""}};
  for (const auto& [id, skill, told] : kCases) {
    const Value upgrade = content().get_definition("upgrades", id);
    // Without a skill the prince lacks the field altogether, which is not the same as an empty
    // list.
    const Value prince =
        skill ? Object{{"equipped_skill_ids", Value::array({skill})}} : Value(Object{});
    EXPECT_EQ(UpgradePresentation::skills_line(content(), upgrade, prince), told) << id;
  }
}

TEST_F(AnswerOutlookTest, EveryAnswerOfAnEventCanBeTold) {
  // Goes through the choices of every event in the content, so a new event is covered without a
  // change here.
  for (const Value& event : content().get_definitions("events")) {
    for (const Value& option : event["choices"]) {
      const std::string told = AnswerOutlook::of_event(content(), run_["chapter1"], option);
      // Chinese in an English text means that a piece was left untranslated. An empty text passes,
      // as an answer may have nothing to tell.
      EXPECT_FALSE(DisplayLocale::_has_chinese(told)) << event.text("id") << ": " << told;
    }
  }
}

}  // namespace
