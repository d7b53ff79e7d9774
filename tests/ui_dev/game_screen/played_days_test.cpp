#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <optional>
#include <random>
#include <set>

#include "core/borrowed_files.h"
#include "core/canonical_json.h"
#include "core/finish.h"
#include "core/folder_lock.h"
#include "core/json.h"
#include "core/log.h"
#include "core/testing/failing_files.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/interaction_feedback.h"
#include "services/saves/save_migrations.h"
#include "services/saves/save_root.h"
#include "services/saves/save_service.h"
#include "services/saves/testing/played.h"
#include "services/test_entries/chapter3_test_entry.h"
#include "services/text/player_text.h"
#include "ui_dev/gallery/played_days.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/campaign_files.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/paper_fixture.h"

using namespace button_texts;

namespace {

constexpr char kNoContent[] = "text_code_ui_phase7_ui_8049138a2f00";

// Services that also note what they refuse. That the black market has closed is meant for the
// player.
class WatchedDays : public PlayedDays {
 public:
  explicit WatchedDays(std::string& refused) : refused_(refused) {}
  ~WatchedDays() override { end_tasks(); }

  Task<Value> answer(Command command) override {
    const std::string name = command.name;
    const Value answer = co_await PlayedDays::answer(std::move(command));
    if (!answer.flag("ok") && answer.text("code") != "special_shop_unavailable") {
      refused_ += name + ": " + answer.text("code") + " " + answer.text("error") + "\n";
    }
    co_return answer;
  }

 private:
  std::string& refused_;
};

// Somebody who presses whatever he has pressed least, in the real game with its own content.
//
//   PRESSES=500 SEED=3 SHOW=1 build/sanitized/test_ui_dev --gtest_filter='PaperPlayedDays*'
//
// plays longer and tells what he sees. With CYCLES=4 a whole campaign is slept through so many
// times.
class PaperPlayedDaysTest : public PaperFixture {
 protected:
  PaperPlayedDaysTest() {
    log_ = Log::redirect([this](Log::Level level, const std::string& line) {
      if (level == Log::Level::kError) went_wrong_ += line + "\n";
    });
  }
  ~PaperPlayedDaysTest() override { Log::redirect(log_); }

  static int setting(const char* name, int otherwise) {
    const char* const value = getenv(name);
    return value ? atoi(value) : otherwise;
  }

  void begin() {
    ScreenState state;
    state.shell_page.clear();
    stage_.change_scene(
        std::make_unique<GameScreen>(std::make_unique<WatchedDays>(went_wrong_), state));
    UiMotion::reduced_motion = true;  // its own preferences say otherwise
    frames(40);
  }
  GameView& game() { return static_cast<GameScreen&>(*stage_.scene()).view(); }

  static void collect(const Node& node, std::vector<Button*>& buttons) {
    for (const auto& child : node.children()) {
      auto* const button = dynamic_cast<Button*>(child.get());
      if (button && button->visible_in_tree() && !button->disabled()) buttons.push_back(button);
      collect(*child, buttons);
    }
  }
  // What can be pressed: in the dialog on top, or on the page without one.
  std::vector<Button*> buttons() {
    std::vector<Button*> all;
    const auto& dialogs = game().dialogs.children();
    for (auto dialog = dialogs.rbegin(); dialog != dialogs.rend() && all.empty(); ++dialog) {
      collect(**dialog, all);
    }
    if (all.empty()) collect(*stage_.scene(), all);
    return all;
  }
  static std::string name_of(const Button& button) {
    if (!button.text().empty()) return button.text();
    std::string name = button.name();
    std::function<void(const Node&)> read = [&](const Node& node) {
      for (const auto& child : node.children()) {
        const auto* const text = dynamic_cast<const TextControl*>(child.get());
        if (text) name += text->text() + "/";
        read(*child);
      }
    };
    if (name.empty()) read(button);
    return name;
  }
  void show(int press, const std::string& page) {
    const Value chapter = game().chapter();
    const Value prince = chapter["prince"];
    std::printf("---- %d: day %s, time %s, gold %s, health %s, level %s, %s %s\n", press,
                chapter["day"].to_text().c_str(), chapter["time_current"].to_text().c_str(),
                chapter["gold"].to_text().c_str(), prince["current_hp"].to_text().c_str(),
                prince["level"].to_text().c_str(), DuePage::of(game()).name,
                game().state.error.c_str());
    const std::string next_day = PlayerText::text(kNextDay);
    const size_t end_of_page = page.rfind(next_day);
    const size_t dialog = end_of_page == page.npos ? 0 : end_of_page + next_day.size() + 2;
    std::fputs(page.c_str() + dialog, stdout);
  }

  // Whatever can be pressed has to work.
  void press_button(Button& button) {
    const std::string pressed = DuePage::of(game()).name + (": " + name_of(button));
    button.press();
    frames(30);
    EXPECT_EQ(std::exchange(went_wrong_, ""), "") << "after a press on " << pressed;
  }

  // Presses what he has pressed least, so many times.
  void play(int presses) {
    std::mt19937 random(setting("SEED", 7));
    went_wrong_.clear();  // the browser asks before it opens a profile that won't last
    for (int press = 0; press < setting("PRESSES", presses); ++press) {
      while (game().replay.loaded && !game().replay.settling) frames(34);
      frames(60);
      const std::string page = player_.read();
      EXPECT_EQ(page.find("text_"), std::string::npos) << page;
      if (setting("SHOW", 0)) show(press, page);
      // Whoever reads about himself stops at some point.
      if (game().state.page == "character" && random() % 2 == 0 && player_.press(kBack)) continue;
      std::vector<Button*> choices = buttons();
      ASSERT_FALSE(choices.empty()) << page;
      std::ranges::shuffle(choices, random);
      const auto key = [&](const Button* button) {
        return DuePage::of(game()).name + name_of(*button);
      };
      Button* const choice = *std::ranges::min_element(
          choices, {}, [&](const Button* button) { return pressed_[key(button)]; });
      ++pressed_[key(choice)];
      if (setting("SHOW", 0)) std::printf(">>>> %s\n", name_of(*choice).c_str());
      press_button(*choice);
    }
  }

  // Sleeps until the title comes back, and gives the pages that were seen. What is wished for is
  // pressed first.
  std::vector<std::string> sleep_through(std::vector<std::string> wishes) {
    for (const char* const usual : {kSleep, kNextDay, kSkipIntro, kFight, kKeep, kChoose, kLearn,
                                    kGoOn, kLeave, kStart, kPlayOn, kBack}) {
      wishes.push_back(usual);
    }
    std::vector<std::string> seen = {""};
    for (int press = 0; press < 150 && seen.back() != "main"; ++press) {
      if (const std::string page = DuePage::of(game()).name; page != seen.back()) {
        seen.push_back(page);
      }
      while (game().replay.loaded && !game().replay.settling && !game().state.speed_offer) {
        if (game().replay.playback.get_speed() != 6) EXPECT_TRUE(player_.press("6×"));
        frames(34);
      }
      frames(60);
      if (setting("SHOW", 0)) show(press, player_.read());
      if (const std::string page = DuePage::of(game()).name; page != seen.back()) {
        seen.push_back(page);
      }
      const std::vector<Button*> choices = buttons();
      if (choices.empty()) break;
      Button* choice = choices.back();  // the first may only show what he has got
      for (const std::string& wish : wishes) {
        const auto found = std::ranges::find(choices, PlayerText::resolve(wish),
                                             [](const Button* one) { return name_of(*one); });
        if (found == choices.end()) continue;
        choice = *found;
        break;
      }
      if (setting("SHOW", 0)) std::printf(">>>> %s\n", name_of(*choice).c_str());
      press_button(*choice);
    }
    return seen;
  }

  // Changes the journey under way while nobody plays.
  void change_run(const std::function<void(Value& run)>& change) {
    stage_.change_scene(std::make_unique<Area>());
    SaveService saves(folder());
    Value run = finish(saves.load("run"))["document"];
    change(run);
    EXPECT_TRUE(finish(saves.save("run", run)).flag("ok"));
    forget_saves();
  }
  // Leaves it as an earlier version of the game had saved it.
  void age_run(int64_t schema_version) {
    const std::string file = folder() + "/run_save.json";
    const Value run = Json::parse(world_.files.read(file).text.as_text()).value;
    world_.files.write(
        file, CanonicalJson::with_checksum(played::saved_by(schema_version, run)).text("text"));
    forget_saves();
  }
  // Gives the prince of the journey under way a strength that nobody withstands.
  void make_giant() {
    change_run([](Value& run) {
      for (const char* const attribute : {"might", "dexterity", "constitution", "willpower"}) {
        run.set("chapter1", "prince", attribute, 400);
      }
    });
    begin();
  }
  // Where the player's journey lies.
  static std::string folder() { return MetaCycleService::profile_root("phase5_diagnostics", 1); }
  // As if the game began anew.
  void forget_saves() { SaveRoot::of(world_.files.absolute(folder())) = SaveRoot(); }

  // Closes the game, has somebody change its files meanwhile, and starts it again.
  void start_again(const std::function<void()>& change = {}) {
    stage_.change_scene(std::make_unique<Area>());
    if (change) change();
    forget_saves();
    stage_.change_scene(std::make_unique<GameScreen>(std::make_unique<PlayedServices>()));
    frames(60);
  }
  // Presses one button after the other.
  void press(const std::vector<const char*>& buttons) {
    for (const char* const button : buttons) {
      EXPECT_TRUE(player_.press(button)) << button << "\n" << player_.read();
      frames(60);
    }
  }

  // Has the game do something that nobody pressed.
  void send(Command command) {
    game().send(std::move(command));
    frames(60);
    EXPECT_EQ(game().state.error, "") << went_wrong_;
  }

  std::map<std::string, int> pressed_;
  std::string went_wrong_;  // since the last press: what was refused or logged
  Log::Sink log_;
};

TEST_F(PaperPlayedDaysTest, WhateverIsPressedThereIsAlwaysSomethingToDo) {
  begin();
  play(80);
}

TEST_F(PaperPlayedDaysTest, WhoeverPlaysInEnglishReadsNoChinese) {
  DisplayLocale::set_language("en");
  begin();
  play(80);
  for (const auto& [chinese, english] : DisplayLocale::missing().members()) {
    ADD_FAILURE() << chinese << "\n" << english.to_text();
  }
}

TEST_F(PaperPlayedDaysTest, NorIsAnybodyLostInADungeon) {
  begin();
  // Nobody who meets him on the way keeps him.
  change_run([](Value& run) { run.set("chapter1", "location_id", "map_ch1_wilderness_depths"); });
  begin();
  send({"Chapter1Service.complete_intro"});
  const char* const dungeon = getenv("DUNGEON");
  send({"ExplorationService.enter", {dungeon ? dungeon : "dungeon_ch1_wilderness_depths"}});
  play(60);
}

// The same in the later chapters.
TEST_F(PaperPlayedDaysTest, NorInTheLaterChapters) {
  CampaignFiles files;
  host().resources = &files;
  host().tags = {"debug", "web"};
  for (const char* const mode : {"seven-map2", "seven-map3"}) {
    world_.page.answer = [&](const std::string& script) -> std::string {
      return script.find("get(\"chapter3-test\")") != script.npos     ? "1"
             : script.find("get(\"feature-ui-test\")") != script.npos ? mode
                                                                      : "";
    };
    stage_.change_scene(std::make_unique<Area>());
    world_.files = {};
    const std::string folder = MetaCycleService::profile_root(Chapter3TestEntry::ROOT, 1);
    SaveRoot::of(world_.files.absolute(folder)) = SaveRoot();
    begin();
    player_.press(kPlayAnyway);  // nothing outlasts a test
    frames(60);
    play(40);
  }
  host().resources = &resources_;
}

// Whoever went into a dungeon with an earlier version still has to read what he did there last.
// Then he finds all that its floors lacked, and can walk on.
TEST_F(PaperPlayedDaysTest, TheDungeonOfAnEarlierVersionGoesOn) {
  begin();
  send({"Chapter1Service.complete_intro"});
  change_run([](Value& run) {
    run.set("chapter1", "location_id", "map_ch1_wilderness_depths");
    run.set("chapter1", "dungeons", "goblin_unlocked", true);
  });
  begin();
  send({"ExplorationService.enter", {"dungeon_ch1_goblin_camp"}});
  ASSERT_TRUE(game().in_expedition());
  Value entered = game().run();
  entered.change("chapter1", [](Value& chapter) {
    InteractionFeedback::finish(chapter, "", "found");
    InteractionFeedback::seal(chapter, ContentDB());
  });
  for (int64_t version = 17; version <= SaveMigrations::CURRENT_SCHEMA_VERSION; ++version) {
    SCOPED_TRACE(version);
    change_run([&](Value& run) { run = entered; });
    age_run(version);
    begin();
    EXPECT_STREQ(DuePage::of(game()).name, "receipt");
    EXPECT_TRUE(player_.press(kGoOn));
    frames(60);
    EXPECT_STREQ(DuePage::of(game()).name, "stamina_intro");
    EXPECT_TRUE(player_.press(kUnderstood));
    frames(60);
    const Value dungeon = game().expedition();
    EXPECT_GT(dungeon["stamina"].integer("current"), 0);
    EXPECT_TRUE(dungeon["special_room_schedule"].flag("initialized"));
    const Value here = dungeon["current_room_instance_id"];
    const Value way = dungeon["current_floor_graph"]["adjacency"][here.as_text()][0];
    send({"ExplorationService.move_to", {way, here}});
    EXPECT_EQ(game().expedition()["current_room_instance_id"], way);
  }
}

// Somebody who was too tired to walk when the game ended is carried home.
TEST_F(PaperPlayedDaysTest, WhoeverIsExhaustedComesHome) {
  begin();
  send({"Chapter1Service.complete_intro"});
  change_run([](Value& run) { run.set("chapter1", "location_id", "map_ch1_wilderness_depths"); });
  begin();
  send({"ExplorationService.enter", {"dungeon_ch1_wilderness_depths"}});
  Value tired = game().run();
  tired.change("chapter1", "exploration", "stamina", [](Value& stamina) {
    stamina.set_all({{"current", 0}, {"exhausted", true}});
  });
  change_run([&](Value& run) { run = tired; });
  begin();
  EXPECT_STREQ(DuePage::of(game()).name, "stamina_loss");
  EXPECT_FALSE(game().in_expedition());
}

// Somebody who only sleeps meets the pursuer, loses, and is paid for his week.
TEST_F(PaperPlayedDaysTest, AJourneyEndsAndTheNextOneCanBegin) {
  begin();
  const std::vector<std::string> pages = sleep_through({kLetItFall});
  for (const char* const page : {"day7_pursuer", "battle", "revive", "settlement"}) {
    EXPECT_EQ(std::ranges::count(pages, page), 1) << page;
  }
  EXPECT_EQ(pages.back(), "main");
}

// Where there are advertisements, he can fight the pursuer once more, fast, and have his pay
// doubled.
TEST_F(PaperPlayedDaysTest, ALostJourneyGetsASecondChance) {
  host().tags = {"debug", "ad_mock"};
  begin();
  const std::vector<std::string> pages = sleep_through({kFightAgain, kDoublePay, kWatch, kWatched});
  EXPECT_EQ(std::ranges::count(pages, "battle"), 3) << "before and after the offer, and once more";
  EXPECT_EQ(std::ranges::count(pages, "revive"), 1);
  EXPECT_EQ(std::ranges::count(pages, "speed_offer"), 1) << "it lasts for the journey";
  EXPECT_EQ(pages.back(), "main");
  EXPECT_EQ(game().cycle["settlement"].text("ad_status"), "used");
}

// A giant sleeps through a campaign and wins its battles. The sand takes him back, until it fails.
TEST_F(PaperPlayedDaysTest, ACampaignLeadsIntoTheNextCycle) {
  CampaignFiles files;
  host().resources = &files;
  for (int cycle = 1; cycle <= setting("CYCLES", 1); ++cycle) {
    world_.random = FixedRandom({static_cast<uint8_t>(cycle)});  // each journey has its own
    begin();
    make_giant();
    const std::vector<std::string> pages = sleep_through({kTakeAlong, kIntoChapter3, kUpTheSteps});
    for (const char* const page :
         {"day7_pursuer", "chapter2_complete", "day21_pursuer", "settlement"}) {
      EXPECT_EQ(std::ranges::count(pages, page), 1) << page;
    }
    EXPECT_EQ(std::ranges::count(pages, "world_dialogue"), 2) << "each new chapter begins with one";
    EXPECT_EQ(std::ranges::count(pages, "final_challenge"), cycle < 4 ? 0 : 1);
    EXPECT_EQ(pages.back(), "main");
    EXPECT_EQ(CycleProgressionRules::next_number(game().cycle), cycle + 1);
  }
  host().resources = &resources_;
}

// The game's own content, from its first morning to the end of its last chapter.
TEST_F(PaperPlayedDaysTest, TheVictorOfTheLastChapterTakesTheSandAlong) {
  begin();
  make_giant();
  const std::vector<std::string> pages = sleep_through({kTakeAlong, kIntoChapter3, kUpTheSteps});
  EXPECT_EQ(std::vector(pages.end() - 4, pages.end()),
            (std::vector<std::string>{"milestone_rewards", "time_sand", "settlement", "main"}));
}

// The files that came with the game, whose content can't be read at first.
class BrokenFiles : public DiskFiles {
 public:
  using DiskFiles::DiskFiles;
  FileText read(const std::string& path) const override {
    return is_broken && path.starts_with("content/catalogs") ? FileText{} : DiskFiles::read(path);
  }
  bool is_broken = true;
};

// A journey is never opened without the content that it needs.
TEST_F(PaperPlayedDaysTest, WhereTheContentIsBrokenOnlyItsReturnHelps) {
  BrokenFiles files{"build/sanitized/resources"};
  host().resources = &files;
  stage_.change_scene(std::make_unique<GameScreen>(std::make_unique<PlayedServices>()));
  frames(60);
  for (const bool is_broken : {true, false}) {
    files.is_broken = is_broken;
    EXPECT_TRUE(player_.press(kTryAgain)) << player_.read();
    frames(60);
    EXPECT_EQ(player_.sees(kNoContent), is_broken);
    EXPECT_EQ(game().cycle.empty(), is_broken) << player_.read();
  }
  host().resources = &resources_;
}

// Whatever of his files is damaged or gone, and whatever of his things the game no longer knows,
// the player comes to another journey.
TEST_F(PaperPlayedDaysTest, WhatIsLostIsLeftAtTheTitle) {
  const std::vector<const char*> kAfterRun = {kPlayOn, kToMenu, kLeaveRun, kYesLeaveRun, kStart};
  const auto damage = [&](const std::string& kind, const char* text) {
    for (const std::string& file : world_.files.list(folder())) {
      const std::string path = folder() + "/" + file;
      if (!file.starts_with(kind)) continue;
      text ? world_.files.write(path, text) : world_.files.remove(path);
    }
  };
  const struct {
    const char* what;
    std::function<void()> damage;
    std::vector<const char*> buttons;
  } kCases[] = {
      {"damaged run", [&] { damage("run", "{"); }, kAfterRun},
      {"lost run", [&] { damage("run", nullptr); }, kAfterRun},
      {"run from before its last chapter",
       [&] {
         SaveService saves(folder());
         Value meta = finish(saves.load("meta"))["document"];
         Value journal =
             CampaignTransition::lock_result(played::with_pursuer("victory", 7), 7)["journal"];
         journal.set_all(
             {{"stage", "committed"}, {"xp_granted", CampaignTransition::milestone_xp(journal)}});
         meta.set("cycle", "campaign_transition", journal);
         EXPECT_TRUE(finish(saves.save("meta", meta)).flag("ok"));
       },
       kAfterRun},
      {"damaged profile", [&] { damage("meta", "{"); }, {kBeginAnew, kBeginAnew, kStart}},
      {"unknown artifact",
       [&] {
         change_run([](Value& run) {
           run.push("chapter1", "inventory", "artifact_ids", "artifact_ch1_forgotten");
         });
       },
       kAfterRun},
      {"unknown piece",
       [&] {
         change_run([](Value& run) {
           run.set("chapter1", "prince", "equipment", "ring", "equipment_ch1_forgotten");
         });
       },
       kAfterRun},
      {"unknown upgrade",
       [&] {
         change_run([](Value& run) {
           run.set("chapter1", "prince", "upgrade_levels", "upgrade_ch1_forgotten", 1);
         });
       },
       kAfterRun},
      // Only the last evening shows that nobody can fight with him. The first press has
      // the words before it written out.
      {"unknown hireling",
       [&] {
         change_run([](Value& run) {
           run.set("chapter1", "day", 7);
           run.set("chapter1", "intro_seen", true);
           run.set("chapter1", "party", "hireling",
                   Object{{"unit_id", "unit_ch1_hireling_forgotten"},
                          {"instance_id", "hire/1"},
                          {"max_hp", 40},
                          {"current_hp", 40},
                          {"down_today", false}});
         });
       },
       {kPlayOn, kNextDay, kSleep, kFight, kLookAgain, kToMenu, kLeaveRun, kYesLeaveRun, kStart}}};
  for (const auto& [what, damage, buttons] : kCases) {
    SCOPED_TRACE(what);
    begin();
    start_again(damage);
    press(buttons);
    EXPECT_EQ(game().lifecycle(), "start_draft") << player_.read();
  }
}

// Files may only have been away, as when somebody moves them to another machine. Whatever the
// player is about to give up then, he doesn't lose it.
TEST_F(PaperPlayedDaysTest, WhatIsThereAgainIsNotGivenUp) {
  const struct {
    const char* file;
    const char* text;  // that stands there meanwhile
    std::vector<const char*> before;
    std::vector<const char*> after;
  } kCases[] = {
      {"run_save.json", "", {kPlayOn, kToMenu, kLeaveRun}, {kYesLeaveRun}},
      {"run_save.json", "{", {kPlayOn, kToMenu, kLeaveRun}, {kYesLeaveRun}},
      {"meta_save.json", "{", {kBeginAnew}, {kBeginAnew, kPlayOn}},
  };
  for (const auto& [file, text, before, after] : kCases) {
    SCOPED_TRACE(file + std::string(text));
    begin();
    const std::string path = folder() + "/" + file;
    const Value sound = world_.files.read(path).text;
    const std::string run_id = game().run().text("run_id");
    start_again([&, text = text] {
      world_.files.remove(path + ".bak");
      *text ? world_.files.write(path, text) : world_.files.remove(path);
    });
    press(before);
    world_.files.write(path, sound);
    press(after);
    EXPECT_TRUE(player_.sees(kSkipIntro)) << player_.read();
    EXPECT_EQ(game().run().text("run_id"), run_id);
  }
}

// What a newer version wrote is neither changed nor given up, and the player is told so for as long
// as it lasts.
TEST_F(PaperPlayedDaysTest, SavesOfANewerVersionWaitForIt) {
  constexpr char kNewer[] = "text_code_ui_saved_response_newer";
  for (const std::string file : {"run_save.json", "meta_save.json"}) {
    SCOPED_TRACE(file);
    begin();
    const std::string path = folder() + "/" + file;
    Value text = world_.files.read(path).text;
    const Value sound = text;
    start_again([&] {
      Value document = Json::parse(text.as_text()).value;
      document.set("schema_version", SaveMigrations::CURRENT_SCHEMA_VERSION + 1);
      text = CanonicalJson::with_checksum(document)["text"];
      world_.files.write(path, text);
    });
    if (file == "run_save.json") press({kPlayOn});
    EXPECT_TRUE(player_.sees(kNewer)) << player_.read();
    file == "run_save.json" ? press({kLookAgain}) : press({kExit, kBack, kTryAgain});
    EXPECT_TRUE(player_.sees(kNewer)) << player_.read();
    if (file == "run_save.json") press({kToMenu});
    EXPECT_FALSE(player_.sees(kLeaveRun) || player_.sees(kBeginAnew)) << player_.read();
    EXPECT_EQ(world_.files.read(path).text, text);
    world_.files.write(path, sound);
  }
}

// He is told what to do, and can go on as soon as he has done it.
TEST_F(PaperPlayedDaysTest, ADiskThatIsFullIsNamed) {
  constexpr char kNoRoom[] = "text_code_ui_saved_response_e8e9acbf3e48";
  constexpr char kDayWaits[] = "text_code_ui_game_screen_commands_3827a55e56ac";
  FailingFiles files(world_.files);
  host().user_files = &files;
  const auto fill_disk = [&](bool is_full) {
    files.fail_at(is_full ? 1 : 0, FailingFiles::Fault::kDiskFull);
  };
  start_again([&] { fill_disk(true); });
  EXPECT_TRUE(player_.sees(kNoRoom)) << player_.read();
  EXPECT_EQ(player_.read().find(".json"), std::string::npos) << player_.read();
  fill_disk(false);
  press({kTryAgain});
  EXPECT_FALSE(player_.sees(kNoRoom)) << player_.read();

  begin();
  press({kSkipIntro});
  fill_disk(true);
  press({kNextDay, kSleep});
  EXPECT_TRUE(player_.sees(kNoRoom)) << player_.read();
  EXPECT_TRUE(player_.sees(kDayWaits)) << player_.read();
  fill_disk(false);
  press({kLookAgain});
  if (game().chapter()["day"] == 1) press({kNextDay, kSleep});
  EXPECT_EQ(game().chapter()["day"], 2) << player_.read();

  // On a pursuer's evening it is the outcome of his fight that can't be written.
  change_run([](Value& run) { run.set("chapter1", "day", 7); });
  begin();
  press({kNextDay, kSleep});
  fill_disk(true);
  press({kFight, kLookAgain});
  EXPECT_TRUE(player_.sees(kNoRoom)) << player_.read();
  EXPECT_TRUE(player_.sees(kDayWaits)) << player_.read();
  fill_disk(false);
  press({kLookAgain});
  EXPECT_TRUE(game().replay.is_shown()) << player_.read();
  host().user_files = &world_.files;
}

// Where nothing is kept, the player is asked until he agrees, and can then play on. Whenever he is
// about to leave he hears it again.
TEST_F(PaperPlayedDaysTest, WhoeverWouldLoseHisJourneyIsAskedAgain) {
  constexpr char kIsLost[] = "text_code_service_web_persistence_bridge_60950e399879";
  constexpr char kLeaveDay[] = "text_code_ui_main_page_0d76d35f573c";
  begin();
  start_again([] { host().tags = {"web"}; });
  press({kBack, kExit, kBack, kTryAgain, kBack, kTryAgain, kPlayAnyway, kPlayOn, kSkipIntro});
  send({"Chapter1Service.next_day"});
  EXPECT_EQ(game().chapter()["day"], 2);
  frames(300);  // until the night has gone
  press({"text_code_ui_main_page_4ce4cafdd056"});
  EXPECT_TRUE(player_.sees(kIsLost)) << player_.read();
  press({kLeaveDay, kExit});
  EXPECT_TRUE(player_.sees(kIsLost)) << player_.read();
}

// A second window has only a copy of the saves. Once the first has gone it goes on with the saves
// themselves, unless the player has begun to play on the copy, which would be lost then.
TEST_F(PaperPlayedDaysTest, ASecondWindowTakesOverWhenTheFirstIsClosed) {
  constexpr char kIsElsewhere[] = "text_code_service_web_persistence_bridge_second_window";
  const std::string path = testing::TempDir() + "second_window_" + std::to_string(getpid());
  DiskFiles disk(path);
  disk.make_folder("");
  for (const bool plays_on_copy : {false, true}) {
    std::optional<FolderLock> first(path);
    BorrowedFiles copy(disk);
    host().user_files = &copy;
    start_again();
    press({kBack, kTryAgain});
    EXPECT_TRUE(player_.sees(kIsElsewhere)) << player_.read();
    press({plays_on_copy ? kPlayAnyway : kBack});
    first.reset();
    game().retry_profile();
    frames(60);
    EXPECT_EQ(host().user_files, plays_on_copy ? static_cast<Files*>(&copy) : &disk);
    press({kExit});
    EXPECT_EQ(player_.sees(kIsElsewhere), plays_on_copy) << player_.read();
    stage_.change_scene(std::make_unique<Area>());
    host().user_files = &world_.files;
  }
  std::filesystem::remove_all(path);
}

}  // namespace
