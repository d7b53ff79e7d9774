/*
 * Turns the prince's definition and the pieces of a build into his final stats, his combat profile
 * and the rows that trace his numbers. The constructor does the arithmetic once and keeps the
 * result in final_stats_, which both the profile and the rows read. Modifiers and source ids are
 * not kept, so those methods go through the pieces again. The definition and the pieces are held
 * by reference, so both must outlive the object.
 */
#include "lab/balance/derived_prince.h"

#include <algorithm>

#include "core/text_format.h"
#include "lab/balance/phase3_build_resolver.h"
#include "services/builds/initial_statuses.h"
#include "services/builds/runtime_build_resolver.h"
#include "sim/battle/prince_stats.h"
#include "sim/battle/stats.h"
#include "sim/rules/bounded_integer.h"
#include "sim/rules/rule_interpreter.h"

namespace {

using BoundedInteger::kWhole;

constexpr char kMagicBolt[] = "skill_ch1_prince_magic_bolt";

// The definition gives no base for these, so each starts at zero. The list also decides what a
// piece may change: a stat that is neither here nor among the five base values is passed over.
constexpr WordList kAdded = {"max_hp",
                             "max_hp_bonus_bp",
                             "defense",
                             "weapon_attack",
                             "extra_speed_bp",
                             "damage_bonus_bp",
                             "physical_damage_bonus_bp",
                             "magic_damage_bonus_bp",
                             "bleed_damage_bonus_bp",
                             "healing_bonus_bp",
                             "summon_health_bonus_bp",
                             "summon_damage_bonus_bp",
                             "defense_ignore",
                             "normal_attack_bonus",
                             "status_resistance_bp"};

}  // namespace

// Adds up his pieces and works out what follows from his attributes.
DerivedPrince::DerivedPrince(const Value& definition, const std::vector<BuildPiece>& pieces)
    : definition_(definition), pieces_(pieces) {
  // Pieces speak of dexterity and critical_rate_bp where the definition says agility and
  // crit_rate. The sums use the names of the pieces, so that both add up under one key.
  Value sums = Object{{"might", definition.integer("might")},
                      {"dexterity", definition.integer("agility")},
                      {"constitution", definition.integer("constitution")},
                      {"willpower", definition.integer("willpower")},
                      {"critical_rate_bp", definition.integer("crit_rate")}};
  for (const std::string_view stat : kAdded) sums.set(stat, 0);
  for (const auto& [piece, level] : pieces) {
    for (const auto& [stat, amount] :
         RuntimeBuildResolver::stat_modifiers(piece, level).members()) {
      // Adds only to a sum that exists already, so an unknown stat name in a piece creates no new
      // entry.
      if (sums.has(stat)) sums.set(stat, sums.integer(stat) + amount.as_int());
    }
  }

  // Read after the loop, so that constitution and might from pieces also raise health and damage.
  const int64_t constitution = sums.integer("constitution");
  const int64_t might = sums.integer("might");
  // Flat health is added before the bonus, which therefore raises both. With 105 from
  // constitution, 20 flat and 1000 basis points, 125 * 11000 / 10000 gives 137. Multiplying before
  // dividing drops the fraction only once.
  const int64_t max_hp = (PrinceStats::health(constitution) + sums.integer("max_hp")) *
                         (kWhole + sums.integer("max_hp_bonus_bp")) / kWhole;
  final_stats_ = Object{};
  // Copies the plain sums first. The lines below replace what they derive or cap under the same
  // name, so they must come after this loop.
  for (const std::string_view stat : Phase3BuildResolver::CANONICAL_STATS) {
    final_stats_.set(stat, sums.integer(stat));
  }
  final_stats_.set("max_hp", max_hp);
  final_stats_.set("hp", max_hp);
  final_stats_.set("attack", sums.integer("weapon_attack") + PrinceStats::damage(might));
  // The same number again under the name that the definition uses.
  final_stats_.set("agility", sums["dexterity"]);
  final_stats_.set("critical_rate_bp", RuleInterpreter::apply_known_cap(
                                           "critical_rate_bp", sums.integer("critical_rate_bp")));
  final_stats_.set("critical_damage_bp", battles::Stats::kUsualCriticalDamage);
  // The share from constitution and the share from pieces are added before the cap, so the cap
  // limits their total.
  final_stats_.set("status_resistance_bp",
                   RuleInterpreter::apply_known_cap("status_resistance_bp",
                                                    PrinceStats::resistance(constitution) +
                                                        sums.integer("status_resistance_bp")));
}

// Numbers his modifiers through, so that battles can tell them apart.
Value DerivedPrince::_derive_prince_profile(const std::string& build_class) const {
  const std::string name = build_class.empty() ? "x" : TextFormat::lowercase(build_class);
  Value modifiers = Value::array();
  for (const auto& [piece, level] : pieces_) {
    for (const Value& entry : piece["combat_modifiers"]) {
      Value modifier = RuntimeBuildResolver::_runtime_modifier(entry, level);
      // Skipped before the numbering, so that a modifier that comes to nothing leaves no gap in
      // the ids.
      if (modifier.empty()) continue;
      // The number is the count of modifiers kept so far, over all pieces together, so it doesn't
      // start again with each piece. For class "B" the ids run phase3_b_00, phase3_b_01 and so on.
      modifier.set("instance_id", TextFormat::fill("phase3_%s_%02d", {name, modifiers.size()}));
      modifier.set("source_id", piece["id"]);
      modifiers.push(modifier);
    }
  }
  return Object{{"battle_rules_version", Phase3BuildResolver::BATTLE_RULES_VERSION},
                {"final_stats", final_stats_},
                {"initial_statuses", InitialStatuses::_normalized_initial_statuses({})},
                {"initial_cooldowns", Object{}},
                {"initial_passive_state", Object{}},
                {"modifiers", modifiers}};
}

// Tells of each attribute, and of the stats that decide a fight.
Value DerivedPrince::_attribute_rows(const Value& build) const {
  Value rows = Value::array();
  // The status can be fixed because resolve_build asks for these rows only after the audit has
  // found no errors.
  const auto add = [&](const char* category, std::string_view name, int64_t value,
                       const Value& source_ids) {
    rows.push(Object{{"build_id", build.text("build_id")},
                     {"category", category},
                     {"entry", name},
                     {"source_ids", source_ids},
                     {"resolved_value", value},
                     {"status", "PASS"}});
  };
  for (const std::string_view attribute : Phase3BuildResolver::ATTRIBUTE_KEYS) {
    add("attribute", attribute, final_stats_.integer(attribute), sources_of({attribute}));
  }
  // The stats named here are those that the constructor's formula for max_hp uses. If the formula
  // takes in another one, it has to be named here too, or the row leaves out pieces that count.
  add("derived_stat", "max_hp", final_stats_.integer("max_hp"),
      sources_of({"constitution", "max_hp", "max_hp_bonus_bp"}));
  add("derived_stat", "physical_raw_damage", final_stats_.integer("attack"),
      sources_of({"might", "weapon_attack"}));
  add("derived_stat", "defense", final_stats_.integer("defense"), sources_of({"defense"}));
  if (build["prince_skill_ids"].contains(kMagicBolt)) {
    Value source_ids = sources_of({"willpower"});
    source_ids.push(kMagicBolt);
    // Worked out here alone, as final_stats_ has no such entry. Willpower 7 gives 7 * 18000 /
    // 10000, cut to 12, and so 17 with the fixed 5.
    add("derived_stat", "magic_bolt_raw_damage",
        5 + final_stats_.integer("willpower") * 18000 / kWhole, source_ids);
  }
  return rows;
}

// Counts a piece also when what it adds is nothing at its level.
Value DerivedPrince::sources_of(const Words& stats) const {
  // The definition comes first whatever the pieces do, so no row is without a source.
  Value source_ids = Value::array({definition_["id"]});
  for (const auto& [piece, level] : pieces_) {
    const Value modifiers = RuntimeBuildResolver::stat_modifiers(piece, level);
    // One match is enough, so a piece that changes several of the stats is still named once per
    // entry in the list.
    if (std::any_of(stats.begin(), stats.end(),
                    [&](std::string_view stat) { return modifiers.has(stat); })) {
      source_ids.push(piece["id"]);
    }
  }
  return source_ids;
}
