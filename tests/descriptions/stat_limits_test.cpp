/*
 * Checks the warnings of what would go to waste if the prince took one thing more, because a limit
 * is reached or only the highest value counts. Each case adds the owned things to a chapter one
 * after another, puts the offered thing on top, and compares the lines drawn from these two
 * chapters with the expected ones. An empty array means that there is nothing to tell.
 */
#include "services/descriptions/stat_limits.h"

#include <vector>

#include "services/builds/what_if.h"
#include "services/text/display_locale.h"
#include "world/world_fixture.h"

namespace {

struct Thing {
  const char* category;
  const char* id;
  // The level the thing would have, not the levels added to it. Equipment takes no notice of it.
  int64_t level = 1;
};

class StatLimitsTest : public testing::Test {
 protected:
  StatLimitsTest() {
    EXPECT_EQ(ChosenContent::use("content", true), Value::array());
    DisplayLocale::set_language("zh");
  }
  ~StatLimitsTest() override { DisplayLocale::forget_language(); }

  static Value with(const Value& chapter, const Thing& thing) {
    const Value definition = KeptObject<ContentDB>::get().get_definition(thing.category, thing.id);
    // An id that the content does not have shows up here by its name, before it can spoil a
    // comparison.
    EXPECT_FALSE(definition.empty()) << thing.id;
    return std::string_view(thing.category) == "equipment"
               ? WhatIf::wears(chapter, definition)
               : WhatIf::has(chapter, definition, thing.level);
  }
};

TEST_F(StatLimitsTest, TellWhatWouldBeLostOfOneThingMore) {
  constexpr Thing kFast{"upgrades", "upgrade_ch1_light_feet", 3};
  constexpr Thing kWatch{"upgrades", "upgrade_ch1_demon_hurry"};
  constexpr Thing kBracelet{"artifacts", "artifact_ch2_riposte_bracelet"};
  // The first two upgrades make 54%. The mule shoe brings that to exactly 60% and stays silent,
  // while level 4 of the first upgrade passes the limit. Being past it is not enough for a
  // warning: changing the donkey bell for the hunter's bell ends at 62% without a line.
  const struct {
    std::vector<Thing> owned;
    Thing offered;
    Value told;
  } kCases[] = {
      {{kFast}, {"artifacts", "artifact_ch2_mule_shoe"}, Value::array()},
      {{kFast, kWatch},
       {"artifacts", "artifact_ch2_mule_shoe"},
       Value::array()},  // exactly the limit
      {{kFast, kWatch},
       {"upgrades", "upgrade_ch1_light_feet", 4},
       Value::array({"速度加成最多算到 60%，你现在有 54%。"})},
      // The new bell comes in place of the old one.
      {{kFast, kWatch, {"equipment", "equipment_ch2_donkey_bell"}},
       {"equipment", "equipment_ch1_hunters_bell"},
       Value::array()},
      {{kFast, kWatch, {"equipment", "equipment_ch1_hunters_bell"}},
       {"equipment", "equipment_ch2_donkey_bell"},
       Value::array({"速度加成最多算到 60%，你现在有 62%。"})},
      {{{"artifacts", "artifact_ch2_pass_hunting_horn"}},
       {"upgrades", "upgrade_ch1_up_early", 2},
       Value::array({"开战时的行动条只算最高的，你现在有 80%。"})},
      {{{"upgrades", "upgrade_ch1_up_early", 1}},
       {"upgrades", "upgrade_ch1_up_early", 2},
       Value::array()},
      {{kBracelet},
       {"upgrades", "upgrade_ch1_early_return"},
       Value::array({"防御技能的冷却：现在 2 回合，有了它 2 回合。"})},
      {{kBracelet, {"upgrades", "upgrade_ch2_final_offer"}, {"upgrades", "upgrade_ch3_i_object"}},
       {"upgrades", "upgrade_ch1_steady_guard"},
       Value::array({"防御技能最多减伤 80%，你现在有 75%。"})},
  };
  Value chapter = played::run_on_day(15)["chapter1"];
  chapter.set("prince", "equipped_skill_ids", Value::array({"skill_ch1_prince_deflect_counter"}));
  for (const auto& [owned, offered, told] : kCases) {
    Value now = chapter;
    // Builds on the result of the thing before, and on a copy, so that `chapter` is unchanged for
    // the next case.
    for (const Thing& thing : owned) now = with(now, thing);
    EXPECT_EQ(StatLimits::lines(KeptObject<ContentDB>::get(), now, with(now, offered)), told)
        << offered.id;
  }
}

}  // namespace
