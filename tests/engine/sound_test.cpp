/*
 * Checks players, mixer and the reading of sound files without listening to anything. Time passes
 * as the loop is advanced, which moves positions and reports ends, while loudness is read from
 * samples that the mixer is asked for directly. The mixer is shared by all tests here, so the one
 * that changes its volumes has to put them back.
 */
#include "engine/sound/sound.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/disk_files.h"
#include "core/loop.h"
#include "engine/sound/sound_player.h"

namespace {

// A sound of so many seconds that always has the same sample.
std::shared_ptr<const Sound> steady(double seconds, int16_t sample = 16384) {
  // The default sample is half of full strength, 16384 / 32768, so two such sounds at full volume
  // add up to 1.
  constexpr int kRate = 8000;
  return Sound::make(std::vector<int16_t>(static_cast<size_t>(seconds * kRate), sample), kRate);
}

// The left sample that is heard a moment from now.
float heard() {
  // Samples lie in pairs of left and right, so the last left one of the 100 pairs is at index 198.
  std::array<float, 200> pairs;
  mixer().mix(pairs.data(), pairs.size() / 2);
  return pairs[pairs.size() - 2];
}

}  // namespace

TEST(Sound, PlaysToItsEndAndTellsIt) {
  SoundPlayer player(Bus::kSfx);
  int ends = 0;
  // Counts natural ends: neither playing without a sound nor a stop before the end may raise it.
  player.on_end = [&] { ++ends; };
  player.play();
  EXPECT_FALSE(player.playing()) << "there is nothing to play";
  player.set_sound(steady(1));
  EXPECT_DOUBLE_EQ(player.sound()->length(), 1);
  player.play();
  loop().advance(0.6);
  EXPECT_NEAR(player.position(), 0.6, 0.001);
  player.set_paused(true);
  loop().advance(3);
  EXPECT_NEAR(player.position(), 0.6, 0.001);
  EXPECT_TRUE(player.playing());
  player.set_paused(false);
  // From 0.1 the next 0.8 seconds lead to 0.9, just before the end, and 0.2 more go past it.
  player.seek(0.1);
  loop().advance(0.8);
  EXPECT_EQ(ends, 0);
  loop().advance(0.2);
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(player.playing());
  player.play();
  player.stop();
  loop().advance(2);
  EXPECT_EQ(ends, 1);
}

TEST(Sound, RepeatsAndResumes) {
  SoundPlayer player(Bus::kMusic);
  player.set_sound(steady(1));
  player.set_loops(true);
  player.play(0.75);
  loop().advance(0.5);
  // 0.75 + 0.5 = 1.25, which is 0.25 into the second round.
  EXPECT_NEAR(player.position(), 0.25, 0.001);
  loop().advance(10);
  EXPECT_TRUE(player.playing());
}

// The player of a sound may go when it hears of the end, and take others along.
TEST(Sound, PlayersMayGoWhenASoundEnds) {
  auto first = std::make_unique<SoundPlayer>(Bus::kSfx);
  auto second = std::make_unique<SoundPlayer>(Bus::kSfx);
  int ends = 0;
  // Both players end within the same advance, but whichever is told first deletes both, so the
  // count must stay at 1.
  first->on_end = second->on_end = [&] {
    ++ends;
    first.reset();
    second.reset();
  };
  for (SoundPlayer* const player : {first.get(), second.get()}) {
    player->set_sound(steady(0.1));
    player->play();
  }
  loop().advance(1);
  EXPECT_EQ(ends, 1);
}

TEST(Sound, VolumesOfPlayerBusAndMasterCount) {
  SoundPlayer music(Bus::kMusic);
  SoundPlayer effect(Bus::kSfx);
  for (SoundPlayer* const player : {&music, &effect}) {
    player->set_sound(steady(9));
    player->play();
  }
  // Mixes twice and keeps the second value, so that a change of volume has time to take full
  // effect.
  const auto settled = [] { return heard(), heard(); };
  EXPECT_FLOAT_EQ(settled(), 1);
  music.set_volume(0.5f);
  // Music and effect are each 0.5 at first. Player and bus multiply: 0.5 * 0.5 + 0.5 = 0.75, then
  // 0.5 * 0.5 * 0.5 + 0.5 = 0.625. Without the effect 0.125 is left, which a master of 2 doubles.
  EXPECT_FLOAT_EQ(settled(), 0.75f);
  mixer().set_volume(Bus::kMusic, 0.5f);
  EXPECT_FLOAT_EQ(settled(), 0.625f);
  mixer().set_muted(Bus::kSfx, true);
  EXPECT_FLOAT_EQ(settled(), 0.125f);
  mixer().set_volume(Bus::kMaster, 2);
  EXPECT_FLOAT_EQ(settled(), 0.25f);
  mixer().set_muted(Bus::kMaster, true);
  EXPECT_FLOAT_EQ(settled(), 0);
  for (const Bus bus : {Bus::kMaster, Bus::kMusic, Bus::kSfx}) {
    mixer().set_volume(bus, 1);
    mixer().set_muted(bus, false);
  }
  // Decibels to a factor: 10 to the power of -6 / 20 is about 0.501.
  EXPECT_NEAR(SoundPlayer::volume_of(-6), 0.501, 0.001);
}

TEST(Sound, ReadsFilesOfAllKinds) {
  // Each is half a second of a tone with 441 waves a second.
  for (const char* const name : {"tone.wav", "tone.ogg", "tone.mp3"}) {
    const std::string file = DiskFiles("tests/engine/files").read(name).text.as_text();
    const std::shared_ptr<const Sound> sound = Sound::read(file);
    ASSERT_TRUE(sound) << name;
    EXPECT_NEAR(sound->length(), 0.5, 0.1) << name;  // some end with silence
    const std::unique_ptr<SoundReader> reader = sound->open();
    std::vector<float> pairs(2 * 22050);
    const size_t whole = reader->read(pairs.data(), 22050);
    EXPECT_EQ(static_cast<int64_t>(whole), reader->count()) << name;
    // Counts a wave when the left sample climbs over 0.2 after having been under -0.2. The gap
    // between the two keeps small wobbles around zero from counting twice. 441 waves a second for
    // half a second make about 220.
    const auto waves = [&](size_t count) {
      int found = 0;
      bool low = true;
      for (size_t i = 0; i < count; ++i) {
        if (pairs[2 * i] > 0.2f) found += std::exchange(low, false);
        low |= pairs[2 * i] < -0.2f;
      }
      return found;
    };
    EXPECT_NEAR(waves(whole), 220, 3) << name;
    reader->seek(5512);
    // Seeking counts in pairs from the start, so what is left is the whole less 5512.
    EXPECT_NEAR(static_cast<double>(reader->read(pairs.data(), 22050)), whole - 5512.0, 2) << name;
    // A file that breaks off plays as far as it goes, or not at all.
    for (size_t length = 0; length < file.size(); length += file.size() / 20) {
      const std::shared_ptr<const Sound> broken = Sound::read(file.substr(0, length));
      if (broken) broken->open()->read(pairs.data(), 22050);
    }
  }
  EXPECT_EQ(Sound::read("no sound"), nullptr);
}
