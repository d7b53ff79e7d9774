/*
 * Keeps and examines the record of the skills granted on an expedition, but lets none be used:
 * `prepare` refuses every request and `prepared_id` answers "", so `decorate_request` returns its
 * request as it came. `initialize` gives an exploration an empty record. `validate` runs `Checks`
 * over an existing one, first its form, then the grants, and then what is available, used and
 * prepared, each step relying on what the earlier ones gathered. Faults go into the caller's
 * `errors`.
 */
#include "services/documents/expedition_skill_rules.h"

#include <algorithm>

#include "core/faults.h"
#include "core/text_format.h"
#include "services/text/refusal.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr char kSandAsleep[] = "text_code_service_expedition_skill_rules_9b41ea94d3c1";

// The bookkeeping of one expedition's skills, gathered while it is examined.
class Checks {
 public:
  Checks(const Value& exploration, Value& errors)
      : exploration_(exploration), skills_(exploration["expedition_skills"]), faults_(errors) {}

  // Goes on as long as the rest can still be judged.
  void run() {
    // The order counts: the form makes sure that the lists can be walked, and the grants fill
    // `granted_` and `floors_`, against which all the rest is measured.
    if (!has_sound_form() || !has_sound_grants()) return;
    // Compares whole lists, so the floors must also stand in the order of the grants.
    faults_.require(skills_["issued_floors"] == floors_,
                    "expedition_skills issued floors mismatch");
    Value available = Value::array();
    for (const Value& id : skills_["available_ids"]) {
      faults_.require(granted_.contains(id) && !available.contains(id),
                      "expedition_skills available skill is invalid");
      // Added even after a fault, so that a second copy of the same id is noticed too.
      available.push(id);
    }
    Value used = Value::array();
    Value battles = Value::array();
    for (const Value& use : skills_["consumed"]) {
      const Value id = use["skill_id"];
      const Value battle = use["battle_id"];
      // A used skill must have been granted, must no longer be available and may be used once, and
      // a battle can use up only one. The first bad entry ends the examination, since the totals
      // below would mean nothing.
      if (!faults_.require(granted_.contains(id) && !available.contains(id) && !used.contains(id) &&
                               RngService::is_valid_context_id(battle.as_text()) &&
                               !battles.contains(battle),
                           "expedition_skills consumption is invalid")) {
        return;
      }
      used.push(id);
      battles.push(battle);
    }
    // Each granted skill is either available or used. With three grants, one available and one
    // used, 1 + 1 isn't 3, so a skill has been lost.
    faults_.require(available.size() + used.size() == granted_.size(),
                    "expedition_skills accounting mismatch");
    const Value prepared = skills_["prepared_id"];
    // An empty text means that none is prepared. A skill that has been used can't stay prepared,
    // because it is no longer available.
    faults_.require(prepared == "" || available.contains(prepared),
                    "expedition_skills prepared skill is unavailable");
  }

 private:
  // Whether everything is there to be examined.
  bool has_sound_form() const {
    if (!faults_.require(skills_.is_object(), "expedition_skills must be an object") ||
        !faults_.require(skills_["version"] == 1 && skills_["prepared_id"].is_text(),
                         "expedition_skills header is invalid")) {
      return false;
    }
    // Stops at the first list that is missing, so `errors` names one of them at a time.
    for (const char* list : {"issued_floors", "grants", "available_ids", "consumed"}) {
      if (skills_[list].is_array()) continue;
      faults_.report("expedition_skills." + std::string(list) + " must be an array");
      return false;
    }
    return true;
  }

  // Gathers the skills that were granted, each once and on its own floor.
  bool has_sound_grants() {
    for (const Value& grant : skills_["grants"]) {
      const Value id = grant["skill_id"];
      const Value floor = grant["floor"];
      // The floor's kind is tested before its number is read, and the && keeps that order.
      const bool is_known =
          std::ranges::count(ExpeditionSkillRules::SKILL_IDS, id.as_text()) > 0 && floor.is_int() &&
          std::ranges::count(ExpeditionSkillRules::GRANT_FLOORS, floor.as_int()) > 0;
      if (!faults_.require(is_known && !granted_.contains(id) && !floors_.contains(floor),
                           "expedition_skills grant is invalid")) {
        return false;
      }
      // For an expedition "abc" and floor 3 this is "abc/expedition-skill/v1/floor-3". It ties the
      // grant to this expedition and floor, so one copied from elsewhere is reported.
      const std::string context = TextFormat::fill("%s/expedition-skill/v1/floor-%d",
                                                   {exploration_["exploration_id"], floor});
      // A floor that hasn't been reached yet can't have granted anything. The two random snapshots
      // need only be objects; their contents aren't compared.
      if (!faults_.require(floor.as_int() <= exploration_.integer("current_floor") &&
                               grant["rng_context"] == context && grant["rng_before"].is_object() &&
                               grant["rng_after"].is_object(),
                           "expedition_skills grant snapshot is invalid")) {
        return false;
      }
      granted_.push(id);
      floors_.push(floor);
    }
    return true;
  }

  // A reference, so this object mustn't outlive the exploration it examines. `validate` uses it
  // within a single statement.
  const Value& exploration_;
  const Value skills_;
  const Faults faults_;
  Value granted_ = Value::array();
  Value floors_ = Value::array();
};

}  // namespace

Value ExpeditionSkillRules::empty() {
  // Passes `Checks` as it stands. The version must match the one that `has_sound_form` expects.
  return Object{{"version", 1},
                {"issued_floors", Value::array()},
                {"grants", Value::array()},
                {"available_ids", Value::array()},
                {"prepared_id", ""},
                {"consumed", Value::array()}};
}

Value ExpeditionSkillRules::initialize(Value& exploration) {
  // Only a missing record is made. One that exists is left alone whatever its form, so a second
  // call reports no change.
  const bool is_new = !exploration.has("expedition_skills");
  if (is_new) exploration.set("expedition_skills", empty());
  return Object{{"ok", true}, {"changed", is_new}};
}

Value ExpeditionSkillRules::prepare(const Value&, const std::string&) {
  return refusal("expedition_skill_unavailable", kSandAsleep);
}

std::string ExpeditionSkillRules::prepared_id(const Value&) {
  return "";
}

Value ExpeditionSkillRules::decorate_request(const Value& exploration, const Value& request) {
  Value decorated = request;
  const std::string skill_id = prepared_id(exploration);
  if (!skill_id.empty()) decorated.set("expedition_skill_id", skill_id);
  return decorated;
}

Value ExpeditionSkillRules::consume(const Value& exploration, const std::string& battle_id) {
  // Writes nothing, in spite of its name: it looks up which skill was noted for the battle and
  // gives "" if there is none. `Checks` allows a battle only once, so a valid record has at most
  // one match.
  Value skill_id = "";
  for (const Value& use : exploration["expedition_skills"]["consumed"]) {
    if (use.text("battle_id") == battle_id) skill_id = use["skill_id"];
  }
  return Object{{"ok", true}, {"changed", false}, {"skill_id", skill_id}};
}

void ExpeditionSkillRules::validate(const Value& exploration, Value& errors) {
  Checks(exploration, errors).run();
}
