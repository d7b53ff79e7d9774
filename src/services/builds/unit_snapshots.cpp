/*
 * Turns a unit definition and a source, which says how this one fighter differs, into the complete
 * record a battle starts from. UnitResolution goes through fixed steps that fill its fields:
 * stats, their check, skills, passives, starting state; snapshot then puts the fields together.
 * The order matters, since the starting state checks cooldowns against the resolved skills and may
 * rewrite their formulas. A combat profile in the source replaces the canonical stats and brings
 * modifiers, statuses, cooldowns and passive state. Faults carry the path of the field at fault,
 * and no unit is answered with them.
 */
#include "services/builds/unit_snapshots.h"

#include <algorithm>
#include <string>
#include <utility>

#include "services/builds/combat_profile_checks.h"
#include "services/builds/frozen_records.h"
#include "services/builds/initial_statuses.h"
#include "services/builds/skill_snapshots.h"
#include "sim/battle/modifier_schema.h"
#include "sim/battle/prince_stats.h"
#include "sim/battle/stats.h"
#include "sim/rules/bounded_integer.h"

using std::string_view;

namespace {

constexpr auto& field_or = FrozenRecords::field_or;

// In basis points, so this is minus 60 percent. Every unit carries it as its
// speed_penalty_floor_bp.
constexpr int64_t kSlowestSpeed = -6000;

// A unit on its way into a battle. The steps follow each other; the first fault ends them.
class UnitResolution {
 public:
  // Looks up what the source names.
  UnitResolution(const ContentDB& content, const Value& source, string_view path)
      : content_(content),
        source_(source),
        profile_(source["combat_profile"]),
        id_(source.text("unit_id")),
        definition_(content.get_definition("units", id_)),
        path_(path) {}

  // Existence and position are checked first, because the later steps read the definition freely.
  // Each step runs only if the one before it succeeded, and its fault is passed on unchanged.
  RuleResult resolve(const Value& stat_scale_bp) {
    if (definition_.empty()) return fault("unit_id", "Unit does not exist: " + id_);
    const Value position = field_or(source_, "position", definition_["default_slot"]);
    if (!FrozenRecords::_is_position(position)) {
      return fault("position", "Resolved unit position is invalid.");
    }
    resolve_stats(stat_scale_bp);
    RuleResult checked = check_stats();
    if (checked.ok) checked = resolve_skills();
    if (checked.ok) checked = resolve_passives();
    if (checked.ok) checked = resolve_start();
    if (!checked.ok) return checked;
    return {true, snapshot(position), {}, {}};
  }

 private:
  RuleResult fault(string_view field, string_view message) const {
    return FrozenRecords::fault(path_, field, message);
  }

  bool is_prince() const { return id_ == UnitSnapshots::PRINCE_ID; }

  // The authored stats, then what the battle, the request and at last the build make of them.
  void resolve_stats(const Value& stat_scale_bp) {
    const auto authored = [this](string_view stat) { return definition_.integer(stat); };
    // Some stats share one authored number: dexterity starts from agility, weapon_attack from
    // attack and hp from max_hp. They are separate entries from here on, so a scale for attack
    // leaves weapon_attack alone.
    stats_ = Object{{"max_hp", authored("max_hp")},
                    {"hp", authored("max_hp")},
                    {"attack", authored("attack")},
                    {"defense", authored("defense")},
                    {"agility", authored("agility")},
                    {"might", authored("might")},
                    {"dexterity", authored("agility")},
                    {"constitution", authored("constitution")},
                    {"willpower", authored("willpower")},
                    {"weapon_attack", authored("attack")},
                    {"critical_rate_bp", authored("crit_rate")},
                    {"critical_damage_bp", battles::Stats::kUsualCriticalDamage},
                    {"status_resistance_bp", authored("status_resistance")},
                    {"damage_bonus_bp", 0},
                    {"physical_damage_bonus_bp", 0},
                    {"magic_damage_bonus_bp", 0},
                    {"bleed_damage_bonus_bp", 0},
                    {"healing_bonus_bp", 0},
                    {"summon_health_bonus_bp", 0},
                    {"summon_damage_bonus_bp", 0},
                    {"extra_speed_bp", 0},
                    {"defense_ignore", 0},
                    {"normal_attack_bonus", 0}};
    for (const auto& [stat, scale] : stat_scale_bp.members()) {
      // A scale for a stat that is not in the table above is passed over, not added.
      if (!stats_.has(stat)) continue;
      stats_.set(stat, UnitSnapshots::_mul_bp_floor(stats_.integer(stat), scale.as_int()));
    }
    // Health follows the scaled max_hp, so a scale given for hp itself has no effect.
    stats_.set("hp", stats_["max_hp"]);
    override_stats(source_["stat_overrides"]);
    // The profile comes last: its final_stats replace scaled and overridden values for each
    // canonical stat. An overridden physical_raw_damage is dropped too, so that check_stats
    // reckons it anew from the final stats.
    if (!profile_.empty()) {
      for (const string_view stat : battles::Stats::kCanonical) {
        stats_.set(stat, profile_["final_stats"][stat]);
      }
      stats_.erase("physical_raw_damage");
    }
  }

  // Health can be named in several ways; the last one counts.
  void override_stats(const Value& overrides) {
    for (const auto& [stat, value] : overrides.members()) stats_.set(stat, value);
    if (source_.has("current_hp")) stats_.set("hp", source_["current_hp"]);
    // Later entries win, and all of them win over the current_hp of the source. With 40 there, and
    // overrides of hp 50 and current_hp 30, the unit starts with 30.
    const std::pair<const char*, const char*> names[] = {
        {"hp", "hp"}, {"current_hp", "hp"}, {"crit_rate_bp", "critical_rate_bp"}};
    for (const auto& [name, stat] : names) {
      if (!overrides.has(name)) continue;
      // The loop above has stored the override under its alias as well; without this the alias
      // would remain as a stat of its own. The string_view makes this a comparison of the text,
      // not of pointers.
      if (name != string_view(stat)) stats_.erase(name);
      stats_.set(stat, overrides[name]);
    }
  }

  // Nobody enters a battle dead, or with stats that it cannot reckon with.
  RuleResult check_stats() {
    // An override that lowers max_hp below the health already set is refused here; health is not
    // cut down to fit.
    const int64_t hp = stats_.integer("hp");
    if (hp < 1 || hp > stats_.integer("max_hp")) {
      return fault("current_hp", "Resolved HP must be within 1..max_hp.");
    }
    const std::string stats = "stats.";
    // Answers the name of a negative stat, which goes into the path of the fault, or an empty one
    // when there is none.
    const string_view negative = CombatProfileChecks::negative_stat(stats_);
    if (!negative.empty()) {
      return fault(stats + std::string(negative), "Resolved battle stats cannot be negative.");
    }
    // An overridden value is kept. A derived one is added before the loop below, so that it has to
    // pass the range check like the others.
    if (!stats_.has("physical_raw_damage")) stats_.set("physical_raw_damage", raw_damage());
    for (const auto& [stat, value] : stats_.members()) {
      // This also catches what _mul_bp_floor answers when it has no result: that number lies just
      // beyond the safe range.
      if (FrozenRecords::is_whole(value)) continue;
      return fault(stats + stat, "Resolved battle stat exceeds the canonical safe integer range.");
    }
    return {};
  }

  // What a plain blow of the unit does. Growth and medicine have strengthened the attack of the
  // prince's build beyond his weapon and his might.
  int64_t raw_damage() const {
    // For the prince, a weapon attack of 20 and 15 from might make 35. If his profile gives an
    // attack of 40, the answer is 40; without a profile it stays 35, whatever his attack. Other
    // units simply use their attack.
    const int64_t attack = stats_.integer("attack");
    if (!is_prince()) return attack;
    const int64_t armed = BoundedInteger::add(stats_.integer("weapon_attack"),
                                              PrinceStats::damage(stats_.integer("might")));
    return profile_.empty() ? armed : std::max(armed, attack);
  }

  // His skills, in the order in which he tries them.
  RuleResult resolve_skills() {
    // The skill_ids of the source go before the definition's own order.
    skill_priority_ = field_or(source_, "skill_ids", definition_["skill_priority"]).as_array();
    size_t index = 0;
    for (const Value& id : skill_priority_) {
      const Value skill = content_.get_definition("skills", id.as_text());
      // The index has not moved on yet, so the path names the very element that failed.
      if (id.as_text().empty() || skill.empty()) {
        return {false,
                {},
                FrozenRecords::element_of(path_, "skill_ids", index),
                "Skill does not exist: " + id.to_text()};
      }
      // The place in the list becomes the priority, counted from 0: the third skill gets 2. An id
      // listed twice has one entry here, with its later place, while skill_priority_ keeps both.
      skills_.set(id.as_text(),
                  SkillSnapshots::_skill_snapshot(skill, static_cast<int64_t>(index++)));
    }
    return {};
  }

  // What always holds for him: his nature, and what his build adds.
  RuleResult resolve_passives() {
    size_t index = 0;
    for (const Value& passive : definition_["passives"]) {
      // The number counts through all passives, not per type, and is padded to two digits: a
      // second passive of type "aura" becomes "aura_01". So passives of the same type do not
      // overwrite each other.
      const std::string number = std::to_string(index++);
      passives_.set(passive.text_or("type", "passive") + (number.size() < 2 ? "_0" : "_") + number,
                    passive);
    }
    // Without a profile this is an empty array, and the loop adds nothing.
    modifiers_ = UnitSnapshots::_normalized_modifiers(profile_["modifiers"]);
    for (const Value& modifier : modifiers_) {
      const std::string& id = modifier.text("instance_id");
      // Modifiers share one table with the passives of the definition, and setting an id again
      // would replace the earlier entry. Since each modifier is added before the next is checked,
      // two modifiers with the same id end here too.
      if (passives_.has(id)) {
        return fault("combat_profile.modifiers",
                     "Modifier instance ID collides with a definition passive ID.");
      }
      passives_.set(id, UnitSnapshots::_modifier_passive_snapshot(modifier));
    }
    return {};
  }

  // The state in which the unit begins.
  RuleResult resolve_start() {
    // A unit without a profile keeps the empty objects its fields start with. The magic can be
    // strengthened only now, because it needs both the resolved skills and the passive state read
    // just before.
    if (!profile_.empty()) {
      statuses_ = InitialStatuses::_normalized_initial_statuses(profile_["initial_statuses"]);
      cooldowns_ = field_or(profile_, "initial_cooldowns", Object{});
      passive_state_ = field_or(profile_, "initial_passive_state", Object{});
      strengthen_magic(passive_state_.integer("growth:willpower_potential"));
    }
    // A cooldown must belong to a skill the unit brings along, so resolve_skills has to have run.
    for (const auto& [skill, remaining] : cooldowns_.members()) {
      if (skills_.has(skill)) continue;
      return fault("combat_profile.initial_cooldowns." + skill,
                   "Initial cooldown references a skill outside the resolved loadout.");
    }
    // Statuses of the source are merged into those of the profile, not put in their place.
    if (source_.has("initial_statuses")) {
      statuses_ = InitialStatuses::merged(statuses_, source_["initial_statuses"]);
    }
    return {};
  }

  // Magic grows with what the profile has made of the prince's will.
  void strengthen_magic(int64_t potential) {
    if (potential <= 0) return;
    for (const auto& [id, skill] : Value(skills_).members()) {
      const Value formula = skill["damage_formula"];
      // Only magic skills whose formula is an object are rewritten; the others keep the damage
      // formula they were resolved with.
      if (skill.text("damage_type") != "magic" || !formula.is_object()) continue;
      skills_.set(id, "damage_formula",
                  SkillSnapshots::_potential_formula(formula, "willpower", potential));
    }
  }

  // What he does when no skill is ready.
  Value normal_attack() const {
    // The formula names a stat instead of holding its number, so damage follows the stat at the
    // time the formula is evaluated. The attack is enabled unless the definition says otherwise.
    return Object{
        {"enabled", definition_.flag("normal_attack_enabled", true)},
        {"target_rule",
         SkillSnapshots::_runtime_target_rule(definition_.text("normal_attack_rule"))},
        {"damage_type",
         SkillSnapshots::_runtime_damage_type(definition_.text("normal_attack_damage_type"))},
        {"can_crit", definition_.flag("normal_attack_can_crit")},
        {"damage_formula",
         Object{{"op", "stat"}, {"key", is_prince() ? "physical_raw_damage" : "attack"}}}};
  }

  // The first of the names that the source has, present but empty ones included.
  Value named(std::initializer_list<const char*> names, const Value& otherwise) const {
    for (const char* name : names) {
      if (source_.has(name)) return source_[name].to_text();
    }
    return otherwise;
  }

  // Reads what the steps have filled in, so it must come after them. Several values stand in the
  // record twice, under a current and an older name; both are written from the same local, which
  // keeps them equal.
  Value snapshot(const Value& position) const {
    const Value instance_id = source_.text("stable_instance_id");
    const Value team = definition_.text("faction") == "enemy" ? "enemy" : "player";
    // A unit without a named owner owns itself, while one without a named summoner has an empty
    // summoner.
    const Value owner = named({"owner_unit_id", "owner_instance_id"}, instance_id);
    const Value summoner = named({"summoner_unit_id", "summoner_instance_id"}, "");
    // The value of the source goes before the one in the definition.
    const Value action_bar = source_.integer(
        "initial_action_bar_bp", definition_["determinism"].integer("initial_action_bar_bp"));
    Value unit = Object{{"instance_id", instance_id},
                        {"definition_id", id_},
                        {"team", team},
                        {"role", UnitSnapshots::_unit_role(id_, definition_)},
                        {"owner_unit_id", owner},
                        {"summoner_unit_id", summoner},
                        {"text_id", definition_.text("text_id")},
                        {"faction", definition_.text("faction")},
                        {"boss_tag", definition_.flag("boss_tag")},
                        {"tags", field_or(definition_, "tags", Value::array())},
                        {"position", position},
                        {"stats", stats_},
                        {"initial", Object{{"hp", stats_["hp"]},
                                           {"action_bar_bp", action_bar},
                                           {"phase", 1},
                                           {"alive", true},
                                           {"cooldowns", cooldowns_},
                                           {"statuses", statuses_},
                                           {"defense_stances", Value::array()},
                                           {"timed_damage_buffs", Value::array()},
                                           {"intent", Object{}},
                                           {"phase_transitioned", false},
                                           {"normal_actions_completed", 0},
                                           {"passive_state", passive_state_}}},
                        {"normal_attack", normal_attack()},
                        {"speed_penalty_floor_bp", kSlowestSpeed},
                        {"skill_priority", skill_priority_},
                        {"skills", skills_},
                        {"passives", passives_},
                        {"modifiers", modifiers_},
                        {"phase_rules", field_or(definition_, "phase_rules", Value::array())},
                        {"summon_scaling", field_or(definition_, "summon_scaling", Object{})},
                        // The names that these had in older battles.
                        {"stable_instance_id", instance_id},
                        {"unit_id", id_},
                        {"side", team},
                        {"initial_action_bar_bp", action_bar},
                        {"owner_instance_id", owner},
                        {"summoner_instance_id", summoner}};
    // The field is left out when the definition has no placement, so readers must expect it to be
    // missing.
    if (definition_.has("placement")) {
      unit.set("summon_placement", definition_["placement"].to_text());
    }
    return unit;
  }

  // The content, the source, the id and the path are borrowed from the caller, so a UnitResolution
  // must not outlive them.
  const ContentDB& content_;
  const Value& source_;
  const Value profile_;
  // Must stay declared before definition_, which is looked up with it while the object is built.
  const std::string& id_;
  const Value definition_;
  const string_view path_;

  Value stats_;
  Value skill_priority_;
  // These start as empty objects, so that the snapshot holds objects even for a unit with no
  // skills, passives or profile.
  Value skills_ = Object{};
  Value passives_ = Object{};
  Value modifiers_;
  Value statuses_ = Object{};
  Value cooldowns_ = Object{};
  Value passive_state_ = Object{};
};

}  // namespace

RuleResult UnitSnapshots::_resolve_unit_snapshot(const ContentDB& content, const Value& source,
                                                 const Value& stat_scale_bp, string_view path) {
  return UnitResolution(content, source, path).resolve(stat_scale_bp);
}

// What a fighter is to the player.
string_view UnitSnapshots::_unit_role(string_view unit_id, const Value& definition) {
  // The order decides: the prince's id goes before tags, and tags go before the boss flag. A boss
  // tagged "summon" is a "summon", and a unit that nothing matches is an "enemy", whatever its
  // faction.
  if (unit_id == PRINCE_ID) return "prince";
  for (const char* role : {"summon", "partner", "hireling"}) {
    if (definition["tags"].contains(role)) return role;
  }
  return definition.flag("boss_tag") ? "boss" : "enemy";
}

Value UnitSnapshots::_modifier_passive_snapshot(Value modifier) {
  const ModifierSchema::Type* type = ModifierSchema::find(modifier.text("type"));
  // The trigger of a known type replaces the one the modifier brought. Unknown types, and types
  // without a trigger, leave it as it was.
  if (type && !type->trigger.empty()) modifier.set("trigger", type->trigger);
  return modifier;
}

Value UnitSnapshots::_normalized_modifiers(Value modifiers) {
  // Anything but an array counts as no modifiers.
  if (!modifiers.is_array()) return Value::array();
  // Ids are compared as text, so "m10" comes before "m2". With distinct ids, the order in which a
  // build lists its modifiers makes no difference to the result.
  modifiers.sort([](const Value& left, const Value& right) {
    return left.text("instance_id") < right.text("instance_id");
  });
  for (size_t i = 0; i < modifiers.size(); ++i) {
    for (const char* field :
         {"target_rows", "target_statuses_any", "target_tags_any", "clear_statuses"}) {
      Value list = modifiers[i][field];
      // One entry needs no sorting, and a field that is skipped here is not written to the
      // modifier.
      if (list.size() < 2) continue;
      list.sort(
          [](const Value& left, const Value& right) { return left.as_text() < right.as_text(); });
      modifiers.set(i, field, list);
    }
  }
  return modifiers;
}

int64_t UnitSnapshots::_mul_bp_floor(int64_t value, int64_t basis_points) {
  // Neither factor may be negative; the answer is then a number that check_stats refuses.
  // Otherwise 105 at 9000 basis points is 94.5, rounded down to 94.
  if (value < 0 || basis_points < 0) return BoundedInteger::kTooLarge;
  return BoundedInteger::share(value, basis_points, RuleInterpreter::BASIS_POINTS);
}
