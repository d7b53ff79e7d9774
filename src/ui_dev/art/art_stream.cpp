#include "ui_dev/art/art_stream.h"

#include <algorithm>
#include <map>

#include "core/host.h"
#include "core/log.h"
#include "core/loop.h"
#include "core/sha256.h"
#include "services/text/text_tools.h"
#include "ui_dev/art/art_notice.h"
#include "ui_dev/art/art_table.h"
#include "ui_dev/art/file_shelf.h"
#include "ui_dev/art/texture_budget.h"

// What this process knows of the pictures, with or without the node that fetches them.
struct ArtStream::Sources {
  // Path to {url, sha256, width, height}, or to {atlas, region} of one that is cut out of another.
  Value streamed =
      enabled() ? TextTools::read_catalog("content/art_streams.json")["textures"] : Value();
  std::map<std::string, std::weak_ptr<Picture>> shown;
  TextureCache resident{RESIDENT_LIMIT};
  FileShelf files;
  std::vector<std::string> awaiting;  // what nobody could fetch yet

  // Whether a path leads from sheet to sheet for ever.
  bool is_endless(std::string path) const {
    for (size_t steps = 0; steps <= streamed.size(); ++steps) {
      path = streamed[path].text("atlas");
      if (path.empty()) return false;
    }
    return true;
  }
};

// A file on its way. It ends with this, and keeps the picture that it is for.
struct ArtStream::Download : TaskOwner {
  std::string path;
  std::shared_ptr<Picture> picture;
  double deadline;
};

namespace {

void add_once(std::vector<std::string>& paths, const std::string& path) {
  if (std::ranges::find(paths, path) == paths.end()) paths.push_back(path);
}

}  // namespace

ArtStream::ArtStream() {
  set_name("ArtStream");
  set_never_paused(true);
}

ArtStream::~ArtStream() = default;

ArtStream::Sources& ArtStream::sources() {
  return TextTools::catalog<Sources>();
}

bool ArtStream::enabled() {
  return has_tag("web") && has_tag("asset_streaming");
}

bool ArtStream::exists(const std::string& path) {
  return sources().streamed.has(path) || host().resources->exists(path);
}

bool ArtStream::is_busy() {
  return instance && !(instance->queue_.empty() && instance->downloads_.empty());
}

std::shared_ptr<Picture> ArtStream::texture(const std::string& path) {
  if (const Value* const entry = sources().streamed.find(path)) {
    return entry->has("atlas") ? cut_out(path, *entry) : streamed(path, *entry);
  }
  std::weak_ptr<Picture>& shown = sources().shown[path];
  std::shared_ptr<Picture> picture = shown.lock();
  if (!picture) shown = picture = Picture::load(path);
  return picture;
}

// Gives a rectangle of a sheet. Asking for the sheet also has it fetched again if need be.
std::shared_ptr<Picture> ArtStream::cut_out(const std::string& path, const Value& entry) {
  if (sources().is_endless(path)) {
    Log::error("Artwork is cut out of itself: " + path);
    return nullptr;
  }
  const std::shared_ptr<Picture> sheet = texture(entry.text("atlas"));
  std::weak_ptr<Picture>& shown = sources().shown[path];
  std::shared_ptr<Picture> picture = shown.lock();
  if (picture || !sheet) return picture;
  shown = picture = std::make_shared<Picture>(sheet, rect_of(entry["region"]));
  return picture;
}

// Gives a picture of its own file, which has come, is at hand, or is going to be fetched.
std::shared_ptr<Picture> ArtStream::streamed(const std::string& path, const Value& entry) {
  Sources& all = sources();
  const std::string* const file = all.files.use(path);
  if (all.resident.has(path)) return TextureBudget::read(all.resident, path);
  std::weak_ptr<Picture>& shown = all.shown[path];
  std::shared_ptr<Picture> picture = shown.lock();
  if (!picture) {
    const Vec2 size{static_cast<float>(entry.integer("width")),
                    static_cast<float>(entry.integer("height"))};
    shown = picture = std::make_shared<Picture>(size);
    const std::string fault = file ? ArtStream::show(*picture, *file, entry) : "";
    if (!fault.empty()) {
      Log::warning("Cached artwork invalid: " + path + " (" + fault + ")");
      all.files.forget(path);
    }
  }
  if (picture->ready()) return TextureBudget::store(all.resident, path, picture);
  schedule(path);
  return picture;
}

// Fills a picture from its file, unless that isn't the one that was meant. Then it tells why.
std::string ArtStream::show(Picture& picture, const std::string& file, const Value& entry) {
  if (Sha256::hex(file) != entry.text("sha256")) return "SHA-256 mismatch";
  const bool is_webp = file.compare(0, 4, "RIFF") == 0 && file.compare(8, 4, "WEBP") == 0;
  const std::optional<Vec2> size = is_webp ? Pixels::size_of(file) : std::nullopt;
  if (!size) return "invalid WebP";
  if (*size != picture.size()) return "image dimensions mismatch";
  picture.show_file(file);
  return "";
}

// Has a picture fetched, as soon as there is somebody who does it.
void ArtStream::schedule(const std::string& path) {
  if (instance) {
    instance->enqueue(path);
  } else {
    add_once(sources().awaiting, path);
  }
}

// Takes over what nobody could fetch before.
void ArtStream::entered() {
  instance = this;
  for (const std::string& path : std::exchange(sources().awaiting, {})) enqueue(path);
}

// Leaves what is not done to the next one.
void ArtStream::left() {
  if (instance != this) return;
  instance = nullptr;
  std::vector<std::string>& awaiting = sources().awaiting;
  for (const auto& download : std::exchange(downloads_, {})) add_once(awaiting, download->path);
  for (const std::string& path : std::exchange(queue_, {})) add_once(awaiting, path);
  failed_.clear();
}

// Puts a picture at the end of the queue, unless it is on its way or failed.
void ArtStream::enqueue(const std::string& path) {
  const auto fetches = [&](const auto& download) { return download->path == path; };
  if (std::ranges::find(queue_, path) != queue_.end() || std::ranges::any_of(downloads_, fetches) ||
      std::ranges::find(failed_, path) != failed_.end()) {
    return;
  }
  if (busy_since_ < 0) busy_since_ = loop().time();
  queue_.push_back(path);
  refresh();
  at_frame_end([this] { pump(); });
}

// Begins as many downloads as may run at once. What nobody shows any more is not fetched.
void ArtStream::pump() {
  while (downloads_.size() < MAX_REQUESTS && !queue_.empty()) {
    const std::string path = std::move(queue_.front());
    queue_.pop_front();
    if (auto picture = sources().shown[path].lock()) begin(path, std::move(picture));
  }
  refresh();
}

void ArtStream::begin(const std::string& path, std::shared_ptr<Picture> picture) {
  auto download = std::make_unique<Download>();
  download->path = path;
  download->picture = std::move(picture);
  download->deadline = loop().time() + REQUEST_TIMEOUT_SECONDS;
  const TaskOwner* const owner = download.get();
  downloads_.push_back(std::move(download));
  const auto get = distrusted_.erase(path) ? &Http::get_anew : &Http::get;
  start(owner, [this, path, get, url = sources().streamed[path].text("url")]() -> Task<> {
    complete(path, co_await (host().http->*get)(url, MAX_FILE_BYTES));
  });
}

// Shows what has come, or notes that it failed.
void ArtStream::complete(const std::string& path, const HttpAnswer& answer) {
  const auto found = std::ranges::find_if(
      downloads_, [&](const auto& download) { return download->path == path; });
  const std::unique_ptr<Download> download = std::move(*found);
  downloads_.erase(found);
  Sources& all = sources();
  std::string fault = answer.status == 200
                          ? show(*download->picture, answer.body, all.streamed[path])
                          : "transport result " + std::to_string(static_cast<int>(answer.error)) +
                                ", HTTP " + std::to_string(answer.status);
  if (fault.empty()) {
    all.files.keep(path, answer.body);
    TextureBudget::store(all.resident, path, download->picture);
  } else {
    distrusted_.insert(path);
    add_once(failed_, path);
    Log::warning("Artwork request failed: " + path + " (" + fault + ")");
  }
  refresh();
  at_frame_end([this] { pump(); });
}

// Gives up what takes too long.
void ArtStream::frame(double) {
  std::vector<std::string> late;
  for (const auto& download : downloads_) {
    if (loop().time() >= download->deadline) late.push_back(download->path);
  }
  for (const std::string& path : late) complete(path, {});
  refresh();
}

// Fetches once more what failed.
void ArtStream::retry() {
  for (const std::string& path : std::exchange(failed_, {})) {
    if (!sources().shown[path].expired()) enqueue(path);
  }
  refresh();
}

// Brings the notice, the page and the node's own work in line with what is missing.
void ArtStream::refresh() {
  std::erase_if(failed_, [](const std::string& path) { return sources().shown[path].expired(); });
  refresh_notice();
  const auto pending = static_cast<int>(queue_.size() + downloads_.size() + failed_.size());
  set_working(pending > 0);
  if (std::exchange(published_, pending) == pending || !has_tag("web")) return;
  host().page->set_data_attribute("artPending", std::to_string(pending));
}

// Short loads show no notice.
void ArtStream::refresh_notice() {
  if (queue_.empty() && downloads_.empty() && failed_.empty()) busy_since_ = -1;
  const bool waits_long = busy_since_ >= 0 && loop().time() - busy_since_ >= NOTICE_DELAY_SECONDS;
  if (failed_.empty() && !waits_long) {
    if (notice_) notice_->hide();
    return;
  }
  if (!notice_) {
    notice_ = &add<ArtNotice>();
    notice_->retried.connect([this] { retry(); });
  }
  notice_->tell(!failed_.empty());
}
