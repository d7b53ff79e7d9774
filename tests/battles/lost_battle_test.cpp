/*
 * Hands LostBattle a small record of three wounds and checks how it sums up the health lost by
 * skill and describes the last blow.
 */
#include "services/battles/lost_battle.h"

#include <gtest/gtest.h>

namespace {

// Whoever strikes at a parry is felled by it, and some magic burns the prince himself.
TEST(LostBattle, TellsBlowsBySkillsThatHaveAName) {
  constexpr char kParry[] = "skill_ch3_sovereign_seen_before";
  constexpr char kFlame[] = "skill_ch2_prince_holy_flame";
  // The damage is 67 in each event, more than any of them takes from the health, so losses must be
  // counted from before and after.
  const auto hurt = [](const char* kind, const std::string& skill, int64_t before, int64_t after) {
    return Object{{"kind", kind},        {"skill_id", skill}, {"target_unit", "prince"},
                  {"hp_before", before}, {"hp_damage", 67},   {"hp_after", after}};
  };
  const Value prince = Object{{"instance_id", "prince"}, {"role", "prince"}};
  const Value battle = Object{
      {"input_snapshot", Object{{"teams", Object{{"player", Value::array({prince})}}}}},
      {"events", Value::array({hurt("self_damage", kFlame, 40, 37), hurt("bleed", kParry, 37, 30),
                               hurt("", std::string(kParry) + ":counter", 30, 0)})}};
  const auto loss = [](const char* skill, int64_t health) {
    return Object{{"skill_id", skill}, {"health", health}};
  };
  // The greatest loss comes first: 30 - 0 = 30 for the parry, whose ":counter" is cut off, 37 - 30
  // = 7 for bleeding, which has no name, and 40 - 37 = 3 for the flame.
  EXPECT_EQ(LostBattle::losses(battle),
            Value::array({loss(kParry, 30), loss("", 7), loss(kFlame, 3)}));
  EXPECT_EQ(LostBattle::last_blow(battle), kParry);
  EXPECT_EQ(LostBattle::last_damage(battle), 67);
  EXPECT_EQ(LostBattle::last_health(battle), 30);
  EXPECT_FALSE(LostBattle::bled_to_death(battle)) << "he had been bleeding, and was struck down";
}

}  // namespace
