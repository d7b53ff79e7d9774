/*
 * Checks what is dropped when pictures need too much memory or a cache has too many entries. The
 * budget is shared by the caches, while each cache has its own limit of entries. Reading counts as
 * use, so the order of the calls decides who goes.
 */
#include "ui_dev/art/texture_budget.h"

#include <gtest/gtest.h>

namespace {

constexpr Vec2 kLarge{2048, 2048};  // a quarter of the budget

std::shared_ptr<Picture> picture(Vec2 size) {
  return std::make_shared<Picture>(size);
}

TEST(TextureBudgetTest, TheLongestUnusedSheetMakesRoomWithAllThatIsCutOutOfIt) {
  TextureCache files(32);
  TextureCache regions(32);
  const auto sheet = TextureBudget::store(files, "0", picture(kLarge));
  TextureBudget::store(regions, "part", std::make_shared<Picture>(sheet, Rect{{}, {9, 9}}));
  TextureBudget::store(regions, "nothing", nullptr);
  for (const char* const key : {"1", "2", "3"}) TextureBudget::store(files, key, picture(kLarge));
  EXPECT_EQ(TextureBudget::usage().integer("source_count"), 4);
  // Four sheets of 2048 by 2048 with four bytes a pixel; the part adds nothing.
  EXPECT_EQ(TextureBudget::usage().integer("estimated_rgba_bytes"), 67108864);
  TextureBudget::read(regions, "part");  // keeps its sheet, too
  TextureBudget::store(files, "4", picture(kLarge));
  EXPECT_TRUE(files.has("0"));
  EXPECT_FALSE(files.has("1"));
  EXPECT_EQ(TextureBudget::usage().integer("source_count"), 4);
  // Longest unused are now 2, 3 and 0, so the third newcomer drives out 0 with its part. The empty
  // entry costs nothing and stays.
  for (const char* const key : {"5", "6", "7"}) TextureBudget::store(files, key, picture(kLarge));
  EXPECT_FALSE(files.has("0"));
  EXPECT_FALSE(regions.has("part"));
  EXPECT_TRUE(regions.has("nothing"));
  // Four times the whole budget: handed back, but not kept.
  EXPECT_TRUE(TextureBudget::store(files, "huge", picture({8192, 8192})));
  EXPECT_FALSE(files.has("huge"));
}

TEST(TextureBudgetTest, ACacheHoldsOnlySoMany) {
  TextureCache files(2);
  // The count is shared, so only the difference is compared.
  const int64_t before = TextureBudget::usage().integer("entries");
  TextureBudget::store(files, "a", picture({1, 1}));
  TextureBudget::store(files, "b", picture({1, 1}));
  TextureBudget::read(files, "a");
  TextureBudget::store(files, "c", picture({1, 1}));
  EXPECT_TRUE(files.has("a"));
  EXPECT_FALSE(files.has("b"));
  EXPECT_EQ(TextureBudget::usage().integer("entries"), before + 2);
}

}  // namespace
