/*
 * Holds the frozen values that the dungeons of the second and third chapter must match, one
 * contract for each chapter. The checks read them through a shared constant reference and compare
 * content with them member by member; nothing is calculated from them here. A change of a number
 * in the content therefore needs the same change here, along with any message that spells the
 * number out.
 */
#include "services/content_checks/campaign_dungeon_contract.h"

#include "services/campaign/chapter3_state.h"
#include "services/documents/chapter_context.h"

// Pairs each dungeon id with the first day on which it opens, 8 and 9. The order matters, because
// the check of the day takes the second pair for every id that is not the first. The upper
// artifact limit of SIZE_MAX means that only the lower limit of six has an effect. Faults in the
// entry and in the floor sizes are placed on the nested object, since blames_fields is true.
const CampaignDungeonContract& CampaignDungeonContract::second_chapter() {
  // Built on the first call and kept for the rest of the program. The object is never deleted, so
  // the reference stays valid even while other static objects are destroyed at exit. The named
  // initializers must stay in the order in which the struct declares its fields, or the code does
  // not compile.
  static const auto& contract = *new CampaignDungeonContract{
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

// Stricter than the second chapter: the room pools must be an object too, the graph rules also fix
// battle wins before the boss, and equal artifact limits demand exactly four. The dungeons open on
// days 15 and 16. With blames_fields false, faults in the entry and in the floor sizes are placed
// on the dungeon as a whole.
const CampaignDungeonContract& CampaignDungeonContract::third_chapter() {
  // The shares in each quality table add up to 10000: 5500 + 4500 + 0 for normal equipment and 0 +
  // 4000 + 6000 for the boss. Raising one share means lowering another. Gold ranges and quality
  // tables are compared as whole values, so a single wrong share is reported at the name of its
  // table.
  static const auto& contract = *new CampaignDungeonContract{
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
