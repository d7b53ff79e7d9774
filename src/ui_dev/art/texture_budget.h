#pragma once

#include <cstdint>
#include <list>
#include <memory>
#include <string>
#include <vector>

#include "core/value.h"
#include "engine/draw/picture.h"

// Pictures that somebody keeps at hand, by name, from the one that was unused for longest to the
// one used last. A name can also stand for the knowledge that there is no such picture.
class TextureCache {
 public:
  explicit TextureCache(size_t limit);
  TextureCache(const TextureCache&) = delete;
  ~TextureCache();

  bool has(const std::string& key) const;
  void forget(const std::string& key);
  size_t size() const { return entries_.size(); }

 private:
  friend struct TextureBudget;
  struct Entry {
    std::string key;
    std::shared_ptr<Picture> picture;
    int64_t last_use;
  };

  size_t limit_;
  std::list<Entry> entries_;
};

// Keeps what all caches hold together within the memory that there is for it. Rectangles cut out of
// a sheet cost nothing beside their sheet, and go with it.
//
//   static TextureCache cache(32);
//   if (cache.has(file)) return TextureBudget::read(cache, file);
//   return TextureBudget::store(cache, file, Picture::load(file));
struct TextureBudget {
  static constexpr int64_t MAX_BYTES = 64 * 1024 * 1024;

  // Gives a picture that is in the cache, which is the newest then.
  static std::shared_ptr<Picture> read(TextureCache& cache, const std::string& key);
  // Keeps a picture and gives it back, also if it is too large to be kept. What was unused for
  // longest makes room.
  static std::shared_ptr<Picture> store(TextureCache& cache, const std::string& key,
                                        std::shared_ptr<Picture> picture);
  // {estimated_rgba_bytes, budget_bytes, source_count, entries}
  static Value usage();

 private:
  // An image in the memory, of which pictures in the caches show all or a part.
  struct Source {
    const Picture* picture;
    int64_t bytes;
    int64_t last_use;
  };

  static std::vector<Source> sources();
  static void keep_within_budget();
  static void forget(const Picture* source);
};
