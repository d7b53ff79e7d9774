/*
 * Furnishes the current floor of an exploration one time. A planned special room takes over an
 * ordinary room, or an annex beside the entry when none can give way, and then a seeded roll may
 * put an encounter into one of the beds. The helpers work on the graph that Floor holds, while the
 * exploration keeps its old one until install_floor has rebuilt the adjacency, hashed the result
 * and stored it. The special room goes first, so the draw sees the beds that are left after it.
 */
#include "services/floors/special_room_installation.h"

#include <algorithm>

#include "core/text_format.h"
#include "services/documents/stamina_rules.h"
#include "services/floors/floor_queries.h"
#include "services/rooms/special_room_contents.h"
#include "services/rooms/special_room_rules.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/refusal.h"

namespace {

constexpr int64_t kDisguiseBp = 800;
constexpr int64_t kDisguisesInARun = 2;
constexpr int64_t kFarthestAnnex = 15;
// The kinds of rooms that can give way, in that order.
constexpr std::string_view kReplaceable[] = {"passage", "equipment", "combat"};

// Rooms that a story or a rule counts on stay what they are.
bool is_ordinary(const Value& definition) {
  // One mark is enough to protect a room. For the two dialogue roots and the special kind the mere
  // presence of the field counts, whatever its value.
  return !definition.has("special_kind") && !definition.flag("fixed_battle_no_stage_scaling") &&
         !definition.flag("once_per_run") && !definition.has("chapter2_dialogue_root") &&
         !definition.has("chapter3_dialogue_root");
}

// Being of the recovery kind is not enough for add_bed: some option must heal the prince or the
// party when it succeeds.
bool can_rest(const Value& definition) {
  return std::ranges::any_of(definition["options"], [](const Value& option) {
    return std::ranges::any_of(option["room_success_effects"], [](const Value& effect) {
      return effect["type"] == "heal_prince_bp" || effect["type"] == "heal_active_party_bp";
    });
  });
}

// The floor while it is furnished.
struct Floor {
  // Both references must outlive the Floor. The exploration is only read here, so anything that
  // needs the furnished graph has to go through with_graph.
  const ContentDB& content;
  const Value& exploration;
  Value graph;

  Value nodes() const { return graph["nodes"]; }
  // Gives, for floor 3 and "rest-annex", the exploration's id followed by "/floor/3/rest-annex".
  // install_floor names its random stream in the same way, so changing the pattern changes the
  // draws too.
  std::string annex_id(const char* name) const {
    return TextFormat::fill("%s/floor/%d/%s",
                            {exploration["exploration_id"], exploration["current_floor"], name});
  }

  // Builds a room beside the entry. A copy of another one is in its state.
  std::string add_annex(const char* name, Value room, int64_t side) {
    // The id is made from the name alone, so each use on a floor needs a name of its own; a second
    // room of the same name would get the same id.
    const std::string id = annex_id(name);
    const Value entry = nodes()[exploration.text("entry_node_id")]["position"].as_object();
    // The new id and position replace those of a copied room, but its status is kept. A room
    // without one starts unvisited. The position is sought before the room joins the nodes, so it
    // can't be in its own way.
    room.set_all({{"instance_id", id},
                  {"position", SpecialRoomInstallation::_annex_position(nodes(), entry, side)},
                  {"status", room.text_or("status", "unvisited")}});
    graph.set("nodes", id, room);
    graph.push("edges", Object{{"from", exploration["entry_node_id"]}, {"to", id}});
    // Not every graph lists its branch, and the list isn't created for the annex.
    if (graph["branch_node_ids"].is_array()) graph.push("branch_node_ids", id);
    graph.set("node_count", nodes().size());
    return id;
  }

  // Tells whether a room can lose its content without harm: nothing else points at it, the prince
  // hasn't discovered or resolved it, and its definition is ordinary. The exit guard is asked
  // about last, against the graph as it stands now.
  bool can_replace(const std::string& id) const {
    for (const char* place : {"entry_node_id", "exit_node_id"}) {
      if (exploration.text(place) == id) return false;
    }
    for (const char* slot : {"partner_special_slot", "longline_special_slot"}) {
      if (exploration[slot].text("room_instance_id") == id) return false;
    }
    return exploration["hidden_room"].text("anchor_id") != id &&
           !exploration["discovered_node_ids"].contains(id) &&
           !exploration["resolved_node_ids"].contains(id) &&
           is_ordinary(nodes()[id]["definition_snapshot"]) &&
           FloorQueries::exit_guard_survives_replacement(graph, exploration.text("exit_node_id"),
                                                         id);
  }

  // The room that gives way to the special one, or "".
  std::string replaceable_room() const {
    // Sorting makes the choice depend on the ids and not on the order of the nodes. The kind
    // weighs more than the id: a passage "n9" gives way before a combat room "n1".
    std::vector<std::string> ids = nodes().names();
    std::ranges::sort(ids);
    for (const std::string_view kind : kReplaceable) {
      for (const std::string& id : ids) {
        if (nodes()[id].text("room_kind") == kind && can_replace(id)) return id;
      }
    }
    return "";
  }

  // Places the room that the schedule has planned: {ok}.
  Value place_special_room(const Value& planned) {
    Value definition = planned;
    std::string kind = definition.text("special_room_kind");
    // A planned disguise isn't placed as such. The well's definition and kind stand in for it, so
    // the node never shows the disguised kind.
    if (kind == SpecialRoomRules::DISGUISED) {
      kind = "abyss_well";
      definition = content.get_definition("rooms", "room_ch1_special_" + kind);
      if (definition.empty()) {
        return refusal("special_room", special_room_texts::kNoWell);
      }
    }
    // Cleared in the snapshot that the node carries, since the room has now been placed.
    definition.set("special_schedule_only", false);
    std::string id = replaceable_room();
    // The annex starts as an empty room, and the change below fills it just as it does a replaced
    // one.
    if (id.empty()) id = add_annex("special-annex", Object{}, 1);
    // Encounter, rewards and selections are emptied because a replaced room may still have its
    // own. The instance id and the position aren't touched, so the edges to the room stay valid.
    graph.change("nodes", id, [&](Value& node) {
      node.set_all({{"room_id", definition["id"]},
                    {"room_kind", "event"},
                    {"definition_snapshot", definition},
                    {"encounter_id", ""},
                    {"special_room_kind", kind},
                    {"status", "unvisited"},
                    {"reward_profile", Object{}},
                    {"reward_candidate_id", ""},
                    {"room_selection", Object{}},
                    {"encounter_selection", Object{}},
                    {"reward_selection", Object{}},
                    {"danger", "unknown"},
                    {"reward_category", "unknown"}});
    });
    graph.set("node_count", nodes().size());
    return Object{{"ok", true}};
  }

  // Recovery rooms that aren't resolved yet. They are sorted because draw_disguise picks by index,
  // and the same draw must mean the same room.
  std::vector<std::string> beds() const {
    std::vector<std::string> ids;
    for (const auto& [id, node] : nodes().members()) {
      if (node.text("room_kind") == "recovery" && !exploration["resolved_node_ids"].contains(id)) {
        ids.push_back(id);
      }
    }
    std::ranges::sort(ids);
    return ids;
  }

  // Builds a place to rest where the floor has none, if the dungeon knows one.
  void add_bed() {
    const Value dungeon =
        content.get_definition("dungeons", StaminaRules::definition_id(exploration));
    // Ends as the fitting room with the smallest id, so the order of the dungeon's list doesn't
    // matter.
    Value first;
    for (const Value& id : dungeon["room_ids"]) {
      const Value room = content.get_definition("rooms", id.as_text());
      if (room.text("room_kind") == "recovery" && can_rest(room) &&
          (first.is_null() || room.text("id") < first.text("id"))) {
        first = room;
      }
    }
    // Without a fitting room the floor stays as it is, and draw_disguise then finds no bed to
    // choose.
    if (first.is_null()) return;
    add_annex("rest-annex",
              Object{{"room_id", first["id"]},
                     {"room_kind", "recovery"},
                     {"definition_snapshot", first},
                     {"encounter_id", ""}},
              -1);
  }

  // Lets somebody wait in a bed. There is always another one on the floor.
  void disguise(const std::string& id, bool is_only_one) {
    // Taken before the mark is written, so that the copy built below is a plain bed without
    // "disguised_rest".
    const Value honest = nodes()[id];
    graph.set("nodes", id, "disguised_rest",
              Object{{"encounter_id", SpecialRoomContents::_encounter(content, with_graph())},
                     {"triggered", false}});
    // If the only bed is the annex just built at y -1 beside an entry at y 0, this copy goes to y
    // -2, or further when that is taken.
    if (is_only_one) add_annex("quiet-rest", honest, -1);
  }
  // The exploration as it will be with the rooms built so far, for the choice of the encounter.
  Value with_graph() const {
    Value furnished = exploration;
    furnished.set("current_floor_graph", graph);
    return furnished;
  }
};

// Rolls for the floor's disguised rest, and tells how that went.
Value draw_disguise(Floor& floor, Xoshiro128SS& stream, Value& chapter) {
  // The chance is drawn even when the run has had its disguises, so the limit doesn't change this
  // draw. With a count of 0 or 1 a lucky roll is wanted; with 2 it no longer is.
  const bool is_rolled = stream.chance_fixed(kDisguiseBp);
  const int64_t count = chapter["flags"].integer("special_disguise_count");
  const bool is_wanted = is_rolled && count < kDisguisesInARun;
  if (is_wanted && floor.beds().empty()) floor.add_bed();
  // Read again, because add_bed may just have built one.
  const std::vector<std::string> beds = floor.beds();
  std::string chosen;
  if (is_wanted && !beds.empty()) {
    chosen = beds[stream.next_bounded(static_cast<int64_t>(beds.size()))];
    floor.disguise(chosen, beds.size() == 1);
    // Counted only when a bed was really taken; a lucky roll on a floor without beds uses up
    // nothing.
    chapter.set("flags", "special_disguise_count", count + 1);
  }
  // Rolled with an empty node_id means that the limit was reached or no bed was to be had. The
  // eligible rooms are counted before disguise adds its copy.
  return Object{{"rolled", is_rolled},
                {"node_id", chosen},
                {"eligible_rooms", beds.size()},
                {"chance_bp", kDisguiseBp},
                {"rng_after", stream.snapshot()}};
}

}  // namespace

Value SpecialRoomInstallation::install_floor(const ContentDB& content, RngService& rng,
                                             Value& chapter, Value& exploration) {
  const Value number = exploration["current_floor"];
  // The list of installed floors keeps a second call from furnishing the floor and rolling again.
  if (!StaminaRules::enabled(exploration) ||
      exploration["special_rooms"]["installed_floors"].contains(number)) {
    return Object{{"ok", true}};
  }
  Floor floor{content, exploration, exploration["current_floor_graph"]};
  // Kept before anything changes, so that the furnished graph still tells which one it came from.
  const Value base_hash = floor.graph["graph_hash"];
  const Value planned = SpecialRoomRules::current_record(exploration);
  if (planned.flag("spawned")) {
    const Value placed = floor.place_special_room(planned["definition_snapshot"]);
    if (!placed.flag("ok")) return placed;
  }
  // The stream's name holds the exploration and the floor, which gives every floor a roll of its
  // own.
  Xoshiro128SS* const stream =
      rng.get_stream(RngService::STREAM_EXPLORATION_ROOM_CONTENT, floor.annex_id("disguised-rest"));
  if (!stream) {
    return refusal("special_room", special_room_texts::kCannotEnter);
  }
  const Value roll = draw_disguise(floor, *stream, chapter);

  Value graph = floor.graph;
  // The annexes only add edges, so the adjacency has to be derived anew, and before the hash is
  // taken.
  graph.set("adjacency", FloorQueries::_build_adjacency(graph["nodes"], graph["edges"]));
  graph.set("special_base_graph_hash", base_hash);
  const Value hashed = FloorQueries::_hash_graph(graph);
  if (!hashed.flag("ok")) return hashed;
  graph.set("graph_hash", hashed["hash"]);
  exploration.set("current_floor_graph", graph);
  // The roll is filed under the floor's number as text, while the list takes the number itself,
  // which is what the check at the top looks for.
  exploration.change("special_rooms", [&](Value& special) {
    special.set("active_node_id", "");
    special.set("disguise_rolls", number.to_text(), roll);
    special.push("installed_floors", number);
  });
  return Object{{"ok", true}};
}

Value SpecialRoomInstallation::_annex_position(const Value& nodes, const Value& anchor_position,
                                               int64_t side) {
  // Only y moves; the other coordinates stay those of the anchor. A place is taken when a room's
  // whole position equals it. From y 2 with side 1 and a room at y 3, the result is y 4.
  Value position = anchor_position;
  const Members rooms = nodes.members();
  for (int64_t distance = 1; distance <= kFarthestAnnex; ++distance) {
    position.set("y", anchor_position.integer("y") + side * distance);
    const bool is_taken = std::ranges::any_of(
        rooms, [&](const Member& room) { return room.value()["position"] == position; });
    if (!is_taken) break;
  }
  return position;
}
