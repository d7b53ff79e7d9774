/*
 * Compares an authored dungeon of chapter 2 or 3 with the fixed contract of its chapter and
 * reports what differs. The two contracts hold the values and messages in which the chapters
 * differ, and `check_dungeon` runs the same checks over either. Nothing is returned: faults are
 * recorded through the `ContentPlace` at which they are found. Checking goes on after a fault, so
 * that one pass shows as many as possible, but it stops when a field that the later checks look
 * into is not an object.
 */
#include "services/content/campaign_dungeon_checks.h"

#include "services/campaign/chapter3_state.h"
#include "services/campaign/chapter_context.h"
#include "services/content/expedition_checks.h"
#include "services/floors/floor_rules.h"

namespace {

using std::string_view;

constexpr int64_t kFloors = 6;
// Compared for equality, so a smaller budget is a fault just as a larger one is.
constexpr int64_t kBenefitRooms = 2;  // on one floor
constexpr size_t kEndpointPassives = 6;
// Fields of `graph_rules`. Each is required on its own, so two missing roles give two faults.
constexpr WordList kRoomRoles = {"entry_room_id", "exit_room_id", "preparation_room_id",
                                 "boss_room_id", "early_growth_room_id"};

// What is said of the faults of one chapter's dungeons.
struct Messages {
  // These views own no text. They point to the literals in the contracts below, which last as long
  // as the program.
  string_view unknown_dungeon;
  string_view no_object;
  string_view wrong_frame;
  string_view wrong_pools;
  string_view empty_pool;
  string_view wrong_entry;
  string_view wrong_unlock;
  string_view missing_role;
  string_view wrong_budget;
  string_view wrong_scaling;
  string_view wrong_endpoint;
  string_view wrong_reward;
};

// What the dungeons of a chapter have in common. No bundle may change it.
struct Contract {
  // The order matters: `check_entry` takes the second day for an id that is not the first.
  std::pair<string_view, int64_t> dungeons[2];  // id and the day from which it can be entered
  // The order decides which fault is seen, because `check_dungeon` stops at the first field that
  // is not an object.
  WordList objects;                             // the fields that must be objects, in this order
  string_view grade;
  int64_t entry_time;
  string_view guild;
  // Tested with `holds`, so `graph_rules` may have further members, such as the room roles.
  // `scaling` and `reward_rules` are tested member by member with `check_frozen`.
  Value graph_rules;
  Value scaling;
  // Both bounds are inclusive. Chapter 2 takes six or more, with SIZE_MAX standing for no upper
  // bound, and chapter 3 takes exactly four.
  size_t fewest_artifacts;
  size_t most_artifacts;
  Value reward_rules;
  bool blames_fields;  // for their contents, and not the dungeon as a whole
  Messages messages;
};

// Built at the first call and deliberately never deleted, so the reference stays valid until the
// program ends, even while other static objects are being destroyed.
const Contract& second_chapter() {
  static const auto& contract = *new Contract{
      .dungeons = {{ChapterContext::CHAPTER2_DUNGEONS[0].first, 8},
                   {ChapterContext::CHAPTER2_DUNGEONS[1].first, 9}},
      .objects = {"entry", "graph_rules", "reward_rules", "floor_budget_v2", "special_rooms",
                  "scaling", "unlock", "withdraw_rules", "defeat_rules"},
      .grade = "b",
      .entry_time = 8,
      .guild = "map_ch2_guild",
      .graph_rules = Object{{"maximum_degree", 3}},
      .scaling = Object{{"policy", "ch2_boss_identity_before_per_floor"},
                        {"max_hp_start_bp", 10000},
                        {"attack_start_bp", 10000},
                        {"agility_start_bp", 10000},
                        {"max_hp_step_bp", 1800},
                        {"attack_step_bp", 1200},
                        {"agility_step_bp", 200},
                        {"defense_every_floors", 3}},
      .fewest_artifacts = 6,
      .most_artifacts = SIZE_MAX,
      .reward_rules = Object{{"ordinary_victory_xp_bp", 13000},
                             {"elite_victory_xp_bp", 12500},
                             {"boss_gold", 80},
                             {"boss_equipment_count", 1}},
      .blames_fields = true,
      .messages = {
          .unknown_dungeon = "Only the two authored Chapter2 dungeons are implemented.",
          .no_object = "Chapter2 dungeon field must be an object.",
          .wrong_frame = "Chapter2 requires a finite six-floor B dungeon costing eight time.",
          .wrong_pools = "Chapter2 has six pools and no infinite pool.",
          .empty_pool = "Each authored floor needs a nonempty room pool.",
          .wrong_entry =
              "Guild admission shares the exploration day and must finish pending-day flow.",
          .wrong_unlock = "Dungeon unlock date differs from the authored contract.",
          .missing_role = "Graph roles must refer to real room IDs.",
          .wrong_budget = "Chapter2 degree/benefit budgets are three/two.",
          .wrong_scaling = "Chapter2 scaling differs from its authored policy.",
          .wrong_endpoint =
              "Boss, six endpoint passives and at least six artifact candidates must be explicit.",
          .wrong_reward = "Chapter2 reward differs from the authored contract."}};
  return contract;
}

// Stricter than the second chapter: the pools must be an object, the battle wins before the boss
// are fixed, and so are gold and equipment quality. Ranges are compared whole, so `ordinary_gold`
// must be exactly 22 and 30, in that order. Faults in the floor bounds and the entry are put on
// the dungeon itself.
const Contract& third_chapter() {
  static const auto& contract = *new Contract{
      .dungeons = {{Chapter3State::DUNGEONS[0].first, 15}, {Chapter3State::DUNGEONS[1].first, 16}},
      .objects = {"entry", "graph_rules", "reward_rules", "floor_budget_v2", "special_rooms",
                  "scaling", "unlock", "withdraw_rules", "defeat_rules", "room_pools_by_depth"},
      .grade = "a",
      .entry_time = 10,
      .guild = "map_ch3_guild",
      .graph_rules = Object{{"maximum_degree", 3},
                            {"minimum_battle_wins_before_boss", 3},
                            {"maximum_elite_wins_before_boss", 2}},
      .scaling = Object{{"policy", "ch3_boss_identity_before_per_floor"},
                        {"max_hp_start_bp", 10000},
                        {"attack_start_bp", 10000},
                        {"agility_start_bp", 10000},
                        {"max_hp_step_bp", 1400},
                        {"attack_step_bp", 800},
                        {"agility_step_bp", 200},
                        {"defense_every_floors", 3},
                        {"boss_including_adds_and_summons", "identity"}},
      .fewest_artifacts = 4,
      .most_artifacts = 4,
      .reward_rules = Object{{"ordinary_victory_xp_bp", 10000},
                             {"elite_victory_xp_bp", 10000},
                             {"boss_gold", 100},
                             {"boss_equipment_count", 1},
                             {"ordinary_gold", Value::array({22, 30})},
                             {"elite_gold", Value::array({42, 58})},
                             {"normal_equipment_quality_bp",
                              Object{{"common", 5500}, {"uncommon", 4500}, {"rare", 0}}},
                             {"boss_equipment_quality_bp",
                              Object{{"common", 0}, {"uncommon", 4000}, {"rare", 6000}}}},
      .blames_fields = false,
      .messages = {
          .unknown_dungeon = "Only the two authored Chapter3 dungeons are supported.",
          .no_object = "Chapter3 dungeon field must be an object.",
          .wrong_frame = "Chapter3 requires a finite six-floor A dungeon costing ten time.",
          .wrong_pools = "Chapter3 has six pools and no infinite pool.",
          .empty_pool = "Every floor needs a nonempty room pool.",
          .wrong_entry = "Chapter3 guild admission must share the exploration day and finish "
                         "pending-day flow.",
          .wrong_unlock = "Chapter3 unlock day differs from its authored contract.",
          .missing_role = "Room roles require real IDs.",
          .wrong_budget = "Chapter3 graph and battle budgets differ from the authored contract.",
          .wrong_scaling = "Chapter3 scaling differs from its authored policy.",
          .wrong_endpoint =
              "Chapter3 requires a Boss, six passives and four authored A candidates.",
          .wrong_reward = "Chapter3 reward differs from its authored contract."}};
  return contract;
}

// True when each frozen member has an equal one in the object. Further members of the object do
// not count: with `maximum_degree` 3 frozen, rules that also name rooms still pass. The answer
// does not tell which member differs, so callers report one fault for the whole group.
bool holds(const Value& object, const Value& frozen) {
  const Members members = frozen.members();
  return std::all_of(members.begin(), members.end(),
                     [&](const Member& member) { return object[member.name()] == member.value(); });
}

// Reports each member that is not exactly as it is frozen.
void check_frozen(const ContentPlace& object, const Value& frozen, string_view code,
                  string_view message) {
  // Unlike `holds`, this puts a fault on the member itself. Two wrong numbers give two faults with
  // the same code and message at different places. Members that are not frozen go unnoticed.
  for (const auto& [name, value] : frozen.members()) {
    if ((*object)[name] != value) object[name].fault(code, message);
  }
}

// Six floors, each with rooms to draw from and a size that the generator accepts.
void check_floors(const ContentPlace& dungeon, const Contract& chapter) {
  const ContentPlace graph_rules = dungeon["graph_rules"];
  const Value pools = (*dungeon)["room_pools_by_depth"];
  // The mere presence of `infinite_room_pool` is a fault, whatever it contains.
  if (pools.size() != kFloors || dungeon->has("infinite_room_pool")) {
    dungeon.fault("invalid_depth_pool", chapter.messages.wrong_pools);
  }
  // The pools are keyed by the floor as text, from "1" to "6". The count above is not enough
  // alone: six pools keyed "0" to "5" pass it, and the missing "6" is found here.
  for (int64_t floor = 1; floor <= kFloors; ++floor) {
    if (pools[std::to_string(floor)].empty()) {
      dungeon.fault("missing_depth_pool", chapter.messages.empty_pool);
    }
    // The bounds come from `FloorRules` and are not worked out again here, so that the check
    // cannot drift away from it. Its own error becomes the message, and the fixed text serves when
    // it gives none.
    const Value bounds =
        FloorRules::_node_count_bounds("dungeon", dungeon->text("id"), floor, *graph_rules);
    if (bounds.flag("ok")) continue;
    (chapter.blames_fields ? graph_rules : dungeon)
        .fault("invalid_graph_range", bounds.text_or("error", "Invalid floor range."));
  }
}

// The guild lets in from a certain day on, once a day, and even when that ends the day.
void check_entry(const ContentPlace& dungeon, const Contract& chapter) {
  const ContentPlace entry = dungeon["entry"];
  const Value frozen = Object{{"location_id", chapter.guild},
                              {"minimum_time", chapter.entry_time},
                              {"shared_daily_flag", "explored_today"},
                              {"pending_day_end_continues", true}};
  // The guild is named twice, as `location_id` within the entry and as `entry_location_id` on the
  // dungeon. Both must match, and one fault stands for either.
  if (!holds(*entry, frozen) || dungeon->text("entry_location_id") != chapter.guild) {
    (chapter.blames_fields ? entry : dungeon).fault("invalid_entry", chapter.messages.wrong_entry);
  }
  const auto& [first, second] = chapter.dungeons;
  // In chapter 2 the first dungeon needs day 8 and the other day 9. An unknown id is measured by
  // the second day as well, having already been reported by `check_dungeon`.
  const int64_t day = dungeon->text("id") == first.first ? first.second : second.second;
  if ((*dungeon)["unlock"]["minimum_day"] != day) {
    dungeon.fault("invalid_unlock", chapter.messages.wrong_unlock);
  }
}

void check_rooms(const ContentPlace& dungeon, const Contract& chapter) {
  const ContentPlace graph_rules = dungeon["graph_rules"];
  const Value budget = (*dungeon)["floor_budget_v2"];
  for (const string_view role : kRoomRoles) {
    graph_rules.require({role}, Is::filled_text, "missing_room_role",
                        chapter.messages.missing_role);
  }
  // The degree and battle limits are in `graph_rules` and the benefit rooms in `floor_budget_v2`,
  // yet they share one fault, which is put on the dungeon in both chapters.
  if (!holds(*graph_rules, chapter.graph_rules) ||
      budget["maximum_benefit_rooms"] != kBenefitRooms) {
    dungeon.fault("invalid_graph_budget", chapter.messages.wrong_budget);
  }
  // Each room is tested by itself, so a budget without either gives two faults.
  for (const string_view room : {"standard_recovery_room_id", "neutral_room_id"}) {
    if (!budget.text(room).empty()) continue;
    dungeon.fault("missing_budget_room", "Recovery and neutral rooms must be explicit.");
  }
  ExpeditionChecks::_validate_phase5_special_rooms(dungeon["special_rooms"], "dungeon");
}

void check_endpoint(const ContentPlace& dungeon, const Contract& chapter) {
  // With five artifacts both chapters fail: chapter 2 needs at least six and chapter 3 no more
  // than four. The boss, the passives and the artifacts share one fault, whose message names all
  // three.
  const size_t artifacts = (*dungeon)["artifact_end_pool"].size();
  if (dungeon->text("boss_encounter_id").empty() ||
      (*dungeon)["endpoint_passive_pool"].size() != kEndpointPassives ||
      artifacts < chapter.fewest_artifacts || artifacts > chapter.most_artifacts) {
    dungeon.fault("invalid_endpoint", chapter.messages.wrong_endpoint);
  }
}

void check_dungeon(const ContentPlace& dungeon, const Contract& chapter) {
  const std::string& id = dungeon->text("id");
  // An unknown id does not end the checks, so its author also learns what else differs.
  if (id != chapter.dungeons[0].first && id != chapter.dungeons[1].first) {
    dungeon.fault("invalid_dungeon", chapter.messages.unknown_dungeon);
  }
  // The checks below read members of these fields and would bury the real cause under faults that
  // follow from it. If `entry` and `scaling` are both wrong, only `entry` is reported until it is
  // mended.
  for (const string_view field : chapter.objects) {
    if ((*dungeon)[field].is_object()) continue;
    dungeon[field].fault("invalid_structure", chapter.messages.no_object);
    return;
  }
  // These fields lie on the dungeon itself and give one fault together. `entry_time` is used here
  // for the cost and in `check_entry` for the minimum time, so the two cannot differ: both are 8
  // in chapter 2 and 10 in chapter 3.
  const Value frame = Object{{"grade", chapter.grade},
                             {"exploration_type", "dungeon"},
                             {"allow_infinite", false},
                             {"endpoint_depth", kFloors},
                             {"entry_time_cost", chapter.entry_time}};
  if (!holds(*dungeon, frame)) dungeon.fault("invalid_dungeon", chapter.messages.wrong_frame);
  check_floors(dungeon, chapter);
  check_entry(dungeon, chapter);
  check_rooms(dungeon, chapter);
  check_frozen(dungeon["scaling"], chapter.scaling, "invalid_scaling",
               chapter.messages.wrong_scaling);
  check_endpoint(dungeon, chapter);
  check_frozen(dungeon["reward_rules"], chapter.reward_rules, "invalid_reward",
               chapter.messages.wrong_reward);
}

}  // namespace

void CampaignDungeonChecks::_validate_chapter2_dungeon(const ContentPlace& dungeon) {
  check_dungeon(dungeon, second_chapter());
}

void CampaignDungeonChecks::_validate_chapter3_dungeon(const ContentPlace& dungeon) {
  check_dungeon(dungeon, third_chapter());
}
