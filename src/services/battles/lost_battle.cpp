#include "services/battles/lost_battle.h"

#include <string>

Value LostBattle::losses(const Value& battle) {
  Value prince;
  for (const Value& unit : battle["input_snapshot"]["teams"]["player"]) {
    if (unit["role"] == "prince") prince = unit["instance_id"];
  }
  Value by_skill = Object{};
  for (const Value& event : battle["events"]) {
    const int64_t health = event.integer("hp_before") - event.integer("hp_after");
    if (event["target_unit"] != prince || health <= 0) continue;
    const std::string skill = event["type"] == "status_damage" ? "" : event.text("skill_id");
    by_skill.set(skill, by_skill.integer(skill) + health);
  }
  Value losses = Value::array();
  for (const auto& [skill, health] : by_skill.members()) {
    losses.push(Object{{"skill_id", skill}, {"health", health}});
  }
  losses.sort(
      [](const Value& a, const Value& b) { return a.integer("health") > b.integer("health"); });
  return losses;
}
