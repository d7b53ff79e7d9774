/*
 * Plays the story of the hourglass that is told after a finished campaign, and checks when it is
 * due, which command ends it and what page follows. The tests on the stage press through the pages
 * or let the turning run, then compare the commands sent. sent() hands over what has come since it
 * was last asked, so a second call shows whether anything was sent twice. The last two tests need
 * no page and ask the story's rules about a finished run directly.
 */
#include "services/saves/testing/played.h"
#include "ui_dev/game_screen/game_screen_fixture.h"
#include "ui_dev/time_sand/sand_fx.h"
#include "ui_dev/time_sand/time_sand_story.h"

namespace {

class PaperTimeSandTest : public GameScreenFixture {
 protected:
  // Reads on until the hourglass is turned.
  void read_to_the_turning() {
    // The first page has a button of its own and the three after it share one, so the order is
    // fixed. The wait after each press lets the next page come up.
    for (const char* const answer :
         {"text_code_ui_time_sand_page_f75a13f21d63", kGoOn, kGoOn, kGoOn}) {
      EXPECT_TRUE(player_.press(answer)) << player_.read();
      wait();
    }
  }
  std::string page() { return DuePage::of(game()).name; }
};

constexpr char kEnds[] = "Chapter1Service.end_completed_campaign";

TEST_F(PaperTimeSandTest, TurningTheSandEndsTheFirstCampaigns) {
  open("time_sand_turns");
  frames(900);
  EXPECT_EQ(sent(), "") << "it takes ten seconds";
  // The turning ends by itself somewhere between 900 and 1100 frames, and by then the command must
  // have been sent exactly once.
  frames(200);
  EXPECT_EQ(sent(), kEnds);
  EXPECT_EQ(page(), "chapter3_complete") << "what is told is not told again";
}

TEST_F(PaperTimeSandTest, ThePlayerCanSkipTheTurningOnce) {
  open("time_sand_turns");
  EXPECT_TRUE(player_.press(kSkipTimeSand));
  EXPECT_EQ(sent(), kEnds);
  // Longer than the whole turning takes, so an animation that still ran on after the skip would
  // send its command a second time here.
  frames(1200);
  EXPECT_EQ(sent(), "");
}

TEST_F(PaperTimeSandTest, TheHourglassStandsUntilTheCampaignHasEnded) {
  open("time_sand_turns");
  EXPECT_TRUE(player_.press(kSkipTimeSand));
  EXPECT_FALSE(game().dialog()) << "the page behind would only flash";
  EXPECT_EQ(sent(), kEnds);

  open("time_sand_turns");
  // This command is still on its way when the sand runs out, so the end has to queue behind it.
  game().send({"Chapter1Service.close_location_panel"});
  for (const auto& part : stage_.find<Control>("TimeSandCinematic")->children()) {
    // The end of the animation is announced by hand, which spares the test the wait and puts the
    // moment right after the command.
    if (auto* const sand = dynamic_cast<SandFx*>(part.get())) sand->finished.emit();
  }
  EXPECT_EQ(sent(), std::string("Chapter1Service.close_location_panel\n") + kEnds)
      << "the end waits for the command before it";
}

TEST_F(PaperTimeSandTest, WithLessMotionNothingTurns) {
  open("time_sand");
  read_to_the_turning();
  // No frames are let pass for an animation: the last press alone has to send the end.
  EXPECT_EQ(sent(), kEnds);

  // Starts shortly before the end: one press leads to the last words, and the next one ends the
  // campaign.
  open("time_sand", [](SampleServices& services) { services.state.sand_page = 3; });
  EXPECT_TRUE(player_.press(kGoOn)) << player_.read();
  const std::string last_words = player_.read();
  player_.press(kGoOn);
  EXPECT_EQ(player_.read(), last_words) << "the page behind would only flash";
  EXPECT_EQ(sent(), kEnds);
}

TEST_F(PaperTimeSandTest, InLaterCyclesItFailsAndLeadsToTheThrone) {
  open("time_sand_fails", [](SampleServices& services) { services.state.sand_page = 0; });
  read_to_the_turning();
  frames(40);  // until he has seen that this is the end
  EXPECT_TRUE(player_.press("text_code_ui_time_sand_page_9fd40cf4228d")) << player_.read();
  // Here the story ends without any command; only the page that is due changes.
  EXPECT_EQ(sent(), "");
  EXPECT_EQ(page(), "final_challenge");
}

// Only an ending that belongs to the run's own victory is told, and only before what comes after.
TEST_F(PaperTimeSandTest, IsToldOnlyWhereItIsDue) {
  const Value first = played::finished_campaign(1);
  EXPECT_TRUE(TimeSandStory::eligible(first));
  // The run is taken by value, so each check changes a copy and first stays whole for the next
  // one. The last argument is the new value, and those before it are the path to it.
  const auto with = [](Value run, auto... change) {
    run.set(change...);
    return run;
  };
  EXPECT_FALSE(TimeSandStory::eligible(with(first, "campaign", "cycle_ending", "run_id", "other")));
  EXPECT_FALSE(TimeSandStory::eligible(with(first, "phase7_terminal", Object{})));
  const Value fourth = played::finished_campaign(4);
  EXPECT_TRUE(TimeSandStory::eligible(fourth));
  EXPECT_FALSE(
      TimeSandStory::eligible(with(fourth, "campaign", "final_challenge", "state", "completed")));
}

TEST_F(PaperTimeSandTest, BehindThePrinceLiesWhatHeHasDone) {
  const auto look_back = [](const Value& stories) {
    Value run = played::finished_campaign(1);
    for (const auto& [story, state] : stories.members()) run.set("chapter3", story, state);
    return TimeSandStory::look_back(run);
  };
  EXPECT_EQ(look_back(Object{}), Value::array({"text_ending_look_back_nobody"}));
  // Four stories give three lines, since a depot that was only asked about adds none. The lines
  // follow an order of their own, with bran first although he is named last here.
  EXPECT_EQ(look_back(Object{{"depot", "asked"},
                             {"ladle", "stays"},
                             {"isaac", Object{{"state", "joined"}}},
                             {"bran", "free"}}),
            Value::array({"text_ending_look_back_bran_free", "text_ending_look_back_isaac",
                          "text_ending_look_back_ladle"}));
}

}  // namespace
