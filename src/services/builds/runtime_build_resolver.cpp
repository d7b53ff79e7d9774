/*
 * Turns the prince of a saved chapter into the profile with which he enters a battle: stats,
 * modifiers, statuses and passive state. resolve_prince collects the sources of his build, gives
 * each combat modifier its figures for the level, and sums attributes and stat modifiers into
 * Totals, from which final_stats derives the rest. Limits are applied last, and the three limited
 * stats also go out as they were before. The two equipment functions at the end stand apart: one
 * finds an owned piece by its id, the other raises a definition by the piece's enhancement. The
 * chapter itself is never changed.
 */
#include "services/builds/runtime_build_resolver.h"

#include <algorithm>
#include <array>
#include <string>

#include "core/failure.h"
#include "core/text_format.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/build_sources.h"
#include "services/builds/initial_statuses.h"
#include "services/content/fighter_words.h"
#include "services/documents/chapter_context.h"
#include "sim/battle/prince_stats.h"
#include "sim/rules/bounded_integer.h"
#include "sim/rules/rule_interpreter.h"

using std::string_view;

namespace {

using BoundedInteger::kWhole;

// A field with this ending holds one value for each level. _runtime_modifier stores the fitting
// one under the name without the ending, and stat_modifiers goes by that same shorter name.
constexpr string_view kByLevel = "_by_level";

constexpr auto& kAttributes = FighterWords::ATTRIBUTE_TAGS;
// Only these are passed on to battles by passive_state. Any other id in pursuer_trait_ids still
// counts as a passive in all_stats_bonus.
constexpr const char* kPursuerTraits[] = {"pursuer_boss_hunter", "pursuer_breakout_instinct",
                                          "pursuer_last_stand_momentum"};

// Battles give these their triggers themselves.
constexpr string_view kTriggeredTypes[] = {
    "on_prince_kill_action_bar", "on_enemy_defeat_count_heal", "on_bleeding_enemy_death_heal",
    "on_bleeding_enemy_death_transfer"};

// No growth goes so far; it keeps the numbers of damaged saves within what can be reckoned with.
constexpr int64_t kHighestGrowth = 1'000'000;

// The sums that the prince's stats are made of: one for each stat, and the share by which his
// health is raised.
class Totals {
 public:
  // Only for names that have a sum; add() is the one that copes with unknown names.
  int64_t& operator[](string_view name) { return sums_[find(name)]; }

  // What no sum is kept of is left out: these stats follow from others.
  void add(string_view name, int64_t amount) {
    // hp, attack and agility are passed over because final_stats works them out from max_hp, from
    // might with weapon_attack, and from dexterity.
    const size_t index = find(name);
    if (index >= sums_.size() || name == "hp" || name == "attack" || name == "agility") return;
    sums_[index] = BoundedInteger::add(sums_[index], amount);
  }
  // Adds several at once.
  void add_all(const Value& modifiers) {
    for (const auto& [name, amount] : modifiers.members()) add(name, amount.as_int());
  }

 private:
  static constexpr auto& kStats = battles::Stats::kCanonical;

  // The place of a sum; behind the last one when none is kept.
  static size_t find(string_view name) {
    // This share isn't a stat and takes the extra place at the end. With 20 stats, they would have
    // places 0 to 19, the share 20, and an unknown name would give 21, which lies outside the
    // array.
    if (name == "max_hp_bonus_bp") return kStats.size();
    const auto found = std::ranges::find(kStats, name);
    return found == kStats.end() ? kStats.size() + 1 : static_cast<size_t>(found - kStats.begin());
  }

  std::array<int64_t, kStats.size() + 1> sums_{};
};

// By how much the sources raise all attributes, for every upgrade and passive that he has.
int64_t all_stats_bonus(const BuildSources& sources, const Value& prince) {
  // Upgrades count by level and not by number: two endpoint passives, one pursuer trait and
  // upgrades at levels 3 and 1 make 7 passives.
  const auto endpoint_passives = static_cast<int64_t>(prince["endpoint_passive_ids"].size());
  int64_t passives = endpoint_passives;
  if (prince["pursuer_trait_ids"].is_array()) {
    passives += static_cast<int64_t>(prince["pursuer_trait_ids"].size());
  }
  for (const auto& [id, level] : prince["upgrade_levels"].members()) {
    // A level below 0 counts as none, so it can't take away from the others.
    passives += std::max<int64_t>(0, level.as_int());
  }
  int64_t total = 0;
  for (const auto& [definition, level] : sources) {
    const Value* scaling = definition.find("precombat_scaling");
    if (!scaling) continue;
    const std::string& kind = scaling->text("kind");
    int64_t count = 0;
    if (kind == "all_stats_per_passive") {
      // Whole division: 7 passives with a per_count of 3 count as 2. Raising per_count to at least
      // 1 rules out a division by zero.
      count = passives / std::max<int64_t>(1, scaling->integer("per_count", 1));
    } else if (kind == "all_stats_per_endpoint_passive") {
      count = endpoint_passives;
    }
    const int64_t bonus =
        std::max<int64_t>(0, BoundedInteger::share(count, scaling->integer("bonus_bp")));
    // Without max_bonus_bp the bonus is its own limit. Each source is limited by itself, so
    // several of them together may go beyond the limit of any one.
    const int64_t most = std::max<int64_t>(0, scaling->integer("max_bonus_bp", bonus));
    total = BoundedInteger::add(total, std::min(bonus, most));
  }
  return total;
}

// Attributes and modifiers, summed up.
Totals sum_up(const Value& chapter, const BuildSources& sources) {
  const Value prince = chapter["prince"];
  const Value flags = chapter["flags"];
  Totals totals;
  // The base that he has without any source: 500 basis points, which is 5 percent.
  totals.add("critical_rate_bp", 500);
  totals.add("max_hp", flags.integer("doctor_health"));
  for (const string_view attribute : kAttributes) {
    totals.add(attribute, prince.integer(attribute));
    // The name of the flag is put together from the attribute, so a search for the full name won't
    // lead here.
    totals.add(attribute, flags.integer(std::string("hunter_").append(attribute)));
    for (const char* growth : {"training_growth", "meal_growth", "legacy_growth"}) {
      totals.add(attribute, prince[growth].integer(attribute));
    }
  }
  for (const auto& [definition, level] : sources) {
    totals.add_all(RuntimeBuildResolver::stat_modifiers(definition, level));
  }
  // Comes after everything was added, so it also raises what training, meals and equipment gave.
  // The bonuses of all sources are summed and applied once: 500 basis points turn 40 into 42.
  if (const int64_t bonus = all_stats_bonus(sources, prince)) {
    for (const string_view attribute : kAttributes) {
      totals[attribute] = BoundedInteger::share(totals[attribute], kWhole + bonus, kWhole);
    }
  }
  return totals;
}

// Damaged or negative growth is brought into range here, so products such as 200 times the growth
// stay far within 64 bits.
int64_t growth_of(const Value& prince, const char* direction) {
  return std::clamp<int64_t>(prince["permanent_growth"].integer(direction), 0, kHighestGrowth);
}

// The stats that count only up to a limit, as high as all his things together would make them.
Value unlimited_stats(const Value& prince, Totals totals) {
  // final_stats takes its limited values from these and needs the full critical rate to see how
  // much of it is too much. Each step of critical growth adds 50 basis points, so 10 steps make
  // 500.
  return Object{
      {"critical_rate_bp", totals["critical_rate_bp"] + 50 * growth_of(prince, "critical_rate")},
      {"status_resistance_bp",
       PrinceStats::resistance(totals["constitution"]) + totals["status_resistance_bp"]},
      {"extra_speed_bp", totals["extra_speed_bp"]}};
}

// The prince's stats as battles and screens see them.
Value final_stats(const Value& chapter, Totals totals, const Value& unlimited) {
  using BoundedInteger::add;
  using BoundedInteger::share;
  const Value prince = chapter["prince"];
  const auto growth = [&](const char* direction) { return growth_of(prince, direction); };
  const auto limited = [&](const char* stat) {
    return RuleInterpreter::apply_known_cap(stat, unlimited.integer(stat));
  };
  const int64_t constitution = totals["constitution"];
  const int64_t might = totals["might"];

  const int64_t own_health = PrinceStats::health(constitution, growth("constitution_potential"));
  // Flat health is added before the share is applied: 200 of his own and 50 more, raised by 1000
  // basis points, make 275. The demon cost is taken off only afterwards, so a cost of 30 leaves
  // 245.
  const int64_t healthy =
      share(own_health + totals["max_hp"], kWhole + totals["max_hp_bonus_bp"], kWhole);
  // Never below 1, however high the cost. The clamp in the next step also relies on it, as its
  // upper bound mustn't lie below its lower one.
  const int64_t max_hp = std::max<int64_t>(1, add(healthy, -prince.integer("demon_health_cost")));
  // Saved health may exceed a maximum that has sunk since, and is then cut down to it. Without a
  // saved value he has full health.
  const int64_t hp = std::clamp<int64_t>(prince.integer("current_hp", max_hp), 1, max_hp);
  const int64_t attack =
      add(totals["weapon_attack"] + PrinceStats::damage(might, growth("might_potential")),
          chapter["flags"].integer("doctor_attack"));

  // Half of what is too much for the critical rate goes into its damage.
  constexpr int64_t kMostCritical = RuntimeBuildResolver::CRITICAL_RATE_CAP_BP;
  // Must be the rate before its limit, or nothing would ever be left over. If the limit were 7500,
  // a rate of 8500 would have 1000 too much and add 500 to the damage.
  const int64_t critical_rate = unlimited.integer("critical_rate_bp");
  const int64_t critical_damage =
      battles::Stats::kUsualCriticalDamage + totals["critical_damage_bp"] +
      200 * growth("critical_damage") +
      share(std::max<int64_t>(0, critical_rate - kMostCritical),
            RuntimeBuildResolver::CRITICAL_OVERFLOW_TO_DAMAGE_BP, kWhole);

  // agility repeats dexterity, so the two can't differ.
  return Object{{"max_hp", max_hp},
                {"hp", hp},
                {"attack", attack},
                {"defense", totals["defense"]},
                {"agility", totals["dexterity"]},
                {"might", might},
                {"dexterity", totals["dexterity"]},
                {"constitution", constitution},
                {"willpower", totals["willpower"]},
                {"weapon_attack", totals["weapon_attack"]},
                {"critical_rate_bp", std::min(critical_rate, kMostCritical)},
                {"critical_damage_bp", critical_damage},
                {"status_resistance_bp", limited("status_resistance_bp")},
                {"extra_speed_bp", limited("extra_speed_bp")},
                {"damage_bonus_bp", totals["damage_bonus_bp"]},
                {"physical_damage_bonus_bp", totals["physical_damage_bonus_bp"]},
                {"magic_damage_bonus_bp", totals["magic_damage_bonus_bp"]},
                {"bleed_damage_bonus_bp", totals["bleed_damage_bonus_bp"]},
                {"healing_bonus_bp", totals["healing_bonus_bp"]},
                {"summon_health_bonus_bp", totals["summon_health_bonus_bp"]},
                {"summon_damage_bonus_bp", totals["summon_damage_bonus_bp"]},
                {"defense_ignore", totals["defense_ignore"]},
                {"normal_attack_bonus", totals["normal_attack_bonus"]}};
}

// What the prince brings along beside his modifiers: growth of the profile and the trait that he
// took from a pursuer.
Value passive_state(const Value& prince, int64_t chapter) {
  Value state = Object{};
  for (const char* potential : {"willpower_potential", "dexterity_potential"}) {
    // A level of 0 or less leaves no key at all. PrinceSkill::of reads the willpower entry under
    // this very name, so both places have to change together.
    const int64_t level = prince["permanent_growth"].integer(potential);
    if (level > 0) state.set(std::string("growth:") + potential, level);
  }
  for (const char* trait : kPursuerTraits) {
    // Before chapter 2 the traits stay out of the state, even if the save lists them.
    if (chapter >= 2 && prince["pursuer_trait_ids"].contains(trait)) {
      state.set(std::string("campaign_trait:") + trait, true);
    }
  }
  return state;
}

// Any chapter number other than 2 and 3 gets the rules of the first.
int64_t rules_version(int64_t chapter) {
  if (chapter == 3) return BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION;
  return chapter == 2 ? BattleInputBuilder::CAMPAIGN_BATTLE_RULES_VERSION
                      : BattleInputBuilder::BATTLE_RULES_VERSION;
}

// The row of a table that a level has reached; a single row may count for every level.
Value level_entry(const Value& table, int64_t level, int64_t max_level) {
  if (table.empty() || level <= 0) return Object{};
  const auto rows = static_cast<int64_t>(table.size());
  // Levels beyond the table stay at its last row: with 3 rows, level 5 reads the third.
  Value entry = table[std::min(level, rows) - 1];
  // In a table of several rows each already holds the full amount for its level. A single row is
  // multiplied instead, if the definition has more than one level: 4 becomes 12 at level 3.
  if (rows > 1 || max_level <= 1) return entry;
  for (const auto& [stat, value] : table[0].members()) {
    entry.set(stat, BoundedInteger::share(value.as_int(), level));
  }
  return entry;
}

}  // namespace

Value RuntimeBuildResolver::resolve_prince(const ContentDB& content, const Value& chapter,
                                           bool allow_lab_artifacts) {
  if (!content.is_loaded()) return failure("ContentDB must be loaded");
  const BuildSources sources(content, chapter, allow_lab_artifacts);
  // The sources tell of their failure only through error(), so it is asked before anything loops
  // over them.
  if (!sources.error().empty()) return failure(sources.error());

  const Value prince = chapter["prince"];
  const int64_t chapter_number = ChapterContext::chapter_for_state(chapter);
  Value source_ids = Value::array();
  Value modifiers = Value::array();
  Value state = passive_state(prince, chapter_number);
  for (const auto& [definition, level] : sources) {
    const Value source_id = definition.text("id");
    source_ids.push(source_id);
    for (const Value& entry : definition["combat_modifiers"]) {
      if (!entry.is_object()) {
        return failure("invalid combat modifier on " + source_id.as_text());
      }
      // The number runs on across all sources, starting at 0000. It depends on their order, and
      // the keys of the passive state below are built on it.
      const std::string id = TextFormat::fill("runtime/modifier/%04d", {modifiers.size()});
      Value modifier = _runtime_modifier(entry, level);
      // Both ids are set after the figures for the level, so they replace anything that the
      // content holds under these names.
      modifier.set("instance_id", id);
      modifier.set("source_id", source_id);
      if (definition.flag("run_limited_charges") && entry.text("type") == "death_prevention") {
        // The chapter counts spent charges by source, the battle by instance; this carries the
        // count from one to the other. A negative count is taken as 0.
        const int64_t used = prince["passive_charges_used"].integer(source_id.as_text());
        state.set(id + ":uses", std::max<int64_t>(0, used));
        state.set(id + ":run_limited", true);
      }
      modifiers.push(modifier);
    }
  }
  const bool is_weak = prince.flag("next_battle_weakness");
  const Totals totals = sum_up(chapter, sources);
  // Worked out once for two uses: as the basis of the limited stats and as a part of the result.
  const Value unlimited = unlimited_stats(prince, totals);
  const Value profile =
      Object{{"battle_rules_version", rules_version(chapter_number)},
             {"final_stats", final_stats(chapter, totals, unlimited)},
             {"initial_statuses", is_weak ? InitialStatuses::weakened()
                                          : InitialStatuses::_normalized_initial_statuses({})},
             {"initial_cooldowns", Object{}},
             {"initial_passive_state", state},
             {"modifiers", modifiers}};
  return Object{
      {"ok", true}, {"profile", profile}, {"source_ids", source_ids}, {"unlimited", unlimited}};
}

Value RuntimeBuildResolver::stat_modifiers(const Value& definition, int64_t level) {
  const Value* table = definition.find("integer_modifiers_by_level");
  // A table takes the place of integer_modifiers and isn't added to them. Without one, the same
  // figures hold at every level.
  if (!table) return definition["integer_modifiers"].as_object();
  Value modifiers = level_entry(*table, level, definition.integer("max_level", 1));
  // What a combat modifier scales by itself must not count twice.
  for (const Value& entry : definition["combat_modifiers"]) {
    // Both forms of a name remove the stat: might_by_level in a combat modifier drops might from
    // the row, and so does a plain might.
    for (const auto& [name, value] : entry.members()) {
      modifiers.erase(name.ends_with(kByLevel) ? name.substr(0, name.size() - kByLevel.size())
                                               : name);
    }
  }
  return modifiers;
}

Value RuntimeBuildResolver::_runtime_modifier(const Value& modifier, int64_t level) {
  // Changes are made to a copy while the loop runs over the original, so erasing a field doesn't
  // disturb the loop.
  Value resolved = modifier;
  for (const auto& [name, values] : modifier.members()) {
    if (!name.ends_with(kByLevel)) continue;
    resolved.erase(name);
    // An empty list disappears without a value in its place.
    if (values.empty()) continue;
    const auto last = static_cast<int64_t>(values.size());
    // With three values, level 5 takes the third and level 0 the first. level_entry differs here:
    // it gives nothing for level 0.
    resolved.set(name.substr(0, name.size() - kByLevel.size()),
                 values[std::clamp<int64_t>(level, 1, last) - 1]);
  }
  const auto* end = std::end(kTriggeredTypes);
  if (std::find(std::begin(kTriggeredTypes), end, modifier.text("type")) != end) {
    resolved.erase("trigger");
  }
  return resolved;
}

// Searches the inventory first and then the loot that is still pending, and takes the first match.
// An empty object means that there is none; an empty id is turned away at once, so it can't match
// a piece whose own id is empty.
Value RuntimeBuildResolver::find_equipment_instance(const Value& chapter,
                                                    const std::string& instance_id) {
  if (instance_id.empty()) return Object{};
  for (const Value& owned : {chapter["inventory"], chapter["exploration"]["pending_loot"]}) {
    for (const Value& instance : owned["equipment_instances"]) {
      if (instance.text("instance_id") == instance_id) return instance;
    }
  }
  return Object{};
}

// Gives the definition back unchanged when the piece has no enhancement or belongs to another
// definition, so callers needn't test for either.
Value RuntimeBuildResolver::equipment_definition_for_instance(const Value& definition,
                                                              const Value& instance) {
  const int64_t enhancement = instance.integer("special_enhancement");
  if (enhancement <= 0 || instance.text("definition_id") != definition.text("id")) {
    return definition;
  }
  Value enhanced = definition;
  for (const auto& [stat, value] : definition["integer_modifiers"].members()) {
    // Drawbacks don't grow with the enhancement; only figures above 0 do.
    if (value.as_int() <= 0) continue;
    // A tenth more for each level, rounded up.
    const __int128 tenths = __int128{value.as_int()} * (__int128{10} + enhancement);
    // A value of 15 at level 1 gives 165 tenths; with 9 added, the division by 10 yields 17
    // instead of 16. The product is reckoned in 128 bits, so it can't overflow before it is
    // bounded.
    enhanced.set("integer_modifiers", stat, BoundedInteger::bounded((tenths + 9) / 10));
  }
  return enhanced;
}
