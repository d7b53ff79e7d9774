/*
 * Makes random battle inputs from a seed, fights them and folds the outcomes into one hash, so
 * that two builds of the simulator can be compared by a single text. battle() draws the rules
 * version first and then the blueprints, the teams and the phase rules, each put together from
 * smaller random parts. All of them draw from one generator, so adding, dropping or moving a
 * single draw changes what follows it. The rules version and the last skill id are kept in
 * members, because deeper parts depend on them. damage() spoils one place of a finished input to
 * try the refusals too.
 */
#include "sim/battle/battle_generator.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "core/sha256.h"
#include "sim/battle/battle_simulator.h"
#include "sim/battle/build_effect_schema.h"
#include "sim/battle/stats.h"

namespace {

// Skills and effects draw from the whole list, whether or not a rule suits them. Adding, removing
// or moving an entry changes the battles the seeds give and with them the hash; the same goes for
// the lists below.
constexpr const char* kTargetRules[] = {"self",
                                        "all_allies",
                                        "all_enemies",
                                        "lowest_hp_ally",
                                        "ally_lowest_health",
                                        "ally_bleed_threshold",
                                        "lowest_hp_enemy",
                                        "highest_action_bar_enemy",
                                        "enemy_middle_or_back_highest_action_bar",
                                        "random_enemy",
                                        "enemy_protected_lowest_hp",
                                        "enemy_protected_lowest_hp_else_exposed",
                                        "enemy_exposed_lowest_hp_ratio",
                                        "enemy_back_lowest_hp_ratio",
                                        "enemy_special_intent_highest_action_bar",
                                        "enemy_exposed_row",
                                        "enemy_prince",
                                        "enemy_last_row",
                                        "none",
                                        "trigger_target",
                                        "trigger_source",
                                        "attacker",
                                        "enemy_exposed",
                                        "normal"};

constexpr const char* kFlags[] = {"night",
                                  "enemy_back_exists",
                                  "enemy_hp_below_25_exists",
                                  "enemy_middle_or_back_exists",
                                  "enemy_special_intent_exists",
                                  "incoming_direct_before_next_action",
                                  "incoming_physical_direct_before_next_action",
                                  "legal_empty_slot_and_below_summon_limit",
                                  "legal_empty_slot_and_no_owned_summon",
                                  "captain_alive_and_self_hp_below_50",
                                  "prince_weakness",
                                  "protected_enemy_exists",
                                  "current_target_defense_intent",
                                  "current_target_weakness",
                                  "self_first_action",
                                  "self_first_action_and_skill_unused",
                                  "other_living_beast_and_skill_unused",
                                  "two_imperial_followers_and_skill_unused",
                                  "two_other_living_goblins_and_skill_unused"};

constexpr const char* kNumbers[] = {"attack",
                                    "might",
                                    "hp",
                                    "phase",
                                    "bleed_layers",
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

// The order matters here: battle_effect() draws an index, and the last two entries, remove_status
// and grant_shield, are within reach only from rules version 5 on. A new effect for later rules
// belongs at the end.
constexpr const char* kBattleEffects[] = {
    "defense_stance",    "heal",        "remove_bleed",         "gain_action_bar", "summon",
    "timed_damage_buff", "self_damage", "break_defense_intent", "refresh_bleed",   "remove_status",
    "grant_shield"};

// Used both for the units a summon effect names and for the blueprints battle() writes, so a
// summon finds its blueprint.
constexpr const char* kBlueprints[] = {"hound", "magic_hound", "imp"};
constexpr const char* kTags[] = {"beast",    "goblin",      "imperial",    "captain",
                                 "skeleton", "stun_immune", "weak_immune", "bleed_immune"};
constexpr const char* kDamageTypes[] = {"physical", "magical", "magic", "all", "none"};
constexpr const char* kPlacements[] = {
    "", "first_legal_empty_front_then_middle_then_back_using_existing_tiebreak",
    "first_legal_empty_back_then_middle_then_front"};
constexpr const char* kRows[] = {"front", "middle", "back"};
constexpr const char* kColumns[] = {"left", "center", "right"};

// Builds one node of an expression: the operator under op, beside its operands by name. Operands
// can be nodes themselves.
Value call(const char* op, std::initializer_list<Member> members) {
  Value node = Object{{"op", op}};
  for (const Member& member : members) node.set(member.name(), member.value());
  return node;
}

}  // namespace

// Only the lower 32 bits of the seed are used, so seeds that differ by 2^32 give the same battles.
// The other words are fixed and not zero, which keeps a seed of 0 from giving the all-zero state
// that a xoshiro generator cannot leave.
BattleGenerator::BattleGenerator(int64_t seed)
    : rng_(Value::array({seed & 0xffffffff, 0x9e3779b9, 0x7f4a7c15, 1})) {
  // The seed fills just one of the four words, and the first number of xoshiro128** is computed
  // from another one. Without these draws the battles of different seeds would begin alike.
  for (int i = 0; i < 20; ++i) rng_.next_u32();
}

std::string BattleGenerator::hash_battles(int64_t first_seed, int64_t count) {
  std::string hashes;
  for (int64_t seed = first_seed; seed < first_seed + count; ++seed) {
    BattleGenerator generator(seed);
    const Value input = generator.battle();
    // Each seed is fought twice, first sound and then with one place spoiled. The damage is drawn
    // after the battle is complete, so it does not alter the sound one.
    for (const Value& fought : {input, generator.damage(input)}) {
      const Value answer = BattleSimulator::simulate(fought);
      for (const char* hash : {"event_hash", "final_state_hash", "result_hash"}) {
        // Three hashes are added for each fight, in a fixed order: two seeds make four fights and
        // twelve hashes. A change in one event, state or result thus changes the final hash.
        hashes += answer.text(hash);
      }
    }
  }
  return Sha256::hex(hashes);
}

int64_t BattleGenerator::number(int64_t lowest, int64_t highest) {
  // Both ends can come up: number(0, 3) asks for a number below 4 and gives 0 to 3. The highest
  // must not be less than the lowest.
  return lowest + rng_.next_bounded(highest - lowest + 1);
}

Value BattleGenerator::some_of(std::initializer_list<Value> words) {
  Value chosen = Value::array();
  for (const Value& word : words) {
    if (chance(50)) chosen.push(word);
  }
  // Gives at least one word, the first if none was chosen. With three words the first stands alone
  // in 2 of 8 cases, once by choice and once as this fallback. The words keep their order and are
  // not repeated, which lists such as target_rows require.
  return chosen.empty() ? Value::array({*words.begin()}) : chosen;
}

Value BattleGenerator::formula(int depth) {
  // From depth 2 on only the two kinds without further formulas are left, which ends the
  // recursion. Above that, 5 and 6 both lead to the default, so a share of the attack comes up
  // twice as often as each other kind.
  switch (depth > 1 ? number(0, 1) : number(0, 6)) {
    case 0:
      return call("const", {{"value", number(0, 12)}});
    case 1:
      return call("mul_bp", {{"value", call("const", {{"value", number(4, 12)}})},
                             {"factor_bp", number(5000, 20000)}});
    case 2:
      // A braced list is evaluated from left to right, so the left side is drawn first with any
      // compiler. As plain function arguments the two calls could be drawn in either order, and
      // the hash would depend on the compiler.
      return call("add", {{"left", formula(depth + 1)}, {"right", formula(depth + 1)}});
    case 3:
      return call("max", {{"left", formula(depth + 1)}, {"right", formula(depth + 1)}});
    case 4:
      return call("clamp", {{"value", call("stat", {{"key", pick(kNumbers)}})},
                            {"minimum", 1},
                            {"maximum", number(5, 25)}});
    default:
      // The factor is called bp here and factor_bp in the case above, so both spellings are tried.
      return call("mul_bp",
                  {{"value", call("stat", {{"key", "attack"}})}, {"bp", number(8000, 16000)}});
  }
}

Value BattleGenerator::condition() {
  // Of ten numbers six give always, two a flag, one a negated flag and one a comparison. Most
  // skills can therefore be used, and the battles do not consist of waiting.
  const int64_t kind = number(0, 9);
  if (kind < 6) return call("always", {});
  if (kind < 8) return call("has_flag", {{"key", pick(kFlags)}});
  if (kind == 8) return call("not", {{"condition", call("has_flag", {{"key", pick(kFlags)}})}});
  return call("compare", {{"comparator", chance(50) ? "gte" : "lt"},
                          {"left", call("stat", {{"key", pick(kNumbers)}})},
                          {"right", call("const", {{"value", number(0, 6)}})}});
}

Value BattleGenerator::status_effect() {
  // Bleed stands here twice and so makes up a third of the effects. Weakness is drawn beside weak
  // as a second way to write a status.
  constexpr const char* kStatuses[] = {"bleed", "bleed", "weak", "Weakness", "stun", "shield"};
  const std::string status = pick(kStatuses);
  // The name of the status goes under either of two keys, so both forms of an effect are tried.
  // The chance runs from 0 to 10000 in steps of 1000, both ends included.
  Value effect = Object{{chance(50) ? "status" : "type", status},
                        {"base_chance_bp", number(0, 10) * 1000},
                        {"duration_actions", number(1, 3)}};
  if (status == "bleed") {
    effect.set("stacks", number(1, 4));
    effect.set("snapshot_stat", chance(50) ? "might" : "attack");
    effect.set("refresh", chance(20));
  }
  if (status == "shield") effect.set("amount", number(0, 15));
  return effect;
}

Value BattleGenerator::battle_effect() {
  // The highest index to draw: 8 ends at refresh_bleed, 10 takes in the two effects that older
  // rules refuse.
  const int64_t known = rules_version_ >= 5 ? 10 : 8;
  const std::string type = kBattleEffects[number(0, known)];
  Value effect = Object{{"type", type}};
  if (type == "defense_stance") {
    effect.set("reduction_bp", number(0, 6000));
    effect.set("fixed_reduction", number(0, 3));
    effect.set("charges", number(1, 3));
    effect.set("physical_only", chance(30));
    effect.set("expires_on_next_action", chance(50));
    if (chance(50)) effect.set("counter_damage_formula", formula());
  } else if (type == "timed_damage_buff") {
    effect.set("damage_bonus_bp", number(0, 4000));
    effect.set("duration_actions", number(1, 3));
  } else if (type == "summon") {
    effect.set("unit_id", pick(kBlueprints));
    effect.set("count", number(1, 3));
  } else if (type == "remove_status") {
    effect.set("status", chance(50) ? "weak" : "stun");
  } else if (type == "gain_action_bar") {
    // From -3000 to 5000, so the bar can be pushed back as well as forward.
    effect.set("amount_bp", number(-3, 5) * 1000);
  } else if (type == "remove_bleed") {
    effect.set("count", number(0, 4));
  } else if (type == "refresh_bleed") {
    effect.set("duration_actions", number(1, 4));
  } else if (type != "break_defense_intent") {
    // What is left here is heal, self_damage and grant_shield, which take either a fixed amount or
    // a formula, not both. An effect added to the list without a branch of its own ends up here as
    // well.
    const bool plain = chance(50);
    effect.set(plain ? "amount" : "amount_formula", plain ? Value(number(0, 10)) : formula());
  }
  if (chance(25)) effect.set("target_rule", pick(kTargetRules));
  return effect;
}

Value BattleGenerator::skill(const std::string& id) {
  constexpr const char* kTypes[] = {"attack", "attack", "aoe", "defense", "heal", "buff", "summon"};
  constexpr const char* kTriggers[] = {"after_attacked", "bleed_added", "after_status_damage"};
  const std::string type = pick(kTypes);
  const bool strikes = type == "attack" || type == "aoe";
  Value skill =
      Object{{"id", id},
             {"type", type},
             {"target_rule", strikes && chance(60) ? "enemy_exposed" : pick(kTargetRules)},
             {"damage_type", pick(kDamageTypes)},
             {"reaction", chance(20)},
             {"reaction_priority", number(0, 2)},
             {"cooldown_actions", number(0, 4)},
             {"defense_ignore", number(0, 3)},
             {"phase_minimum", chance(85) ? 0 : number(1, 3)},
             {"can_crit", chance(50)},
             {"trigger_rule", condition()},
             {"damage_formula", strikes && chance(80) ? formula() : Value()},
             {"status_effects", Value::array()},
             {"battle_effects", Value::array()}};
  if (skill.flag("reaction")) skill.set("reaction_trigger", pick(kTriggers));
  // Status effects are given only to skills that strike, up to three of them.
  for (int64_t i = strikes ? number(0, 3) : 0; i > 0; --i) {
    skill.push("status_effects", status_effect());
  }
  // A skill that does not strike gets at least one battle effect, as it would otherwise do nothing
  // at all.
  for (int64_t i = number(strikes ? 0 : 1, 2); i > 0; --i) {
    skill.push("battle_effects", battle_effect());
  }
  if (chance(20)) skill.set("summon_limit", number(0, 2));
  if (chance(30)) skill.set("fallback_target_rule", pick(kTargetRules));
  if (chance(30)) skill.set("bleed_threshold", number(1, 4));
  // Below version 5 this field would have the whole battle refused. The version is tested first,
  // so older battles do not spend a draw on it.
  if (rules_version_ >= 5 && chance(10)) skill.set("max_uses_per_battle", number(1, 3));
  return skill;
}

Value BattleGenerator::modifier_field(const ModifierSchema::Type& type, std::string_view field) {
  // The schema's own choices come first, then the fields known by name, then the counts, and what
  // is left is taken for a yes or no. A new schema field that holds text needs choices or a line
  // here, or it gets a flag.
  for (const ModifierSchema::Choice& choice : type.choices) {
    if (choice.field == field) return pick(choice.values);
  }
  // The skill drawn last. unit() makes its skills before its passives, so this is one of its own,
  // or one from an earlier unit if it has none.
  if (field == "skill_id") return last_skill_id_;
  if (field == "cooldown_delta") return -number(0, 3);
  if (field == "shield_source_id") return "ward/" + std::to_string(number(1, 2));
  if (field == "target_rows") return some_of({"front", "middle", "back"});
  if (field == "target_statuses_any") return some_of({"bleed", "weak", "stun"});
  if (field == "target_tags_any") return some_of({"beast", "goblin", "boss"});
  if (field == "clear_statuses") {
    // One name with two meanings: for death_prevention a flag, for other types a list of statuses.
    return type.name == "death_prevention" ? Value(chance(50)) : some_of({"weak", "stun"});
  }
  const auto& counts = ModifierSchema::NUMERIC_FIELDS;
  if (std::find(counts.begin(), counts.end(), field) == counts.end()) return chance(50);
  // Fields ending in _bp get 1000 to 9000 in whole thousands, the other counts 1 to 4. Neither can
  // be zero.
  return field.ends_with("_bp") ? number(1, 9) * 1000 : number(1, 4);
}

Value BattleGenerator::modifier(const ModifierSchema::Type& type, const std::string& id) {
  Value modifier = Object{{"instance_id", id},
                          {"source_id", "item/" + std::to_string(number(1, 3))},
                          {"type", type.name}};
  // The trigger is taken from the type and not drawn, since the simulator refuses one that differs
  // from the type's own.
  if (!type.trigger.empty()) modifier.set("trigger", type.trigger);
  for (const std::string_view field : type.required) {
    modifier.set(field, modifier_field(type, field));
  }
  for (const std::string_view field : type.optional) {
    if (chance(25)) modifier.set(field, modifier_field(type, field));
  }
  // The fields were drawn one by one, but some are accepted only together. The snapshot has to be
  // set when the scope is all, inclusive goes with target_hp_max_bp, and max_bonus_bp goes with
  // per_enemy_bonus_bp. The partner is set or removed to match, whatever was drawn for it before.
  if (type.name == "conditional_damage_bonus") {
    modifier.set("snapshot_for_bleed", modifier.text("damage_scope") == "all");
    if (modifier.has("target_hp_max_bp")) modifier.set("inclusive", chance(50));
    if (!modifier.has("target_hp_max_bp")) modifier.erase("inclusive");
    if (modifier.has("per_enemy_bonus_bp")) modifier.set("max_bonus_bp", number(0, 5000));
    if (!modifier.has("per_enemy_bonus_bp")) modifier.erase("max_bonus_bp");
  }
  if (type.name == "on_bleeding_enemy_death_heal") {
    // One of the two amounts is set to zero, so that no more than one of them counts.
    modifier.set(chance(50) ? "amount" : "max_hp_bp", 0);
  }
  return modifier;
}

Value BattleGenerator::build_effect(const std::string& id) {
  const BuildEffectSchema::Effect& type = pick(BuildEffectSchema::FIELDS);
  Value effect = Object{{"type", type.type}, {"instance_id", id}, {"source_id", "item/build"}};
  // Fields are filled by their name or ending. One that fits none of these lines is left out, so a
  // new field in the schema needs a line here.
  for (const std::string_view field : type.fields) {
    if (field.ends_with("_bp")) effect.set(field, number(1, 10) * 1000);
    if (field == "stack_group") effect.set(field, "group/" + std::to_string(number(1, 2)));
    if (field == "damage_scopes") effect.set(field, some_of({"normal", "active", "counter"}));
    if (field == "damage_kinds") effect.set(field, some_of({"direct", "bleed"}));
  }
  return effect;
}

Value BattleGenerator::native_passive() {
  constexpr const char* kTypes[] = {"pack_speed",
                                    "low_health_damage",
                                    "group_damage",
                                    "low_health_damage_speed",
                                    "threshold_defense_stance",
                                    "low_health_defense",
                                    "bleed_immunity",
                                    "boss_status_resistance"};
  // The fields of all types are filled whatever the type is, so a type finds its own among them.
  // There is no instance_id or source_id, unlike in modifier() and build_effect().
  Value passive = Object{{"type", pick(kTypes)},
                         {"other_tag", pick(kTags)},
                         {"threshold_bp", number(1, 9) * 1000},
                         {"reduction_bp", number(0, 5000)},
                         {"charges", number(1, 2)},
                         {"speed_bonus_bp", number(0, 3000)},
                         {"damage_bonus_bp", number(0, 3000)},
                         {"bonus_per_other_bp", number(0, 1000)},
                         {"defense_bonus", number(0, 3)},
                         {"status_resistance_bonus_bp", number(0, 3000)}};
  if (chance(20)) {
    passive.set("trigger", chance(70) ? "hp_threshold" : "fatal_damage");
    passive.push("battle_effects", battle_effect());
  }
  return passive;
}

Value BattleGenerator::passives() {
  Value passives = Object{};
  for (int64_t i = number(0, 5); i > 0; --i) {
    const std::string id = name("passive/");
    // Drawn even when the passive turns out to be of another sort. Moving this into the last
    // branch would shift the draws after it.
    const ModifierSchema::Type& type = pick(ModifierSchema::MODIFIER_TYPES);
    if (chance(30)) {
      passives.set(id, native_passive());
    } else if (rules_version_ >= 3 && chance(30)) {
      // Build effects come only from rules version 3 on and skill_effect_bonus only from version 2
      // on. If version 1 draws the latter, the id stays unused and the unit has one passive less.
      // The id is also the key, as a modifier must carry the key it is stored under.
      passives.set(id, build_effect(id));
    } else if (rules_version_ >= 2 || type.name != "skill_effect_bonus") {
      passives.set(id, modifier(type, id));
    }
  }
  return passives;
}

Value BattleGenerator::statuses(int64_t max_hp) {
  // About 7 in 10 units start without any status, given as an empty object and not as one full of
  // zeros.
  if (chance(70)) return Object{};
  Value layers = Value::array();
  for (int64_t i = number(0, 4); i > 0; --i) {
    // Each layer takes a new name, since a repeated layer id is refused.
    const std::string id = name("wound/");
    layers.push(Object{{"layer_id", id},
                       {"source_unit", chance(50) ? "player/1" : "nobody"},
                       {"owner_unit", "nobody"},
                       {"source_skill", "old_wound"},
                       {"snapshot_damage", number(0, 4)},
                       {"remaining_actions", number(1, 4)},
                       {"applied_order", names_}});
  }
  return Object{
      {"weak_remaining_actions", number(0, 2)},
      {"stun", chance(20)},
      {"bleed", layers},
      {"shields",
       Value::array({Object{{"source_id", "ward/1"}, {"remaining", number(1, max_hp)}}})}};
}

Value BattleGenerator::initial(const Value& unit) {
  // The health and alive below must agree with the stats or the battle is refused. This is why the
  // stats and skills have to be complete before the unit comes here.
  const int64_t hp = unit["stats"].integer("hp");
  Value initial = Object{{"hp", hp},
                         {"action_bar_bp", chance(50) ? 0 : number(0, 12000)},
                         {"phase", number(0, 1)},
                         {"alive", hp > 0},
                         {"cooldowns", Object{}},
                         {"statuses", statuses(unit["stats"].integer("max_hp"))},
                         {"defense_stances", Value::array()},
                         {"timed_damage_buffs", Value::array()},
                         {"intent", Object{}},
                         {"phase_transitioned", false},
                         {"normal_actions_completed", number(0, 2)},
                         {"passive_state", Object{}}};
  if (unit.text("role") == "prince") {
    for (const char* trait :
         {"pursuer_breakout_instinct", "pursuer_last_stand_momentum", "pursuer_boss_hunter"}) {
      if (chance(40)) initial.set("passive_state", "campaign_trait:" + std::string(trait), true);
    }
    initial.set("passive_state", "growth:dexterity_potential", number(0, 20));
  }
  // Only the unit's own skills can have a cooldown, as one for an unknown skill is refused.
  for (const auto& [id, skill] : unit["skills"].members()) {
    if (chance(20)) initial.set("cooldowns", id, number(0, 2));
  }
  if (chance(5)) {
    initial.push("shields", Object{{"source_id", "ward/2"}, {"remaining", number(1, 20)}});
  }
  if (chance(15)) {
    initial.set("phase_threshold_bp", number(1, 9) * 1000);
    initial.set("phase_speed_bonus_bp", number(0, 4000));
    initial.push("phase_battle_effects", battle_effect());
  }
  return initial;
}

Value BattleGenerator::unit(const std::string& role) {
  Value stats = Object{};
  // Every stat starts at zero, so those that are not drawn below are still present.
  for (const std::string_view stat : battles::Stats::kCanonical) stats.set(stat, 0);
  const int64_t max_hp = number(20, 110);
  stats.set("max_hp", max_hp);
  // A prince starts alive with at least half his health. Others have a 3 in 100 chance of starting
  // at 0, which makes them dead from the beginning.
  stats.set("hp", chance(97) || role == "prince" ? number(max_hp / 2, max_hp) : 0);
  stats.set("attack", number(6, 20));
  stats.set("weapon_attack", number(4, 12));
  stats.set("critical_damage_bp", number(8, 20) * 1000);
  for (const char* stat : {"defense", "defense_ignore", "normal_attack_bonus"}) {
    stats.set(stat, number(0, 4));
  }
  for (const char* stat : {"agility", "might", "willpower"}) stats.set(stat, number(0, 40));
  for (const char* stat : {"critical_rate_bp", "status_resistance_bp", "extra_speed_bp",
                           "damage_bonus_bp", "healing_bonus_bp", "summon_health_bonus_bp"}) {
    // The number drawn here can be 0 too, so a stat stays at zero more often than the 60 in 100
    // that skip it.
    if (chance(40)) stats.set(stat, number(0, 7) * 1000);
  }
  if (role == "summon") stats.set("action_speed", number(80, 200));

  Value unit = Object{{"definition_id", "unit_" + std::string(pick(kTags))},
                      {"role", role},
                      {"tags", chance(50) ? Value::array({pick(kTags)}) : Value::array()},
                      {"boss_tag", chance(15)},
                      {"stats", stats},
                      {"skill_priority", Value::array()},
                      {"skills", Object{}},
                      {"normal_attack", Object{{"target_rule", "enemy_exposed"},
                                               {"damage_type", "physical"},
                                               {"can_crit", chance(50)}}}};
  if (chance(5)) unit.set("normal_attack", "enabled", false);
  // The order from here on matters: modifiers in the passives may name the last skill, and the
  // initial state reads the stats and skills.
  for (int64_t i = number(0, 3); i > 0; --i) {
    const std::string id = last_skill_id_ = name("skill/");
    unit.set("skills", id, skill(id));
    unit.push("skill_priority", id);
  }
  unit.set("passives", passives());
  unit.set("initial", initial(unit));
  return unit;
}

Value BattleGenerator::team(const std::string& team_name, int64_t size) {
  std::vector<std::string> cells;
  // All nine places of a side, from front_left to back_right.
  for (const char* row : kRows) {
    for (const char* column : kColumns) cells.push_back(std::string(row) + "_" + column);
  }
  Value units = Value::array();
  for (int64_t i = 1; i <= size; ++i) {
    // Only the first unit of the player can be a prince, and in about one of ten battles there is
    // none. The last test is reached only for that unit, so the others spend no draw on it.
    const bool prince = team_name == "player" && i == 1 && chance(90);
    Value member = unit(prince ? "prince" : team_name == "enemy" ? "enemy" : "partner");
    const int64_t cell = number(0, static_cast<int64_t>(cells.size()) - 1);
    member.set("instance_id", team_name + "/" + std::to_string(i));
    member.set("team", team_name);
    member.set("position", cells[static_cast<size_t>(cell)]);
    // A taken place is removed, so no two units of a team share one, which would be refused. That
    // allows for up to nine units, and battle() asks for five at most.
    cells.erase(cells.begin() + cell);
    // The first unit is left out, as it would be its own summoner. The role is changed after
    // unit() has run, so such a summon keeps the stats of a partner.
    if (team_name == "player" && i > 1 && chance(25)) {
      member.set("role", "summon");
      member.set("owner_unit_id", "player/1");
      member.set("summoner_unit_id", "player/1");
    }
    units.push(member);
  }
  return units;
}

Value BattleGenerator::phase_rule(const Value& enemies) {
  // The rule has to hang on an enemy that exists, so the list must not be empty and the enemy team
  // must be made first.
  Value rule = Object{{"source_instance_id", pick(enemies).text("instance_id")},
                      {"trigger_hp_lte_bp", number(2, 9) * 1000},
                      {"damage_bonus_bp", number(0, 2000)},
                      {"speed_bonus_bp", number(0, 2000)},
                      {"require_source_alive", chance(70)},
                      {"reinforcements", Value::array()}};
  if (chance(50)) {
    Value late = unit("enemy");
    late.set("instance_id", name("enemy/late"));
    late.set("team", "enemy");
    // Row and column stand apart here, where team() joins them in one word, so both ways to write
    // a place are tried. The place may already be occupied when the unit arrives.
    late.set("position", Object{{"row", pick(kRows)}, {"column", pick(kColumns)}});
    if (chance(30)) {
      // Statuses as a list of effects, instead of the object with a member for each that
      // statuses() gives. The bleed layers are borrowed from that object, which is empty in about
      // 7 of 10 cases.
      late.set("initial", "statuses",
               Value::array({Object{{"status", "weak"}, {"duration_actions", number(1, 3)}},
                             Object{{"type", "bleed"}, {"layers", statuses(20)["bleed"]}}}));
    }
    rule.push("reinforcements", late);
  }
  return rule;
}

Value BattleGenerator::battle() {
  // Has to be drawn before anything else, since skills, effects and passives ask for it to leave
  // out what the version does not know.
  rules_version_ = number(1, 5);
  Value input = Object{{"battle_input_schema_version", 1},
                       {"battle_rules_version", rules_version_},
                       {"event_format_version", 1},
                       {"battle_id", "battle/random"},
                       {"content_version", "1"},
                       {"content_hash", "random"},
                       {"rng_rules_version", 1},
                       {"flags", Object{{"first_strike", chance(30)}, {"night", chance(50)}}},
                       {"summon_blueprints", Object{}},
                       {"battle_rng_start", rng_.snapshot()}};
  // The member is optional, so about 4 in 10 battles go without it.
  if (chance(60)) input.set("build_effect_scope_version", number(1, 2));
  // All three blueprints are written even if no skill names them, because a summon effect may draw
  // any of the ids.
  for (const char* id : kBlueprints) {
    Value blueprint = unit("summon");
    blueprint.set("definition_id", id);
    blueprint.set("summon_placement", pick(kPlacements));
    if (chance(50)) {
      // The same formula serves for health and speed: with 10 drawn and a summoner of 25 willpower
      // both come to 35.
      const Value growth = call("add", {{"left", call("stat", {{"key", "summoner_willpower"}})},
                                        {"right", call("const", {{"value", number(5, 30)}})}});
      blueprint.set("summon_scaling", "max_hp", growth);
      blueprint.set("summon_scaling", "action_speed", growth);
    }
    input.set("summon_blueprints", id, blueprint);
  }
  input.set("teams", "player", team("player", number(1, 4)));
  input.set("teams", "enemy", team("enemy", number(1, 5)));
  // Comes after the teams because the rules pick their source among the enemies. About 3 in 10
  // battles have one or two rules.
  if (chance(30)) {
    for (int64_t i = number(1, 2); i > 0; --i) {
      input.push("phase_rules", phase_rule(input["teams"]["enemy"]));
    }
  }
  return input;
}

Value BattleGenerator::damage(Value document) {
  // Walks from the top down to one place. At each level there is a 12 in 100 chance to stop, so
  // about 88 of 100 walks get past the top, where the whole battle would be replaced. What has no
  // members ends the walk.
  if (document.empty() || chance(12)) {
    // Values of each kind, with the ends of the integer range and containers of the wrong sort.
    // One may happen to suit its place or equal the old value, so a spoiled battle is not bound to
    // be refused.
    const Value wrong[] = {nullptr,
                           "",
                           "damaged",
                           true,
                           -1,
                           0,
                           int64_t{1} << 40,
                           std::numeric_limits<int64_t>::max(),
                           std::numeric_limits<int64_t>::min(),
                           0.5,
                           Value::array(),
                           Object{},
                           Value::array({Object{{"type", "heal"}}})};
    return pick(wrong);
  }
  const int64_t place = number(0, static_cast<int64_t>(document.size()) - 1);
  if (document.is_array()) {
    // Only the chosen element is spoiled; the others keep their place and value. The document came
    // by value, so the caller's battle stays as it was.
    document.set(place, damage(document[place]));
    return document;
  }
  const std::string member = document.names()[static_cast<size_t>(place)];
  // In 5 of 100 cases the member is dropped instead, which tries a missing field where the lines
  // above try a wrong one.
  if (chance(5)) {
    document.erase(member);
  } else {
    document.set(member, damage(document[member]));
  }
  return document;
}
