/*
 * Checks the life of a room from entering it to its end. begin() picks the scene to tell and
 * leaves a record under room_resolution, which is either a choice among options or a battle.
 * choose() checks the option's conditions, takes its cost, applies its effects and then settles
 * the room or turns the record into a battle. apply_battle_outcome() adds what the room gives
 * after the fight. Scenes already told are remembered in the chapter's flags, so several tests
 * carry just the flags from one visit to the next.
 */
#include "services/rooms/room_resolver.h"

#include <vector>

#include "core/json.h"
#include "rooms/room_fixture.h"
#include "services/rooms/room_texts.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/player_text.h"

namespace {

// Shows the faulty text when a test's JSON can't be read, which would otherwise appear as a
// puzzling failure further on.
Value parsed(const char* json) {
  const auto read = Json::parse(json);
  EXPECT_TRUE(read.ok) << json;
  return read.value;
}

class RoomResolverTest : public RoomFixture {
 protected:
  // A room of the kind "event" with a single option.
  static Value with_option(const char* option, const char* members = "{}") {
    Value definition = parsed(members);
    definition.set("id", "room_ch1_test");
    Value only = parsed(option);
    only.set("id", "do");
    definition.push("options", only);
    return entered(in_room("event", definition));
  }
};

TEST_F(RoomResolverTest, AsksWhatTheRoomIsThereFor) {
  // Nothing to do: the room is safe, and stays so.
  Value quiet = entered(in_room("passage", Object{{"id", "room_ch1_quiet"}}));
  EXPECT_TRUE(quiet["exploration"]["room_resolution"].is_null());
  EXPECT_EQ(status_of(quiet), "safe");
  // Entering a room that is safe already must not change anything, or going back and forth would
  // have effects.
  EXPECT_EQ(entered(quiet), quiet);

  // The record of a battle is gathered from two places: the victory text and the reward profile
  // from the room, the victory effects and the defeat text from the option "fight".
  const Value fight = parsed(R"({"id": "room_ch1_fight", "victory_text_id": "text_won",
      "reward_profile": {"gold_max": 4}, "options": [{"id": "look"},
      {"id": "fight", "victory_effects": [{"type": "noop"}], "defeat_text_id": "text_lost"}]})");
  // A common fight drops its gold half of the time, 5000 of 10000, while elite and boss always do.
  for (const auto& [kind, drop] : {std::pair("combat", 5000), {"elite", 10000}, {"boss", 10000}}) {
    const Value record = entered(in_room(kind, fight))["exploration"]["room_resolution"];
    EXPECT_EQ(record["battle_kind"], kind);
    EXPECT_EQ(record["gold_drop_chance_bp"], drop);
    EXPECT_EQ(record["status"], "preparation");
    EXPECT_EQ(record["victory_effects"].size(), 1u);
    EXPECT_EQ(record["victory_text_id"], "text_won");
    EXPECT_EQ(record["defeat_text_id"], "text_lost");
    EXPECT_EQ(record["reward_profile"], fight["reward_profile"]);
  }
  // The same definition in a room of kind "event" leads to no battle but offers both options as a
  // choice.
  const Value asked = entered(in_room("event", fight))["exploration"]["room_resolution"];
  EXPECT_EQ(asked["type"], "room_choice");
  EXPECT_EQ(asked["options"], fight["options"]);

  // A room that is meant for a special schedule can't be entered in the ordinary way.
  const Value hidden = in_room("event", Object{{"special_schedule_only", true}});
  EXPECT_EQ(RoomResolver::begin(content(), hidden, hidden["exploration"]).text("error"),
            PlayerText::text(room_texts::kNotOpen));
}

// A room that stands on every floor tells all that it has before it repeats itself.
TEST_F(RoomResolverTest, TellsSomethingNewEachTime) {
  // There are three things to tell: the room's own text_bench and two scenes, one of which needs
  // the flag bell_rung.
  const Value rest = parsed(R"({"description_text_id": "text_bench",
      "options": [{"id": "sleep", "text_id": "text_sleep", "time_cost": 1}, {"id": "read"}],
      "scenes": [{"text_id": "text_oak", "options": [{"id": "sleep", "time_cost": 2}, {"id": "climb"}]},
                 {"text_id": "text_bell", "options": [{"id": "read"}], "condition": {"op": "has_flag", "key": "bell_rung"}}]})");
  Value chapter = in_room("recovery", rest);
  chapter.set("flags", "bell_rung", true);
  std::vector<std::string> told;
  for (int visit = 0; visit < 3; ++visit) {
    const Value inside = entered(chapter);
    // Looks for marks that this visit has added, by comparing with the flags from before it.
    for (const auto& [mark, is_told] : inside["flags"].members()) {
      if (mark.starts_with("scene/") && !chapter["flags"].has(mark)) told.push_back(mark);
    }
    if (told.back() == "scene/text_oak") {
      // A scene lists the options that it offers and takes the rest of each from the room. "sleep"
      // keeps its text, with the scene's time cost of 2 instead of 1, "climb" is new, and "read"
      // is left out because the scene doesn't name it.
      EXPECT_EQ(inside["exploration"]["room_resolution"]["options"],
                parsed(R"([{"id": "sleep", "text_id": "text_sleep", "time_cost": 2},
                           {"id": "climb"}])"));
    }
    // Carries over the memory but not the room, which is unvisited again at the next visit.
    chapter.set("flags", inside["flags"]);
  }
  ASSERT_EQ(told.size(), 3u);
  // The scene with a condition goes first, since its chance may pass.
  EXPECT_EQ(told[0], "scene/text_bell");

  // After that each is told a second time before any is told a third time.
  for (int visit = 0; visit < 3; ++visit) chapter.set("flags", entered(chapter)["flags"]);
  for (const std::string& scene : told) EXPECT_TRUE(chapter["flags"].flag(scene + "/twice"));
}

// Each journey begins with the scenes that the last one left for later, and on one trip none is met
// twice while there are others.
TEST_F(RoomResolverTest, SharesOutItsScenesAmongJourneysAndTrips) {
  // The room's own text counts as a scene like the others, which makes four, from text_0 to
  // text_3.
  const Value stairs = parsed(R"({"description_text_id": "text_0", "options": [{"id": "down"}],
      "scenes": [{"text_id": "text_1", "options": [{"id": "down"}]},
                 {"text_id": "text_2", "options": [{"id": "down"}]},
                 {"text_id": "text_3", "options": [{"id": "down"}]}]})");
  // Makes two visits with the given flags and lists the scenes that were told, in the order of
  // their numbers and not of their telling.
  const auto first_two = [&](bool is_even, bool is_middle) {
    Value chapter = in_room("deeper_exit", stairs);
    chapter.set("flags", "even_journey", is_even);
    chapter.set("flags", "middle_journey", is_middle);
    for (int visit = 0; visit < 2; ++visit) chapter.set("flags", entered(chapter)["flags"]);
    std::string told;
    for (const char* number : {"0", "1", "2", "3"}) {
      if (chapter["flags"].flag(std::string("scene/text_") + number)) told += number;
    }
    return told;
  };
  // The first two lines belong together, as do the last two: "02" and "13" cover all four scenes,
  // and so do "01" and "23". Two journeys whose flags are both reversed therefore share no scene
  // in their first two visits.
  EXPECT_EQ(first_two(false, false), "02");
  EXPECT_EQ(first_two(true, true), "13");
  EXPECT_EQ(first_two(false, true), "01");
  EXPECT_EQ(first_two(true, false), "23");

  // Scenes 0, 1 and 3 have been met on this very trip, and scene 2 was told at some earlier time.
  // By the count of tellings scene 2 would have to wait, but what was met on this trip weighs
  // more, so it is told a second time.
  Value chapter = in_room("deeper_exit", stairs);
  chapter.set("exploration", "exploration_id", "trip-2");
  for (const char* text : {"text_0", "text_1", "text_3"}) {
    chapter.set("flags", std::string("told_on/") + text, "trip-2/1");
  }
  chapter.set("flags", "scene/text_2", true);
  EXPECT_TRUE(entered(chapter)["flags"].flag("scene/text_2/twice"));
}

// A scene may ask how the prince goes into the battle that waits for him, and may be told of one
// enemy only.
TEST_F(RoomResolverTest, AsksHowToGoIntoABattle) {
  const Value ford = parsed(R"({"description_text_id": "text_ford",
      "options": [{"id": "fight", "victory_text_id": "text_won"}],
      "scenes": [{"text_id": "text_wolves", "encounter_id": "encounter_wolves",
                  "options": [{"id": "wait", "result_text_id": "text_waited", "victory_text_id": "text_dry",
                               "room_success_effects": [{"type": "recover_stamina", "amount": 1}]}]}]})");
  const auto meet = [&](const char* encounter, bool has_seen_ford) {
    Value chapter = in_room("combat", ford);
    // The enemy is written to the room's node, where begin() finds it, and not to the definition.
    chapter.set("exploration", "current_floor_graph", "nodes", kRoom, "encounter_id", encounter);
    chapter.set("flags", "scene/text_ford", has_seen_ford);
    return entered(chapter);
  };
  // The scene is meant for wolves. With a bear the fight comes at once, even when the room's own
  // text has been told already and the scene would be the next in turn.
  for (const Value& plain : {meet("encounter_bear", true), meet("encounter_bear", false)}) {
    const Value record = plain["exploration"]["room_resolution"];
    EXPECT_EQ(record["type"], "battle");
    EXPECT_EQ(record["victory_text_id"], "text_won");
  }
  const Value asked = meet("encounter_wolves", true);
  ASSERT_EQ(asked["exploration"]["room_resolution"]["type"], "room_choice");
  const Value fought = choose(asked, "wait");
  // The answer leads on to the fight with the same enemy. The option's own victory text takes the
  // place of the room's, and its result text is shown as the battle opens.
  EXPECT_TRUE(fought.flag("battle_ready"));
  const Value record = fought["exploration"]["room_resolution"];
  EXPECT_EQ(record["encounter_id"], "encounter_wolves");
  EXPECT_EQ(record["battle_kind"], "combat");
  EXPECT_EQ(record["victory_text_id"], "text_dry");
  EXPECT_EQ(record["player_text"], content().get_text("text_waited"));
  // The option's effect is applied before the fight: 10 stamina and 1 more.
  EXPECT_EQ(fought["exploration"]["stamina"]["current"], 11);
}

// An enemy who may be left alone is told of in new words when the prince has chosen to fight, or
// stands there in the same ones if the answer has none.
TEST_F(RoomResolverTest, TellsHowAFightBeginsThatCouldHaveBeenLeftAlone) {
  Value met = entered(in_room("empty", parsed(R"({
      "options": [{"id": "wake", "battle_encounter_id": "encounter_bear"},
                  {"id": "shout", "battle_encounter_id": "encounter_bear",
                   "result_text_id": "text_waited"}]})")));
  // Puts a known text into the record, so that the test can tell whether choose() keeps it or
  // replaces it.
  met.set("exploration", "room_resolution", "player_text", "A bear is asleep on the path.");
  const Value record = choose(met, "wake")["exploration"]["room_resolution"];
  EXPECT_EQ(record["encounter_id"], "encounter_bear");
  EXPECT_EQ(record["player_text"], "A bear is asleep on the path.");
  // Both choices start from the same entered room, as choose() works on a copy. This option has a
  // result text, and that replaces the sentence about the sleeping bear.
  EXPECT_EQ(choose(met, "shout")["exploration"]["room_resolution"]["player_text"],
            content().get_text("text_waited"));
}

// A floor can have two rooms of a kind. The second fight there is told in other words.
TEST_F(RoomResolverTest, TellsNoFightTwiceOnAFloor) {
  const Value lane = parsed(R"({"description_text_id": "text_lane",
      "options": [{"id": "fight", "victory_text_id": "text_won", "victory_effects": [{"type": "no_op"}]}]})");
  Value chapter = in_room("combat", lane);
  // The floor is part of what is remembered, so the test sets it by hand.
  chapter.set("exploration", "current_floor", 1);
  const Value first = entered(chapter)["exploration"]["room_resolution"];
  // The first fight has no player_text of its own in the record.
  EXPECT_FALSE(first.has("player_text"));
  EXPECT_EQ(first["victory_text_id"], "text_won");

  // Keeps the memory of the first fight but leaves the room unvisited, as if it were another room
  // of the same kind on this floor.
  chapter.set("flags", entered(chapter)["flags"]);
  const Value second = entered(chapter)["exploration"]["room_resolution"];
  EXPECT_EQ(second["type"], "battle");
  EXPECT_NE(second.text("player_text"), "");
  // The room's victory text would fit the first telling and is emptied. The victory effects stay,
  // since the other words must not cost the player anything.
  EXPECT_EQ(second["victory_text_id"], "");
  EXPECT_EQ(second["victory_effects"], first["victory_effects"]);

  // On the next floor the memory no longer applies, and the fight is told in the usual way again.
  chapter.set("exploration", "current_floor", 2);
  EXPECT_FALSE(entered(chapter)["exploration"]["room_resolution"].has("player_text"));
}

// The dragon's kobold is no friend of those who usually wait in his room.
TEST_F(RoomResolverTest, TellsOfAGuestInHisOwnWords) {
  constexpr char kKobold[] = "encounter_ch3_dragon_blood_kobold";
  Value chapter =
      in_room("combat", parsed(R"({"id": "room_ch1_fight", "victory_text_id": "text_won",
      "options": [{"id": "fight"}], "scenes": [{"text_id": "text_campaign_hello"}]})"));
  chapter.change("exploration", "current_floor_graph", "nodes", kRoom, [&](Value& room) {
    // Two members of the node make the guest: the encounter itself and the key of the dragon's
    // floor.
    room.set("encounter_id", kKobold);
    room.set("dragon_floor_key", "exploration/run-a1/0003/floor-002");
  });
  const Value record = entered(chapter)["exploration"]["room_resolution"];
  EXPECT_EQ(record["encounter_id"], kKobold);
  // The room's victory text and its scene speak of the usual enemies, so neither is used. The text
  // comes from the definition of the encounter instead.
  EXPECT_EQ(record["victory_text_id"], "");
  EXPECT_EQ(record["player_text"],
            content().get_text(
                content().get_definition("encounters", kKobold).text("description_text_id")));
}

TEST_F(RoomResolverTest, TakesAnOptionOnlyWhenThePrinceCan) {
  // The test mends one lack after the other, so each error comes from a single condition. 29 HP
  // are refused and 30 are enough.
  Value tender = with_option(R"({"minimum_current_hp": 30, "time_cost": 5, "gold_cost": 7})");
  tender.set("prince", "current_hp", 29);
  EXPECT_EQ(choose(tender, "do").text("error"),
            "current HP does not meet the room option requirement");
  EXPECT_EQ(choose(tender, "other").text("error"), "room option is unavailable");
  tender.set("prince", "current_hp", 30);
  tender.set("gold", 6);
  EXPECT_EQ(choose(tender, "do").text("error"), PlayerText::text(special_room_texts::kTooPoor));
  tender.set("gold", 8);
  tender.set("time_current", 4);
  EXPECT_EQ(choose(tender, "do").text("error"), PlayerText::text(room_texts::kNoTime));
  tender.set("time_current", 5);
  // All limits are inclusive: gold 8 less 7 leaves 1, and time 5 less 5 leaves 0. Using up the
  // last time also marks the day to end.
  const Value done = choose(tender, "do");
  EXPECT_EQ(done["chapter1"]["gold"], 1);
  EXPECT_EQ(done["chapter1"]["time_current"], 0);
  EXPECT_EQ(done["chapter1"]["pending_day_end"], true);
  EXPECT_EQ(status_of(done["chapter1"]), "resolved");
  // The room is settled, so the same option can't be taken and paid for a second time.
  EXPECT_EQ(choose(done["chapter1"], "do").text("error"), "current room has no pending choice");
}

TEST_F(RoomResolverTest, SettlesTheRoomOrComesToABattle) {
  const Value paid = choose(with_option(R"({"result_text_id": "text_paid",
      "room_success_effects": [{"type": "add_pending_gold", "amount": 5}]})",
                                        R"({"once_per_run": true, "once_per_exploration": true})"),
                            "do");
  EXPECT_EQ(paid["exploration"]["pending_loot"]["gold"], 5);
  EXPECT_EQ(paid["effect_feedback"],
            Value::array({Object{{"type", "add_pending_gold"}, {"amount", 5}}}));
  EXPECT_EQ(paid["exploration"]["last_player_text_id"], "text_paid");
  // The two limits are kept in different places: once_per_run in the chapter, where it outlasts
  // the expedition, and once_per_exploration in the exploration's own flags.
  EXPECT_EQ(paid["chapter1"]["consumed_room_ids"], Value::array({"room_ch1_test"}));
  EXPECT_EQ(paid["exploration"]["effect_flags"]["room_once/room_ch1_test"], true);

  // What happened before the battle is told with it.
  const Value fought = choose(with_option(R"({"battle_encounter_id": "encounter_ch1_goblin_queue",
      "room_success_effects": [{"type": "add_immediate_xp", "amount": 30}]})"),
                              "do");
  // The effects run before the fight, so a level can be gained on the way into it. They are kept
  // in the record, because the player sees them with the battle.
  EXPECT_TRUE(fought.flag("battle_ready"));
  EXPECT_EQ(fought["levels_gained"], 1);
  const Value record = fought["exploration"]["room_resolution"];
  EXPECT_EQ(record["battle_kind"], "combat");
  // A fight that comes from an option always drops its gold, unlike the 5000 of an ordinary combat
  // room.
  EXPECT_EQ(record["gold_drop_chance_bp"], 10000);
  EXPECT_EQ(record["prebattle_effect_feedback"].size(), 1u);
  // The room isn't settled by the choice. It stays open until the battle has been decided.
  EXPECT_EQ(status_of(fought["chapter1"]), "unvisited");

  // With an equipment chance of 0 the roll has to end in the ambush.
  const Value ambushed = choose(with_option(R"({"room_success_effects": [
      {"type": "roll_equipment_or_ambush", "equipment_chance_bp": 0,
       "encounter_pool": [{"id": "encounter_b", "stage_minimum": 1}, {"id": "encounter_a", "weight": 0}]}
      ]})",
                                            R"({"reward_profile": {"gold_max": 9}})"),
                                "do");
  // encounter_b asks for stage 1 and is passed over, so encounter_a is taken although its weight
  // is 0.
  EXPECT_EQ(ambushed["exploration"]["room_resolution"]["encounter_id"], "encounter_a");
  EXPECT_EQ(ambushed["exploration"]["room_resolution"]["status"], "ready");
  // An ambush gives none of the room's own reward, and it is ready at once, without the
  // preparation that other fights have.
  EXPECT_EQ(ambushed["exploration"]["room_resolution"]["reward_profile"], Object{});
}

TEST_F(RoomResolverTest, DisturbsADisguisedRestOnce) {
  Value rest =
      with_option(R"({"room_success_effects": [{"type": "heal_prince_bp", "amount_bp": 3000}]})");
  rest.set("exploration", "current_floor_graph", "nodes", kRoom, "disguised_rest",
           Object{{"encounter_id", "encounter_ch1_goblin_queue"}, {"triggered", false}});
  // The odd maximum shows the rounding: 3000 of 10000 of 1111 is 333.3, so a full rest heals 333.
  rest.set("prince", "max_hp", 1111);
  rest.set("prince", "current_hp", 1);
  const Value woken = choose(rest, "do");
  // The disturbed rest heals 199 instead of 333, about three fifths, and takes the prince from 1
  // to 200.
  EXPECT_EQ(woken["chapter1"]["prince"]["current_hp"], 200);
  const Value record = woken["exploration"]["room_resolution"];
  EXPECT_EQ(record["encounter_id"], "encounter_ch1_goblin_queue");
  EXPECT_EQ(record["status"], "preparation");
  EXPECT_EQ(record["player_text"], PlayerText::text(room_texts::kAmbushedInBed));
  // Once triggered is set, the same rest goes undisturbed, and 1 plus 333 gives 334.
  rest.set("exploration", "current_floor_graph", "nodes", kRoom, "disguised_rest", "triggered",
           true);
  EXPECT_EQ(choose(rest, "do")["chapter1"]["prince"]["current_hp"], 334);
}

TEST_F(RoomResolverTest, AppliesTheOutcomeOfABattleOnce) {
  const Value chapter = entered(in_room("combat", parsed(R"({"id": "room_ch1_fight",
      "once_per_run": true, "options": [{"id": "fight", "victory_text_id": "text_won",
      "victory_effects": [{"type": "add_pending_gold", "amount": 50},
                          {"type": "recover_stamina", "amount": 4}]}]})")));
  RngService rng(kSeed);
  // Takes the chapter as an argument, so the outcome can be applied to the fresh room or to one
  // that is settled already.
  const auto settle = [&](const Value& before, bool victory) {
    return RoomResolver::apply_battle_outcome(content(), rng, before, before["exploration"],
                                              victory);
  };
  const Value won = settle(chapter, true);
  // The 50 gold among the victory effects are not added here, while the stamina rises from 10 to
  // 14.
  EXPECT_EQ(won["exploration"]["pending_loot"]["gold"], 0);
  EXPECT_EQ(won["exploration"]["stamina"]["current"], 14);
  EXPECT_EQ(won["player_text_id"], "text_won");
  // The record stays in place after the outcome, so later steps can still read it.
  EXPECT_EQ(won["exploration"]["room_resolution"], chapter["exploration"]["room_resolution"]);
  const Value again = settle(won["chapter1"], true);
  EXPECT_TRUE(again.flag("idempotent"));
  EXPECT_EQ(again["chapter1"], won["chapter1"]);
  // The repeat is recognised by its outcome as well: a defeat after the victory isn't taken for
  // the same call.
  EXPECT_FALSE(settle(won["chapter1"], false).flag("idempotent"));
  // A room that is open once in a run is used up by a defeat too.
  EXPECT_EQ(settle(chapter, false)["chapter1"]["consumed_room_ids"],
            Value::array({"room_ch1_fight"}));
}

TEST_F(RoomResolverTest, LetsASurvivorHealTheParty) {
  // No room has to be entered for this, because the boon works on the prince and the party alone.
  Value chapter = in_room("entry");
  chapter.set("prince", "max_hp", 80);
  chapter.set("prince", "current_hp", 10);
  chapter.set("party", "hireling", Object{{"max_hp", 50}, {"current_hp", 45}});
  const Value healed = RoomResolver::apply_survivor_boon_recovery(chapter);
  // The prince gains 20, a quarter of his 80. The hireling lacks just 5 of his 50, and the
  // feedback names those 5, not the share that he could have had.
  EXPECT_EQ(healed["chapter1"]["prince"]["current_hp"], 30);
  EXPECT_EQ(healed["feedback"],
            Value::array({Object{{"type", "heal_prince_bp"}, {"amount", 20}},
                          Object{{"type", "heal_active_party_bp"}, {"amount", 5}}}));
}

}  // namespace
