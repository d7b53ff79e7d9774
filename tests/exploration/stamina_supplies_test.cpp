/*
 * Checks how StaminaSupplies fills the prince on his first floor, lays out food on each new one,
 * and puts effects and losses into words. exploration_on prepares a floor with empty stamina, and
 * arrive lets initialize_floor change a copy and hands it back. The chapter and the random streams
 * belong to the fixture, so they carry on from one arrival to the next within a test.
 */
#include "services/exploration/stamina_supplies.h"

#include "rooms/room_fixture.h"
#include "services/documents/stamina_rules.h"

namespace {

class StaminaSuppliesTest : public RoomFixture {
 protected:
  // A floor with an entry and two rooms where nobody fights.
  Value exploration_on(int64_t floor) {
    Value exploration = chapter["exploration"];
    exploration.set("current_floor", floor);
    exploration.set("entry_node_id", "room/entry");
    for (const char* const id : {"room/entry", "room/a", "room/b"}) {
      exploration.set("current_floor_graph", "nodes", id, Object{{"room_kind", "event"}});
    }
    exploration.set("stamina", StaminaRules::empty());
    return exploration;
  }
  // Takes the exploration by value, so the caller's own stays untouched and can be compared with
  // the result.
  Value arrive(Value exploration) {
    const Value made = StaminaSupplies::initialize_floor(content(), rng, chapter, exploration);
    EXPECT_TRUE(made.flag("ok")) << made.text("error");
    return exploration;
  }

  Value chapter = in_room("event");
  RngService rng{kSeed};
};

TEST_F(StaminaSuppliesTest, FillThePrinceOnceAndFeedHimOnEachFloor) {
  // The four values add up to 18, which is the maximum expected below.
  const int64_t attributes[] = {5, 4, 6, 3};
  const char* const names[] = {"might", "dexterity", "constitution", "willpower"};
  for (int i = 0; i < 4; ++i) chapter.set("prince", names[i], attributes[i]);
  Value exploration = arrive(exploration_on(1));
  EXPECT_EQ(exploration["stamina"]["maximum"], 18);
  EXPECT_EQ(exploration["stamina"]["current"], 18);
  EXPECT_EQ(exploration["stamina"]["supplies"]["room/entry"],
            Value::array({"room_ch1_dungeon_supply_moss"}));
  EXPECT_EQ(exploration["stamina"]["supplies"]["room/b"].size(), 1u);

  // Both values differ from what an arrival on a new floor would leave, so a second arrival on the
  // same floor that did its work again would show at once.
  exploration.set("stamina", "current", 7);
  exploration.set("stamina", "move_cost", 2);
  EXPECT_EQ(arrive(exploration), exploration);
  // A deeper floor resets the move cost to 1 but keeps the 7 stamina instead of filling it to 18.
  exploration.set("current_floor", 4);
  const Value deeper = arrive(exploration)["stamina"];
  EXPECT_EQ(deeper["current"], 7);
  EXPECT_EQ(deeper["move_cost"], 1);
  EXPECT_EQ(deeper["supplies"].size(), 1u);
}

TEST_F(StaminaSuppliesTest, TellWhatTheyDoAndWhatIsLostWithoutThem) {
  const Value option = Object{
      {"battle_encounter_id", "encounter_x"},
      {"room_success_effects", Value::array({Object{{"type", "fill_stamina"}}})},
      {"victory_effects", Value::array({Object{{"type", "heal_prince_bp"}, {"amount_bp", 650}},
                                        Object{{"type", "add_pending_gold"}, {"amount", 3}}})}};
  // 650 basis points are 6.5%, shown as 6, so the fraction is cut off and not rounded. The pending
  // gold gets no line.
  EXPECT_EQ(StaminaSupplies::option_summary(option),
            "有人守着，要先打一场。\n体力补满\n恢复 6% 生命");
  Value loot = ExplorationState::empty_pending_loot();
  loot.set("gold", 12);
  for (const char* const id : {"a", "b"}) {
    loot.push("equipment_instances",
              Object{{"instance_id", id}, {"definition_id", "equipment_ch1_coin_ring"}});
  }
  // The loot holds 12 gold and the rings "a" and "b", and with "b" passed along two lines are
  // expected.
  EXPECT_EQ(StaminaSupplies::loss_lines(content(), loot, "b").size(), 2u);
}

}  // namespace
