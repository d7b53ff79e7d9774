/*
 * Checks a cache of texts that is bounded by count and by bytes, here 2 and 10.
 */
#include "services/saves/recent_texts.h"

#include <gtest/gtest.h>

namespace {

TEST(RecentTextsTest, TheTextsUsedLastAreKnown) {
  RecentTexts texts(2, 10);
  texts.remember("a", 1);
  texts.remember("b", 2);
  EXPECT_EQ(texts.find("a"), 1);
  // Finding "a" made it the more recent one, so "b" has to go.
  texts.remember("c", 3);
  EXPECT_TRUE(texts.find("b").is_null());
  texts.remember("a", 4);
  EXPECT_EQ(texts.find("a"), 4);
  EXPECT_EQ(texts.find("c"), 3);

  texts.remember("ten bytes.", 5);
  EXPECT_EQ(texts.find("ten bytes."), 5);
  EXPECT_TRUE(texts.find("c").is_null());
  // A text above the byte limit isn't kept and pushes nothing out.
  texts.remember("eleven byte", 6);
  EXPECT_TRUE(texts.find("eleven byte").is_null());
  EXPECT_EQ(texts.find("ten bytes."), 5);
}

}  // namespace
