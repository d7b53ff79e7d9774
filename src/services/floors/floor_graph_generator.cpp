/*
 * Makes one floor from a request and answers either the hashed graph or the first failure. Floor
 * takes its steps in a fixed order: rules, layout, rooms settled in advance, rooms built one by
 * one, and at last the document; each leaves its results in members that later steps read. What
 * built rooms use up is counted in filter_, elites_ and limited_room_ids_ and bears on the rooms
 * after them, so the order of the nodes matters. The finished graph must pass FloorGate, which
 * also serves callers who bring a graph of their own.
 */
#include "services/floors/floor_graph_generator.h"

#include <algorithm>
#include <string>
#include <vector>

#include "core/canonical_json.h"
#include "services/floors/floor_benefit_budget.h"
#include "services/floors/floor_gate.h"
#include "services/floors/floor_request.h"
#include "services/floors/floor_topology.h"
#include "services/floors/room_builder.h"
#include "services/floors/room_filter.h"
#include "services/floors/room_pools.h"
#include "services/floors/skill_special_injection.h"
#include "services/floors/special_overrides.h"

namespace {

// The rules of a floor: those of its dungeon, with those of the request written over them.
Value resolve_rules(const Value& dungeon, const FloorRequest& request) {
  // Where both set a field, the request wins.
  Value rules =
      SpecialOverrides::_with_fields(dungeon["graph_rules"], request.document["graph_rules"]);
  // Set after the merge, so neither source can override these two. The least number of nodes is
  // four more than the required battles, held between 5 and 8: none gives 5, two give 6, and six
  // give 8 rather than 10.
  if (request.generation_strategy_version >= 2) {
    rules.set("generation_strategy_version", request.generation_strategy_version);
    rules.set("budget_min_nodes", std::clamp<int64_t>(request.minimum_combat_rooms + 4, 5, 8));
  }
  return rules;
}

// One floor in the making. Every step answers a failure, or null.
class Floor {
 public:
  Floor(const ContentDB& content, RngService& rng, const Value& request)
      : content_(content),
        rng_(rng),
        request_(request),
        is_budgeted_(request_.generation_strategy_version >= 2),
        base_context_(request_.base_context()),
        elites_(request_.preboss_elite_count) {
    // The filter starts from what the exploration has already used or learned, and the later steps
    // add to it as this floor takes shape.
    filter_.excluded_room_ids = request_.all_excluded_room_ids;
    filter_.learned_skill_ids = request_.learned_skill_ids;
    filter_.skill_special_count = request_.skill_special_room_count;
  }

  // Takes every step, up to the first that fails.
  Value generate() {
    // The order is binding: each step relies on members that the ones before it have filled. A
    // step's answer is passed on unchanged, so a failure keeps the code and path given where it
    // arose.
    for (const auto step : {&Floor::resolve_rules_and_place, &Floor::lay_out, &Floor::settle_rooms,
                            &Floor::build_rooms, &Floor::assemble}) {
      Value failure = (this->*step)();
      if (!failure.is_null()) return failure;
    }
    return Object{{"ok", true}, {"graph", graph_}, {"graph_hash", graph_["graph_hash"]}};
  }

 private:
  // Finds out where the floor lies and which rules hold there.
  Value resolve_rules_and_place() {
    // A dungeon that is named must exist, even for a wilderness floor. Only the wilderness may
    // name none, and then dungeon_ stays an empty object and the rules come from the request.
    if (!request_.dungeon_id.empty()) {
      dungeon_ = content_.get_definition("dungeons", request_.dungeon_id);
      if (dungeon_.empty()) {
        return FloorRules::_failure("unknown_dungeon", "request.dungeon_id",
                                    "dungeon definition does not exist");
      }
    } else if (!request_.is_wilderness) {
      return FloorRules::_failure("invalid_request", "request.dungeon_id",
                                  "dungeon exploration requires a dungeon ID");
    }
    rules_ = resolve_rules(dungeon_, request_);
    // The merged rules are examined, not the two sources, so a request cannot slip in a field that
    // the structure forbids.
    Value structure = FloorRules::_validate_structural_rules(rules_);
    if (!structure.flag("ok")) return structure;
    // Decided before lay_out, which branches on it. A wilderness floor is never a boss floor,
    // whatever its index.
    is_boss_floor_ =
        !request_.is_wilderness && request_.floor_index == FloorRules::BOSS_FLOOR_INDEX;
    if (!RngService::is_valid_context_id(base_context_)) {
      return FloorRules::_failure("invalid_request", "request",
                                  "derived generation context is invalid");
    }
    return {};
  }

  // Draws how many rooms there are and how they hang together.
  Value lay_out() {
    // The boss floor has a set layout: it opens no layout stream and leaves no record of one.
    if (is_boss_floor_) {
      topology_ = FloorTopology::_boss_topology(request_);
    } else {
      Value bounds = FloorRules::_node_count_bounds(request_.exploration_type, request_.dungeon_id,
                                                    request_.floor_index, rules_);
      if (!bounds.flag("ok")) return bounds;
      FloorStream stream(rng_, FloorStream::STREAM_LAYOUT_PREFERRED, base_context_ + "/layout");
      if (!stream.is_available()) {
        return FloorRules::_failure("rng_unavailable", "rng.layout",
                                    "layout RNG stream is unavailable");
      }
      topology_ = FloorTopology::_random_topology(request_, bounds.integer("minimum"),
                                                  bounds.integer("maximum"), rules_, stream);
      if (!topology_.failure.is_null()) return topology_.failure;
      // The record is taken after the layout has been drawn, and only if the drawing succeeded.
      stream_records_.push(stream._stream_record());
    }
    // This is asked on boss floors too. It has to come before the rooms are settled, since the
    // following steps walk topology_.nodes and would miss a node added later. An answer with an
    // "error" is a failure; any other is kept for the exit-point room and the document.
    exit_point_ = topology_._maybe_append_exit_point_topology(rng_, request_, rules_,
                                                              is_boss_floor_, stream_records_);
    return exit_point_.has("error") ? exit_point_ : Value();
  }

  // Finds out what is settled about the rooms before any is drawn.
  Value settle_rooms() {
    // The overrides pass from stage to stage: the special ones first, then reservations on top,
    // then preparation. Each stage takes what the last one returned.
    Value settled =
        SpecialOverrides::_resolve_special_overrides(rules_, request_.document, topology_.nodes);
    if (!settled.flag("ok")) return settled;
    if (is_budgeted_) {
      settled = FloorBenefitBudget::reserve(content_, rng_, dungeon_, request_, topology_,
                                            settled["overrides"], base_context_, stream_records_);
    } else {
      settled = SpecialOverrides::_reserve_required_room_kinds(
          topology_.nodes, settled["overrides"], request_.minimum_combat_rooms,
          request_.minimum_recovery_rooms);
    }
    if (!settled.flag("ok")) return settled;
    overrides_ = settled["overrides"];
    // Budgeted floors get no help for beginners, and their reservations_ stays empty. The help
    // must follow the assignment of overrides_, which it writes into, and come before the
    // preparation, so that its rooms are prepared like the others.
    if (!is_budgeted_) {
      reservations_ = settled["reservations"];
      help_beginners();
    }

    SpecialOverrides::Prepared prepared = SpecialOverrides::_prepare_special_overrides(
        content_, overrides_, topology_.nodes, filter_);
    overrides_ = prepared.overrides;
    skill_special_slots_ = std::move(prepared.reserved_skill_special_slots);
    // These slots are counted now, before their rooms exist, so that later choices see them as
    // taken. build_room therefore passes over them when it counts.
    filter_.skill_special_count += static_cast<int64_t>(skill_special_slots_.size());
    return is_budgeted_ ? Value() : inject_skill_room();
  }

  // The first two floors of the older strategy begin with growth and rest.
  void help_beginners() {
    const std::string& recovery = rules_.text("early_recovery_room_id");
    // Without a recovery room in the rules there is no help at all, not even the growth room.
    if (request_.floor_index > 2 || recovery.empty()) return;
    std::vector<std::string> rooms = {recovery};
    // On floor 1 the first main room is for growth and the second for recovery. On floor 2 the
    // first main room is for recovery.
    if (request_.floor_index == 1) rooms.insert(rooms.begin(), rules_.text("early_growth_room_id"));
    size_t next = 0;
    for (const TopologyNode& node : topology_.nodes) {
      // The test against the size also keeps rooms[next++] within bounds once the rooms are handed
      // out. An override that the slot already had is replaced.
      if (node.role != FloorTopology::ROLE_MAIN || next == rooms.size()) continue;
      overrides_.set(node.slot_id,
                     Object{{"room_id", rooms[next++]}, {"early_growth_guarantee", true}});
    }
  }

  // Finds a place for a room that teaches a skill, as the oldest strategy does.
  Value inject_skill_room() {
    const SkillSpecialInjection injection = SkillSpecialInjection::_inject_skill_special_override(
        content_, rng_, dungeon_, base_context_, request_.floor_index, topology_, overrides_,
        filter_);
    if (!injection.failure.is_null()) return injection.failure;
    overrides_ = injection.overrides;
    skill_special_injection_ = injection.snapshot;
    if (!injection.stream_record.is_null()) stream_records_.push(injection.stream_record);
    // No slot may have been found, which is no failure. If one was, it is listed and counted
    // together, like the reserved ones, lest build_room count it again.
    if (!injection.injected_slot_id.empty()) {
      skill_special_slots_.push_back(injection.injected_slot_id);
      ++filter_.skill_special_count;
    }
    return {};
  }

  // Makes the rooms from the entry onwards.
  Value build_rooms() {
    // True if at least one room is still to be drawn. If every room is settled, a missing pool or
    // missing weights do no harm and are not reported.
    const bool draws_rooms = std::ranges::any_of(topology_.nodes, [&](const TopologyNode& node) {
      return node.takes_content() && !overrides_.has(node.slot_id);
    });
    const Value pool =
        RoomPools::_resolve_room_pool(dungeon_, request_.document, request_.floor_index);
    if (draws_rooms) {
      if (!pool.flag("ok")) return pool;
      const Value weights = RoomPools::_resolve_room_category_weights(
          dungeon_, request_.document, request_.exploration_type, request_.floor_index,
          request_.strength_stage);
      if (!weights.flag("ok")) return weights;
      category_profile_ = weights["profile"];
    }
    // The settled rooms are made known to the filter before the first draw, even those whose nodes
    // come late in the order.
    for (const auto& [slot, special] : overrides_.members()) {
      if (!special.text("room_id").empty()) filter_.settled_room_ids.push(special["room_id"]);
    }
    rooms_.reserve(topology_.nodes.size());
    // Made only now because it takes the category profile, which the lines above may have
    // replaced.
    RoomBuilder builder(content_, rng_, request_, base_context_, pool["pool"], category_profile_,
                        stream_records_);
    for (const TopologyNode& node : topology_.nodes) {
      Value room;
      // An exit-point room bypasses build_room, so it touches none of the counts.
      if (node.role == FloorTopology::ROLE_EXIT_POINT) {
        room = builder._build_exit_point_instance(node, exit_point_.text("kind"));
      } else {
        RoomBuilder::Built built = build_room(builder, node);
        if (!built.failure.is_null()) return built.failure;
        room = std::move(built.room);
      }
      // The key has to equal the instance ID inside the room, or the gate reports it.
      rooms_.set(node.instance_id.as_text(), std::move(room));
    }
    return {};
  }

  // Makes a room and counts what it uses up.
  RoomBuilder::Built build_room(RoomBuilder& builder, const TopologyNode& node) {
    Value special = overrides_[node.slot_id];
    // What is settled for the slot comes first. Only a slot without that falls back on what its
    // role implies.
    if (special.empty()) {
      special = SpecialOverrides::_implicit_role_override(node.role, rules_, dungeon_);
    }
    const bool is_capped =
        !request_.is_wilderness && request_.floor_index < FloorRules::BOSS_FLOOR_INDEX;
    // Measured before the room is made. With a cap of two and one elite met on an earlier floor,
    // the first elite here fills it, and from the next room on is_full holds.
    const bool is_full = is_capped && elites_ >= FloorRules::MAX_ELITE_ROOMS;
    RoomBuilder::Built built = builder._build_room_instance(
        node, special, filter_, is_full ? Value::array({"elite"}) : Value::array());
    if (!built.failure.is_null()) return built;

    const auto fail = [&](const char* code, const char* message) {
      return RoomBuilder::Built{.failure =
                                    FloorRules::_failure(code, "nodes." + node.slot_id, message)};
    };
    const Value definition = built.room["definition_snapshot"];
    const std::string& kind = built.room.text("room_kind");
    if (kind == "elite" || definition.flag("counts_toward_elite_cap")) {
      // The builder has been told to leave out the "elite" kind, but a room can also count by its
      // flag, so the outcome is checked as well.
      if (is_full) {
        return fail("elite_cap_exceeded",
                    "floors one through five allow at most two elite rooms per exploration");
      }
      ++elites_;
    }
    // Only rooms that were not foreseen are counted here; a settled slot was counted when it was
    // reserved or injected. The count goes up before the test, so with a cap of two the third room
    // fails.
    if (kind == "skill_special" && std::ranges::count(skill_special_slots_, node.slot_id) == 0) {
      if (++filter_.skill_special_count > RoomFilter::MAX_SKILL_SPECIAL_ROOMS) {
        return fail("skill_special_cap_exceeded",
                    "an exploration allows at most two skill-special rooms");
      }
    }
    if (definition.flag("once_per_run") || definition.flag("once_per_exploration")) {
      // Held against this floor's own list, not the filter's exclusions. Those also hold what the
      // request excluded, and a settled room from among them would then pass for a duplicate.
      if (limited_room_ids_.contains(built.room["room_id"])) {
        return fail("limited_room_duplicate",
                    "once-limited room was selected more than once on one floor");
      }
      limited_room_ids_.push(built.room["room_id"]);
      // Keeps the room from later draws on this floor, so that the failure above is the last
      // resort.
      filter_.excluded_room_ids.push(built.room["room_id"]);
    }
    // Counted under every strategy, but written down and judged only on budgeted floors.
    if (definition.flag("benefit_room")) ++benefits_;
    return built;
  }

  // The instance ids of the rooms on a path, from the entry outwards.
  Value ids_on(std::string_view path_kind) const {
    Value ids = Value::array();
    for (const TopologyNode& node : topology_.nodes) {
      if (node.path_kind() == path_kind) ids.push(node.instance_id);
    }
    return ids;
  }

  // Writes down which rooms hang together.
  Value edges() const {
    Value edges = Value::array();
    for (const auto& [from, to] : topology_.edges) {
      const TopologyNode& near = topology_.nodes[from];
      const TopologyNode& far = topology_.nodes[to];
      // The two slots are put in order so that the edge ID does not depend on direction: b to a
      // and a to b both give "a--b". The from and to fields keep the direction of the topology.
      const auto [first, second] = std::minmax(near.slot_id, far.slot_id);
      edges.push(Object{{"edge_id", request_.id("edge", first + "--" + second)},
                        {"from", near.instance_id},
                        {"to", far.instance_id}});
    }
    return edges;
  }

  // Writes the document of the floor.
  Value assemble() {
    // The entry and exit IDs are read from the first and last element, so the topology must list
    // its main nodes from entry to exit, and have at least one.
    const Value main_path = ids_on("main");
    const Value edges = this->edges();
    // Empty unless a room was drawn with weights. The selection policy at the end of the document
    // is chosen by that.
    const Value weights = category_profile_["weights"];
    // The document keeps the inputs beside the results, so the floor can be held against its
    // request later. The skill count comes from filter_ and must equal the earlier count plus the
    // skill rooms in nodes, or the gate refuses the graph.
    graph_ = Object{
        {"graph_schema_version", FloorGraphGenerator::GRAPH_SCHEMA_VERSION},
        {"generation_strategy_version", request_.generation_strategy_version},
        {"content_version", content_.get_content_version()},
        {"content_hash", content_.get_content_hash()},
        {"exploration_id", request_.exploration_id},
        {"exploration_type", request_.exploration_type},
        {"dungeon_id", request_.dungeon_id},
        {"floor_index", request_.floor_index},
        {"strength_stage", request_.strength_stage},
        {"preboss_elite_count", request_.preboss_elite_count},
        {"minimum_combat_rooms", request_.minimum_combat_rooms},
        {"minimum_recovery_rooms", request_.minimum_recovery_rooms},
        {"excluded_room_ids_snapshot", request_.excluded_room_ids},
        {"excluded_once_per_exploration_room_ids_snapshot",
         request_.excluded_once_per_exploration_room_ids},
        {"learned_skill_ids_snapshot", request_.learned_skill_ids},
        {"skill_special_room_count_before", request_.skill_special_room_count},
        {"skill_special_room_count_after", filter_.skill_special_count},
        {"layout_kind", is_boss_floor_ ? "fixed_boss" : "generated_graph"},
        {"node_count", rooms_.size()},
        {"entry_node_id", main_path[0]},
        {"exit_node_id", main_path[main_path.size() - 1]},
        {"nodes", rooms_},
        {"edges", edges},
        {"adjacency", FloorQueries::_build_adjacency(rooms_, edges)},
        {"main_path_node_ids", main_path},
        {"branch_node_ids", ids_on("branch")},
        {"branch_attachment_node_id", topology_.branch_attachment_id},
        {"exit_point_node_ids", ids_on("exit_point")},
        {"graph_rules_snapshot", rules_},
        {"room_category_profile_id",
         is_budgeted_ ? Value("shared-benefit-budget-v2") : category_profile_["profile_id"]},
        {"room_category_weights_snapshot", weights},
        {"generation", Object{{"algorithm", "constructive-main-spine-one-branch-v1"},
                              {"generated_before_display", true},
                              {"base_context", base_context_},
                              {"rng_streams", stream_records_},
                              {"required_room_reservations", reservations_},
                              {"skill_special_injection", skill_special_injection_},
                              {"exit_point", exit_point_},
                              {"room_selection_policy",
                               weights.empty() ? "definition_weight_only"
                                               : "room_kind_weight_then_definition_weight"}}}};
    // The count is added before sealing, so the hash covers it. The older strategy leaves the
    // field out, and the gate does not ask for it there.
    if (is_budgeted_) {
      graph_.set("benefit_room_count", benefits_);
      if (benefits_ > FloorRules::MAX_BENEFIT_ROOMS ||
          (is_boss_floor_ && benefits_ != FloorRules::MAX_BENEFIT_ROOMS)) {
        return FloorRules::_failure("benefit_budget_exceeded", "graph.nodes",
                                    "floor benefit budget violated");
      }
    }
    return seal();
  }

  // Hashes the graph and lets nothing out that is no sound floor.
  Value seal() {
    // Taken before graph_hash is set, so the hash covers everything in the graph but itself.
    // Whoever changes graph_ after this line makes the hash untrue.
    const std::string hash = CanonicalJson::hash(graph_);
    // An empty hash stands for failure and carries no reason. The second call is made only to get
    // a message.
    if (hash.empty()) {
      const std::string error = FloorQueries::_hash_graph(graph_).text("error");
      return FloorRules::_failure("hash_failed", "graph",
                                  error.empty() ? "graph is not canonical JSON" : error);
    }
    graph_.set("graph_hash", hash);
    // The hash at hand is passed along to spare the gate a second hashing. If the verdict is bad,
    // its list of faults is answered and the graph is not.
    const Value verdict = FloorGate(graph_, request_, hash).verdict();
    if (verdict.flag("ok")) return {};
    return Object{{"ok", false},
                  {"code", "generated_graph_invalid"},
                  {"error", "constructed graph failed its invariant gate"},
                  {"errors", verdict["errors"]}};
  }

  const ContentDB& content_;
  RngService& rng_;
  // Must stay above is_budgeted_, base_context_ and elites_: members are initialised in the order
  // in which they are declared, and those three read it.
  const FloorRequest request_;
  const bool is_budgeted_;
  const std::string base_context_;

  Value dungeon_ = Object{};
  Value rules_;
  bool is_boss_floor_ = false;
  FloorTopology topology_;
  Value exit_point_;
  Value overrides_;  // slot to what is settled about its room
  // Stays as it is here when no room is drawn.
  Value category_profile_ =
      Object{{"profile_id", "unconfigured"}, {"source", "none"}, {"weights", Object{}}};

  // What the rooms that are built so far have used up.
  RoomFilter filter_;
  int64_t elites_;
  int64_t benefits_ = 0;
  Value limited_room_ids_ = Value::array();
  std::vector<std::string> skill_special_slots_;  // settled ones, which are counted already

  Value stream_records_ = Value::array();
  Value reservations_ = Value::array();
  // Stays as it is here on budgeted floors; under the older strategy inject_skill_room replaces
  // it.
  Value skill_special_injection_ = Object{{"budgeted", true}};
  Value rooms_ = Object{};
  Value graph_;
};

}  // namespace

// Content, seed and request are tested in this order before a Floor is made, so its steps may rely
// on them. A request that fails its check is answered with that check's own result.
Value FloorGraphGenerator::generate(const ContentDB& content, RngService& rng,
                                    const Value& request) {
  if (!content.is_loaded()) {
    return _failure("content_unavailable", "content_db", "ContentDB must be loaded");
  }
  if (rng.get_run_seed().empty()) {
    return _failure("rng_unavailable", "rng", "RngService must have a run seed");
  }
  const Value checked = FloorRequest::check(request);
  return checked.flag("ok") ? Floor(content, rng, request).generate() : checked;
}

Value FloorGraphGenerator::validate_graph(const Value& graph, const Value& request) {
  // The gate keeps a reference to the request, and this temporary lives just until the end of the
  // statement. Keeping the gate in a variable would need a named request beside it. No hash is
  // passed, as none has been taken here.
  return FloorGate(graph, FloorRequest(request)).verdict();
}
