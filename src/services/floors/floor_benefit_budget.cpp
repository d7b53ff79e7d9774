#include "services/floors/floor_benefit_budget.h"

#include <algorithm>
#include <string>
#include <vector>

#include "core/failure.h"
#include "services/floors/floor_rules.h"
#include "services/floors/room_filter.h"
#include "services/floors/room_pools.h"
#include "services/rooms/special_room_rules.h"

namespace {

// A floor this small has a single battle; each further room brings another.
constexpr int64_t kRoomsWithoutBattles = 5;

// Whether a room uses up one of the elite rooms of an expedition.
bool is_elite(const Value& room) {
  return room.text("room_kind") == "elite" || room.flag("counts_toward_elite_cap");
}

// The plan of one floor while it grows.
class Budget {
 public:
  Budget(const ContentDB& content, const Value& dungeon, const FloorRequest& request,
         const FloorTopology& topology, const Value& scheduled)
      : content_(content),
        dungeon_(dungeon),
        request_(request),
        scheduled_(scheduled),
        has_boon_(request.document.flag("survivor_boon_due")),
        benefits_(has_boon_ ? 1 : 0) {
    for (const TopologyNode& node : topology.nodes) {
      if (node.role != FloorTopology::ROLE_EXIT_POINT) ++size_;
      if (node.role == FloorTopology::ROLE_MAIN) main_slots_.push_back(node.slot_id);
      if (node.takes_content()) content_slots_.push_back(node.slot_id);
    }
    std::ranges::sort(content_slots_);  // so branches come first
    filter_.excluded_room_ids = request.all_excluded_room_ids;
    filter_.learned_skill_ids = request.learned_skill_ids;
    filter_.skill_special_count = request.skill_special_room_count;
  }

  // Plans the whole floor, the most needed rooms first.
  Value run(RngService& rng, const std::string& base_context, Value& stream_records) {
    const bool has_guard = request_.generation_strategy_version >= 3;
    if (has_guard) {
      if (main_slots_.size() < 2) {
        return failure("guard_capacity", "floor needs separate recovery and exit guard rooms");
      }
      plan_.set(main_slots_.back(), Object{});
      plan_.set(main_slots_.front(), Object{});
    }
    place_scheduled_rooms();
    if (!place_recovery(has_guard)) {
      return failure("floor_budget_capacity", "mandatory recovery has no main-path slot");
    }

    FloorStream stream(rng, FloorStream::STREAM_ROOM_PREFERRED, base_context + "/benefit-budget");
    if (!stream.is_available()) return failure("floor_budget_rng", "budget stream unavailable");
    sort_pool();
    if (has_guard) {
      if (battles_.empty()) {
        return failure("guard_combat_pool", "exit guard needs an ordinary battle room");
      }
      plan_.set(main_slots_.back(), Object{{"room_id", _pick(battles_, stream)["id"]},
                                           {"room_fields", Object{{"exit_guard", true}}}});
    }
    if (benefits_ < FloorRules::MAX_BENEFIT_ROOMS) place_extra_benefit(stream);
    Value fault = fill(stream);
    if (!fault.is_null()) return fault;
    if (has_boon_) {
      fault = grant_boon();
      if (!fault.is_null()) return fault;
    }

    Value record = stream._stream_record();
    record.set("deferred_special_ids", deferred_);
    stream_records.push(std::move(record));
    return Object{{"ok", true},
                  {"overrides", plan_},
                  {"benefit_count", benefits_},
                  {"deferred_special_ids", deferred_}};
  }

 private:
  Value room(const Value& id) const { return content_.get_definition("rooms", id.as_text()); }

  // The id that the dungeon names, or that of the region's own room.
  Value standard_room(const char* field, const char* name) const {
    const Value budget = dungeon_["floor_budget_v2"];
    if (!budget.text(field).empty()) return budget[field];
    const bool is_goblin = request_.dungeon_id.find("goblin") != std::string::npos;
    return std::string("room_ch1_") +
           (is_wild()   ? "wilderness"
            : is_goblin ? "goblin"
                        : "bone") +
           name;
  }

  // Whether the floor lies in the wilderness.
  bool is_wild() const { return request_.exploration_type == "wilderness"; }

  // Gives quest rooms their place, or another when that one is taken. What does not fit waits for
  // a later floor.
  void place_scheduled_rooms() {
    for (const auto& [slot, special] : scheduled_.members()) {
      const bool is_benefit = room(special["room_id"]).flag("benefit_room");
      std::string place = slot;
      if (plan_.has(slot)) {
        const auto is_free = [&](const std::string& other) {
          return !plan_.has(other) && !scheduled_.has(other);
        };
        const auto found = std::ranges::find_if(content_slots_, is_free);
        place = found == content_slots_.end() ? "" : *found;
      }
      if (place.empty() || (is_benefit && benefits_ >= 1)) {
        deferred_.push(special["room_id"]);
        continue;
      }
      plan_.set(place, special);
      if (is_benefit) ++benefits_;
    }
  }

  // Gives the prince a place to rest; false when the main path has none left.
  bool place_recovery(bool is_place_held) {
    const auto place =
        is_place_held ? main_slots_.begin()
                      : std::ranges::find_if(
                            main_slots_, [&](const std::string& slot) { return !plan_.has(slot); });
    if (place == main_slots_.end()) return false;
    plan_.set(*place,
              Object{{"room_id", standard_room("standard_recovery_room_id", "_standard_rest")}});
    ++benefits_;
    return true;
  }

  // Finds the battles and the rewards among the rooms that this floor may have.
  void sort_pool() {
    const int64_t elites =
        request_.preboss_elite_count + request_.document.integer("reserved_quest_elites");
    const bool has_room_for_elites =
        request_.floor_index > 1 && (is_wild() || elites < FloorRules::MAX_ELITE_ROOMS);
    const Value pool =
        RoomPools::_resolve_room_pool(dungeon_, request_.document, request_.floor_index)["pool"];
    for (const Value& entry : pool) {
      const Value id = entry.is_text() ? entry : entry[entry.has("room_id") ? "room_id" : "id"];
      const Value candidate = room(id);
      if (candidate.empty() || !may_have(id, candidate)) continue;
      if (is_elite(candidate) && !has_room_for_elites) continue;
      const std::string& kind = candidate.text("room_kind");
      if (kind == "recovery" || kind == "preparation") continue;
      if (candidate.flag("benefit_room")) {
        rewards_.push_back(candidate);
      } else if (kind == "combat") {
        battles_.push_back(candidate);
      }
    }
  }

  // Whether a room belongs to this depth and is not used up.
  bool may_have(const Value& id, const Value& candidate) const {
    return RoomPools::is_within_depth(candidate, request_.floor_index) &&
           !filter_._room_is_filtered(id, candidate);
  }

  // The rooms among which the floor's second benefit is drawn.
  std::vector<Value> extra_benefits() const {
    const std::string source = request_.document.text_or("extra_reward_source", "legacy");
    std::vector<Value> candidates;
    if (source == "legacy" || source == "ordinary_reward") candidates = rewards_;
    if (source == "ordinary_reward") {
      std::erase_if(candidates, [](const Value& candidate) {
        return !SpecialRoomRules::is_optional_reward(candidate);
      });
    }
    if (request_.floor_index == 1) {
      const Value id = dungeon_["graph_rules"].text_or("early_growth_room_id",
                                                       "room_ch1_wilderness_hunter_camp");
      const Value growth = room(id);
      if (!growth.empty() && !request_.all_excluded_room_ids.contains(id)) return {growth};
    } else if (source != "ordinary_reward") {
      const std::vector<Value> teachers = skill_rooms();
      if (!teachers.empty()) return teachers;
    }
    return candidates;
  }

  // Lists the rooms of the dungeon that may still teach the prince something.
  std::vector<Value> skill_rooms() const {
    std::vector<Value> rooms;
    if (request_.skill_special_room_count >= RoomFilter::MAX_SKILL_SPECIAL_ROOMS) return rooms;
    for (const Value& id : dungeon_["special_rooms"]["skill_room_ids"]) {
      const Value candidate = room(id);
      if (!candidate.empty() && may_have(id, candidate)) rooms.push_back(candidate);
    }
    if (dungeon_.text("chapter") != "chapter_3") return rooms;
    std::vector<Value> preferred;
    std::ranges::copy_if(rooms, std::back_inserter(preferred), [&](const Value& candidate) {
      return candidate.integer("preferred_floor") == request_.floor_index;
    });
    return preferred.empty() ? rooms : preferred;
  }

  // Puts a second benefit on the floor if there is one to be had.
  void place_extra_benefit(FloorStream& stream) {
    const std::vector<Value> candidates = extra_benefits();
    if (candidates.empty()) return;
    const Value id = _pick(candidates, stream)["id"];
    for (const auto* slots : {&main_slots_, &content_slots_}) {
      for (const std::string& slot : *slots) {
        if (plan_.has(slot)) continue;
        plan_.set(slot, Object{{"room_id", id}});
        ++benefits_;
        return;
      }
    }
  }

  // Fills the places that are left, with battles first. Answers a fault or null.
  Value fill(FloorStream& stream) {
    const int64_t target =
        std::max({int64_t{1}, size_ - kRoomsWithoutBattles, request_.minimum_combat_rooms});
    int64_t battles = 0;
    for (const auto& [slot, special] : plan_.members()) {
      const std::string kind = room(special["room_id"]).text("room_kind");
      if (kind == "combat" || kind == "elite") ++battles;
    }
    for (const std::string& slot : content_slots_) {
      if (plan_.has(slot)) continue;
      if (battles >= target) {
        plan_.set(slot, Object{{"room_id", standard_room("neutral_room_id", "_neutral_passage")}});
        continue;
      }
      if (battles_.empty()) {
        return failure("floor_budget_combat_pool",
                       "ordinary combat budget has no eligible content");
      }
      plan_.set(slot, Object{{"room_id", _pick(battles_, stream)["id"]}});
      ++battles;
    }
    if (battles < target) {
      return failure("floor_budget_capacity", "mandatory battles exceed remaining floor capacity");
    }
    return {};
  }

  // The survivors whom the prince has helped leave him something in the first room.
  Value grant_boon() {
    const Value entry_room = dungeon_["graph_rules"]["entry_room_id"];
    if (entry_room.as_text().empty()) {
      return failure("survivor_boon_entry", "survivor boon needs an entry room of the dungeon");
    }
    plan_.set("entry",
              Object{{"room_id", entry_room},
                     {"room_fields", Object{{"benefit_room", true},
                                            {"floor_budget_roles", Value::array({"reward"})}}}});
    return {};
  }

  // Draws a room by its weight; the order in which rooms are given never matters.
  static Value _pick(std::vector<Value> rooms, FloorStream& stream) {
    std::ranges::sort(rooms, {},
                      [](const Value& room) -> const std::string& { return room.text("id"); });
    std::vector<Value> weights;
    for (const Value& room : rooms) {
      weights.push_back(std::max<int64_t>(1, room.integer("selection_weight", 100)));
    }
    // Weights beyond all measure are refused; the floor gets a room nevertheless.
    return rooms[std::max<int64_t>(0, stream->weighted_index(Value::array(std::move(weights))))];
  }

  const ContentDB& content_;
  const Value& dungeon_;
  const FloorRequest& request_;
  const Value& scheduled_;
  RoomFilter filter_;

  int64_t size_ = 0;
  std::vector<std::string> main_slots_;
  std::vector<std::string> content_slots_;
  std::vector<Value> battles_;
  std::vector<Value> rewards_;

  const bool has_boon_;
  int64_t benefits_;
  Value plan_ = Object{};
  Value deferred_ = Value::array();
};

}  // namespace

// Plans a floor, unless it is the one of the boss.
Value FloorBenefitBudget::reserve(const ContentDB& content, RngService& rng, const Value& dungeon,
                                  const FloorRequest& request, const FloorTopology& topology,
                                  const Value& scheduled, const std::string& base_context,
                                  Value& stream_records) {
  // What stands on the boss floor is the dungeon's own.
  if (request.exploration_type == "dungeon" &&
      request.floor_index == FloorRules::BOSS_FLOOR_INDEX) {
    return Object{{"ok", true},
                  {"overrides", scheduled},
                  {"benefit_count", 0},
                  {"deferred_special_ids", Value::array()}};
  }
  return Budget(content, dungeon, request, topology, scheduled)
      .run(rng, base_context, stream_records);
}
