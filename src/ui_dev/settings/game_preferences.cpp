/*
 * Keeps the player's settings in a JSON file with a backup and passes them on to the mixer, the
 * motion switch and the advertisement code. Whatever comes in, from a file, the settings page or a
 * caller of apply(), goes through normalized() first, so the rest can rely on valid values.
 * Loading tries the file, then the backup, and otherwise stays with the defaults. Saving writes by
 * way of a temporary file, waits for the browser's storage, and then adopts the values.
 */
#include "ui_dev/settings/game_preferences.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "core/failure.h"
#include "core/host.h"
#include "core/json.h"
#include "engine/sound/mixer.h"
#include "services/saves/web_persistence_bridge.h"
#include "services/text/player_text.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/ui_motion.h"

namespace {

// read_values() turns away files with a higher number than this. Raising it calls for a conversion
// there if the meaning of a stored value changes.
constexpr int kVersion = 2;

// These are keys, not words: store() returns one of them, and PlayerText::text() makes the message
// of it.
constexpr char kUnreadable[] = "text_code_ui_game_preferences_3f0a1c5e7b92";
constexpr char kFromBackup[] = "text_code_ui_game_preferences_8d24b6e0915c";
constexpr char kBusy[] = "text_code_ui_game_preferences_51c7e90a3d6f";
constexpr char kNoFolder[] = "text_code_ui_game_preferences_b98e2d417f03";
constexpr char kNotOpened[] = "text_code_ui_game_preferences_06a5f3c8e2d1";
constexpr char kNotVerified[] = "text_code_ui_game_preferences_e47b1096ad35";
constexpr char kNoBackup[] = "text_code_ui_game_preferences_2c8f5d7ab04e";
constexpr char kNotReplaced[] = "text_code_ui_game_preferences_7e13a9d0c6b8";
constexpr char kNotKept[] = "text_code_ui_game_preferences_a05d8c42f71e";

struct Speed {
  const char* name;
  int characters;
};
constexpr Speed kSpeeds[] = {{"slow", 18}, {"normal", 36}, {"fast", 72}, {"instant", 0}};

struct Volume {
  const char* name;
  Bus bus;
};
constexpr Volume kVolumes[] = {{"master_volume", Bus::kMaster},
                               {"music_volume", Bus::kMusic},
                               {"sfx_volume", Bus::kSfx},
                               {"ambience_volume", Bus::kAmbience}};

// A whole percentage made of any number.
int64_t percentage(const Value& value, const Value& otherwise) {
  // Text or a missing value gives the fallback. Numbers are held between 0 and 100 and lose their
  // fraction: 130 becomes 100, and 74.9 becomes 74.
  if (!value.is_int() && !value.is_real()) return otherwise.as_int();
  return static_cast<int64_t>(std::clamp(value.as_real(), 0.0, 100.0));
}

// Null for an unknown name, which callers use as the test for a valid speed.
const Speed* speed_of(const Value& name) {
  const auto* const found =
      std::ranges::find(kSpeeds, name.as_text(), [](const Speed& speed) { return speed.name; });
  return found == std::end(kSpeeds) ? nullptr : found;
}

// The values of a stored text, or nothing if it is none of ours.
Value read_values(const std::string& text) {
  const Value document = Json::parse(text).value;
  const int64_t version = document.integer("version");
  if (version < 1 || version > kVersion || !document["values"].is_object()) return {};
  Value values = GamePreferences::normalized(document["values"]);
  // The first version called by this name what nobody had asked for.
  if (version == 1 && values.text("text_speed") == "instant") values.set("text_speed", "normal");
  return values;
}

}  // namespace

const Value GamePreferences::DEFAULTS =
    Object{{"master_volume", 80},    {"music_volume", 65},     {"sfx_volume", 75},
           {"ambience_volume", 75},  {"muted", false},         {"screen_shake", false},
           {"reduce_motion", false}, {"text_speed", "normal"}, {"battle_speed", 1}};

Value GamePreferences::normalized(const Value& input) {
  Value values = DEFAULTS;
  // The order of kVolumes matters: the effects come before the ambience, so their volume is
  // already settled when it serves as fallback. A file with effects at 40 and no ambience gives 40
  // for both, not the default 75.
  for (const Volume& volume : kVolumes) {
    // The surroundings were once as loud as the effects.
    const Value otherwise =
        volume.bus == Bus::kAmbience ? values["sfx_volume"] : values[volume.name];
    values.set(volume.name, percentage(input[volume.name], otherwise));
  }
  for (const char* const flag : {"muted", "screen_shake", "reduce_motion"}) {
    values.set(flag, input.flag(flag));
  }
  if (speed_of(input["text_speed"])) values.set("text_speed", input["text_speed"]);
  return values;
}

void GamePreferences::load_preferences() {
  warning.clear();
  values = DEFAULTS;
  // The browser's wish for less motion counts only until a readable file is found, whose values
  // then replace the whole set.
  if (has_tag("web")) values.set("reduce_motion", host().page->wants_less_motion());
  // A path that doesn't exist is passed over without a warning, so a first start is silent. If the
  // file is unreadable and there is no backup, the defaults stay and the warning remains; a good
  // backup replaces that warning with its own.
  for (const std::string& path : {storage_path, storage_path + ".bak"}) {
    if (!host().user_files->exists(path)) continue;
    const Value stored = read_values(host().user_files->read(path).text.as_text());
    if (stored.is_null()) {
      warning = PlayerText::text(kUnreadable);
      continue;
    }
    values = stored;
    if (path != storage_path) warning = PlayerText::text(kFromBackup);
    break;
  }
  apply(values);
}

Task<Value> GamePreferences::save_preferences(Value input) {
  // The wait for the browser below lets other code run, so a second save could start meanwhile and
  // write to the same temporary file. The flag turns it away, and has to be cleared on each way
  // out.
  if (saving) co_return failure(PlayerText::text(kBusy));
  saving = true;
  const Value next = normalized(input);
  const std::string error =
      store(Json::write_sorted(Object{{"version", kVersion}, {"values", next}}));
  if (!error.empty()) {
    saving = false;
    co_return failure(PlayerText::text(error));
  }
  const Value kept = co_await WebPersistenceBridge::wait_for_persistence();
  saving = false;
  const bool ok = kept.flag("ok");
  // A visit without storage adopts the values and still reports a failure, so that the player
  // learns they won't last. After other failures `values` and the sound stay as they were.
  if (ok || kept.text("status") == "web_session_only") {
    values = next;
    apply(values);
  }
  if (!ok) co_return failure(PlayerText::text(kNotKept));
  warning.clear();
  co_return Object{{"ok", true}};
}

// Puts a text in the file's place, by way of a copy that is verified first. Gives the key of what
// went wrong, or nothing.
std::string GamePreferences::store(const std::string& text) const {
  Files& files = *host().user_files;
  const std::string temporary = storage_path + ".tmp";
  // A bare name such as "game_preferences.json" has no slash and gives an empty folder.
  const size_t folder_end = storage_path.rfind('/');
  const std::string folder =
      folder_end == std::string::npos ? "" : storage_path.substr(0, folder_end);
  if (files.make_folder(folder) != FileError::kNone) return kNoFolder;
  if (files.write(temporary, text) != FileError::kNone) return kNotOpened;
  // Reading the copy back finds a write that was cut short before it can replace the file.
  if (files.read(temporary).text != text) return kNotVerified;
  // A damaged file never takes the place of a good backup.
  const std::string before = files.read(storage_path).text.as_text();
  if (!read_values(before).is_null() &&
      files.write(storage_path + ".bak", before) != FileError::kNone) {
    return kNoBackup;
  }
  // The renaming comes last: a failure in any step before it leaves the old file in its place.
  return files.rename(temporary, storage_path) == FileError::kNone ? "" : kNotReplaced;
}

void GamePreferences::apply(const Value& input) {
  const Value prefs = normalized(input);
  UiMotion::reduced_motion = prefs.flag("reduce_motion");
  for (const Volume& volume : kVolumes) {
    const int64_t percent = prefs.integer(volume.name);
    mixer().set_volume(volume.bus, static_cast<float>(percent) / 100);
    // A volume of 0 also mutes its bus. The master is left out because its muting belongs to
    // PlatformAds, which has the platform's wish to consider too.
    if (volume.bus != Bus::kMaster) mixer().set_muted(volume.bus, percent == 0);
  }
  // The flag must be set before the policy is applied, as that reads it.
  PlatformAds::preference_muted = prefs.flag("muted") || prefs.integer("master_volume") == 0;
  PlatformAds::apply_audio_policy();
}

int GamePreferences::text_characters_per_second(const Value& prefs) {
  const Speed* const speed = speed_of(prefs["text_speed"]);
  // An unknown name gets the pace of "normal".
  return speed ? speed->characters : 36;
}

std::shared_ptr<const Sound> GamePreferences::sound_preview(bool music) {
  constexpr int kRate = 22050;
  const std::vector<double> tones =
      music ? std::vector<double>{330, 440, 554.37} : std::vector<double>{640};
  // At this rate the chord has 14332 samples and the single tone 1984.
  std::vector<int16_t> samples(static_cast<size_t>(kRate * (music ? 0.65 : 0.09)));
  for (size_t i = 0; i < samples.size(); ++i) {
    const double time = static_cast<double>(i) / kRate;
    const double left = 1 - static_cast<double>(i) / static_cast<double>(samples.size());
    double wave = 0;
    for (const double tone : tones) wave += std::sin(2 * std::numbers::pi * tone * time);
    // The average of the tones stays between -1 and 1 however many there are, so the sample below
    // can't exceed 6500 and fits into 16 bits.
    wave /= static_cast<double>(tones.size());
    // The tone swells over the first 0.0125 seconds and then fades with the square of what is
    // left, since an abrupt start or end would click.
    samples[i] = static_cast<int16_t>(wave * std::min(80 * time, 1.0) * left * left * 6500);
  }
  return Sound::make(samples, kRate);
}
