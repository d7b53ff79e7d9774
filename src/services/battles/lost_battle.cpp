#include "services/battles/lost_battle.h"

namespace {

Value company(const Value& battle) {
  return battle["input_snapshot"]["teams"]["player"];
}

Value prince_of(const Value& battle) {
  for (const Value& unit : company(battle)) {
    if (unit["role"] == "prince") return unit;
  }
  return Object{};
}

}  // namespace

Value LostBattle::losses(const Value& battle) {
  const Value prince = prince_of(battle)["instance_id"];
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

std::string LostBattle::last_blow(const Value& battle) {
  const Value prince = prince_of(battle)["instance_id"];
  std::string skill;
  for (const Value& event : battle["events"]) {
    const bool fells = event.integer("hp_before") > 0 && event.integer("hp_after", 1) == 0;
    if (fells && event["target_unit"] == prince) skill = event.text("skill_id");
  }
  return skill;
}

bool LostBattle::began_hurt(const Value& battle) {
  constexpr int64_t kWell = 85;  // percent
  const Value prince = prince_of(battle);
  return 100 * prince["initial"].integer("hp") < kWell * prince["stats"].integer("max_hp");
}

bool LostBattle::began_lonely(const Value& battle) {
  constexpr size_t kTwoOthers = 3;
  return company(battle).size() < kTwoOthers;
}
