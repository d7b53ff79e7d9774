/*
 * Holds the field names that content may use and those it can't do without, and guesses which one
 * a misspelt name stands for. Both tables are written as plain strings and split into lists by
 * kind when first asked for; the allowed ones are then joined with the fields that the content
 * vocabulary gives each category. Callers get references to these lists, or to a shared empty one
 * for a kind without an entry. The guess is made by counting slips against each name of a list.
 */
#include "check_content/lint/known_fields.h"

#include <algorithm>
#include <functional>
#include <map>
#include <numeric>
#include <span>
#include <utility>

#include "services/content/content_vocabulary.h"
#include "services/text/text_tools.h"

namespace {

// What a definition may have beside the fields that each of its category must have, and after that
// all that a thing within it may have. The effects of an answer are one kind, whatever brings them
// about. Modifiers, battle effects, passives and whatever else a check of its own holds to its
// fields isn't here.
struct Kind {
  // A family such as 'rooms', a part within it such as 'rooms.options', or in kNeeds also a type,
  // as in 'rooms.effects.set_flag'. It must match the name that the walk over the content puts
  // together, or the row has no effect.
  std::string_view name;
  // Names with one space between them. Where a row runs over several literals, each but the last
  // must end in a space: the compiler joins them, and 'quest_only' and 'starting_pool_enabled'
  // would otherwise become one unknown name.
  std::string_view fields;
};
// A row for a category lists only what comes on top of its required and common fields, while a row
// for a part must be complete, since nothing is added to it later. A part without a row isn't
// checked for unknown names at all, so adding a first row for one makes every field left out of it
// a fault.
constexpr Kind kKinds[] = {
    {"artifacts",
     "acquisition acquisition_status acquisition_tier attribute_tags build_tags combat_modifiers "
     "integer_modifiers mechanism_tags minimum_chapter precombat_scaling quest_only "
     "starting_pool_enabled"},
    {"dungeons",
     "allow_infinite artifact_end_pool boss_rewards defeat_rules demon_blessing_pool entry "
     "entry_location_id exploration_type fixed_floor_room_ids floor_budget_v2 graph_rules "
     "hidden_room_id infinite_room_pool post_stage5_scaling reward_rules room_category_weights "
     "room_ids scaling search_room_id special_room_pool_ids special_rooms stamina_room_ids unlock "
     "withdraw_rules"},
    {"dungeons.graph_rules",
     "backtracking boss_floor_index boss_room_id branch_count_minimum branch_length_maximum "
     "branch_length_minimum connected coordinate_spacing early_growth_room_id entry_room_id "
     "exit_room_id fixed_floor_room_ids generate_complete_floor_before_display "
     "integer_coordinates main_path_unresolved_maximum main_path_unresolved_minimum "
     "maximum_degree maximum_elite_wins_before_boss minimum_battle_wins_before_boss "
     "node_count_by_floor node_count_range node_ranges preparation_room_id "
     "recovery_required_floor_maximum recovery_required_floor_minimum structural_rooms "
     "unique_edge_ids unique_node_ids"},
    {"dungeons.room_category_weights",
     "floors_1_2 floors_3_5 infinite stage_0 stage_1 stage_2_plus"},
    {"encounters", "restore_prebattle_hp_all_outcomes solo_prince"},
    {"equipment",
     "acquisition_band acquisition_minimum_floor acquisition_pools attribute_tags build_tags "
     "combat_modifiers endpoint_only introduced_in_refinement shop_minimum_day shop_price"},
    {"events", "lead_text_id"},
    {"events.choices",
     "battle_encounter_id battle_mode check_difficulty check_type close_chain_on_failure "
     "counts_as_completed_event encounter_ids failure_effects failure_text_id gold_cost id "
     "required_dungeon_unlocked result_text_id success_effects success_text_id text_id time_cost"},
    {"rooms",
     "availability_conditions benefit_room boss_fixed_no_stage_scaling chapter2_dialogue_root "
     "chapter3_dialogue_root counts_toward_elite_cap danger effects exploration_type "
     "fixed_battle_no_stage_scaling hidden_passive_pool hidden_reward_room learn_skill_id "
     "once_per_exploration once_per_run options preview_text_id quest_key resolution "
     "reward_categories reward_profile scenes special_group special_kind special_room_kind "
     "special_schedule_only stamina_kind story_item_id temporary_ally_locked_slot "
     "temporary_ally_unit_id"},
    {"rooms.scenes", "condition encounter_id options text_id"},
    {"rooms.options",
     "battle_encounter_id check_difficulty check_type claim_hidden_reward defeat_effects "
     "defeat_text_id failure_text_id gold_cost id minimum_current_hp result_text_id "
     "room_failure_effects room_success_effects search_profile success_text_id text_id time_cost "
     "victory_effects victory_text_id"},
    {"rooms.effects",
     "amount amount_bp artifact_id chance_bp encounter_ids encounter_pool equipment_chance_bp "
     "equipment_pool_tag equipment_quality_bp fallback_pending_gold fallback_skill_id "
     "fixed_equipment_rarity item_id key skill_id slot_filter stat state_key story_item_id type "
     "value"},
    {"rooms.encounter_pool", "encounter_id id stage_maximum stage_minimum weight"},
    {"rooms.reward_pool", "reward_id stage_maximum stage_minimum weight"},
    {"rooms.reward_profile",
     "artifact_chance_bp artifact_pool bonus_gold crystal_chance_bp crystal_id equipment_count "
     "equipment_pool_tag equipment_quality_bp fixed_artifact_id fixed_equipment_rarity fixed_gold "
     "force_crystal gold_drop_chance_bp gold_max gold_min herb_id natural_artifact_limit_key "
     "owned_artifact_fallback_gold owned_artifact_fallback_id premium_artifact_chance_bp "
     "premium_artifact_id preserve_fixed_equipment_rarity slot_filter story_item_id xp_override"},
    {"services",
     "active_party_heal_bp attribute_gain clear_next_battle_weakness consume_crystal "
     "dish_text_prefix dungeon_id hire_unit_id interaction_actor learn_skill_id minimum_chapter "
     "offers options other_reply_text_ids other_result_text_ids partner_profile prince_heal_bp "
     "random_attribute_pool required_crystal_id required_skill_id requires_recruited "
     "result_text_id reward_gold training_attribute unhurt_reply_text_id unhurt_result_text_id "
     "unlock_state_key usage_group"},
    {"services.options",
     "gold_reward grant_artifact_id id magic_disaster_status result_text_id text_id"},
    {"skills",
     "acquisition attribute_tags build_tags help_text_id max_uses_per_battle reaction_trigger "
     "source_kind"},
    {"units", "acquisition normal_attack_enabled placement source_kind summon_scaling"},
    {"upgrades",
     "acquisition attribute_tags build_tags combat_modifiers core_attribute_growth "
     "integer_modifiers integer_modifiers_by_level minimum_chapter quest_only required_skill_id "
     "required_upgrade_id retired_from_new_pool run_limited_charges source_kind"},

    // The talks of the later chapters, and what there is only once.
    {"talks", "definitions objects partner_profiles world_events"},
    {"talks.definitions",
     "allowed_locations choices completion_text_id id meal_preview_service_id response_variants "
     "speaker text_id"},
    {"talks.response_variants", "conditions text_id"},
    {"talks.choices",
     "action choice_id conditions effects failure_effects gold_cost label_text_id next on_failure "
     "on_success reserve_exploration_daily_slot source_claim_id temporary_ally "
     "temporary_ally_locked_slot time_cost"},
    {"talks.action",
     "attribute battle_mode cycle_origin_day difficulty dungeon_id encounter_choices "
     "encounter_cycle encounter_id event_id service_id type use_saved_opponent"},
    {"talks.conditions", "op path value"},
    {"talks.effects",
     "amount duplicate_gold item_id path prince_hp_bp profile_id required_source_prefix "
     "status_resistance_bp type unit_id value"},
    {"talks.value", "state"},
    {"talks.objects", "conditions dialogue_root id location_id name role"},
    {"talks.world_events",
     "conditions dialogue_root encounter_choices id location_id once_per_chapter priority "
     "selection_weight trigger"},
    {"manifest",
     "balance catalogs chapter_dialogues content_schema_version content_version default_locale "
     "dialogue entry_points scope texts"},
    {"manifest.dialogue",
     "bindings event_lines journal nodes placements receipt_lines speakers topic_texts version"},
    {"manifest.speakers", "entry_node entry_variants intro_text_id name_text_id portrait_id"},
    {"manifest.journal", "condition id stages title_text_id"},
    {"balance.meta_cycle",
     "advanced_prices attribute_price_base attribute_price_denominator attribute_price_numerator "
     "base_candidates candidate_increment candidate_max_level candidate_prices pursuer_traits "
     "reroll_cost reset_cost speed_ad_gate tier_weights time_price_base time_price_denominator "
     "time_price_numerator"},
    {"balance.pursuer_traits", "description id name"},
    {"balance.tier_weights", "a b c s"},
};

// What a thing does nothing without, though the game would take it. The types of a kind may need
// more than all of it do.
constexpr Kind kNeeds[] = {
    {"rooms.effects.add_immediate_xp", "amount"},
    {"rooms.effects.add_pending_gold", "amount"},
    {"rooms.effects.grant_immediate_skill", "skill_id"},
    {"rooms.effects.grant_immediate_stat", "amount stat"},
    {"rooms.effects.grant_pending_artifact", "artifact_id"},
    {"rooms.effects.grant_pending_herb", "item_id"},
    {"rooms.effects.grant_pending_story_item", "item_id"},
    {"rooms.effects.heal_active_party_bp", "amount_bp"},
    {"rooms.effects.heal_prince_bp", "amount_bp"},
    {"rooms.effects.lose_current_hp", "amount"},
    {"rooms.effects.lose_current_hp_max_bp", "amount_bp"},
    {"rooms.effects.set_flag", "key"},
    {"rooms.effects.set_next_battle_status_resistance_bonus_bp", "amount_bp"},
    {"rooms.effects.set_series_state", "state_key value"},
    {"services.attribute_training", "training_attribute"},
    {"services.healing", "active_party_heal_bp prince_heal_bp"},
    {"services.rest", "active_party_heal_bp prince_heal_bp"},
    {"services.skill_training", "learn_skill_id"},
    {"services.temporary_work", "reward_gold"},
    {"talks.action", "type"},
    {"talks.conditions", "op path value"},
    {"talks.effects", "type"},
    {"talks.effects.set", "path value"},
    {"talks.response_variants", "conditions text_id"},
    {"units.passives.boss_status_resistance", "status_resistance_bonus_bp"},
    {"units.passives.group_damage", "bonus_per_other_bp other_tag"},
    {"units.passives.low_health_damage", "damage_bonus_bp threshold_bp"},
    {"units.passives.low_health_damage_speed", "damage_bonus_bp speed_bonus_bp threshold_bp"},
    {"units.passives.low_health_defense", "defense_bonus threshold_bp"},
    {"units.passives.pack_speed", "other_tag speed_bonus_bp"},
    {"units.passives.threshold_defense_stance", "charges reduction_bp threshold_bp"},
};

using Fields = std::vector<std::string_view>;
using FieldsByKind = std::map<std::string, Fields, std::less<>>;

// The lists hold views into the literals of the tables, which last as long as the program, so no
// name is copied. Only the kinds become strings of their own. If two rows had the same name, the
// later one would replace the earlier.
FieldsByKind split(std::span<const Kind> kinds) {
  FieldsByKind fields;
  for (const auto& [name, names] : kinds) fields[std::string(name)] = TextTools::split(names, " ");
  return fields;
}

// Those of a kind, or none.
const Fields& find(const FieldsByKind& fields, const std::string& kind) {
  // Static, because the caller gets a reference that must outlive this call.
  static const Fields kNone;
  const auto found = fields.find(kind);
  return found == fields.end() ? kNone : found->second;
}

// Joins the table with the vocabulary, so that a field required there needn't be repeated here.
// Parts such as 'rooms.scenes' stay as the table has them.
FieldsByKind collect() {
  FieldsByKind fields = split(kKinds);
  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    // Makes an entry if the table has none, so a category without optional fields is still
    // checked, against its required ones. A name that comes in twice does no harm, as the lists
    // are only searched.
    Fields& known = fields[std::string(category)];
    known.push_back("id");
    for (const WordList& names :
         {ContentVocabulary::COMMON_FIELDS, ContentVocabulary::required_fields(category)}) {
      known.insert(known.end(), names.begin(), names.end());
    }
  }
  return fields;
}

// How many letters are wrong: too many, too few, another one, or two that have changed places.
size_t count_slips(std::string_view written, std::string_view meant) {
  // After each round, row[j] holds the slips between the first i letters written and the first j
  // letters meant. Three rows are enough: a changed place looks back two rounds, everything else
  // one.
  std::vector<size_t> before;
  std::vector<size_t> above;
  // One more than the letters, as row[0] stands for none of them.
  std::vector<size_t> row(meant.size() + 1);
  // With nothing written yet, the first j letters are all missing: 0, 1, 2 and so on.
  std::iota(row.begin(), row.end(), 0);
  for (size_t i = 1; i <= written.size(); ++i) {
    // Moves the rows up by one: the last round's goes to above, and the one over it to before. In
    // the first round before is still empty, which is why it is read only from i = 2 on.
    before = std::exchange(above, row);
    // Against no letters at all, each of the i written ones is too many.
    row[0] = i;
    for (size_t j = 1; j <= meant.size(); ++j) {
      const bool fits = written[i - 1] == meant[j - 1];
      // The cheapest of three: the written letter is too many, a meant one is missing, or the two
      // stand for each other, which is free if they are the same. For 'tipe' and 'type' only the
      // second letter costs anything, so the count ends at 1.
      row[j] = std::min({above[j] + 1, row[j - 1] + 1, above[j - 1] + (fits ? 0 : 1)});
      // Two neighbours that changed places cost one slip and not two. For 'ytpe' and 'type' this
      // holds at i = 2 and j = 2: before[0] is 0, so row[2] becomes 1, and the letters that fit
      // after it keep it there.
      if (i > 1 && j > 1 && written[i - 1] == meant[j - 2] && written[i - 2] == meant[j - 1]) {
        row[j] = std::min(row[j], before[j - 2] + 1);
      }
    }
  }
  // The last entry compares both words in full. With nothing written it is the length of the meant
  // word.
  return row.back();
}

}  // namespace

const Fields& KnownFields::of(const std::string& kind) {
  // Built at the first call and deliberately not freed, so the references handed out stay good
  // until the program ends, even while other statics are being destroyed.
  static const auto& fields = *new auto(collect());
  return find(fields, kind);
}

const Fields& KnownFields::needed_by(const std::string& kind) {
  // Only what the table names is needed; the vocabulary's required fields aren't added here.
  static const auto& fields = *new auto(split(kNeeds));
  return find(fields, kind);
}

// Gives an empty view if no name is near enough. Otherwise the view is the one from the list, not
// a part of the name that was asked about.
std::string_view KnownFields::closest(const Fields& fields, std::string_view name) {
  std::string_view closest;
  // The slips must stay below this, and longer names may have more: 4 letters give 2, so one slip
  // is let through, and 9 letters give 4, so three are. The lower bound of 2 matters for names of
  // one or two letters, which would otherwise have to fit exactly: 'ib' can still lead to 'id'.
  size_t fewest = std::max<size_t>(2, name.size() / 3 + 1);  // or it is another word
  for (const std::string_view field : fields) {
    const size_t slips = count_slips(name, field);
    // Later names must beat the best so far, so among equals the first in the list is kept. That
    // makes the order of names in a row count for the hint.
    if (slips >= fewest) continue;
    fewest = slips;
    closest = field;
  }
  return closest;
}
