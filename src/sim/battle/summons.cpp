/*
 * Creates summoned units during a battle and decides how many a summoner may have and where they
 * stand. summon_units looks up the blueprint, then for each requested summon asks has_summon_room,
 * has a cell chosen, builds the unit and announces it, so cells and limits are read afresh as the
 * field fills. battle.rules_version selects both the way of counting and the placements that are
 * understood. The random choice of a cell draws from battle.rng, so an added or dropped draw
 * shifts the later ones.
 */
#include "sim/battle/summons.h"

#include <algorithm>

#include "sim/battle/battle_facts.h"
#include "sim/battle/intents.h"
#include "sim/battle/passive_bonuses.h"

namespace battles {
namespace {

// hp is left out because apply_summon_scaling sets it from the scaled max_hp.
constexpr const char* kScaledStats[] = {"max_hp", "attack", "defense", "action_speed"};

// The units that a skill's effects summon.
Value blueprints_of(const Skill& skill) {
  Value ids = Value::array();
  for (const Value& effect : skill.battle_effects) {
    if (effect.text("type") != "summon") continue;
    // blueprint_id wins where an effect has both keys. summon_units reads the effect the same way,
    // and the two must agree for the older count to find its summons.
    ids.push(effect[effect.has("blueprint_id") ? "blueprint_id" : "unit_id"]);
  }
  return ids;
}

int64_t effective_summon_limit(Battle& battle, const Unit& summoner, const Skill& skill) {
  int64_t limit = skill.summon_limit;
  for (const Passive& passive : summoner.passives()) {
    // A bonus without a skill_scope counts for all summons; one with another scope is passed over.
    // Bonuses add up: a limit of 2 with two bonuses of 1 gives 4.
    if (passive.type == "summon_limit_bonus" &&
        passive.document.text_or("skill_scope", "all_summon") == "all_summon") {
      limit = battle.sum(limit, passive.integer("amount"), "summon limit");
    }
  }
  return limit;
}

// The summons that count against a skill's limit, those that will come back included. Older battles
// counted by kind, not by skill.
int64_t summon_limit_occupancy(const Battle& battle, const Unit& summoner, const Skill& skill) {
  const bool by_skill = battle.rules_version >= 4;
  const Value blueprints = by_skill ? Value() : blueprints_of(skill);
  const auto counts = [&](const Unit& summon) {
    if (by_skill) {
      // A skill without an id matches no summon under the newer rules. Under the older ones a
      // skill that names no blueprint counts every summon of the owner.
      return !skill.id.as_text().empty() &&
             summon.summon_snapshot.text("source_skill_id") == skill.id.as_text();
    }
    return blueprints.empty() || blueprints.contains(summon.definition_id);
  };
  const int64_t living = battle.allies(summoner).count([&](const Unit& ally) {
    // summon_unit fills these two fields from different sources: summoner_unit_id is the summoner
    // itself, owner_unit_id is whatever summoner.owner() gives.
    return (by_skill ? ally.summoner_unit_id : ally.owner_unit_id) == summoner.id && counts(ally);
  });
  if (!summoner.pending_revives) return living;
  // A fallen summon keeps its place while it waits. With a limit of 3, two on the field and one
  // pending leave no room, so its return cannot push the count over the limit.
  return living +
         std::ranges::count_if(*summoner.pending_revives,
                               [&](const PendingRevive& revive) { return counts(revive.fallen); });
}

// The first cell in an order of rows; within a row the center is preferred.
Slot first_slot(const std::vector<Slot>& slots, bool from_the_back) {
  const auto rank = [&](const Slot& slot) {
    // Counted from the back, row kRows - 1 ranks 0 and row 0 ranks last. Column 1 ranks -1, so
    // within a row the columns are taken in the order 1, 0, 2.
    const int row = from_the_back ? Slot::kRows - 1 - slot.row : slot.row;
    return std::pair(row, slot.column == 1 ? -1 : slot.column);
  };
  // The list must hold at least one cell, as the result is dereferenced; summon_units makes sure
  // of it through has_summon_room.
  return *std::min_element(slots.begin(), slots.end(),
                           [&](const Slot& a, const Slot& b) { return rank(a) < rank(b); });
}

Slot choose_slot(Battle& battle, const std::vector<Slot>& slots, const std::string& placement) {
  // A placement name that the battle's rules version does not know yet falls through to the random
  // choice. Version 4 therefore still draws for the back-first placement, and moving these bounds
  // would change how such battles unfold.
  if (battle.rules_version >= 4 &&
      placement == "first_legal_empty_front_then_middle_then_back_using_existing_tiebreak") {
    return first_slot(slots, false);
  }
  if (battle.rules_version >= 5 && placement == "first_legal_empty_back_then_middle_then_front") {
    return first_slot(slots, true);
  }
  return choose_random_slot(battle, slots);
}

// Lets a summon grow with the will of its prince.
Failure apply_summon_scaling(const Value& blueprint, const Unit& prince, Value& stats) {
  // summoner_willpower is the one value that the formulas can read from this context.
  const Value context =
      Object{{"stats", Object{{"summoner_willpower", prince.stats.find("willpower")}}}};
  const Value scaling = blueprint["summon_scaling"];
  if (scaling.empty()) return {};
  for (const char* stat : kScaledStats) {
    const Value formula = scaling[stat];
    // A stat without a formula keeps the blueprint's number; a formula's result replaces that
    // number and is not added to it.
    if (!formula.is_object()) continue;
    const RuleResult scaled = RuleInterpreter::evaluate_formula(formula, context);
    if (!scaled.ok) {
      return {"summon_blueprints." + blueprint.text("definition_id") + ".summon_scaling." + stat,
              scaled.error};
    }
    stats.set(stat, scaled.value);
  }
  stats.set("hp", stats["max_hp"]);
  return {};
}

// Makes one summon and puts it into a cell.
Failure summon_unit(Battle& battle, Unit& summoner, const Value& blueprint, const Value& skill_id,
                    const Value& blueprint_id, Slot slot, Unit*& summoned) {
  // Raised before anything can fail, so no serial is given out twice. It ends the instance_id and
  // keeps two summons of one blueprint apart.
  ++battle.summon_serial;
  Value stats = blueprint["stats"];
  const bool scales = summoner.team == Team::kPlayer && summoner.prince;
  if (scales) {
    if (Failure failure = apply_summon_scaling(blueprint, summoner, stats)) return failure;
  }
  // The summoner's own bonus and the skill's are added before scaling, so 1000 and 500 give one
  // factor of kWhole + 1500 instead of compounding.
  const int64_t health_bonus = battle.sum(
      summoner.stats.find("summon_health_bonus_bp").as_int(),
      skill_effect_bonus(battle, summoner, skill_id, "summon_hp"), "skill summon health");
  const int64_t damage_bonus = battle.sum(
      summoner.stats.find("summon_damage_bonus_bp").as_int(),
      skill_effect_bonus(battle, summoner, skill_id, "summon_damage"), "skill summon damage");
  int64_t max_hp = stats.integer("max_hp");
  if (Failure failure = scale(max_hp, kWhole + health_bonus, "summon health")) return failure;
  // A small base or a negative bonus could bring the result to 0 or below; the summon still enters
  // with 1 health.
  max_hp = std::max<int64_t>(1, max_hp);
  stats.set("max_hp", max_hp);
  stats.set("hp", max_hp);
  // The damage bonus does not touch attack. It joins the blueprint's own bonus, so 500 there and
  // 1000 here make 1500.
  stats.set("damage_bonus_bp",
            battle.sum(stats.integer("damage_bonus_bp"), damage_bonus, "summon damage bonus"));

  Value snapshot = Object{{"summoner_unit_id", summoner.id},
                          {"summoner_stats", summoner.stats.write()},
                          {"health_bonus_bp", health_bonus},
                          {"damage_bonus_bp", damage_bonus},
                          {"prince_scaling_applied", scales}};
  // summon_limit_occupancy reads this key from version 4 on, so both version checks have to move
  // together.
  if (battle.rules_version >= 4) snapshot.set("source_skill_id", skill_id);
  Value document = blueprint;
  document.set("instance_id", summoner.id.as_text() + ":summon:" + blueprint_id.as_text() + ":" +
                                  serial_text(battle.summon_serial));
  document.set("team", name_of(summoner.team));
  document.set("position", slot.key());
  document.set("summoner_unit_id", summoner.id);
  document.set("owner_unit_id", summoner.owner());
  document.set("stats", stats);
  document.set("summon_snapshot", snapshot);
  summoned = &battle.add(document, summoner.team);
  // A summon starts with an empty bar, whatever its blueprint says, and has to fill it before it
  // can act.
  summoned->action_bar = 0;
  return {};
}

}  // namespace

std::vector<Slot> legal_empty_slots(const Battle& battle, Team team) {
  const UnitList living = battle.living(team);
  std::vector<Slot> slots;
  for (int row = 0; row < Slot::kRows; ++row) {
    for (int column = 0; column < Slot::kColumns; ++column) {
      const Slot slot = {row, column};
      if (!living.any([&](const Unit& unit) { return unit.slot == slot; })) slots.push_back(slot);
    }
  }
  return slots;
}

Slot choose_random_slot(Battle& battle, std::vector<Slot> slots) {
  // Sorting by key fixes which cell an index stands for, so the same draw gives the same cell
  // however the list was built. The list must not be empty.
  std::ranges::sort(slots, {}, [](const Slot& slot) { return slot.key().as_text(); });
  return slots[static_cast<size_t>(battle.rng.choose_index(static_cast<int64_t>(slots.size())))];
}

int64_t owned_living_summon_count(const Battle& battle, const Unit& owner) {
  // Looks at the living units of both teams and takes no account of the skill or of pending
  // revives, unlike summon_limit_occupancy. A unit that meets both conditions counts once.
  return battle.living().count([&](const Unit& unit) {
    return unit.summoner_unit_id == owner.id ||
           (unit.owner_unit_id == owner.id && unit.has_tag("summon"));
  });
}

bool has_summon_room(Battle& battle, const Unit& summoner, const Skill& skill) {
  if (legal_empty_slots(battle, summoner.team).empty()) return false;
  const int64_t limit = effective_summon_limit(battle, summoner, skill);
  // A limit of 0 or less means no limit, and then the free cells alone decide.
  return limit <= 0 || summon_limit_occupancy(battle, summoner, skill) < limit;
}

// A failure part way leaves the earlier summons on the field and returns before summon_resolved is
// emitted.
Failure summon_units(Battle& battle, Unit& summoner, const Value& effect, const Value& skill_id) {
  const Value blueprint_id = effect[effect.has("blueprint_id") ? "blueprint_id" : "unit_id"];
  const Value blueprint = battle.summon_blueprints[blueprint_id.as_text()];
  if (!blueprint.is_object()) return {"battle_effect.blueprint_id", "unknown summon blueprint"};
  static const Skill kNoSkill = {};
  const Skill* own = summoner.skill(skill_id.as_text());
  // When the summoner does not have the skill, the limit and the effects are those of a default
  // Skill.
  const Skill& skill = own ? *own : kNoSkill;
  const int64_t requested = std::max<int64_t>(1, effect.integer("count", 1));
  Value summoned_ids = Value::array();
  // Room is checked before each summon, because the one before took a cell and a place. A request
  // for 3 with a limit of 2 and none out yields 2, while summon_resolved still reports 3 as
  // requested.
  for (int64_t i = 0; i < requested && has_summon_room(battle, summoner, skill); ++i) {
    const Slot slot = choose_slot(battle, legal_empty_slots(battle, summoner.team),
                                  blueprint.text("summon_placement"));
    Unit* summoned = nullptr;
    Failure failure =
        summon_unit(battle, summoner, blueprint, skill_id, blueprint_id, slot, summoned);
    if (failure) return failure;
    battle.emit("unit_summoned", {{"blueprint_id", blueprint_id},
                                  {"position", slot.key()},
                                  {"summon_index", i},
                                  {"summoner_unit_id", summoner.id},
                                  {"unit_id", summoned->id}});
    summoned_ids.push(summoned->id);
    // Runs for summons of either team, after the event that introduces the unit; turns.cpp makes
    // intents for enemies alone.
    generate_intent(battle, *summoned, "initial");
  }
  battle.emit("summon_resolved", {{"requested", requested},
                                  {"skill_id", skill_id},
                                  {"summoned_ids", summoned_ids},
                                  {"summoner_unit_id", summoner.id}});
  return {};
}

}  // namespace battles
