/*
 * Reports ids in a map's two event pools that stand there twice, or that weigh nothing beside
 * another weightless event of the same priority. Each id is compared with the whole of its own
 * pool.
 */
#include <algorithm>

#include "check_content/lint/content_lint.h"

// Whoever arrives meets one of the events that matter most there, drawn by weight.
void ContentLint::find_lost_arrivals(const ContentDB& content, Value& errors) {
  const auto event = [&](const Value& id) {
    return content.get_definition("events", id.as_text());
  };
  for_each(content, "maps", errors, [&](const ContentPlace& map) {
    for (const char* const pool : {"mandatory_event_ids", "arrival_random_ids"}) {
      const ContentPlace ids = map[pool];
      for (const ContentPlace& id : ids) {
        if (std::ranges::count(*ids, *id) > 1) {
          id.fault("lost_arrival", "'%s' is there twice, so nothing can be drawn.", {*id});
          // A repeated id would count itself as another weightless one below.
          continue;
        }
        const int64_t priority = event(*id).integer("priority");
        const auto weighs_nothing_beside_it = [&](const Value& other) {
          return event(other).integer("priority") == priority &&
                 event(other).integer("weight") <= 0;
        };
        // The count includes the id itself, hence more than 1: with weights 0, 0 and 3 at one
        // priority both zeros are reported, while a single zero passes.
        if (event(*id).integer("weight") <= 0 &&
            std::ranges::count_if(*ids, weighs_nothing_beside_it) > 1) {
          id.fault("lost_arrival", "'%s' weighs nothing, and neither does another.", {*id});
        }
      }
    }
  });
}
