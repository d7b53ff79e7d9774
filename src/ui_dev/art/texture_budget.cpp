/*
 * Lets caches share one limit on memory beside their own limits on entries. A cache signs itself
 * in when it is made and out when it is destroyed, so the budget can go through all that exist.
 * Storing trims the one cache by count, then all of them by bytes. Bytes are counted by source
 * image, however many cuts show it, and an image leaves together with its cuts. A shared counter,
 * not a clock, tells what was used last across caches.
 */
#include "ui_dev/art/texture_budget.h"

#include <algorithm>

namespace {

std::vector<TextureCache*>& caches() {
  // Never freed on purpose: a static cache may be destroyed at the very end of the program and
  // must still find the list to sign out of.
  static auto* const all = new std::vector<TextureCache*>;
  return *all;
}

int64_t next_use() {
  static int64_t latest = 0;
  return ++latest;
}

// The image that a picture shows all or a part of.
const Picture* source_of(const Picture* picture) {
  while (picture && picture->source()) picture = picture->source().get();
  return picture;
}

}  // namespace

TextureCache::TextureCache(size_t limit) : limit_(limit) {
  caches().push_back(this);
}

TextureCache::~TextureCache() {
  std::erase(caches(), this);
}

// True also for a name stored with a null picture, which spares a second search for what isn't
// there.
bool TextureCache::has(const std::string& key) const {
  return std::ranges::find(entries_, key, &Entry::key) != entries_.end();
}

void TextureCache::forget(const std::string& key) {
  entries_.remove_if([&](const Entry& entry) { return entry.key == key; });
}

// The key must be in the cache, as the entry is used without a check: call has first.
std::shared_ptr<Picture> TextureBudget::read(TextureCache& cache, const std::string& key) {
  auto& entries = cache.entries_;
  const auto entry = std::ranges::find(entries, key, &TextureCache::Entry::key);
  entry->last_use = next_use();
  // Moves the entry to the end without copying it, away from the front, where store removes what
  // is too much.
  entries.splice(entries.end(), entries, entry);
  return entry->picture;
}

std::shared_ptr<Picture> TextureBudget::store(TextureCache& cache, const std::string& key,
                                              std::shared_ptr<Picture> picture) {
  auto& entries = cache.entries_;
  const auto known = std::ranges::find(entries, key, &TextureCache::Entry::key);
  if (known == entries.end()) {
    entries.push_back({key, picture, next_use()});
  } else {
    known->picture = picture;
    known->last_use = next_use();
  }
  while (entries.size() > cache.limit_) entries.pop_front();
  // May drop the very picture just stored, if it alone exceeds the budget; the parameter still
  // holds it, so the caller gets it anyway. An image of 4096 by 4096 takes exactly 64 MiB and may
  // stay.
  keep_within_budget();
  return picture;
}

Value TextureBudget::usage() {
  const std::vector<Source> all = sources();
  int64_t bytes = 0;
  for (const Source& source : all) bytes += source.bytes;
  size_t entries = 0;
  for (const TextureCache* const cache : caches()) entries += cache->size();
  return Object{{"estimated_rgba_bytes", bytes},
                {"budget_bytes", MAX_BYTES},
                {"source_count", static_cast<int64_t>(all.size())},
                {"entries", static_cast<int64_t>(entries)}};
}

// The images behind all caches, from the one that was unused for longest.
std::vector<TextureBudget::Source> TextureBudget::sources() {
  std::vector<Source> all;
  for (const TextureCache* const cache : caches()) {
    for (const auto& entry : cache->entries_) {
      const Picture* const picture = source_of(entry.picture.get());
      // A name that stands for a missing picture takes no memory. It isn't listed, so the budget
      // never removes it.
      if (!picture) continue;
      const auto known = std::ranges::find(all, picture, &Source::picture);
      if (known != all.end()) {
        // One cut in recent use keeps the whole sheet young, though its other cuts were long
        // unused.
        known->last_use = std::max(known->last_use, entry.last_use);
        continue;
      }
      const Vec2 size = picture->size();
      // Four bytes a pixel: 2048 by 1024 makes 8 MiB, and eight of these fill the budget.
      const int64_t bytes = static_cast<int64_t>(size.x) * static_cast<int64_t>(size.y) * 4;
      all.push_back({picture, bytes, entry.last_use});
    }
  }
  std::ranges::sort(all, {}, &Source::last_use);
  return all;
}

// Lets whole images go until the rest has room, the longest unused ones first.
void TextureBudget::keep_within_budget() {
  // One list serves the whole loop, since dropping one image leaves the entries of the others
  // alone. The pointer of a dropped one may be dead afterwards and isn't used again. Memory is
  // really freed when nobody outside the caches holds the picture either.
  const std::vector<Source> all = sources();
  int64_t bytes = 0;
  for (const Source& source : all) bytes += source.bytes;
  for (const Source& source : all) {
    if (bytes <= MAX_BYTES) return;
    forget(source.picture);
    bytes -= source.bytes;
  }
}

// Drops an image and all that is cut out of it from every cache.
void TextureBudget::forget(const Picture* source) {
  for (TextureCache* const cache : caches()) {
    cache->entries_.remove_if(
        [&](const auto& entry) { return source_of(entry.picture.get()) == source; });
  }
}
