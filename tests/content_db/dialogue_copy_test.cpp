/*
 * Checks that texts from a JSON file replace the given ones in Chinese, and that the given text is
 * kept otherwise.
 */
#include "services/content/dialogue_copy.h"

#include <gtest/gtest.h>

#include "core/testing/test_host.h"
#include "services/text/display_locale.h"

namespace {

TEST(DialogueCopy, ReplacesTextsInChineseOnly) {
  TestHost world;
  world.resources.make_folder("src/ui_dev");
  world.resources.write("src/ui_dev/dialogue_copy_zh.json", R"({"schema_version": 1,
    "texts": {"text_a": "新", "text_b": 1},
    "chatter": {"weather": {"question": "冷吗？", "mood": "x"}}})");
  DisplayLocale::set_language("en");
  EXPECT_EQ(DialogueCopy::text("text_a", "旧"), "旧");
  EXPECT_EQ(DialogueCopy::chatter_text("weather", "question", "旧"), "旧");
  DisplayLocale::set_language("zh");
  EXPECT_EQ(DialogueCopy::text("text_a", "旧"), "新");
  EXPECT_EQ(DialogueCopy::text("text_a", ""), "新");
  // A locale given in the call goes before the language that is set.
  EXPECT_EQ(DialogueCopy::text("text_a", "old", "en"), "old");
  // The replacement is a number and not a text, so it is passed over.
  EXPECT_EQ(DialogueCopy::text("text_b", "旧"), "旧");
  EXPECT_EQ(DialogueCopy::chatter_text("weather", "question", "旧"), "冷吗？");
  EXPECT_EQ(DialogueCopy::chatter_text("weather", "answer", "旧"), "旧");
  // The file has a mood, but it is not taken as a text of the chatter.
  EXPECT_EQ(DialogueCopy::chatter_text("weather", "mood", "旧"), "旧");
}

}  // namespace
