/*
 * Checks the Chinese lines that tell what a ring would change for the prince, both for a piece he
 * owns and for a bare definition. The fixture adds two made-up rings to the game's content and
 * loads the result into a database of its own. The tests then change the chapter step by step, so
 * later expectations depend on the steps before them.
 */
#include "core/json.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/text/display_locale.h"
#include "world/world_fixture.h"

namespace {

// The game's own texts, and two rings that a test makes up.
class EquipmentComparisonTest : public testing::Test {
 protected:
  EquipmentComparisonTest() {
    EXPECT_EQ(ChosenContent::use("content", true), Value::array());
    DisplayLocale::set_language("zh");
    Value bundle = KeptObject<ContentDB>::get().export_bundle();
    add_ring(bundle, "equipment_ch1_iron_ring", Object{{"defense", 10}}, Value::array());
    add_ring(bundle, "equipment_ch1_odd_ring", Object{},
             Json::parse(R"([{"type": "summon_limit_bonus", "amount": 1}])").value);
    content_.load_unchecked(bundle);
    chapter_.set("prince", "equipment", "ring", "");
  }
  ~EquipmentComparisonTest() override { DisplayLocale::forget_language(); }

  // Stats and effects are passed apart, so that one ring can change a number alone and the other
  // an effect alone.
  static void add_ring(Value& bundle, const char* id, const Value& stats, const Value& effects) {
    bundle.push("catalogs", "equipment", "definitions",
                Object{{"id", id},
                       {"equipment_slot", "ring"},
                       {"rarity", "common"},
                       {"integer_modifiers", stats},
                       {"combat_modifiers", effects}});
  }
  static Value ring(const char* id, int64_t enhancement = 0) {
    return Object{
        {"instance_id", "ring"}, {"definition_id", id}, {"special_enhancement", enhancement}};
  }
  Value lines(const Value& instance) {
    return EquipmentPresentation::instance_comparison(content_, chapter_, instance);
  }

  ContentDB content_;
  Value chapter_ = played::run_on_day(3)["chapter1"];
};

TEST_F(EquipmentComparisonTest, TellsWhatAnOwnedPieceWouldChange) {
  const Value iron = ring("equipment_ch1_iron_ring", 2);
  EXPECT_EQ(lines(iron), Value::array()) << "not his";
  chapter_.push("inventory", "equipment_instances", iron);
  const int64_t defense =
      RuntimeBuildResolver::resolve_prince(content_, chapter_)["profile"]["final_stats"].integer(
          "defense");
  // The ring's 10 defense at enhancement 2 is expected to count as 12. The starting value comes
  // from the resolver, so the test does not depend on the prince's own numbers.
  const std::string change = std::to_string(defense) + " → " + std::to_string(defense + 12);
  EXPECT_EQ(lines(iron), Value::array({"防御: " + change}));

  // Takes the iron ring's place at index 0 under the same instance id, "ring", which is the id
  // that gets equipped below.
  chapter_.set("inventory", "equipment_instances", 0, ring("equipment_ch1_odd_ring"));
  EXPECT_EQ(lines(ring("equipment_ch1_odd_ring")),
            Value::array({"基础属性不变，请比较装备效果。"}));
  chapter_.set("prince", "equipped_instance_ids", "ring", "ring");
  EXPECT_EQ(lines(ring("equipment_ch1_odd_ring")), Value::array()) << "he wears it";

  // Needs an id of its own, because "ring" now names the worn piece. The odd ring gives no
  // defense, so the numbers in `change` still hold, and its summon bonus is what he would lose.
  Value other = ring("equipment_ch1_iron_ring", 2);
  other.set("instance_id", "other");
  chapter_.push("inventory", "equipment_instances", other);
  EXPECT_EQ(lines(other), Value::array({"防御: " + change, "失去：召唤上限 +1。"}));
}

TEST_F(EquipmentComparisonTest, TellsWhichEffectsComeAndGo) {
  chapter_.set("prince", "equipment", "ring", "equipment_ch1_iron_ring");
  const Value lines =
      EquipmentPresentation::comparison(content_, chapter_, "equipment_ch1_odd_ring");
  ASSERT_EQ(lines.size(), 4u) << Json::write(lines);
  // The totals depend on the chapter, so just the difference, 0 - 10, is checked.
  EXPECT_TRUE(lines[0].as_text().ends_with("（-10）")) << lines[0].as_text();
  EXPECT_EQ(lines[1], "失去：防御 +10");
  EXPECT_EQ(lines[2], "获得：召唤上限 +1。");
  EXPECT_EQ(EquipmentPresentation::comparison(content_, chapter_, "equipment_ch1_iron_ring"),
            Value::array({"这件你正用着。"}));
}

}  // namespace
