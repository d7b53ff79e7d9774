/*
 * Checks the order and the lifetime of calls booked on the loop. A Booking is the hold on a call:
 * once it is called off, replaced or destroyed, the call is no longer made. Most tests move time
 * by seconds with loop().advance; the last lets run_until do it on a TestHost's clock.
 */
#include "core/loop.h"

#include <gtest/gtest.h>

#include <string>

#include "core/log.h"
#include "core/testing/test_host.h"

namespace {

TEST(LoopTest, AFrameKeepsItsOrder) {
  std::string order;
  const auto note = [&](const char* text) { return [&order, text] { order += text; }; };
  // The 1 puts this call behind the work, although it was booked first.
  const Booking drawn = loop().each_frame([&](double) { order += "animate "; }, 1);
  const Booking worked = loop().each_frame(
      [&](double seconds) { order += "work" + std::to_string(static_cast<int>(seconds)) + " "; });
  const Booking late = loop().after(2, note("late "));
  const Booking early = loop().after(1, note("early "));
  const Booking also_early = loop().after(1, note("also-early "));
  Booking added;
  const Booking last = loop().at_frame_end([&] {
    order += "end ";
    // A call booked at the end of a frame still runs in that same frame, whereas one booked for
    // the next frame from within such a call waits for another advance.
    added = loop().at_frame_end(note("added "));
  });
  Booking second;
  const Booking next = loop().at_next_frame([&] {
    order += "next ";
    second = loop().at_next_frame(note("second "));
  });
  loop().advance(2);
  EXPECT_EQ(order, "next work2 animate early also-early late end added ");
  order.clear();
  loop().advance(0);
  EXPECT_EQ(order, "second work0 animate ");
}

TEST(LoopTest, ACallEndsWithItsBookingEvenWhileItIsMade) {
  int calls = 0;
  Booking itself;
  Booking other;
  itself = loop().each_frame([&](double) {
    ++calls;
    // Replaces the booking of the very call that is running. The other one, booked later, loses
    // its turn within the same frame.
    itself = Booking();
    other.call_off();
  });
  other = loop().each_frame([&](double) { ADD_FAILURE() << "it was called off"; });
  {
    const Booking dropped = loop().after(0, [] { ADD_FAILURE() << "it was dropped"; });
  }
  loop().advance(1);
  loop().advance(1);
  EXPECT_EQ(calls, 1);
}

TEST(LoopTest, ARepeatingTimerKeepsItsBeatButMakesNoBurst) {
  int calls = 0;
  const Booking pulse = loop().every(0.5, [&] { ++calls; });
  // Sixteen frames of 0.25 make 4 seconds, so 8 beats of 0.5. The long frame of 100 seconds covers
  // 200 beats and yet makes one call, and the next comes half a second later.
  for (int frame = 0; frame < 16; ++frame) loop().advance(0.25);
  EXPECT_EQ(calls, 8);
  loop().advance(100);
  EXPECT_EQ(calls, 9);
  loop().advance(0.25);
  EXPECT_EQ(calls, 9);
  loop().advance(0.25);
  EXPECT_EQ(calls, 10);
}

TEST(LoopTest, ACallThatAlwaysAddsAnotherCannotHangTheGame) {
  const Log::Sink before = Log::redirect([](Log::Level, const std::string&) {});
  int calls = 0;
  Booking booking;
  std::function<void()> again = [&] {
    ++calls;
    booking = loop().at_frame_end(again);
  };
  again();
  loop().advance(0);
  EXPECT_GT(calls, 100);
  // The call refers to locals of this test, so its booking has to end before they do.
  booking.call_off();
  loop().advance(0);
  Log::redirect(before);
}

TEST(LoopTest, RunUntilGivesUpInTimeOrWhenNothingIsLeftToWaitFor) {
  TestHost world;
  bool rung = false;
  const Booking bell = loop().after(5, [&] { rung = true; });
  EXPECT_FALSE(loop().run_until([&] { return rung; }, 1));
  EXPECT_TRUE(loop().run_until([&] { return rung; }, 10));
  EXPECT_NEAR(world.clock.now / 1e6, 5, 0.1);
  // Nothing is booked now, so this returns without spending the 1e9 seconds. The last line proves
  // it: 5 seconds until the bell and 10 of idle work make 15.
  EXPECT_FALSE(loop().run_until([] { return false; }, 1e9));

  const Booking work = loop().each_frame([](double) {});
  EXPECT_FALSE(loop().run_until([] { return false; }, 10));
  EXPECT_NEAR(world.clock.now / 1e6, 15, 0.2);
}

}  // namespace
