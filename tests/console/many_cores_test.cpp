/*
 * Counts the numbers 0 to 99 while the callback for 99 ends its process, so that 99 numbers are
 * summed and one is lost.
 */
#include "console/many_cores.h"

#include <gtest/gtest.h>

#include <cstdlib>

TEST(ManyCores, LoseOnlyTheNumberWhoseProcessEnds) {
  constexpr int64_t kLimit = 100;
  Value lost = Value::array();
  const Value total = ManyCores::count(
      kLimit,
      [](int64_t number) {
        if (number == kLimit - 1) std::_Exit(1);
        return Object{{"count", 1}, {"sum", number}};
      },
      [&](int64_t number) { lost.push(number); });
  // 0 to 98 make 4851.
  EXPECT_EQ(total, (Object{{"count", 99}, {"sum", 98 * 99 / 2}}));
  EXPECT_EQ(lost, Value::array({kLimit - 1}));
}
