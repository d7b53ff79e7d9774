/*
 * Starts the game the way a debug page with parameters does, and checks on which page, day or
 * floor the player then stands. The fixture answers the page's scripts out of a map of parameters,
 * makes a new screen and presses its way through whatever stands before the game. open() begins
 * with empty files, while reload() keeps them, so a test about coming back must call open() first
 * and reload() afterwards. Commands go through send(), which also clears away the receipts that
 * they leave.
 */
#include "services/documents/exploration_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/saves/save_root.h"
#include "services/test_entries/chapter2_test_entry.h"
#include "services/test_entries/chapter3_test_entry.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/campaign_files.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/game_screen/played_services.h"
#include "ui_dev/paper_fixture.h"

using namespace button_texts;

namespace {

// The game as a debug build's page opens it with some parameters.
class PaperTestEntriesTest : public PaperFixture {
 protected:
  PaperTestEntriesTest() {
    host().tags = {"debug", "web"};
    host().resources = &files_;
    // The answer is found by looking for get("name") in the script's text, and the map is read
    // anew at each call, so reload() can change the parameters without setting another answer. A
    // name that was not given is answered with an empty text.
    world_.page.answer = [this](const std::string& script) -> std::string {
      for (const auto& [name, value] : parameters_) {
        if (script.find("get(\"" + name + "\")") != script.npos) return value;
      }
      return "";
    };
  }

  // Opens the page on another machine, where nobody has played.
  void open(std::map<std::string, std::string> parameters) {
    // An empty area takes the place of the old screen before the files are exchanged, so no
    // running game is left standing on files that vanish beneath it.
    stage_.change_scene(std::make_unique<Area>());
    world_.files = {};
    restart();
    reload(std::move(parameters));
  }
  // Forgets what no page remembers from the one before it.
  void restart() {
    const std::string folder = MetaCycleService::profile_root(Chapter3TestEntry::ROOT, 1);
    // This memory belongs to the process and not to the files, so it would outlast a change of
    // scene. Only the entry for the staged profile's folder is reset; what was written to the
    // files stays.
    SaveRoot::of(world_.files.absolute(folder)) = SaveRoot();
  }
  // Opens it once more, and goes past the title into the game.
  void reload(std::map<std::string, std::string> parameters) {
    // The parameters have to be in place before the screen is made, or its first questions would
    // get the answers of the page before.
    parameters_ = std::move(parameters);
    ScreenState state;
    state.shell_page.clear();
    stage_.change_scene(std::make_unique<GameScreen>(std::make_unique<PlayedServices>(), state));
    UiMotion::reduced_motion = true;  // its own preferences say otherwise
    frames(60);
    // Neither this press nor the next one is checked, so a start that shows no such button simply
    // goes on.
    player_.press(kPlayAnyway);  // nothing outlasts a test
    frames(60);
    player_.press(kUnderstood);  // the word on stamina comes first in every dungeon
    frames(60);
    // A battle that is being replayed is watched to its end, so that the page after it is the one
    // tested. The limit of 500 rounds keeps a replay that never ends from hanging the test.
    for (int pulse = 0; game().replay.loaded && pulse < 500; ++pulse) frames(34);
  }
  // Does something, and reads what comes of it.
  void send(Command command) {
    game().send(std::move(command));
    frames(60);
    // One command can leave several receipts, one after the other. Each is acknowledged by its own
    // id and given time to go before the next look, and the loop ends early once none is pending.
    // After five it gives up.
    for (int pages = 0; pages < 5; ++pages) {
      const Value receipt = InteractionFeedback::pending(game().chapter());
      if (receipt.empty()) return;
      game().send({"Chapter1Service.acknowledge_result", {receipt["id"]}});
      frames(60);
    }
  }
  // The cast is not checked, so this may be called only once reload() has put a GameScreen on the
  // stage.
  GameView& game() { return static_cast<GameScreen&>(*stage_.scene()).view(); }

  CampaignFiles files_;
  std::map<std::string, std::string> parameters_;
};

TEST_F(PaperTestEntriesTest, EachMomentShowsWhatItIsFor) {
  const struct {
    const char* mode;
    const char* page;
    const char* text;
  } kCases[] = {
      {"", "world_dialogue", "第 15 天"},
      {"demon", "choice", "恶魔的契约房间"},
      {"guild", "map", "第 15 天"},
      {"settlement", "settlement", ""},
      {"stamina-exhaust", "map", "体力 1 /"},
      {"stamina-", "map", "体力 3 /"},
      {"seven-map2", "world_dialogue", "第 8 天"},
      {"seven-map3", "world_dialogue", "第 15 天"},
      {"seven-intro", "intro", ""},
      {"seven-revive7", "revive", ""},
      {"seven-guild", "map", "text_map_ch1_adventurer_guild"},
      {"seven-event-ailin_d1", "event", ""},
      {"seven-event-nobody", "map", "第 1 天"},
      {"seven-search", "room", "体力 "},
      {"seven-wild", "room", "体力 "},
      {"seven-goblin", "room", ""},
      {"seven-bone", "room", ""},
  };
  for (const auto& [mode, page, text] : kCases) {
    // The first row hands over an empty mode. A script cannot tell that from a missing parameter,
    // because the answer is an empty text in both cases.
    open({{"chapter3-test", "1"}, {"feature-ui-test", mode}});
    // An event that does not exist is no error here: seven-event-nobody has to end on the map of
    // the first day. The errors are printed along, since a failed start would show up as a wrong
    // page.
    EXPECT_EQ(std::string(DuePage::of(game()).name), page)
        << mode << " " << game().state.profile_error << game().state.error;
    EXPECT_TRUE(player_.sees(text)) << mode << "\n" << player_.read();
  }
}

// Whoever tests the end of a journey does that more than once.
TEST_F(PaperTestEntriesTest, AJourneyCanBeStagedAgain) {
  const std::map<std::string, std::string> moment = {{"chapter3-test", "1"},
                                                     {"feature-ui-test", "settlement"}};
  open(moment);
  for (size_t runs = 1; runs <= 3; ++runs) {
    EXPECT_EQ(std::string(DuePage::of(game()).name), "settlement") << game().state.profile_error;
    // The files are kept between the rounds, so the settlements add up: one on the first visit,
    // two on the second, three on the third. A journey that was not staged anew would leave the
    // number behind.
    EXPECT_EQ(game().cycle["settlements"].size(), runs);
    // The settled journey has to be left behind before the page is loaded again, so that the next
    // visit can stage another one.
    game().send_profile("prepare", Object{});
    frames(60);
    reload(moment);
  }
}

TEST_F(PaperTestEntriesTest, AStagedDefeatCanBeFoughtAgain) {
  host().tags = {"debug", "web", "ad_mock"};
  open({{"chapter3-test", "1"}, {"feature-ui-test", "seven-revive7"}});
  // The order matters, since each button appears only after the one before it was pressed.
  for (const char* const button : {kFightAgain, kWatch, kWatched}) {
    EXPECT_TRUE(player_.press(button)) << button << "\n" << player_.read();
    frames(60);
  }
  EXPECT_TRUE(game().replay.loaded) << player_.read();
  // The two errors are joined, so a text in either of them fails the check.
  EXPECT_EQ(game().state.profile_error + game().state.error, "");
}

TEST_F(PaperTestEntriesTest, TheLastFloorOffersNoWayFurtherDown) {
  open({{"chapter3-test", "1"}, {"feature-ui-test", "demon"}});
  EXPECT_TRUE(player_.press(kLeave));
  frames(60);
  EXPECT_FALSE(player_.press(kDescend));
  // This button is found on the same page, which shows that the way down is really absent and the
  // page not merely late.
  EXPECT_TRUE(player_.press(kBackToMap)) << player_.read();
}

// He can go back to a room that is told as settled, and find peace to eat there.
TEST_F(PaperTestEntriesTest, WhatLiesBehindThePrinceIsSettled) {
  for (const char* const mode : {"demon", "seven-wild"}) {
    open({{"chapter3-test", "1"}, {"feature-ui-test", mode}});
    Value trip = game().expedition();
    for (const char* const open_question : {"room_resolution", "blocking_choice"}) {
      // Both questions are emptied first, so that something still open where he stands now does
      // not decide the answer for the rooms behind him.
      trip.set(open_question, nullptr);
    }
    // Without this check an empty list would let the loop below pass without looking at a single
    // room.
    EXPECT_FALSE(trip["resolved_node_ids"].empty());
    for (const Value& room : trip["resolved_node_ids"]) {
      trip.set("current_room_instance_id", room);
      EXPECT_TRUE(ExplorationState::current_room_is_safe(trip)) << mode << " " << room.as_text();
    }
  }
}

TEST_F(PaperTestEntriesTest, HiddenRoomsAreSeenFloorAfterFloor) {
  const auto at = [](const char* step) {
    return std::map<std::string, std::string>{{"chapter3-test", "1"}, {"observer-step", step}};
  };
  open(at("2"));
  EXPECT_NE(game().state.profile_error, "") << "nobody begins on the second floor";
  // open() and not reload(), so the refused second floor leaves nothing behind for the first.
  open(at("1"));
  EXPECT_EQ(std::string(DuePage::of(game()).name), "map") << game().state.profile_error;
  const Value hidden = game().expedition()["hidden_room"];
  EXPECT_EQ(hidden["anchor_id"], game().expedition()["current_room_instance_id"]);
  EXPECT_EQ(hidden["outcome"], "trap");
  reload(at("1"));
  // The whole hidden room is compared, its anchor, outcome and node included, so a floor that was
  // drawn again would be noticed.
  EXPECT_EQ(game().expedition()["hidden_room"], hidden) << "the floor stays as it was";
  reload(at("2"));
  EXPECT_NE(game().state.profile_error.find("上一层的暗室还没有看完"), std::string::npos);

  // The refusal must not spoil the first floor: it is opened again and played on from there.
  reload(at("1"));
  const std::string anchor = hidden.text("anchor_id");
  const std::string found = hidden["node"].text("instance_id");
  // The search has to come before the move, because the hidden room is entered from its anchor
  // only once it has been found.
  send({"ExplorationService.search_current_room"});
  send({"ExplorationService.move_to", {found, anchor}});
  EXPECT_EQ(game().expedition()["current_room_instance_id"], found) << game().state.error;
  const Value room = game().expedition()["current_floor_graph"]["nodes"][found];
  send(
      {"ExplorationService.choose_room_option", {room["definition_snapshot"]["options"][0]["id"]}});
  EXPECT_TRUE(game().expedition()["hidden_room"].flag("claimed")) << game().state.error;
  // Now only the files can tell that the hidden room was claimed. If that were merely remembered
  // and never written, the second floor would be refused again.
  restart();
  reload(at("2"));
  EXPECT_EQ(game().state.profile_error, "");
  EXPECT_EQ(game().expedition()["current_floor"], 2);
}

TEST_F(PaperTestEntriesTest, TheSecondChapterOpensByAnArgument) {
  host().tags = {"debug"};
  host().arguments = {"--chapter2-test"};
  // No parameters are given, so the argument alone has to open the chapter.
  reload({});
  EXPECT_NE(player_.read().find("第 8 天"), std::string::npos);
  EXPECT_EQ(game().run()["run_id"], Chapter2TestEntry::ROOT);
  EXPECT_TRUE(world_.files.exists(Chapter2TestEntry::ROOT)) << "the player's profile is elsewhere";
  host().tags = {};
  // The argument is still set, but without the debug tag it no longer counts.
  EXPECT_FALSE(Chapter2TestEntry::enabled());
}

}  // namespace
