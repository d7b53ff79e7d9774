#pragma once

#include <cstdint>
#include <optional>

#include "core/value.h"

namespace battles {

// Whom a skill strikes or helps. Content knows most of them by several names.
enum class TargetRule {
  kCurrentTarget,  // of the frontmost row the one nearest by column; every unknown name means this
  kSelf,
  kAllAllies,
  kAllEnemies,
  kMostWoundedAlly,
  kBleedingAlly,
  kWeakestEnemy,
  kReadiestEnemy,
  kReadiestBehindFront,
  kAnyEnemy,
  kWeakestProtected,
  kWeakestProtectedElseExposed,
  kMostWoundedExposed,
  kMostWoundedInBack,
  kReadiestWithSkillPlanned,
  kExposedRow,
  kEnemyPrince,
  kLastRow,
  kNobody,
  // Only reactions know who triggered them.
  kTriggerTarget,
  kTriggerSource,
};

TargetRule parse_target_rule(std::string_view name);

// A rule with what a skill adds to it.
struct Targeting {
  static Targeting of_skill(const Value& skill);

  TargetRule rule = TargetRule::kCurrentTarget;
  int64_t bleed_threshold = 4;
  // Takes over when nobody stands in the back row.
  std::optional<TargetRule> fallback = {};
};

}  // namespace battles
