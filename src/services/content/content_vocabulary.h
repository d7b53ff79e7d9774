#pragma once

#include <string_view>

#include "services/content/word_list.h"

// The words that the content may use, and what the names of its fields say about their values.
struct ContentVocabulary {
  static constexpr int CONTENT_SCHEMA_VERSION = 2;

  // Wherever categories are walked, they come in this order.
  static constexpr WordList REQUIRED_CATEGORIES = {
      "artifacts", "dungeons", "encounters", "equipment", "events",  "maps",
      "rooms",     "services", "skills",     "units",     "upgrades"};
  // How the ids of a category begin. None of these is the beginning of another.
  struct Prefix {
    std::string_view category;
    std::string_view prefix;
  };
  static constexpr Prefix CATEGORY_PREFIXES[] = {
      {"artifacts", "artifact_"},  {"dungeons", "dungeon_"}, {"encounters", "encounter_"},
      {"equipment", "equipment_"}, {"events", "event_"},     {"maps", "map_"},
      {"rooms", "room_"},          {"services", "service_"}, {"skills", "skill_"},
      {"units", "unit_"},          {"upgrades", "upgrade_"}};
  static std::string_view category_prefix(std::string_view category);
  // The category that an id's beginning names, or "".
  static std::string_view _category_for_id(std::string_view id);

  // What each definition of a category must carry, whatever its value.
  static constexpr NamedWords CATEGORY_REQUIRED_FIELDS[] = {
      {"artifacts", {"rarity", "selection_weight", "effects"}},
      {"dungeons",
       {"grade", "entry_time_cost", "endpoint_depth", "room_pools_by_depth", "boss_encounter_id",
        "endpoint_passive_pool", "equipment_reward_pool", "scaling_table", "special_event_pool"}},
      {"encounters", {"battle_kind", "victory_xp", "members", "phase_rules"}},
      {"equipment",
       {"equipment_slot", "rarity", "selection_weight", "integer_modifiers", "unique_per_run",
        "effects"}},
      {"events",
       {"interaction_type", "location_id", "priority", "weight", "once_per_run", "chain_id",
        "chain_step", "trigger_conditions", "expiry_conditions", "arrival_auto_trigger",
        "choices"}},
      {"maps",
       {"map_kind", "travel_edges", "arrival_random_ids", "side_quest_ids", "mandatory_event_ids",
        "service_ids"}},
      {"rooms",
       {"room_kind", "depth_minimum", "depth_maximum", "selection_weight", "encounter_pool",
        "reward_pool"}},
      {"services",
       {"service_kind", "location_id", "availability_conditions", "time_cost", "gold_cost",
        "price_formula", "usage_limit", "effects"}},
      {"skills",
       {"type", "trigger_rule", "cooldown_actions", "priority_default", "target_rule",
        "damage_formula", "can_crit", "damage_type", "defense_ignore", "status_effects",
        "battle_effects", "summon_unit_id", "summon_limit", "reaction", "reaction_priority",
        "phase_minimum", "effects"}},
      {"units",
       {"faction", "tags", "boss_tag", "max_hp", "attack", "defense", "agility", "might",
        "constitution", "willpower", "crit_rate", "status_resistance", "normal_attack_rule",
        "normal_attack_damage_type", "normal_attack_can_crit", "skill_priority", "passives",
        "phase_rules", "default_slot"}},
      {"upgrades",
       {"rarity", "selection_weight", "max_level", "unique_per_run", "eligibility_conditions",
        "effects"}},
  };
  // What its `determinism` must say.
  static constexpr NamedWords DETERMINISM_REQUIRED_FIELDS[] = {
      {"artifacts", {"effect_order"}},
      {"dungeons", {"layout_generation", "generated_before_display"}},
      {"encounters", {"member_order", "formation_repair"}},
      {"equipment", {"modifier_order"}},
      {"events", {"generation", "candidate_order", "rng_stream"}},
      {"maps", {"route_tie_break"}},
      {"rooms", {"pool_order", "generation"}},
      {"services", {"offer_order", "generated_before_display"}},
      {"skills", {"target_tie_break", "effect_order", "snapshot_targets"}},
      {"units", {"initial_action_bar_bp", "skill_scan", "intent_generation"}},
      {"upgrades", {"candidate_order", "generation"}},
  };

  // The words that a field may hold, wherever it stands.
  static constexpr NamedWords ENUM_VALUES[] = {
      {"special_group", {"trade", "gamble", "encounter", "reward"}},
      {"interaction_type", {"arrival_random", "side_quest", "mandatory"}},
      {"candidate_order", {"stable_id"}},
      {"coverage", {"formal", "extension"}},
      {"effect_order", {"array_order"}},
      {"equipment_slot", {"weapon", "armor", "necklace", "ring"}},
      {"faction", {"player", "ally", "enemy"}},
      {"formation_repair", {"forbidden", "fixed_order"}},
      {"generation", {"pre_display_saved", "fixed"}},
      {"exploration_type", {"wilderness", "dungeon"}},
      {"intent_generation", {"fixed_priority"}},
      {"layout_generation", {"fixed_sequence", "generated_and_saved"}},
      {"member_order", {"stable_instance_id"}},
      {"modifier_order", {"stable_key"}},
      {"offer_order", {"stable_id"}},
      {"pool_order", {"stable_id"}},
      {"route_tie_break", {"stable_id"}},
      {"rarity", {"common", "uncommon", "rare", "miracle"}},
      {"rng_stream",
       {"event", "attribute_check", "exploration", "reward", "upgrade", "battle", "shop",
        "exploration_layout", "exploration_room_content", "exploration_special_slot",
        "exploration_encounter", "exploration_reward", "level_up"}},
      {"room_kind",
       {"entry", "empty", "combat", "normal_combat", "elite", "event", "recovery", "equipment",
        "skill_special", "partner_special", "longline_special", "stairs", "boss", "deeper_exit",
        "preparation"}},
      {"danger", {"safe", "low", "normal", "high", "boss"}},
      {"special_kind", {"partner", "longline", "skill"}},
      {"rounding_mode", {"floor_at_rule_endpoint"}},
      {"skill_scan", {"priority_order"}},
      {"target_rule",
       {"none", "self", "all_allies", "ally_lowest_health", "ally_bleed_threshold", "enemy_exposed",
        "enemy_exposed_row", "enemy_any", "enemy_any_lowest_hp", "enemy_protected_lowest_hp",
        "enemy_back_lowest_hp_ratio", "enemy_protected_lowest_hp_else_exposed",
        "enemy_exposed_lowest_hp_ratio", "enemy_highest_action_bar",
        "enemy_middle_or_back_highest_action_bar", "enemy_special_intent_highest_action_bar",
        "enemy_prince", "enemy_last_row"}},
      {"target_tie_break", {"battle_rng", "stable_id"}},
  };

  // Fields that hold an id of a category, or an array of such ids.
  static constexpr NamedWords REFERENCE_FIELD_CATEGORIES[] = {
      {"artifacts",
       {"artifact_id", "artifact_ids", "artifact_pool", "artifact_end_pool", "artifact_pool_ids",
        "boss_artifact_ids", "fixed_artifact_id", "grant_artifact_id", "premium_artifact_id"}},
      {"encounters", {"battle_encounter_id", "boss_encounter_id", "encounter_id", "encounter_ids"}},
      {"dungeons", {"dungeon_id", "dungeon_ids"}},
      {"equipment",
       {"equipment_id", "equipment_ids", "common_equipment_ids", "uncommon_equipment_ids",
        "rare_equipment_ids"}},
      {"events", {"event_id", "event_ids"}},
      {"maps", {"location_id", "map_id", "map_ids"}},
      {"skills",
       {"learn_skill_id", "skill_id", "skill_ids", "fixed_skill_id", "fallback_skill_id",
        "variant_of", "variant_ids"}},
      {"rooms",
       {"room_id", "hidden_room_id", "search_room_id", "room_ids", "entry_room_id", "exit_room_id",
        "boss_room_id", "preparation_room_id", "fixed_floor_room_ids", "partner_room_ids",
        "partner_priority", "longline_room_ids", "skill_room_ids", "hearn_h2_room_id",
        "ailin_herb_room_id", "gray_wolf_room_id"}},
      {"services", {"service_id", "service_ids"}},
      {"units",
       {"summon_unit_id", "temporary_ally_unit_id", "temporary_partner_unit_id", "unit_id",
        "unit_ids"}},
      {"upgrades", {"upgrade_id", "upgrade_ids", "desperate_pack_upgrade_id"}},
  };
  // Fields whose texts, when they hold an array, are ids of a category.
  static constexpr NamedWords IMPLICIT_ARRAY_REFERENCE_CATEGORIES[] = {
      {"rooms",
       {"special_room_pool_ids", "stamina_room_ids", "room_sequence", "infinite_room_pool",
        "fixed_floor_room_ids", "partner_room_ids", "longline_room_ids", "skill_room_ids"}},
      {"upgrades", {"hidden_passive_pool", "demon_blessing_pool", "endpoint_passive_pool"}},
      {"skills", {"expedition_skill_ids", "variant_ids", "skill_priority"}},
      {"events",
       {"arrival_random_ids", "special_event_pool", "mandatory_event_ids", "side_quest_ids"}},
      {"equipment", {"equipment_reward_pool"}},
  };
  // Arrays whose order means nothing.
  static constexpr WordList STABLE_SET_ARRAY_FIELDS = {"demon_blessing_pool",
                                                       "arrival_random_ids",
                                                       "candidate_ids",
                                                       "dungeon_ranks",
                                                       "encounter_pool",
                                                       "entry_points",
                                                       "endpoint_passive_pool",
                                                       "equipment_reward_pool",
                                                       "infinite_room_pool",
                                                       "members",
                                                       "references",
                                                       "reward_pool",
                                                       "room_pool",
                                                       "fixed_floor_room_ids",
                                                       "partner_room_ids",
                                                       "longline_room_ids",
                                                       "skill_room_ids",
                                                       "artifact_pool_ids",
                                                       "artifact_pool",
                                                       "boss_artifact_ids",
                                                       "common_equipment_ids",
                                                       "uncommon_equipment_ids",
                                                       "rare_equipment_ids",
                                                       "service_ids",
                                                       "mandatory_event_ids",
                                                       "side_quest_ids",
                                                       "special_event_pool",
                                                       "tags",
                                                       "build_tags",
                                                       "attribute_tags",
                                                       "variant_ids",
                                                       "travel_edges"};

  // All that the tables above say about a field of that name, in one look-up.
  struct Field {
    const NamedWords* enum_values = nullptr;
    std::string_view refers_to;  // the category of the id or ids in it
    std::string_view lists;      // the category of the texts in it, when it is an array
    bool is_set = false;
  };
  static const Field& field(std::string_view name);

  static constexpr WordList SKILL_TYPES = {"attack", "defense",  "heal",
                                           "summon", "reaction", "control"};
  static constexpr WordList DAMAGE_TYPES = {"none", "physical", "magical"};
  static constexpr WordList BATTLE_KINDS = {"validation", "event", "wilderness",
                                            "dungeon",    "boss",  "pursuer"};
  static constexpr WordList STATUS_TYPES = {"bleed", "weakness", "stun"};
  static constexpr WordList STATUS_SNAPSHOT_STATS = {"none", "might", "willpower", "attack"};
  static constexpr WordList STATUS_REFRESH_MODES = {"none", "max"};
  static constexpr WordList REACTION_TRIGGERS = {"after_attacked", "bleed_added"};
  static constexpr WordList DUNGEON_GRADES = {"c", "b", "a", "s"};
  static constexpr WordList SERVICE_KINDS = {"rest",
                                             "switch_partner",
                                             "formation",
                                             "meal",
                                             "healing",
                                             "dungeon_unlock",
                                             "hire",
                                             "skill_training",
                                             "crystal_purification",
                                             "attribute_training",
                                             "artifact_shop",
                                             "equipment_shop",
                                             "partner_profile_upgrade",
                                             "equipment_sell",
                                             "temporary_work",
                                             "exploration_entry",
                                             "commission"};
  static constexpr WordList CHECK_TYPES = {"none", "might", "dexterity", "constitution",
                                           "willpower"};
  static constexpr WordList CHECK_DIFFICULTIES = {"none", "easy", "normal", "hard", "extreme"};
  static constexpr WordList ATTRIBUTE_TAGS = {"might", "dexterity", "constitution", "willpower"};
  static constexpr WordList POSITION_ROWS = {"front", "middle", "back"};
  static constexpr WordList POSITION_COLUMNS = {"left", "center", "right"};
  static constexpr WordList EXECUTABLE_FIELD_NAMES = {
      "callable", "method", "method_name", "script", "script_path", "scene_path", "resource_path"};
  // Whether a field of that name would hold something to be run.
  static bool names_executable(std::string_view field);
  // Whether a text leads into the game's own files or the player's.
  static bool is_file_path(std::string_view text);
  static constexpr WordList KNOWN_EFFECT_TYPES = {"add_int",  "append_unique_string", "noop",
                                                  "set_flag", "set_string",           "set_value"};

  static constexpr WordList BUILD_TAGS = {"physical",
                                          "bleed",
                                          "defense",
                                          "magic",
                                          "summon",
                                          "healing",
                                          "control",
                                          "speed",
                                          "critical",
                                          "survival",
                                          "skill_ch1_prince_royal_thrust",
                                          "skill_ch1_prince_sweep",
                                          "skill_ch1_prince_lacerate",
                                          "skill_ch1_prince_magic_bolt",
                                          "skill_ch1_prince_field_bandage",
                                          "skill_ch1_prince_deflect_counter",
                                          "skill_ch1_prince_deep_cut",
                                          "skill_ch1_prince_execute",
                                          "skill_ch1_prince_hunter_knife",
                                          "skill_ch1_prince_concussion",
                                          "skill_ch1_prince_summon_hound"};
  static constexpr WordList CHAPTER2_BUILD_TAGS = {
      "skill_ch2_prince_breach_thrust",    "skill_ch2_prince_hamstring",
      "skill_ch2_prince_piercing_javelin", "skill_ch2_prince_holy_flame",
      "skill_ch2_prince_clean_wounds",     "skill_ch2_prince_summon_stoneguard"};

  // The members that a skill's battle effect of a type may have.
  static constexpr NamedWords BATTLE_EFFECT_KEYS[] = {
      {"defense_stance",
       {"type", "reduction_bp", "charges", "physical_only", "expires_on_next_action",
        "counter_damage_formula", "counter_damage_type", "counter_can_crit"}},
      {"heal", {"type", "formula", "target_rule"}},
      {"remove_bleed", {"type", "count", "target_rule"}},
      {"remove_status", {"type", "status", "target_rule"}},
      {"grant_shield", {"type", "formula", "target_rule", "source_id"}},
      {"gain_action_bar", {"type", "amount_bp", "target_rule"}},
      {"summon", {"type", "unit_id", "count"}},
      {"timed_damage_buff",
       {"type", "target_rule", "damage_bonus_bp", "duration_actions", "once_per_battle"}},
      {"self_damage", {"type", "amount", "ignore_defense", "shield_absorbs"}},
      {"break_defense_intent", {"type"}},
      {"refresh_bleed", {"type", "duration_actions", "target_rule"}},
  };
  static constexpr WordList UNIT_PASSIVE_TYPES = {
      "pack_speed",         "low_health_damage",       "first_direct_flat_reduction",
      "group_damage",       "low_health_damage_speed", "threshold_defense_stance",
      "low_health_defense", "bleed_immunity",          "boss_status_resistance"};
  static constexpr WordList UNIT_PASSIVE_ALLOWED_KEYS = {
      "type",          "other_tag",          "speed_bonus_bp",
      "threshold_bp",  "damage_bonus_bp",    "amount",
      "charges",       "bonus_per_other_bp", "maximum_bonus_bp",
      "defense_bonus", "reduction_bp",       "status_resistance_bonus_bp",
      "inclusive"};
  static constexpr WordList EXPLORATION_EFFECT_TYPES = {
      "recover_stamina",
      "fill_stamina",
      "set_stamina_move_cost",
      "grant_dry_ration",
      "set_party_next_battle_weakness",
      "no_op",
      "noop",
      "roll_ambush",
      "add_pending_gold",
      "add_immediate_xp",
      "lose_current_hp",
      "lose_current_hp_max_bp",
      "heal_prince_bp",
      "heal_active_party_bp",
      "clear_next_battle_weakness",
      "set_next_battle_weakness",
      "set_next_battle_status_resistance_bonus_bp",
      "set_next_goblin_group_bonus_bp",
      "grant_pending_equipment",
      "grant_pending_artifact",
      "grant_pending_artifact_pool",
      "grant_pending_story_item",
      "grant_pending_herb",
      "grant_immediate_skill",
      "grant_immediate_stat",
      "advance_floor",
      "continue_deeper",
      "open_preparation",
      "complete_endpoint",
      "generate_endpoint_choices",
      "roll_equipment_or_ambush",
      "set_flag",
      "set_series_state",
      "mark_once_per_run",
      "mark_once_per_exploration"};

  // The commonest faults, for those who look for them in an answer. Checks write the codes out, so
  // that a search for a code finds its rule.
  static constexpr std::string_view ERROR_DUPLICATE_ID = "duplicate_id";
  static constexpr std::string_view ERROR_DANGLING_REFERENCE = "dangling_reference";
  static constexpr std::string_view ERROR_ILLEGAL_ENUM = "illegal_enum";
  static constexpr std::string_view ERROR_ILLEGAL_POSITION = "illegal_position";
  static constexpr std::string_view ERROR_NEGATIVE_WEIGHT = "negative_weight";
  static constexpr std::string_view ERROR_EMPTY_REWARD_POOL = "empty_reward_pool";
  static constexpr std::string_view ERROR_UNKNOWN_EFFECT = "unknown_effect";
  static constexpr std::string_view ERROR_UNREFERENCED_FORMAL = "unreferenced_formal_content";
  static constexpr std::string_view ERROR_UNREACHABLE_CONTENT = "unreachable_content";
  static constexpr std::string_view ERROR_MISSING_REQUIRED_FIELD = "missing_required_field";
  static constexpr std::string_view ERROR_DUPLICATE_STABLE_CANDIDATE = "duplicate_stable_candidate";
};
