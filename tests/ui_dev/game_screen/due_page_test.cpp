/*
 * Checks which page the game shows for a given state, and which goes first when more than one is
 * due. Each row of a table lays JSON members over the cycle, the run and the chapter of a fresh
 * sample, in that order, and may then change the view by hand. DuePage::of() reads the finished
 * GameView, and the name it gives is compared with the row's. Services and screen are built anew
 * for each row, so none sees what another has changed.
 */
#include "ui_dev/game_screen/due_page.h"

#include "core/json.h"
#include "ui_dev/gallery/sample_game.h"
#include "ui_dev/paper_fixture.h"

namespace {

using PaperDuePageTest = PaperFixture;

// Members without their outer braces, since overlay() adds these and rows join several with
// commas. It is a char array, so joining it to a literal takes a std::string on one side.
constexpr char kReceipt[] = R"("interaction_feedback": {"pending": {"id": "feedback/1"}})";

// What is changed in a journey that goes on quietly, and the page that is due then. The later rows
// hold more than one reason for a page, and tell which goes first.
struct Case {
  const char* page;
  std::string chapter = "";  // members of the chapter state
  std::string run = "";      // members of the run
  std::string cycle = "";    // members of the profile's cycle
  std::function<void(GameView&)> change = [](GameView&) {};
};

// Sets each given member at the top of the document and leaves the others as they are. An empty
// string parses as {} and changes nothing, so a row can leave out what it doesn't need.
void overlay(Value& document, const std::string& members) {
  for (const auto& [name, value] : Json::parse("{" + members + "}").value.members()) {
    document.set(name, value);
  }
}

TEST_F(PaperDuePageTest, WhatIsShownFollowsFromRunProfileAndScreen) {
  const auto opens = [](const char* page) {
    return [page](GameView& game) { game.state.page = page; };
  };
  const std::string expedition = R"("exploration": {"exploration_type": "wilderness",
      "dungeon_id": "dungeon_ch1_validation_hall", "room_resolution": {"type": "room_choice"}})";
  // With flags emptied, stamina_intro is due. The rows with this text show that it goes before a
  // level_up choice, but after a receipt.
  const std::string dungeon = R"("exploration": {"exploration_type": "dungeon",
      "dungeon_id": "dungeon_ch1_goblin_camp"}, "flags": {})";
  const Case kCases[] = {
      {"map"},
      {"location", R"("location_panel_open": true)"},
      {"journal", R"("location_panel_open": true)", "", "", opens("journal")},
      {"move", "", "", "", opens("move")},
      {"equipment_sale", "", "", "", opens("equipment_sale")},
      {"room", expedition},
      {"withdraw", expedition, "", "", opens("withdraw")},
      {"stamina_intro", dungeon},
      {"stamina_intro",
       dungeon + R"(, "world_level_up": {"blocking_choice": {"type": "level_up"}})"},
      {"receipt", dungeon + ", " + kReceipt},
      {"day7_pursuer", R"("day7_pursuer_state": "preparation")", "", "", opens("journal")},
      {"event", R"("current_event": {}, "day7_pursuer_state": "preparation")"},
      {"receipt", kReceipt + std::string(R"(, "current_event": {})"), "", "", opens("journal")},
      {"choice",
       R"("world_level_up": {"blocking_choice": {"type": "level_up"}}, )" + std::string(kReceipt)},
      {"battle", kReceipt, "", "", [](GameView& game) { game.replay.error = "?"; }},
      {"error", kReceipt, "", "",
       [](GameView& game) {
         // The row above has this error alone and gets battle, though a receipt is waiting. With
         // state.error on top of it, error goes first.
         game.replay.error = "?";
         game.state.error = "?";
       }},
      {"error", "", "", R"("lifecycle": "terminal_choices", "terminal_run": {})",
       [](GameView& game) { game.state.profile_error = "?"; }},
      {"intro", R"("intro_seen": false)", "", "", [](GameView& game) { game.state.error = "?"; }},
      {"map", R"("intro_seen": false, "day": 8)"},

      {"chapter2_complete", R"("day": 14)", R"("campaign": {"chapter2_complete": true})"},
      {"chapter3_complete", R"("day": 21)", R"("campaign": {"chapter3_complete": true})"},
      {"start_draft", "", "", R"("lifecycle": "start_draft")"},
      {"settlement", "", "", R"("lifecycle": "settlement")"},
      {"terminal_choices", "", "",
       R"("lifecycle": "terminal_choices", "terminal_run": {"phase7_terminal": {}})"},
      {"map", "", "", R"("lifecycle": "terminal_choices", "terminal_run": {})"},  // its last battle
      {"revive", "", "", R"("lifecycle": "terminal_choices")",
       [](GameView& game) { game.state.revive_offer = true; }},
      {"milestone_rewards", kReceipt, "",
       R"("campaign_transition": {"milestone_day": 7, "stage": "choices_pending"})",
       [](GameView& game) { game.state.ad_request = "ad"; }},
      {"main", "", "", R"("lifecycle": "meta_ready")"},
      {"ad", "", "", R"("lifecycle": "meta_ready")",
       [](GameView& game) { game.state.ad_request = "ad"; }},
      {"settings", "", "", R"("lifecycle": "settlement")",
       [](GameView& game) { game.state.shell_page = "settings"; }},
  };
  for (const Case& one : kCases) {
    auto services = std::make_unique<SampleServices>();
    overlay(services->cycle, one.cycle);
    overlay(services->run, one.run);
    // Taken after the run's overlay and put back before project(), so that the model is made from
    // both changes.
    Value chapter = services->run["chapter1"];
    overlay(chapter, one.chapter);
    services->run.set("chapter1", chapter);
    // Cycle and model are kept before the move, since services is null once the screen owns them.
    const Value cycle = services->cycle;
    const Value model = services->project(services->run);
    GameScreen screen(std::move(services));
    GameView& game = screen.view();
    game.state.shell_page.clear();
    game.cycle = cycle;
    game.model = model;
    // Comes last, so that nothing set above overwrites the page or error a row asks for.
    one.change(game);
    EXPECT_STREQ(DuePage::of(game).name, one.page) << one.chapter << one.run << one.cycle;
  }
}

}  // namespace
