#pragma once

#include "services/content_checks/field_checks.h"

// What a room or a boss gives.
struct RewardProfileChecks : FieldChecks {
  static void _validate_reward_profile(const ContentPlace& profile);
};
