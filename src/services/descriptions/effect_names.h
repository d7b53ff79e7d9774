#pragma once

#include <span>
#include <string>
#include <string_view>

#include "services/text/attribute_names.h"

// What the words of the rules are called before a player. All texts here are keys.
struct EffectNames {
  struct Name {
    std::string_view id;
    const char* text;
  };
  using Names = std::span<const Name>;

  // The text of an id; nothing when the list has none.
  static std::string find(Names names, std::string_view id);
  // The same where something has to be said: the general text stands in for a name, or the id
  // itself where there is no such text. The log tells authors which name is missing.
  static std::string name(Names names, std::string_view id, const char* general = nullptr);

  static constexpr char kAttack[] = "text_code_equipment_attack";
  static constexpr char kDefense[] = "text_code_equipment_defense";
  static constexpr char kPhysicalDamage[] = "text_code_equipment_physical_damage";
  static constexpr char kBleedDamage[] = "text_code_equipment_bleed_damage";

  // Stats, in the order in which they are shown.
  static constexpr Name LABELS[] = {
      {"might", AttributeNames::kMight},
      {"dexterity", AttributeNames::kDexterity},
      {"constitution", AttributeNames::kConstitution},
      {"willpower", AttributeNames::kWillpower},
      {"weapon_attack", kAttack},
      {"attack", kAttack},
      {"normal_attack_bonus", "text_code_equipment_normal_attack_bonus"},
      {"max_hp", "text_code_equipment_max_hp"},
      {"max_hp_bonus_bp", "text_code_equipment_max_hp_bonus"},
      {"defense", kDefense},
      {"critical_rate_bp", "text_code_equipment_critical_rate"},
      {"critical_damage_bp", "text_code_equipment_critical_damage"},
      {"status_resistance_bp", "text_code_equipment_status_resistance"},
      {"extra_speed_bp", "text_code_equipment_extra_speed"},
      {"damage_bonus_bp", "text_code_equipment_damage_bonus"},
      {"physical_damage_bonus_bp", kPhysicalDamage},
      {"magic_damage_bonus_bp", "text_code_equipment_magic_damage"},
      {"bleed_damage_bonus_bp", kBleedDamage},
      {"healing_bonus_bp", "text_code_equipment_healing_bonus"},
      {"summon_health_bonus_bp", "text_code_equipment_summon_health"},
      {"summon_damage_bonus_bp", "text_code_equipment_summon_damage"},
      {"defense_ignore", "text_code_equipment_defense_ignore"},
  };

  static constexpr Name SLOTS[] = {
      {"weapon", "text_code_equipment_slot_weapon"},
      {"armor", "text_code_equipment_slot_armor"},
      {"necklace", "text_code_equipment_slot_necklace"},
      {"ring", "text_code_equipment_slot_ring"},
  };

  static constexpr Name QUALITIES[] = {
      {"common", "text_code_equipment_common"},
      {"uncommon", "text_code_equipment_uncommon"},
      {"rare", "text_code_equipment_rare"},
  };

  // Whom a skill is aimed at.
  static constexpr Name TARGETS[] = {
      {"self", "text_code_target_self"},
      {"none", "text_code_target_none"},
      {"enemy_exposed", "text_code_target_enemy_exposed"},
      {"enemy_exposed_row", "text_code_target_enemy_exposed_row"},
      {"enemy_exposed_lowest_hp_ratio", "text_code_target_enemy_exposed_lowest_hp_ratio"},
      {"enemy_any", "text_code_target_enemy_any"},
      {"enemy_any_lowest_hp", "text_code_target_enemy_any_lowest_hp"},
      {"enemy_protected_lowest_hp", "text_code_target_enemy_protected_lowest_hp"},
      {"enemy_protected_lowest_hp_else_exposed",
       "text_code_target_enemy_protected_lowest_hp_else_exposed"},
      {"enemy_special_intent_highest_action_bar",
       "text_code_target_enemy_special_intent_highest_action_bar"},
      {"enemy_back_lowest_hp_ratio", "text_code_target_enemy_back_lowest_hp_ratio"},
      {"enemy_highest_action_bar", "text_code_target_enemy_highest_action_bar"},
      {"enemy_middle_or_back_highest_action_bar",
       "text_code_target_enemy_middle_or_back_highest_action_bar"},
      {"enemy_last_row", "text_code_target_enemy_last_row"},
      {"enemy_prince", "text_code_target_enemy_prince"},
      {"all_allies", "text_code_target_all_allies"},
      {"ally_lowest_health", "text_code_target_ally_lowest_health"},
      {"ally_bleed_threshold", "text_code_target_ally_bleed_threshold"},
  };

  // Moments for which a skill can wait.
  static constexpr Name TRIGGER_FLAGS[] = {
      {"incoming_physical_direct_before_next_action", "text_code_flag_incoming_physical"},
      {"incoming_direct_before_next_action", "text_code_flag_incoming_direct"},
      {"current_target_defense_intent", "text_code_flag_target_defends"},
      {"enemy_hp_below_25_exists", "text_code_flag_enemy_below_quarter"},
      {"protected_enemy_exists", "text_code_flag_enemy_protected"},
      {"current_target_weakness", "text_code_flag_target_weak"},
      {"enemy_special_intent_exists", "text_code_flag_enemy_special"},
      {"legal_empty_slot_and_below_summon_limit", "text_code_flag_room_for_summon"},
      {"enemy_back_exists", "text_code_flag_enemy_back"},
      {"self_first_action", "text_code_flag_first_action"},
      {"other_living_beast_and_skill_unused", "text_code_flag_other_beast"},
      {"enemy_middle_or_back_exists", "text_code_flag_enemy_middle_or_back"},
      {"legal_empty_slot_and_no_owned_summon", "text_code_flag_room_without_summon"},
      {"two_other_living_goblins_and_skill_unused", "text_code_flag_two_goblins"},
      {"self_first_action_and_skill_unused", "text_code_flag_first_action_unused"},
      {"captain_alive_and_self_hp_below_50", "text_code_flag_captain_and_wounded"},
      {"prince_weakness", "text_code_flag_prince_weak"},
      {"two_imperial_followers_and_skill_unused", "text_code_flag_two_soldiers"},
  };

  // Stats that only formulas and conditions ask for.
  static constexpr Name FORMULA_STATS[] = {
      {"physical_raw_damage", "text_code_formula_physical_raw_damage"},
      {"attack", kAttack},
      {"target_max_hp", "text_code_formula_target_max_hp"},
      {"constitution", AttributeNames::kConstitution},
      {"willpower", AttributeNames::kWillpower},
      {"might", AttributeNames::kMight},
      {"self_hp_ratio_bp", "text_code_formula_self_hp_ratio"},
      {"self_bleed_stacks", "text_code_formula_self_bleed_stacks"},
      {"current_target_bleed_stacks", "text_code_formula_target_bleed_stacks"},
      {"enemy_count", "text_code_formula_enemy_count"},
      {"exposed_enemy_count", "text_code_formula_exposed_enemy_count"},
      {"ally_non_summon_max_bleed_stacks", "text_code_formula_ally_bleed_stacks"},
      {"ally_non_summon_lowest_hp_ratio_bp", "text_code_formula_ally_hp_ratio"},
      {"prince_hp_ratio_bp", "text_code_formula_prince_hp_ratio"},
  };

  static constexpr Name STATUSES[] = {
      {"bleed", "text_code_status_bleed"},
      {"weak", "text_code_status_weak"},
      {"weakness", "text_code_status_weak"},
      {"stun", "text_code_status_stun"},
  };
  static constexpr Name ROWS[] = {
      {"front", "text_code_row_front"},
      {"middle", "text_code_row_middle"},
      {"back", "text_code_row_back"},
  };
  static constexpr Name COLUMNS[] = {
      {"left", "text_code_column_left"},
      {"center", "text_code_column_center"},
      {"right", "text_code_column_right"},
  };
  static constexpr char kSummon[] = "text_code_tag_summon";
  static constexpr Name TAGS[] = {
      {"summon", kSummon},
      {"minion", "text_code_tag_minion"},
      {"boss", "text_code_tag_boss"},
  };

  // What is said of something that has no name of its own.
  static constexpr char kSomeStat[] = "text_code_general_stat";
  static constexpr char kSomeCondition[] = "text_code_general_condition";
  static constexpr char kSomeTarget[] = "text_code_general_target";
  static constexpr char kSomebody[] = "text_code_general_somebody";
  static constexpr char kSomeStatus[] = "text_code_general_status";
  static constexpr char kSomeSkill[] = "text_code_general_skill";
  static constexpr char kSomeEffect[] = "text_code_general_effect";
};
