#include "sweep_battles/rematch.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "services/documents/chapter1_state.h"
#include "sweep_battles/sample_battle.h"

namespace {

// A prince on his first morning beats one lost goblin, and nobody who comes with an army. Somewhere
// between the two are those whom he beats by luck.
TEST(RematchTest, TellsLuckFromStrength) {
  ASSERT_EQ(ChosenContent::use("content", false), Value::array());
  const ContentDB& content = KeptObject<ContentDB>::get();
  const auto is_open = [&](const Value& encounter) {
    const Value battle = SampleBattle::fight(content, Chapter1State::create(), encounter, 0,
                                             "00000000-00000000-00000000-00000001");
    return Rematch::is_open(battle["battle_input"]);
  };
  const auto named = [&](const char* id) { return content.get_definition("encounters", id); };
  EXPECT_FALSE(is_open(named("encounter_ch1_wild_lost_surveyor")));
  EXPECT_FALSE(is_open(named("encounter_ch1_first_pursuer")));
  EXPECT_TRUE(std::ranges::any_of(content.get_definitions("encounters"), is_open));
}

}  // namespace
