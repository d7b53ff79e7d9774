/*
 * Checks how a looping channel blends sounds over its two voices, remembers positions and follows
 * its level. Requests only start a change; the frames that pass() runs carry it out.
 */
#include "ui_dev/audio/audio_loop_channel.h"

#include <gtest/gtest.h>

#include "core/loop.h"
#include "engine/control/stage.h"

namespace {

class PaperAudioChannelTest : public testing::Test {
 protected:
  // Lets time pass in frames of a hundredth of a second.
  static void pass(double seconds) {
    // The half rounds to the nearest frame; 0.29 * 100 lies just below 29 and would lose one.
    for (int i = 0; i < static_cast<int>(seconds * 100 + 0.5); ++i) loop().advance(0.01);
  }

  std::shared_ptr<const Sound> sound = Sound::make(std::vector<int16_t>(80000, 9000), 8000);
  Stage stage;
  // Belongs to the stage, which therefore must be declared first.
  AudioLoopChannel& channel = stage.add<AudioLoopChannel>(Bus::kMusic);
};

}  // namespace

TEST_F(PaperAudioChannelTest, FadesSoftlyAndComesBack) {
  channel.request("one", sound, 2);
  pass(0.5);
  // A quarter of the fade is over: 3 * 0.25² - 2 * 0.25³ = 0.156.
  EXPECT_NEAR(channel.gains[0], 0.156, 0.001);
  EXPECT_NEAR(channel.players[0].volume(), 0.156, 0.001);
  channel.request("two", sound, 2);
  pass(1);
  EXPECT_TRUE(channel.players[0].playing());
  EXPECT_NEAR(channel.gains[1], 0.5, 0.01);
  EXPECT_EQ(channel.dominant_player(), &channel.players[1]);
  channel.request("one", sound, 1);  // which is still heard
  pass(1.01);
  EXPECT_EQ(channel.gains[0], 1);
  EXPECT_FALSE(channel.players[1].playing());
  EXPECT_EQ(channel.cues[1], "");
}

TEST_F(PaperAudioChannelTest, HasAThirdSoundWaitForAVoice) {
  channel.request("one", sound, 0);
  pass(0.1);
  channel.request("two", sound, 1);
  pass(0.5);
  channel.request("three", sound, 1);
  // Both voices are busy and only one cue can wait, so "four" takes the place of "three".
  channel.request("four", sound, 1);
  EXPECT_EQ(channel.state().text("pending"), "four");
  pass(0.52);
  EXPECT_EQ(channel.cues[0], "four");
  EXPECT_EQ(channel.state().text("pending"), "");
  pass(1.01);
  EXPECT_EQ(channel.gains, (std::array<float, 2>{1, 0}));
}

TEST_F(PaperAudioChannelTest, GoesOnWhereASoundWasLeft) {
  const auto change = [&](const std::string& cue) {
    channel.request(cue, sound, 0);
    pass(0.05);
  };
  change("one");
  pass(4);
  change("");
  EXPECT_FALSE(channel.players[0].playing());
  change("one");
  EXPECT_NEAR(channel.dominant_player()->position(), 4.1, 0.1);
  // Sixteen positions are kept, so these push out "one", which then starts afresh.
  for (int i = 0; i < 16; ++i) change("other " + std::to_string(i));
  EXPECT_EQ(channel.state()["positions"].size(), 16u);
  change("");
  change("one");
  EXPECT_LT(channel.dominant_player()->position(), 0.2);
}

TEST_F(PaperAudioChannelTest, FollowsItsLevelAndRests) {
  channel.request("one", sound, 0);
  channel.target_gain = 0.5f;
  pass(0.3);
  // This fits a fall of 1.4 a second from 1. The last tenth of a second would lead to 0.44, but
  // the gain stops at its target.
  EXPECT_NEAR(channel.gain, 0.58, 0.001);
  channel.set_paused(true);
  pass(1);
  EXPECT_NEAR(channel.gain, 0.58, 0.001);
  channel.set_paused(false);
  pass(0.1);
  EXPECT_EQ(channel.gain, 0.5f);
  channel.stop_all();
  EXPECT_EQ(channel.state()["positions"].size(), 0u);
  EXPECT_EQ(channel.requested_cue, "");
}
