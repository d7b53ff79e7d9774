#include "check_content/lint/chapter_talks.h"

#include "services/campaign/chapter3_state.h"
#include "services/documents/chapter_context.h"
#include "services/world/player_interaction_projection.h"

namespace {

// After these answers the screen opens something else.
constexpr WordList kScreenActions = {"service", "exploration_entry",
                                     "legacy_partner_upgrade_topic"};
// Whoever has not met Olivia yet begins here instead of at her topics.
constexpr char kMeetingOlivia[] = "C2-O01";

}  // namespace

ChapterTalks::ChapterTalks(const ContentDB& content, const ContentPlace& catalog)
    : content(content),
      catalog(catalog),
      is_third(catalog.name() == "chapter_3"),
      room_root(is_third ? "chapter3_dialogue_root" : "chapter2_dialogue_root") {
  for (const Value& node : (*catalog)["definitions"]) nodes.set(node.text("id"), node);
  for (const auto& [id, node] : nodes.members()) {
    const bool is_root =
        id == kMeetingOlivia || PlayerInteractionProjection::is_dialogue_root(content, id);
    if (!is_third && is_root) follow(id, false, in_world);
  }
  for (const char* const beginners : {"objects", "world_events"}) {
    for (const Value& beginner : (*catalog)[beginners]) {
      follow(beginner.text("dialogue_root"), false, in_world);
    }
  }
  for (const Value& event : (*catalog)["world_events"]) {
    const bool can_be_left = Is::one_of(event["trigger"], {"arrival_random", "manual"});
    if (is_third && !can_be_left) follow(event.text("dialogue_root"), false, mandatory);
  }
  for (const Value& room : content.get_definitions("rooms")) {
    follow(room.text(room_root), true, in_rooms);
  }
}

bool ChapterTalks::is_battle(const Value& choice) {
  return Is::one_of(choice["action"]["type"], {"battle", "daily_commission"});
}

// After a battle in a room there is nothing more to say.
std::vector<std::string> ChapterTalks::ways(const Value& choice, bool in_room) {
  const Value action = choice["action"]["type"];
  const std::string& failed = choice.text("on_failure");
  if (is_battle(choice) && !in_room) return {choice.text("on_success"), failed};
  if (is_battle(choice) || (!in_room && Is::one_of(action, kScreenActions))) return {"$close"};
  const std::string next = choice.text_or("next", "$close");
  if (action != "attribute_check") return {next};
  return {next, choice.has("on_failure") && (in_room || !failed.empty()) ? failed : next};
}

ChapterTalks::Ids ChapterTalks::heard_from(const std::string& root, bool in_room) const {
  Ids heard;
  follow(root, in_room, heard);
  return heard;
}

Value ChapterTalks::domain() const {
  return is_third ? Chapter3State::create() : ChapterContext::create_chapter2();
}

void ChapterTalks::follow(const std::string& id, bool in_room, Ids& heard) const {
  if (!nodes.has(id) || !heard.insert(id).second) return;
  for (const Value& choice : nodes[id]["choices"]) {
    for (const std::string& way : ways(choice, in_room)) follow(way, in_room, heard);
  }
}
