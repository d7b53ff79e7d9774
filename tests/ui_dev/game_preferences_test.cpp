/*
 * Checks how settings are cleaned, loaded, saved and turned into sound and motion. Raw input goes
 * through normalized, files through load_preferences, and changes through the asynchronous
 * save_preferences, which the fixture drives on the loop until it answers. Results are read back
 * from preferences.values, the mixer, UiMotion and the two files of the test world. The mixer and
 * the static flags live outside the preferences object, so what a test does to them has to be
 * undone.
 */
#include "ui_dev/settings/game_preferences.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "core/disk_files.h"
#include "core/json.h"
#include "core/loop.h"
#include "core/succeed.h"
#include "core/testing/failing_files.h"
#include "core/testing/test_host.h"
#include "engine/sound/mixer.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/ui_motion.h"

namespace {

constexpr char kFile[] = "game_preferences.json";
constexpr char kBackup[] = "game_preferences.json.bak";

// A document of the settings, as a file holds it.
std::string stored(const std::string& values, const std::string& version = "2") {
  // The version is pasted in as raw JSON, so a caller can pass a number such as 2.0 or, with its
  // own quotes, a string. stored("{}") gives {"version": 2, "values": {}}.
  return R"({"version": )" + version + R"(, "values": )" + values + "}";
}

// Gives the host real resource files and, after the test, applies empty settings so that the
// defaults replace whatever volumes and silence the test left behind.
class PaperPreferencesTest : public testing::Test {
 protected:
  PaperPreferencesTest() { host().resources = &resources; }
  ~PaperPreferencesTest() override { GamePreferences::apply({}); }

  // Saves and waits for the answer.
  Value save(const Value& input) {
    // A null answer means that the coroutine hasn't finished, so the loop runs until it is set. If
    // the limit of 20 is reached first, the null itself is returned.
    Value answer;
    start(&preferences, [&]() -> Task<> { answer = co_await preferences.save_preferences(input); });
    loop().run_until([&] { return !answer.is_null(); }, 20);
    return answer;
  }

  TestHost world;
  DiskFiles resources{"build/sanitized/resources"};
  GamePreferences preferences;
};

}  // namespace

TEST_F(PaperPreferencesTest, TakesOnlyWhatIsValid) {
  // Numbers out of range are clamped (150 to 100, -5 to 0) and fractions cut off (33.9 to 33). A
  // wrong type or an unknown word falls back to the default, so "50" as text gives 80. Without a
  // value of its own, ambience_volume follows sfx_volume.
  const struct {
    const char* input;
    const char* name;
    Value expected;
  } cases[] = {{R"({"master_volume": 150})", "master_volume", 100},
               {R"({"master_volume": -5})", "master_volume", 0},
               {R"({"master_volume": 33.9})", "master_volume", 33},
               {R"({"master_volume": "50"})", "master_volume", 80},
               {R"({"sfx_volume": 40})", "ambience_volume", 40},
               {R"({"sfx_volume": 40, "ambience_volume": 10})", "ambience_volume", 10},
               {R"({"muted": 1})", "muted", false},
               {R"({"text_speed": "instant"})", "text_speed", "instant"},
               {R"({"text_speed": "hasty"})", "text_speed", "normal"},
               {R"({"battle_speed": 6})", "battle_speed", 1}};
  for (const auto& one : cases) {
    const Value values = GamePreferences::normalized(Json::parse(one.input).value);
    EXPECT_EQ(values[one.name], one.expected) << one.input;
    EXPECT_EQ(values.size(), GamePreferences::DEFAULTS.size());
  }
  // The speed "instant" is told as 0, not as a high number, so 0 can't be used as a rate.
  EXPECT_EQ(GamePreferences::text_characters_per_second({}), 36);
  EXPECT_EQ(GamePreferences::text_characters_per_second(Object{{"text_speed", "instant"}}), 0);
}

TEST_F(PaperPreferencesTest, ReadsTheFileOrItsBackup) {
  // Version 1 is read without a warning, but its "instant" becomes "normal"; in version 2 it
  // stays. 2.0 counts as 2, while 3, "2" and 1.5 are refused with a warning. Two absent files are
  // no reason to warn, but a broken backup is.
  const struct {
    std::string file, backup;
    const char* speed;
    bool warns;
  } cases[] = {{"", "", "normal", false},
               {stored(R"({"text_speed": "fast"})"), "", "fast", false},
               {stored(R"({"text_speed": "instant"})"), "", "instant", false},
               {stored(R"({"text_speed": "instant"})", "1"), "", "normal", false},
               {stored(R"({"text_speed": "fast"})", "2.0"), "", "fast", false},
               {stored(R"({"text_speed": "fast"})", "3"), "", "normal", true},
               {stored(R"({"text_speed": "fast"})", "\"2\""), "", "normal", true},
               {stored(R"({"text_speed": "fast"})", "1.5"), "", "normal", true},
               {stored("[]"), stored(R"({"text_speed": "slow"})"), "slow", true},
               {"", "{broken", "normal", true}};
  for (const auto& one : cases) {
    // Both files go first, so an empty string in a row means an absent file and nothing is left
    // from the row before.
    world.files.remove(kFile);
    world.files.remove(kBackup);
    if (!one.file.empty()) world.files.write(kFile, one.file);
    if (!one.backup.empty()) world.files.write(kBackup, one.backup);
    preferences.load_preferences();
    EXPECT_EQ(preferences.values.text("text_speed"), one.speed) << one.file;
    EXPECT_EQ(!preferences.warning.empty(), one.warns) << one.file;
  }
}

TEST_F(PaperPreferencesTest, AsksThePageForCalmUntilThePlayerHasChosen) {
  host().tags = {"web"};
  world.page.answer = [](const std::string&) { return "true"; };
  preferences.load_preferences();
  EXPECT_TRUE(UiMotion::reduced_motion);
  // The file names no setting at all, yet its presence is enough to count as a choice and to
  // overrule the page's "true".
  world.files.write(kFile, stored("{}"));
  preferences.load_preferences();
  EXPECT_FALSE(UiMotion::reduced_motion);
}

TEST_F(PaperPreferencesTest, SavesSoThatOneWholeFileIsAlwaysThere) {
  EXPECT_TRUE(save({}).flag("ok"));
  const std::string first = world.files.read(kFile).text.as_text();
  EXPECT_EQ(first.size(), 194u) << first;
  EXPECT_FALSE(world.files.exists(kBackup));

  EXPECT_TRUE(save(Object{{"muted", true}}).flag("ok"));
  EXPECT_TRUE(preferences.values.flag("muted"));
  // The backup holds what the file held before this save, not the new values.
  EXPECT_EQ(world.files.read(kBackup).text, first);

  world.files.write(kFile, "{broken");
  EXPECT_TRUE(save({}).flag("ok"));
  EXPECT_EQ(world.files.read(kBackup).text, first) << "a damaged file is no backup";

  FailingFiles files(world.files);
  host().user_files = &files;
  succeed(save({}));
  const int operations = files.operations();
  std::set<std::string> errors;
  for (int operation = 1; operation <= operations; ++operation) {
    // A fault that was tolerated in the round before has left muted on disk. Saving the defaults
    // puts the file back to the content of first, which the comparison below relies on.
    succeed(save({}));
    files.fail_at(operation, FailingFiles::Fault::kRefused);
    const Value answer = save(Object{{"muted", true}});
    if (answer.flag("ok")) continue;  // a file that can't be read is not copied
    errors.insert(answer.text("error"));
    EXPECT_FALSE(preferences.values.flag("muted"));
    EXPECT_FALSE(preferences.saving);
    EXPECT_EQ(world.files.read(kFile).text, first);
  }
  EXPECT_EQ(errors.size(), 5u);
}

TEST_F(PaperPreferencesTest, CountForThisVisitWhereNothingLasts) {
  host().tags = {"web"};  // the page doesn't say that its folder lasts
  const Value answer = save(Object{{"muted", true}});
  // The answer is a failure, but unlike after a refused write above, the new value is kept and
  // reaches the mixer.
  EXPECT_FALSE(answer.flag("ok"));
  EXPECT_FALSE(answer.text("error").empty());
  EXPECT_TRUE(preferences.values.flag("muted"));
  EXPECT_TRUE(mixer().muted(Bus::kMaster));
}

TEST_F(PaperPreferencesTest, SetTheVolumesAndTheSilence) {
  GamePreferences::apply({});
  // The mixer holds a linear factor, turned into decibels here: the default of 80 is 0.8, and 20 ×
  // log10(0.8) is about -1.94. For music, -3.74 belongs to 0.65.
  EXPECT_NEAR(20 * std::log10(mixer().volume(Bus::kMaster)), -1.94, 0.01);
  EXPECT_NEAR(20 * std::log10(mixer().volume(Bus::kMusic)), -3.74, 0.01);
  EXPECT_FALSE(mixer().muted(Bus::kMaster));

  GamePreferences::apply(Object{{"master_volume", 0}, {"music_volume", 0}});
  EXPECT_TRUE(mixer().muted(Bus::kMaster));
  EXPECT_TRUE(mixer().muted(Bus::kMusic));
  EXPECT_FALSE(mixer().muted(Bus::kSfx));

  // This flag outlives the test, so it has to be lowered again below.
  PlatformAds::platform_muted = true;  // an advertisement plays
  GamePreferences::apply({});
  EXPECT_TRUE(mixer().muted(Bus::kMaster));
  PlatformAds::platform_muted = false;
  PlatformAds::apply_audio_policy();
  EXPECT_FALSE(mixer().muted(Bus::kMaster));

  EXPECT_NEAR(GamePreferences::sound_preview()->length() * 22050, 1984, 0.01);
  EXPECT_NEAR(GamePreferences::sound_preview(true)->length() * 22050, 14332, 0.01);
}
