/*
 * Picks one unit to answer an event on the struck unit's side and runs its skill. A call walks the
 * allies' skills, keeps those tied at the most urgent priority, draws among them if several remain
 * and hands the winner to execute_skill, whose hits can come back here. The depth counter and the
 * exhausted flag sit on the battle, so a whole chain of nested answers shares them.
 */
#include "sim/battle/reactions.h"

#include <string>
#include <vector>

#include "sim/battle/intents.h"
#include "sim/battle/skill_execution.h"
#include "sim/battle/targets.h"

namespace battles {
namespace {

// Reactions answer reactions. Two that answer each other for ever must not exhaust the stack.
constexpr int kDeepestReaction = 256;

// Holds the targets along with the choice, so the winner strikes those it was found with and no
// second choice is made.
struct Candidate {
  Unit* unit;
  const Skill* skill;
  UnitList targets;

  // Orders ties by ids instead of by how the units were walked, so a drawn index points to the
  // same candidate whenever the same ones are tied.
  std::string key() const { return unit->id.as_text() + ":" + skill->id.as_text(); }
};

// An empty list means that the unit which the rule points at is dead or absent.
UnitList reaction_targets(Battle& battle, Unit& unit, const Skill& skill, Unit& struck,
                          Unit* other) {
  if (skill.targeting.rule == TargetRule::kTriggerTarget) {
    return struck.living() ? UnitList(struck) : UnitList();
  }
  if (skill.targeting.rule == TargetRule::kTriggerSource) {
    return other && other->living() ? UnitList(*other) : UnitList();
  }
  return choose_targets(battle, unit, skill.targeting);
}

// All who could answer with the most urgent of their skills. Every usable skill chooses its
// targets, and so may draw, whether it will win or not.
std::vector<Candidate> find_candidates(Battle& battle, std::string_view trigger, Unit& struck,
                                       Unit* other) {
  std::vector<Candidate> best;
  for (Unit* unit : battle.allies(struck)) {
    if (unit->stun) continue;
    for (const Skill* skill : unit->abilities->priority) {
      if (skill->is_normal_attack || !skill->reaction || skill->reaction_trigger != trigger ||
          !is_skill_usable(battle, *unit, *skill, nullptr)) {
        continue;
      }
      const UnitList targets = reaction_targets(battle, *unit, *skill, struck, other);
      if (targets.empty() && !skill->allows_no_target()) continue;
      // The lower number wins. With 5 in the list, a skill at 7 is passed over, another 5 joins,
      // and a 3 clears the list first. All entries thus share one priority, and best[0] can speak
      // for them.
      if (!best.empty() && skill->reaction_priority > best[0].skill->reaction_priority) continue;
      if (!best.empty() && skill->reaction_priority < best[0].skill->reaction_priority)
        best.clear();
      best.push_back({unit, skill, targets});
    }
  }
  return best;
}

}  // namespace

void trigger_reaction(Battle& battle, const char* trigger, Unit& struck, Unit* other,
                      std::initializer_list<Member> context) {
  if (!struck.living() || battle.reactions_exhausted) return;
  std::vector<Candidate> candidates = find_candidates(battle, trigger, struck, other);
  if (candidates.empty()) return;
  size_t chosen = 0;
  // A lone candidate takes no draw here, so the random sequence moves on only for a real tie.
  if (candidates.size() > 1) {
    std::ranges::sort(candidates, {}, &Candidate::key);
    chosen = static_cast<size_t>(battle.rng.choose_index(static_cast<int64_t>(candidates.size())));
  }
  // Reached only when somebody would answer. While the flag is set, further calls turn back at the
  // top.
  if (battle.reaction_depth == kDeepestReaction) {
    battle.reactions_exhausted = true;
    return battle.fail({"reaction", "reaction depth exceeded"});
  }
  const Candidate& winner = candidates[chosen];
  battle.emit("reaction_selected", {{"context", Object(context)},
                                    {"skill_id", winner.skill->id},
                                    {"trigger", trigger},
                                    {"unit_id", winner.unit->id}});
  ++battle.reaction_depth;
  bool cooldown_set = false;
  Failure failure =
      execute_skill(battle, *winner.unit, *winner.skill, winner.targets, true, cooldown_set);
  --battle.reaction_depth;
  if (failure) battle.fail({"reaction", failure.error});
}

}  // namespace battles
