/*
 * Checks that a piece of equipment can be put on during an expedition, whether it lies in the
 * inventory or still in the pending loot. equip_instance gets the chapter and the exploration
 * separately, looks for the instance in both and answers with a changed chapter or an error.
 */
#include "services/rooms/exploration_loot_service.h"

#include "builds/build_fixture.h"

namespace {

class ExplorationLoot : public BuildFixture {
 protected:
  static Value piece(const char* id, const char* definition_id) {
    return Object{{"instance_id", id}, {"definition_id", definition_id}};
  }
  static Value equip(const Value& chapter, const Value& exploration, const char* id) {
    return ExplorationLootService::equip_instance(content(), chapter, exploration, id);
  }
};

TEST_F(ExplorationLoot, CanBeWornBeforeItIsBroughtHome) {
  // The base class has to be named here, because the new variable already hides the method
  // chapter() in its own initializer.
  Value chapter = BuildFixture::chapter();
  chapter.push("inventory", "equipment_instances", piece("equipment/old", "equipment_ch1_charm"));
  // This piece is in the inventory, but its definition id is not in the content, which gives the
  // last of the three cases below.
  chapter.push("inventory", "equipment_instances", piece("equipment/odd", "equipment_ch1_lost"));
  Value exploration = Object{};
  exploration.push("pending_loot", "equipment_instances",
                   piece("equipment/new", "equipment_ch2_cloak"));

  const Value worn = equip(chapter, exploration, "equipment/new")["chapter1"];
  EXPECT_EQ(worn["prince"]["equipment"]["armor"], "equipment_ch2_cloak");
  EXPECT_EQ(worn["prince"]["equipped_instance_ids"]["armor"], "equipment/new");
  // The cloak adds 2 to the defense that is stored with the prince.
  EXPECT_EQ(worn["prince"].integer("defense"), chapter["prince"].integer("defense") + 2);
  // Wearing the piece doesn't take it out of the pending loot, and the chapter that comes back
  // holds the exploration that was passed in.
  EXPECT_EQ(worn["exploration"], exploration);

  // The exploration is empty now, so the new piece is found nowhere, while the old one is still in
  // the inventory and can be worn.
  const std::pair<const char*, const char*> cases[] = {
      {"equipment/old", ""},
      {"equipment/new", "equipment instance is unavailable"},
      {"equipment/odd", "equipment definition is unavailable"}};
  for (const auto& [id, error] : cases) {
    EXPECT_EQ(equip(chapter, Object{}, id).text("error"), error) << id;
  }
  // An open choice or a running battle forbids any change. The piece is the one that could just be
  // worn, so the refusal comes from the exploration's state.
  for (const Value& held : {Object{{"blocking_choice", Object{{"type", "level_up"}}}},
                            Object{{"active_battle_session_id", "battle/1"}}}) {
    EXPECT_EQ(equip(chapter, held, "equipment/old").text("error"), "equipment changes are blocked");
  }
}

}  // namespace
