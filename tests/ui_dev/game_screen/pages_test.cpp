#include <algorithm>

#include <sstream>

#include "core/interaction_metrics.h"
#include "engine/control/label.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/game_screen/game_screen_fixture.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using PaperPagesTest = GameScreenFixture;

// What a press on each page sends.
TEST_F(PaperPagesTest, APressSendsItsCommand) {
  const struct {
    const char* page;
    const char* button;
    const char* command;
  } kCases[] = {
      {"next_day", "睡吧", "Chapter1Service.next_day"},
      {"next_day", "返回", ""},
      {"journal", "关上", ""},
      {"move", "上路",
       R"(Chapter1Service.confirm_move "map_ch1_refugee_settlement" "map_ch1_temporary_base" 3)"},
      {"receipt", "继续", R"(Chapter1Service.acknowledge_result "feedback/1")"},
      {"intro", "跳过", "Chapter1Service.complete_intro"},
      {"error", "再看一眼", ""},
      {"day7_pursuer", "拔剑", "Chapter1Service.start_day7_pursuer"},
      {"revive", "让它落下",
       R"(MetaCycleService.command "revive_decline" {"operation_id":"sample/revive-decline/1","expected_revision":1})"},
      {"entry", "进去", R"(ExplorationService.enter "dungeon_ch1_goblin_camp")"},
      {"room_battle", "拔剑", "ExplorationService.start_room_battle"},
      {"room_stairs", "往下走", "ExplorationService.descend"},
      {"demon_contract", "离开", R"(ExplorationService.choose_demon_contract "choice/1" "leave")"},
      {"exit_stairs", "出去", R"(ExplorationService.withdraw "")"},
      {"withdraw", "出去", R"(ExplorationService.withdraw "")"},
      {"stamina_intro", "明白了", "ExplorationService.acknowledge_dungeon_stamina_intro"},
      {"stamina_loss", "继续", ""},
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
  EXPECT_NE(player_.read().find("消耗15金币"), std::string::npos) << player_.read();
  for (const auto& [page, price] : {std::pair{"hirelings", "金币\n雇那名弓手"},
                                    {"special_room", "[C] 橡子\n42枚金币"},
                                    {"npc", "消耗3时间、18金币"}}) {
    open(page);
    EXPECT_NE(player_.read().find(price), std::string::npos) << player_.read();
  }
  open("special_sacrifice", [](SampleServices& services) {
    services.run.change("chapter1", [](Value& chapter) {
      const std::string here = chapter["exploration"].text("current_room_instance_id");
      chapter.set("exploration", "special_rooms", "rooms", here, "rewards", "sacrifice_2",
                  Object{{"kind", "equipment"}, {"id", "equipment_ch1_goblin_cleaver"}});
    });
  });
  EXPECT_NE(player_.read().find("攻击 +11"), std::string::npos) << player_.read();
}

TEST_F(PaperPagesTest, WhatIsLearnedAgainTellsHowFarItGrows) {
  open("choice");
  const std::string shown = player_.read();
  EXPECT_NE(shown.find("灵巧 +3 → +6"), std::string::npos) << shown;
  EXPECT_NE(shown.find("武勇 +1\n"), std::string::npos) << shown;
}

TEST_F(PaperPagesTest, WhoGoesToBedOnTheLastDayHearsWhoIsComing) {
  for (const int64_t day : {6, 7}) {
    open("next_day", [day](SampleServices& services) { services.run.set("chapter1", "day", day); });
    EXPECT_EQ(player_.read().find("今晚追兵") != std::string::npos, day == 7) << day;
  }
}

TEST_F(PaperPagesTest, NobodyIsSentWhereHeCannotGo) {
  open("room_stairs_closed");
  EXPECT_NE(player_.read().find("这一趟你赢了1场"), std::string::npos) << player_.read();
  EXPECT_FALSE(player_.press("往下走"));

  // He may have wanted to go down as soon as he came to the stairs.
  const Value stairs = SamplePage::at("room_stairs_closed")->run;
  open("receipt", [&](SampleServices& services) {
    services.answers["Chapter1Service.acknowledge_result"] =
        Object{{"ok", true}, {"document", stairs}, {"continuation", "descend"}};
    services.answers["ExplorationService.descend"] = Object{{"ok", false}, {"document", stairs}};
  });
  EXPECT_TRUE(player_.press("继续"));
  wait();
  EXPECT_NE(player_.read().find("这一趟你赢了1场"), std::string::npos) << player_.read();

  open("floor", [](SampleServices& services) {
    services.answers["ExplorationService.move_to"] =
        Object{{"ok", false}, {"code", "special_shop_unavailable"}, {"error", "“关门了。”"}};
  });
  game().send({"ExplorationService.move_to", {"room/market", "room/here"}});
  wait();
  EXPECT_NE(player_.read().find("“关门了。”"), std::string::npos) << player_.read();

  open("exit_rune",
       [](SampleServices& services) { services.run.set("chapter1", "pending_day_end", true); });
  EXPECT_NE(player_.read().find("这条路现在走不了"), std::string::npos) << player_.read();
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
    EXPECT_TRUE(player_.press("搜索")) << player_.read();
    EXPECT_EQ(player_.read().find("搜完这里你就会躺下") != std::string::npos, stamina == 2);
    EXPECT_EQ(sent(), stamina == 3 ? "ExplorationService.search_current_room" : "");
  }
  for (const int64_t stamina : {2, 1}) {
    stand_with(stamina);
    const Value expedition = game().expedition();
    const Value known = expedition["resolved_node_ids"];
    std::string room = known[known.size() - 1].as_text();
    std::ranges::replace(room, '/', '_');
    EXPECT_TRUE(player_.press(room)) << player_.read();
    EXPECT_EQ(player_.read().find("只剩一步的力气") != std::string::npos, stamina == 1);
    EXPECT_EQ(sent().starts_with("ExplorationService.move_to"), stamina == 2);
  }
}

// Where something is over for today, the price is beside the point.
TEST_F(PaperPagesTest, OneReasonIsEnoughWhenItIsFinal) {
  EXPECT_EQ(PlaceWords::reasons(Value::array({"insufficient_time", "daily_limit"})),
            "今天够了，明天再来");
  EXPECT_EQ(PlaceWords::reasons(Value::array({"insufficient_time", "insufficient_gold"})),
            "今天的时间不够了，钱不够");
}

// Whatever a page is put together from has to be there in English too.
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

// Nobody uses a skill that he has only learned.
TEST_F(PaperPagesTest, ANewSkillTellsWhatItDoesAndWhereToChooseIt) {
  open("person_receipt");
  EXPECT_NE(player_.read().find("在“莱昂”的“技能”里选上它"), std::string::npos) << player_.read();
  EXPECT_TRUE(player_.press("撕裂"));
  EXPECT_NE(player_.read().find("让身前的敌人流血"), std::string::npos) << player_.read();
}

// Whoever has entered a dungeon with the last of his time stays there as long as he likes.
TEST_F(PaperPagesTest, NightFallsOnlyOutside) {
  const Value receipt = SamplePage::at("receipt")->run["chapter1"]["interaction_feedback"];
  for (const char* const place : {"map", "room_battle"}) {
    open(place, [&](SampleServices& services) {
      services.run.set("chapter1", "interaction_feedback", receipt);
      services.run.set("chapter1", "pending_day_end", true);
    });
    EXPECT_EQ(player_.read().find("天黑了") == std::string::npos, game().in_expedition())
        << player_.read();
  }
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
    EXPECT_TRUE(player_.press("继续"));
    EXPECT_EQ(sent().find("open_chapter2_dialogue") == std::string::npos, has_come);
  }
}

TEST_F(PaperPagesTest, ANightPassesBetweenTwoDays) {
  open("map");
  UiMotion::reduced_motion = false;
  const auto sees = [&](const char* text) {
    return player_.read().find(text) != std::string::npos;
  };
  const auto wake_on = [&](int day) {
    services_->run.set("chapter1", "day", day);
    game().refresh();
    wait();
  };
  wake_on(3);
  EXPECT_FALSE(sees("离沙子响"));  // he may have loaded this day
  wake_on(4);
  EXPECT_TRUE(sees("离沙子响还有 3 天。"));
  frames(300);
  EXPECT_FALSE(sees("离沙子响"));
  wake_on(5);
  EXPECT_TRUE(sees("离沙子响还有 2 天。"));
  player_.mouse_down({5, 5});  // who doesn't want to wait
  EXPECT_FALSE(sees("离沙子响"));
  player_.mouse_up({5, 5});
}

TEST_F(PaperPagesTest, NoPageIsLeftInChinese) {
  DisplayLocale::set_language("en");
  for (const SamplePage& page : SamplePage::all()) {
    open(page.name);
    EXPECT_TRUE(DisplayLocale::missing().empty()) << page.name;
    DisplayLocale::set_language("en");
  }
}

// The texts that have less room than they need, a line for each.
std::string cut_off(const Control& control) {
  if (!control.visible()) return "";
  std::string texts;
  const auto* const label = dynamic_cast<const Label*>(&control);
  if (label && !label->text().empty() && !label->text().starts_with("……")) {  // leaders are cut
    float length = 0;
    std::istringstream lines(label->text());
    for (std::string line; std::getline(lines, line);) {
      length += label->font()->width(line, label->font_size());
    }
    const Vec2 room = label->size() + Vec2{2, 3};
    if (static_cast<float>(label->line_count()) * room.x < length ||
        label->needed_height(label->size().x) > room.y || label->needed_width() > room.x) {
      texts += label->text() + "\n";
    }
  }
  for (const auto& child : control.children()) {
    if (const Control* const part = child->as_control()) texts += cut_off(*part);
  }
  return texts;
}

TEST_F(PaperPagesTest, NoTextIsCutOff) {
  for (const char* const language : {"zh", "en"}) {
    DisplayLocale::set_language(language);
    for (const SamplePage& page : SamplePage::all()) {
      open(page.name);
      EXPECT_EQ(cut_off(*stage_.scene()->as_control()), "") << page.name;
    }
  }
}

// A short text stands in the middle of its paper, and what can be answered at its foot.
TEST_F(PaperPagesTest, PapersUseTheRoomThatTheyHave) {
  constexpr float kMargin = 24;
  open("move");
  const Dialog* dialog = game().dialog();
  const Control& text = *dialog->body.children().back()->as_control();
  EXPECT_NEAR(text.stage_rect().center().y, dialog->scroll.stage_rect().center().y, kMargin);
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

TEST_F(PaperPagesTest, WhoeverHasLostHearsHowNearHeCame) {
  open("revive");
  const Value captain = Object{{"definition_id", "unit_ch1_pursuer_captain"},
                               {"boss_tag", true},
                               {"alive", true},
                               {"stats", Object{{"hp", 63}, {"max_hp", 228}}}};
  const Value teams = Object{{"enemy", Value::array({captain})}};
  const Value battle = Object{{"final_state", Object{{"teams", teams}}}};
  game().model = Object{{"document", Object{{"battle_in_progress", battle}}}};
  game().redraw();
  wait();
  EXPECT_NE(player_.read().find("霍尔特队长的生命还剩 63 / 228"), std::string::npos)
      << player_.read();
}

TEST_F(PaperPagesTest, WhoeverThinksAgainAboutGrowthGoesOnWhereHeWas) {
  open("growth");
  game().dialog()->scroll.set_offset(500);
  frames(2);
  EXPECT_TRUE(player_.press("升级\n20 世界本源"));
  wait();
  EXPECT_TRUE(player_.press("再想想")) << player_.read();
  wait();
  EXPECT_EQ(game().dialog()->scroll.offset(), 500);
}

TEST_F(PaperPagesTest, NobodyHasToReadWhatTheDiskSays) {
  open("revive");
  services_->answers["MetaCycleService.command"] =
      Object{{"ok", false}, {"step", "write"}, {"error", "could not write meta_save.json"}};
  EXPECT_TRUE(player_.press("让它落下"));
  wait();
  EXPECT_EQ(player_.read().find("meta_save"), std::string::npos);
  EXPECT_NE(player_.read().find("什么也没花掉"), std::string::npos) << player_.read();
}

// What can't be read any more can be left, but only by somebody who was asked.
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

TEST_F(PaperPagesTest, TheTitleHasAWayOutOfWhatIsDamaged) {
  open("main");
  EXPECT_FALSE(player_.press("放下这段旅程"));
  open("main", [](SampleServices& services) {
    services.answers["ExplorationService.snapshot"] =
        Object{{"ok", false}, {"status", "abandon_run"}};
    services.run.erase("chapter1");
  });
  EXPECT_TRUE(player_.press("继续游戏"));
  wait();
  EXPECT_TRUE(player_.press("回主菜单"));
  wait();
  EXPECT_TRUE(player_.press("放下这段旅程"));
  EXPECT_EQ(sent(), "") << "it asks first";
  EXPECT_TRUE(player_.press("放下"));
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
       {"放下这段旅程", "放下", "再试一次", "继续游戏", "回主菜单", "放下这段旅程"}) {
    EXPECT_TRUE(player_.press(button)) << button << "\n" << player_.read();
    wait();
  }
}

TEST_F(PaperPagesTest, TheJournalTellsWhatIsNextAndHowToPlay) {
  open("journal");
  const std::string goals = player_.read();
  EXPECT_NE(goals.find("第七天傍晚\n沙在第 7 天响。\n"), goals.npos) << goals;
  EXPECT_TRUE(player_.press("玩法帮助"));
  wait();
  EXPECT_NE(player_.read().find("[\u2212 头七天]\n第七天傍晚，追兵会到。"), goals.npos)
      << player_.read();
  EXPECT_TRUE(player_.press("\u2212 头七天"));
  wait();
  EXPECT_NE(player_.read().find("[+ 头七天]\n[+ 进去和出来]"), goals.npos) << player_.read();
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
  const std::string one_variant = R"({"sections": [{"id": "first_week", "title_zh": "头七天",
      "variants": [{"zh": "只有这一种。"}], "common_zh": "大家都一样。"}]})";
  for (const auto& [text, shown] :
       {std::pair<std::string, const char*>{one_variant, "只有这一种。"},
        {R"({"sections": 3})", "[关上]"},
        {"{", "[关上]"}}) {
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
  EXPECT_EQ(shown.find("暖石", shown.find("[B] 暖石") + 12), shown.npos) << shown;
  EXPECT_TRUE(player_.press("[B] 暖石")) << shown;
  wait();
  EXPECT_NE(player_.read().find("已经是你的了。"), std::string::npos) << player_.read();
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
  } kCases[] = {{"receipt", "继续", kHere, false, "service"},
                {"receipt", "继续", "map_ch1_temporary_base", false, ""},
                {"receipt", "继续", kHere, true, ""},
                {"person_receipt", "离开", kHere, true, ""}};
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

// Thirteen of the sample's fourteen things can be sold, and one of these only by itself.
TEST_F(PaperPagesTest, EquipmentIsSoldByTheHeapOrOneByOne) {
  open("equipment_sale");
  EXPECT_FALSE(player_.press("出售已选"));
  EXPECT_TRUE(player_.press("选择"));
  EXPECT_TRUE(player_.press("全选筛选结果"));
  EXPECT_NE(player_.read().find("已选 12 件"), std::string::npos) << player_.read();
  EXPECT_TRUE(player_.press("出售已选"));
  wait();
  EXPECT_NE(player_.read().find("……另有 2 件装备\n出售 12 件装备"), std::string::npos)
      << player_.read();
  EXPECT_TRUE(player_.press("出售"));
  const std::string batch = sent();
  EXPECT_TRUE(batch.starts_with("Chapter1Service.sell_equipment_batch [\"thing/11\"")) << batch;

  open("equipment_sale");
  EXPECT_TRUE(player_.press("下一页"));
  wait();
  EXPECT_TRUE(player_.press("单件出售"));
  wait();
  EXPECT_TRUE(player_.press("出售"));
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
  EXPECT_TRUE(player_.press("睡吧"));
  wait();
  EXPECT_TRUE(marks.empty());
  is_asked_for = true;
  open("next_day");
  marks.clear();
  EXPECT_TRUE(player_.press("睡吧"));
  wait();
  EXPECT_EQ(marks, (std::vector<std::string>{"command", "ui_input_unblocked", "context",
                                             "command_profile", "command_end"}));
  InteractionMetrics::enabled = false;
}

TEST_F(PaperPagesTest, BetterUpgradesCanBeHadForAnAdvertisement) {
  host().tags = {"debug", "ad_mock"};
  open("choice");
  EXPECT_TRUE(player_.press("看广告，换更好的")) << player_.read();
  wait();
  EXPECT_TRUE(player_.press("观看广告"));
  const std::string request = sent();
  EXPECT_NE(request.find(R"("reward_type":"advanced_upgrade")"), request.npos) << request;

  open("choice", [](SampleServices& services) {
    services.cycle.set("ad_rights", "run-sample", "advanced_upgrade", Object{});
  });
  EXPECT_FALSE(player_.press("看广告，换更好的")) << "once per journey";
}

TEST_F(PaperPagesTest, WhatTheProfileRefusesIsTold) {
  host().tags = {"debug", "ad_mock"};
  open("choice", [](SampleServices& services) {
    services.answers["MetaCycleService.command"] = Object{{"ok", false}, {"error", "不行。"}};
  });
  EXPECT_TRUE(player_.press("看广告，换更好的"));
  wait();
  EXPECT_TRUE(player_.press("观看广告"));
  wait();
  EXPECT_NE(player_.read().find("不行。"), std::string::npos) << player_.read();
  EXPECT_TRUE(player_.press("再看一眼"));
  wait();
  EXPECT_EQ(player_.read().find("不行。"), std::string::npos) << player_.read();
}

// Whoever has closed his settlement may still change his mind, as soon as there are advertisements.
TEST_F(PaperPagesTest, TheLastRewardCanBeDoubledUntilTheNextJourney) {
  auto& ads = stage_.add<PlatformAds>();
  open("growth", [](SampleServices& services) {
    services.cycle.set("settlement", Object{{"base_reward", 45}, {"ad_status", "available"}});
  });
  EXPECT_FALSE(player_.press("看广告，再领 45 点世界本源"));
  host().tags = {"debug", "ad_mock"};
  ads.availability_changed.emit();
  game().dialog()->scroll.set_offset(9999);
  wait();
  EXPECT_TRUE(player_.press("看广告，再领 45 点世界本源")) << player_.read();
  wait();
  EXPECT_TRUE(player_.press("观看广告"));
  wait();
  EXPECT_TRUE(player_.press("看完了")) << player_.read();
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
    EXPECT_TRUE(player_.press("重试保存")) << player_.read();
    const std::string callback = sent();
    EXPECT_TRUE(callback.starts_with("MetaCycleService.command \"ad_callback\"")) << callback;
    EXPECT_EQ(callback.find('\n'), callback.npos);
    EXPECT_FALSE(player_.press("再试一次"));
    EXPECT_EQ(game().state.ad_request.empty(), works);
  }
}

}  // namespace
