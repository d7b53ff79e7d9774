/*
 * Chooses a character's topic for the day. The topics that fit the location are sorted by a hash
 * of run, character and topic, and the day counts through that order, starting over at its end.
 * Nothing is stored, because the same arguments lead to the same topic.
 */
#include "services/world/daily_chatter.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/log.h"
#include "core/sha256.h"
#include "services/content/dialogue_copy.h"
#include "services/text/text_tools.h"

namespace {

struct Chatter {
  Chatter() : catalog(TextTools::read_catalog("content/text/daily_chatter.json")) {
    if (catalog.is_null()) Log::error("Daily chatter catalog could not be loaded");
  }
  Value catalog;
};

Value revised(Value topic) {
  for (const char* const field : {"question", "answer"}) {
    if (!topic.has(field)) continue;
    topic.set(field, DialogueCopy::chatter_text(topic.text("id"), field, topic.text(field)));
  }
  return topic;
}

}  // namespace

Value DailyChatter::topic(const std::string& run_id, int64_t day, const std::string& actor_id,
                          const std::string& location_id) {
  const Value catalog = TextTools::catalog<Chatter>().catalog;
  const std::string character = catalog["aliases"].text_or(actor_id, actor_id);
  std::vector<std::pair<std::string, Value>> topics;  // by the hash that orders them
  for (const Value& topic : catalog["characters"][character]["topics"]) {
    if (!topic["locations"].empty() && !topic["locations"].contains(location_id)) continue;
    const std::string& id = topic.text("id");
    // The id after the hash settles ties, so the order doesn't depend on the catalog's.
    topics.emplace_back(Sha256::hex(run_id + "/daily-chatter/" + character + "/" + id) + id, topic);
  }
  if (topics.empty()) return Object{};
  std::ranges::sort(topics, {}, [](const auto& topic) { return topic.first; });
  const auto count = static_cast<int64_t>(topics.size());
  // Adding count keeps the index in range even for a day below 1: with three topics, day 4 gives 0
  // and day 0 gives 2.
  return revised(topics[((day - 1) % count + count) % count].second);
}
