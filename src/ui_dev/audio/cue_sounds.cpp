/*
 * Keeps up to 12 cues with their sounds, the one used last at the end, and looks for a file when a
 * cue isn't among them.
 */
#include "ui_dev/audio/cue_sounds.h"

#include <algorithm>

#include "ui_dev/settings/game_preferences.h"

std::shared_ptr<const Sound> CueSounds::stream_for(const std::string& cue) {
  const AudioCueCatalog::Cue* const found = AudioCueCatalog::find(cue);
  if (!found) return nullptr;
  const auto kept = std::ranges::find_if(kept_, [&](const auto& one) { return one.first == cue; });
  if (kept != kept_.end()) {
    // With a, b, c kept, asking for a gives b, c, a; the front is what goes when the list is full.
    std::rotate(kept, kept + 1, kept_.end());
    return kept_.back().second;
  }
  std::shared_ptr<const Sound> sound = find(*found);
  if (!sound && cue == "ui_click") sound = GamePreferences::sound_preview();
  if (kept_.size() == STREAM_CACHE_LIMIT) kept_.erase(kept_.begin());
  kept_.emplace_back(cue, sound);
  return sound;
}

void CueSounds::forget(const std::string& path) {
  // The catalog's answer can't be null here, as stream_for() keeps only cues that it has found
  // there.
  std::erase_if(kept_,
                [&](const auto& one) { return AudioCueCatalog::find(one.first)->path == path; });
}

// Looks for a cue's file, which may have another form than the catalog says.
std::shared_ptr<const Sound> CueSounds::find(const AudioCueCatalog::Cue& cue) {
  // The path needs a dot: without one, substr(dot) throws.
  const size_t dot = cue.path.rfind('.');
  // The catalog's name goes through all extensions before the legacy one is tried.
  for (const std::string_view base : {cue.path.substr(0, dot), AudioCueCatalog::legacy(cue.id)}) {
    if (base.empty()) continue;
    for (const std::string_view extension : {cue.path.substr(dot), std::string_view(".ogg"),
                                             std::string_view(".wav"), std::string_view(".mp3")}) {
      if (auto sound = load(std::string(base) + std::string(extension))) return sound;
    }
  }
  return nullptr;
}
