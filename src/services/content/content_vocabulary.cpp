/*
 * Holds the fixed words of a bundle as constant tables and answers questions about categories, ids
 * and field names from them. `field` gathers four of the tables into one map on its first call, so
 * that all that is known of a field name comes from a single lookup; the other functions search
 * their small tables directly. The answers are references, pointers or views into data that lasts
 * as long as the program, so callers may keep them. What a function does with an unknown name
 * differs: some give an empty answer, while those that return the word list of a category need a
 * category that is listed.
 */
#include "services/content/content_vocabulary.h"

#include <algorithm>
#include <span>
#include <unordered_map>

namespace {

// Serves lookups in both directions: `category_prefix` goes from the category to the prefix,
// `_category_for_id` from the beginning of an id to the category.
struct Prefix {
  // The loops below unpack a row by position, so this member must stay ahead of `prefix`. Both
  // have one type, and swapping them would still compile.
  std::string_view category;
  // Includes the underscore, so "unit_" fits "unit_wolf" but neither "units" nor "unity_stone".
  std::string_view prefix;
};

// How the ids of a category begin. None of these is the beginning of another.
constexpr Prefix CATEGORY_PREFIXES[] = {
    {"artifacts", "artifact_"},  {"dungeons", "dungeon_"}, {"encounters", "encounter_"},
    {"equipment", "equipment_"}, {"events", "event_"},     {"maps", "map_"},
    {"rooms", "room_"},          {"services", "service_"}, {"skills", "skill_"},
    {"units", "unit_"},          {"upgrades", "upgrade_"}};

// What each definition of a category must carry, whatever its value.
constexpr NamedWords CATEGORY_REQUIRED_FIELDS[] = {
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
      "chain_step", "trigger_conditions", "expiry_conditions", "arrival_auto_trigger", "choices"}},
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
constexpr NamedWords DETERMINISM_REQUIRED_FIELDS[] = {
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
constexpr NamedWords ENUM_VALUES[] = {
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
constexpr NamedWords REFERENCE_FIELD_CATEGORIES[] = {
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
constexpr NamedWords IMPLICIT_ARRAY_REFERENCE_CATEGORIES[] = {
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
constexpr WordList STABLE_SET_ARRAY_FIELDS = {"demon_blessing_pool",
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

// The members that a skill's battle effect of a type may have.
constexpr NamedWords BATTLE_EFFECT_KEYS[] = {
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

// Names of fields that would hold something to be run.
constexpr WordList EXECUTABLE_FIELD_NAMES = {"callable",    "method",     "method_name",  "script",
                                             "script_path", "scene_path", "resource_path"};

// How a path into the game's own files or the player's would begin.
constexpr std::string_view kFilePrefixes[] = {"resources://", "user_files://"};

// Gathers what every table says about each name.
std::unordered_map<std::string_view, ContentVocabulary::Field> collect_fields() {
  // The keys are views of the literals in the tables, which last as long as the program, so no
  // text is copied.
  std::unordered_map<std::string_view, ContentVocabulary::Field> fields;
  // The binding must be a reference: the address of `words` is kept, and with a copy of the row it
  // would point to something gone after this pass of the loop.
  for (const auto& [name, words] : ENUM_VALUES) fields[name].enum_values = &words;
  for (const auto& [category, names] : REFERENCE_FIELD_CATEGORIES) {
    // `[]` makes an entry at the first mention of a name and finds it again later, so the loops
    // add to each other. "variant_ids" ends up with "skills" in both `refers_to` and `lists`, and
    // as a set besides. Should a name ever stand under two categories of this table, the later row
    // would win.
    for (const std::string_view name : names) fields[name].refers_to = category;
  }
  for (const auto& [category, names] : IMPLICIT_ARRAY_REFERENCE_CATEGORIES) {
    // Being a list of ids does not make a field a set. "room_sequence" and "skill_priority" are
    // named here but not among the sets, so the normal form leaves their order alone.
    for (const std::string_view name : names) fields[name].lists = category;
  }
  // This mark is what makes `ContentNormalForm` sort an array. Adding a name to the table discards
  // the order of that array in every normalised bundle, so it is only right where the order
  // carries no meaning. The list called "definitions" is sorted as well, but by a test of its own
  // in `normal_array`.
  for (const std::string_view name : STABLE_SET_ARRAY_FIELDS) fields[name].is_set = true;
  return fields;
}

// The words under a name, or nothing.
const WordList* words_of(std::span<const NamedWords> table, std::string_view name) {
  // Goes through the rows in turn and stops at the first whose name is equal, so a second row with
  // that name would never be seen.
  const auto row = std::ranges::find(table, name, &NamedWords::name);
  // The span is only a view, so this points into the table itself and stays valid after the call.
  return row == table.end() ? nullptr : &row->words;
}

}  // namespace

// `ContentFiles::read` goes through this list, not through the manifest: a catalog under any other
// name is not loaded, and a whole bundle that lacks one of these has a fault. A category added
// here also needs a row in the tables of prefixes, of required fields and of determinism fields,
// because the lookups count on finding one.
constexpr WordList ContentVocabulary::REQUIRED_CATEGORIES = {
    "artifacts", "dungeons", "encounters", "equipment", "events",  "maps",
    "rooms",     "services", "skills",     "units",     "upgrades"};

// None of these is repeated in CATEGORY_REQUIRED_FIELDS, so the fields of a definition are only
// complete with both lists. Some have more rules elsewhere: "coverage" has its words in
// ENUM_VALUES, "references" is a set, and the content of "determinism" depends on the category.
constexpr WordList ContentVocabulary::COMMON_FIELDS = {
    "chapter", "coverage",   "description_text_id", "determinism",
    "enabled", "references", "sort_order",          "text_id"};

// The name "type" has no row in ENUM_VALUES, whose words hold wherever a field stands, while
// battle effects and passives have a "type" too. "heal" and "summon" are also types of battle
// effects; a change here does not reach those rows.
constexpr WordList ContentVocabulary::SKILL_TYPES = {"attack", "defense",  "heal",
                                                     "summon", "reaction", "control"};

// `field` knows no words for "damage_type", "normal_attack_damage_type" or "counter_damage_type",
// so a check of them has to name this list itself.
constexpr WordList ContentVocabulary::DAMAGE_TYPES = {"none", "physical", "magical"};

// Independent of ENUM_VALUES, although words recur there: "event" and "boss" are room kinds too,
// and "wilderness" and "dungeon" are exploration types. A new word for one of them has to be added
// in each list that it concerns.
constexpr WordList ContentVocabulary::BATTLE_KINDS = {"validation", "event", "wilderness",
                                                      "dungeon",    "boss",  "pursuer"};

// Separate from the battle effects that deal with statuses: "remove_bleed" and "refresh_bleed" are
// rows of BATTLE_EFFECT_KEYS, and a new status here brings no such row with it.
constexpr WordList ContentVocabulary::STATUS_TYPES = {"bleed", "weakness", "stun"};

// Apart from "none", these are also names of fields that each unit must carry, so renaming such a
// field in CATEGORY_REQUIRED_FIELDS concerns this list as well.
constexpr WordList ContentVocabulary::STATUS_SNAPSHOT_STATS = {"none", "might", "willpower",
                                                               "attack"};

// "none" is a word like the others and has to be written out. A `ContentPlace::Test` made from
// such a list refuses a missing value, which reads as null and is not a text.
constexpr WordList ContentVocabulary::STATUS_REFRESH_MODES = {"none", "max"};

// "reaction" is both a skill type and a field that all skills must carry; these words belong to
// neither of those lists and have no row in ENUM_VALUES.
constexpr WordList ContentVocabulary::REACTION_TRIGGERS = {"after_attacked", "bleed_added"};

// Dungeons must carry a "grade", but `field` gives no words for that name, so the words are only
// found here.
constexpr WordList ContentVocabulary::DUNGEON_GRADES = {"c", "b", "a", "s"};

// Services must carry a "service_kind", yet the name has no row in ENUM_VALUES. Leaving a word out
// here therefore has no effect on what `field` answers, only on code that reads this list.
constexpr WordList ContentVocabulary::SERVICE_KINDS = {"rest",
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

// Not to be used as field names of a unit without a translation: "might", "constitution" and
// "willpower" are fields there, but units have "agility" and no "dexterity".
constexpr WordList ContentVocabulary::CHECK_TYPES = {"none", "might", "dexterity", "constitution",
                                                     "willpower"};

// "normal" also stands in the words for "danger", where it is one of a different scale; the two
// lists do not follow each other.
constexpr WordList ContentVocabulary::CHECK_DIFFICULTIES = {"none", "easy", "normal", "hard",
                                                            "extreme"};

// These have no word in common with the types in BATTLE_EFFECT_KEYS. A skill must carry both
// "effects" and "battle_effects", so a type has to be looked up in the table that goes with its
// field.
constexpr WordList ContentVocabulary::KNOWN_EFFECT_TYPES = {
    "add_int", "append_unique_string", "noop", "set_flag", "set_string", "set_value"};

// Holds general words and, after them, texts in the form of skill ids. `field` marks "build_tags"
// as a set but names no category for it, so nothing in these tables ties such a tag to a skill.
// When a skill is renamed, its tag has to be changed here by hand.
constexpr WordList ContentVocabulary::BUILD_TAGS = {"physical",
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

// Shares no word with BUILD_TAGS, so a search in one of the two lists does not find the tags of
// the other.
constexpr WordList ContentVocabulary::CHAPTER2_BUILD_TAGS = {
    "skill_ch2_prince_breach_thrust",    "skill_ch2_prince_hamstring",
    "skill_ch2_prince_piercing_javelin", "skill_ch2_prince_holy_flame",
    "skill_ch2_prince_clean_wounds",     "skill_ch2_prince_summon_stoneguard"};

// These types have no table of their members by type, as battle effects do; the one list of keys
// below stands for all of them.
constexpr WordList ContentVocabulary::UNIT_PASSIVE_TYPES = {
    "pack_speed",         "low_health_damage",       "first_direct_flat_reduction",
    "group_damage",       "low_health_damage_speed", "threshold_defense_stance",
    "low_health_defense", "bleed_immunity",          "boss_status_resistance"};

// That a key is listed does not tell which passive uses it. A new passive with a member of a new
// name needs that name here as well as its type above.
constexpr WordList ContentVocabulary::UNIT_PASSIVE_ALLOWED_KEYS = {
    "type",          "other_tag",          "speed_bonus_bp",
    "threshold_bp",  "damage_bonus_bp",    "amount",
    "charges",       "bonus_per_other_bp", "maximum_bonus_bp",
    "defense_bonus", "reduction_bp",       "status_resistance_bonus_bp",
    "inclusive"};

// The category must be one of REQUIRED_CATEGORIES. Each of those has a row, and the result is used
// without a test for null.
const WordList& ContentVocabulary::required_fields(std::string_view category) {
  return *words_of(CATEGORY_REQUIRED_FIELDS, category);
}

// Has the same condition as `required_fields`: the category must have a row. The names returned
// are those inside the definition's "determinism", not fields of the definition itself.
const WordList& ContentVocabulary::determinism_fields(std::string_view category) {
  return *words_of(DETERMINISM_REQUIRED_FIELDS, category);
}

// Null means that the type is unknown, which differs from a type with hardly any members:
// "break_defense_intent" has a row that allows "type" alone. Callers must test the pointer before
// use.
const WordList* ContentVocabulary::battle_effect_keys(std::string_view type) {
  return words_of(BATTLE_EFFECT_KEYS, type);
}

// Gives an answer for any name, so callers such as `normal_array` can read `is_set` without first
// asking whether the name is known.
const ContentVocabulary::Field& ContentVocabulary::field(std::string_view name) {
  // Built once, on the first call, which the language guards against several threads arriving
  // together. The map is never destroyed, so references to its entries hold even while other
  // static objects are being torn down at exit.
  static const auto& fields = *new auto(collect_fields());
  // Stands for names that no table mentions, such as "chapter". Being static, it can be returned
  // by reference.
  static constexpr Field kPlain;
  const auto found = fields.find(name);
  return found == fields.end() ? kPlain : found->second;
}

// An unlisted category gives "". Any text begins with that, so a caller that compares ids with the
// prefix has to deal with the empty answer first.
std::string_view ContentVocabulary::category_prefix(std::string_view category) {
  for (const auto& [name, prefix] : CATEGORY_PREFIXES) {
    if (name == category) return prefix;
  }
  return "";
}

// Judges by the beginning alone: "skill_ch1_prince_sweep" gives "skills", whether or not such a
// skill is defined, and "sweep" gives "". The order of the rows does not matter as long as no
// prefix is the beginning of another, which a new row must respect.
std::string_view ContentVocabulary::_category_for_id(std::string_view id) {
  for (const auto& [category, prefix] : CATEGORY_PREFIXES) {
    if (id.starts_with(prefix)) return category;
  }
  return "";
}

bool ContentVocabulary::names_executable(std::string_view field) {
  // The endings catch compound names such as "on_hit_script". The plain names still need the list:
  // "script" lacks the underscore, and "method_name" and "script_path" end differently.
  // "description" is not caught by any of this.
  return EXECUTABLE_FIELD_NAMES.contains(field) || field.ends_with("_script") ||
         field.ends_with("_method");
}

bool ContentVocabulary::is_file_path(std::string_view text) {
  return std::ranges::any_of(
      kFilePrefixes, [&](const std::string_view prefix) { return text.starts_with(prefix); });
}
