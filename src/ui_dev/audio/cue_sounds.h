#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "ui_dev/audio/audio_cue_catalog.h"
#include "ui_dev/audio/audio_files.h"

// The sounds of the latest cues, so that none is read again for each page. What is missing is
// remembered too.
class CueSounds : public AudioFiles {
 public:
  static constexpr size_t STREAM_CACHE_LIMIT = 12;

  // The cue's sound, or nothing if there is none.
  std::shared_ptr<const Sound> stream_for(const std::string& cue);
  // Has the sounds of a file be looked for again.
  void forget(const std::string& path);
  size_t size() const { return kept_.size(); }

 private:
  std::shared_ptr<const Sound> find(const AudioCueCatalog::Cue& cue);

  std::vector<std::pair<std::string, std::shared_ptr<const Sound>>> kept_;  // used last at the end
};
