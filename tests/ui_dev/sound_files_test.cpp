// Measures every sound that the game can play, as it comes out of the mixer's readers.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "../../tools/sounds/loudness.cpp"  // as the sounds were brought to their loudness
#include "core/disk_files.h"
#include "core/testing/test_host.h"
#include "engine/sound/sound_player.h"
#include "ui_dev/audio/audio_cue_catalog.h"

namespace {

// Both channels of a whole sound, sample by sample and equally long.
struct Heard {
  Signal left, right;
};

Heard read_all(const Sound& sound) {
  Heard heard;
  const std::unique_ptr<SoundReader> reader = sound.open();
  EXPECT_EQ(reader->rate(), 48000) << "the mixer's own, so that nothing is bent";
  // Room for 4096 pairs of left and right. The reader counts in pairs, not in floats, and a count
  // of 0 ends the loop.
  std::vector<float> pairs(8192);
  while (const size_t count = reader->read(pairs.data(), pairs.size() / 2)) {
    for (size_t i = 0; i < count; ++i) {
      heard.left.push_back(pairs[2 * i]);
      heard.right.push_back(pairs[2 * i + 1]);
    }
  }
  return heard;
}

// Full scale, 1, gives 0 and half of it about -6. The lower bound keeps silence at -120 instead of
// minus infinity.
float in_decibels(float size) {
  return 20 * std::log10(std::max(size, 1e-6f));
}

// How many times as sharp as nearly all that is heard of a repeated sound it begins anew.
float seam(const std::shared_ptr<const Sound>& sound, const Heard& whole) {
  constexpr size_t kAround = 480;
  SoundPlayer player(Bus::kMusic);
  player.set_sound(sound);
  player.set_loops(true);
  // Playing starts 480 pairs, or 10 milliseconds, before the end. The 960 pairs mixed below thus
  // have the repetition exactly in their middle.
  player.play(sound->length() - static_cast<double>(kAround) / 48000);
  std::vector<float> heard(4 * kAround);
  mixer().mix(heard.data(), 2 * kAround);
  float sharpest = 0;
  // The repetition begins at pair 480, which is float 960. Floats 956 to 964 cover the pairs
  // around it, and going back by 2 compares a sample with the one before it in the same channel.
  for (size_t i = 2 * kAround - 4; i <= 2 * kAround + 4; ++i) {
    sharpest = std::max(sharpest, std::abs(heard[i] - heard[i - 2]));
  }
  std::vector<float> steps;
  for (const Signal* const side : {&whole.left, &whole.right}) {
    for (size_t i = 1; i < side->size(); ++i)
      steps.push_back(std::abs((*side)[i] - (*side)[i - 1]));
  }
  // The step that 99.9 percent of all steps don't exceed: of 1,000,000 it is the one at 999,000.
  // nth_element only needs to bring that one to its place, which is cheaper than sorting.
  const auto nearly_all = steps.begin() + static_cast<std::ptrdiff_t>(steps.size() / 1000 * 999);
  std::ranges::nth_element(steps, nearly_all);
  return sharpest / *nearly_all;
}

}  // namespace

TEST(SoundFiles, AreAllThereAndFitTogether) {
  TestHost world;
  const DiskFiles resources("build/sanitized/resources");
  host().resources = &resources;
  std::map<std::string, AudioCueCatalog::Cue> files;
  for (const AudioCueCatalog::Cue& cue : AudioCueCatalog::CUES) {
    // Cues may share a file. emplace keeps the first of them, so each file is measured once and
    // the size counts files, not cues.
    files.emplace("assets/audio/" + std::string(cue.path), cue);
  }
  EXPECT_EQ(files.size(), 29u);
  size_t bytes = 0;
  std::vector<double> music;
  for (const auto& [path, cue] : files) {
    SCOPED_TRACE(path);
    const std::shared_ptr<const Sound> sound = Sound::load(path);
    ASSERT_TRUE(sound);
    bytes += resources.read(path).text.as_text().size();
    const Heard heard = read_all(*sound);
    for (const Signal* const side : {&heard.left, &heard.right}) {
      const auto [lowest, highest] = std::ranges::minmax_element(*side);
      // The peak on either side of zero has to stay below about 0.89 of full scale.
      EXPECT_LT(in_decibels(std::max(-*lowest, *highest)), -1);
    }
    if (cue.loop) EXPECT_LT(seam(sound, heard), 1);
    // Length and loudness are compared for music alone; other sounds are done here.
    if (cue.kind != AudioCueCatalog::Kind::kMusic) continue;
    music.push_back(loudness_of(heard.left, heard.right));
    EXPECT_GE(sound->length(), 90);
    EXPECT_LE(sound->length(), 240);
  }
  const auto [softest, loudest] = std::ranges::minmax_element(music);
  EXPECT_LT(*loudest - *softest, 1);
  EXPECT_LT(bytes, 10'000'000u);
}
