/*
 * Checks how TextFormat fills patterns and writes decimals. A placeholder that finds no fitting
 * argument stays in the text as it was written, so a bad pattern is visible and does no harm.
 */
#include "core/text_format.h"

#include <gtest/gtest.h>

namespace {

TEST(TextFormat, FillsPlaceholdersWithWhatFitsThem) {
  const struct {
    const char* pattern;
    std::vector<Value> arguments;
    const char* expected;
  } kCases[] = {
      {"第%d天，剩%s", {7, "一半"}, "第7天，剩一半"},
      {"%+d %+d %05d|%-4d|%4s|", {3, -3, -42, 7, "ab"}, "+3 -3 -0042|7   |  ab|"},
      {"%d%%, %.1f, %.0f, %f", {5, 0.25, 2.5, 1}, "5%, 0.3, 3, 1.000000"},
      {"%d %s %x 100%", {"text"}, "%d %s %x 100%"},
      {"%n%s%999999999d", {Value::array()}, "%n%999999999d"},
  };
  for (const auto& test : kCases) {
    EXPECT_EQ(TextFormat::fill(test.pattern, test.arguments), test.expected);
  }
  // An unknown name and an unclosed brace stay as they are.
  EXPECT_EQ(TextFormat::fill_named("{who}有{count}枚{", Object{{"count", 3}}), "{who}有3枚{");
}

TEST(TextFormat, ExactHalvesRoundAwayFromZero) {
  // 0.25 is an exact half and gives 0.3, where rounding to even would give 0.2. A result that
  // rounds to zero loses its minus.
  for (const auto& [number, expected] : {std::pair(0.05, "0.1"),
                                         {0.25, "0.3"},
                                         {-0.25, "-0.3"},
                                         {-0.04, "0.0"},
                                         {1e17, "100000000000000000.0"}}) {
    EXPECT_EQ(TextFormat::decimals(number, 1), expected);
  }
  EXPECT_EQ(TextFormat::shortest(0.1), "0.1");
  EXPECT_EQ(TextFormat::shortest(3), "3.0");
}

}  // namespace
