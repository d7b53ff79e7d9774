#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Who and what the player can turn to. People and things are known by the name that the screen
// shows, so whoever offers several things is there once.
struct PlayerInteractionProjection {
  // Who and what is where the prince stands, in the order in which the screen lists them. Each is
  // {name, kind, speaker_id, portrait_id, chapter2_dialogue_root, services, events, entries}, where
  // the kind is "person", "object" or, in the third chapter, "npc". What would be "" may be
  // missing.
  //
  // A person with a `chapter2_dialogue_root` talks through `open_chapter2_dialogue`, otherwise one
  // with a `speaker_id` through `open_dialogue`. The entries are those of the expeditions' screen,
  // the domain is the one of the chapter that the run is in.
  static Value objects(const ContentDB& content, const Value& chapter, const Value& entries,
                       const Value& domain = Object{});

  // The rooms round the one where the prince stands: {nodes: [{id, name, current, cleared}], edges:
  // [{from, to}]}.
  static Value local_graph(const ContentDB& content, const Value& exploration);
  static std::string room_name(const ContentDB& content, const Value& node);
  // The same, unless the prince has yet to find out.
  static std::string visible_room_name(const ContentDB& content, const Value& node,
                                       const Value& exploration,
                                       const std::string& room_instance_id);

  // Who offers a service, by the name that he has at his place.
  static std::string host_of(const std::string& service_id, const ContentDB& content);
  // Who offers a service or an event, unless the content binds it to somebody.
  static std::string npc_for_service(const std::string& service_id, const ContentDB& content);
  static std::string npc_for_event(const std::string& event_id);
  // What belongs to somebody of that name, or "".
  static std::string portrait_for_actor(std::string_view name);
  static std::string chapter2_dialogue_root(std::string_view name);
  // Who is at a place of the second chapter even when he offers nothing there, each {name,
  // location_id, dialogue_root}.
  static Value residents();
  // Whether somebody whom the prince can meet in the second chapter begins to talk at that node.
  static bool is_dialogue_root(const ContentDB& content, std::string_view node_id);
};
