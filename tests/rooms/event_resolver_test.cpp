/*
 * Checks how attribute checks are rolled, how event effects change a chapter, when options are
 * open and how an event is closed. The tests build chapters and effects as JSON-like values, hand
 * them to the static methods of EventResolver and read the answer, which holds a changed chapter
 * under "chapter1" or an error. Effects pass through applied(), which numbers them first and
 * expects success, so refusals are tested by calling apply_effects directly. The chapter that goes
 * in is not written to, which lets one start value serve several cases.
 */
#include "services/rooms/event_resolver.h"

#include "builds/build_fixture.h"
#include "core/dotted_path.h"
#include "core/json.h"
#include "core/testing/changed.h"

namespace {

class EventResolverTest : public BuildFixture {
 protected:
  // The id matters beyond the option itself, because perform_check makes it the last part of the
  // random stream's name.
  static Value check(const char* type, const char* difficulty, const std::string& id = "try") {
    return Object{{"id", id}, {"check_type", type}, {"check_difficulty", difficulty}};
  }
  static Value event() { return Object{{"instance_id", "event/ch1_stranger/day-01/camp/0001"}}; }

  static Value effect(const char* type, const char* key, const Value& value) {
    return Object{{"type", type}, {"key", key}, {"value", value}};
  }
  // Integer effects carry their amount as a small expression, {"op": "const"}, while flags and
  // strings are given as plain values through effect().
  static Value add(const char* key, int64_t amount) {
    return effect("add_int", key, Object{{"op", "const"}, {"value", amount}});
  }
  // Gives the effects the sequence numbers 0, 1, 2 and so on in list order, so that the tests need
  // not write them out. A refusal fails the test here and prints the whole answer. Use it only for
  // effects that should be accepted.
  static Value applied(const Value& chapter, Value effects) {
    for (size_t i = 0; i < effects.size(); ++i) effects.set(i, "sequence", i);
    const Value answer = EventResolver::apply_effects(content(), chapter, effects);
    EXPECT_TRUE(answer.flag("ok")) << Json::write(answer);
    return answer["chapter1"];
  }
};

TEST_F(EventResolverTest, ChecksAttributesWithinBounds) {
  // Willpower 0 and 1 both end at 1500 on "extreme", and 9000 is reached by 10 on "easy" as well
  // as by 20 on "extreme". These rows hold the lower and upper bound of the chance, while 5500 and
  // 6300 lie between them.
  const struct {
    int64_t willpower;
    const char* difficulty;
    int64_t chance;
  } kCases[] = {{4, "normal", 5500},  {7, "hard", 6300},    {10, "easy", 9000},
                {1, "extreme", 1500}, {0, "extreme", 1500}, {20, "extreme", 9000}};
  for (const auto& test : kCases) {
    RngService rng(kSeed);
    const Value prince = changed(chapter(), "prince.willpower", test.willpower);
    const Value answer =
        EventResolver::perform_check(rng, prince, event(), check("willpower", test.difficulty));
    const Value record = answer["record"];
    EXPECT_EQ(record["success_bp"], test.chance);
    // The context is "check/", the event's instance id and the option's id, joined by slashes. A
    // change to this form would move a saved game to other streams and so to other rolls.
    EXPECT_EQ(record["rng_context_id"], "check/event/ch1_stranger/day-01/camp/0001/try");
    // The comparison is strict: with a chance of 5500 a roll of 5499 succeeds and one of 5500
    // fails.
    EXPECT_EQ(answer.flag("success"), record.integer("roll") < test.chance);
    // The check advances the caller's generator itself, and the answer carries the same state,
    // ready to be stored with the chapter.
    EXPECT_EQ(answer["rng_state"], rng.export_state());
  }
}

TEST_F(EventResolverTest, ChecksTheWholeBuildAndGoesOnInItsStream) {
  RngService rng(kSeed);
  const Value option = check("might", "easy");
  // With the content given as the last argument the check takes might from the final stats of the
  // whole build. The test above leaves that argument out and sets the prince's own willpower
  // instead.
  const int64_t might = profile(chapter())["final_stats"].integer("might");
  const Value first = EventResolver::perform_check(rng, chapter(), event(), option, &content());
  EXPECT_EQ(first["record"]["attribute_value"], might);
  // Event and option are the same, so both checks share one context. The second roll has to be the
  // next draw of that stream and not the first one again, or repeating a check would repeat its
  // result.
  const Value second = EventResolver::perform_check(rng, chapter(), event(), option, &content());
  EXPECT_NE(first["record"]["roll"], second["record"]["roll"]);

  // Taken after the two real checks. The comparison at the end of the test shows that neither a
  // check of type "none" nor a refused one uses up a draw.
  const Value before = rng.export_state();
  const Value none = EventResolver::perform_check(rng, chapter(), event(), check("none", "hard"));
  // An option without a check succeeds at once and leaves no record, even though a difficulty is
  // named.
  EXPECT_TRUE(none.flag("success") && none["record"].is_null());
  // An unknown attribute and a missing difficulty are refused as invalid checks. The third entry
  // has a good attribute and difficulty, but its id "Try" with a capital letter is refused with a
  // code of its own, as the id goes into the context.
  const std::pair<Value, const char*> refused[] = {
      {check("luck", "easy"), "invalid_check"},
      {check("might", "none"), "invalid_check"},
      {check("might", "easy", "Try"), "attribute_rng"}};
  for (const auto& [wrong, code] : refused) {
    EXPECT_EQ(EventResolver::perform_check(rng, chapter(), event(), wrong).text("code"), code);
  }
  EXPECT_EQ(rng.export_state(), before);
}

TEST_F(EventResolverTest, AppliesEffectsAsFarAsTheChapterCanHoldThem) {
  // Time 29 and 40 HP lie close enough to their limits that the amounts below overshoot them in
  // both directions.
  Value start = chapter();
  start.set("time_current", 29);
  start.set("prince", "current_hp", 40);
  // Amounts are cut to the range of their target, not refused: 40 HP less 90 leaves 1, not 0, and
  // time 29 plus 5 stops at 30. A gain of gold goes to legacy_gold_gain_pending, whereas a loss is
  // taken from gold directly and stops at 0. An effect on current_day is answered with ok, yet day
  // is still 1. Several keys are short names for a place elsewhere in the chapter, as ailin_state
  // is for series.ailin.state.
  const struct {
    Value effect;
    const char* place;
    Value expected;
  } kCases[] = {
      {add("prince_hp", -90), "prince.current_hp", 1},
      {add("prince_hp", 900), "prince.current_hp", start["prince"]["max_hp"]},
      {add("time_current", 5), "time_current", 30},
      {add("time_current", -40), "time_current", 0},
      {add("gold", 30), "legacy_gold_gain_pending", 30},
      {add("gold", -90), "gold", 0},
      {add("current_day", 3), "day", 1},
      {add("ailin_state", 2), "series.ailin.state", 2},
      {add("next_hire_discount", -3), "flags.next_hire_discount", 0},
      {effect("set_flag", "goblin_unlocked", true), "dungeons.goblin_unlocked", true},
      {effect("set_string", "gray_wolf_ruins_state", "scheduled"), "series.gray_wolf.ruins_state",
       "scheduled"},
      {effect("append_unique_string", "artifact_ids", "artifact_ch1_tooth"),
       "inventory.artifact_ids", Value::array({"artifact_ch1_tooth"})},
  };
  for (const auto& test : kCases) {
    // Every case begins again from the same start, so the order of the rows doesn't matter.
    const Value next = applied(start, Value::array({test.effect}));
    EXPECT_EQ(DottedPath::get(next, test.place), test.expected) << test.place;
  }
  // "day" is a real member of the chapter but no declared target, so the effect is refused and not
  // written. The sequence is set by hand because this call goes round applied().
  const Value beyond = Value::array({changed(add("day", 1), "sequence", 0)});
  EXPECT_EQ(EventResolver::apply_effects(content(), start, beyond).text("error"),
            "effect target is not declared in the destination schema");
}

// The way to somebody can take the day's last time, and he may give some back.
TEST_F(EventResolverTest, LetsADayGoOnThatIsGivenTime) {
  Value evening = chapter();
  evening.set("time_current", 0);
  evening.set("pending_day_end", true);
  const Value more_time = add("time_current", 5);
  const Value end = effect("set_flag", "pending_day_end", true);
  // Gaining time takes back the pending end of the day, and gaining gold doesn't. In the last row
  // the time comes first and the flag after it, so the day ends although 5 time is left.
  const std::pair<Value, bool> kCases[] = {{Value::array({more_time}), false},
                                           {Value::array({add("gold", 5)}), true},
                                           {Value::array({more_time, end}), true}};
  for (const auto& [effects, ends] : kCases) {
    EXPECT_EQ(applied(evening, effects)["pending_day_end"], ends) << Json::write(effects);
  }
}

TEST_F(EventResolverTest, MakesUpForAnArtifactThatHeHasAlready) {
  Value start = chapter();
  // The two ids behave differently although the prince owns both: the tooth may be held more than
  // once, the heart may not.
  const Value owned = Value::array({"artifact_ch1_heart", "artifact_ch1_tooth"});
  start.set("inventory", "artifact_ids", owned);
  const auto given = [&](const char* id) {
    return applied(start, Value::array({effect("append_unique_string", "artifact_ids", id)}));
  };
  const Value again = given("artifact_ch1_tooth");
  // Despite the effect's name a second tooth is appended to the list, and no gold is paid for it.
  EXPECT_EQ(again["inventory"]["artifact_ids"],
            Value::array({"artifact_ch1_heart", "artifact_ch1_tooth", "artifact_ch1_tooth"}));
  EXPECT_EQ(again["gold"], start["gold"]);
  const Value paid = given("artifact_ch1_heart");
  // The second heart leaves the list as it was and is made up for in gold, which is added to the
  // purse at once and not to the pending gain.
  EXPECT_EQ(paid["inventory"]["artifact_ids"], owned);
  EXPECT_GT(paid.integer("gold"), start.integer("gold"));
}

TEST_F(EventResolverTest, RaisesThePartyAndStrikesItDown) {
  // Hearn starts at 0 of 62 HP and down for the day, so that both the healing and the blow that
  // follows it can be seen.
  Value start = chapter();
  start.set("party", "recruited_partners", "unit_ch1_partner_hearn",
            Object{{"recruited", true}, {"max_hp", 62}, {"current_hp", 0}, {"down_today", true}});
  start.set("party", "hireling", Object{{"current_hp", 12}});
  const Value join =
      effect("append_unique_string", "recruited_partner_ids", "unit_ch1_partner_ailin");
  const Value party = applied(start, Value::array({join}))["party"];
  // A new recruit raises the partner who was down to full HP but doesn't take his place as the
  // active one. The hireling's 12 HP stay as they are.
  EXPECT_EQ(party["active_partner_id"], "unit_ch1_partner_hearn");
  const Value partners = party["recruited_partners"];
  EXPECT_EQ(partners["unit_ch1_partner_hearn"]["current_hp"], 62);
  EXPECT_FALSE(partners["unit_ch1_partner_hearn"].flag("down_today"));
  EXPECT_TRUE(partners["unit_ch1_partner_ailin"].flag("recruited"));
  EXPECT_EQ(party["hireling"]["current_hp"], 12);

  const Value ambush = effect("set_flag", "party_forced_down", true);
  // The effects run in order: the join first lifts Hearn to 62, then the ambush strikes him to 0.
  // It hits the active partner and the hireling, while Ailin, who has only just joined, keeps her
  // 56 HP.
  const Value down = applied(start, Value::array({join, ambush}))["party"];
  EXPECT_EQ(down["hireling"], (Object{{"current_hp", 0}, {"down_today", true}}));
  EXPECT_EQ(down["recruited_partners"]["unit_ch1_partner_hearn"]["current_hp"], 0);
  EXPECT_EQ(down["recruited_partners"]["unit_ch1_partner_ailin"]["current_hp"], 56);
}

TEST_F(EventResolverTest, SellsNoLessonTwice) {
  const Value lesson = effect("append_unique_string", "learned_skill_ids", "skill_a");
  // The prince has 50 gold and the dearest option costs 20, so a closed option can't be put down
  // to a lack of money.
  const auto is_open = [&](const char* known, int64_t price, const Value& effects) {
    const Value prince = changed(chapter(), "prince.learned_skill_ids", Value::array({known}));
    const Value option = Object{{"gold_cost", price}, {"success_effects", effects}};
    return EventResolver::option_availability(changed(prince, "gold", 50), option).flag("enabled");
  };
  EXPECT_TRUE(is_open("skill_b", 20, Value::array({lesson})));
  // An option is closed when it costs gold and all it would give is a skill that the prince knows.
  // The two cases after it stay open, one because it is free and the other because it also raises
  // max_hp.
  EXPECT_FALSE(is_open("skill_a", 20, Value::array({lesson})));
  EXPECT_TRUE(is_open("skill_a", 0, Value::array({lesson}))) << "who gives it also says something";
  EXPECT_TRUE(is_open("skill_a", 20, Value::array({lesson, add("max_hp", 3)})));

  const Value blows =
      Object{{"time_cost", 5}, {"success_effects", Value::array({lesson, add("prince_hp", -10)})}};
  const Value pupil = changed(chapter(), "prince.learned_skill_ids", Value::array({"skill_a"}));
  // The price here is time and 10 HP. Losing HP is no gain, so the option still counts as a known
  // lesson, though it has a second effect beside the skill.
  EXPECT_TRUE(EventResolver::is_known_lesson(pupil, blows));
  EXPECT_FALSE(EventResolver::is_known_lesson(chapter(), blows));
}

TEST_F(EventResolverTest, ClosesEvents) {
  Value start = chapter();
  // Without a current event there is nothing to close, and the answer is a code instead of a
  // chapter.
  EXPECT_EQ(EventResolver::complete_event(start, "success").text("code"), "event_missing");
  start.set("consumed_event_ids", Value::array({"event_ch1_well"}));
  start.set("resolution_pending", true);
  Value open = event();
  open.set("event_id", "event_ch1_stranger");
  open.set("selected_option_id", "greet");
  open.push("options", Object{{"id", "greet"}, {"counts_as_completed_event", true}});
  start.set("current_event", open);

  const std::string& id = open.text("instance_id");
  const Value won = EventResolver::complete_event(start, "victory")["chapter1"];
  EXPECT_TRUE(won["event_history"][id].flag("counts_as_completed_event"));
  // The event has no once_per_run member, and that counts as true: its id is added to the consumed
  // ones. The list is compared in order, with the new id before "event_ch1_well".
  EXPECT_EQ(won["consumed_event_ids"], Value::array({"event_ch1_stranger", "event_ch1_well"}));
  EXPECT_TRUE(won["current_event"].is_null() && !won.flag("resolution_pending"));

  start.set("current_event", "once_per_run", false);
  const Value lost = EventResolver::complete_event(start, "failure")["chapter1"];
  // The option is marked as counting, but a failure doesn't count as a completed event. The id
  // stays out of the consumed list because once_per_run is now false.
  EXPECT_FALSE(lost["event_history"][id].flag("counts_as_completed_event"));
  EXPECT_EQ(lost["consumed_event_ids"], start["consumed_event_ids"]);

  // Later conditions see past choices as flags made of the event id and the option id, with
  // "/failed" added after a failure. The untouched start has no such flag, since its event is
  // still open.
  const auto is_remembered = [](const Value& chapter, const char* mark) {
    return EventResolver::_rule_context(chapter)["flags"].flag(mark);
  };
  EXPECT_TRUE(is_remembered(won, "event_ch1_stranger/greet"));
  EXPECT_FALSE(is_remembered(won, "event_ch1_stranger/greet/failed"));
  EXPECT_TRUE(is_remembered(lost, "event_ch1_stranger/greet/failed"));
  EXPECT_FALSE(is_remembered(start, "event_ch1_stranger/greet"));
}

}  // namespace
