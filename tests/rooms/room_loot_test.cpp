/*
 * Checks what a room's reward profile yields and how it comes home. find() rolls loot for the
 * member chapter and returns the answer without storing it, so a test must assign the returned
 * chapter when the next step should build on it. The loot stays pending in the exploration until
 * commit_pending moves it to the chapter. Both steps may be repeated without giving anything
 * twice.
 */
#include <algorithm>

#include "rooms/room_fixture.h"
#include "services/rooms/exploration_loot_service.h"

namespace {

class RoomLootTest : public RoomFixture {
 protected:
  Value find(const Value& profile) {
    RngService rng(kSeed);
    const Value found = ExplorationLootService::generate_room_loot(
        content(), rng, chapter, chapter["exploration"],
        RoomResolver::_current_room(chapter["exploration"]), profile);
    // A side result for the tests: the number of random streams that the last call opened. It is 0
    // when nothing was rolled.
    streams = rng.export_state()["streams"].size();
    return found;
  }
  // Edits the exploration inside the member chapter, so the change stays for later calls of
  // find().
  void set_expedition(std::initializer_list<Member> members) {
    chapter.change("exploration", [&](Value& exploration) { exploration.set_all(members); });
  }

  Value chapter = in_room("combat");
  size_t streams = 0;
};

TEST_F(RoomLootTest, RollsGoldOfWhichSomeIsSure) {
  // The drop chance of 0 rules out the 3 to 7 gold but not the bonus: the base is 0, the bonus 5
  // and the sum 5.
  const Value found =
      find(Object{{"gold_min", 3}, {"gold_max", 7}, {"gold_drop_chance_bp", 0}, {"bonus_gold", 5}});
  ASSERT_TRUE(found.flag("ok")) << found.text("error");
  EXPECT_EQ(found["generated"], Value::array({Object{{"kind", "gold"},
                                                     {"amount", 5},
                                                     {"base_amount", 0},
                                                     {"bonus_amount", 5},
                                                     {"pending", true}}}));
  // One draw is counted although the chance is 0.
  EXPECT_EQ(found["exploration"]["reward_rng_state"]["raw_draw_count"], 1);
  EXPECT_EQ(found["exploration"]["pending_loot"]["gold"], 5);
  EXPECT_EQ(find(Object{{"fixed_gold", 12}})["exploration"]["pending_loot"]["gold"], 12);
  // A lower bound above the upper one is refused and not swapped.
  EXPECT_EQ(find(Object{{"gold_min", 7}, {"gold_max", 3}}).text("error"),
            "invalid gold reward interval");

  // From here the chapter remembers that this room has given its loot. The 100 gold of the second
  // profile are not added, the exploration stays the same and no stream is opened.
  chapter = found["chapter1"];
  const Value again = find(Object{{"fixed_gold", 100}});
  EXPECT_TRUE(again.flag("idempotent"));
  EXPECT_EQ(again["exploration"], found["exploration"]);
  EXPECT_EQ(streams, 0u);
}

TEST_F(RoomLootTest, StepsDownWhereNothingOfARarityIsLeft) {
  // The pool, the slot and the fixed rarity together narrow the choice to rare goblin weapons.
  const Value profile = Object{{"equipment_count", 2},
                               {"equipment_pool_tag", "goblin"},
                               {"fixed_equipment_rarity", "rare"},
                               {"slot_filter", Value::array({"weapon"})}};
  // Only two rare weapons lie as high as this, and each of them is found once.
  const Value found = find(profile);
  ASSERT_TRUE(found.flag("ok")) << found.text("error");
  const Value pieces = found["exploration"]["pending_loot"]["equipment_instances"];
  ASSERT_EQ(pieces.size(), 2u);
  // Pieces are numbered from 00, so the second one ends in 01. The exploration's id and the room's
  // id come before the number and keep instance ids apart between rooms.
  EXPECT_EQ(pieces[1].text("instance_id"),
            std::string("equipment/exploration/run-a1/0003/") + kRoom + "/01");
  EXPECT_NE(pieces[0]["definition_id"], pieces[1]["definition_id"]);

  // Marks both rare weapons as found earlier in the run, which empties the rare pool before the
  // first roll.
  chapter.set("flags", "rare_equipment_generated_ids",
              Value::array({"equipment_ch2_rare_weapon", "equipment_ch3_rare_weapon"}));
  const Value lesser = find(profile);
  // The piece comes one rarity lower, and the entry says why, instead of the loot failing.
  EXPECT_EQ(lesser["generated"][0]["instance"]["rarity"], "uncommon");
  EXPECT_EQ(lesser["generated"][0]["rarity_fallback"]["reason"], "rare_pool_exhausted");
  // A tag that no equipment has is an error even so. The profile names no rarity, and the message
  // shows that common is then taken.
  EXPECT_EQ(find(Object{{"equipment_count", 1}, {"equipment_pool_tag", "nowhere"}}).text("error"),
            "equipment pool is empty for nowhere/common");
}

// Deep in the wilderness a fixed rarity would be too little.
TEST_F(RoomLootTest, RollsFixedRaritiesAnewDeepInTheWilderness) {
  // The quality table makes a rare piece certain at 10000, so the result tells whether the fixed
  // "common" was kept or rolled anew. Floor 3 keeps it and floor 4 rolls, unless the profile asks
  // to preserve it.
  const auto rarity = [&](int64_t floor, bool is_kept) {
    set_expedition({{"current_floor", floor}});
    const Value found = find(Object{{"equipment_count", 1},
                                    {"equipment_pool_tag", "wilderness"},
                                    {"fixed_equipment_rarity", "common"},
                                    {"preserve_fixed_equipment_rarity", is_kept},
                                    {"equipment_quality_bp", Object{{"rare", 10000}}}});
    return found["generated"][0]["instance"].text("rarity");
  };
  EXPECT_EQ(rarity(3, false), "common");
  EXPECT_EQ(rarity(4, false), "rare");
  EXPECT_EQ(rarity(4, true), "common");
}

TEST_F(RoomLootTest, PaysForArtifactsThatTheyHave) {
  const Value profile = Object{{"fixed_artifact_id", "artifact_ch1_blood_crystal"},
                               {"natural_artifact_limit_key", "once"},
                               {"owned_artifact_fallback_gold", 20}};
  const Value found = find(profile);
  EXPECT_EQ(found["exploration"]["pending_loot"]["artifact_ids"].size(), 1u);
  // The limit's key "once" becomes the flag loot_limit_once. It is set in the returned chapter,
  // not in the member, so the next call isn't limited yet.
  EXPECT_TRUE(found["chapter1"]["flags"].flag("loot_limit_once"));
  chapter.push("inventory", "artifact_ids", "artifact_ch1_blood_crystal");
  // The artifact is now owned, and the entry gives this as its reason.
  EXPECT_EQ(find(profile)["generated"][0]["reason"], "artifact_pool_owned");
  chapter.set("flags", "loot_limit_once", true);
  // Once the limit is reached nothing is generated, not even the fallback gold, although the
  // artifact is still owned.
  EXPECT_EQ(find(profile)["generated"], Value::array());
}

TEST_F(RoomLootTest, IsBroughtHomeOnce) {
  // Gathers one of each sort of loot in a single call and keeps the chapter, with everything still
  // pending.
  chapter = find(Object{{"fixed_gold", 12},
                        {"equipment_count", 1},
                        {"force_crystal", true},
                        {"herb_id", "story_ch1_herb"}})["chapter1"];
  const Value home =
      ExplorationLootService::commit_pending(chapter, chapter["exploration"], &content());
  const Value inventory = home["chapter1"]["inventory"];
  EXPECT_EQ(home["chapter1"].integer("gold"), chapter.integer("gold") + 12);
  EXPECT_EQ(inventory["crystal_ids"], Value::array({"story_ch1_anomalous_crystal"}));
  EXPECT_EQ(inventory["herb_ids"], Value::array({"story_ch1_herb"}));
  const Value pieces = inventory["equipment_instances"];
  // The default is true, so a piece that lacks the member would fail as well. The new piece is
  // looked for at the end of the list.
  EXPECT_FALSE(pieces[pieces.size() - 1].flag("pending", true));
  // Bringing the crystal home also opens this series, whose status then waits to be dealt with.
  EXPECT_EQ(home["chapter1"]["series"]["magic_disaster"]["status"], "unprocessed");
  EXPECT_EQ(home["exploration"]["pending_loot"], ExplorationState::empty_pending_loot());
  // With the pending loot empty a second commit changes nothing and says so.
  EXPECT_TRUE(ExplorationLootService::commit_pending(home["chapter1"], home["exploration"])
                  .flag("idempotent"));
}

}  // namespace
