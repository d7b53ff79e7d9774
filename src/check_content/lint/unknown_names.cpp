#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "check_content/lint/content_lint.h"
#include "check_content/lint/first_week.h"
#include "services/documents/fighters.h"
#include "services/economy/service_conditions.h"
#include "services/rooms/event_resolver.h"
#include "sim/battle/battle_facts.h"

namespace {

constexpr NamedWords kSeriesStates[] = {
    {"gray_wolf_", {"inactive", "rescued", "destroyed", "abandoned", "missed"}},
    {"gray_wolf_ruins_", {"inactive", "scheduled", "expired"}},
    {"magic_disaster_", {"none", "unprocessed", "purified_kept", "handed_to_guild"}},
};
constexpr std::string_view kTaskFlag = "completed_task/";

// What a battle is told beside what it sees itself.
constexpr WordList kBattleFlags = {"first_pursuer_prepared", "second_pursuer_prepared",
                                   "third_pursuer_prepared"};

using Names = FirstWeek::Names;

// Collects the marks of what the prince may have chosen. Not everything can go wrong.
void add_choices(const Value& event, Names& flags) {
  for (const Value& choice : event["choices"]) {
    const std::string mark = EventResolver::choice_mark(event.text("id"), choice.text("id"));
    flags.insert(mark);
    const bool can_fail = choice.text_or("check_type", "none") != "none" ||
                          !choice.text("battle_encounter_id").empty();
    if (can_fail) flags.insert(mark + "/failed");
  }
}

// What the rules of one place can ask for.
struct Known {
  std::function<bool(const std::string& name)> stat;
  std::function<bool(const std::string& name)> flag;
};

// Knows nothing but these names.
Known known(Names stats, Names flags) {
  return {[stats](const std::string& name) { return stats.contains(name); },
          [flags](const std::string& name) { return flags.contains(name); }};
}

// The names of an object's members.
Names names_of(const Value& object) {
  const std::vector<std::string> names = object.names();
  return {names.begin(), names.end()};
}

// Only those that are true or false; rules fail over others.
Names flags_of(const Value& object) {
  Names names;
  for (const auto& [name, value] : object.members()) {
    if (value.is_bool()) names.insert(name);
  }
  return names;
}

// What the conditions of events can ask for: the state of the run, and what content notes there.
Known known_to_events(const ContentDB& content) {
  const Value context = EventResolver::_rule_context(FirstWeek::begun(content));
  Names flags = flags_of(context["flags"]);
  flags.merge(FirstWeek::noted_flags(content));
  for (const Value& event : content.get_definitions("events")) add_choices(event, flags);
  return known(names_of(context["stats"]), std::move(flags));
}

// Adds how events can leave the wagon's ruins behind.
void add_ruins_states(const ContentDB& content, Names& flags) {
  for (const Value& event : content.get_definitions("events")) {
    for (const Value& choice : event["choices"]) {
      for (const char* outcome : {"success_effects", "failure_effects"}) {
        for (const Value& effect : choice[outcome]) {
          if (effect.text("key") != "gray_wolf_ruins_state") continue;
          flags.insert("gray_wolf_ruins_" + effect.text("value"));
        }
      }
    }
  }
}

// Conversations know more: where the prince is, how the long stories stand, which dungeons are
// open.
Known known_to_dialogues(const ContentDB& content, const Known& events) {
  Names flags = flags_of(FirstWeek::begun(content)["dungeons"]);
  for (const Value& map : content.get_definitions("maps")) {
    flags.insert("at_location_" + map.text("id"));
  }
  for (const auto& [series, states] : kSeriesStates) {
    for (const std::string_view state : states) {
      flags.insert(std::string(series) + std::string(state));
    }
  }
  add_ruins_states(content, flags);
  return {events.stat, [events, flags](const std::string& name) {
            return flags.contains(name) || events.flag(name);
          }};
}

// Two units face to face, to ask a battle itself what it knows.
class TrialBattle {
 public:
  TrialBattle() : battle_(input(), Xoshiro128SS()) {}

  // A reaction is considered without a target.
  Known known(bool has_target, bool is_trigger) {
    const battles::BattleFacts facts(battle_, *battle_.find("a"),
                                     has_target ? battle_.find("b") : nullptr,
                                     is_trigger ? &skill_ : nullptr);
    return {[facts](const std::string& name) { return facts.stat(name).ok; },
            [is_trigger](const std::string& name) {
              return kBattleFlags.contains(name) || battles::BattleFacts::is_flag(name, is_trigger);
            }};
  }

 private:
  // As little as a battle can begin with.
  static Value input() {
    Value stats = Object{{"physical_raw_damage", 1}};
    for (const std::string_view stat : battles::Stats::kCanonical) stats.set(stat, 1);
    const auto team = [&](const char* id, const char* name) {
      return Value::array({Object{{"instance_id", id},
                                  {"team", name},
                                  {"position", Fighters::cell("front", "left")},
                                  {"stats", stats},
                                  {"initial", Object{{"alive", true}}}}});
    };
    return Object{
        {"battle_rules_version", 5},
        {"teams", Object{{"player", team("a", "player")}, {"enemy", team("b", "enemy")}}}};
  }

  battles::Battle battle_;
  battles::Skill skill_;
};

// Reports what a condition or formula asks for in vain.
void check_rule(const ContentPlace& rule, const Known& known) {
  const std::string& operation = rule->text("op");
  const std::string& key = rule->text("key");
  if (operation == "stat" && !known.stat(key)) {
    rule.fault("unknown_stat", "There is no stat '%s' here, so this can never be worked out.",
               {key});
  }
  if (operation == "has_flag" && !known.flag(key) && !key.starts_with(kTaskFlag)) {
    rule.fault("unknown_flag", "No flag '%s' is ever set here.", {key});
  }
  for (const ContentPlace& inner : rule) check_rule(inner, known);
}

// Skills and summons ask the battle that they are in.
void check_battle_rules(const ContentDB& content, Value& errors) {
  TrialBattle battle;
  const Known trigger = battle.known(true, true);
  const Known reaction = battle.known(false, true);
  const Known formula = battle.known(true, false);
  ContentLint::for_each(content, "skills", errors, [&](const ContentPlace& skill) {
    check_rule(skill["trigger_rule"], skill->flag("reaction") ? reaction : trigger);
    check_rule(skill["damage_formula"], formula);
    check_rule(skill["battle_effects"], formula);
  });
  const Known summoner = known({"summoner_willpower"}, {});
  ContentLint::for_each(content, "units", errors, [&](const ContentPlace& unit) {
    check_rule(unit["summon_scaling"], summoner);
  });
}

// Who comes late to a battle may depend on one of its flags.
void check_phases(const ContentPlace& place) {
  if (place.name() == "required_flag" && Is::filled_text(*place) &&
      !kBattleFlags.contains(place->as_text())) {
    place.fault("unknown_flag", "No battle has the flag '%s'.", {*place});
  }
  for (const ContentPlace& inner : place) check_phases(inner);
}

}  // namespace

void ContentLint::find_unknown_names(const ContentDB& content, Value& errors) {
  check_battle_rules(content, errors);
  const Known events = known_to_events(content);
  for_each(content, "events", errors, [&](const ContentPlace& event) {
    check_rule(event["trigger_conditions"], events);
    check_rule(event["expiry_conditions"], events);
  });
  const Value hours = ServiceConditions::context(Object{});
  const Known service_hours = known(names_of(hours["stats"]), names_of(hours["flags"]));
  for_each(content, "services", errors, [&](const ContentPlace& service) {
    check_rule(service["availability_conditions"], service_hours);
  });
  for_each(content, "encounters", errors, check_phases);
  const Known dialogues = known_to_dialogues(content, events);
  const Value dialogue = content.get_dialogue_catalog();
  check_rule(ContentPlace("manifest.dialogue", dialogue, errors), dialogues);
  for_each(content, "rooms", errors,
           [&](const ContentPlace& room) { check_rule(room["scenes"], dialogues); });
}
