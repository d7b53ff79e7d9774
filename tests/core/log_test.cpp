/*
 * Redirects the log into a string, where info arrives as level 0 and error as 2, then restores the
 * earlier sink.
 */
#include "core/log.h"

#include <gtest/gtest.h>

#include <string>

TEST(Log, SendsMessagesToTheLatestSink) {
  std::string heard;
  const Log::Sink before = Log::redirect([&](Log::Level level, const std::string& text) {
    heard += std::to_string(static_cast<int>(level)) + text;
  });
  Log::info("a");
  Log::error("b");
  Log::redirect(before);
  EXPECT_EQ(heard, "0a2b");
}
