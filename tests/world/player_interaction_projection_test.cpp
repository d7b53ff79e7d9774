/*
 * Checks which people and things a place offers the player, and which rooms a dungeon map shows
 * around him. The list of objects depends on the chapter, on the dungeon entries passed in and, in
 * the second chapter, on the state handed over as domain. Names are compared as whole arrays, so
 * their order is part of what is promised. The dungeon map is tested on a floor written out by
 * hand.
 */
#include "services/world/player_interaction_projection.h"

#include "world/world_fixture.h"

namespace {

class PlayerInteractionProjectionTest : public WorldFixture {
 protected:
  static Value objects(const Value& chapter, const Value& entries = Value::array(),
                       const Value& domain = Object{}) {
    return PlayerInteractionProjection::objects(content(), chapter, entries, domain);
  }
  // What the player reads on the buttons.
  static Value names(const Value& objects) {
    Value names = Value::array();
    for (const Value& object : objects) names.push(object["name"]);
    return names;
  }
  static Value at(int64_t day, const char* place) {
    return changed(chapter(day), "location_id", place);
  }
};

TEST_F(PlayerInteractionProjectionTest, GathersWhatBelongsToOne) {
  const Value base = objects(at(3, "map_ch1_temporary_base"));
  EXPECT_EQ(names(base), Value::array({"营火", "战术桌", "训练空地"}));
  EXPECT_EQ(base[0]["kind"], "object");
  const Value guild = objects(at(3, "map_ch1_adventurer_guild"));
  EXPECT_EQ(names(guild), Value::array({"协会前台", "鉴定员", "老佣兵"}));
  // The front desk gathers its four services in one object instead of filling the list with them.
  EXPECT_EQ(guild[0]["services"].size(), 4u);
}

TEST_F(PlayerInteractionProjectionTest, ShowsOnlyOpenWaysIntoDungeons) {
  const Value entries = Value::array({Object{{"entry_id", "dungeon_ch1_wilderness_depths"}},
                                      Object{{"entry_id", "dungeon_ch1_goblin_camp"}}});
  Value chapter = at(1, "map_ch1_wilderness_depths");
  chapter.set("dungeons", "goblin_unlocked", false);
  // Counted before the unlocking, so that only what the goblin camp adds matters and not what else
  // the place offers.
  const size_t closed = objects(chapter, entries).size();
  chapter.set("dungeons", "goblin_unlocked", true);
  const Value open = objects(chapter, entries);
  EXPECT_EQ(open.size(), closed + 1);
  // The new object comes last and carries its entry unchanged.
  EXPECT_EQ(open[open.size() - 1]["entries"][0], entries[1]);
  // Entries that belong to another place don't show up at the base.
  EXPECT_TRUE(objects(at(1, "map_ch1_temporary_base"), entries)[0]["entries"].empty());
}

TEST_F(PlayerInteractionProjectionTest, FollowsTheStoryOfTheSecondChapter) {
  const Value pass = objects(at(12, "map_ch2_pass"));
  EXPECT_EQ(names(pass), Value::array({"帝国巡逻兵", "卡尔", "守路人"}));
  EXPECT_EQ(pass[2]["chapter2_dialogue_root"], "C2-P01");
  // Together these two facts take Karl and the keeper of the road away from the pass and leave the
  // patrol.
  const Value domain =
      Object{{"karl", Object{{"state", "joined"}}}, {"pursuer", Object{{"prepared", true}}}};
  EXPECT_EQ(names(objects(at(12, "map_ch2_pass"), {}, domain)), Value::array({"帝国巡逻兵"}));
  const Value town = objects(at(9, "map_ch2_town"));
  EXPECT_EQ(names(town), Value::array({"集镇医师", "伙房老板", "奥莉薇亚"}));
  EXPECT_EQ(town[1]["portrait_id"], "speaker_cook");
  EXPECT_EQ(town[1]["kind"], "person");

  // Whom he left to the wolves in the first week teaches nobody in the second.
  ContentDB with_lesson;
  // The lesson is given to the wolves' leader for this test, so that his presence hangs on the
  // status alone. The chapter is then put at the place where the content holds that lesson, since
  // elsewhere he would be absent for another reason.
  change_content(with_lesson, "services", "service_ch2_train_might", "interaction_actor",
                 "灰狼领队");
  const Value lesson = content().get_definition("services", "service_ch2_train_might");
  for (const char* const status : {"missed", "abandoned", "rescued"}) {
    const Value chapter =
        changed(at(9, lesson.text("location_id").c_str()), "series.gray_wolf.status", status);
    const Value present =
        names(PlayerInteractionProjection::objects(with_lesson, chapter, {}, Object{}));
    EXPECT_EQ(present.contains("灰狼领队"), status == std::string("rescued")) << status;
  }
}

TEST_F(PlayerInteractionProjectionTest, AsksTheContentInTheThirdChapter) {
  Value chapter = at(16, "map_ch3_market");
  EXPECT_EQ(names(objects(chapter)), Value::array({"艾萨克", "厨子"}));
  EXPECT_TRUE(objects(chapter)[0]["services"].empty());
  chapter.set("gold", 0);
  // Without gold the cook goes, while the one who has no services to sell stays.
  EXPECT_EQ(names(objects(chapter)), Value::array({"艾萨克"}));
}

TEST_F(PlayerInteractionProjectionTest, ShowsTheRoomsNextDoor) {
  const auto room = [](const char* id) { return Object{{"room_kind", "combat"}, {"room_id", id}}; };
  const auto edge = [](const char* from, const char* to) {
    return Object{{"from", from}, {"to", to}};
  };
  const Value exploration = Object{
      {"current_room_instance_id", "k"},
      {"discovered_node_ids", Value::array({"n"})},
      {"cleared_node_ids", Value::array({"k"})},
      {"current_floor_graph",
       Object{{"nodes", Object{{"n", Object{{"room_kind", "exit_point"},
                                            {"exit_point", Object{{"title", "A ladder"}}}}},
                               {"m", room("room_ch1_bone_altar_weakness_special")},
                               {"k", room("room_ch1_bone_altar_weakness_special")},
                               {"far", room("room_ch1_bone_curse_altar")}}},
              {"edges",
               Value::array({edge("k", "m"), edge("n", "k"), edge("m", "n"), edge("m", "far")})}}}};
  // He stands in k. Both m and n are one edge away, whichever end the edge is written from; far is
  // two away and drops out together with its edge. So three of the four nodes and three of the
  // four edges remain.
  const Value graph = PlayerInteractionProjection::local_graph(content(), exploration);
  ASSERT_EQ(graph["nodes"].size(), 3u);
  EXPECT_EQ(graph["edges"].size(), 3u);
  EXPECT_TRUE(graph["nodes"][0].flag("current") && graph["nodes"][0].flag("cleared"));
  const std::string altar =
      PlayerInteractionProjection::room_name(content(), room("room_ch1_bone_curse_altar"));
  // k and m share a room id, but only k, where he stands and which is cleared, goes by the altar's
  // name. m is not discovered yet and must not give itself away.
  EXPECT_EQ(graph["nodes"][0]["name"], altar);
  EXPECT_NE(graph["nodes"][1]["name"], altar);
  EXPECT_EQ(graph["nodes"][2]["name"], "A ladder");
}

}  // namespace
