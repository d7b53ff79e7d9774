/*
 * Checks how the program meets the machine it runs on. A TestHost stands in for the machine while
 * it lives; the other tests turn to clocks, random bytes, the signals of a plugin and text that
 * goes into a page's script. host() is shared state, so what a TestHost replaced has to come back
 * when its scope ends.
 */
#include "core/host.h"

#include <gtest/gtest.h>

#include <set>

#include "core/finish.h"
#include "core/system_clock.h"
#include "core/system_random.h"
#include "core/testing/test_host.h"

namespace {

TEST(HostTest, ATestsWorldReplacesTheMachineForItsTime) {
  Files* const before = host().user_files;
  {
    TestHost world;
    host().tags = {"web"};
    host().user_files->write("a", "text");
    EXPECT_EQ(world.files.read("a").text, "text");
    EXPECT_TRUE(has_tag("web"));
    // The second argument of get limits the body: five characters pass with 5 and fail with 4. A
    // request without an entry in answers fails too.
    world.http.answers["art"] = {200, "12345"};
    EXPECT_EQ(finish(host().http->get("art", 5)).body, "12345");
    EXPECT_FALSE(finish(host().http->get("art", 4)).ok());
    EXPECT_FALSE(finish(host().http->get("none", 5)).ok());
  }
  EXPECT_FALSE(has_tag("web"));
  EXPECT_EQ(host().user_files, before);
}

TEST(HostTest, TheClockWritesDatesAndTheMachinesOneGoesForward) {
  SetClock set;
  const std::pair<int64_t, const char*> dates[] = {{0, "1970-01-01 00:00:00"},
                                                   {951827696, "2000-02-29 12:34:56"},
                                                   {4102444799, "2099-12-31 23:59:59"}};
  for (const auto& [seconds, text] : dates) {
    set.date = seconds;
    EXPECT_EQ(set.utc_text(), text);
  }
  SystemClock clock;
  const int64_t start = clock.microseconds();
  clock.sleep(2000);
  EXPECT_GE(clock.microseconds() - start, 2000);
  EXPECT_GT(clock.unix_seconds(), 1700000000);
}

TEST(HostTest, RandomBytesComeInAnyNumberAndDiffer) {
  SystemRandom random;
  EXPECT_EQ(random.bytes(1000).size(), 1000u);
  std::set<std::vector<uint8_t>> seeds;
  // Sixteen bytes are 128 bits, so two equal draws among a hundred would mean a broken source
  // rather than chance.
  for (int i = 0; i < 100; ++i) seeds.insert(random.bytes(16));
  EXPECT_EQ(seeds.size(), 100u);
}

TEST(HostTest, APluginTellsThoseWhoStillListen) {
  class Ads : public Plugin {
   public:
    bool has_method(const std::string&) const override { return false; }
    bool has_signal(const std::string&) const override { return true; }
    Value call(const std::string&, const Value&) override { return {}; }
    using Plugin::emit;
  } ads;
  std::string heard;
  auto first = ads.listen("ad_result", [&](const Value& what) { heard += "a" + what.to_text(); });
  auto second = ads.listen("ad_result", [&](const Value&) { heard += "b"; });
  const auto other = ads.listen("ad_started", [&](const Value&) { heard += "c"; });
  // Lets go of second during the first emit, after it was heard: a1 and b are written, and the
  // emit of 2 then finds neither of them.
  const auto last = ads.listen("ad_result", [&](const Value&) { second.reset(); });
  ads.emit("ad_result", 1);
  first.reset();
  ads.emit("ad_result", 2);
  EXPECT_EQ(heard, "a1b");
}

TEST(HostTest, NoTextBecomesScriptInThePage) {
  FakePage page;
  // The quote and the backslash each get a backslash, the line break becomes an escape, and the
  // Chinese letters pass unchanged.
  page.set_title("\"+alert(1)+\"\\\n王子");
  EXPECT_EQ(page.scripts.back(), "document.title=\"\\\"+alert(1)+\\\"\\\\\\u000a王子\"");
}

}  // namespace
