#include "ui_dev/audio/audio_files.h"

#include <algorithm>

#include "core/host.h"
#include "core/log.h"
#include "core/wait.h"
#include "ui_dev/audio/audio_cue_catalog.h"

namespace {

constexpr double kRestSeconds = 5;  // after a file did not come

}  // namespace

// Has everything fetched that the package doesn't bring: the short sounds of the hand first.
void AudioFiles::ready() {
  if (!has_tag("web")) return;
  for (const AudioCueCatalog::Cue& cue : AudioCueCatalog::CUES) {
    const std::string path(cue.path);
    const bool known = std::ranges::find(wanted_, path) != wanted_.end();
    if (known || host().resources->exists(audio_root + path)) continue;
    const bool is_short = cue.kind == AudioCueCatalog::Kind::kSfx;
    wanted_.insert(is_short ? wanted_.begin() : wanted_.end(), path);
  }
  for (size_t i = 0; i < MAX_REQUESTS; ++i) start(fetch());
}

std::shared_ptr<const Sound> AudioFiles::load(const std::string& path) {
  if (const auto found = here_.find(path); found != here_.end()) return found->second;
  if (host().resources->exists(audio_root + path)) return Sound::load(audio_root + path);
  if (std::erase(wanted_, path) > 0) wanted_.push_front(path);
  return nullptr;
}

// Fetches one sound after another, until none is wanted any more.
Task<> AudioFiles::fetch() {
  co_await next_frame();  // until then the screen has told which place it shows
  while (!wanted_.empty()) {
    const std::string path = std::move(wanted_.front());
    wanted_.pop_front();
    HttpAnswer answer =
        co_await host().http->get("resources/" + (audio_root + path), MAX_FILE_BYTES);
    if (answer.status == 200) {
      here_[path] = Sound::read(std::move(answer.body));
      arrived.emit(path);
      continue;
    }
    Log::info("A sound did not come: " + path);
    if (answer.status != 404) wanted_.push_back(path);
    co_await seconds(kRestSeconds);
  }
}
