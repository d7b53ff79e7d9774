/*
 * Choosing a folder without content must give an error, and no other manifest may be found
 * instead.
 */
#include "console/chosen_content.h"

#include <gtest/gtest.h>

#include "core/testing/test_host.h"

TEST(ChosenContent, IsNeverTheGamesOwnInPlaceOfABrokenOne) {
  const TestHost world;
  EXPECT_FALSE(ChosenContent::use("tests/nowhere", false).empty());
  EXPECT_FALSE(host().resources->exists("content/manifest.json"));
}
