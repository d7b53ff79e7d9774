// What the pages tell before somebody decides.
#include <algorithm>
#include <map>
#include <ranges>

#include "engine/control/label.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/special_room_kinds.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/saves/testing/played.h"
#include "services/text/player_text.h"
#include "services/world/location_service.h"
#include "ui_dev/game_screen/game_screen_fixture.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using PaperForesightTest = GameScreenFixture;

// These names stand for text ids, not for wording. A check passes the id with the values that go
// into the text, as in player_.sees(kOpensOnDay, {9}), so rewording a text alone doesn't break it.
constexpr char kWayOut[] = "text_code_ui_map_panel_way_out";
constexpr char kEvening[] = "text_code_ui_place_words_evening";
constexpr char kFightTonight[] = "text_code_ui_place_words_fight";
constexpr char kFightOutside[] = "text_code_ui_place_words_fight_outside";
constexpr char kToEvening[] = "text_code_ui_place_words_time_to_evening";
constexpr char kToFight[] = "text_code_ui_place_words_time_to_fight";
constexpr char kPays[] = "text_code_ui_service_dialog_15e0a9d62329";
constexpr char kGrows[] = "text_code_ui_service_dialog_grows";
constexpr char kTeaches[] = "text_code_ui_service_dialog_teaches";
constexpr char kChoosePartner[] = "text_code_ui_receipt_dialog_choose_partner";
constexpr char kNewestLast[] = "text_code_ui_gear_tab_newest_last";
constexpr char kRelicCounts[] = "text_code_ui_phase7_ui_relic_counts";
constexpr char kRelicIsLast[] = "text_code_ui_phase7_ui_relic_is_last";
constexpr char kFightBehind[] = "text_code_ui_map_panel_fight";
constexpr char kOneLesson[] = "text_service_one_lesson_a_day";
constexpr char kHirePrice[] = "text_code_ui_service_dialog_829944cddd12";
constexpr char kTakesPlace[] = "text_service_takes_hirelings_place";
constexpr char kReplaces[] = "text_code_ui_service_dialog_aa9ea52fcebb";
constexpr char kTime[] = "text_code_ui_place_words_e0b680b7611e";
constexpr char kOpensOnDay[] = "text_code_ui_place_words_opens_on_day";
constexpr char kNothingForIt[] = "text_code_ui_room_choices_nothing_for_it";
constexpr char kEnhance[] = "text_code_service_special_room_exchange_9f1ba4301ee1";
constexpr char kPurse[] = "text_code_ui_room_choices_purse";
constexpr char kNoGold[] = "text_code_ui_place_words_cdd41666be43";
constexpr char kGrowthComesLate[] = "text_code_ui_phase7_ui_growth_comes_late";
constexpr char kOneMoreBattle[] = "text_code_ui_phase7_ui_one_more_battle";

// Turns an unknown room next to the prince into each kind in turn and presses it on the map. The
// definition is the same in all three rounds, so any difference in what is told comes from
// room_kind: a way out has words of its own instead of the room's preview, and a fight is
// announced in addition to it.
TEST_F(PaperForesightTest, ADoorTellsWhatIsBehindIt) {
  for (const std::string kind : {"event", "combat", "exit_point"}) {
    const bool is_way_out = kind == "exit_point";
    std::string room_id;
    open("floor", [&](SampleServices& services) {
      const Value expedition = services.run["chapter1"]["exploration"];
      const Value known = expedition["discovered_node_ids"];
      const Value here = expedition["current_room_instance_id"];
      for (const Value& edge : expedition["current_floor_graph"]["edges"]) {
        const Value next = edge["from"] == here ? edge["to"] : edge["from"];
        // An edge may name the prince's room at either end, so the neighbour is whichever end he
        // isn't at. Known rooms are passed over, as the test is about doors he hasn't opened.
        if ((edge["from"] == here || edge["to"] == here) && !known.contains(next)) {
          room_id = next.as_text();
        }
      }
      services.run.change("chapter1", "exploration", [&](Value& trip) {
        trip.change("current_floor_graph", "nodes", [&](Value& nodes) {
          nodes.set(room_id, "room_id", "room_ch1_special_balance");
          nodes.set(room_id, "room_kind", kind);
        });
      });
    });
    // The map's controls are named after room ids with the slash replaced, so the id can't be
    // pressed as it stands.
    std::ranges::replace(room_id, '/', '_');
    EXPECT_TRUE(player_.press(room_id)) << player_.read();
    wait();
    EXPECT_TRUE(player_.sees(is_way_out ? kWayOut : "text_room_ch1_special_balance_preview"))
        << player_.read();
    EXPECT_EQ(player_.sees(kFightBehind), kind == "combat") << player_.read();
  }
}

// What is told of somebody before a fight.
std::string about(const Node& preview, const std::string& name) {
  for (const auto& child : preview.children()) {
    const auto* const label = dynamic_cast<const Label*>(child.get());
    // A label with the bare name has no line break and is passed over; what is wanted is the one
    // where more lines follow the name. If there is none, the empty result makes each search for a
    // status word fail.
    if (label && label->text().starts_with(name) && label->text().find('\n') != std::string::npos) {
      return label->text();
    }
  }
  return "";
}

TEST_F(PaperForesightTest, EachWayOutIsToldInItsOwnWords) {
  // Every kind is checked against every other, so a page fails both when it lacks its own words
  // and when it shows those of another way out.
  for (const std::string_view kind : ExplorationExitRules::KINDS) {
    open("exit_" + std::string(kind));
    for (const std::string_view other : ExplorationExitRules::KINDS) {
      const std::string words = "text_code_ui_withdraw_dialog_" + std::string(other);
      EXPECT_EQ(player_.sees(words), kind == other) << other << " at " << player_.read();
    }
  }
}

// Nobody is stunned, wounded or weakened by an enemy whose preview hasn't said so.
TEST_F(PaperForesightTest, WhoeverMeetsAnEnemyIsToldWhatHisBlowsBring) {
  // Word stems rather than whole sentences: "weak" is found in "weakened" as well as in
  // "weakness", and "stun" in "stunned".
  const struct {
    const char* language;
    std::map<std::string, std::string> words;
  } kCases[] = {{"zh", {{"stun", "晕"}, {"bleed", "流血"}, {"weakness", "虚弱"}}},
                {"en", {{"stun", "stun"}, {"bleed", "bleed"}, {"weakness", "weak"}}}};
  for (const auto& [language, words] : kCases) {
    // The language is set before the page is opened and the previews are built, so names and
    // descriptions are both in the language of the words looked for.
    DisplayLocale::set_language(language);
    open("room_battle");
    const ContentDB& content = game().content;
    for (const Value& encounter : content.get_definitions("encounters")) {
      Column& body = game().dialog()->body;
      // One dialog serves all encounters. Without clearing it, about() could find the label of an
      // enemy from an earlier preview and hide that this one says nothing.
      body.clear();
      add_enemy_preview(game(), body, encounter.text("id"), "normal");
      for (const Value& member : encounter["members"]) {
        const std::string unit = member.text("unit_id");
        const std::string told = about(body, PlayerText::resolve(game().name_of("units", unit)));
        for (const Value& skill : content.get_definition("units", unit)["skill_priority"]) {
          for (const Value& effect :
               content.get_definition("skills", skill.as_text())["status_effects"]) {
            // Follows each enemy from its skills to the statuses they bring. at() throws for a
            // status that has no word in the table, so a new one can't slip through unchecked; it
            // needs an entry for both languages.
            EXPECT_NE(told.find(words.at(effect.text("status"))), std::string::npos)
                << unit << ": " << told;
          }
        }
      }
    }
  }
}

// Whoever stands at a fork could not choose otherwise.
TEST_F(PaperForesightTest, NoTwoDoorsOfADungeonSayTheSame) {
  open("map");
  const ContentDB& content = game().content;
  for (const Value& dungeon : content.get_definitions("dungeons")) {
    if (!dungeon.has("special_room_pool_ids")) continue;
    std::map<std::string, std::string> signs;
    // Signs are collected over both lists of a dungeon together, because rooms of either may stand
    // side by side at a fork. The map is new for each dungeon, so two dungeons may share a sign.
    for (const char* const list : {"room_ids", "special_room_pool_ids"}) {
      for (const Value& id : dungeon[list]) {
        const Value room = content.get_definition("rooms", id.as_text());
        // A disguised room is left out before its sign is noted, so it may look like another one.
        if (room.text("special_room_kind") == SpecialRoomKinds::DISGUISED) continue;
        const std::string sign = content.get_text(room.text("preview_text_id"));
        EXPECT_NE(sign, "") << id.as_text();
        EXPECT_NE(sign, content.get_text(room.text("description_text_id"))) << id.as_text();
        // emplace() keeps the first room with a sign and hands it back when the sign comes again.
        // That is a failure unless it is the same room, which may stand in both lists.
        const auto [other, is_new] = signs.emplace(sign, id.as_text());
        EXPECT_TRUE(is_new || other->second == id.as_text())
            << id.as_text() << " and " << other->second;
      }
    }
  }
}

TEST_F(PaperForesightTest, WhoeverSpendsHisLastTimeIsToldWhatComesThen) {
  // Cost 0 means that the price is read from the content, and an empty evening text means that the
  // page isn't checked for one. Example: move costs 3, so with 3 left on day 6 it tells of the
  // evening, with 3 left on day 7 of the fight, and with 4 left of neither.
  const struct {
    const char* page;
    int64_t cost;
    const char* evening;
    const char* fight;
  } kCases[] = {{"move", 3, kEvening, kFightTonight},
                {"entry", 10, "", kFightOutside},
                {"service", 0, kToEvening, kToFight},
                {"npc", 0, kToEvening, kToFight}};
  for (const auto& [page, page_cost, evening, fight] : kCases) {
    for (const int64_t day : {6, 7}) {
      for (const int64_t left : {0, 1}) {
        // A copy for each round, since the callback may fill it in. open() has run the callback by
        // the time the checks below read it.
        int64_t cost = page_cost;
        open(page, [&, day = day, left = left](SampleServices& services) {
          if (cost == 0)
            cost = services.content()
                       .get_definition("services", "service_ch1_settlement_meal")
                       .integer("time_cost");
          services.run.set("chapter1", "day", day);
          // left is what remains after paying: 0 makes this the last time of the day, 1 leaves
          // some over and must silence both warnings.
          services.run.set("chapter1", "time_current", cost + left);
        });
        const std::string shown = player_.read();
        const bool is_last = left == 0;
        if (*evening) {
          EXPECT_EQ(player_.sees(evening, {cost}), is_last && day == 6) << page << day << shown;
        }
        EXPECT_EQ(player_.sees(fight, {cost}), is_last && day == 7) << page << day << shown;
      }
    }
  }
}

// Learning works in two ways here. Hearn's better shot takes the place of the old one, so just one
// of the two texts is shown; Ailin's second skill comes on top of her first, which stays on the
// page in both rounds.
TEST_F(PaperForesightTest, TheTacticsTableTellsWhatEachCompanionHasLearned) {
  constexpr char kShot[] = "text_skill_ch1_hearn_precision_shot_help";
  constexpr char kBetterShot[] = "text_skill_ch1_hearn_precision_shot_enhanced_help";
  constexpr char kStitches[] = "text_skill_ch1_ailin_mending_hands_help";
  constexpr char kBandage[] = "text_skill_ch1_ailin_emergency_hemostasis_help";
  for (const bool has_learned : {false, true}) {
    open("tactics_table", [&](SampleServices& services) {
      for (const char* const id : {"unit_ch1_partner_hearn", "unit_ch1_partner_ailin"}) {
        services.run.set("chapter1", "party", "recruited_partners", id, "recruited", true);
      }
      // Hearn has learned at state 4 and Ailin at 5. The other round sets each one step lower, so
      // the test fails if either threshold moves.
      services.run.set("chapter1", "series", "hearn", "state", has_learned ? 4 : 3);
      services.run.set("chapter1", "series", "ailin", "state", has_learned ? 5 : 4);
    });
    EXPECT_EQ(player_.sees(kShot), !has_learned) << player_.read();
    EXPECT_EQ(player_.sees(kBetterShot), has_learned) << player_.read();
    EXPECT_TRUE(player_.sees(kStitches)) << player_.read();
    EXPECT_EQ(player_.sees(kBandage), has_learned) << player_.read();
  }
}

TEST_F(PaperForesightTest, WhatIsOfferedSaysWhatOneGetsForIt) {
  open("location_camp");
  // The line break belongs to the check: the word for rest must be followed by another line and
  // not stand alone.
  EXPECT_TRUE(player_.sees("休息\n")) << player_.read();
  open("npc_clerk");
  EXPECT_TRUE(player_.sees(kPays, {24})) << player_.read();
  open("service");
  game().turn_to("npc");
  wait();
  const std::string skill = PlayerText::text("text_skill_ch1_prince_lacerate");
  EXPECT_TRUE(player_.sees(kTeaches, {skill})) << player_.read();
  EXPECT_TRUE(player_.sees(kGrows, {1})) << player_.read();

  open("hirelings");
  for (const char* const who : {"swordsman", "spearman", "archer"}) {
    const std::string about =
        PlayerText::text("text_service_ch1_guild_hire_" + std::string(who) + "_description");
    // Looks for the part of the description behind its first blank line. These texts need such a
    // blank line, as the search would otherwise not start where a part begins.
    EXPECT_TRUE(player_.sees(about.substr(about.find("\n\n") + 2))) << player_.read();
  }
}

// Only one can be paid at a time.
TEST_F(PaperForesightTest, WhoeverHiresASecondIsToldThatTheFirstGoes) {
  // A hireling without health doesn't count as company any more. With current_hp 0 the page says
  // nothing of him, with 40 it says whose place would be taken.
  const std::string archer = "unit_ch1_hireling_archer";
  for (const int64_t health : {0, 40}) {
    open("hirelings", [&](SampleServices& services) {
      services.run.set("chapter1", "party", "hireling",
                       Object{{"unit_id", archer}, {"current_hp", health}});
    });
    const std::string name = PlayerText::text("text_" + archer);
    EXPECT_EQ(player_.sees(kTakesPlace, {name}), health > 0) << player_.read();
  }
}

// Once is enough, and nobody goes home because he is asked himself.
TEST_F(PaperForesightTest, WhoWouldGoHomeIsToldOnceAndOnlyByTheOthers) {
  // The page offers the archer. A hired spearman would have to go, and kReplaces says so; if the
  // archer himself is hired, nobody is replaced. kTakesPlace must be absent in both rounds, or the
  // same thing would be told twice.
  for (const std::string hired : {"unit_ch1_hireling_spearman", "unit_ch1_hireling_archer"}) {
    open("hire", [&](SampleServices& services) {
      services.run.set("chapter1", "party", "hireling",
                       Object{{"unit_id", hired}, {"current_hp", 40}});
    });
    EXPECT_EQ(player_.sees(kReplaces), hired != "unit_ch1_hireling_archer") << player_.read();
    EXPECT_FALSE(player_.sees(kTakesPlace, {PlayerText::text("text_" + hired)})) << player_.read();
  }

  open("talk_clerk");
  const std::string line = TextFormat::fill(PlayerText::text(kTakesPlace),
                                            {PlayerText::text("text_unit_ch2_hireling_archer_b")});
  const std::string page = player_.read();
  int told = 0;
  // Counts how often the line stands on the page. Each search starts one byte behind the last hit,
  // so the loop moves on and ends when find() gives npos.
  for (size_t at = page.find(line); at != page.npos; at = page.find(line, at + 1)) ++told;
  EXPECT_EQ(told, 2) << page;
}

TEST_F(PaperForesightTest, ADungeonThatHasClosedHasNoPriceAnyMore) {
  for (const bool is_closed : {false, true}) {
    open("location_border_guild", [&](SampleServices& services) {
      // Both are closed together, because the check looks for a price on the whole page. If one
      // stayed open at the same price, its text would be found and taken for the other's.
      services.run.set("chapter2", "fortress", "closed", is_closed);
      services.run.set("chapter2", "abbey", "closed", is_closed);
    });
    const Value time = game().model["entries"][0]["time_cost"];
    EXPECT_EQ(player_.sees(kTime, {time}), !is_closed) << player_.read();
  }
}

// However much of the day is left.
TEST_F(PaperForesightTest, ASecondTripOnOneDayIsNoQuestionOfTime) {
  // The trip of the day is used up while some time is left. The page must give the daily limit as
  // its reason and must not blame the time as well.
  open("location_border_guild", [](SampleServices& services) {
    services.run.set("chapter1", "explored_today", true);
    services.run.set("chapter1", "time_current", 4);
  });
  const std::string shown = player_.read();
  EXPECT_NE(shown.find(PlaceWords::reasons(Value::array({"daily_limit"}))), std::string::npos)
      << shown;
  EXPECT_EQ(shown.find(PlaceWords::reasons(Value::array({"insufficient_time"}))), std::string::npos)
      << shown;
}

TEST_F(PaperForesightTest, ADoorThatIsStillShutSaysWhenItOpens) {
  // On day 8 the abbey is locked and the page names day 9; on day 9 it is unlocked and the hint is
  // gone. The list at the guild and the entry page are checked one after the other, so they can't
  // disagree.
  for (const int64_t day : {8, 9}) {
    open("location_border_guild", [day](SampleServices& services) {
      services.run.set("chapter1", "day", day);
      services.run.set("chapter2", "abbey", "unlocked", day == 9);
    });
    EXPECT_EQ(player_.sees(kOpensOnDay, {9}), day == 8) << player_.read();
    // The entry page shows what state.entry holds, so this is set before turning to it. Index 1 is
    // the abbey in this list.
    game().state.entry = game().model["entries"][1];
    game().turn_to("entry");
    wait();
    EXPECT_EQ(player_.sees(kOpensOnDay, {9}), day == 8) << player_.read();
  }
}

// Whoever has enough with what is in his bag would not see why he can't pay.
TEST_F(PaperForesightTest, GoldFromBelowBuysNothingThere) {
  // Gold found on the way is named apart from what can be spent: with 26 in the bag the text has
  // 300 and 26, not a sum of 326. With nothing found there is nothing to explain, and the line is
  // left out.
  for (const int64_t found : {0, 26}) {
    open("special_room", [&](SampleServices& services) {
      services.run.set("chapter1", "exploration", "pending_loot", "gold", found);
    });
    EXPECT_EQ(player_.sees(kPurse, {300, found}), found > 0) << player_.read();
  }
}

TEST_F(PaperForesightTest, WhatIsLaidOnTheScalesIsNotBought) {
  open("special_balance_sword");
  EXPECT_TRUE(player_.press(PlayerText::text("text_equipment_ch1_goblin_cleaver")))
      << player_.read();
  wait();
  EXPECT_TRUE(player_.press("text_code_ui_room_choices_lay_down")) << player_.read();
}

// Else the page of that trade would be empty.
TEST_F(PaperForesightTest, NobodyWeighsWhatHeHasnt) {
  for (const bool is_worn : {true, false}) {
    open("special_balance", [&](SampleServices& services) {
      services.run.change("chapter1", [&](Value& chapter) {
        chapter.set("inventory", "equipment_instances",
                    Value::array({Object{{"instance_id", "equipment/plate"},
                                         {"definition_id", "equipment_ch1_oathbound_plate"},
                                         {"rarity", "rare"}}}));
        // Wearing is noted by instance id, and an empty id means no armor. The plate is in the
        // inventory in both rounds, so this entry alone decides whether it may be offered for the
        // trade.
        chapter.set("prince", "equipped_instance_ids", "armor", is_worn ? "equipment/plate" : "");
      });
    });
    EXPECT_TRUE(player_.sees(kNothingForIt)) << "he has no two relics of a kind";
    // press() tells whether the button could be pressed. A worn plate can't be given away, so the
    // trade is shut then, and opens once the plate is merely carried.
    EXPECT_EQ(player_.press(kEnhance), !is_worn) << player_.read();
  }
}

// A way out that only says what its tag does looks like a mistake.
TEST_F(PaperForesightTest, MenusHaveWaysOutOfTheirOwn) {
  for (const char* const menu : {"talk_menu", "talk_menu_late"}) {
    open(menu, [](SampleServices& services) { services.run.set("chapter1", "gold", 0); });
    // The texts of the page are read one below the other, so an answer worded like its own tag
    // would show up as the same words on two lines in a row.
    const std::string leave = PlayerText::text(kLeave);
    EXPECT_EQ(player_.read().find(leave + "\n" + leave), std::string::npos) << player_.read();
  }
}

// The bowl has its price where it can be ordered. Before, that would look like one for the
// question.
TEST_F(PaperForesightTest, WhoeverOnlyAsksWhatThereIsPaysNothing) {
  // The first node is the question and the second is where the meal is ordered. Time and gold are
  // looked up in the content, so a new price for the meal doesn't break the check.
  for (const char* const node : {"C2-N-COOK", "cook_menu"}) {
    open("talk_menu", [&](SampleServices& services) {
      services.run.set("chapter2", "world_dialogue", "node_id", node);
    });
    const Value meal = game().content.get_definition("services", "service_ch2_town_meal");
    // The node is wrapped in a string_view because == on two char pointers would compare addresses
    // instead of text.
    EXPECT_EQ(player_.sees(kHirePrice, {meal["time_cost"], meal["gold_cost"]}),
              std::string_view(node) == "cook_menu")
        << player_.read();
  }
}

TEST_F(PaperForesightTest, AFightThatATalkHasComeToBeginsWithTheLastAnswer) {
  open("floor", [](SampleServices& services) {
    services.state.room_panel_open = true;
    // The talk is over and its outcome is a battle that still has to be started. The answer chosen
    // last is kept in selected_option_snapshot, and its label has to be on the page.
    services.run.set(
        "chapter1", "exploration", "room_resolution",
        Object{{"type", "battle"},
               {"chapter2_dialogue", true},
               {"encounter_id", "encounter_ch2_fort_empty_chair"},
               {"selected_option_snapshot", Object{{"label_text_id", "text_c2_d_prison_fight"}}}});
  });
  EXPECT_TRUE(player_.sees("text_c2_d_prison_fight")) << player_.read();
}

TEST_F(PaperForesightTest, TheDoorNamesWhatItHasKept) {
  constexpr char kKept[] = "text_code_ui_main_page_kept_at_door";
  const std::string name = PlayerText::text("text_equipment_ch1_goblin_cleaver");
  for (const char* const piece : {"equipment_ch1_goblin_cleaver", ""}) {
    open("floor", [&](SampleServices& services) {
      services.run.change("chapter1", "exploration", [&](Value& trip) {
        // The prince is put back into the entry room, where the door can be asked about. The empty
        // piece is a payment without equipment, for which no name may be told.
        trip.set("current_room_instance_id", trip["entry_node_id"]);
        trip.set("admission_payment", Object{{"equipment_definition_id", piece}});
      });
    });
    EXPECT_EQ(player_.sees(kKept, {name}), *piece != 0) << player_.read();
  }
}

// Two choices of the same evening would look as if the first press hadn't counted.
TEST_F(PaperForesightTest, TheSecondRewardTellsOfTheFirst) {
  constexpr char kOneMore[] = "text_code_ui_phase7_ui_one_more";
  const std::string name = PlayerText::text("text_upgrade_ch1_might");
  // The first choice of the evening is already in selected_rewards. An empty selected_id names no
  // upgrade, so the line about the first reward has to be missing then.
  for (const char* const id : {"upgrade_ch1_might", ""}) {
    open("milestone_rewards", [&](SampleServices& services) {
      services.cycle.set("campaign_transition", "selected_rewards",
                         Value::array({Object{{"selected_id", id}}}));
    });
    EXPECT_EQ(player_.sees(kOneMore, {name}), *id != 0) << player_.read();
  }
}

// Somebody who can't pay would press in vain, and a second lesson can't be had.
TEST_F(PaperForesightTest, WhatCantBeHadSaysSoBeforeThePress) {
  for (const int64_t gold : {0, 500}) {
    open("hirelings",
         [&](SampleServices& services) { services.run.set("chapter1", "gold", gold); });
    EXPECT_EQ(player_.sees(kNoGold), gold == 0) << player_.read();
    // The price comes from the same service the game asks, and the card is found by its filled-in
    // price text. With gold 0 the card is there to be read but press() fails; with 500 it works.
    const Value price = LocationService::availability(game().content, game().chapter(),
                                                      "service_ch1_guild_hire_archer");
    const std::string card =
        TextFormat::fill(PlayerText::text(kHirePrice), {price["time_cost"], price["gold_cost"]});
    EXPECT_EQ(player_.press(card), gold > 0) << player_.read();
  }
  constexpr char kUsed[] = "service_ch1_base_training";
  // The hint belongs before the first lesson, while it can still change a decision. With one
  // lesson used it is no longer shown.
  for (const int64_t lessons : {0, 1}) {
    open("training_yard", [&](SampleServices& services) {
      services.run.set("chapter1", "daily_service_usage", kUsed, lessons);
    });
    EXPECT_EQ(player_.sees(kOneLesson), lessons == 0) << player_.read();
  }
}

// Whoever joins a prince who has company already doesn't fight before he is chosen.
TEST_F(PaperForesightTest, ANewCompanionHasToBeChosen) {
  constexpr char kKarl[] = "unit_ch2_partner_karl";
  for (const std::string active : {"unit_ch1_partner_hearn", kKarl}) {
    // The receipt tells of the party as it is afterwards, so the companions are set in
    // pending.after and not in the chapter itself. With Hearn active, Karl has to be chosen; if
    // Karl is the active one already, there is nothing to say.
    open("receipt", [&](SampleServices& services) {
      const Value joined = Object{{kKarl, Object{{"recruited", true}}}};
      services.run.set("chapter1", "interaction_feedback", "pending", "after", "party",
                       Object{{"active_partner_id", active}, {"recruited_partners", joined}});
    });
    EXPECT_EQ(player_.sees(kChoosePartner), active != kKarl) << player_.read();
  }
}

// Going back needs no text read to its end, unless that is an answer, too.
TEST_F(PaperForesightTest, OnePressIsEnoughToGoBack) {
  // Pairs a button that goes back with one on the same or another page that decides something.
  // Going to sleep and leaving the demon's contract are answers, so the first press there may not
  // act while the text is still new.
  const struct {
    const char* page;
    const char* button;
    bool is_enough;
  } kCases[] = {{"next_day", kBack, true},
                {"next_day", kSleep, false},
                {"npc", kLeave, true},
                {"demon_contract", kLeave, false}};
  for (const auto& [page, button, is_enough] : kCases) {
    DisplayLocale::set_language("zh");
    open(page);
    // Motion is turned on after opening, so that the text comes in bit by bit and a press can meet
    // it unfinished.
    UiMotion::reduced_motion = false;
    DisplayLocale::set_language("en");  // what he has read is a new text again
    game().redraw();
    frames(2);
    const std::string shown = game().state.page;
    // Empties what has been sent so far, so that the check below sees nothing but the result of
    // the press.
    sent();
    game().redraw();
    frames(2);
    EXPECT_TRUE(player_.press(button)) << page;
    // Going back may either send a command or just turn the page, so both count as having acted.
    const bool has_acted = !sent().empty() || game().state.page != shown;
    EXPECT_EQ(has_acted, is_enough) << page << " " << button;
  }
}

// Whoever stops the prince wants an answer. Where only one is left, it decides nothing.
TEST_F(PaperForesightTest, OnePressIsEnoughForTheOnlyAnswer) {
  // Leaving is pressed at both nodes. At first_paid it is the only answer and acts at once; at
  // C2-E-COACH the first press sends nothing. The first pair is written out because the type of
  // the list is taken from it.
  for (const auto& [node, is_enough] : {std::pair{"first_paid", true}, {"C2-E-COACH", false}}) {
    DisplayLocale::set_language("zh");
    open("map", [node = node](SampleServices& services) {
      // The whole run is replaced first, since the talk below takes its location from it. Day and
      // place of the talk have to match the run's.
      services.run = played::run_on_day(9);
      services.run.set("chapter2", "intro_seen", true);
      services.run.set("chapter2", "world_dialogue",
                       Object{{"root_id", node},
                              {"node_id", node},
                              {"mandatory", true},
                              {"day", 9},
                              {"location_id", services.run["chapter1"]["location_id"]}});
    });
    UiMotion::reduced_motion = false;
    DisplayLocale::set_language("en");  // what he has read is a new text again
    game().redraw();
    frames(2);
    sent();
    game().redraw();
    frames(2);
    EXPECT_TRUE(player_.press(kLeave)) << player_.read();
    EXPECT_EQ(!sent().empty(), is_enough) << node;
  }
}

TEST_F(PaperForesightTest, WhoeverSwapsIsToldWhatBothThingsDo) {
  open("special_balance_relic");
  // The trade is read from the room itself: item_id is the relic given away and reward.id the one
  // received. Both descriptions have to be on the page after the press.
  const Value trade = game().expedition()["room_resolution"]["options"][0];
  EXPECT_TRUE(player_.press("[C] " + PlayerText::text("text_artifact_ch1_oak_seed")));
  wait();
  for (const Value& relic : {trade["item_id"], trade["reward"]["id"]}) {
    EXPECT_TRUE(player_.sees(game().description_of("artifacts", relic.as_text())))
        << player_.read();
  }
}

TEST_F(PaperForesightTest, ABagWithTwoPagesTellsWhereTheNewestIs) {
  // A page holds 12 pieces, so the 13th opens a second one and the hint about the order begins to
  // matter. The pieces share a definition but have ids of their own, which keeps them apart in the
  // bag.
  for (const int pieces : {12, 13}) {
    open("character_gear", [&](SampleServices& services) {
      Value things = Value::array();
      for (int i = 0; i < pieces; ++i) {
        things.push(Object{{"instance_id", "thing/" + std::to_string(i)},
                           {"definition_id", "equipment_ch1_goblin_cleaver"}});
      }
      services.run.set("chapter1", "inventory", "equipment_instances", things);
    });
    EXPECT_EQ(player_.sees(kNewestLast), pieces == 13) << player_.read();
  }
}

TEST_F(PaperForesightTest, ChoicesAfterTheLastVictorySayWhatTheyAreWorth) {
  // Cycle 3 is the last that brings rewards to be weighed with care: growth comes too late and a
  // relic is the last one. In cycle 4 both choices are told of one more battle instead, and a
  // relic can be taken along.
  for (const int64_t cycle : {3, 4}) {
    for (const bool is_growth : {true, false}) {
      open("milestone_rewards", [&](SampleServices& services) {
        services.cycle.set("campaign_transition", "milestone_day", 21);
        services.cycle.set("campaign_transition", "working_run", Object{{"cycle_number", cycle}});
        // Returning here leaves the sample's own choice, which is one of growth. Otherwise the
        // choice is turned into a relic with a single candidate.
        if (is_growth) return;
        services.cycle.set("campaign_transition", "choice", "type", "chapter3_final_artifact");
        services.cycle.set("campaign_transition", "choice", "candidate_ids",
                           Value::array({"artifact_ch1_oak_seed"}));
      });
      EXPECT_EQ(player_.sees(kOneMoreBattle), cycle == 4) << player_.read();
      EXPECT_EQ(player_.sees(kGrowthComesLate), cycle == 3 && is_growth) << player_.read();
      EXPECT_EQ(player_.sees(kRelicIsLast), cycle == 3 && !is_growth) << player_.read();
      // What a relic counts is told in both cycles, but not for growth.
      EXPECT_EQ(player_.sees(kRelicCounts, {LegacyProgress::PER_ARTIFACT}), !is_growth);
      if (is_growth) continue;
      EXPECT_TRUE(player_.press("[C] " + PlayerText::text("text_artifact_ch1_oak_seed")));
      EXPECT_EQ(player_.sees(kTakeAlong), cycle == 4) << "nobody goes on with it\n"
                                                      << player_.read();
    }
  }
}

}  // namespace
