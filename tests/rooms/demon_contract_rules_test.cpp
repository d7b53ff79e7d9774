/*
 * Follows the demon's contract from the boss fight to the prince's answer: whether he was unhurt,
 * what he is offered, and what accepting or leaving changes. offer makes a choice from the
 * chapter, and the fixture stores it as the exploration's blocking_choice, where accept looks for
 * it. accept answers with a chapter of its own, so one offered chapter can serve several calls.
 */
#include "services/rooms/demon_contract_rules.h"

#include "core/json.h"
#include "rooms/room_fixture.h"
#include "services/builds/runtime_build_resolver.h"

namespace {

class DemonContractRulesTest : public RoomFixture {
 protected:
  // Sets one event between the start and the end of a won battle, so that it alone decides. Events
  // name the prince by his instance id, which the units tie to his definition.
  static bool unhurt(const char* event) {
    Value record = Json::parse(R"({"status": "resolved", "result": {"code": "victory"},
        "input_snapshot": {"units": [{"definition_id": "unit_ch1_prince", "instance_id": "prince"}]},
        "events": [{"type": "battle_started"}]})")
                       .value;
    record.push("events", Json::parse(event).value);
    record.push("events", Object{{"type", "battle_finished"}});
    return DemonContractRules::prince_unhurt(record);
  }
  // The prince before the demon, with what he is offered.
  static Value offered(int64_t health, const Value& blessings = Value::array()) {
    Value chapter = in_room("boss");
    chapter.set("exploration", "demon_flawless_boss", true);
    chapter.set("prince", "demon_blessing_ids", blessings);
    // The best health is worked out from the build and can't be set, so the health already paid is
    // chosen to reach the wanted value: from 84 to 70 it is 14. The blessings go in first, as they
    // are part of the build that is measured.
    const int64_t usual = best_health(chapter);
    chapter.set("prince", "demon_health_cost", usual - health);
    RngService rng(kSeed);
    const Value choice = DemonContractRules::offer(content(), rng, chapter, chapter["exploration"]);
    // With nothing to offer, no blocking choice is written, and the test reads null.
    if (!choice.empty()) chapter.set("exploration", "blocking_choice", choice);
    return chapter;
  }
  static int64_t best_health(const Value& chapter) {
    return RuntimeBuildResolver::resolve_prince(content(), chapter)["profile"]["final_stats"]
        .integer("max_hp");
  }
};

TEST_F(DemonContractRulesTest, SeesEveryScratch) {
  // The numbers decide, not the type of event: a hit for 0 leaves the prince unhurt, while an
  // unknown bite that takes him from 9 to 8 doesn't. The wolf's damage doesn't count.
  EXPECT_TRUE(unhurt(
      R"({"type": "damage", "target_unit": "prince", "hp_damage": 0, "hp_before": 9, "hp_after": 9})"));
  EXPECT_TRUE(unhurt(R"({"type": "damage", "target_unit": "wolf", "hp_damage": 5})"));
  EXPECT_FALSE(unhurt(R"({"type": "status_damage", "target_unit": "prince", "hp_damage": 1})"));
  EXPECT_FALSE(
      unhurt(R"({"type": "bite", "target_unit": "prince", "hp_before": 9, "hp_after": 8})"));
}

TEST_F(DemonContractRulesTest, AsksATenthOfTheBestHealth) {
  // The tenth is rounded up: 61 asks for 7, and 5 still asks for 1.
  for (const auto& [health, cost] : {std::pair(5, 1), {70, 7}, {61, 7}}) {
    const Value choice = offered(health)["exploration"]["blocking_choice"];
    EXPECT_EQ(choice["entry_max_hp"], health);
    EXPECT_EQ(choice["max_hp_cost"], cost);
    EXPECT_EQ(choice["candidate_ids"].size(), 3u);
  }
  // A prince who holds the whole pool has nothing left to be offered.
  const Value pool =
      content().get_definition("dungeons", "dungeon_ch1_goblin_camp")["demon_blessing_pool"];
  EXPECT_TRUE(offered(60, pool)["exploration"]["blocking_choice"].is_null());
}

TEST_F(DemonContractRulesTest, ClosesTheContractWithEitherAnswer) {
  const Value chapter = offered(60);
  const Value choice = chapter["exploration"]["blocking_choice"];
  const std::string id = choice.text("choice_id");
  const std::string blessing = choice["candidate_ids"][0].as_text();
  const auto accept = [&](const Value& before, const std::string& selected) {
    return DemonContractRules::accept(content(), before, id, selected);
  };
  const Value blessed = accept(chapter, blessing);
  ASSERT_TRUE(blessed.flag("ok")) << blessed.text("error");
  EXPECT_EQ(blessed["chapter1"]["prince"]["demon_blessing_ids"], Value::array({blessing}));
  // A tenth of 60 is added to what he has paid before; it doesn't replace it.
  EXPECT_EQ(blessed["chapter1"]["prince"]["demon_health_cost"],
            chapter["prince"].integer("demon_health_cost") + 6);
  // The accepted contract is gone from the new chapter, so even leaving comes too late. In the old
  // chapter the choice is still open, and a blessing outside the candidates is refused as invalid.
  EXPECT_EQ(accept(blessed["chapter1"], "leave").text("code"), "demon_choice_expired");
  EXPECT_EQ(accept(chapter, "upgrade_ch1_might").text("code"), "demon_choice_invalid");

  // A tenth of 1, rounded up, is 1 and would leave no health at all. Leaving remains possible and
  // costs the prince nothing.
  const Value frail = offered(1);
  EXPECT_EQ(accept(frail, frail["exploration"]["blocking_choice"]["candidate_ids"][0].as_text())
                .text("code"),
            "demon_health_insufficient");
  EXPECT_EQ(accept(frail, "leave")["chapter1"]["prince"], frail["prince"]);
}

}  // namespace
