/*
 * Tells from a battle's record how the prince fared. He is looked up by his role in the input
 * snapshot's player team, and his instance_id then picks the events that hit him. Health lost or
 * regained is the difference between an event's hp_before and hp_after; the questions about his
 * fall all rest on end_of_prince(), which gives an empty object if he never fell.
 */
#include "services/battles/lost_battle.h"

#include <algorithm>
#include <string_view>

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

// The skill that an event comes from. A parry strikes back under its own name and this ending.
std::string skill_of(const Value& event) {
  // "x:counter" becomes "x", so losses() adds a counter's damage to that of the skill itself.
  constexpr std::string_view kStrikesBack = ":counter";
  std::string skill = event.text("skill_id");
  if (skill.ends_with(kStrikesBack)) skill.resize(skill.size() - kStrikesBack.size());
  return skill;
}

// What took the last of his health.
Value end_of_prince(const Value& battle) {
  const Value prince = prince_of(battle)["instance_id"];
  Value end = Object{};
  for (const Value& event : battle["events"]) {
    // The default of 1 keeps an event that tells no hp_after from passing for a fatal one.
    const bool fells = event.integer("hp_before") > 0 && event.integer("hp_after", 1) == 0;
    // No break here: he may be revived and fall again, and the last fall counts.
    if (fells && event["target_unit"] == prince) end = event;
  }
  return end;
}

}  // namespace

Value LostBattle::losses(const Value& battle) {
  const Value prince = prince_of(battle)["instance_id"];
  Value by_skill = Object{};
  for (const Value& event : battle["events"]) {
    const int64_t health = event.integer("hp_before") - event.integer("hp_after");
    if (event["target_unit"] != prince || health <= 0) continue;
    const std::string skill = event["kind"] == "bleed" ? "" : skill_of(event);
    // Hits of 30 and 20 by one skill add up to 50; all bleeding gathers under "".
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

int64_t LostBattle::healed(const Value& battle) {
  const Value prince = prince_of(battle)["instance_id"];
  int64_t healed = 0;
  for (const Value& event : battle["events"]) {
    if (event["target_unit"] != prince) continue;
    healed += std::max<int64_t>(0, event.integer("hp_after") - event.integer("hp_before"));
  }
  return healed;
}

std::string LostBattle::last_blow(const Value& battle) {
  return skill_of(end_of_prince(battle));
}

int64_t LostBattle::last_damage(const Value& battle) {
  return end_of_prince(battle).integer("hp_damage");
}

int64_t LostBattle::last_health(const Value& battle) {
  return end_of_prince(battle).integer("hp_before");
}

bool LostBattle::bled_to_death(const Value& battle) {
  return end_of_prince(battle)["kind"] == "bleed";
}

bool LostBattle::began_hurt(const Value& battle) {
  constexpr int64_t kWell = 85;  // percent
  const Value prince = prince_of(battle);
  // Multiplied out to avoid rounding: of 70 health, 59 is hurt (5900 < 5950) and 60 is not.
  return 100 * prince["initial"].integer("hp") < kWell * prince["stats"].integer("max_hp");
}

bool LostBattle::began_lonely(const Value& battle) {
  constexpr size_t kTwoOthers = 3;
  // The company includes the prince himself, hence three.
  return company(battle).size() < kTwoOthers;
}
