/*
 * Checks how a fault's code and path are turned into the file and line where the faulty value was
 * written. The test writes a small content folder into memory, reads it into a bundle and gives
 * both to SourceLines. The bundle alone would not do, since the lines are found in the files'
 * texts.
 */
#include "services/content_checks/source_lines.h"

#include <gtest/gtest.h>

#include "core/memory_files.h"
#include "services/content/content_files.h"

namespace {

TEST(SourceLines, FindsWhereAFaultWasWritten) {
  MemoryFiles files;
  // The folder has to be there first, as MemoryFiles does not make one when a file is written.
  files.make_folder("content/text");
  files.write("content/manifest.json",
              R"({"catalogs": {"maps": "maps.json", "dungeons": "dungeons.json"},
    "texts": {"zh_cn": "text/zh_cn.json"}, "chapter_dialogues": {"chapter_2": "talks.json"},
    "balance": "balance.json"})");
  // Paths count definitions by id, and this file has them the other way round.
  files.write("content/maps.json", R"({"definitions": [
    {"id": "map_b", "text_id": "map_a"},
    {"id"  :
       "map_a"}]})");
  files.write("content/dungeons.json", "{\"definitions\": [\n{\"id\": \"dungeon_a\"}]}");
  files.write("content/text/zh_cn.json", "{\"strings\": {\n\n\"text_a\": 1}}");
  files.write("content/talks.json", R"({"definitions": [
    {"id": "b", "choices": [{"choice_id": "GO"}]},
    {"id": "a", "choices": [
      {"choice_id": "STAY"},
      {"choice_id": "GO"}]}],
    "world_events": [
      {"id": "morning"}]})");
  files.write("content/balance.json", "{\n\"skill_limits\": 1}");
  const Value read = ContentFiles::read(files, "content", true);
  ASSERT_TRUE(read.flag("ok"));

  SourceLines lines(files, "content", read["bundle"]);
  const struct {
    const char* code;
    const char* path;
    const char* expected;
  } kCases[] = {
      {"illegal_id", "catalogs.maps.definitions[0].id", " (maps.json:3)"},
      {"negative_weight", "$.catalogs.maps.definitions[1].weight", " (maps.json:2)"},
      {"invalid_numeric_type", "$.catalogs.maps.definitions[0].weight", " (maps.json:2)"},
      {"lost_id", "map_a.travel_edges", " (maps.json:3)"},
      {"invalid_special_pool", "dungeons.dungeon_a.graph_rules", " (dungeons.json:2)"},
      {"invalid_structure", "texts.zh_cn.strings.text_a", " (text/zh_cn.json:3)"},
      {"invalid_balance", "balance.skill_limits", " (balance.json:2)"},
      {"invalid_balance", "balance.overflow_policy", " (balance.json)"},
      {"invalid_structure", "manifest.texts", " (manifest.json:2)"},
      {"lost_talk", "chapter_dialogues.chapter_2.a", " (talks.json:3)"},
      {"broken_answer", "chapter_dialogues.chapter_2.a.choices[1].next", " (talks.json:5)"},
      {"unknown_path", "chapter_dialogues.chapter_2.definitions[1].choices[0]", " (talks.json:2)"},
      {"lost_talk", "chapter_dialogues.chapter_2.world_events[0].location_id", " (talks.json:7)"},
      {"stuck_level_up", "upgrades", ""},
  };
  for (const auto& test : kCases) {
    EXPECT_EQ(lines.find(Object{{"code", test.code}, {"path", test.path}}), test.expected)
        << test.path;
  }
  // Without a bundle there is nothing to look the id up in, and the answer is empty text.
  EXPECT_EQ(SourceLines(files, "content", Value()).find(Object{{"path", "map_a"}}), "");
}

}  // namespace
