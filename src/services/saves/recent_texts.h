#pragma once

#include <cstddef>
#include <vector>

#include "core/value.h"

// What is known of the texts that were read last, so that an unchanged file is not examined again.
class RecentTexts {
 public:
  RecentTexts(size_t most_texts, size_t most_bytes)
      : most_texts_(most_texts), most_bytes_(most_bytes) {}

  // What is known of exactly this text; null for nothing.
  Value find(const Value& text);
  void remember(const Value& text, const Value& known);

 private:
  struct Entry {
    Value text;
    Value known;
  };

  size_t most_texts_;
  size_t most_bytes_;
  std::vector<Entry> entries_;  // the one used last at the end
};
