#pragma once

#include <string>
#include <string_view>

#include "sim/battle/battle.h"
#include "sim/rules/rule_interpreter.h"

namespace battles {

// What the rules of the content can ask about a battle: the actor's stats and what stands around
// him, the target's stats after "target_", and the battle's flags.
class BattleFacts : public RuleFacts {
 public:
  // The target may be missing. With a skill the facts also say whether that one is worth using.
  BattleFacts(Battle& battle, const Unit& actor, const Unit* target, const Skill* skill = nullptr)
      : battle_(battle), actor_(actor), target_(target), skill_(skill) {}

  // Whether conditions can ask for a flag of that name in every battle; some facts are only there
  // for a skill's own trigger.
  static bool is_flag(std::string_view name, bool for_trigger);

  RuleResult stat(const std::string& name) const override;
  RuleResult flag(const std::string& name) const override;

 private:
  Value find_stat(const std::string& name) const;

  Battle& battle_;
  const Unit& actor_;
  const Unit* target_;
  const Skill* skill_;
};

// Works out a formula that nobody has looked at before.
RuleResult evaluate_formula(const Value& formula, const RuleFacts& facts);

}  // namespace battles
