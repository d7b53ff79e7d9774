/*
 * Looks for talk that nobody can reach and for people who have nothing to say. The speakers of the
 * first chapter are compared once with its placements and bindings. Then each chapter that
 * ChapterTalks gives is checked from its events, objects and residents to its nodes, rooms and
 * services. Events, objects and residents share one rule, is_said_at, for whether a root may be
 * said at a place.
 */
#include <algorithm>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "services/world/player_interaction_projection.h"

namespace {

constexpr char kLost[] = "lost_talk";
constexpr char kMute[] = "mute_person";
// Things that offer something without a word.
constexpr WordList kSilentHosts = {"营火", "战术桌", "炉子", "训练空地"};

// Some talks can only be had at some places.
bool is_said_at(const ChapterTalks& talks, const Value& root, const Value& place) {
  // An empty allowed_locations lets a root be said anywhere. A root that is no node has none
  // either and passes, so check_residents looks for the node first.
  const Value places = talks.nodes[root.as_text()]["allowed_locations"];
  return places.empty() || places.contains(place);
}

void check_event(const ChapterTalks& talks, const ContentPlace& event) {
  const Value root = (*event)["dialogue_root"];
  // An event at the start of a day isn't held to a place, so its location is not compared with
  // those of the talk.
  const bool comes_anywhere = event->text("trigger") == "day_start";
  if (event->text("trigger") == "arrival_random" && event->integer("selection_weight") <= 0) {
    event["selection_weight"].fault(kLost, "What weighs nothing cannot be drawn.");
  }
  if (!comes_anywhere && !is_said_at(talks, root, (*event)["location_id"])) {
    event["location_id"].fault(kLost, "'%s' is never said there.", {root});
  }
  const Value others = (*talks.catalog)["world_events"];
  const auto is_in_the_way = [&](const Value& other) {
    return other["dialogue_root"] == root &&
           (!talks.is_third || other["location_id"] == (*event)["location_id"]);
  };
  // The event itself is among the others, so the count is 1 when it stands alone and 2 with one
  // rival. In the second chapter the same root makes a rival; in the third the location must be
  // the same too.
  if (std::ranges::count_if(others, is_in_the_way) > 1) {
    event["dialogue_root"].fault(
        kLost, "Another event leads to '%s' too, and forbids it elsewhere.", {root});
  }
}

// Nothing leads to the nodes of somebody who is misspelt elsewhere. Some nodes only tell how a
// battle in a room has ended.
void check_heard(const ChapterTalks& talks) {
  ChapterTalks::Ids heard = talks.in_world;
  heard.insert(talks.in_rooms.begin(), talks.in_rooms.end());
  // The walk goes over talks.in_rooms and not over heard, which grows meanwhile by the nodes that
  // the choices name for success and failure.
  talks.for_each_node(talks.in_rooms, [&](const ContentPlace& node) {
    for (const Value& choice : (*node)["choices"]) {
      heard.insert({choice.text("on_success"), choice.text("on_failure")});
    }
  });
  for (const auto& [id, node] : talks.nodes.members()) {
    if (heard.contains(id)) continue;
    talks.catalog.under(id, node).fault(
        kLost, "Nobody ever says this: no person, event, room or answer leads here.");
  }
}

// A room whose talk cannot begin can't be entered.
void check_room(const ChapterTalks& talks, const ContentPlace& room) {
  if (!room->has(talks.room_root)) return;
  const Value domain = talks.domain();
  const std::string& quest = room->text("quest_key");
  const bool is_of_third = room->text("chapter") == "chapter_3";
  // The root must be a node, and the room's chapter must agree with these talks: a room of
  // "chapter_3" that carries the root field of the other chapter is reported even if that node
  // exists.
  if (!talks.nodes.has(room->text(talks.room_root)) || is_of_third != talks.is_third) {
    room[talks.room_root].fault(kLost,
                                "No talk of its chapter begins at '%s', so nobody can enter.",
                                {(*room)[talks.room_root]});
  }
  // The quest must have a state in the chapter's domain. Rooms of the second chapter are not held
  // to this.
  if (talks.is_third && !domain[quest].has("state")) {
    room["quest_key"].fault(kLost, "'%s' is no quest, so nobody can enter.", {quest});
  }
}

// Who offers a service must be there to be asked for it.
void check_host(const ChapterTalks& talks, const ContentPlace& service) {
  const Value host = (*service)["interaction_actor"];
  const std::string root = PlayerInteractionProjection::chapter2_dialogue_root(host.as_text());
  // In the third chapter a host is found by name among the objects; in the second the name is
  // turned into a dialogue root, which must be a node.
  const bool is_known =
      talks.is_third
          ? std::ranges::any_of((*talks.catalog)["objects"],
                                [&](const Value& object) { return object["name"] == host; })
          : talks.nodes.has(root);
  // A service without an interaction_actor needs nobody and passes.
  if (host.is_null() || is_known || kSilentHosts.contains(host.as_text())) return;
  service["interaction_actor"].fault(kLost, "Nobody called '%s' talks in this chapter.", {host});
}

// The first chapter's people. Two of them the program itself puts where they are.
void check_speakers(const ContentDB& content, Value& errors) {
  const Value dialogue = content.get_dialogue_catalog();
  ChapterTalks::Ids met = {"speaker_shadow_guard", "speaker_old_hunter"};
  for (const Value& placed : dialogue["placements"]) met.insert(placed.text("speaker_id"));
  // A binding leads from an id to a speaker, so the value counts as met and not the key.
  for (const auto& [id, speaker] : dialogue["bindings"].members()) met.insert(speaker.as_text());
  const ContentPlace place("manifest.dialogue", dialogue, errors);
  const ContentPlace speakers = place["speakers"];
  for (const std::string& id : speakers->names()) {
    if (met.contains(id)) continue;
    speakers[id].fault(kLost, "Nobody ever meets '%s': one of the placements must name him.", {id});
  }
}

// In the second chapter the program says who is where.
void check_objects(const ChapterTalks& talks) {
  const ContentPlace objects = talks.catalog["objects"];
  for (const ContentPlace& object : objects) {
    if (!talks.is_third) {
      object.fault(kLost,
                   "Nobody ever sees '%s': who is where in this chapter stands in "
                   "player_interaction_projection.cpp.",
                   {(*object)["id"]});
    } else if (!is_said_at(talks, (*object)["dialogue_root"], (*object)["location_id"])) {
      object["location_id"].fault(kLost, "'%s' is never said there.", {(*object)["dialogue_root"]});
    }
  }
}

// Whom the program puts somewhere must be able to speak there.
void check_residents(const ChapterTalks& talks) {
  if (talks.is_third) return;
  for (const Value& resident : PlayerInteractionProjection::residents()) {
    const Value place = resident["location_id"];
    const Value root = resident["dialogue_root"];
    // An empty root gets a fault of its own, because it is mended in the table of actors and not
    // in the talks.
    if (root.as_text().empty()) {
      talks.catalog.fault(
          kMute, "'%s' has nothing to say: kActors in player_interaction_projection.cpp lacks him.",
          {resident["name"]});
    } else if (!talks.nodes.has(root.as_text()) || !is_said_at(talks, root, place)) {
      talks.catalog.fault(
          kMute,
          "'%s' stands at '%s' (player_interaction_projection.cpp), where no talk begins at '%s'.",
          {resident["name"], place, root});
    }
  }
}

}  // namespace

void ContentLint::find_lost_talks(const ContentDB& content, Value& errors) {
  check_speakers(content, errors);
  ChapterTalks::for_each(content, errors, [&](const ChapterTalks& talks) {
    const ContentPlace events = talks.catalog["world_events"];
    for (const ContentPlace& event : events) check_event(talks, event);
    check_objects(talks);
    check_residents(talks);
    check_heard(talks);
    // Rooms and services are gone through in full for each chapter: check_room itself passes over
    // rooms without this chapter's root, while services are picked here by their chapter.
    for_each(content, "rooms", errors, [&](const ContentPlace& room) { check_room(talks, room); });
    for_each(content, "services", errors, [&](const ContentPlace& service) {
      if ((*service)["chapter"] == talks.catalog.name()) check_host(talks, service);
    });
  });
}
