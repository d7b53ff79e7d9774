#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What came of many floors: which could not be generated, and how often each room appeared. It is
// kept as a plain document, so that several processes can count and one add up.
class FloorTally {
 public:
  FloorTally() = default;
  explicit FloorTally(const Value& document) : document_(document) {}
  const Value& document() const { return document_; }

  // Goes down every dungeon in the run with that number.
  void add_run(const ContentDB& content, int64_t number);
  void add(const FloorTally& other);

  bool has_failures() const;
  // For each dungeon its failures, then a table of rooms and floors.
  std::string report(const ContentDB& content) const;

 private:
  void add_floor(const std::string& dungeon_id, int64_t floor, const std::string& run_seed,
                 const Value& answer);

  // Dungeon id to {floors: {floor: count}, rooms: {room id: {floor: count}},
  // failures: {floor: {reason: {count, run_seed}}}}.
  Value document_ = Object{};
};
