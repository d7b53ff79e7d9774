/*
 * Plays answers to dialogues through RoomActions and looks at the run that comes out. A test calls
 * enter first, which begins a room and puts the new chapter into the shared run; answer then works
 * on that run in place, and resolution and receipt read from it the talk that is still open and
 * the draft of the feedback. Some tests also write into the stored talk to see how the prince gets
 * out of one that no longer fits the content.
 */
#include "services/exploration/room_actions.h"

#include "rooms/room_fixture.h"
#include "services/exploration/room_battles.h"

namespace {

// Somebody talks with the prince in a room of the second chapter.
class RoomActionsTest : public RoomFixture {
 protected:
  // Returns void because ASSERT_TRUE needs it. A failed assertion leaves this helper but not the
  // calling test.
  void enter(const char* room_id) {
    run = played::run_on_day(9);
    Value chapter = in_room("event", content().get_definition("rooms", room_id));
    chapter.set("day", 9);
    const Value begun =
        RoomResolver::begin(content(), chapter, chapter["exploration"], run["chapter2"]);
    ASSERT_TRUE(begun.flag("ok")) << begun.text("error");
    run.set("chapter1", begun["chapter1"]);
  }
  Value answer(const char* choice) {
    RngService rng(kSeed);
    return RoomActions::choose_room_option(content(), rng, run, choice);
  }
  Value resolution() const { return run["chapter1"]["exploration"]["room_resolution"]; }
  Value receipt() const { return run["chapter1"]["interaction_feedback"]["draft"]; }

  Value run;
};

// The next words tell what came of an answer, so no receipt stands in front of them.
TEST_F(RoomActionsTest, HaveNoReceiptWhileSomebodyGoesOnTalking) {
  enter("room_ch2_abbey_sample");
  run.set("chapter1", "prince", "might", 90);
  // The talk goes on at the node "joins". An item was gained, and still the receipt has to wait.
  ASSERT_TRUE(answer("TAKE").flag("ok"));
  EXPECT_EQ(resolution()["dialogue_node_id"], "joins");
  EXPECT_EQ(run["chapter1"]["exploration"]["pending_loot"]["story_item_ids"].size(), 1u);
  EXPECT_TRUE(receipt().is_null());
  ASSERT_TRUE(answer("LEAVE").flag("ok"));
  EXPECT_TRUE(resolution().is_null());
  EXPECT_TRUE(receipt().is_null()) << "nobody says anything after the last word";
}

TEST_F(RoomActionsTest, TellOnlyWhatTheLastAnswerHasChanged) {
  enter("room_ch2_abbey_sample");
  // The extra node goes into an exported copy that another ContentDB loads, so the content shared
  // with other tests stays as it was.
  Value bundle = content().export_bundle();
  bundle.change("chapter_dialogues", "chapter_2", "definitions", [](Value& nodes) {
    nodes.push(Object{
        {"id", "slap"},
        {"choices",
         Value::array({Object{{"choice_id", "HURT"},
                              {"next", "$close"},
                              {"effects", Value::array({Object{{"type", "hp_delta_nonlethal"},
                                                               {"amount", -5}}})}}})}});
  });
  ContentDB changed;
  changed.load_unchecked(bundle);
  // Moves the talk straight to the new node, as no choice leads there. Its one answer closes the
  // talk and takes 5 health without a word, hence a receipt that is ready but has an empty body.
  run.set("chapter1", "exploration", "room_resolution", "dialogue_node_id", "slap");
  RngService rng(kSeed);
  ASSERT_TRUE(RoomActions::choose_room_option(changed, rng, run, "HURT").flag("ok"));
  EXPECT_TRUE(resolution().is_null());
  EXPECT_TRUE(receipt().flag("ready"));
  EXPECT_EQ(receipt()["body"], "");
}

// A run can hold a talk of which the content knows nothing any more.
TEST_F(RoomActionsTest, LetsHimGoWhenNothingCanBeAnswered) {
  enter("room_ch2_abbey_sample");
  // While the talk can still be answered, this way out is refused. It opens once the stored node
  // is unknown to the content.
  EXPECT_FALSE(answer(RoomActions::LEAVE).flag("ok"));
  run.set("chapter1", "exploration", "room_resolution", "dialogue_node_id", "forgotten");
  EXPECT_TRUE(RoomActions::is_stuck(content(), run));
  EXPECT_TRUE(answer(RoomActions::LEAVE).flag("ok"));
  EXPECT_TRUE(resolution().is_null());
}

TEST_F(RoomActionsTest, RefusesABattleThatCannotBegin) {
  enter("room_ch2_fort_prison");
  // A copy from before the fight, against which talk_again is measured below: it must bring back
  // the very same talk.
  const Value talk = run;
  ASSERT_TRUE(answer("FIGHT").flag("ok"));
  EXPECT_FALSE(RoomBattles::is_broken_talk(content(), run));
  // An older run may ask for somebody who is not there any more.
  run.set("chapter1", "exploration", "room_resolution", "temporary_partner_unit_id", "unit_gone");
  EXPECT_TRUE(RoomBattles::is_broken_talk(content(), run));
  EXPECT_TRUE(RoomActions::talk_again(content(), run).flag("ok"));
  EXPECT_EQ(resolution(), talk["chapter1"]["exploration"]["room_resolution"]);

  // The talk is whole again and FIGHT worked from it before, so the missing random streams are
  // what makes the battle fail now.
  run.set("rng_streams", Value());
  EXPECT_EQ(answer("FIGHT").text("code"), "dialogue_battle");
}

}  // namespace
