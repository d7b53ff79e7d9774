/*
 * Checks that each map belongs to a chapter and that roads connect it with the base of that
 * chapter in both directions. The chapters are asked in turn by a day of theirs, and the first
 * that has the map supplies the base. A map that none of them has is reported, unless it is one of
 * the two to which the story leads.
 */
#include <set>
#include <string>

#include "check_content/lint/content_lint.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"
#include "services/stories/dragon_quest_rules.h"

namespace {

constexpr char kLost[] = "lost_place";

using Places = std::set<std::string>;

// Everywhere that the roads lead to from a place, itself included.
void travel(const ContentDB& content, const std::string& place, Places& reached) {
  // Stopping at a place already reached ends the recursion where roads form a loop.
  if (!reached.insert(place).second) return;
  for (const Value& road : content.get_definition("maps", place)["travel_edges"]) {
    travel(content, road.text("map_id"), reached);
  }
}

// The map shows the places of a chapter as soon as it begins, so roads must join them.
void check_roads(const ContentDB& content, const ContentPlace& map, const std::string& base) {
  const std::string& id = map->text("id");
  // A road runs one way, from the map that lists it, so there and back are walked separately.
  Places from_base, from_here;
  travel(content, base, from_base);
  travel(content, id, from_here);
  if (!from_base.contains(id)) {
    map["travel_edges"].fault(kLost, "No road leads here from '%s'.", {base});
  }
  if (!from_here.contains(base)) {
    map["travel_edges"].fault(kLost, "No road leads back from here to '%s'.", {base});
  }
}

void check_place(const ContentDB& content, const ContentPlace& map) {
  const Value id = (*map)["id"];
  // A map that day 1 lacks and day 8 has is held to the base of day 8, and day 15 is no longer
  // asked.
  for (const int64_t first_day : {1, 8, 15}) {
    const Value chapter = Object{{"day", first_day}};
    if (!ChapterContext::map_ids(chapter).contains(id)) continue;
    return check_roads(content, map, ChapterContext::base_location(chapter));
  }
  // To these the story leads.
  if (Is::one_of(id, {DragonQuestRules::VALLEY, CycleProgressionRules::FINAL_MAP_ID})) return;
  map.fault(kLost,
            "No chapter has this place, so nobody can go there: name it in chapter_context.h.");
}

}  // namespace

void ContentLint::find_lost_places(const ContentDB& content, Value& errors) {
  for_each(content, "maps", errors, [&](const ContentPlace& map) { check_place(content, map); });
}
