#include "sweep_floors/expedition.h"

#include <tuple>

#include "services/builds/encounter_scaling.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/story_rooms.h"
#include "services/floors/floor_graph_generator.h"
#include "services/floors/room_filter.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/special_room_rules.h"

namespace {

constexpr int64_t kLastEndlessFloor = 18;
// So many battles must be won before the boss.
constexpr int64_t kWinsBeforeBoss = 3;

// A prince for whom somebody waits in the wilderness: one of his partners, by turns, and the Gray
// Wolves, every third time on the last of their days.
Value waited_for(const std::string& run_seed) {
  const bool is_hearn = run_seed.back() % 2 == 0;
  return Object{
      {"day", run_seed.back() % 3 == 0 ? 5 : 4},
      {"series", Object{{"hearn", Object{{"scheduled_hook", is_hearn}, {"state", 1}}},
                        {"ailin", Object{{"scheduled_hook", !is_hearn}, {"state", 2}}},
                        {"gray_wolf", Object{{"scheduled_hook", true}, {"status", "inactive"}}}}}};
}

}  // namespace

// Stands before the first floor.
Expedition::Expedition(const ContentDB& content, const Value& dungeon, const std::string& run_seed)
    : content_(content),
      dungeon_(dungeon),
      is_dungeon_(dungeon.text("exploration_type") == "dungeon"),
      rng_(run_seed),
      exploration_(Object{{"exploration_id", "exploration/sweep/0001"},
                          {"exploration_type", dungeon["exploration_type"]},
                          {"dungeon_id", dungeon["id"]},
                          {"current_floor", 0}}) {
  Value chapter = waited_for(run_seed);
  std::ignore = StoryRooms::_plan_special_slots(dungeon_, rng_, chapter, exploration_, Object{});
}

int64_t Expedition::last_floor(const Value& dungeon) {
  return dungeon.text("chapter") == "chapter_1" ? kLastEndlessFloor
                                                : dungeon.integer("endpoint_depth", 6);
}

Value Expedition::next_floor() {
  StoryRooms::_reschedule_unentered_specials(exploration_);
  exploration_.set("current_floor", exploration_.integer("current_floor") + 1);
  Value scheduled = SpecialRoomRules::ensure_floor(content_, rng_, exploration_);
  if (!scheduled.flag("ok")) return scheduled;
  const Value answer = FloorGraphGenerator::generate(content_, rng_, request());
  enter_every_room(answer["graph"]);
  return answer;
}

// Asks for the next floor as the game would, by all that has happened so far.
Value Expedition::request() const {
  const int64_t floor = exploration_.integer("current_floor");
  const bool is_before_boss = is_dungeon_ && floor == FloorGraphGenerator::BOSS_FLOOR_INDEX - 1;
  const bool may_have_exit =
      StaminaRules::enabled(exploration_) && floor < FloorGraphGenerator::BOSS_FLOOR_INDEX;
  return Object{
      {"exploration_id", exploration_["exploration_id"]},
      {"exploration_type", exploration_["exploration_type"]},
      {"dungeon_id", exploration_["dungeon_id"]},
      {"floor_index", floor},
      {"strength_stage", EncounterScaling::strength_stage(dungeon_, floor)},
      {"preboss_elite_count", elites_},
      {"generation_strategy_version", 3},
      {"minimum_combat_rooms", is_before_boss ? kWinsBeforeBoss : 0},
      {"minimum_recovery_rooms", is_before_boss && recoveries_ == 0 ? 1 : 0},
      {"skill_special_room_count", skill_rooms_},
      {"excluded_room_ids", used_room_ids_},
      {"learned_skill_ids", learned_skill_ids_},
      {"special_overrides", StoryRooms::_special_overrides_for_floor(exploration_)},
      {"extra_reward_source", SpecialRoomRules::extra_source(exploration_)},
      {"exit_point_chance", may_have_exit ? ExplorationExitRules::EXIT_NODE_CHANCE : 0.0}};
}

void Expedition::enter_every_room(const Value& graph) {
  if (graph.is_null()) return;
  skill_rooms_ = graph.integer("skill_special_room_count_after");
  for (const auto& [id, node] : graph["nodes"].members()) {
    for (const char* const slot : {"partner_special_slot", "longline_special_slot"}) {
      if (exploration_[slot]["special_id"] == node["room_id"]) {
        exploration_.set(slot, "status", "resolved");
      }
    }
    const Value room = node["definition_snapshot"];
    const std::string& kind = node.text("room_kind");
    const bool is_above_boss =
        is_dungeon_ && graph.integer("floor_index") < FloorGraphGenerator::BOSS_FLOOR_INDEX;
    if (is_above_boss && (kind == "elite" || room.flag("counts_toward_elite_cap"))) ++elites_;
    if (is_above_boss && kind == "recovery" && graph.integer("floor_index") > 1) ++recoveries_;
    const Value skill = RoomFilter::_primary_granted_skill_id(room);
    if (kind == "skill_special" && !skill.as_text().empty() &&
        !learned_skill_ids_.contains(skill)) {
      learned_skill_ids_.push(skill);
    }
    const bool is_limited = room.flag("once_per_run") || room.flag("once_per_exploration");
    if (is_limited && !used_room_ids_.contains(node["room_id"])) {
      used_room_ids_.push(node["room_id"]);
    }
  }
}
