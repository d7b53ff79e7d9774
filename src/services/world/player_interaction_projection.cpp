/*
 * Gathers what the player can turn to at his place, and the rooms he can see around him in a
 * dungeon, as plain values for the screen. For the first two chapters a Gathering collects hosts,
 * quest givers and others step by step under their shown names, and the steps that come first
 * decide how somebody looks. The third chapter skips this and reads its people straight from the
 * content. Names come from a speaker that the content binds, or else from the tables here, which
 * are searched by parts of an id or by name. These tables also tie the people of the second
 * chapter to their portraits and the nodes where their talks begin.
 */
#include "services/world/player_interaction_projection.h"

#include <algorithm>
#include <set>
#include <span>

#include "core/is.h"
#include "services/documents/chapter_context.h"
#include "services/documents/receipt_lines.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/text/player_text.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

using Names = std::pair<std::string_view, const char*>;

// What a service's id holds, and who that means. The first that fits counts.
constexpr Names kHosts[] = {{"base_train_", "训练空地"}, {"base_rest", "营火"},
                            {"base_", "战术桌"},         {"meal", "热食摊主"},
                            {"healing", "聚落医师"},     {"train_", "老佣兵"},
                            {"purification", "鉴定员"},  {"", "协会前台"}};

// The same for events, with names or their keys.
constexpr Names kQuestGivers[] = {
    {"event_ch1_gray_wolf_ruins", "text_code_service_player_interaction_projection_d06525551f21"},
    {"hearn", "赫恩"},
    {"ailin", "艾琳"},
    {"gray_wolf", "text_code_service_player_interaction_projection_e06a1248f07a"},
    {"magic", "text_code_service_player_interaction_projection_ec840a102799"},
    {"last_jar", "架子上的罐子"},
    {"", "text_code_service_player_interaction_projection_5478e70f6d66"}};

// The same for ways into dungeons.
constexpr Names kEntries[] = {
    {"wilderness", "text_code_service_player_interaction_projection_eef5158a3d6c"},
    {"goblin", "text_code_service_player_interaction_projection_0de76925892d"},
    {"bone", "text_code_service_player_interaction_projection_125f745a0209"},
    {"ogre_fortress", "text_way_to_ogre_fortress"},
    {"corrupted_abbey", "text_way_to_corrupted_abbey"},
    {"forge", "text_way_to_forge"},
    {"archive", "text_way_to_archive"}};

constexpr char kEntrance[] = "text_code_service_player_interaction_projection_1a7930272017";
constexpr char kOldHunterName[] = "text_code_service_player_interaction_projection_f7e03b5eca8f";
constexpr char kUnknownRoom[] = "text_code_service_player_interaction_projection_4d8c1c5b4283";
constexpr char kWayUp[] = "text_code_service_player_interaction_projection_way_up";
// Unlike its neighbours above, this is the id of a speaker and not the key of a text.
constexpr char kOldHunter[] = "speaker_old_hunter";
// Kept as one constant because the table of actors, the table of residents and is_offered must
// agree on the exact name.
constexpr char kWolfLeader[] = "灰狼领队";

// What belongs to the people of the second chapter.
struct Actor {
  // The shown name is the key: find_actor compares it whole, so a name changed in the content must
  // be changed here too.
  std::string_view name;
  // "" where there is no portrait.
  const char* portrait_id;
  // The node where the talk begins. is_dialogue_root looks rows up by it and takes the first, so
  // no two rows should share one.
  const char* dialogue_root;
};
constexpr Actor kActors[] = {{"边境协会前台", "speaker_ch2_frontdesk", "C2-N-CLERK"},
                             {"驻会教官", "speaker_ch2_trainer", "C2-N-TRAINER"},
                             {"调查员伊文", "speaker_ch2_ivan", "C2-N-IVAN"},
                             {"货栈管事", "speaker_ch2_warehouse_manager", "C2-N-STEWARD"},
                             {"卡尔", "speaker_ch2_karl", "C2-N-KARL"},
                             {"奥莉薇亚", "speaker_ch2_olivia", "C2-N-OLIVIA"},
                             {"集镇医师", "speaker_healer", "C2-N-DOCTOR"},
                             {"伙房老板", "speaker_cook", "C2-N-COOK"},
                             {"赫恩", "speaker_hearn", "C2-N-HEARN"},
                             {"艾琳", "speaker_ailin", "C2-N-AILIN"},
                             {kWolfLeader, "", "C2-N-GRAY"},
                             {"帝国巡逻兵", "", "C2-N-PATROL"},
                             {"守路人", "", "C2-P01"}};

// Without his help they never came out of their ditch in the first week.
bool are_wolves_alive(const Value& chapter) {
  // Decides both whether their leader stands in the warehouse and whether his services are
  // offered.
  return chapter["series"]["gray_wolf"].text("status") == "rescued";
}

// Who is at a place of the second chapter although he offers nothing there, and how long.
struct Resident {
  std::string_view place;
  const char* name;
  // A plain function pointer, so the lambdas in the table must not capture anything; what they
  // need comes in as the chapter and its domain.
  bool (*is_there)(const Value& chapter, const Value& domain);
};
// A name may have several rows. Karl has two, and the states that they ask for do not overlap, so
// he is never in both places.
constexpr Resident kResidents[] = {
    {"map_ch2_town", "奥莉薇亚", [](const Value&, const Value&) { return true; }},
    {"map_ch2_pass", "帝国巡逻兵", [](const Value&, const Value&) { return true; }},
    {"map_ch2_pass", "卡尔",
     [](const Value&, const Value& domain) {
       // Before a state has been written he counts as unmet and already stands at the pass.
       const std::string state = domain["karl"].text_or("state", "unmet");
       return Is::one_of(Value(state), {"unmet", "accepted", "declined"});
     }},
    {"map_ch2_pass", "守路人",
     [](const Value& chapter, const Value& domain) {
       // He appears on day 12 and leaves once the pursuer is marked as prepared.
       return chapter.integer("day") >= 12 && !domain["pursuer"].flag("prepared");
     }},
    {"map_ch2_relay", "卡尔",
     [](const Value&, const Value& domain) {
       // No default is needed here, as a missing state already places him at the pass.
       return Is::one_of(domain["karl"]["state"], {"rescued", "joined", "trained"});
     }},
    {"map_ch2_warehouse", kWolfLeader,
     [](const Value& chapter, const Value&) { return are_wolves_alive(chapter); }}};

// Special rooms must not give themselves away by a name of their own.
constexpr std::pair<std::string_view, std::string_view> PUBLIC_ROOM_ALIASES[] = {
    {"room_ch1_goblin_weapon_rack_lacerate_special", "room_ch1_goblin_weapon_rack"},
    {"room_ch1_goblin_centurion_deep_cut_special", "room_ch1_goblin_centurion_elite"},
    {"room_ch1_goblin_prisoner_break_momentum_special", "room_ch1_goblin_prisoner_cage"},
    {"room_ch1_bone_mage_magic_bolt_special", "room_ch1_bone_mage_room"},
    {"room_ch1_bone_altar_weakness_special", "room_ch1_bone_curse_altar"},
    {"room_ch1_bone_mirror_concussion_special", "room_ch1_bone_soul_mirror"},
    {"room_ch1_bone_sarcophagus_hound_special", "room_ch1_bone_sealed_sarcophagus"},
    {"room_ch1_wilderness_ailin_herb_special", "room_ch1_wilderness_wild_herbs"},
    {"room_ch1_wilderness_hearn_h2_special", "room_ch1_wilderness_injured_adventurer"},
    {"room_ch1_wilderness_gray_wolf_special", "room_ch1_wilderness_abandoned_wagon"}};

// The first name whose word an id holds; none when no word fits.
const char* find_name(std::span<const Names> names, std::string_view id) {
  // The empty word is found in every id, so a table that ends with one always yields a name, and
  // it must come last or it would hide the rows after it. A longer word must also stand before a
  // shorter one that it holds: an id with "base_train_" also fits "base_" and "train_". kEntries
  // has no such last row, so its caller has to expect a null.
  const auto found = std::ranges::find_if(
      names, [id](const Names& name) { return id.find(name.first) != id.npos; });
  return found == names.end() ? nullptr : found->second;
}

const Actor& find_actor(std::string_view name) {
  // An unknown name gives this row of empty strings, so callers can read the fields without a
  // check. It is static because a reference to it is returned.
  static constexpr Actor kNobody = {"", "", ""};
  const auto* const found = std::ranges::find(kActors, name, &Actor::name);
  return found == std::end(kActors) ? kNobody : *found;
}

std::string speaker_name(const ContentDB& content, const std::string& speaker_id) {
  return content.get_text(DialogueData::speaker(content, speaker_id).text("name_text_id"));
}

// Somebody or something that offers nothing yet.
Value make_object(const std::string& name, const char* kind, const std::string& speaker_id) {
  // The three lists are there from the start, so that whoever reads or fills them finds a list
  // even when nothing is offered. The portrait and the dialogue root are left to the caller.
  return Object{{"name", name},
                {"kind", kind},
                {"speaker_id", speaker_id},
                {"services", Value::array()},
                {"events", Value::array()},
                {"entries", Value::array()}};
}

// The people and things at a place of the first two chapters, by name.
class Gathering {
 public:
  // Only references are kept, so the three arguments must outlive the gathering.
  Gathering(const ContentDB& content, const Value& chapter, const Value& domain)
      : content_(content), chapter_(chapter), domain_(domain) {}

  Value list() const {
    Value list = Value::array();
    // The names serve only to merge what belongs together; the list holds the bare objects.
    for (const auto& [name, object] : objects_.members()) list.push(object);
    return list;
  }

  void add_hosts() {
    for (const Value& service : content_.get_definitions("services")) {
      if (is_here(service) && is_offered(service)) add_host(service.text("id"));
    }
  }

  void add_quest_givers() {
    // The resolver settles which quests are available, so the place is not compared here as it is
    // for services.
    for (const Value& quest : EventResolver::list_available_side_quests(content_, chapter_)) {
      const std::string& id = quest.text("event_id");
      const std::string speaker = DialogueData::binding(content_, id);
      // A bound speaker makes a person. Without one the name comes from the table by the event's
      // id, and the giver counts as an object.
      const std::string name = speaker.empty() ? PlayerInteractionProjection::npc_for_event(id)
                                               : speaker_name(content_, speaker);
      add(make_object(name, speaker.empty() ? "object" : "person", speaker));
      // Pushed even if add kept an earlier object, so a host who also has a quest shows both under
      // one name.
      objects_.push(name, "events", id);
    }
  }

  void add_placed_speakers() {
    for (const Value& placement : DialogueData::catalog(content_)["placements"]) {
      // The condition of a placement is checked against the chapter, and both it and the place
      // must fit.
      if (!is_here(placement) || !DialogueData::matches(chapter_, placement["condition"])) continue;
      const std::string& speaker = placement.text("speaker_id");
      add(make_object(speaker_name(content_, speaker), "person", speaker));
    }
  }

  void add_residents() {
    for (const Resident& resident : kResidents) {
      // A resident who was already added as a host keeps his services, since add does not replace
      // him.
      if (resident.place == chapter_.text("location_id") && resident.is_there(chapter_, domain_)) {
        add_resident(resident.name);
      }
    }
  }

  // Dungeons that are still closed have no entry to be seen.
  void add_entries(const Value& entries) {
    const Value dungeons = chapter_["dungeons"];
    for (const Value& entry : entries) {
      const std::string& id = entry.text("entry_id");
      const Value dungeon = content_.get_definition("dungeons", id);
      // A dungeon counts as closed when its id holds the word and the chapter has not set the
      // matching flag. Ids without these words are not held back here.
      const auto is_closed = [&](std::string_view word, const char* flag) {
        return id.find(word) != id.npos && !dungeons.flag(flag);
      };
      // A dungeon that names no place of its own is entered from the wilderness depths.
      if (dungeon.text_or("entry_location_id", "map_ch1_wilderness_depths") !=
              chapter_.text("location_id") ||
          is_closed("goblin", "goblin_unlocked") || is_closed("bone", "bone_unlocked")) {
        continue;
      }
      // Ids that fit no word are named after the dungeon itself, followed by the common text for
      // an entrance.
      const char* const known = find_name(kEntries, id);
      const std::string name =
          known ? PlayerText::text(known)
                : content_.get_text(dungeon.text("text_id")) + PlayerText::text(kEntrance);
      Value object = make_object(name, "object", "");
      object.set("portrait_id", "");
      object.push("entries", entry);
      // This replaces an object of the same name instead of merging with it, unlike add, so an
      // entry needs a name of its own to stand beside the others.
      objects_.set(name, object);
    }
  }

  void add_old_hunter() {
    // The map is one of the first chapter, and he is left out when the content does not define him
    // as a speaker.
    if (chapter_.text("location_id") != "map_ch1_adventurer_guild" ||
        DialogueData::speaker(content_, kOldHunter).empty()) {
      return;
    }
    const std::string name = PlayerText::text(kOldHunterName);
    objects_.set(name, make_object(name, "person", kOldHunter));
  }

 private:
  bool is_here(const Value& placed) const {
    return placed["location_id"] == chapter_["location_id"];
  }

  bool is_offered(const Value& service) const {
    // Three things must hold: the definition is available in this chapter, the leader of the
    // wolves has been rescued if the service is his, and a partner that it asks for has been
    // recruited. An empty partner asks for nobody.
    const std::string& partner = service.text("requires_recruited");
    return ChapterContext::definition_available(service, chapter_) &&
           (service.text("interaction_actor") != kWolfLeader || are_wolves_alive(chapter_)) &&
           (partner.empty() || chapter_["party"]["recruited_partners"][partner].flag("recruited"));
  }

  // Whoever is there already stays as he is.
  void add(const Value& object) {
    // Callers push services and events by name afterwards, which then land on the object that was
    // kept.
    const std::string& name = object.text("name");
    if (!objects_.has(name)) objects_.set(name, object);
  }

  // Called once for each service, so the second service of a host only lengthens his list.
  void add_host(const std::string& service_id) {
    const std::string speaker = DialogueData::binding(content_, service_id);
    const std::string name = PlayerInteractionProjection::host_of(service_id, content_);
    // The portrait of the table wins over the id of the bound speaker. A host who has neither is
    // shown as an object.
    const std::string known = find_actor(name).portrait_id;
    const std::string portrait = known.empty() ? speaker : known;
    Value host = make_object(name, portrait.empty() ? "object" : "person", speaker);
    host.set("portrait_id", portrait);
    // Some names, such as 赫恩, can belong to other chapters as well. He keeps his portrait there,
    // but the root is left empty so that his talk does not begin at a node of the second chapter.
    host.set("chapter2_dialogue_root", ChapterContext::chapter_for_state(chapter_) == 2
                                           ? find_actor(name).dialogue_root
                                           : "");
    add(host);
    objects_.push(name, "services", service_id);
  }

  void add_resident(const char* name) {
    const Actor& actor = find_actor(name);
    // Always a person, even where the table has no portrait for him, as with 守路人.
    Value resident = make_object(name, "person", "");
    resident.set("portrait_id", actor.portrait_id);
    resident.set("chapter2_dialogue_root", actor.dialogue_root);
    add(resident);
  }

  const ContentDB& content_;
  const Value& chapter_;
  const Value& domain_;
  // Keyed by the shown name, which is what joins several offers of one host.
  Value objects_ = Object{};
};

// In the third chapter the content says who is where, and the talks lead to everything else.
Value placed_objects(const ContentDB& content, const Value& chapter, const Value& domain) {
  // Nothing is merged by name here: two placements that fit give two objects, even if they are
  // called the same.
  Value objects = Value::array();
  for (const Value& placed : content.get_chapter_objects("chapter_3")) {
    if (placed["location_id"] != chapter["location_id"] ||
        !Chapter2WorldDialogueRuntime::conditions_match(content, placed["conditions"], chapter,
                                                        domain)) {
      continue;
    }
    const std::string& name = placed.text("name");
    // The id of the placement takes the field of the speaker. A role other than "object" becomes
    // "npc".
    Value object =
        make_object(name, placed.text("role") == "object" ? "object" : "npc", placed.text("id"));
    object.set("portrait_id", find_actor(name).portrait_id);
    object.set("chapter2_dialogue_root", placed.text("dialogue_root"));
    objects.push(object);
  }
  return objects;
}

}  // namespace

Value PlayerInteractionProjection::objects(const ContentDB& content, const Value& chapter,
                                           const Value& entries, const Value& domain) {
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  if (number == 3) return placed_objects(content, chapter, domain);
  Gathering gathering(content, chapter, domain);
  // Hosts go first because add keeps whoever came first, and only they carry both a portrait and a
  // dialogue root. Were quest givers added before them, a host with a quest would lose these.
  gathering.add_hosts();
  gathering.add_quest_givers();
  gathering.add_placed_speakers();
  // Residents need the domain of the second chapter, and the ways into dungeons are shown only in
  // the first.
  if (number == 2) gathering.add_residents();
  if (number == 1) gathering.add_entries(entries);
  gathering.add_old_hunter();
  return gathering.list();
}

Value PlayerInteractionProjection::local_graph(const ContentDB& content, const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  const std::string& current = exploration.text("current_room_instance_id");
  // The roads are followed one step from the current room, in either direction. With A as the
  // current room and the edges A to B, C to A, B to C and B to D, the rooms A, B and C are visible
  // but D is not.
  std::set<std::string> visible = {current};
  for (const Value& edge : graph["edges"]) {
    if (edge.text("from") == current) visible.insert(edge.text("to"));
    if (edge.text("to") == current) visible.insert(edge.text("from"));
  }
  Value nodes = Value::array();
  for (const std::string& id : visible) {
    const Value node = graph["nodes"][id];
    // An id that the graph has no node for is not listed.
    if (node.is_null()) continue;
    nodes.push(Object{{"id", id},
                      {"name", visible_room_name(content, node, exploration, id)},
                      {"current", id == current},
                      {"cleared", exploration["cleared_node_ids"].contains(id)}});
  }
  Value edges = Value::array();
  for (const Value& edge : graph["edges"]) {
    // Both ends must be visible. In the example above B to C is drawn although it does not touch
    // the current room, and B to D is not.
    if (visible.contains(edge.text("from")) && visible.contains(edge.text("to"))) {
      edges.push(Object{{"from", edge["from"]}, {"to", edge["to"]}});
    }
  }
  return Object{{"nodes", nodes}, {"edges", edges}};
}

std::string PlayerInteractionProjection::room_name(const ContentDB& content, const Value& node) {
  // An exit is named by its own title, then by the title of its saved definition, then by that
  // definition's name.
  if (node.text("room_kind") == "exit_point") {
    const Value definition = node["definition_snapshot"];
    return node["exit_point"].text_or("title",
                                      definition.text_or("title", definition.text("name")));
  }
  const std::string& id = node.text("room_id");
  // Only the name is looked up under the other id; the node keeps its own. So
  // room_ch1_bone_mage_magic_bolt_special is called what room_ch1_bone_mage_room is called.
  const auto* const alias =
      std::ranges::find(PUBLIC_ROOM_ALIASES, id, [](const auto& row) { return row.first; });
  return ReceiptLines::definition_name(
      content, "rooms", alias == std::end(PUBLIC_ROOM_ALIASES) ? id : std::string(alias->second));
}

std::string PlayerInteractionProjection::visible_room_name(const ContentDB& content,
                                                           const Value& node,
                                                           const Value& exploration,
                                                           const std::string& room_instance_id) {
  // The current room counts as known even before it is among the discovered ones.
  const bool is_known = exploration.text("current_room_instance_id") == room_instance_id ||
                        exploration["discovered_node_ids"].contains(room_instance_id);
  // This must come before the names below, or the title of an exit would show before the player
  // has found it.
  if (!is_known) return PlayerText::text(kUnknownRoom);
  // Only the first floor begins at the dungeon's door.
  const bool is_below = exploration.integer("current_floor") > 1;
  // On floor 2 and below, the room where the floor begins is shown as the way up; on floor 1 the
  // same room keeps its ordinary name.
  if (is_below && exploration["entry_node_id"] == room_instance_id) {
    return PlayerText::text(kWayUp);
  }
  // An exit may have a title that depends on the exploration. An empty one leaves the choice to
  // room_name.
  const std::string exit = ExplorationExitRules::title_there(exploration, node["exit_point"]);
  return exit.empty() ? room_name(content, node) : exit;
}

std::string PlayerInteractionProjection::host_of(const std::string& service_id,
                                                 const ContentDB& content) {
  // What the content binds goes before the tables, so binding a service to a speaker is enough to
  // rename its host.
  const std::string speaker = DialogueData::binding(content, service_id);
  return speaker.empty() ? npc_for_service(service_id, content) : speaker_name(content, speaker);
}

std::string PlayerInteractionProjection::npc_for_service(const std::string& service_id,
                                                         const ContentDB& content) {
  // Services of the later chapters name their actor in their definition, with the speaker field as
  // the fallback. The others are told apart by words in the id.
  if (service_id.starts_with("service_ch2_") || service_id.starts_with("service_ch3_")) {
    const Value service = content.get_definition("services", service_id);
    return service.text_or("interaction_actor", service.text("speaker"));
  }
  // A string is built straight from the pointer, so kHosts must keep its last row with the empty
  // word, which rules out a null.
  return find_name(kHosts, service_id);
}

std::string PlayerInteractionProjection::npc_for_event(const std::string& event_id) {
  const std::string name = find_name(kQuestGivers, event_id);
  // The table mixes names with keys, and only this prefix marks a key. A key that begins otherwise
  // would be shown as it is written.
  return name.starts_with("text_code_") ? PlayerText::text(name) : name;
}

std::string PlayerInteractionProjection::portrait_for_actor(std::string_view name) {
  return find_actor(name).portrait_id;
}

std::string PlayerInteractionProjection::chapter2_dialogue_root(std::string_view name) {
  return find_actor(name).dialogue_root;
}

Value PlayerInteractionProjection::residents() {
  Value residents = Value::array();
  // The conditions are not asked, so this lists possible places rather than present ones, and Karl
  // appears twice.
  for (const Resident& resident : kResidents) {
    residents.push(Object{{"name", resident.name},
                          {"location_id", resident.place},
                          {"dialogue_root", find_actor(resident.name).dialogue_root}});
  }
  return residents;
}

bool PlayerInteractionProjection::is_dialogue_root(const ContentDB& content,
                                                   std::string_view node_id) {
  // A node that is not in the table fails at once. An actor in the table must also be a resident
  // somewhere or the host of some service.
  const auto* const actor = std::ranges::find(kActors, node_id, &Actor::dialogue_root);
  if (actor == std::end(kActors)) return false;
  // The names are compared by their text, since one side is a string_view. As in residents, it
  // does not matter whether he is there at the moment.
  return std::ranges::count(kResidents, actor->name, &Resident::name) > 0 ||
         std::ranges::any_of(content.get_definitions("services"), [&](const Value& service) {
           return host_of(service.text("id"), content) == actor->name;
         });
}
