#include "check_content/lint/content_lint.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"

namespace {

// Where the prince can be in any chapter, also where only the story leads.
Value all_places() {
  const Value found = Object{{"dragon_quest", Object{{"stage", "completed"}}}};
  Value places = Value::array({CycleProgressionRules::FINAL_MAP_ID});
  for (const int64_t first_day : {1, 8, 15}) {
    const Value chapter = Object{{"day", first_day}, {"flags", found}};
    for (const Value& id : ChapterContext::map_ids(chapter)) places.push(id);
  }
  return places;
}

}  // namespace

void ContentLint::find_lost_places(const ContentDB& content, Value& errors) {
  const Value places = all_places();
  for_each(content, "maps", errors, [&](const ContentPlace& map) {
    if (places.contains((*map)["id"])) return;
    map.fault("lost_place",
              "No chapter has this place, so nobody can go there: name it in chapter_context.h.");
  });
}
