#include "services/builds/runtime_build_resolver.h"

#include <algorithm>

namespace {

// Battles give these their triggers themselves.
constexpr std::string_view kTriggeredTypes[] = {
    "on_prince_kill_action_bar", "on_enemy_defeat_count_heal", "on_bleeding_enemy_death_heal",
    "on_bleeding_enemy_death_transfer"};

}  // namespace

Value RuntimeBuildResolver::_runtime_modifier(const Value& modifier, int64_t level) {
  constexpr std::string_view kByLevel = "_by_level";
  Value resolved = modifier;
  for (const auto& [name, values] : modifier.members()) {
    if (!name.ends_with(kByLevel)) continue;
    resolved.erase(name);
    if (values.empty()) continue;
    const auto last = static_cast<int64_t>(values.size());
    resolved.set(name.substr(0, name.size() - kByLevel.size()),
                 values[std::clamp<int64_t>(level, 1, last) - 1]);
  }
  const auto* end = std::end(kTriggeredTypes);
  if (std::find(std::begin(kTriggeredTypes), end, modifier.text("type")) != end) {
    resolved.erase("trigger");
  }
  return resolved;
}
