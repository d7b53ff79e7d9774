#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "core/dotted_path.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/fighters.h"
#include "services/economy/service_conditions.h"
#include "services/profile/run_activation.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/room_scenes.h"
#include "services/stories/beggar_quest_rules.h"
#include "sim/battle/battle_facts.h"

namespace {

// What the program notes in a run only when it happens; conditions may ask for it.
constexpr WordList kLaterFlags = {"milestone_action_lock", "chapter3_action_lock",
                                  "guild_fee_notice_seen", "dungeon_stamina_intro_seen"};
constexpr NamedWords kSeriesStates[] = {
    {"gray_wolf_", {"inactive", "rescued", "destroyed", "abandoned", "missed"}},
    {"gray_wolf_ruins_", {"inactive", "scheduled", "expired"}},
    {"magic_disaster_", {"none", "unprocessed", "purified_kept", "handed_to_guild"}},
};
constexpr std::string_view kTaskFlag = "completed_task/";

// What a battle is told beside what it sees itself.
constexpr WordList kBattleFlags = {"first_pursuer_prepared", "second_pursuer_prepared",
                                   "third_pursuer_prepared"};

constexpr WordList kComparisons = {"eq", "neq", "gt", "gt_path", "gte",
                                   "lt", "lte", "in", "has",     "lacks"};

using Names = std::set<std::string, std::less<>>;

// Collects the marks of what a room has looked like.
void add_scenes(const Value& room, Names& flags) {
  if (room["scenes"].empty()) return;
  flags.insert(RoomScenes::mark_of(room.text("description_text_id")));
  for (const Value& scene : room["scenes"]) {
    flags.insert(RoomScenes::mark_of(scene.text("text_id")));
  }
}

// Collects the flags that what happens in a room leaves behind.
void add_noted_flags(const Value& value, Names& flags) {
  const std::string& type = value.text("type");
  if (type == "set_flag" || type == "mark_once_per_run") flags.insert(value.text("key"));
  for (const Value& element : value) add_noted_flags(element, flags);
  for (const auto& [name, member] : value.members()) add_noted_flags(member, flags);
}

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

// A run with all that events can change, as the first one leaves it.
Value first_chapter(const ContentDB& content) {
  return EventResolver::apply_effects(content, Chapter1State::create(), Value::array())["chapter1"];
}

// What is noted in a run on its way: by the program, by earlier journeys and by what rooms hold.
Names noted_flags(const ContentDB& content) {
  Names flags = names_of(RunActivation::past_journeys(1, 1));
  flags.insert(kLaterFlags.begin(), kLaterFlags.end());
  for (const Value& room : content.get_definitions("rooms")) {
    add_noted_flags(room, flags);
    add_scenes(room, flags);
  }
  return flags;
}

// What the conditions of events can ask for: the state of the run, and what content notes there.
Known known_to_events(const ContentDB& content) {
  const Value context = EventResolver::_rule_context(first_chapter(content));
  Names flags = flags_of(context["flags"]);
  flags.merge(noted_flags(content));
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
  Names flags = flags_of(first_chapter(content)["dungeons"]);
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

// Puts into a chapter's domain what its answers set there for the first time.
void add_set_places(const Value& value, Value& domain) {
  const std::string& path = value.text("path");
  if (value["type"] == "set" && path.starts_with("Q.") &&
      DottedPath::get(domain, path.substr(2)).is_null()) {
    DottedPath::set(domain, path.substr(2), value["value"]);
  }
  for (const Value& element : value) add_set_places(element, domain);
  for (const auto& [name, member] : value.members()) add_set_places(member, domain);
}

// The first week as it can lie behind the prince: with everybody who may have joined him, and all
// that may have been noted since.
Value weeks_behind(const ContentDB& content) {
  const RngService dice("00000000-00000000-00000000-00000001");
  Value chapter = BeggarQuestRules::initialize(first_chapter(content), "lint", dice)["chapter1"];
  for (const Value& unit : content.get_definitions("units")) {
    if (!unit["tags"].contains("partner")) continue;
    chapter.set("party", "recruited_partners", unit.text("id"), Chapter1State::_partner_record(1));
  }
  Names flags = noted_flags(content);
  for (const char* const talks : {"chapter_2", "chapter_3"}) {
    for (const std::string& id : content.get_chapter_dialogue_nodes(talks).names()) {
      flags.insert(std::string(kTaskFlag) + id);
    }
  }
  for (const std::string& flag : flags) chapter.set("flags", flag, true);
  return chapter;
}

// Whether something can stand at a path. What is still empty may hold anything later.
bool can_hold(const Value& document, std::string_view path) {
  if (document.is_null() || (document.is_object() && document.empty())) return true;
  const size_t dot = path.find('.');
  const Value* const member = document.find(path.substr(0, dot));
  return member && (dot == path.npos || can_hold(*member, path.substr(dot + 1)));
}

// The dialogues of the later chapters compare what stands at a path within the run.
void check_comparison(const ContentPlace& condition, const Value& known) {
  const auto check_path = [&](const char* field) {
    const std::string& path = condition->text(field);
    if (can_hold(known, path)) return;
    condition[field].fault("unknown_path", "No condition finds anything at '%s'.", {path});
  };
  check_path("path");
  if (condition->text("op") == "gt_path") check_path("value");
  if (!kComparisons.contains(condition->text("op"))) {
    condition["op"].fault("unknown_path", "Conditions cannot compare by '%s'.",
                          {(*condition)["op"]});
  }
}

void check_comparisons(const ContentPlace& place, const Value& known) {
  const bool are_conditions = place.name() == "conditions";
  if (are_conditions && !place->is_array()) {
    place.fault("unknown_path", "Conditions stand in a list: without \"[\" and \"]\" none counts.");
    return;
  }
  for (const ContentPlace& inner : place) {
    are_conditions ? check_comparison(inner, known) : check_comparisons(inner, known);
  }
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
  const Value behind = weeks_behind(content);
  ChapterTalks::for_each(content, errors, [&](const ChapterTalks& talks) {
    Value domain = talks.domain();
    domain.set_all({{"last_talks", talks.nodes}, {"met_day", talks.first_day()}});
    add_set_places(*talks.catalog, domain);
    Value stats = Object{};
    for (const std::string_view stat : battles::Stats::kCanonical) stats.set(stat, 1);
    check_comparisons(talks.catalog, Object{{"R", behind}, {"Q", domain}, {"BUILD", stats}});
  });
  const Known dialogues = known_to_dialogues(content, events);
  const Value dialogue = content.get_dialogue_catalog();
  check_rule(ContentPlace("manifest.dialogue", dialogue, errors), dialogues);
  for_each(content, "rooms", errors,
           [&](const ContentPlace& room) { check_rule(room["scenes"], dialogues); });
}
