/*
 * Builds battle inputs by hand for tests that need to know every number in them. One function
 * makes a complete unit out of a few stats, the next sets such units against each other in a whole
 * input, and the last changes a single place of any document, so that a test can state just its
 * difference from the plain case.
 */
#include "sim/battle/small_battle.h"

#include "sim/battle/stats.h"

// Every canonical stat is 0 until the caller's list is laid over it. The list has to have max_hp,
// since the unit's hp is taken from there.
Value small_unit(const std::string& id, const std::string& role, const std::string& position,
                 std::initializer_list<Member> stats) {
  Value all = Object{};
  for (const std::string_view stat : battles::Stats::kCanonical) all.set(stat, 0);
  // Stands before the loop over the caller's stats, so that a value given there wins.
  all.set("critical_damage_bp", 15000);
  for (const Member& stat : stats) all.set(stat.name(), stat.value());
  // Comes after that loop, so an hp in the caller's list is overwritten and the unit begins at its
  // maximum, here and under "initial".
  all.set("hp", all["max_hp"]);
  // The position is cut at its first underscore: "front_center" gives the row "front" and the
  // column "center". Without one, npos + 1 wraps round to 0 and both become the whole text.
  const size_t gap = position.find('_');
  return Object{
      {"instance_id", id},
      {"definition_id", "unit_" + id},
      {"team", role == "enemy" ? "enemy" : "player"},
      {"role", role},
      {"tags", Value::array()},
      {"boss_tag", false},
      {"position", Object{{"row", position.substr(0, gap)}, {"column", position.substr(gap + 1)}}},
      {"stats", all},
      {"initial", Object{{"hp", all["hp"]},
                         {"action_bar_bp", 0},
                         {"phase", 1},
                         {"alive", true},
                         {"cooldowns", Object{}},
                         {"statuses", Object{}},
                         {"defense_stances", Value::array()},
                         {"timed_damage_buffs", Value::array()},
                         {"intent", Object{}},
                         {"phase_transitioned", false},
                         {"normal_actions_completed", 0},
                         {"passive_state", Object{}}}},
      {"normal_attack", Object{{"enabled", true},
                               {"target_rule", "enemy_exposed"},
                               {"damage_type", "physical"},
                               {"can_crit", true},
                               {"damage_formula", Object{{"op", "stat"}, {"key", "attack"}}}}},
      {"skill_priority", Value::array()},
      {"skills", Object{}},
      {"passives", Object{}}};
}

Value small_battle() {
  const Value cut = Object{{"id", "cut"},
                           {"type", "attack"},
                           {"reaction", false},
                           {"reaction_priority", 0},
                           {"cooldown_actions", 2},
                           {"target_rule", "enemy_exposed"},
                           {"trigger_rule", Object{{"op", "always"}}},
                           {"can_crit", false},
                           {"damage_type", "physical"},
                           {"damage_formula", Object{{"op", "stat"}, {"key", "attack"}}},
                           {"defense_ignore", 0},
                           {"status_effects", Value::array({Object{{"type", "bleed"},
                                                                   {"chance_bp", 10000},
                                                                   {"layers", 2},
                                                                   {"duration_actions", 2},
                                                                   {"source_stat", "might"}}})},
                           {"battle_effects", Value::array()},
                           {"phase_minimum", 1}};
  Value hero = small_unit("hero", "prince", "front_center",
                          {{"max_hp", 120},
                           {"attack", 14},
                           {"defense", 3},
                           {"agility", 20},
                           {"might", 10},
                           {"critical_rate_bp", 2000}});
  // The list of priorities names the skill by its key in "skills", so the two entries go together;
  // small_unit leaves both empty.
  hero.set("skills", "cut", cut);
  hero.push("skill_priority", "cut");
  // This wolf is as agile as the hero, 20, and the other one has only 5, so the battle holds both
  // a tie and a clear difference.
  const Value wolf_a = small_unit("wolf-a", "enemy", "front_left",
                                  {{"max_hp", 40}, {"attack", 9}, {"defense", 2}, {"agility", 20}});
  const Value wolf_b = small_unit("wolf-b", "enemy", "front_right",
                                  {{"max_hp", 40}, {"attack", 9}, {"defense", 2}, {"agility", 5}});
  // The input carries its own random state, written out below, so nothing in it changes from one
  // call to the next.
  return Object{{"battle_input_schema_version", 1},
                {"battle_rules_version", 3},
                {"event_format_version", 1},
                {"battle_id", "golden-1"},
                {"content_version", "1"},
                {"content_hash", "x"},
                {"rng_rules_version", 1},
                {"flags", Object{}},
                {"summon_blueprints", Object{}},
                {"battle_rng_start",
                 Object{{"algorithm", "xoshiro128**-1.1"},
                        {"raw_draw_count", 0},
                        {"state", Value::array({"00000001", "00000002", "00000003", "00000004"})}}},
                {"teams", Object{{"player", Value::array({hero})},
                                 {"enemy", Value::array({wolf_a, wolf_b})}}}};
}

// Takes the first step off the place, calls itself on that child with the rest, and puts the
// changed child back into its parent. For "teams.enemy.0.stats.hp" it goes down five steps until
// the place is empty and the value itself is returned; then stats, unit, team and teams are each
// set anew on the way up. An empty place from the start replaces the whole document.
Value with(Value document, std::string_view place, const Value& value) {
  if (place.empty()) return value;
  // At the last step there is no dot, and npos becomes the size, so the step is all that is left.
  // The second min keeps end + 1 from passing the size, where substr would throw.
  const size_t end = std::min(place.find('.'), place.size());
  const std::string step(place.substr(0, end));
  const std::string_view rest = place.substr(std::min(end + 1, place.size()));
  // The document decides how a step is read: as an index in an array, as a name elsewhere. In an
  // array, std::stoi throws on a step that does not begin with a number.
  if (document.is_array()) {
    const size_t index = static_cast<size_t>(std::stoi(step));
    document.set(index, with(document[index], rest, value));
  } else {
    document.set(step, with(document[step], rest, value));
  }
  return document;
}
