#pragma once

#include <set>
#include <string>
#include <vector>

#include "services/content/content_db.h"
#include "services/content/content_place.h"

// The conversations of one of the later chapters, with the places where each of their lines can be
// said. What an answer may do depends on that.
struct ChapterTalks {
  using Ids = std::set<std::string>;

  // Follows the conversations from those who begin them.
  ChapterTalks(const ContentDB& content, const ContentPlace& catalog);

  // Calls `action` with the conversations of each chapter that has any.
  template <class Action>
  static void for_each(const ContentDB& content, Value& errors, Action action) {
    const Value dialogues = content.export_bundle()["chapter_dialogues"];
    const ContentPlace chapters("chapter_dialogues", dialogues, errors);
    for (const ContentPlace& catalog : chapters) action(ChapterTalks(content, catalog));
  }
  // Calls `action` with the place of each of these nodes.
  template <class Action>
  void for_each_node(const Ids& ids, Action action) const {
    for (const std::string& id : ids) {
      const Value node = nodes[id];
      action(catalog.under(id, node));
    }
  }

  // Where an answer can lead: to nodes, or to "$close" and its like.
  static std::vector<std::string> ways(const Value& choice, bool in_room);
  static bool is_battle(const Value& choice);
  // All that can be said once somebody begins at a node.
  Ids heard_from(const std::string& root, bool in_room) const;
  // The chapter's domain as it begins.
  Value domain() const;
  int64_t first_day() const { return is_third ? 15 : 8; }

  const ContentDB& content;
  const ContentPlace& catalog;
  const bool is_third;
  const char* const room_root;  // where rooms name the node at which they begin
  Value nodes = Object{};       // by id
  Ids in_world;
  Ids in_rooms;
  Ids mandatory;  // in the world, until an answer ends them

 private:
  void follow(const std::string& id, bool in_room, Ids& heard) const;
};
