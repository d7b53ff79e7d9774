#include <algorithm>
#include <map>
#include <tuple>

#include "core/disk_files.h"
#include "core/interaction_metrics.h"
#include "core/json.h"
#include "services/documents/interaction_feedback.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/room_search_rules.h"
#include "services/saves/testing/played.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/player_text.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/texture_budget.h"
#include "ui_dev/boot_loading_screen.h"
#include "ui_dev/game_screen/game_screen_fixture.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using PaperPagesTest = GameScreenFixture;

constexpr char kMenu[] = "text_code_ui_main_page_4ce4cafdd056";
constexpr char kPrice[] = "text_code_service_exploration_exit_rules_399fbe6726c8";
constexpr char kPursued[] = "text_code_ui_next_day_dialog_16da4020196d";
constexpr char kNightHeals[] = "text_code_ui_next_day_dialog_3b8761bb7221";
constexpr char kThreeWinsFirst[] = "text_code_service_exploration_service_57c93ddcbc0a";
constexpr char kClosed[] = "text_code_service_exploration_exit_rules_f05e9219c111";
constexpr char kNoRoom[] = "text_code_ui_saved_response_e8e9acbf3e48";
constexpr char kRunUnread[] = "text_code_ui_game_screen_commands_2f630206a4cb";
constexpr char kNewCycle[] = "text_code_ui_title_page_new_cycle";
constexpr char kStrongerCycle[] = "text_code_ui_title_page_stronger_cycle";
constexpr char kNoGold[] = "text_code_ui_place_words_cdd41666be43";
constexpr char kNothingLeft[] = "text_code_ui_room_dialog_b1c5418d68d1";
constexpr char kSearchCost[] = "text_code_ui_main_page_3079c4d919de";
constexpr char kLastSearch[] = "text_code_ui_main_page_976e85c3d83f";
constexpr char kLastStep[] = "text_code_ui_map_panel_f155251b109c";
constexpr char kHealed[] = "text_code_ui_end_of_run_dialogs_healed";
constexpr char kLastWound[] = "text_code_ui_revive_dialog_last_wound";
constexpr char kBesideYou[] = "text_code_ui_place_words_beside_you";
constexpr char kTooHurt[] = "text_code_ui_place_words_too_hurt";
constexpr char kBeggar[] = "text_code_ui_location_dialog_e3af1d83e0fb";
constexpr char kHalfDragon[] = "text_code_ui_location_dialog_8563e744650d";
constexpr char kTalkTo[] = "text_code_ui_move_dialog_talk_to";
constexpr char kWayIn[] = "text_code_ui_room_dialog_9b334cd62942";
constexpr char kFromAbove[] = "text_code_ui_room_dialog_from_above";
constexpr char kWayUp[] = "text_code_service_player_interaction_projection_way_up";
constexpr char kFormation[] = "text_code_ui_room_dialog_f3e8a48aa011";
constexpr char kLaidAnew[] = "text_code_ui_start_draft_laid_anew";
constexpr char kChooseSkill[] = "text_code_ui_receipt_dialog_079bd7ad16d0";
constexpr char kNightFalls[] = "text_code_ui_receipt_dialog_a56ff9b74814";
constexpr char kDaysLeft[] = "text_code_ui_game_screen_f5db59b87b74";
constexpr char kHealthLeft[] = "text_code_ui_end_of_run_dialogs_5684b283cc59";
constexpr char kNothingSpent[] = "text_code_ui_phase7_ui_2b024fd552bf";
constexpr char kOwned[] = "text_code_ui_character_dialog_44ef666b3d15";
constexpr char kDoubleLater[] = "text_code_ui_phase7_ui_9b2156cb4858";
constexpr char kSellSelected[] = "text_code_ui_equipment_batch_panel_77e9d4005630";
constexpr char kSelect[] = "text_code_ui_equipment_batch_panel_c11330b85234";
constexpr char kSelectAll[] = "text_code_ui_equipment_batch_panel_137fb1c9ccee";
constexpr char kSellOne[] = "text_code_ui_equipment_batch_panel_5e40a028c45c";
constexpr char kSell[] = "text_code_ui_equipment_batch_panel_75c59b86251b";

// What a press on each page sends.
TEST_F(PaperPagesTest, APressSendsItsCommand) {
  const struct {
    const char* page;
    const char* button;
    const char* command;
  } kCases[] = {
      {"next_day", kSleep, "Chapter1Service.next_day"},
      {"next_day", kBack, ""},
      {"journal", kCloseJournal, ""},
      {"move", kTravel,
       R"(Chapter1Service.confirm_move "map_ch1_refugee_settlement" "map_ch1_temporary_base" 3)"},
      {"receipt", kGoOn, R"(Chapter1Service.acknowledge_result "feedback/1")"},
      {"intro", kSkipIntro, "Chapter1Service.complete_intro"},
      {"error", kLookAgain, ""},
      {"day7_pursuer", kFight, "Chapter1Service.start_day7_pursuer"},
      {"revive", kLetItFall,
       R"(MetaCycleService.command "revive_decline" {"operation_id":"sample/revive-decline/1","expected_revision":1})"},
      {"entry", kGoIn, R"(ExplorationService.enter "dungeon_ch1_goblin_camp")"},
      {"room_battle", kFight, "ExplorationService.start_room_battle"},
      {"room_stairs", kDescend, "ExplorationService.descend"},
      {"demon_contract", kLeave, R"(ExplorationService.choose_demon_contract "choice/1" "leave")"},
      {"exit_stairs", kGoOut, R"(ExplorationService.withdraw "")"},
      {"withdraw", kGoOut, R"(ExplorationService.withdraw "")"},
      {"stamina_intro", kUnderstood, "ExplorationService.acknowledge_dungeon_stamina_intro"},
      {"stamina_loss", kGoOn, ""},
  };
  for (const auto& [page, button, command] : kCases) {
    open(page);
    EXPECT_TRUE(player_.press(button)) << page;
    EXPECT_EQ(sent(), command) << page;
  }
}

TEST_F(PaperPagesTest, NothingIsPaidThatWasNotNamed) {
  open("supply", [](SampleServices& services) {
    services.run.set("chapter1", "exploration", "blocking_choice", "room_id",
                     "room_ch1_dungeon_supply_vendor");
  });
  EXPECT_TRUE(player_.sees(kPrice, {15})) << player_.read();
  const std::string archer = PlayerText::text("text_service_ch1_guild_hire_archer");
  const std::string seed = PlayerText::text("text_artifact_ch1_oak_seed");
  for (const auto& [page, price] : {std::pair{"hirelings", "金币\n" + archer},
                                    {"special_room", "[C] " + seed + "\n42 枚金币"},
                                    {"npc", "消耗3时间  消耗18金币"}}) {
    open(page);
    EXPECT_TRUE(player_.sees(price)) << player_.read();
  }
  open("special_sacrifice", [](SampleServices& services) {
    services.run.change("chapter1", [](Value& chapter) {
      const std::string here = chapter["exploration"].text("current_room_instance_id");
      chapter.set("exploration", "special_rooms", "rooms", here, "rewards", "sacrifice_2",
                  Object{{"kind", "equipment"}, {"id", "equipment_ch1_goblin_cleaver"}});
    });
  });
  EXPECT_TRUE(player_.sees("攻击 +11")) << player_.read();
}

TEST_F(PaperPagesTest, WhatIsLearnedAgainTellsHowFarItGrows) {
  open("choice");
  const std::string shown = player_.read();
  EXPECT_NE(shown.find("灵巧 +3 → +6"), std::string::npos) << shown;
  EXPECT_NE(shown.find("武勇 +1\n"), std::string::npos) << shown;
}

// Three of the four would take the prince beyond what counts.
TEST_F(PaperPagesTest, WhatWouldBeTooMuchIsToldBeforeItIsChosen) {
  DisplayLocale::set_language("en");
  open("choice", [](SampleServices& services) {
    services.run.change("chapter1", [](Value& chapter) {
      chapter.set("prince", "equipped_skill_ids",
                  Value::array({"skill_ch1_prince_deflect_counter"}));
      chapter.set("prince", "demon_blessing_ids", Value::array({"upgrade_ch1_demon_hurry"}));
      chapter.set("prince", "endpoint_passive_ids",
                  Value::array({"upgrade_ch3_endpoint_archive_between_the_lines"}));
      chapter.set("prince", "upgrade_levels",
                  Object{{"upgrade_ch1_light_feet", 3},
                         {"upgrade_ch1_good_eye", 3},
                         {"upgrade_ch1_steady_guard", 1},
                         {"upgrade_ch2_final_offer", 1},
                         {"upgrade_ch3_i_object", 1}});
      chapter.set("world_level_up", "blocking_choice", "candidate_ids",
                  Value::array({"upgrade_ch1_light_feet", "upgrade_ch1_good_eye",
                                "upgrade_ch1_steady_guard", "upgrade_ch1_stubborn"}));
    });
  });
  const std::string page = player_.read();
  for (const char* const limit :
       {"Speed bonus counts up to 60%, and you have 54%.",
        "Critical rate counts up to 60%, and you have 55%. Half of the rest",
        "Defensive skills block up to 80%, and yours come to 75%."}) {
    EXPECT_NE(page.find(limit), page.npos) << limit << page;
  }
  EXPECT_EQ(page.find("Status resistance counts"), page.npos);
}

// Wherever something is offered.
TEST_F(PaperPagesTest, WhoeverIsFastEnoughIsToldSoEverywhere) {
  const struct {
    const char* page;
    void (*offer)(SampleServices& services);
  } kCases[] = {
      {"special_sacrifice",
       [](SampleServices& services) {
         const std::string here =
             services.run["chapter1"]["exploration"].text("current_room_instance_id");
         services.run.set("chapter1", "exploration", "special_rooms", "rooms", here, "rewards",
                          "sacrifice_2",
                          Object{{"kind", "equipment"}, {"id", "equipment_ch1_wolf_pelt"}});
       }},
      {"special_room",
       [](SampleServices& services) {
         services.run.change("chapter1", "exploration", "room_resolution", [](Value& room) {
           room.set("options", 0, "item_id", "artifact_ch2_mule_shoe");
         });
       }},
      {"demon_contract",
       [](SampleServices& services) {
         services.run.set("chapter1", "exploration", "blocking_choice", "candidate_ids",
                          Value::array({"upgrade_ch1_demon_hurry"}));
       }},
      {"milestone_rewards",
       [](SampleServices& services) {
         services.cycle.set("campaign_transition", "choice", "candidate_ids",
                            Value::array({"upgrade_ch2_skipping_rope"}));
         services.cycle.set("campaign_transition", "working_run", services.run);
       }},
  };
  for (const auto& moment : kCases) {
    for (const int64_t level : {1, 4}) {
      open(moment.page, [&](SampleServices& services) {
        services.run.set("chapter1", "prince", "upgrade_levels",
                         Object{{"upgrade_ch1_light_feet", level}});
        services.run.set("chapter1", "prince", "endpoint_passive_ids",
                         Value::array({"upgrade_ch3_endpoint_archive_next_page"}));
        moment.offer(services);
      });
      EXPECT_EQ(player_.sees("速度加成最多算到 60%，你现在有 70%。"), level == 4)
          << moment.page << player_.read();
    }
  }
}

TEST_F(PaperPagesTest, ANewLevelAndAVictoryShowThePrince) {
  for (const auto& [page, shows_him] :
       {std::pair{"choice", true}, {"victory", true}, {"receipt", false}}) {
    open(page);
    EXPECT_EQ(player_.find("Moment") != nullptr, shows_him) << page;
  }
  // Nobody scrolls for a drawing.
  open("victory", [](SampleServices& services) {
    std::string long_story;
    for (int i = 0; i < 300; ++i) long_story += "他们打了很久。";
    services.run.set("chapter1", "interaction_feedback", "pending", "body", long_story);
  });
  EXPECT_FALSE(player_.find("Moment"));
}

TEST_F(PaperPagesTest, WhatGivesStrengthInTheWoodsStandsInTheWoods) {
  for (const auto& [type, dungeon, file] :
       {std::tuple{"wilderness", "", "headpiece-wilderness.png"},
        {"dungeon", "dungeon_ch1_goblin_camp", "stamina-moss.png"}}) {
    open("supply", [type = type, dungeon = dungeon](SampleServices& services) {
      services.run.change("chapter1", "exploration", [&](Value& expedition) {
        expedition.set_all({{"exploration_type", type}, {"dungeon_id", dungeon}});
        expedition.set("blocking_choice", "room_id", "room_ch1_dungeon_supply_moss");
      });
    });
    const auto* const scene = dynamic_cast<PictureView*>(player_.find("SupplyScene"));
    ASSERT_TRUE(scene);
    EXPECT_EQ(scene->shown(), Phase8Art::texture(file));
  }
}

TEST_F(PaperPagesTest, NobodyHasBuiltStairsInTheWoods) {
  for (const auto& [type, title] :
       {std::pair{"wilderness", "塌了一半的山坡"}, {"dungeon", "塌了一半的楼梯"}}) {
    open("exit_stairs", [type = type](SampleServices& services) {
      services.run.set("chapter1", "exploration", "exploration_type", type);
    });
    EXPECT_TRUE(player_.sees(title)) << player_.read();
    const Value expedition = game().expedition();
    const Value exit = Object{{"room_kind", "exit_point"},
                              {"exit_point", ExplorationExitRules::current_exit(expedition)}};
    EXPECT_EQ(PlayerInteractionProjection::visible_room_name(
                  game().content, exit, expedition, expedition.text("current_room_instance_id")),
              title);
  }
}

// Whoever is disturbed has rested for a while.
TEST_F(PaperPagesTest, AFightTellsWhatTheAnswerThatLedToItHasDone) {
  open("room_rest");
  const Value option = game().expedition()["room_resolution"]["options"][0];
  EXPECT_TRUE(player_.press(PlayerText::text(option.text("text_id")))) << player_.read();
  wait();
  EXPECT_FALSE(game().state.before_answer.empty());
  for (const int64_t healed : {0, 12}) {
    open("room_battle", [healed](SampleServices& services) {
      Value before = InteractionFeedback::capture(services.run["chapter1"]);
      before.set("hp", before.integer("hp") - healed);
      services.state.before_answer = before;
    });
    EXPECT_EQ(player_.sees("生命 +12"), healed == 12) << player_.read();
  }
}

// A dungeon's own picture shows its gate, and a room may be anything else.
TEST_F(PaperPagesTest, ARoomWithoutAPictureHasItsDungeonsOrnament) {
  open("room");
  EXPECT_TRUE(shows(game().dialogs, *Phase8Art::texture("headpiece-goblin-camp.png")));
}

// The cook over the mountains is his brother, and so is the one in the city.
TEST_F(PaperPagesTest, PeopleLookAsTheyDoOnThatDay) {
  for (const auto& [page, look] :
       {std::pair{"talk_menu", "speaker_ch2_cook"}, {"talk_menu_late", "speaker_ch3_cook"}}) {
    open(page);
    EXPECT_TRUE(shows(game().dialogs, *Phase8Art::portrait_texture(look))) << page;
  }
}

TEST_F(PaperPagesTest, WhoeverIsOnHisWayDoesNotSeeThePlaceYet) {
  const std::shared_ptr<Picture> luggage = BootLoadingScreen::luggage();
  const std::shared_ptr<Picture> place = Phase8Art::texture(Phase8Art::scene_file("map_ch2_relay"));
  for (const bool is_there : {false, true}) {
    open("talk_on_the_way", [is_there](SampleServices& services) {
      if (is_there) services.run.set("chapter2", "world_dialogue", "root_id", "C2-E-NEWS");
    });
    EXPECT_EQ(shows(game().dialogs, *luggage), !is_there);
    EXPECT_EQ(shows(game().dialogs, *place), is_there);
  }
}

// Also those who are only there for a day, or come up to whoever arrives.
TEST_F(PaperPagesTest, WhoeverSetsOutIsToldWhomHeWillMeet) {
  for (const int64_t day : {1, 2}) {
    open("move", [day](SampleServices& services) {
      services.run.change("chapter1", "flags", "beggar_quest", [day](Value& quest) {
        quest.set("locations", "1",
                  Value::array({"map_ch1_refugee_settlement", "map_ch1_adventurer_guild"}));
        quest.set("appearance_days", "beggar_ch1_1", day);
      });
    });
    EXPECT_EQ(player_.sees(PlayerText::text(kBeggar)), day == 1) << player_.read();
  }
  for (const Value& relics : {Value::array(), Value::array({DragonQuestRules::TOOTH})}) {
    open("move", [&](SampleServices& services) {
      services.run = played::run_on_day(16);
      services.run.set("chapter1", "inventory", "artifact_ids", relics);
      services.state.move.set("target_map_id", "map_ch3_market");
    });
    EXPECT_EQ(player_.sees(PlayerText::text(kHalfDragon)), !relics.empty()) << player_.read();
  }
}

// Whoever has work at two places, or walks with the prince, is at neither before him.
TEST_F(PaperPagesTest, NobodyIsSaidToAwaitThePrinceAtTwoPlaces) {
  const struct {
    const char* place;
    int64_t day;
    bool has_joined;
    const char* name;
    bool is_found_there;
  } kCases[] = {{"map_ch2_pass", 8, false, "赫恩", true},
                {"map_ch2_pass", 8, true, "赫恩", false},
                {"map_ch2_relay", 8, true, "赫恩", false},
                {"map_ch3_gate", 15, true, "赫恩", false},
                {"map_ch3_market", 15, true, "外城工匠", false},
                {"map_ch3_guild", 15, true, "外城工匠", false}};
  for (const auto& tried : kCases) {
    open("move", [&](SampleServices& services) {
      services.run = played::run_on_day(tried.day);
      services.run.change("chapter1", [&](Value& chapter) {
        chapter.set("party", "recruited_partners", "unit_ch1_partner_hearn", "recruited",
                    tried.has_joined);
        chapter.set("series", "hearn", Object{{"state", 3}, {"battle_wins", 2}});
        chapter.set("flags", "hearn_enhancement_selected", true);
      });
      services.state.move.set("target_map_id", tried.place);
    });
    EXPECT_TRUE(player_.sees(tried.name)) << tried.place;
    EXPECT_NE(player_.sees(TextFormat::fill(PlayerText::text(kTalkTo), {tried.name})),
              tried.is_found_there)
        << tried.place << player_.read();
  }
}

// The night behind the pages of the profile has an hourglass for its moon.
TEST_F(PaperPagesTest, NoSandIsLeftOnTheEveningOnWhichItSings) {
  for (const auto& [page, is_evening] : {std::pair{"milestone_rewards", true},
                                         {"chapter2_complete", true},
                                         {"chapter3_complete", true},
                                         {"settlement", true},
                                         {"start_draft", false},
                                         {"settings", false}}) {
    open(page);
    const SandMoon* const moon = moon_in(*stage_.scene());
    ASSERT_TRUE(moon);
    EXPECT_EQ(moon->days_left() == 0, is_evening) << page;
  }
}

// The first room of a floor only is the dungeon's door at the top.
TEST_F(PaperPagesTest, WhoeverHasGoneDownStandsAtTheWayUp) {
  for (const int64_t floor : {1, 2}) {
    open("floor", [floor](SampleServices& services) {
      services.run = played::with_expedition(services.run, services.content(),
                                             "dungeon_ch1_goblin_camp", floor);
      services.state.room_panel_open = true;
    });
    EXPECT_EQ(player_.sees(kWayIn), floor == 1) << player_.read();
    EXPECT_EQ(player_.sees(kFromAbove), floor == 2) << player_.read();
    EXPECT_EQ(player_.sees(kWayUp), floor == 2) << player_.read();
  }
}

TEST_F(PaperPagesTest, WhoGoesToBedOnTheLastDayHearsWhoIsComing) {
  static constexpr char kHearn[] = "unit_ch1_partner_hearn";
  static constexpr char kSpearman[] = "unit_ch1_hireling_spearman";
  for (const int64_t day : {6, 7}) {
    open("next_day", [day](SampleServices& services) {
      services.run.set("chapter1", "day", day);
      services.run.set("chapter1", "party",
                       Object{{"active_partner_id", kHearn},
                              {"recruited_partners", Object{{kHearn, Object{{"current_hp", 62}}}}},
                              {"hireling", Object{{"unit_id", kSpearman}, {"down_today", true}}}});
    });
    EXPECT_EQ(player_.sees(kPursued), day == 7) << day;
    EXPECT_EQ(player_.sees(kBesideYou, {"text_unit_ch1_partner_hearn"}), day == 7) << day;
    EXPECT_EQ(player_.sees(kTooHurt, {"text_unit_ch1_hireling_spearman"}), day == 7) << day;
  }
  for (const int64_t health : {48, 60}) {
    open("next_day", [health](SampleServices& services) {
      services.run.set("chapter1", "day", 7);
      services.run.set("chapter1", "party", "hireling",
                       Object{{"unit_id", kSpearman}, {"current_hp", health}});
    });
    EXPECT_EQ(player_.read().find("（生命 48 / 60）") != std::string::npos, health == 48)
        << player_.read();
  }
}

TEST_F(PaperPagesTest, WhoGoesToBedBeforeTwoFightsHearsOfBoth) {
  const struct {
    int64_t cycle;
    int64_t day;
    bool is_told;
  } kEvenings[] = {{3, 21, false}, {4, 14, false}, {4, 21, true}};
  for (const auto& evening : kEvenings) {
    open("next_day", [&](SampleServices& services) {
      services.run.set("cycle_number", evening.cycle);
      services.run.set("chapter1", "day", evening.day);
    });
    EXPECT_EQ(player_.sees("text_code_ui_place_words_upstairs"), evening.is_told) << evening.day;
  }
}

TEST_F(PaperPagesTest, OnlyWhoeverIsHurtHearsThatTheNightHeals) {
  for (const int64_t wounds : {0, 1}) {
    open("next_day", [wounds](SampleServices& services) {
      const int64_t whole = services.run["chapter1"]["prince"].integer("max_hp");
      services.run.set("chapter1", "prince", "current_hp", whole - wounds);
    });
    EXPECT_EQ(player_.sees(kNightHeals), wounds > 0) << player_.read();
  }
}

// Whoever fights alone has nobody to place, and a table at which one thing is chosen is laid once.
TEST_F(PaperPagesTest, OneIsNotToldWhatOnlySeveralNeed) {
  for (const std::string partner : {"", "unit_ch1_partner_hearn"}) {
    open("room_battle", [&](SampleServices& services) {
      services.run.set("chapter1", "party", "hireling", nullptr);
      services.run.set("chapter1", "party", "active_partner_id", partner);
    });
    EXPECT_EQ(player_.sees(kFormation), !partner.empty()) << player_.read();
  }
  for (const int64_t picks : {1, 2}) {
    open("start_draft", [picks](SampleServices& services) {
      services.cycle.set("start_draft", "pick_count", picks);
    });
    EXPECT_EQ(player_.sees(kLaidAnew), picks > 1) << player_.read();
  }
}

TEST_F(PaperPagesTest, NobodyIsSentWhereHeCannotGo) {
  open("room_stairs_closed");
  EXPECT_TRUE(player_.sees(kThreeWinsFirst, {1})) << player_.read();
  EXPECT_FALSE(player_.press(kDescend));

  // He may have wanted to go down as soon as he came to the stairs.
  const Value stairs = SamplePage::at("room_stairs_closed")->run;
  open("receipt", [&](SampleServices& services) {
    services.answers["Chapter1Service.acknowledge_result"] =
        Object{{"ok", true}, {"document", stairs}, {"continuation", "descend"}};
    services.answers["ExplorationService.descend"] = Object{{"ok", false}, {"document", stairs}};
  });
  EXPECT_TRUE(player_.press(kGoOn));
  wait();
  EXPECT_TRUE(player_.sees(kThreeWinsFirst, {1})) << player_.read();

  open("floor", [](SampleServices& services) {
    services.answers["ExplorationService.move_to"] =
        Object{{"ok", false}, {"code", "special_shop_unavailable"}, {"error", "“关门了。”"}};
  });
  game().send({"ExplorationService.move_to", {"room/market", "room/here"}});
  wait();
  EXPECT_TRUE(player_.sees("“关门了。”")) << player_.read();

  open("exit_rune",
       [](SampleServices& services) { services.run.set("chapter1", "pending_day_end", true); });
  EXPECT_TRUE(player_.sees(kClosed)) << player_.read();
}

TEST_F(PaperPagesTest, ARoomIsDoneWithOnceNothingIsLeftInIt) {
  open("room_quiet");
  EXPECT_TRUE(player_.sees(kNothingLeft)) << player_.read();
  open("room_stairs");
  EXPECT_FALSE(player_.sees(kNothingLeft)) << player_.read();
  open("room_quiet", [](SampleServices& services) {
    const Value trip = services.run["chapter1"]["exploration"];
    services.run.set("chapter1", "exploration", "stamina", "supplies",
                     trip.text("current_room_instance_id"),
                     Value::array({"room_ch1_dungeon_supply_spring"}));
  });
  EXPECT_TRUE(player_.sees("text_room_ch1_dungeon_supply_spring")) << player_.read();
  EXPECT_FALSE(player_.sees(kNothingLeft)) << player_.read();
}

// Whoever comes for Karl when his ticket has run out is told so.
TEST_F(PaperPagesTest, ATalkInARoomKnowsTheDay) {
  for (const int64_t day : {13, 14}) {
    open("room", [day](SampleServices& services) {
      services.run.set("chapter1", "day", day);
      services.run.set("chapter2", "karl", "state", "accepted");
      services.run.set("chapter1", "exploration", "room_resolution",
                       Object{{"type", "room_choice"},
                              {"chapter2_dialogue", true},
                              {"dialogue_node_id", "C2-D-PRISON"},
                              {"text_id", "text_c2_d_prison"}});
    });
    EXPECT_EQ(player_.sees("text_c2_d_prison"), day < 14) << player_.read();
    EXPECT_EQ(player_.sees("text_c2_d_prison_late"), day == 14) << player_.read();
  }
}

// He searches, and goes back to a room that he knows, at once, but not with the last of his
// strength.
TEST_F(PaperPagesTest, NobodyLiesDownUnasked) {
  const auto stand_with = [&](int64_t stamina) {
    open("floor", [=](SampleServices& services) {
      services.run.set("chapter1", "exploration", "stamina", "current", stamina);
    });
  };
  for (const int64_t stamina : {3, 2}) {
    stand_with(stamina);
    EXPECT_TRUE(player_.press(kSearch)) << player_.read();
    EXPECT_EQ(player_.sees(kLastSearch), stamina == 2);
    EXPECT_EQ(sent(), stamina == 3 ? "ExplorationService.search_current_room" : "");
  }
  for (const int64_t stamina : {2, 1}) {
    stand_with(stamina);
    const Value expedition = game().expedition();
    const Value known = expedition["resolved_node_ids"];
    std::string room = known[known.size() - 1].as_text();
    std::ranges::replace(room, '/', '_');
    EXPECT_TRUE(player_.press(room)) << player_.read();
    EXPECT_EQ(player_.sees(kLastStep), stamina == 1);
    EXPECT_EQ(sent().starts_with("ExplorationService.move_to"), stamina == 2);
  }
}

TEST_F(PaperPagesTest, EveryReasonIsTold) {
  const Value reasons = Value::array({"wrong_location", "daily_limit", "insufficient_gold"});
  EXPECT_EQ(PlaceWords::reasons(reasons), "不在这里、今天到此为止、金币不够");
  EXPECT_EQ(PlaceWords::lasting_reasons(reasons), "不在这里、今天到此为止");
  EXPECT_EQ(PlaceWords::present_reasons(reasons), "不在这里、今天到此为止");
  EXPECT_EQ(PlaceWords::present_reasons(Value::array({"insufficient_gold", "same_hireling"})),
            "已经跟着你了");
  EXPECT_EQ(PlaceWords::present_reasons(Value::array({"wrong_location", "insufficient_gold"})),
            "不在这里、金币不够");
  EXPECT_EQ(PlaceWords::reasons(Value::array()), "");
  EXPECT_EQ(PlaceWords::reasons(Value()), "没说为什么");
  DisplayLocale::set_language("en");
  EXPECT_EQ(PlaceWords::reasons(reasons), "Not here, that's all for today, not enough gold");
}

// Whoever can't pay for an answer reads what is missing, wherever he is asked.
TEST_F(PaperPagesTest, APriceThatIsTooHighSaysSo) {
  const struct {
    const char* page;
    void (*ask)(SampleServices& services);
  } kCases[] = {
      {"event", [](SampleServices&) {}},
      {"special_well", [](SampleServices&) {}},
      {"special_sacrifice", [](SampleServices&) {}},
      {"room",
       [](SampleServices& services) {
         const Value room = services.run["chapter1"]["exploration"]["room_resolution"];
         Value option = room["options"][0];
         option.set("gold_cost", 5);
         services.run.set("chapter1", "exploration", "room_resolution", "options",
                          Value::array({option}));
       }},
      {"talk_clerk",
       [](SampleServices& services) {
         services.run.set("chapter2", "world_dialogue", "node_id", "C2-E-SACKS");
       }},
  };
  for (const auto& moment : kCases) {
    for (const int64_t gold : {3, 300}) {
      open(moment.page, [&](SampleServices& services) {
        moment.ask(services);
        services.run.set("chapter1", "gold", gold);
      });
      EXPECT_EQ(player_.sees(kNoGold), gold == 3) << moment.page << "\n" << player_.read();
    }
  }
}

// A floor can be searched once.
TEST_F(PaperPagesTest, WhatWasSearchedHasNoPrice) {
  for (const bool is_searched : {false, true}) {
    open("floor", [=](SampleServices& services) {
      const Value expedition = services.run["chapter1"]["exploration"];
      services.run.set("chapter1", "exploration", "effect_flags",
                       RoomSearchRules::floor_key(expedition), is_searched);
    });
    EXPECT_EQ(player_.sees(kSearchCost, {2}), !is_searched) << player_.read();
  }
}

// He may still ask what it would teach him.
TEST_F(PaperPagesTest, WhoeverCannotPayForALessonReadsSoBeforeHeAsks) {
  for (const int64_t gold : {0, 500}) {
    open("npc_child",
         [gold](SampleServices& services) { services.run.set("chapter1", "gold", gold); });
    EXPECT_EQ(player_.sees(kNoGold), gold == 0) << player_.read();
    EXPECT_TRUE(player_.press("行动")) << player_.read();
  }
}

TEST_F(PaperPagesTest, OnlyWhatIsNewAppearsLetterByLetter) {
  open("map");
  UiMotion::reduced_motion = false;
  game().state.page = "next_day";
  const auto is_writing_anew = [&] {
    game().redraw();
    frames(1);
    return std::ranges::any_of(game().dialog()->body.children(), [](const auto& part) {
      const auto* const speech = dynamic_cast<const UiNarrativeText*>(part.get());
      return speech && speech->is_revealing();
    });
  };
  EXPECT_TRUE(is_writing_anew());
  EXPECT_TRUE(is_writing_anew());  // nobody can have read it yet
  frames(2000);
  EXPECT_FALSE(is_writing_anew());
}

TEST_F(PaperPagesTest, WhoeverIsOutHasNoBagAnyMore) {
  open("receipt", [](SampleServices& services) {
    services.run.set("chapter1", "interaction_feedback", "pending", "before", "pending_loot",
                     Object{{"gold", 19}});
  });
  EXPECT_EQ(player_.read().find("-19"), std::string::npos) << player_.read();
}

TEST_F(PaperPagesTest, ALessonIsToldBesideWhatItHasTaught) {
  constexpr char kLesson[] = "text_service_ch1_base_train_might_result";
  for (const char* const speaker : {"", "speaker_cook"}) {
    open("receipt", [&](SampleServices& services) {
      services.run.change("chapter1", "interaction_feedback", "pending", [&](Value& receipt) {
        receipt.set_all(
            {{"speaker_id", speaker}, {"body", "武勇 4 → 5"}, {"lesson_text_id", kLesson}});
      });
    });
    EXPECT_TRUE(player_.sees(kLesson)) << player_.read();
    EXPECT_TRUE(player_.sees("武勇 4 → 5")) << player_.read();
  }
}

// The bag never held it, so the page of the way home says whose it was: on that trip, and no later.
TEST_F(PaperPagesTest, WhatKarlFoundOnTheWayOutIsToldWithTheLoot) {
  constexpr char kNotice[] = "卡尔把没人翻过的角落翻了一遍，找到了骡夫的鞭子。";
  for (const bool is_new : {true, false}) {
    open("receipt", [&](SampleServices& services) {
      const Value find = Object{{"instance_id", "equipment/karl_loot/exploration/9"},
                                {"definition_id", "equipment_ch2_muleteers_crop"}};
      services.run.set("chapter1", "flags", "karl_loot_notice", kNotice);
      for (const char* const when : {"before", "after"}) {
        if (is_new && std::string_view(when) == "before") continue;
        services.run.push("chapter1", "interaction_feedback", "pending", when, "inventory",
                          "equipment_instances", find);
      }
    });
    const std::string page = player_.read();
    const bool is_told_by_loot = page.find(kNotice) != page.rfind(kNotice);
    EXPECT_EQ(is_told_by_loot, is_new) << page;
  }
}

// Whoever talks first in the morning has nothing to do with it.
TEST_F(PaperPagesTest, ATalkTellsOnlyWhatItsOwnDayHasChanged) {
  const auto talking = [](int64_t day, int64_t time) {
    Value run = played::run_on_day(day);
    run.set("chapter1", "time_current", time);
    run.set("chapter2", "intro_seen", true);
    run.set("chapter2", "world_dialogue",
            Object{{"root_id", "C2-N-KARL"},
                   {"node_id", "C2-N-KARL"},
                   {"day", day},
                   {"location_id", run["chapter1"]["location_id"]}});
    return run;
  };
  for (const int64_t day : {9, 10}) {
    open("map", [&](SampleServices& services) {
      services.run = talking(9, 1);
      services.answers["Chapter1Service.advance_chapter2_dialogue"] =
          Object{{"ok", true}, {"document", talking(day, 30)}};
    });
    game().send({"Chapter1Service.advance_chapter2_dialogue", {"ASK"}});
    wait();
    EXPECT_TRUE(player_.sees("卡尔")) << player_.read();
    EXPECT_EQ(player_.sees("时间 +29"), day == 9) << player_.read();
  }
}

// Nothing else would end a battle that can't be built: it would come back every evening.
TEST_F(PaperPagesTest, AJourneyWhosePursuerCannotBeFoughtCanBeLeft) {
  const Value full_disk = Object{{"error_code", static_cast<int64_t>(FileError::kDiskFull)}};
  for (const Value& trouble : {Value(Object{}), full_disk, Value(Object{{"cause", full_disk}})}) {
    open("day7_pursuer", [&](SampleServices& services) {
      services.run.set("chapter1", "day7_pursuer_state", "battle");
      services.run.set("chapter1", "day7_pursuer_battle_id", "battle/1");
      Value refused = trouble;
      refused.set("ok", false);
      services.answers["Chapter1Service.recover_pending_event_battle"] = refused;
    });
    EXPECT_EQ(player_.press(kToMenu), trouble.empty()) << player_.read();
    wait();
    EXPECT_EQ(player_.press(kLeaveRun), trouble.empty()) << player_.read();
  }
}

// As long as the browser's database takes no change, no run can be loaded either.
TEST_F(PaperPagesTest, AFullDatabaseIsNoUnreadableJourney) {
  const Value full = Object{{"ok", false},
                            {"step", "durability_sync_pending"},
                            {"error_code", static_cast<int64_t>(FileError::kDiskFull)}};
  open("next_day");
  for (const char* const name :
       {"Chapter1Service.next_day", "Chapter1Service.snapshot", "ExplorationService.snapshot"}) {
    services_->answers[name] = full;
  }
  for (const char* const button : {kSleep, kLookAgain}) {
    EXPECT_TRUE(player_.press(button)) << player_.read();
    wait();
    EXPECT_TRUE(player_.sees(kNoRoom)) << player_.read();
    EXPECT_FALSE(player_.sees(kRunUnread)) << player_.read();
  }
  EXPECT_TRUE(player_.press(kToMenu)) << player_.read();
  wait();
  services_->answers.clear();
  EXPECT_TRUE(player_.press(kPlayOn)) << player_.read();
  wait();
  EXPECT_FALSE(player_.sees(kNoRoom)) << player_.read();
}

// Whoever closes the game after the fight of a chapter's last evening comes back to that fight.
TEST_F(PaperPagesTest, OnlyTheLastEveningCannotBeginAgain) {
  for (const int64_t day : {6, 7}) {
    open("map", [day](SampleServices& services) { services.run.set("chapter1", "day", day); });
    EXPECT_TRUE(player_.press(kMenu)) << player_.read();
    EXPECT_TRUE(player_.sees("今天从早上重新过")) << player_.read();
    EXPECT_EQ(player_.sees("今晚一开打，今天就不能重来了"), day == 7) << player_.read();
  }
  const struct {
    const char* moment;
    const char* change;  // of the profile
    bool has_last_fight;
  } kCases[] = {
      {"lost", R"({"lifecycle": "terminal_choices", "terminal_run": {}})", true},
      {"lost and seen",
       R"({"lifecycle": "terminal_choices", "terminal_run": {"phase7_terminal": {}}})", false},
      {"won", R"({"campaign_transition": {"stage": "locked_result"}})", true},
      {"won and seen", R"({"campaign_transition": {"stage": "committed"}})", false},
  };
  for (const auto& [moment, change, has_last_fight] : kCases) {
    for (const auto& [page, fight] : {std::pair{"main", "今晚这一仗还没了结。"},
                                      {"exit", "没打完的那一仗，回来以后从头打起。"}}) {
      open(page, [change = change](SampleServices& services) {
        for (const auto& [field, value] : Json::parse(change).value.members()) {
          services.cycle.set(field, value);
        }
      });
      EXPECT_EQ(player_.sees(fight), has_last_fight) << moment << "\n" << player_.read();
    }
  }
}

// A damaged profile can say that any number of cycles is open.
TEST_F(PaperPagesTest, TheTitleOpensHoweverManyCyclesAreOpen) {
  open("main", [](SampleServices& services) {
    services.cycle.set("lifecycle", "meta_ready");
    services.cycle.set("progression",
                       Object{{"current_cycle", 1}, {"unlocked_max_cycle", int64_t{1} << 52}});
  });
  EXPECT_TRUE(player_.press(kStart)) << player_.read();
}

TEST_F(PaperPagesTest, TheFirstFourCyclesHaveSomethingNew) {
  for (const int64_t cycle : {4, 5}) {
    open("main_new_journey", [&](SampleServices& services) {
      services.cycle.set("progression",
                         Object{{"current_cycle", cycle}, {"unlocked_max_cycle", cycle}});
    });
    EXPECT_EQ(player_.sees(kNewCycle, {cycle + 1}), cycle == 4) << player_.read();
    EXPECT_EQ(player_.sees(kStrongerCycle, {cycle + 1}), cycle == 5) << player_.read();
  }
}

// Also what an earlier version has written on it.
TEST_F(PaperPagesTest, ABillIsReadInEnglish) {
  DisplayLocale::set_language("en");
  const DiskFiles saves("tests/fixtures/saves");
  for (const std::string& version : saves.list("")) {
    const Value profile = Json::parse(saves.read(version + "/meta_save.json").text.as_text()).value;
    open("settlement", [&](SampleServices& services) {
      services.cycle.set("settlement", profile["cycle"]["settlement"]);
    });
    EXPECT_FALSE(DisplayLocale::_has_chinese(player_.read())) << player_.read();
  }
}

// In the player's own language, and each stat once.
TEST_F(PaperPagesTest, AShopTellsWhatAPieceWouldChange) {
  DisplayLocale::set_language("en");
  open("equipment_shop");
  EXPECT_TRUE(player_.press("Steelyard: 58 gold")) << player_.read();
  wait();
  const std::string page = player_.read();
  const std::string question = page.substr(page.find("If you wear it:"));
  EXPECT_FALSE(DisplayLocale::_has_chinese(question)) << question;
  EXPECT_EQ(question.find("Attack"), question.rfind("Attack")) << question;
}

// Nobody uses a skill that he has only learned.
TEST_F(PaperPagesTest, ANewSkillTellsWhatItDoesAndWhereToChooseIt) {
  open("person_receipt");
  EXPECT_TRUE(player_.sees(kChooseSkill)) << player_.read();
  EXPECT_TRUE(player_.press("学会：" + PlayerText::text("text_skill_ch1_prince_lacerate")));
  EXPECT_TRUE(player_.sees("text_skill_ch1_prince_lacerate_description")) << player_.read();
}

// Whoever has entered a dungeon with the last of his time stays there as long as he likes.
TEST_F(PaperPagesTest, NightFallsOnlyOutside) {
  const Value receipt = SamplePage::at("receipt")->run["chapter1"]["interaction_feedback"];
  for (const char* const place : {"map", "room_battle"}) {
    open(place, [&](SampleServices& services) {
      services.run.set("chapter1", "interaction_feedback", receipt);
      services.run.set("chapter1", "pending_day_end", true);
    });
    EXPECT_NE(player_.sees(kNightFalls), game().in_expedition()) << player_.read();
  }
}

// What happened to a beaten prince ends with the evening itself.
TEST_F(PaperPagesTest, ALostFightTellsOfTheNightOnce) {
  open("receipt", [](SampleServices& services) {
    services.run.set("chapter1", "interaction_feedback", "pending", "continuation",
                     "defeat_day_end");
    services.run.set("chapter1", "pending_day_end", true);
  });
  EXPECT_FALSE(player_.sees(kNightFalls)) << player_.read();
}

// Whoever was of service goes on talking, but not once a pursuer stands at the door.
TEST_F(PaperPagesTest, ThePursuerEndsEveryTalk) {
  for (const bool has_come : {false, true}) {
    open("receipt", [&](SampleServices& services) {
      services.run.set("campaign", "active_chapter", 2);
      Value run = services.run;
      run.set("chapter1", "day", 14);
      run.set("chapter1", "location_id", "map_ch2_town");
      run.set("chapter1", "interaction_feedback", "pending", nullptr);
      run.set("chapter1", "flags", "milestone_action_lock", has_come);
      services.answers["Chapter1Service.acknowledge_result"] =
          Object{{"ok", true}, {"document", run}, {"return_npc", "奥莉薇亚"}};
    });
    EXPECT_TRUE(player_.press(kGoOn));
    EXPECT_EQ(sent().find("open_chapter2_dialogue") == std::string::npos, has_come);
  }
}

TEST_F(PaperPagesTest, ANightPassesBetweenTwoDays) {
  open("map");
  UiMotion::reduced_motion = false;
  const auto sees_days_left = [&](int days) { return player_.sees(kDaysLeft, {days}); };
  const auto wake_on = [&](int day) {
    services_->run.set("chapter1", "day", day);
    game().refresh();
    wait();
  };
  wake_on(3);
  EXPECT_FALSE(sees_days_left(4));  // he may have loaded this day
  wake_on(4);
  EXPECT_TRUE(sees_days_left(3));
  frames(300);
  EXPECT_FALSE(sees_days_left(3));
  wake_on(5);
  EXPECT_TRUE(sees_days_left(2));
  player_.mouse_down({5, 5});  // who doesn't want to wait
  EXPECT_FALSE(sees_days_left(2));
  player_.mouse_up({5, 5});
}

// Whatever a page is put together from has to be there in English too.
TEST_F(PaperPagesTest, NoPageIsLeftInChinese) {
  DisplayLocale::set_language("en");
  for (const SamplePage& page : SamplePage::all()) {
    open(page.name);
    EXPECT_TRUE(DisplayLocale::missing().empty()) << page.name;
    DisplayLocale::set_language("en");
  }
}

TEST_F(PaperPagesTest, ThePicturesOfAllTabsComeWithTheSheet) {
  open("character_skills");
  const auto pictures = [] { return TextureBudget::usage().integer("source_count"); };
  const int64_t count = pictures();
  for (const char* const tab : {"被动", "装备", "魔具", "状态"}) {
    EXPECT_TRUE(player_.press(tab));
    wait();
    EXPECT_EQ(pictures(), count) << tab;
  }
}

// A short text stands in the middle of its paper, and what can be answered at its foot.
TEST_F(PaperPagesTest, PapersUseTheRoomThatTheyHave) {
  constexpr float kMargin = 24;
  open("move");
  const Dialog* dialog = game().dialog();
  const Rect first = dialog->body.children().front()->as_control()->stage_rect();
  const Rect last = dialog->body.children().back()->as_control()->stage_rect();
  EXPECT_NEAR((first.position.y + last.end().y) / 2, dialog->scroll.stage_rect().center().y,
              kMargin);
  open("npc");
  dialog = game().dialog();
  const Control& answer = *dialog->body.children().back()->as_control();
  EXPECT_NEAR(answer.stage_rect().end().y, dialog->scroll.stage_rect().end().y - kMargin, 1);

  // What is turned over or filtered stays where it is, however little the next page has.
  open("equipment_sale");
  const Control& filter = *player_.find("EquipmentQualityFilter");
  const float place = filter.stage_rect().position.y;
  EXPECT_TRUE(player_.press("下一页"));
  wait();
  EXPECT_EQ(filter.stage_rect().position.y, place);
}

TEST_F(PaperPagesTest, ThePaperGrowsWithWhatIsUnfolded) {
  open("ad_settings");
  const auto press_and_measure = [&] {
    const float before = game().dialog()->panel.size().y;
    EXPECT_TRUE(player_.press("查看诊断信息"));
    frames(2);
    return game().dialog()->panel.size().y - before;
  };
  const float grown = press_and_measure();
  EXPECT_GT(grown, 0);
  EXPECT_EQ(press_and_measure(), -grown);
}

TEST_F(PaperPagesTest, WhoeverPaysForGrowthIsToldFirstWhatItBrings) {
  DisplayLocale::set_language("en");
  open("growth");
  EXPECT_TRUE(player_.press("Improve\n40 World Essence"));
  EXPECT_NE(player_.read().find("32 points of time"), std::string::npos) << player_.read();
  EXPECT_TRUE(DisplayLocale::missing().empty());
}

TEST_F(PaperPagesTest, WhoeverHasLostHearsWhyAndHowNearHeCame) {
  open("revive");
  const Value captain = Object{{"definition_id", "unit_ch1_pursuer_captain"},
                               {"boss_tag", true},
                               {"alive", true},
                               {"stats", Object{{"hp", 63}, {"max_hp", 228}}}};
  const Value prince = Object{{"instance_id", "prince"}, {"role", "prince"}};
  const auto hit = [](const char* kind, const char* skill, const char* target, int64_t after) {
    return Object{{"kind", kind},
                  {"skill_id", skill},
                  {"target_unit", target},
                  {"hp_before", 30},
                  {"hp_after", after}};
  };
  constexpr char kHook[] = "skill_ch1_captain_hooked_blade";
  const Value battle = Object{
      {"input_snapshot", Object{{"teams", Object{{"player", Value::array({prince})}}}}},
      {"events", Value::array({hit("", "normal_attack", "prince", 25), hit("", kHook, "prince", 18),
                               hit("bleed", kHook, "prince", 21),
                               hit("", "skill_ch1_ailin_mending_hands", "prince", 40),
                               hit("", kHook, "hearn", 1), hit("bleed", kHook, "prince", 0)})},
      {"final_state", Object{{"teams", Object{{"enemy", Value::array({captain})}}}}}};
  game().model = Object{{"document", Object{{"battle_in_progress", battle}}}};
  game().redraw();
  wait();
  EXPECT_TRUE(player_.sees("流血 39、钩刀 12、普通攻击 5")) << player_.read();
  EXPECT_TRUE(player_.sees(kHealed, {10})) << player_.read();
  EXPECT_TRUE(player_.sees(kLastWound, {"text_skill_ch1_captain_hooked_blade",
                                        "text_skill_ch1_captain_hooked_blade_description"}))
      << player_.read();
  EXPECT_TRUE(player_.sees(kHealthLeft, {"text_unit_ch1_pursuer_captain", 63, 228}))
      << player_.read();
}

// The fight shows how hard a blow struck, and not what was left for it to take.
TEST_F(PaperPagesTest, ALastBlowIsToldAsHardAsItStruck) {
  open("revive");
  const Value prince = Object{{"instance_id", "prince"}, {"role", "prince"}};
  const Value blow = Object{{"skill_id", "skill_ch1_captain_hooked_blade"},
                            {"target_unit", "prince"},
                            {"hp_before", 14},
                            {"hp_damage", 67},
                            {"hp_after", 0}};
  const Value battle =
      Object{{"input_snapshot", Object{{"teams", Object{{"player", Value::array({prince})}}}}},
             {"events", Value::array({blow})}};
  game().model = Object{{"document", Object{{"battle_in_progress", battle}}}};
  game().redraw();
  wait();
  EXPECT_TRUE(player_.sees("钩刀 14")) << player_.read();
  EXPECT_TRUE(player_.sees("打了 67，你只剩 14")) << player_.read();
}

// The victor tells whoever came hurt or with too few people, and has better advice for the others.
TEST_F(PaperPagesTest, TheVictorSaysWhatWasMissing) {
  const Value upstairs =
      Object{{"cycle_number", 4}, {"campaign", Object{{"final_challenge", Object{}}}}};
  for (const auto& [day, run, health, others, remark] :
       {std::tuple{7, Value(Object{}), 84, 2, "text_code_ui_revive_dialog_holt_hurt"},
        {7, Object{}, 85, 1, "text_code_ui_revive_dialog_holt_lonely"},
        {7, Object{}, 85, 2, "text_code_ui_revive_dialog_holt"},
        {21, Object{}, 85, 2, "text_code_ui_revive_dialog_severin"},
        {21, upstairs, 84, 2, "text_code_ui_revive_dialog_emperor_hurt"},
        {21, upstairs, 85, 2, "text_code_ui_revive_dialog_emperor"}}) {
    open("revive");
    Value side = Value::array({Object{{"role", "prince"},
                                      {"initial", Object{{"hp", health}}},
                                      {"stats", Object{{"max_hp", 100}}}}});
    for (int i = 0; i < others; ++i) side.push(Object{{"role", "partner"}});
    const Value battle =
        Object{{"input_snapshot", Object{{"teams", Object{{"player", std::move(side)}}}}}};
    Value document = run;
    document.set("battle_in_progress", battle);
    game().model = Object{{"document", document}, {"chapter1", Object{{"day", day}}}};
    game().redraw();
    wait();
    EXPECT_TRUE(player_.sees(remark)) << player_.read();
  }
}

// What a journey has earned can't be spent on the next one once that has begun.
TEST_F(PaperPagesTest, WhoeverCanStillGrowReadsSoRightAboveTheWayOn) {
  for (const int64_t balance : {0, 120}) {
    open("main_new_journey",
         [&](SampleServices& services) { services.cycle.set("balance", balance); });
    const std::string told = PlayerText::text("text_code_ui_title_page_spend_first") + "\n[" +
                             PlayerText::text("text_code_ui_title_page_2717219a7508");
    EXPECT_EQ(player_.sees(told), balance > 0) << player_.read();
  }
}

TEST_F(PaperPagesTest, WhoeverThinksAgainAboutGrowthGoesOnWhereHeWas) {
  open("growth");
  game().dialog()->scroll.set_offset(500);
  frames(2);
  EXPECT_TRUE(player_.press("升级\n20 世界本源"));
  frames(40);  // until he has seen what he is asked
  EXPECT_TRUE(player_.press(kThinkAgain)) << player_.read();
  wait();
  EXPECT_EQ(game().dialog()->scroll.offset(), 500);
}

TEST_F(PaperPagesTest, NobodyHasToReadWhatTheDiskSays) {
  open("revive");
  services_->answers["MetaCycleService.command"] =
      Object{{"ok", false}, {"step", "write"}, {"error", "could not write meta_save.json"}};
  EXPECT_TRUE(player_.press(kLetItFall));
  wait();
  EXPECT_EQ(player_.read().find("meta_save"), std::string::npos);
  EXPECT_TRUE(player_.sees(kNothingSpent)) << player_.read();
}

TEST_F(PaperPagesTest, TheSealStaysBeforeTheSunWhenTheScreenGrows) {
  const auto height_of_seal = [&] {
    frames(2);
    return game().column.find("MenuPrinceSeal")->as_control()->stage_rect().position.y;
  };
  open("main");
  const float before = height_of_seal();
  stage_.resize({1080, 2400});
  const float grown = height_of_seal();
  EXPECT_GT(grown, before);
  game().redraw();
  EXPECT_EQ(height_of_seal(), grown);
}

// What can't be read any more can be left, but only by somebody who was asked.
TEST_F(PaperPagesTest, TheTitleHasAWayOutOfWhatIsDamaged) {
  open("main");
  EXPECT_FALSE(player_.press(kLeaveRun));
  open("main", [](SampleServices& services) {
    services.answers["ExplorationService.snapshot"] =
        Object{{"ok", false}, {"status", "abandon_run"}};
    services.run.erase("chapter1");
  });
  EXPECT_TRUE(player_.press(kPlayOn));
  wait();
  EXPECT_TRUE(player_.press(kToMenu));
  wait();
  EXPECT_TRUE(player_.press(kLeaveRun));
  EXPECT_EQ(sent(), "") << "it asks first";
  EXPECT_TRUE(player_.press(kYesLeaveRun));
  const std::string commands = sent();
  EXPECT_TRUE(
      commands.starts_with("SaveService.abandon_corrupt_run\n"
                           "MetaCycleService.command \"prepare\""))
      << commands;
}

// The browser may not have confirmed yet that the damaged files are aside.
TEST_F(PaperPagesTest, WhatCouldNotBeLeftCanBeLeftLater) {
  open("main", [](SampleServices& services) {
    services.answers["SaveService.abandon_corrupt_run"] =
        Object{{"ok", false}, {"step", "quarantine_sync"}};
    services.answers["ExplorationService.snapshot"] =
        Object{{"ok", false}, {"step", "quarantine_sync_pending"}};
    services.run.erase("chapter1");
    services.state.damage = "abandon_run";
  });
  for (const char* const button :
       {kLeaveRun, kYesLeaveRun, kTryAgain, kPlayOn, kToMenu, kLeaveRun}) {
    EXPECT_TRUE(player_.press(button)) << button << "\n" << player_.read();
    wait();
  }
}

TEST_F(PaperPagesTest, TheJournalTellsWhatIsNextAndHowToPlay) {
  open("journal");
  const std::string goals = player_.read();
  EXPECT_NE(goals.find("第七天傍晚\n第 7 天，沙子会响。"), goals.npos) << goals;
  EXPECT_TRUE(player_.press("玩法帮助"));
  wait();
  EXPECT_NE(player_.read().find("[\u2212 每个第七天]\n第七天傍晚，追兵会到。"), goals.npos)
      << player_.read();
  EXPECT_TRUE(player_.press("\u2212 每个第七天"));
  wait();
  EXPECT_NE(player_.read().find("[+ 每个第七天]\n[+ 进去和出来]"), goals.npos) << player_.read();
}

// The game's own files, but another handbook.
class OtherHandbook : public DiskFiles {
 public:
  explicit OtherHandbook(std::string text)
      : DiskFiles("build/sanitized/resources"), text_(std::move(text)) {}
  FileText read(const std::string& path) const override {
    return path.ends_with("handbook_copy.json") ? FileText{FileError::kNone, text_}
                                                : DiskFiles::read(path);
  }

 private:
  const std::string text_;
};

TEST_F(PaperPagesTest, AHandbookMayBeShort) {
  host().tags = {"debug", "ad_mock"};  // the fastest speed has to be unlocked
  const std::string one_variant = R"({"sections": [{"id": "first_week", "title_zh": "每个第七天",
      "variants": [{"zh": "只有这一种。"}], "common_zh": "大家都一样。"}]})";
  const std::string closed = "[" + PlayerText::text(kCloseJournal) + "]";
  for (const auto& [text, shown] :
       {std::pair<std::string, std::string>{one_variant, "只有这一种。"},
        {R"({"sections": 3})", closed},
        {"{", closed}}) {
    OtherHandbook files(text);
    host().resources = &files;
    open("journal");
    EXPECT_TRUE(player_.press("玩法帮助"));
    wait();
    EXPECT_NE(player_.read().find(shown), std::string::npos) << player_.read();
    host().resources = &resources_;
  }
}

// What the prince has got can be looked at at once, and only that.
TEST_F(PaperPagesTest, AReceiptShowsWhatIsNew) {
  open("receipt");
  const std::string shown = player_.read();
  const std::string stone = "[B] " + PlayerText::text("text_artifact_ch1_warm_stone");
  EXPECT_EQ(shown.find(stone.substr(4), shown.find(stone) + stone.size()), shown.npos) << shown;
  EXPECT_TRUE(player_.press("获得：" + stone)) << shown;
  wait();
  EXPECT_TRUE(player_.sees(kOwned)) << player_.read();
}

// Whoever has bought something goes on looking, unless he is elsewhere by now or the day is over.
TEST_F(PaperPagesTest, AShopOpensAgainAfterItsReceipt) {
  constexpr char kHere[] = "map_ch1_refugee_settlement";
  const struct {
    const char* receipt;
    const char* button;
    const char* place;
    bool day_ends;
    const char* page;
  } kCases[] = {{"receipt", kGoOn, kHere, false, "service"},
                {"receipt", kGoOn, "map_ch1_temporary_base", false, ""},
                {"receipt", kGoOn, kHere, true, ""},
                {"person_receipt", kLeave, kHere, true, ""}};
  for (const auto& [receipt, button, place, day_ends, page] : kCases) {
    open(receipt, [&, place = place, day_ends = day_ends](SampleServices& services) {
      services.run.set("chapter1", "location_id", kHere);
      services.run.set("chapter1", "pending_day_end", day_ends);
      services.state.return_after_receipt = Object{
          {"page", "service"}, {"service_id", "service_ch1_guild_rest"}, {"location_id", place}};
    });
    EXPECT_TRUE(player_.press(button)) << player_.read();
    wait();
    EXPECT_EQ(game().state.page, page) << place << day_ends;
    EXPECT_TRUE(game().state.return_after_receipt.empty()) << receipt << day_ends;
  }
}

// Its line stands on its tile.
TEST_F(PaperPagesTest, ANewThingIsNamedOnce) {
  const std::string bow = "equipment_ch1_light_string_bow";
  const std::string name = PlayerText::text("text_" + bow);
  for (const char* const place : {"inventory", "pending_loot"}) {
    open("receipt", [&](SampleServices& services) {
      services.run.change("chapter1", [&](Value& chapter) {
        const Value things =
            Object{{"equipment_instances",
                    Value::array({Object{{"instance_id", "thing/1"}, {"definition_id", bow}}})},
                   {"equipment_ids", Value::array({bow})}};
        chapter.set("interaction_feedback", "pending", "before", Object{});
        chapter.set("interaction_feedback", "pending", "after", Object{{place, things}});
      });
    });
    const std::string shown = player_.read();
    const size_t first = shown.find("获得：" + name);
    EXPECT_NE(first, std::string::npos) << shown;
    EXPECT_EQ(shown.find(name), shown.rfind(name)) << shown;
  }
  open("person_receipt");
  const std::string skill = PlayerText::text("text_skill_ch1_prince_lacerate");
  const std::string shown = player_.read();
  EXPECT_NE(shown.find("学会：" + skill), std::string::npos) << shown;
  EXPECT_EQ(shown.find(skill), shown.rfind(skill)) << shown;
}

// Thirteen of the sample's fourteen things can be sold, and one of these only by itself.
TEST_F(PaperPagesTest, EquipmentIsSoldByTheHeapOrOneByOne) {
  open("equipment_sale");
  EXPECT_FALSE(player_.press(kSellSelected));
  EXPECT_TRUE(player_.press(kSelect));
  EXPECT_TRUE(player_.press(kSelectAll));
  EXPECT_NE(player_.read().find("已选 12 件"), std::string::npos) << player_.read();
  EXPECT_TRUE(player_.press(kSellSelected));
  wait();
  EXPECT_NE(player_.read().find("……另有 2 件装备\n出售 12 件装备"), std::string::npos)
      << player_.read();
  EXPECT_TRUE(player_.press(kSell));
  const std::string batch = sent();
  EXPECT_TRUE(batch.starts_with("Chapter1Service.sell_equipment_batch [\"thing/11\"")) << batch;

  open("equipment_sale");
  EXPECT_TRUE(player_.press("下一页"));
  wait();
  EXPECT_TRUE(player_.sees("text_code_ui_equipment_batch_panel_by_itself")) << player_.read();
  EXPECT_TRUE(player_.press(kSellOne));
  wait();
  EXPECT_TRUE(player_.press(kSell));
  EXPECT_EQ(sent(), "Chapter1Service.sell_equipment \"thing/23\"");
}

// Nothing is measured unless the page's address asks for it.
TEST_F(PaperPagesTest, ThePageCanMeasureHowLongAPressTakes) {
  host().tags = {"web"};
  std::vector<std::string> marks;
  bool is_asked_for = false;
  world_.page.answer = [&](const std::string& script) -> std::string {
    constexpr std::string_view kMark = "window.__phase6Metrics?.mark(\"";
    if (script.starts_with(kMark)) {
      marks.push_back(script.substr(kMark.size(), script.find('"', kMark.size()) - kMark.size()));
    }
    return is_asked_for && script.find("phase6_metrics") != script.npos ? "1" : "";
  };
  open("next_day");
  EXPECT_TRUE(player_.press(kSleep));
  wait();
  EXPECT_TRUE(marks.empty());
  is_asked_for = true;
  open("next_day");
  marks.clear();
  EXPECT_TRUE(player_.press(kSleep));
  wait();
  EXPECT_EQ(marks, (std::vector<std::string>{"command", "ui_input_unblocked", "context",
                                             "command_profile", "command_end"}));
  InteractionMetrics::enabled = false;
}

TEST_F(PaperPagesTest, BetterUpgradesCanBeHadForAnAdvertisement) {
  host().tags = {"debug", "ad_mock"};
  open("choice");
  EXPECT_TRUE(player_.press(kBetterUpgrades)) << player_.read();
  wait();
  EXPECT_TRUE(player_.press(kWatch));
  const std::string request = sent();
  EXPECT_NE(request.find(R"("reward_type":"advanced_upgrade")"), request.npos) << request;

  open("choice", [](SampleServices& services) {
    services.cycle.set("ad_rights", "run-sample", "advanced_upgrade", Object{});
  });
  EXPECT_FALSE(player_.press(kBetterUpgrades)) << "once per journey";
}

TEST_F(PaperPagesTest, WhatTheProfileRefusesIsTold) {
  host().tags = {"debug", "ad_mock"};
  open("choice", [](SampleServices& services) {
    services.answers["MetaCycleService.command"] = Object{{"ok", false}, {"error", "不行。"}};
  });
  EXPECT_TRUE(player_.press(kBetterUpgrades));
  wait();
  EXPECT_TRUE(player_.press(kWatch));
  wait();
  EXPECT_TRUE(player_.sees("不行。")) << player_.read();
  EXPECT_TRUE(player_.press(kLookAgain));
  wait();
  EXPECT_FALSE(player_.sees("不行。")) << player_.read();
}

// Whoever has closed his settlement may still change his mind, as soon as there are advertisements.
TEST_F(PaperPagesTest, TheLastRewardCanBeDoubledUntilTheNextJourney) {
  auto& ads = stage_.add<PlatformAds>();
  open("growth", [](SampleServices& services) {
    services.cycle.set("settlement", Object{{"base_reward", 45}, {"ad_status", "available"}});
  });
  EXPECT_FALSE(player_.press(kDoubleLater, {45}));
  host().tags = {"debug", "ad_mock"};
  ads.availability_changed.emit();
  game().dialog()->scroll.set_offset(9999);
  wait();
  EXPECT_TRUE(player_.press(kDoubleLater, {45})) << player_.read();
  wait();
  EXPECT_TRUE(player_.press(kWatch));
  wait();
  EXPECT_TRUE(player_.press(kWatched)) << player_.read();
  wait();
  EXPECT_EQ(game().state.shell_page, "main");
}

// To open the profile anew would give up what was watched, so nothing else is offered.
TEST_F(PaperPagesTest, AWatchedAdvertisementIsSavedUntilThatWorks) {
  open("settlement", [](SampleServices& services) {
    services.state.ad_request = "sample/ad/1";
    services.state.ad_outcome = "success";
    services.answers["MetaCycleService.command"] = Object{{"ok", false}};
  });
  for (const bool works : {false, false, true}) {
    if (works) services_->answers.clear();
    EXPECT_TRUE(player_.press(kSaveAgain)) << player_.read();
    const std::string callback = sent();
    EXPECT_TRUE(callback.starts_with("MetaCycleService.command \"ad_callback\"")) << callback;
    EXPECT_EQ(callback.find('\n'), callback.npos);
    EXPECT_FALSE(player_.press(kTryAgain));
    EXPECT_EQ(game().state.ad_request.empty(), works);
  }
}

}  // namespace
