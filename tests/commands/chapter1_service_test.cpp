#include "services/commands/chapter1_service.h"

#include <gtest/gtest.h>

#include "console/testing/test_game.h"
#include "core/finish.h"
#include "services/documents/interaction_feedback.h"

namespace {

// A prince in the goblins' camp, who has to see what a search has brought him.
class Chapter1ServiceTest : public testing::Test {
 protected:
  Chapter1ServiceTest() {
    run.change("chapter1", [&](Value& chapter) {
      InteractionFeedback::begin(chapter, "Search", "search");
      InteractionFeedback::finish(chapter, "", "Nothing.", "descend");
      InteractionFeedback::seal(chapter, game.content());
    });
    run.set("chapter1", "interaction_feedback", "pending", "return_npc", "Karl");
    game.begin(run);
  }
  std::string id() const { return InteractionFeedback::pending(run["chapter1"]).text("id"); }

  TestGame game{"tests/fixtures/campaign"};
  Chapter1Service service{&game.saves(), &game.content()};
  Value run =
      played::with_expedition(played::run_on_day(3), game.content(), "dungeon_ch1_goblin_camp", 1);
};

TEST_F(Chapter1ServiceTest, PutsAResultAwayOnce) {
  const Value stale = finish(service.acknowledge_result("feedback/99"));
  EXPECT_EQ(stale.text("code"), "stale_result");
  EXPECT_EQ(stale["document"]["chapter1"]["interaction_feedback"],
            run["chapter1"]["interaction_feedback"]);

  const Value answer = finish(service.acknowledge_result(id()));
  ASSERT_TRUE(answer.flag("ok")) << answer.text("error");
  EXPECT_EQ(answer["continuation"], "descend");
  EXPECT_EQ(answer["return_npc"], "Karl");
  EXPECT_TRUE(InteractionFeedback::pending(answer["chapter1"]).empty());
  EXPECT_FALSE(answer["chapter1"].flag("location_panel_open", true));
  EXPECT_EQ(answer["document"], game.run());

  const Value again = finish(service.acknowledge_result(id()));
  EXPECT_TRUE(again.flag("ok") && !again.has("continuation"));
  EXPECT_EQ(again["document"], answer["document"]);
}

TEST_F(Chapter1ServiceTest, LeavesWhoeverHasToldIt) {
  const Value chapter = run["chapter1"];
  run.set("chapter1", "interaction_feedback", "dialogue",
          Object{{"speaker_id", "speaker_cook"},
                 {"node_id", "cook_hello"},
                 {"day", chapter["day"]},
                 {"location_id", chapter["location_id"]}});
  game.begin(run);
  ASSERT_TRUE(game.run()["chapter1"]["interaction_feedback"].has("dialogue"));
  const Value answer = finish(service.acknowledge_result(id(), true));
  EXPECT_EQ(answer["return_npc"], "");
  EXPECT_FALSE(answer["chapter1"]["interaction_feedback"].has("dialogue"));
}

}  // namespace
