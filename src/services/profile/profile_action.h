#pragma once

#include <string_view>
#include <vector>

#include "services/profile/profile_change.h"

// One of the things that the player can do in his profile: in which states of its `lifecycle`, and
// the rule by which it changes. The table of all of them tells how the states follow one another.
struct ProfileAction {
  std::string_view name;
  std::vector<std::string_view> states;
  Value (*rule)(ProfileChange&);
  // How it is refused in all other states.
  const char* code;
  const char* text_key;
  // Whether the rule looks at the run that is being played.
  bool reads_run = false;

  static const std::vector<ProfileAction>& all();
};
