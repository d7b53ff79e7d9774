/*
 * Gives sounds by path and, on the web, fetches those that aren't in the package. A path waits in
 * wanted_, moves to downloads_ while its request runs and ends in here_, when arrived is emitted;
 * load gives null until then. Each frame fills the free requests from the line, unless pictures
 * are loading, which go first. Call ready before load on the web, as nothing is fetched without
 * the addresses.
 */
#include "ui_dev/audio/audio_files.h"

#include <algorithm>

#include "core/host.h"
#include "core/log.h"
#include "core/loop.h"
#include "services/text/text_tools.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/audio/audio_cue_catalog.h"

// A file on its way, which ends with this.
struct AudioFiles::Download : TaskOwner {
  explicit Download(std::string path) : path(std::move(path)) {}
  std::string path;
};

namespace {

using Cue = AudioCueCatalog::Cue;

constexpr double kRestSeconds = 5;  // after a file did not come

// A path that no cue names is not short, so it isn't fetched ahead of need.
bool is_short(const std::string& path) {
  const auto* const cue = std::ranges::find(AudioCueCatalog::CUES, path, &Cue::path);
  return cue != AudioCueCatalog::CUES.end() && cue->kind == AudioCueCatalog::Kind::kSfx;
}

// A path without a cue is judged by the music bus.
bool is_heard(const std::string& path) {
  const auto* const cue = std::ranges::find(AudioCueCatalog::CUES, path, &Cue::path);
  const Bus bus = cue == AudioCueCatalog::CUES.end() ? Bus::kMusic : cue->bus;
  return !mixer().muted(Bus::kMaster) && !mixer().muted(bus);
}

}  // namespace

AudioFiles::AudioFiles() = default;
// Defined here, where Download is complete: its unique_ptr can't destroy it otherwise.
AudioFiles::~AudioFiles() = default;

void AudioFiles::ready() {
  if (!has_tag("web")) return;
  addresses_ = TextTools::read_catalog(std::string(audio_root) + "addresses.json");
  for (const auto& [path, address] : addresses_.members()) {
    // Effects are fetched ahead, since they are due the moment something happens; longer files
    // wait until load asks for them.
    if (is_short(path)) wanted_.push_back(path);
  }
  set_working(true);
}

std::shared_ptr<const Sound> AudioFiles::load(const std::string& path) {
  if (const auto found = here_.find(path); found != here_.end()) return found->second;
  if (host().resources->exists(audio_root + path)) return Sound::load(audio_root + path);
  if (addresses_.has(path) &&
      std::ranges::find(downloads_, path, &Download::path) == downloads_.end()) {
    // Asked for again, a path moves to the front instead of standing in the line twice. One
    // already on its way is left alone.
    std::erase(wanted_, path);
    wanted_.push_front(path);
  }
  return nullptr;
}

void AudioFiles::frame(double) {
  if (ArtStream::is_busy()) return give_up();
  while (downloads_.size() < MAX_REQUESTS && loop().time() >= rests_until_) {
    const std::string path = take_next();
    if (path.empty()) return;
    begin(path);
  }
}

// Leaves the line to the pictures.
void AudioFiles::give_up() {
  // Taking the downloads out destroys them after the loop, and their tasks with them; the paths go
  // back to the front and start over later.
  for (const auto& download : std::exchange(downloads_, {})) wanted_.push_front(download->path);
}

// Gives the next sound that is to be fetched, if there is any.
std::string AudioFiles::take_next() {
  // Short sounds that can be heard go first, then whatever can be heard. Muted ones keep their
  // place until their bus is audible again.
  auto next = std::ranges::find_if(
      wanted_, [](const std::string& path) { return is_short(path) && is_heard(path); });
  if (next == wanted_.end()) next = std::ranges::find_if(wanted_, is_heard);
  if (next == wanted_.end()) return "";
  std::string path = std::move(*next);
  wanted_.erase(next);
  return path;
}

void AudioFiles::begin(const std::string& path) {
  const auto& download = downloads_.emplace_back(std::make_unique<Download>(path));
  start(download.get(), [this, path, url = addresses_.text(path)]() -> Task<> {
    complete(path, co_await host().http->get(url, MAX_FILE_BYTES));
  });
}

void AudioFiles::complete(const std::string& path, HttpAnswer answer) {
  const auto found = std::ranges::find(downloads_, path, &Download::path);
  // Taken out of the list before the erasure, so that the owner of the running task lives until
  // this returns.
  const std::unique_ptr<Download> download = std::move(*found);
  downloads_.erase(found);
  if (answer.status == 200) {
    here_[path] = Sound::read(std::move(answer.body));
    arrived.emit(path);
    return;
  }
  Log::info("A sound did not come: " + path);
  // A file that isn't there is not queued again, though load may still ask for it. After other
  // failures it goes to the end, behind those not yet tried.
  if (answer.status != 404) wanted_.push_back(path);
  // Holds back all new requests, not just this path: after a failure at second 100 none begins
  // before 105. Those under way go on.
  rests_until_ = loop().time() + kRestSeconds;
}
