/*
 * Checks dungeons that are explored floor by floor, largely against numbers that no bundle may
 * change. Chapters 2 and 3 are handed to the campaign checks; the others are examined here, part
 * by part, once their room pools are known to be an object. The exploration type steers many of
 * the rules, because a wilderness has neither endpoint nor boss while a dungeon must have both.
 * Faults are added at the place concerned, so one faulty part does not hide those of the next.
 */
#include "services/content_checks/expedition_checks.h"

#include <algorithm>
#include <span>

#include "services/content_checks/campaign_dungeon_checks.h"
#include "services/content_checks/reward_profile_checks.h"
#include "services/content_checks/scaling_checks.h"
#include "services/documents/stamina_rules.h"
#include "services/floors/floor_rules.h"

namespace {

using std::string_view;

// As many as endpoint_choice_count in kBossRewards asks for. Raising that number alone would let a
// pool pass that has fewer candidates than choices.
constexpr size_t kEndpointPassives = 3;

// Each of these must be present and be an object. is_examined() relies on this list to have
// reported a part of another kind.
constexpr WordList kObjectFields = {
    "entry",        "graph_rules",   "reward_rules", "post_stage5_scaling",
    "boss_rewards", "special_rooms", "scaling"};
// The floors that have rules of their own; the last stands for all that are deeper.
constexpr WordList kFloorKeys = {"1", "2", "3", "4", "5", "6", "infinite"};

// A number that no bundle may change.
struct Frozen {
  string_view field;
  int64_t value;
};
// The match is exact, so these are no upper bounds: a skill_limit of 1 is refused just like one of
// 3.
constexpr Frozen kSpecialRoomLimits[] = {
    {"partner_limit", 1}, {"longline_limit", 1}, {"skill_limit", 2}};
constexpr Frozen kBossRewards[] = {
    {"victory_xp", 60}, {"gold", 30}, {"equipment_count", 1}, {"endpoint_choice_count", 3}};
// A row added here makes its field mandatory as well. Where the number comes from FloorRules,
// changing that default makes bundles with the former number fail.
constexpr Frozen kGraphNumbers[] = {
    {"maximum_degree", FloorRules::DEFAULT_MAX_DEGREE},
    {"main_path_unresolved_minimum", FloorRules::DEFAULT_MAIN_ROOM_MIN},
    {"main_path_unresolved_maximum", FloorRules::DEFAULT_MAIN_ROOM_MAX},
    {"branch_count_minimum", 1},
    {"branch_length_minimum", FloorRules::DEFAULT_BRANCH_ROOM_MIN},
    {"branch_length_maximum", FloorRules::DEFAULT_BRANCH_ROOM_MAX}};
// Kept apart from kGraphNumbers because these bind only the type "dungeon", while those are asked
// of each type.
constexpr Frozen kRecoveryFloors[] = {{"recovery_required_floor_minimum", 2},
                                      {"recovery_required_floor_maximum", 5}};
constexpr WordList kGraphInvariants = {"connected",       "unique_node_ids",
                                       "unique_edge_ids", "integer_coordinates",
                                       "backtracking",    "generate_complete_floor_before_display"};

// A missing field reads as -1, which none of the numbers written out above equals, so absence
// counts as a difference.
bool differs(const Value& object, const Frozen& frozen) {
  return object.integer(frozen.field, -1) != frozen.value;
}

// Gives one answer for a whole table, so the caller reports a single fault however many numbers
// differ.
bool differs(const Value& object, std::span<const Frozen> all) {
  return std::any_of(all.begin(), all.end(),
                     [&](const Frozen& frozen) { return differs(object, frozen); });
}

void check_pools(const ContentPlace& dungeon) {
  const ContentPlace pools = dungeon["room_pools_by_depth"];
  for (const string_view floor : kFloorKeys) {
    // Each floor needs a key of its own: a pool under "infinite" does not stand in for a missing
    // "4".
    if (pools->has(floor)) continue;
    pools[floor].fault("missing_depth_pool",
                       "Phase 5 exploration pools must explicitly cover floors 1-6 and infinite.");
  }
  const ContentPlace infinite = dungeon["infinite_room_pool"];
  // The pool for the deep floors is held twice, here and under room_pools_by_depth, and both must
  // be equal. A missing or empty one is reported as such and not compared.
  if (!Is::filled_array(*infinite)) {
    infinite.fault("invalid_structure",
                   "Phase 5 exploration requires a non-empty infinite room pool.");
  } else if (*infinite != (*pools)["infinite"]) {
    infinite.fault("invalid_value",
                   "The infinite room pool must match room_pools_by_depth.infinite.");
  }
}

void check_endpoint(const ContentPlace& dungeon, string_view type) {
  // A missing depth reads as -1, which is not the 0 of a wilderness, so leaving the field out does
  // not get round the rule. Types other than the two below have no rule here.
  const int64_t depth = dungeon->integer("endpoint_depth", -1);
  if (type == "wilderness" && depth != 0) {
    dungeon["endpoint_depth"].fault(
        "invalid_value", "Wilderness exploration has no endpoint and must use endpoint_depth 0.");
  } else if (type == "dungeon" && depth != FloorRules::BOSS_FLOOR_INDEX) {
    dungeon["endpoint_depth"].fault("invalid_value",
                                    "Chapter 1 C-grade dungeons must use endpoint_depth 6.");
  }
}

void check_entry(const ContentPlace& dungeon) {
  const ContentPlace entry = dungeon["entry"];
  entry.require({"location_id", "shared_daily_flag", "unlock_flag", "closed_for_run_flag"},
                Is::text, "invalid_structure", "Exploration entry string fields must be explicit.");
  entry.require({"minimum_time"}, Is::not_negative, "invalid_value",
                "Exploration entry costs must be non-negative integers.");
  entry.require({"pending_day_end_continues"}, Is::yes, "invalid_value",
                "Exploration must continue when entry sets pending_day_end.");
  // The two fallbacks differ on purpose: with the same one, an entry and a dungeon that both lack
  // their cost would pass as equal. A minimum_time of 1 beside an entry_time_cost of 2 is reported
  // at minimum_time.
  if (entry->integer("minimum_time", -1) != dungeon->integer("entry_time_cost", -2)) {
    entry["minimum_time"].fault("invalid_value",
                                "Entry minimum time must match the atomic entry cost.");
  }
}

// How many rooms each floor has.
void check_node_ranges(const ContentPlace& ranges, const std::string& type) {
  int64_t floor = 0;
  for (const string_view key : kFloorKeys) {
    // The counter runs along with kFloorKeys, so the order of that list matters: "1" is compared
    // with floor 1, "6" with floor 6, and "infinite" with floor 7, which stands for all deeper
    // ones. The answer holds the minimum first and the maximum second.
    const Value frozen = FloorRules::_node_count_default(type, "", ++floor);
    const ContentPlace range = ranges[key];
    if (!range->is_object()) {
      range.fault("invalid_structure", "Every floor requires a min/max node range.");
    } else if ((*range)["minimum"] != frozen[0] || (*range)["maximum"] != frozen[1]) {
      range.fault("invalid_graph_range",
                  "Node range does not match the frozen Phase 5 specification.");
    }
  }
}

}  // namespace

// Only the id, under the name dungeon_id, and the exploration type are handed on, so no other
// field of the dungeon can sway the answer.
bool ExpeditionChecks::is_full_expedition(const Value& dungeon) {
  return StaminaRules::enabled(
      Object{{"dungeon_id", dungeon["id"]}, {"exploration_type", dungeon["exploration_type"]}});
}

void ExpeditionChecks::_validate_phase5_dungeon(const ContentPlace& dungeon) {
  const Value supplies = (*dungeon)["stamina_room_ids"];
  // Stands before the chapters part ways and so holds for all of them. The field may be left out,
  // but once given it must list as many rooms as StaminaRules has kinds.
  if (dungeon->has("stamina_room_ids") &&
      (!supplies.is_array() || supplies.size() != StaminaRules::KINDS.size())) {
    dungeon["stamina_room_ids"].fault("invalid_structure", "Eight supply rooms required.");
  }
  const std::string& chapter = dungeon->text("chapter");
  // Nothing further down in this method runs for chapters 2 and 3. Any other chapter, even an
  // empty or unknown one, falls through to the rules below.
  if (chapter == "chapter_2") return CampaignDungeonChecks::_validate_chapter2_dungeon(dungeon);
  if (chapter == "chapter_3") return CampaignDungeonChecks::_validate_chapter3_dungeon(dungeon);

  // The pool is optional; only a given one must have entries.
  if (dungeon->has("artifact_end_pool") && !Is::filled_array((*dungeon)["artifact_end_pool"])) {
    dungeon.fault("invalid_artifact_pool", "Endpoint artifact pool must not be empty");
  }
  _validate_enum_field(dungeon, "exploration_type", enum_values("exploration_type"));
  require_presence(dungeon, kObjectFields, "Phase 5 exploration field '%s' is required.");
  dungeon.require_if_given(kObjectFields, Is::object, "invalid_structure",
                           "Phase 5 exploration field '%s' must be an object.");
  // The pools are read by key from here on. DungeonChecks::check_dungeon() has checked their kind
  // before it calls this method.
  if (!(*dungeon)["room_pools_by_depth"].is_object()) return;

  const std::string& type = dungeon->text("exploration_type");
  // A missing object lacks everything that it should hold; one of another kind was told already.
  const auto is_examined = [&](string_view field) {
    // If special_rooms is left out, it is examined and reported for what it lacks. If it is a
    // text, it is skipped, having had its fault from the check of kObjectFields, and no further
    // ones pile up.
    return !dungeon->has(field) || (*dungeon)[field].is_object();
  };
  check_pools(dungeon);
  check_endpoint(dungeon, type);
  check_entry(dungeon);
  _validate_phase5_category_weights(dungeon["room_category_weights"]);
  if (is_examined("special_rooms")) {
    _validate_phase5_special_rooms(dungeon["special_rooms"], type);
  }
  // Takes the whole dungeon and not just the rewards, because the rules also concern the boss
  // encounter and the endpoint passives.
  _validate_phase5_boss_rewards(dungeon, type);
  _validate_phase5_graph_rules(dungeon["graph_rules"], type);
  ScalingChecks::_validate_phase5_scaling(dungeon);
  if (is_examined("scaling")) {
    ScalingChecks::_validate_phase5_scaling_runtime(dungeon["scaling"], type);
  }
}

void ExpeditionChecks::_validate_phase5_category_weights(const ContentPlace& weights) {
  if (!weights->is_object() || weights->empty()) {
    weights.fault("invalid_structure", "Room category weights must be a non-empty object.");
    return;
  }
  constexpr int64_t kPercent = 100;
  for (const ContentPlace& profile : weights) {
    if (!profile.must_be_object("invalid_structure",
                                "Room category weight profile must be an object."))
      continue;
    // Each profile must reach the total by itself. Shares of 50, 20, 10, 10 and 10 make 100 and
    // pass; with 5 for the last one the sum is 95 and the profile is at fault.
    check_shares(profile, {"combat", "event", "equipment", "recovery", "elite"}, kPercent,
                 "Room category weights must be non-negative integers.",
                 "Room category weights must total 100.");
  }
}

void ExpeditionChecks::_validate_phase5_special_rooms(const ContentPlace& special_rooms,
                                                      string_view exploration_type) {
  special_rooms.require({"partner_room_ids", "longline_room_ids", "skill_room_ids"}, Is::array,
                        "invalid_structure", "Special-room ID groups must be arrays.");
  special_rooms.require({"partner_limit", "longline_limit", "skill_limit"}, Is::not_negative,
                        "invalid_value", "Special-room limits must be non-negative integers.");
  // A negative limit is reported twice, above for its sign and here for differing from the frozen
  // number.
  if (differs(*special_rooms, kSpecialRoomLimits)) {
    special_rooms.fault(
        "invalid_value",
        "Phase 5 special-room limits are partner 1, longline 1 and skill 2 per exploration.");
  }
  if (exploration_type == "wilderness") {
    special_rooms.require({"hearn_h2_room_id", "ailin_herb_room_id", "gray_wolf_room_id"},
                          Is::filled_text, "missing_required_field",
                          "Wilderness special-room aliases are required by the scheduler.");
  }
}

void ExpeditionChecks::_validate_phase5_boss_rewards(const ContentPlace& dungeon,
                                                     string_view exploration_type) {
  const ContentPlace rewards = dungeon["boss_rewards"];
  const Value passives = (*dungeon)["endpoint_passive_pool"];
  // A wilderness must have none of the three, and a single fault at boss_rewards tells of any of
  // them, even if the boss encounter is the cause. It returns here because everything below
  // demands the opposite.
  if (exploration_type == "wilderness") {
    if (!rewards->empty() || !dungeon->text("boss_encounter_id").empty() || !passives.empty()) {
      rewards.fault("invalid_value", "Wilderness has no fixed Boss or endpoint reward.");
    }
    return;
  }
  dungeon.require({"boss_encounter_id"}, Is::filled_text, "dangling_reference",
                  "C-grade exploration requires a fixed floor-six Boss encounter.");
  // More candidates than the minimum are welcome; a missing pool or one of another kind fails as
  // well.
  if (!passives.is_array() || passives.size() < kEndpointPassives) {
    dungeon["endpoint_passive_pool"].fault(
        "invalid_structure",
        "Boss endpoint passive pool must offer at least three legal candidates.");
  }
  rewards.require({"victory_xp", "gold", "equipment_count", "time_sand_chance_bp",
                   "crystal_chance_bp", "endpoint_choice_count"},
                  Is::not_negative, "invalid_value",
                  "Boss reward numeric fields must be non-negative integers.");
  // The two chances for time sand and crystal are not in the frozen table, so content may set
  // them, as long as they are not negative.
  if (differs(*rewards, kBossRewards)) {
    rewards.fault("invalid_value",
                  "Frozen C-grade Boss rewards require 60 XP, 30 gold, one equipment and three "
                  "endpoint choices.");
  }
  rewards.require({"endpoint_choice_required"}, Is::yes, "invalid_value",
                  "Endpoint passive selection cannot be skipped.");
  rewards.require({"artifact_pool_ids"}, Is::filled_array, "invalid_structure",
                  "Boss requires a regional artifact pool.");
  rewards.require({"boss_artifact_ids"}, Is::filled_array, "invalid_structure",
                  "Boss requires its premium artifact pool.");

  // Only its quality weights are like those of a room; a boss must have them.
  const Value* quality = rewards->find("equipment_quality_bp");
  // Builds a profile with nothing but the quality weights, so the other rules for a room's rewards
  // have no boss fields to judge. A missing table becomes an empty object, which keeps the field
  // there to be examined.
  const Value profile = Object{{"equipment_quality_bp", quality ? *quality : Object{}}};
  const std::string path = rewards.path();
  // Uses the path and the fault list of the rewards, so what is found in the made-up profile is
  // reported as standing under boss_rewards.
  RewardProfileChecks::_validate_reward_profile(ContentPlace(path, profile, rewards.errors()));
}

void ExpeditionChecks::_validate_phase5_graph_rules(const ContentPlace& graph_rules,
                                                    string_view exploration_type) {
  // All missing rules are named first, because the check of the ranges below may end the method
  // before the numbers and invariants are reached.
  require_presence(graph_rules, {"node_ranges"}, "Graph rule '%s' is required.");
  require_presence(graph_rules, kGraphInvariants, "Graph rule '%s' is required.");
  for (const Frozen& number : kGraphNumbers) {
    require_presence(graph_rules, {number.field}, "Graph rule '%s' is required.");
  }
  const ContentPlace ranges = graph_rules["node_ranges"];
  if (!ranges.must_be_object("invalid_structure", "Node ranges must be an object.")) return;
  check_node_ranges(ranges, std::string(exploration_type));
  for (const Frozen& number : kGraphNumbers) {
    graph_rules.require({number.field}, Is::not_negative, "invalid_value",
                        "Graph numeric rules must be non-negative integers.");
    // Compared only if it is an integer; anything else has had its fault already. A
    // branch_count_minimum of 2 is reported at that very field, and the message names the expected
    // 1.
    if ((*graph_rules)[number.field].is_int() && differs(*graph_rules, number)) {
      graph_rules[number.field].fault(
          "invalid_value", "Graph rule must match the frozen Phase 5 value %d.", {number.value});
    }
  }
  // Being present is not enough: a bundle cannot switch one of these off by setting it to false.
  graph_rules.require(kGraphInvariants, Is::yes, "invalid_value",
                      "Frozen graph invariants must be explicitly true.");
  // Both numbers must match, 2 and 5, and a missing one counts as different. There is one fault
  // for the pair, placed at the graph rules as a whole.
  if (exploration_type == "dungeon" && differs(*graph_rules, kRecoveryFloors)) {
    graph_rules.fault("invalid_value",
                      "C-grade dungeons must guarantee a recovery room on floors 2 through 5.");
  }
}
