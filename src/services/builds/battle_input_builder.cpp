/*
 * Builds the sealed input of a battle from a request and the loaded content.
 * BattleInputBuilder::build runs the steps of a BattlePreparation in a fixed order: checks,
 * players, enemies, later units, document, hash. The steps share the units on the field and the
 * ids of what can be summoned, which grow as units are added and are read by add_later_units. Each
 * step hands back a RuleResult, and the first that is not ok is returned in place of an input.
 */
#include "services/builds/battle_input_builder.h"

#include <algorithm>
#include <string>

#include "core/canonical_json.h"
#include "services/builds/battle_phases.h"
#include "services/builds/battle_request_checks.h"
#include "services/builds/enemy_strength.h"
#include "services/builds/fielded_units.h"
#include "services/builds/frozen_records.h"
#include "services/builds/initial_statuses.h"
#include "services/builds/summon_blueprints.h"
#include "services/builds/unit_snapshots.h"
#include "services/documents/expedition_skill_rules.h"

using std::string_view;

namespace {

constexpr char kRequest[] = "request";

// The friendly matches in which the prince alone stands against somebody of his own side, with the
// rules from which on they are fought.
struct Spar {
  // A match counts as a spar when the id is equal, the rules are at least first_rules and the
  // chapter, if one is given, is that of the encounter.
  string_view encounter_id;
  int64_t first_rules;
  string_view chapter;  // "" for any
};
constexpr Spar kSpars[] = {
    {"encounter_ch2_spar_b", BattleInputBuilder::CAMPAIGN_BATTLE_RULES_VERSION, ""},
    {"encounter_ch3_spar_sword", BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION, "chapter_3"},
    {"encounter_ch3_spar_spear", BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION, "chapter_3"},
    {"encounter_ch3_spar_archer", BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION, "chapter_3"}};

// Saves the prince from his first death with half of his health.
const Value& rebirth() {
  // 5000 of 10000 basis points make the half. add_players puts this among the modifiers of the
  // prince when the expedition skill is REBIRTH.
  static const Value kRebirth = Object{{"instance_id", "expedition/rebirth"},
                                       {"source_id", ExpeditionSkillRules::REBIRTH},
                                       {"type", "death_prevention"},
                                       {"hp_after", 1},
                                       {"hp_after_bp", 5000},
                                       {"max_uses", 1},
                                       {"clear_statuses", true}};
  return kRebirth;
}

// One battle on its way from the request to the sealed input. The steps follow each other; the
// first fault ends them.
class BattlePreparation {
 public:
  // Looks up what the request names.
  BattlePreparation(const ContentDB& content, const Value& request)
      : content_(content),
        request_(request),
        encounter_(content.get_definition("encounters", request.text("encounter_id"))),
        rules_version_(
            request.integer("battle_rules_version", BattleInputBuilder::BATTLE_RULES_VERSION)),
        expedition_skill_(request.text("expedition_skill_id")),
        enemies_(request) {}

  // A skill that the content does not offer to expeditions cannot be brought along.
  RuleResult check_expedition_skill() const {
    // A battle without an expedition skill is the plain case and passes.
    if (expedition_skill_.empty()) return {};
    const Value skill = content_.get_definition("skills", expedition_skill_);
    // All three must hold: a formal skill that is switched off is refused like an unknown one.
    if (skill.text("coverage") == "formal" && skill.text("source_kind") == "expedition_skill" &&
        skill.flag("enabled")) {
      return {};
    }
    return FrozenRecords::fault(kRequest, "expedition_skill_id",
                                "Expedition skill must be a formal enabled expedition definition.");
  }

  // There must be somebody to fight.
  RuleResult check_encounter() const {
    // An id that the content does not know shows as an empty definition.
    if (!encounter_.empty()) return {};
    return FrozenRecords::fault(kRequest, "encounter_id",
                                "Encounter does not exist: " + request_.text("encounter_id"));
  }

  // The player's side as it was asked for, the prince among them.
  RuleResult add_players() {
    bool has_prince = false;
    size_t index = 0;
    // Taken by value, since the rebirth modifier may be added to the unit before it is resolved.
    for (Value source : request_["player_units"]) {
      const std::string path = FrozenRecords::element_of(kRequest, "player_units", index++);
      const bool is_prince = source.text("unit_id") == UnitSnapshots::PRINCE_ID;
      if (is_prince && expedition_skill_ == ExpeditionSkillRules::REBIRTH) {
        // The modifier goes into the combat profile, so without one the request is refused rather
        // than the skill silently lost.
        if (!source["combat_profile"].is_object()) {
          return FrozenRecords::fault(
              kRequest, "player_units",
              "Expedition rebirth requires the prince runtime combat profile.");
        }
        source.push("combat_profile", "modifiers", rebirth());
      }
      // Comes after the rebirth modifier is pushed, so that the snapshot is made from a profile
      // that holds it.
      const RuleResult resolved = UnitSnapshots::_resolve_unit_snapshot(content_, source, {}, path);
      if (!resolved.ok) return resolved;
      // Judged by the resolved unit, not by what the request says of it.
      if (resolved.value.text("faction") == "enemy") {
        return FrozenRecords::fault(path, "unit_id",
                                    "Player formation cannot contain an enemy definition.");
      }
      RuleResult added = add(resolved.value, path);
      if (!added.ok) return added;
      has_prince = has_prince || is_prince;
    }
    // Asked only after the whole list, as the prince may stand anywhere in it. An empty list ends
    // here too.
    if (has_prince) return {};
    return FrozenRecords::fault(kRequest, "player_units",
                                "A battle input must contain the prince.");
  }

  // The encounter's side.
  RuleResult add_enemies() {
    size_t index = 0;
    for (const Value& member : encounter_["members"]) {
      const std::string path = FrozenRecords::element_of("encounter", "members", index++);
      RuleResult resolved = enemies_.resolve(content_, member, path);
      if (!resolved.ok) return resolved;
      Value& unit = resolved.value;
      // Has to happen before the unit is added below, for `add` takes it as it stands then. The
      // stun is merged with the statuses that the unit already begins with.
      if (expedition_skill_ == ExpeditionSkillRules::STILLNESS) {
        unit.set("initial", "statuses",
                 InitialStatuses::merged(unit["initial"]["statuses"], Object{{"stun", true}}));
      }
      // Somebody of the prince's own side may stand here only in a spar. All three fields are then
      // turned to "enemy", and `input` sorts the unit into the enemy team by the second of them.
      if (unit.text("faction") != "enemy") {
        if (!is_spar()) {
          return FrozenRecords::fault(path, "unit_id",
                                      "Enemy encounter members must use enemy definitions.");
        }
        for (const char* field : {"faction", "team", "role"}) unit.set(field, "enemy");
      }
      RuleResult added = add(unit, path);
      if (!added.ok) return added;
    }
    return {};
  }

  // What can still join the battle once it has begun.
  RuleResult add_later_units() {
    // From here on the units stand by id, so the sealed document does not depend on the order in
    // which the request lists them.
    units_.sort_by_id();
    // Phases come before summons: resolving them adds the reinforcements and what these can call
    // to summon_ids_, from which the blueprints are then made.
    const RuleResult phases = BattlePhases::_resolve_phase_rules(
        content_, encounter_["phase_rules"], request_["flags"], units_, enemies_, summon_ids_);
    if (!phases.ok) return phases;
    phase_rules_ = phases.value;
    // Writes the phases into the units on the field, before the blueprints are resolved with those
    // same units.
    BattlePhases::_apply_phase_rules_to_units(units_, phase_rules_);
    const RuleResult summons =
        SummonBlueprints::_resolve_summon_blueprints(content_, summon_ids_, units_.units, enemies_);
    if (!summons.ok) return summons;
    blueprints_ = summons.value;
    return {};
  }

  // All of it as one document, not yet sealed.
  Value input(const Value& rng_start, const std::string& run_seed) const {
    Value flags = request_["flags"];
    // The skill travels as a flag named after it: a skill "x" sets "expedition_skill:x".
    if (!expedition_skill_.empty()) flags.set("expedition_skill:" + expedition_skill_, true);
    Value teams = Object{{"player", Value::array()}, {"enemy", Value::array()}};
    // Each unit appears twice in the document, here under its team and again in the flat list
    // `units`.
    for (const Value& unit : units_.units) teams.push(unit.text("team"), unit);
    return Object{{"battle_input_schema_version", BattleInputBuilder::INPUT_FORMAT_VERSION},
                  {"input_format_version", BattleInputBuilder::INPUT_FORMAT_VERSION},
                  {"event_format_version", BattleInputBuilder::EVENT_FORMAT_VERSION},
                  {"battle_rules_version", rules_version_},
                  {"build_effect_scope_version", BattleInputBuilder::BUILD_EFFECT_SCOPE_VERSION},
                  {"battle_rules_id", rules_id()},
                  {"content_version", content_.get_content_version()},
                  {"content_hash", content_.get_content_hash()},
                  {"rng_rules_version", RngService::RNG_RULES_VERSION},
                  {"run_seed", run_seed},
                  {"battle_id", request_["battle_id"]},
                  {"encounter_id", request_["encounter_id"]},
                  {"battle_kind", encounter_.text("battle_kind")},
                  {"victory_xp", encounter_.integer("victory_xp")},
                  {"flags", flags},
                  {"battle_rng_start", rng_start},
                  {"rules", content_.get_balance()},
                  {"teams", teams},
                  {"units", Value::array(units_.units)},
                  {"phase_rules", phase_rules_},
                  {"summon_blueprints", blueprints_}};
  }

 private:
  // The name of the rules by which the battle is fought.
  const char* rules_id() const {
    // The campaign names hold for exactly one version each; other versions go by the general id.
    if (rules_version_ == BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION) {
      return "campaign_ch3_battle_1";
    }
    return rules_version_ == BattleInputBuilder::CAMPAIGN_BATTLE_RULES_VERSION
               ? "campaign_ch2_battle_1"
               : BattleInputBuilder::BATTLE_RULES_ID;
  }

  // Whether this is one of the friendly matches.
  bool is_spar() const {
    // Both marks on the encounter are needed, even when its id is in the table.
    if (!encounter_.flag("solo_prince") || !encounter_.flag("restore_prebattle_hp_all_outcomes")) {
      return false;
    }
    // A lower bound, unlike the exact match in rules_id: encounter_ch3_spar_sword counts from
    // CHAPTER3_BATTLE_RULES_VERSION upwards and only in "chapter_3", encounter_ch2_spar_b in
    // whatever chapter its encounter names.
    return std::ranges::any_of(kSpars, [&](const Spar& spar) {
      return request_.text("encounter_id") == spar.encounter_id &&
             rules_version_ >= spar.first_rules &&
             (spar.chapter.empty() || encounter_.text("chapter") == spar.chapter);
    });
  }

  // Puts a unit on the field, and notes whom it can call.
  RuleResult add(const Value& unit, string_view path) {
    // Summons are noted only for a unit that was really added; a refused one leaves no ids behind.
    RuleResult added = units_._add_unit(unit, path);
    if (added.ok) SummonBlueprints::_collect_summons(unit, summon_ids_);
    return added;
  }

  // Content and request are only referred to, so both must outlive the preparation.
  const ContentDB& content_;
  const Value& request_;
  const Value encounter_;
  const int64_t rules_version_;
  const std::string expedition_skill_;
  // Made once from the request and used for the encounter's members, the reinforcements and the
  // summons alike.
  const EnemyStrength enemies_;

  // Holds both sides together; the team field of each unit tells them apart.
  FieldedUnits units_;
  // Filled by `add` and by the phase rules, and read when the blueprints are resolved.
  SummonBlueprints::Ids summon_ids_;
  // This and the blueprints are set by add_later_units, so `input` must not be called before it.
  Value phase_rules_;
  Value blueprints_;
};

}  // namespace

Value BattleInputBuilder::build(const ContentDB& content, const Value& request, RngService& rng) {
  // Comes first, because the definitions, the balance and the content hash in the document are all
  // taken from the content.
  if (!content.is_loaded()) {
    return FrozenRecords::fault("content_db", {},
                                "ContentDB must be loaded before building a battle input.");
  }
  // Runs before the preparation is made, whose constructor already reads the request.
  RuleResult fault = BattleRequestChecks::_validate_request(request);
  if (!fault.ok) return fault;
  BattlePreparation battle(content, request);
  fault = battle.check_expedition_skill();
  if (fault.ok) fault = battle.check_encounter();
  if (!fault.ok) return fault;
  // The stream belongs to this battle by its id. Only its state is read further down, never a
  // number drawn, so building leaves it where it was.
  Xoshiro128SS* const stream = rng.get_stream(BATTLE_STREAM, request.text("battle_id"));
  if (!stream) {
    return FrozenRecords::fault("rng_service.battle", {}, "Battle RNG stream is unavailable.");
  }
  fault = battle.add_players();
  if (fault.ok) fault = battle.add_enemies();
  if (fault.ok) fault = battle.add_later_units();
  if (!fault.ok) return fault;
  Value input = battle.input(stream->snapshot(), rng.get_run_seed());
  // The hash covers the document as it is before input_hash is set. Whoever computes it again must
  // leave that field out.
  const Value hashed = CanonicalJson::sha256(input);
  // A document that cannot be hashed is not handed out; the failure is returned as it came.
  if (!hashed.flag("ok")) return hashed;
  input.set("input_hash", hashed["hash"]);
  return Object{{"ok", true}, {"battle_input", input}, {"input_hash", hashed["hash"]}};
}
