#include <set>
#include <string>

#include "check_content/lint/content_lint.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/content/dialogue_data.h"

namespace {

// What the program itself notes in a run; conditions may ask for it.
constexpr WordList kRunFlags = {"first_guild_arrival_done", "first_settlement_arrival_done",
                                "first_pursuer_prepared",   "fake_medicine",
                                "helped_hungry_child",      "ignored_hungry_child",
                                "milestone_action_lock",    "chapter3_action_lock",
                                "guild_fee_notice_seen",    "dungeon_stamina_intro_seen"};
constexpr WordList kDungeonFlags = {"goblin_unlocked", "bone_unlocked"};
constexpr std::string_view kTaskFlag = "completed_task/";

// What a battle tells about the one who acts.
constexpr WordList kBattleNumbers = {"physical_raw_damage",
                                     "action_bar_bp",
                                     "phase",
                                     "bleed_layers",
                                     "self_bleed_stacks",
                                     "weak_remaining_actions",
                                     "self_hp_ratio_bp",
                                     "enemy_count",
                                     "ally_count",
                                     "exposed_enemy_count",
                                     "ally_non_summon_lowest_hp_ratio_bp",
                                     "ally_non_summon_max_bleed_stacks",
                                     "prince_hp_ratio_bp",
                                     "target_max_hp",
                                     "current_target_bleed_stacks"};
// These can be asked for as numbers and as flags.
constexpr WordList kBattleFacts = {"self_first_action",
                                   "enemy_back_exists",
                                   "enemy_middle_or_back_exists",
                                   "enemy_hp_below_25_exists",
                                   "enemy_special_intent_exists",
                                   "legal_empty_slot_and_below_summon_limit",
                                   "legal_empty_slot_and_no_owned_summon",
                                   "incoming_direct_before_next_action",
                                   "incoming_physical_direct_before_next_action",
                                   "captain_alive_and_self_hp_below_50",
                                   "prince_weakness",
                                   "current_target_weakness",
                                   "current_target_defense_intent"};
// And these only where a skill's trigger asks.
constexpr WordList kTriggerFacts = {
    "self_first_action_and_skill_unused", "other_living_beast_and_skill_unused",
    "two_imperial_followers_and_skill_unused", "two_other_living_goblins_and_skill_unused"};
constexpr WordList kBattleFlags = {"protected_enemy_exists", "first_pursuer_prepared",
                                   "second_pursuer_prepared", "third_pursuer_prepared"};

// Collects the flags that what happens in a room leaves behind.
void add_noted_flags(const Value& value, std::set<std::string, std::less<>>& flags) {
  const std::string& type = value.text("type");
  if (type == "set_flag" || type == "mark_once_per_run") flags.insert(value.text("key"));
  for (const Value& element : value) add_noted_flags(element, flags);
  for (const auto& [name, member] : value.members()) add_noted_flags(member, flags);
}

// The names that the rules of one place can ask for.
struct Known {
  std::set<std::string, std::less<>> stats;
  std::set<std::string, std::less<>> flags;

  void add(const WordList& names, bool as_stats, bool as_flags) {
    if (as_stats) stats.insert(names.begin(), names.end());
    if (as_flags) flags.insert(names.begin(), names.end());
  }
};

// What conditions in the world can ask for: the state of the run, and what content notes there.
Known known_in_world(const ContentDB& content) {
  Known known;
  const Value context = DialogueData::context(Object{});
  for (const auto& [name, value] : context["stats"].members()) known.stats.insert(name);
  for (const auto& [name, value] : context["flags"].members()) known.flags.insert(name);
  known.add(kRunFlags, false, true);
  known.add(kDungeonFlags, false, true);
  for (const Value& map : content.get_definitions("maps")) {
    known.flags.insert("at_location_" + map.text("id"));
  }
  for (const char* state : {"inactive", "rescued", "destroyed", "abandoned", "missed"}) {
    known.flags.insert("gray_wolf_" + std::string(state));
  }
  for (const char* state : {"unprocessed", "purified_kept", "handed_to_guild"}) {
    known.flags.insert("magic_disaster_" + std::string(state));
  }
  for (const char* state : {"scheduled", "expired"}) {
    known.flags.insert("gray_wolf_ruins_" + std::string(state));
  }
  for (const Value& room : content.get_definitions("rooms")) add_noted_flags(room, known.flags);
  return known;
}

// A reaction is considered without a target, whose stats are then unknown.
Known known_in_battle(bool has_target, bool is_trigger) {
  Known known;
  for (const std::string_view stat : RuntimeBuildResolver::CANONICAL_STATS) {
    known.stats.emplace(stat);
    if (has_target) known.stats.insert("target_" + std::string(stat));
  }
  known.add(kBattleNumbers, true, false);
  known.add(kBattleFacts, true, true);
  known.add(kBattleFlags, false, true);
  if (is_trigger) known.add(kTriggerFacts, true, true);
  if (has_target) {
    known.add({"target_physical_raw_damage", "target_action_bar_bp", "target_bleed_layers"}, true,
              false);
  }
  return known;
}

// Reports what a condition or formula asks for in vain.
void check_rule(const ContentPlace& rule, const Known& known) {
  const std::string& operation = rule->text("op");
  const std::string& key = rule->text("key");
  if (operation == "stat" && !known.stats.contains(key)) {
    rule.fault("unknown_stat", "There is no stat '%s' here, so this can never be worked out.",
               {key});
  }
  if (operation == "has_flag" && !known.flags.contains(key) && !key.starts_with(kTaskFlag)) {
    rule.fault("unknown_flag", "Nothing ever sets the flag '%s'.", {key});
  }
  for (const ContentPlace& inner : rule) check_rule(inner, known);
}

void check_battle_rules(const ContentDB& content, Value& errors) {
  const Known trigger = known_in_battle(true, true);
  const Known reaction = known_in_battle(false, true);
  const Known formula = known_in_battle(true, false);
  ContentLint::for_each(content, "skills", errors, [&](const ContentPlace& skill) {
    check_rule(skill["trigger_rule"], skill->flag("reaction") ? reaction : trigger);
    check_rule(skill["damage_formula"], formula);
    check_rule(skill["battle_effects"], formula);
  });
  const Known summoner = {{"summoner_willpower"}, {}};
  ContentLint::for_each(content, "units", errors, [&](const ContentPlace& unit) {
    check_rule(unit["summon_scaling"], summoner);
  });
}

}  // namespace

void ContentLint::find_unknown_names(const ContentDB& content, Value& errors) {
  check_battle_rules(content, errors);
  const Known world = known_in_world(content);
  for_each(content, "events", errors, [&](const ContentPlace& event) {
    check_rule(event["trigger_conditions"], world);
    check_rule(event["expiry_conditions"], world);
  });
  Known service_hours = {{"current_day", "level"}, {}};
  service_hours.add(kDungeonFlags, false, true);
  for_each(content, "services", errors, [&](const ContentPlace& service) {
    check_rule(service["availability_conditions"], service_hours);
  });
  const Value dialogue = content.get_dialogue_catalog();
  check_rule(ContentPlace("manifest.dialogue", dialogue, errors), world);
}
