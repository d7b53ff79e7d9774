#include "services/saves/recent_texts.h"

#include <algorithm>
#include <numeric>

// Finds a text and makes it the newest.
Value RecentTexts::find(const Value& text) {
  const auto found = std::find_if(entries_.begin(), entries_.end(),
                                  [&](const Entry& entry) { return entry.text == text; });
  if (found == entries_.end()) return {};
  std::rotate(found, found + 1, entries_.end());
  return entries_.back().known;
}

// Keeps a text as the newest and forgets the oldest ones that no longer fit.
void RecentTexts::remember(const Value& text, const Value& known) {
  const auto size = [](const Entry& entry) { return entry.text.as_text().size(); };
  if (text.as_text().size() > most_bytes_) return;
  std::erase_if(entries_, [&](const Entry& entry) { return entry.text == text; });
  entries_.push_back({text, known});
  size_t bytes =
      std::transform_reduce(entries_.begin(), entries_.end(), size_t{0}, std::plus<>(), size);
  while (entries_.size() > most_texts_ || bytes > most_bytes_) {
    bytes -= size(entries_.front());
    entries_.erase(entries_.begin());
  }
}
