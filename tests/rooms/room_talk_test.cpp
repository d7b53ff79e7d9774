/*
 * Plays a small dialogue tree through RoomResolver, from opening a room to the end of a talk or a
 * battle. The tree and the quest domain are handed in with each call, and the changed domain comes
 * back as chapter2. A choice can lead to another node, close the room, test an attribute or
 * prepare a battle, whose effects wait until the outcome is applied. Steps follow each other by
 * passing on the returned chapter1, while say hands in the opening domain every time, so quest
 * changes do not carry over from one call to the next.
 */
#include "core/json.h"
#include "rooms/room_fixture.h"
#include "services/rooms/chapter2_dialogue_runtime.h"

namespace {

// Paths starting with R read the chapter, so R.day is its day. Those with Q reach into the quest
// domain, so Q.karl.state is the state under karl. BUILD.might also counts what the prince has
// learned.
const Value& nodes() {
  // Parsed at the first call and kept until the program ends. It is never deleted, so no
  // destructor runs at exit while something might still refer to it.
  static const Value& kNodes = *new Value(Json::parse(R"({
    "root": {"id": "root", "speaker": "a", "text_id": "text_root", "choices": [
      {"choice_id": "stay", "label_text_id": "text_stay", "next": "more",
       "conditions": [{"path": "R.day", "op": "gte", "value": 9}],
       "effects": [{"type": "set", "path": "Q.karl.state", "value": "accepted"},
                   {"type": "pending_story_item", "item_id": "story_letter"}]},
      {"choice_id": "GO", "label_text_id": "text_go"},
      {"choice_id": "lie", "label_text_id": "text_lie",
       "action": {"type": "attribute_check", "attribute": "willpower", "difficulty": "extreme"},
       "failure_effects": [{"type": "hp_delta_nonlethal", "amount": -500}], "next": "more"},
      {"choice_id": "fight", "label_text_id": "text_fight", "on_success": "more",
       "action": {"type": "battle", "encounter_id": "encounter_ch1_goblin_queue"},
       "temporary_ally": "unit_ch2_partner_karl",
       "effects": [{"type": "set", "path": "Q.karl.state", "value": "won"}]},
      {"choice_id": "lift", "label_text_id": "text_lift",
       "conditions": [{"path": "BUILD.might", "op": "gt_path", "value": "R.prince.might"}]},
      {"choice_id": "lost", "effects": [{"type": "set", "path": "Q.nobody.state", "value": 1}]}]},
    "more": {"id": "more", "speaker": "a", "text_id": "text_more", "choices": []}})")
                                              .value);
  return kNodes;
}

class RoomTalkTest : public RoomFixture {
 protected:
  // Day 10 meets the condition of "stay", which asks for 9 or more; a test passes 8 to miss it.
  static Value talking(int64_t day = 10) {
    Value chapter =
        in_room("event", Object{{"id", "room_talk"}, {"chapter2_dialogue_root", "root"}});
    chapter.set("day", day);
    const Value answer =
        RoomResolver::begin(content(), chapter, chapter["exploration"], domain(), nodes());
    EXPECT_TRUE(answer.flag("ok")) << answer.text("error");
    // Opening the talk shows the first node and leaves the quests as they were.
    EXPECT_EQ(answer["chapter2"], domain());
    return answer["chapter1"];
  }
  // Holds karl alone, which is why a path to nobody can't be resolved.
  static Value domain() { return Object{{"karl", Object{{"state", "available"}}}}; }
  static Value say(const Value& chapter, const char* choice) {
    RngService rng(kSeed);
    return RoomResolver::choose(content(), rng, chapter, chapter["exploration"], choice, domain(),
                                nodes());
  }
};

TEST_F(RoomTalkTest, GoesOnUntilNobodyHasMoreToSay) {
  const Value chapter = talking();
  // All six are listed, also "lift", which he can't choose yet. Conditions are checked when he
  // answers.
  EXPECT_EQ(chapter["exploration"]["room_resolution"]["options"].size(), 6u);
  const Value stayed = say(chapter, "stay");
  EXPECT_EQ(stayed["chapter2"]["karl"]["state"], "accepted");
  // The letter waits in the pending loot like other finds.
  EXPECT_EQ(stayed["exploration"]["pending_loot"]["story_item_ids"],
            Value::array({"story_letter"}));
  EXPECT_EQ(stayed["player_text_id"], "text_more");
  EXPECT_EQ(stayed["exploration"]["room_resolution"]["previous_choice_id"], "stay");
  // The talk has moved on to "more", which has no choices, so an id from the root is unknown
  // there. A known choice whose condition fails gets a different code.
  EXPECT_EQ(say(stayed["chapter1"], "stay").text("code"), "unknown_dialogue_choice");
  EXPECT_EQ(say(talking(8), "stay").text("code"), "dialogue_choice_unavailable");

  const Value gone = say(chapter, "GO");
  // "GO" names no next node, and that ends the talk and resolves the room.
  EXPECT_EQ(gone["dialogue_continues"], false);
  EXPECT_EQ(status_of(gone["chapter1"]), "resolved");
  // A path into a missing quest fails the whole answer with an error; no new entry is made for it.
  EXPECT_EQ(say(chapter, "lost").text("error"), "invalid Chapter 2 state path: Q.nobody.state");
}

// What the prince wears and has learned counts when he answers as it did when he was asked.
TEST_F(RoomTalkTest, JudgesThePrinceAsHeStandsThere) {
  Value chapter = talking();
  EXPECT_EQ(say(chapter, "lift").text("code"), "dialogue_choice_unavailable");
  // The condition wants BUILD.might strictly above the prince's own might. One level of the
  // upgrade lifts only the first of them, and it counts although the talk was opened before he
  // learned it.
  chapter.set("prince", "upgrade_levels", "upgrade_ch1_might", 1);
  EXPECT_TRUE(say(chapter, "lift").flag("ok"));
}

TEST_F(RoomTalkTest, TestsThePrinceWithoutKillingHim) {
  Value chapter = talking();
  chapter.set("prince", "willpower", -50);
  Value failed = say(chapter, "lie");
  // With a fixed seed the same question would get the same roll, so each try changes the
  // exploration id. The loop stops at the first failed check, or after 20 tries.
  for (int i = 0; i < 20 && failed.flag("check_succeeded"); ++i) {
    chapter.set("exploration", "exploration_id", "exploration/run-a1/" + std::to_string(i));
    failed = say(chapter, "lie");
  }
  // The failure asks for 500 hit points, but a nonlethal loss stops at 1.
  EXPECT_EQ(failed["chapter1"]["prince"]["current_hp"], 1);
  EXPECT_EQ(failed["exploration"]["room_resolution"]["check_record"]["difficulty"], "extreme");
}

TEST_F(RoomTalkTest, ComesToABattleAndKeepsItsWord) {
  const Value fought = say(talking(), "fight");
  EXPECT_TRUE(fought.flag("battle_ready"));
  // The choice has an effect on karl, but it must not show before the battle is won.
  EXPECT_EQ(fought["chapter2"], domain());
  const Value record = fought["exploration"]["room_resolution"];
  EXPECT_EQ(record["battle_kind"], "elite");
  EXPECT_EQ(record["temporary_partner_unit_id"], "unit_ch2_partner_karl");
  // The node named by on_success is kept as the text for the victory, to be shown after the
  // battle.
  EXPECT_EQ(record["victory_text_id"], "text_more");
  RngService rng(kSeed);
  // The waiting effect is carried out here, on the domain handed in, and karl's state becomes
  // "won".
  const Value won = RoomResolver::apply_battle_outcome(content(), rng, fought["chapter1"],
                                                       fought["exploration"], true, domain());
  EXPECT_EQ(won["chapter2"]["karl"]["state"], "won");
  EXPECT_EQ(won["feedback"].size(), 1u);
  EXPECT_EQ(won["exploration"]["last_player_text_id"], "text_more");
}

TEST_F(RoomTalkTest, OpensAQuestsRoomOnlyToWhomItWasGiven) {
  Value chapter = in_room("event", Object{{"id", "room_quest"},
                                          {"chapter3_dialogue_root", "root"},
                                          {"quest_key", "karl"},
                                          {"story_item_id", "story_letter"}});
  // Only karl's state differs between the calls, so it alone decides whether the room opens.
  const auto enter = [&](const char* state) {
    return RoomResolver::begin(content(), chapter, chapter["exploration"],
                               Object{{"karl", Object{{"state", state}}}}, nodes());
  };
  EXPECT_TRUE(enter("accepted").flag("ok"));
  EXPECT_EQ(enter("available").text("error"), "quest objective room is not currently eligible");
  // With the item already among the pending loot there is nothing left to fetch, and the room
  // stays shut even for an accepted quest.
  chapter.push("exploration", "pending_loot", "story_item_ids", "story_letter");
  EXPECT_FALSE(enter("accepted").flag("ok"));
}

}  // namespace
