/*
 * Checks the effects that the options of a room can have on the chapter and its expedition. Each
 * test writes effects as JSON, and apply() runs them in the current room of a wounded prince with
 * a fresh generator. The answer holds the changed chapter and exploration, the outcome of an
 * ambush roll and a feedback list that tells the player what he really got. One bad effect refuses
 * the whole list.
 */
#include "services/rooms/room_effects.h"

#include "core/dotted_path.h"
#include "core/json.h"
#include "rooms/room_fixture.h"

namespace {

class RoomEffectsTest : public RoomFixture {
 protected:
  // The brackets are added here, so the text may hold one effect or several divided by commas. The
  // seed is the same in each call, which makes the results repeatable.
  static Value apply(const Value& chapter, const std::string& effects) {
    RngService rng(kSeed);
    const Value room = RoomResolver::_current_room(chapter["exploration"]);
    return RoomEffects::_apply_effects(content(), rng, chapter, chapter["exploration"], room,
                                       Json::parse("[" + effects + "]").value);
  }
  // HP stands at 30, and the fixture gives 10 of 16 stamina, so both healing and loss have room to
  // show. The reward profile serves the effect that draws from the room's own artifact pool.
  static Value wounded() {
    Value chapter = in_room("event", Json::parse(R"({"id": "room_ch1_test",
        "reward_profile": {"artifact_pool": ["artifact_ch1_lucky_tooth"]}})")
                                         .value);
    chapter.set("prince", "current_hp", 30);
    return chapter;
  }
};

TEST_F(RoomEffectsTest, ChangesWhatEachEffectNames) {
  const Value before = wounded();
  // Place and expected value are compared as JSON, which is why a string needs its own quotes and
  // "null" stands for a member that must not exist. "[]" means that the change is made without
  // telling the player.
  const struct {
    const char* effect;
    const char* place;
    const char* expected;
    const char* feedback;
  } kCases[] = {
      {R"({"type": "recover_stamina", "amount": 9})", "exploration.stamina.current", "16",
       R"([{"type":"recover_stamina","amount":6}])"},
      {R"({"type": "fill_stamina"})", "exploration.stamina.current", "16",
       R"([{"type":"recover_stamina","amount":6}])"},
      {R"({"type": "set_stamina_move_cost", "amount": 2})", "exploration.stamina.move_cost", "2",
       "[]"},
      {R"({"type": "grant_dry_ration", "amount": 1})", "dry_rations", "1", "[]"},
      {R"({"type": "lose_current_hp", "amount": 50})", "prince.current_hp", "1",
       R"([{"type":"lose_current_hp","amount":50}])"},
      {R"({"type": "set_next_goblin_group_bonus_bp", "amount_bp": 300})",
       "flags.next_goblin_group_bonus_bp", "300", "[]"},
      {R"({"type": "set_next_battle_weakness"})", "prince.next_battle_weakness", "true", "[]"},
      {R"({"type": "set_flag", "key": "bell"})", "flags.bell", "true", "[]"},
      {R"({"type": "grant_immediate_stat", "stat": "agility", "amount": 3})", "prince.agility",
       "null", "[]"},
      {R"({"type": "grant_immediate_stat", "stat": "might", "amount": 100})", "prince.might", "104",
       R"([{"type":"grant_immediate_stat","stat":"might","amount":100}])"},
      {R"({"type": "grant_immediate_skill", "skill_id": "skill_ch1_prince_deep_cut"})",
       "exploration.immediate_progress.skill_ids", R"(["skill_ch1_prince_lacerate"])",
       R"([{"type":"grant_immediate_skill","id":"skill_ch1_prince_lacerate"}])"},
      {R"({"type": "grant_pending_herb", "item_id": "herb_a"}, {"type": "grant_pending_herb", "item_id": "herb_a"})",
       "exploration.pending_loot.herb_ids", R"(["herb_a"])",
       R"([{"type":"grant_pending_herb","id":"herb_a"}])"},
      {R"({"type": "set_series_state", "state_key": "hunter_state", "value": 2})",
       "series.hearn.battle_wins", "1", "[]"},
      {R"({"type": "set_series_state", "state_key": "merchant_state", "value": "abandoned"})",
       "series.gray_wolf.ruins_state", R"("scheduled")", "[]"},
      {R"({"type": "advance_floor"})", "prince.current_hp", "30", R"([{"type":"advance_floor"}])"},
  };
  for (const auto& [effect, place, expected, feedback] : kCases) {
    const Value answer = apply(before, effect);
    // This stops the test at the first refused effect, since the values of a failed answer would
    // say nothing.
    ASSERT_TRUE(answer.flag("ok")) << effect << answer.text("error");
    EXPECT_EQ(DottedPath::get(answer["chapter1"], place), Json::parse(expected).value) << effect;
    EXPECT_EQ(answer["feedback"], Json::parse(feedback).value) << effect;
  }
}

TEST_F(RoomEffectsTest, GivesLootOnceForEachRoom) {
  // The first effect takes the loot of this room, so the second adds no equipment. That is no
  // error, and the list as a whole still succeeds.
  const Value found = apply(wounded(), R"({"type": "grant_pending_artifact_pool"},
      {"type": "grant_pending_equipment", "equipment_pool_tag": "goblin_camp"})");
  EXPECT_TRUE(found.flag("ok")) << found.text("error");
  EXPECT_EQ(found["exploration"]["pending_loot"]["equipment_instances"].size(), 0u);

  // A piece of a kind that exists only once is worth gold the second time.
  const std::string unique =
      R"({"type": "grant_pending_artifact", "artifact_id": "artifact_ch1_sanguine_crown", "fallback_pending_gold": 7})";
  // Both effects are in one list, so the second must already see the artifact that the first has
  // added. It gives the 7 fallback gold in its place, and the feedback says so in its second
  // entry.
  const Value twice = apply(wounded(), unique + "," + unique);
  EXPECT_EQ(twice["exploration"]["pending_loot"]["artifact_ids"].size(), 1u);
  EXPECT_EQ(twice["exploration"]["pending_loot"]["gold"], 7);
  EXPECT_EQ(twice["feedback"][1]["type"], "artifact_fallback_gold");
}

TEST_F(RoomEffectsTest, AppliesAllOrNothing) {
  // The gold before the unknown effect is good in itself, but the answer is an error for the whole
  // list.
  EXPECT_EQ(apply(wounded(), R"({"type": "add_pending_gold", "amount": 3}, {"type": "dance"})")
                .text("error"),
            "unsupported exploration effect: dance");
  // The last roll counts.
  const Value rolled =
      apply(wounded(), R"({"type": "roll_ambush", "encounter_ids": ["encounter_a"]},
                    {"type": "roll_ambush", "encounter_ids": ["encounter_b"], "chance_bp": 0})");
  EXPECT_EQ(rolled["encounter_id"], "");
  EXPECT_EQ(rolled["ambush"], false);
  // The single candidate asks for stage 2, which this chapter hasn't reached. An empty choice is
  // an error and not a missed ambush.
  EXPECT_EQ(apply(wounded(),
                  R"({"type": "roll_ambush", "encounter_pool": [{"id": "a", "stage_minimum": 2}]})")
                .text("error"),
            "ambush has no encounter candidates for the current strength stage");
}

}  // namespace
