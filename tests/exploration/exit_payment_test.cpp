/*
 * Checks what ExplorationExitRules::pay takes for each kind of exit and when it refuses. at_exit
 * builds an expedition that stands at a finished leaf room, chapter_with gives the chapter its
 * health and gold, and pay turns the outcome into one short string, so that a single table can
 * hold prices and refusals alike. The last test looks into the receipt of a camp exit, where what
 * the floor added to the loot is given up.
 */
#include "builds/build_fixture.h"
#include "services/documents/exploration_state.h"
#include "services/rooms/exploration_exit_rules.h"

namespace {

Value piece(const std::string& id) {
  return Object{{"instance_id", id}, {"definition_id", "equipment_ch1_broken_royal_sword"}};
}

class ExitPayment : public BuildFixture {
 protected:
  // An expedition that stands at an exit, with what it had when it came to the floor and has now.
  static Value at_exit(const std::string& kind) {
    // The baseline is filled first and then copied, so the two loots differ by known amounts: 20
    // gold, piece "b" and a second tooth.
    Value before = ExplorationState::empty_pending_loot();
    before.set("gold", 30);
    before.set("equipment_instances", Value::array({piece("a")}));
    before.set("artifact_ids", Value::array({"artifact_ch1_tooth"}));
    Value now = before;
    now.set("gold", 50);
    now.push("equipment_instances", piece("b"));
    // The same artifact ID now stands twice against once in the baseline. The loss has to be
    // counted copy by copy, since a comparison of the two lists as sets would find nothing lost.
    now.push("artifact_ids", "artifact_ch1_tooth");
    Value exits = ExplorationState::no_exits();
    exits.set("installed", true);
    exits.set("floor", 2);
    exits.set("pending_baseline", before);
    // The exit's node and floor match the current room "leaf" and floor 2 below. A test that moves
    // the prince elsewhere is refused for that reason.
    exits.push("points", Object{{"node_id", "leaf"}, {"kind", kind}, {"title", kind}});
    return Object{{"exploration_active", true},
                  {"current_floor", 2},
                  {"current_room_instance_id", "leaf"},
                  {"current_floor_graph",
                   Object{{"nodes", Object{{"leaf", Object{{"status", "resolved"}}}}}}},
                  {"stamina", Object{{"current", 6}}},
                  {"pending_loot", now},
                  {"exit_points", exits}};
  }

  // What is left of stamina, health and gold, or the key of the refusal's text.
  static std::string pay(const Value& chapter, const Value& exploration,
                         const std::string& offering = "") {
    const Value paid = ExplorationExitRules::pay(content(), chapter, exploration, offering);
    // Keeps what follows the last underscore of the key. Without an underscore rfind gives npos,
    // npos + 1 wraps to 0, and the whole text is compared.
    if (!paid.flag("ok")) return paid.text("error").substr(paid.text("error").rfind('_') + 1);
    EXPECT_EQ(paid["chapter1"]["exploration"], paid["exploration"]);
    // Pays once more with the state that the first payment left, which must be refused, so an exit
    // cannot be paid twice. The refusal returns above, which ends the recursion after one step.
    EXPECT_EQ(pay(paid["chapter1"], paid["exploration"], offering), "d1a07f6cf07f");
    return std::to_string(paid["exploration"]["stamina"].integer("current")) + " " +
           std::to_string(paid["chapter1"]["prince"].integer("current_hp")) + " " +
           std::to_string(paid["chapter1"].integer("gold"));
  }

  // The prince with 84 health at his best.
  static Value chapter_with(int64_t health, int64_t gold) {
    Value state = chapter();
    state.set("prince", "current_hp", health);
    state.set("gold", gold);
    return state;
  }
};

TEST_F(ExitPayment, TakesThePriceOfEachExit) {
  // Prices show as differences from 6 stamina and the given health and gold. The stairs take 3
  // stamina and 9 health, so 10 health leaves 1 and 9 is refused; the cliff takes 17 health and
  // the caravan 15 gold. The rune refuses an empty offering and an unknown piece with different
  // keys.
  const struct {
    const char* kind;
    int64_t health;
    int64_t gold;
    const char* offering;
    const char* expected;
  } kCases[] = {
      {"tunnel", 50, 20, "", "0 50 20"},      {"stairs", 10, 20, "", "3 1 20"},
      {"stairs", 9, 20, "", "8a66cf0cde29"},  {"cliff", 18, 20, "", "6 1 20"},
      {"caravan", 50, 15, "", "6 50 0"},      {"caravan", 50, 14, "", "2ecd3eb264e0"},
      {"rune", 50, 20, "b", "6 50 20"},       {"rune", 50, 20, "", "637f1f7d5e8f"},
      {"rune", 50, 20, "c", "997b1cc88304"},  {"camp", 50, 20, "", "6 50 20"},
      {"ladder", 50, 20, "", "de2194aa0aa2"},
  };
  for (const auto& [kind, health, gold, offering, expected] : kCases) {
    EXPECT_EQ(pay(chapter_with(health, gold), at_exit(kind), offering), expected) << kind;
  }
  // Each fault is laid over the one before, which fixes the order of the checks: being exhausted
  // is told before the missing stamina, and standing in the wrong room before both.
  Value tired = at_exit("tunnel");
  tired.set("stamina", "current", 5);
  EXPECT_EQ(pay(chapter_with(50, 20), tired), "2171e663fb26");
  tired.set("stamina", "exhausted", true);
  EXPECT_EQ(pay(chapter_with(50, 20), tired), "08f2e7d316e3");
  tired.set("current_room_instance_id", "hall");
  EXPECT_EQ(pay(chapter_with(50, 20), tired), "babdb948763f");
  // Stamina is full here, so the pending end of the day is the one thing that can cause the
  // refusal.
  Value busy = chapter_with(50, 20);
  busy.set("pending_day_end", true);
  EXPECT_EQ(pay(busy, at_exit("tunnel")), "f05e9219c111");
}

TEST_F(ExitPayment, LeavesInTheCampWhatTheFloorGave) {
  Value state = chapter_with(50, 20);
  // The prince wears the piece that this floor gave him, so leaving it in the camp must also empty
  // his weapon slot.
  state.set("prince", "equipped_instance_ids", "weapon", "b");
  Value exploration = at_exit("camp");
  // The slot goes back to this definition once "b" is lost, although no instance is worn any more.
  exploration.set("formal_equipment_baseline", "equipment", "weapon",
                  "equipment_ch1_broken_royal_sword");
  const Value paid = ExplorationExitRules::pay(content(), state, exploration);
  const Value lost = paid["receipt"]["lost_loot"];
  EXPECT_EQ(lost.integer("gold"), 20);
  EXPECT_EQ(lost["equipment_instances"], Value::array({piece("b")}));
  EXPECT_EQ(lost["artifact_ids"], Value::array({"artifact_ch1_tooth"}));
  EXPECT_EQ(paid["exploration"]["pending_loot"], exploration["exit_points"]["pending_baseline"]);
  EXPECT_EQ(paid["chapter1"]["prince"]["equipped_instance_ids"].text("weapon"), "");
  EXPECT_EQ(paid["chapter1"]["prince"]["equipment"].text("weapon"),
            "equipment_ch1_broken_royal_sword");
  // What he wears cannot be offered.
  EXPECT_EQ(pay(state, at_exit("rune"), "b"), "997b1cc88304");
}

}  // namespace
