/*
 * Checks the rules of an expedition one by one: entering, moving, fighting, choosing, descending
 * and coming home. A test brings the prince to a known point by letting a player play there, by
 * using a prepared expedition or by writing the chapter by hand, then calls the service and
 * compares the answer's code or document with what the rule demands. The fixture keeps its own
 * copy of the run beside the one the game has saved. Edits go into the copy and replace the saved
 * run, while the service's commands change the saved run and leave the copy behind. Whoever edits
 * after a command must therefore decide whether to fetch the run anew or to start again from the
 * older copy.
 */
#include <gtest/gtest.h>

#include "commands/expedition_player.h"
#include "core/finish.h"
#include "core/loop.h"
#include "core/succeed.h"
#include "services/battles/battle_records.h"
#include "services/documents/chapter_context.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/room_resolver.h"

namespace {

constexpr char kCamp[] = "dungeon_ch1_goblin_camp";
// A passive, not a piece of equipment: one test has it left by the boss, another gives it to the
// prince before he is beaten.
constexpr char kSatchel[] = "upgrade_ch1_endpoint_goblin_escape_pack";

// A prince in front of the goblins' camp, who comes as far as a test needs him.
class ExplorationRulesTest : public testing::Test {
 protected:
  // Opens the goblins' camp and nothing else, on the third day, so that a test for another place
  // meets "locked" unless it sets up a run of its own.
  ExplorationRulesTest() {
    run = played::run_on_day(3);
    run.set("chapter1", "location_id", "map_ch1_wilderness_depths");
    run.set("chapter1", "dungeons", "goblin_unlocked", true);
    game.begin(run);
  }

  // Plays on until something holds of the expedition.
  void play_until(const std::function<bool(const Value& exploration)>& holds) {
    // The fixed seed makes the way there the same each time, so a test can rely on what it finds
    // at its end.
    ExpeditionPlayer player(game, played::kRunSeed, true);
    // The condition is not asked while a receipt waits to be acknowledged or while there is no
    // expedition. It can therefore read the exploration without checking for null, and the test's
    // next command doesn't run into an open receipt.
    player.until = [&](const Value& run) {
      const Value chapter = run["chapter1"];
      return InteractionFeedback::pending(chapter).empty() && chapter["exploration"].is_object() &&
             holds(chapter["exploration"]);
    };
    const Value shown = player.play(kCamp);
    ASSERT_TRUE(shown.flag("ok")) << shown.text("error");
    // Brings the copy up to what was played. Without this the next edit would put the prince back
    // in front of the camp.
    run = game.run();
    // A trip may also end well without the condition ever having held, and then the exploration is
    // gone. An assertion in a helper leaves just the helper, so the test itself runs on after this
    // failure.
    ASSERT_TRUE(run["chapter1"]["exploration"].is_object()) << "he did not get there";
  }
  // Any state will do, so play stops at the first one with an expedition and no receipt open.
  void enter() {
    play_until([](const Value&) { return true; });
  }
  // Stops at a room whose battle is ready but not begun, so that the test itself can start it.
  void play_to_battle() {
    play_until([](const Value& exploration) {
      return exploration["room_resolution"].text("status") == "preparation";
    });
  }
  // Edits chapter1 in the copy and begins the game with the whole copy. What the service has saved
  // since the copy was last fetched is lost by that, which some tests use to start over. Inside,
  // the name means the parameter, not this method.
  void change(const std::function<void(Value& chapter)>& change) {
    run.change("chapter1", change);
    game.begin(run);
  }
  // Replaces the whole field: an object given here takes the place of the old one and is not
  // merged with it.
  void set_exploration(const char* field, const Value& value) {
    change([&](Value& chapter) { chapter.set("exploration", field, value); });
  }
  // Has the battle that is under way end otherwise.
  void end_battle(const Value& result) {
    // Taken from the game, not from the copy, because the battle was started through the service
    // and the copy doesn't know it yet.
    Value record = game.run()["battle_in_progress"];
    record.set("result", result);
    // The record is made anew around the chosen result, while events, final state and the end of
    // the random numbers stay those of the fight that was really simulated. A test can so ask for
    // a victory without depending on who won.
    record = BattleRecords::_make_resolved_record(
        record, Object{{"events", record["events"]},
                       {"final_state", record["final_state"]},
                       {"result", result},
                       {"battle_rng_end", record["battle_rng_end"]}})["record"];
    run = game.run();
    // The record stands in two places, as the battle in progress and among the results under its
    // id. Both get the same one, so that they don't contradict each other.
    run.set("battle_in_progress", record);
    run.set("generated_results", "battles", record.text("battle_id"), record);
    game.begin(run);
  }
  // Pieces made here differ in nothing but their id, so a test that finds one again knows it by
  // that id alone.
  Value piece(const char* id) {
    return Object{{"instance_id", id},
                  {"definition_id", "equipment_ch1_scrap_mail"},
                  {"equipment_slot", "armor"},
                  {"rarity", "common"},
                  {"pending", true}};
  }

  // Stands before the service, which is given pointers to its saves and content: members are made
  // in this order and destroyed in the reverse one.
  TestGame game{"tests/fixtures/campaign"};
  ExplorationService service{&game.saves(), &game.content()};
  Value run;
};

// Reasons are gathered, not cut off at the first, and come in a fixed order joined by commas. The
// camp is unlocked by the fixture, so it lacks the "locked" that the other places show.
TEST_F(ExplorationRulesTest, TellsWhatIsInTheWayOfAnExpedition) {
  change([](Value& chapter) {
    chapter.set("location_id", "map_ch1_temporary_base");
    chapter.set("explored_today", true);
  });
  const Value refused = finish(service.enter(kCamp));
  EXPECT_EQ(refused.text("code"), "entry_unavailable");
  EXPECT_EQ(refused.text("error"), "wrong_location,daily_limit");
  EXPECT_EQ(finish(service.enter("dungeon_ch2_ogre_fortress")).text("error"),
            "unknown_entry,wrong_location,daily_limit,locked");
  const Value entries = finish(service.list_entries())["entries"];
  ASSERT_EQ(entries.size(), 3u);
  EXPECT_EQ(entries[2]["reasons"], Value::array({"wrong_location", "daily_limit", "locked"}));
}

// A floor that cannot be made is found out before anything is paid.
TEST_F(ExplorationRulesTest, StaysWhereHeIsWhenThereIsNoFloorForHim) {
  run = played::run_on_day(9);
  run.change("chapter1", [](Value& chapter) {
    // The boon names a dungeon of the second chapter, and that is what making the first floor
    // fails on, with "boon_region".
    chapter.set("dungeons", "survivor_first_room_boon_dungeon_id", "dungeon_ch2_ogre_fortress");
    chapter.set("location_id", "map_ch2_guild");
    chapter.set("gold", 10);
  });
  game.begin(run);
  // The whole run is compared, so gold taken or a day marked as used would show as well as a
  // half-made expedition.
  const Value before = game.run();
  EXPECT_EQ(finish(service.enter("dungeon_ch2_ogre_fortress")).text("code"), "boon_region");
  EXPECT_EQ(game.run(), before);
  EXPECT_TRUE(finish(service.snapshot()).flag("ok"));
}

TEST_F(ExplorationRulesTest, EndsWhereTheLastStrengthIsSpent) {
  enter();
  const Value exploration = run["chapter1"]["exploration"];
  const std::string here = exploration.text("current_room_instance_id");
  const Value next = exploration["current_floor_graph"]["adjacency"][here][0];
  change([&](Value& chapter) {
    // With one point left, the next step is the one that uses him up. Two pieces are at hand so
    // that one can be kept and one lost.
    chapter.set("exploration", "stamina", "current", 1);
    for (const char* const id : {"equipment/a", "equipment/b"}) {
      chapter.push("exploration", "pending_loot", "equipment_instances", piece(id));
    }
  });
  // The second argument says which room the caller believes him to be in. If it is not the current
  // one the move is refused, and nothing is spent, as the same move succeeds in using up his
  // strength afterwards.
  EXPECT_EQ(finish(service.move_to(next.as_text(), "elsewhere")).text("code"),
            "stale_confirmation");
  const Value tired = finish(service.move_to(next.as_text(), here));
  // The step that exhausts him doesn't take him anywhere: he is still in the old room, with no
  // movement recorded, and has to choose what to save.
  EXPECT_EQ(tired["exploration"]["current_room_instance_id"], here);
  EXPECT_TRUE(tired["exploration"]["movement_history"].empty());
  EXPECT_EQ(tired["exploration"]["blocking_choice"]["reason"], "stamina_exhausted");
  // An id that is not among his finds is refused, and the choice stays open for a proper answer.
  EXPECT_EQ(finish(service.choose_desperate_satchel("equipment/c")).text("code"),
            "satchel_choice_invalid");
  const Value home = finish(service.choose_desperate_satchel("equipment/b"));
  const Value pieces = home["chapter1"]["inventory"]["equipment_instances"];
  EXPECT_EQ(pieces[pieces.size() - 1]["instance_id"], "equipment/b");
  EXPECT_EQ(home["chapter1"]["location_id"], "map_ch1_adventurer_guild");
  const Value receipt = InteractionFeedback::pending(home["chapter1"]);
  // Two pieces found less the one kept leaves one loss to be told.
  EXPECT_EQ(receipt["stamina_losses"].size(), 1u);
  EXPECT_FALSE(receipt.text("protected_name").empty());
}

// It bears the names by which saves know it, and the party stands as it was told to.
TEST_F(ExplorationRulesTest, FightsTheRoomsBattleOnce) {
  play_to_battle();
  // A cell picked by the test, to be found again in the battle's input. The formation knows the
  // prince by his unit id, the battle by his instance id.
  const Value cell = Object{{"row", "back"}, {"column", "right"}};
  change([&](Value& chapter) {
    chapter.set("party", "default_formation", "unit_ch1_prince", cell);
    chapter.set("flags", "next_battle_status_resistance_bonus_bp", 500);
  });
  const Value exploration = run["chapter1"]["exploration"];
  const Value fought = finish(service.start_room_battle());
  ASSERT_TRUE(fought.flag("ok")) << fought.text("error");
  // The floor is padded to four digits here, and the room's instance id ends the name. Saves look
  // battles up by this string, so a change of its form would lose them.
  EXPECT_EQ(fought.text("battle_id"), "battle/" + exploration.text("exploration_id") +
                                          "/floor-0001/" +
                                          exploration.text("current_room_instance_id"));
  const Value record = fought["document"]["battle_in_progress"];
  // The fight is decided as soon as it starts. What remains is its playback, and rewards wait for
  // the call that completes it.
  EXPECT_EQ(record["status"], "resolved");
  bool stands_there = false;
  for (const Value& unit : record["input_snapshot"]["units"]) {
    stands_there |= unit["instance_id"] == "player_prince_001" && unit["position"] == cell;
  }
  EXPECT_TRUE(stands_there);
  // From here the room can neither be fought again nor left, or a bad result could be thrown away
  // for another try.
  EXPECT_EQ(finish(service.start_room_battle()).text("code"), "battle_already_started");
  EXPECT_EQ(finish(service.abandon_room_battle()).text("code"), "room_committed");

  end_battle(Object{{"code", "victory"}});
  const Value won = finish(service.complete_battle_playback());
  ASSERT_TRUE(won.flag("ok")) << won.text("error");
  // The bonus counts for one battle and is used up once that is completed. A second completion
  // fails, so a victory pays once.
  EXPECT_FALSE(won["chapter1"]["flags"].has("next_battle_status_resistance_bonus_bp"));
  EXPECT_FALSE(finish(service.complete_battle_playback()).flag("ok"));
}

// The page before the fight has told what came of a rest that was disturbed.
TEST_F(ExplorationRulesTest, TellsAfterAFightOnlyWhatCameOfIt) {
  play_to_battle();
  int64_t health = 0;
  change([&](Value& chapter) {
    health = chapter["prince"].integer("current_hp");
    chapter.set("interaction_feedback", InteractionFeedback::empty());
    // The receipt is opened with 9 health less than he has, then the health comes back and one
    // experience point is added. With 40 health it would begin at 31, and the fight would seem to
    // have healed him by 9.
    chapter.set("prince", "current_hp", health - 9);
    InteractionFeedback::begin(chapter, "rest");
    chapter.set("prince", "current_hp", health);
    chapter.set("prince", "xp", chapter["prince"].integer("xp") + 1);
  });
  succeed(finish(service.start_room_battle()));
  const Value receipt = game.run()["chapter1"]["interaction_feedback"]["draft"];
  EXPECT_EQ(receipt["title"], "rest");
  // Starting the battle moves the receipt's beginning to the present values, 40 and not 31 in that
  // example, with the new experience counted in. Its title stays.
  EXPECT_EQ(receipt["before"]["hp"], health);
  EXPECT_EQ(receipt["before"]["xp"], run["chapter1"]["prince"]["xp"]);
}

TEST_F(ExplorationRulesTest, LetsHimPrepareAnewForABattleThatCameToNothing) {
  play_to_battle();
  succeed(finish(service.start_room_battle()));
  const Value first = game.run()["battle_in_progress"]["input_snapshot"];
  // A simulation that failed may not pay rewards. The refusal leaves the battle in progress, so
  // the next lines can give it another result.
  end_battle(Object{{"code", "simulation_failed"}, {"grant_rewards", true}});
  EXPECT_EQ(finish(service.complete_battle_playback()).text("code"), "simulation_failure_policy");
  end_battle(Object{{"code", "simulation_failed"},
                    {"restore_prebattle_snapshot", true},
                    {"grant_rewards", false}});
  const Value back = finish(service.complete_battle_playback());
  ASSERT_TRUE(back.flag("battle_retry_ready")) << back.text("error");
  const Value skills = back["chapter1"]["prince"]["equipped_skill_ids"];
  // Skills can be changed again, which shows that the room is back in preparation. The old ones
  // are put back because the second battle's input is compared with the first.
  EXPECT_TRUE(finish(service.set_equipped_skills(Value::array({skills[0]}))).flag("ok"));
  EXPECT_TRUE(finish(service.set_equipped_skills(skills)).flag("ok"));
  succeed(finish(service.start_room_battle()));
  EXPECT_EQ(game.run()["battle_in_progress"]["input_snapshot"], first);
}

// Whoever comes free by a fight would walk with the prince: he hears it together with his victory.
TEST_F(ExplorationRulesTest, TellsWhoHasComeFree) {
  run = played::with_expedition(played::run_on_day(9), game.content(), "dungeon_ch2_ogre_fortress",
                                1);
  change([&](Value& chapter) {
    Value exploration = chapter["exploration"];
    const std::string here = exploration.text("current_room_instance_id");
    // A room that counts as resolved would have nothing more to ask, so the list is emptied before
    // the current room is turned into the prison and begun anew.
    exploration.set("resolved_node_ids", Value::array());
    exploration.change("current_floor_graph", "nodes", here, [&](Value& room) {
      room.set("definition_snapshot",
               game.content().get_definition("rooms", "room_ch2_fort_prison"));
    });
    chapter = RoomResolver::begin(game.content(), chapter, exploration,
                                  ChapterContext::domain(run))["chapter1"];
  });
  succeed(finish(service.choose_room_option("FIGHT")));
  succeed(finish(service.start_room_battle()));
  end_battle(Object{{"code", "victory"}});
  const Value won = finish(service.complete_battle_playback());
  ASSERT_TRUE(won.flag("ok")) << won.text("error");
  const Value receipt = InteractionFeedback::pending(won["chapter1"]);
  EXPECT_EQ(receipt["before"]["free_partners"], Value::array());
  EXPECT_EQ(receipt["after"]["free_partners"], Value::array({"unit_ch2_partner_karl"}));
}

// Levels that a room brings come first, whatever waits in it.
TEST_F(ExplorationRulesTest, ChoosesForHisLevelsBeforeTheBattle) {
  enter();
  const std::string here = run["chapter1"]["exploration"].text("current_room_instance_id");
  // An option made by hand that needs no check, gives experience and leads to a battle, so that
  // both claims on the prince arise from one answer.
  const Value option =
      Object{{"id", "boast"},
             {"check_type", "none"},
             {"battle_encounter_id", "encounter_ch1_event_sorry_robber"},
             {"room_success_effects",
              Value::array({Object{{"type", "add_immediate_xp"}, {"amount", 40}}})}};
  set_exploration("room_resolution", Object{{"schema_version", 1},
                                            {"type", "room_choice"},
                                            {"status", "awaiting_choice"},
                                            {"room_instance_id", here},
                                            {"options", Value::array({option})}});
  const Value boasted = finish(service.choose_room_option("boast"));
  ASSERT_TRUE(boasted.flag("ok")) << boasted.text("error");
  const Value choice = boasted["exploration"]["blocking_choice"];
  // The 40 points are enough for a level, and its choice blocks the room. The battle behind it is
  // refused until the choice is made, then starts as usual.
  EXPECT_EQ(choice["continuation_kind"], "nonbattle_room_complete");
  EXPECT_EQ(finish(service.start_room_battle()).text("code"), "battle_not_ready");
  const Value chosen = finish(service.choose_level_up(choice["candidate_ids"][0].as_text()));
  EXPECT_TRUE(chosen.flag("level_up_complete")) << chosen.text("error");
  EXPECT_TRUE(finish(service.start_room_battle()).flag("ok"));
}

// An artifact has still to be brought home, a passive not. The dragon's tooth is no boss's, and can
// be taken all the same.
TEST_F(ExplorationRulesTest, TakesWhatABossLeaves) {
  enter();
  const auto choice = [](const char* type, const char* candidate) {
    return Object{{"schema_version", 1},
                  {"type", type},
                  {"choice_id", std::string("choice/") + type},
                  {"candidate_ids", Value::array({candidate})},
                  {"selected_id", ""}};
  };
  Value artifact = choice("artifact_end", "artifact_ch1_dragon_tooth");
  // The second choice hangs on the first and comes up when that is answered, so the artifact has
  // to be taken before the passive.
  artifact.set("next_choice", choice("endpoint_passive", kSatchel));
  change([&](Value& chapter) {
    chapter.set("exploration", "blocking_choice", artifact);
    chapter.set(
        "exploration", "room_resolution",
        Object{{"type", "battle"}, {"status", "awaiting_endpoint"}, {"battle_kind", "boss"}});
  });
  EXPECT_EQ(finish(service.choose_endpoint_artifact("choice/other", "artifact_ch1_dragon_tooth"))
                .text("code"),
            "stale_artifact_choice");
  // The same answer is sent twice, as by a repeated tap. The second is accepted and marked as
  // idempotent, though the next choice is already due, and the artifact is still there once.
  for (const bool again : {false, true}) {
    const Value taken = finish(
        service.choose_endpoint_artifact("choice/artifact_end", "artifact_ch1_dragon_tooth"));
    ASSERT_TRUE(taken.flag("ok")) << taken.text("error");
    EXPECT_EQ(taken.flag("idempotent"), again);
    EXPECT_EQ(taken["exploration"]["pending_loot"]["artifact_ids"].size(), 1u);
  }
  const Value done = finish(service.choose_endpoint_passive(kSatchel));
  EXPECT_TRUE(done["chapter1"]["dungeons"].flag("goblin_endpoint_complete"));
  EXPECT_TRUE(done["chapter1"]["prince"]["endpoint_passive_ids"].contains(kSatchel));
  EXPECT_EQ(done["exploration"]["room_resolution"]["status"], "boss_continue");
  // The room of the boss has to be finished before he can go home. The camp is closed after that
  // return, while its endpoint was complete as soon as the passive was chosen.
  succeed(finish(service.finish_endpoint_room()));
  const Value home = finish(service.withdraw());
  EXPECT_EQ(home["exploration_outcome"], "withdrawn") << home.text("error");
  EXPECT_TRUE(home["chapter1"]["dungeons"].flag("goblin_closed"));
  EXPECT_TRUE(home["chapter1"]["inventory"]["artifact_ids"].contains("artifact_ch1_dragon_tooth"));
}

TEST_F(ExplorationRulesTest, CarriesABeatenPrinceHome) {
  enter();
  change([&](Value& chapter) {
    chapter.push("exploration", "pending_loot", "equipment_instances", piece("equipment/a"));
    chapter.set("exploration", "pending_loot", "gold", 12);
    chapter.set("prince", "endpoint_passive_ids", Value::array({kSatchel}));
  });
  // Defeat doesn't end the expedition at once but waits for him to choose the piece he saves.
  // Reporting it again changes nothing.
  EXPECT_TRUE(finish(service.defeat()).flag("defeat_choice_pending"));
  EXPECT_TRUE(finish(service.defeat()).flag("idempotent"));
  const Value home = finish(service.choose_desperate_satchel("equipment/a"));
  EXPECT_EQ(home["exploration_outcome"], "defeated");
  const Value chapter = home["chapter1"];
  // He wakes with three quarters of his health, rounded down: of 50 points, 37.
  EXPECT_EQ(chapter["prince"]["current_hp"], chapter["prince"].integer("max_hp") * 75 / 100);
  EXPECT_EQ(chapter["location_id"], "map_ch1_adventurer_guild");
  EXPECT_TRUE(chapter["exploration"].is_null());
  const std::string told = InteractionFeedback::pending(chapter).text("body");
  EXPECT_NE(told.find("12 "), told.npos) << "He hears what stayed behind: " << told;
}

TEST_F(ExplorationRulesTest, KeepsTheBossFromThoseWhoHaveNotFought) {
  // The fifth floor is the last before the boss. He is put at its exit with every room resolved,
  // so that the number of his victories is the one thing left to stop him.
  run = played::with_expedition(run, game.content(), kCamp, 5);
  change([](Value& chapter) {
    chapter.change("exploration", [](Value& exploration) {
      const Value exit = exploration["exit_node_id"];
      Value all = Value::array();
      for (const std::string& id : exploration["current_floor_graph"]["nodes"].names()) {
        all.push(id);
      }
      exploration.set("current_room_instance_id", exit);
      exploration.set("resolved_node_ids", all);
      exploration.set("current_floor_graph", "nodes", exit.as_text(), "status", "resolved");
      exploration.set("battle_wins", 2);
    });
  });
  const Value refused = finish(service.descend());
  EXPECT_EQ(refused.text("code"), "boss_gate") << refused.text("error");
  // Two victories are too few and three are enough, which fixes the limit from both sides.
  set_exploration("battle_wins", 3);
  const Value boss = finish(service.descend());
  ASSERT_TRUE(boss.flag("floor_generated")) << boss.text("error");
  EXPECT_EQ(boss["exploration"]["current_floor_graph"]["nodes"].size(), 3u);
  EXPECT_EQ(boss["exploration"]["floor_history"].size(), 5u);
}

// A fee is taken before a guard is beaten, and a vendor looks first at who doesn't need him.
TEST_F(ExplorationRulesTest, UsesSuppliesThatHeCanPay) {
  enter();
  const std::string here = run["chapter1"]["exploration"].text("current_room_instance_id");
  const auto offer = [&](const std::string& kind, int64_t stamina) {
    const std::string id = "room_ch1_dungeon_supply_" + kind;
    // The copy is not fetched again between offers, so each begins from the same floor, without
    // gold and without the choice that the last one left open.
    change([&](Value& chapter) {
      chapter.set("gold", 0);
      chapter.set("exploration", "blocking_choice", nullptr);
      chapter.set("exploration", "stamina", "supplies", here, Value::array({id}));
      chapter.set("exploration", "stamina", "current", stamina);
    });
    const Value open = finish(service.open_stamina_supply(id));
    return finish(service.choose_stamina_supply(
        open["exploration"]["blocking_choice"].text("choice_id"), true));
  };
  const int64_t maximum = run["chapter1"]["exploration"]["stamina"].integer("maximum");
  // He has neither need nor gold here, and is told of the first. With 3 stamina the same vendor
  // asks for the gold.
  EXPECT_EQ(offer("vendor", maximum).text("code"), "stamina_full");
  EXPECT_EQ(offer("vendor", 3).text("code"), "insufficient_gold");
  const Value guarded = offer("guarded", 3);
  ASSERT_TRUE(guarded.flag("ok")) << guarded.text("error");
  const Value battle = guarded["exploration"]["room_resolution"];
  // Unlike a room's own battle, this one writes its floor without zeros and ends in the supply's
  // id, so the two can't be confused within one room.
  EXPECT_EQ(battle.text("battle_id"), "battle/" +
                                          run["chapter1"]["exploration"].text("exploration_id") +
                                          "/floor-1/supply/room_ch1_dungeon_supply_guarded");
  EXPECT_EQ(battle.text("player_text"),
            game.content().get_text("text_room_ch1_dungeon_supply_guarded_description"));
  // The supply counts as used when he accepts it, before the guard is fought.
  EXPECT_EQ(guarded["exploration"]["stamina"]["used"].size(), 1u);
  EXPECT_TRUE(finish(service.start_room_battle()).flag("ok"));
}

// Whoever paid the caravan more than he had found would wonder where his gold went.
TEST_F(ExplorationRulesTest, TellsWhatTheWayOutCost) {
  enter();
  change([&](Value& chapter) {
    // Only the receipt of the exit is written, as if 15 gold had been paid there. The message at
    // home must name that sum, in the Chinese text.
    chapter.set("exploration", "exit_points", "receipt", Object{{"gold", 15}});
  });
  const Value home = finish(service.withdraw());
  const std::string told = InteractionFeedback::pending(home["chapter1"]).text("body");
  EXPECT_NE(told.find("15 金"), std::string::npos) << told << home.text("error");
}

// Floors of older games get what floors have now, as soon as anybody looks at them.
TEST_F(ExplorationRulesTest, RepairsAnOlderFloor) {
  enter();
  const Value floor = run["chapter1"]["exploration"];
  // Stamina and hidden room are emptied as if the floor had been made before they existed. The
  // values from before serve as the measure.
  change([](Value& chapter) {
    chapter.set("exploration", "stamina", StaminaRules::empty());
    chapter.set("exploration", "hidden_room", HiddenRoomRules::empty());
  });
  const Value shown = finish(service.snapshot())["exploration"];
  EXPECT_EQ(shown["stamina"]["maximum"], floor["stamina"]["maximum"]);
  EXPECT_TRUE(shown["hidden_room"].flag("initialized"));
  // A look at the floor also saves the repair, so that what is shown and what is kept are the
  // same.
  EXPECT_EQ(game.run()["chapter1"]["exploration"], shown);
}

// Whoever only looks is answered meanwhile, with what was saved last.
TEST_F(ExplorationRulesTest, LetsNobodyInBetween) {
  enter();
  Value home;
  const TaskOwner screen;
  // Somebody else is at the files, so that the prince has to wait.
  start(&screen, game.saves().save("run", game.run(), "queue_pause"));
  const auto leave = [&]() -> Task<> { home = co_await service.withdraw(); };
  start(&screen, leave);
  // He is still on his way, so a command that would change the run is turned away as busy, while a
  // snapshot is answered.
  ASSERT_TRUE(home.is_null());
  EXPECT_EQ(finish(service.recover_battle()).text("code"), "command_busy");
  EXPECT_TRUE(finish(service.snapshot()).flag("ok"));
  // Runs the loop until the withdrawal has its answer, with a limit so that a command that hangs
  // fails the test and doesn't stop it for good.
  loop().run_until([&] { return !home.is_null(); }, 10);
  EXPECT_EQ(home["exploration_outcome"], "withdrawn") << home.text("error");
}

}  // namespace
