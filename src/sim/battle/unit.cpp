#include "sim/battle/unit.h"

#include <algorithm>
#include <string>

namespace battles {
namespace {

// The members of an object, each made into a T, ascending by name.
template <class T>
std::vector<T> sorted_members(const Value& object) {
  std::vector<T> sorted;
  sorted.reserve(object.size());
  for (const auto& [name, value] : object.members()) sorted.emplace_back(Value(name), value);
  std::ranges::sort(sorted, [](const T& a, const T& b) { return a.id.as_text() < b.id.as_text(); });
  return sorted;
}

}  // namespace

Abilities::Abilities(const Value& unit)
    : skills(sorted_members<Skill>(unit["skills"])),
      normal_attack(Skill::normal_attack(unit["normal_attack"])),
      attacks_normally(unit["normal_attack"].flag("enabled", true)),
      passives(sorted_members<Passive>(unit["passives"])) {
  for (const Value& id : unit["skill_priority"]) {
    for (const Skill& skill : skills) {
      if (skill.id == id) priority.push_back(&skill);
    }
  }
}

Unit::Unit(const Value& from, Team team)
    : document(from),
      id(document["instance_id"]),
      definition_id(document["definition_id"]),
      team(team),
      role(document["role"]),
      owner_unit_id(document["owner_unit_id"].to_text()),
      summoner_unit_id(document["summoner_unit_id"].to_text()),
      tags(document["tags"].as_array()),
      boss_tag(document.flag("boss_tag")),
      prince(role.as_text() == "prince" || has_tag("prince")),
      summon(role.as_text() == "summon" || has_tag("summon")),
      slot(Slot::parse(document["position"]).value_or(Slot{})),
      position(document["position"]),
      abilities(std::make_shared<const Abilities>(document)),
      stats(document["stats"]),
      alive(stats.hp > 0),
      slowest_bp(document.integer("speed_penalty_floor_bp")),
      summon_snapshot(document["summon_snapshot"].as_object()) {
  const Value initial = document["initial"];
  for (const auto& [skill_id, remaining] : initial["cooldowns"].members()) {
    set_cooldown(skill_id, remaining.as_int());
  }
  read_statuses(initial);
  defense_stances = initial["defense_stances"].as_array();
  timed_damage_buffs = initial["timed_damage_buffs"].as_array();
  intent = initial["intent"].as_object();
  phase = initial.integer("phase");
  phase_transitioned = initial.flag("phase_transitioned");
  if (initial.has("phase_threshold_bp")) phase_threshold_bp = initial.integer("phase_threshold_bp");
  normal_actions_completed = initial.integer("normal_actions_completed");
  passive_state = initial["passive_state"].as_object();
}

// Statuses are one record, or a list of them as reinforcements may bring it.
void Unit::read_statuses(const Value& initial) {
  Value statuses = initial["statuses"];
  if (statuses.is_array()) {
    Value merged = Object{};
    for (const Value& status : statuses) {
      const Status kind = parse_status(status_name(status));
      if (kind == Status::kWeak) {
        merged.set("weak_remaining_actions", std::max(merged.integer("weak_remaining_actions"),
                                                      status.integer("duration_actions", 1)));
      } else if (kind == Status::kStun) {
        merged.set("stun", true);
      } else if (kind == Status::kBleed) {
        merged.set("bleed", status["layers"].as_array());
      }
    }
    statuses = merged;
  }
  bleed = statuses["bleed"].as_array();
  weak_remaining_actions =
      statuses.integer("weak_remaining_actions", statuses.integer("weakness_remaining_actions"));
  stun = statuses.flag("stun");
  shields = (initial.has("shields") ? initial : statuses)["shields"].as_array();
}

bool Unit::has_tag(std::string_view tag) const {
  return std::any_of(tags.begin(), tags.end(),
                     [tag](const Value& known) { return known.as_text() == tag; });
}

bool Unit::tagged_or_named(std::string_view token) const {
  return has_tag(token) || definition_id.as_text().find(token) != std::string::npos;
}

const Skill* Unit::skill(std::string_view skill_id) const {
  for (const Skill& skill : abilities->skills) {
    if (skill.id.as_text() == skill_id) return skill.is_normal_attack ? nullptr : &skill;
  }
  return nullptr;
}

bool Unit::plans_defense() const {
  const Skill* planned = planned_skill();
  return planned && planned->type == "defense";
}

int64_t Unit::cooldown(const Skill& skill) const {
  const auto found = std::ranges::find(cooldowns, skill.id, &Cooldown::skill_id);
  return found == cooldowns.end() ? 0 : found->remaining_actions;
}

void Unit::set_cooldown(const Value& skill_id, int64_t remaining_actions) {
  const auto place = std::find_if(
      cooldowns.begin(), cooldowns.end(),
      [&](const Cooldown& cooldown) { return cooldown.skill_id.as_text() >= skill_id.as_text(); });
  if (place != cooldowns.end() && place->skill_id == skill_id) {
    place->remaining_actions = remaining_actions;
  } else {
    cooldowns.insert(place, {skill_id, remaining_actions});
  }
}

Value Unit::write_cooldowns() const {
  Value written = Object{};
  for (const Cooldown& cooldown : cooldowns) {
    written.set(cooldown.skill_id.as_text(), cooldown.remaining_actions);
  }
  return written;
}

Value Unit::write_passive_state() const {
  Value written = passive_state;
  if (pending_revives) {
    Value records = Value::array();
    for (const PendingRevive& revive : *pending_revives) records.push(revive.write());
    written.set("pending_revives", records);
  }
  return written;
}

Value Unit::public_state() const {
  return Object{{"instance_id", id},
                {"definition_id", definition_id},
                {"team", name_of(team)},
                {"role", role},
                {"owner_unit_id", owner_unit_id},
                {"summoner_unit_id", summoner_unit_id},
                {"position", slot.key()},
                {"tags", tags},
                {"boss_tag", boss_tag},
                {"alive", alive},
                {"stats", stats.write()},
                {"action_bar_bp", action_bar},
                {"cooldowns", write_cooldowns()},
                {"statuses", Object{{"bleed", bleed},
                                    {"weak_remaining_actions", weak_remaining_actions},
                                    {"stun", stun},
                                    {"shields", shields}}},
                {"defense_stances", defense_stances},
                {"timed_damage_buffs", timed_damage_buffs},
                {"intent", intent},
                {"phase", phase},
                {"normal_actions_completed", normal_actions_completed},
                {"passive_state", write_passive_state()},
                {"summon_snapshot", summon_snapshot}};
}

Value Unit::whole_record() const {
  const Value state = public_state();
  Value record = document;
  for (const char* changing : {"team", "alive", "stats", "action_bar_bp", "cooldowns", "statuses",
                               "defense_stances", "timed_damage_buffs", "intent", "phase",
                               "normal_actions_completed", "passive_state", "summon_snapshot"}) {
    record.set(changing, state[changing]);
  }
  record.set("position", position);
  record.set("phase_transitioned", phase_transitioned);
  if (!record.has("initial")) record.set("initial", Object{});
  if (current_target_id) record.set("selection_current_target_id", *current_target_id);
  return record;
}

Value PendingRevive::write() const {
  return Object{{"passive_id", passive_id},
                {"unit_id", fallen.id},
                {"template", fallen.whole_record()},
                {"hp_ratio_bp", hp_ratio_bp},
                {"eligible_after_action", eligible_after_action},
                {"wait_for_slot", wait_for_slot}};
}

}  // namespace battles
