#include <map>
#include <set>
#include <string>

#include "check_content/lint/content_lint.h"
#include "check_content/lint/source_words.h"
#include "services/floors/room_pools.h"

namespace {

// Hardly anybody comes further down.
constexpr int64_t kDeepestFloor = 6;

using Names = std::set<std::string, std::less<>>;

// Collects all texts within a value, without those in some of its fields.
void add_texts(const Value& value, const WordList& passed_over, Names& texts) {
  if (value.is_text()) texts.insert(value.as_text());
  for (const Value& element : value) add_texts(element, passed_over, texts);
  for (const auto& [name, member] : value.members()) {
    if (!passed_over.contains(name)) add_texts(member, passed_over, texts);
  }
}

// Whether a floor takes such a room from its pool: to fight in, or for the one place where
// something good waits. On the first floor that place is taken.
bool is_drawn(const Value& room, int64_t floor) {
  const std::string& kind = room.text("room_kind");
  return RoomPools::is_within_depth(room, floor) && kind != "recovery" && kind != "preparation" &&
         (room.flag("benefit_room") ? floor > 1 : kind == "combat");
}

// The rooms that can stand on the floors of a dungeon: those that it names for a purpose, and what
// its pools hold at the right depth.
void add_rooms(const ContentDB& content, const Value& dungeon, Names& rooms) {
  add_texts(dungeon, {"room_ids", "room_pools_by_depth", "infinite_room_pool"}, rooms);
  for (int64_t floor = 1; floor <= kDeepestFloor; ++floor) {
    if (floor == kDeepestFloor && dungeon.text("exploration_type") == "dungeon") continue;  // boss
    for (const Value& id : RoomPools::_resolve_room_pool(dungeon, Object{}, floor)["pool"]) {
      if (is_drawn(content.get_definition("rooms", id.as_text()), floor)) {
        rooms.insert(id.as_text());
      }
    }
  }
}

// What the prince is given or taught anywhere. Some fields only ask whether he has it.
Names given_things(const ContentDB& content) {
  Names things;
  for (const char* const category :
       {"dungeons", "rooms", "events", "services", "units", "upgrades", "equipment"}) {
    for (const Value& definition : content.get_definitions(category)) {
      add_texts(definition, {"required_skill_id", "learn_skill_id", "boss_artifact_ids"}, things);
    }
  }
  add_texts(content.export_bundle()["chapter_dialogues"], {}, things);
  return things;
}

}  // namespace

void ContentLint::find_unmet_things(const ContentDB& content, Value& errors) {
  Names rooms;
  for (const Value& dungeon : content.get_definitions("dungeons")) {
    add_rooms(content, dungeon, rooms);
  }
  for_each(content, "dungeons", errors, [&](const ContentPlace& dungeon) {
    const ContentPlace ids = dungeon["room_ids"];
    for (const ContentPlace& id : ids) {
      if (rooms.contains(id->as_text())) continue;
      id.fault("unmet", "'%s' stands on no floor that players reach.", {*id});
    }
  });
  const Names given = given_things(content);
  std::map<std::string, std::string> given_by_program;
  const auto check = [&](const ContentPlace& thing, bool is_sought) {
    // What is written ahead of its chapter waits for its places.
    if (thing->text("coverage") == "extension") return;
    if (!is_sought || given.contains(thing->text("id"))) return;
    if (given_by_program.empty()) given_by_program = source_words();
    if (given_by_program.contains(thing->text("id"))) return;
    thing.fault("unmet", "Nobody can come by this.");
  };
  for_each(content, "skills", errors, [&](const ContentPlace& skill) {
    check(skill, skill->text("source_kind") == "learnable_skill");
  });
  for_each(content, "artifacts", errors, [&](const ContentPlace& artifact) {
    check(artifact, !artifact->flag("starting_pool_enabled"));
  });
  for_each(content, "equipment", errors, [](const ContentPlace& piece) {
    if (piece->integer("acquisition_minimum_floor") <= kDeepestFloor) return;
    piece["acquisition_minimum_floor"].fault("unmet", "Hardly anybody comes down so far.");
  });
}
