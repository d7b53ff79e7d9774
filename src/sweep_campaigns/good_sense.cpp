#include "sweep_campaigns/good_sense.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "services/builds/runtime_build_resolver.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/room_search_rules.h"

namespace {

int64_t hundredths(int64_t part, int64_t whole) {
  return whole <= 0 ? 100 : 100 * part / whole;
}

struct Worth {
  std::string_view name;
  int64_t first;  // the first time on a day
  int64_t again;
};

// By command. Those that it takes a closer look to judge are in `worth`.
constexpr Worth kCommands[] = {{"Chapter1Service.start_side_quest", 96, 5},
                               {"Chapter1Service.advance_dialogue", 94, 5},
                               {"Chapter1Service.advance_chapter2_dialogue", 94, 5},
                               {"Chapter1Service.open_dialogue", 97, -1},
                               {"Chapter1Service.open_chapter2_dialogue", 92, -1},
                               {"Chapter1Service.answer_dragon_help", 90, 90},
                               {"Chapter1Service.offer_dragon_relics", 90, 90},
                               {"Chapter1Service.enter_dragon_valley", 60, -1},
                               {"Chapter1Service.sell_equipment", 56, 56},
                               {"Chapter1Service.donate_beggar", 45, 45},
                               {"Chapter1Service.save_default_formation", -1, -1},
                               {"Chapter1Service.next_day", 20, 20},
                               {"Chapter1Service.leave_dragon_valley", 15, 15},
                               {"Chapter1Service.start_dragon_guardian", 30, 30},
                               {"Chapter1Service.end_completed_campaign", 10, 10},
                               {"ExplorationService.acknowledge_dungeon_stamina_intro", 90, 90},
                               {"ExplorationService.choose_stamina_supply", 60, 60},
                               {"ExplorationService.open_stamina_supply", 50, -1}};

// By the kind of service.
constexpr Worth kServices[] = {{"attribute_training", 80, 80},
                               {"skill_training", 79, 79},
                               {"hire", 78, 78},
                               {"meal", 70, 70},
                               {"crystal_purification", 88, 88},
                               {"artifact_shop", 64, 64},
                               {"equipment_shop", 64, 64},
                               {"temporary_work", 35, 35}};

// What equipment is worth, for each point that it gives.
constexpr Worth kModifiers[] = {{"defense", 360, 0},      {"weapon_attack", 240, 0},
                                {"magic_power", 240, 0},  {"max_hp", 30, 0},
                                {"might", 200, 0},        {"dexterity", 200, 0},
                                {"constitution", 200, 0}, {"willpower", 200, 0},
                                {"extra_speed_bp", 1, 0}, {"critical_rate_bp", 1, 0}};

constexpr int64_t kOtherwise = 50;
constexpr int64_t kEndless = 999;
constexpr int64_t kPatience = 3;  // with something that always offers the same
constexpr int64_t kSpareSteps = 3;
constexpr int64_t kDeepest = 6;     // floor that he goes to
constexpr size_t kSkillsInUse = 3;  // he pays for none that he has no place for

template <size_t kCount>
int64_t find(const Worth (&table)[kCount], const std::string& name, int64_t times = 0) {
  const Worth* const found = std::ranges::find(table, name, &Worth::name);
  if (found == std::end(table)) return kOtherwise;
  return times == 0 ? found->first : found->again;
}

}  // namespace

// He turns back while he can still stand a fight and has steps to spare.
GoodSense::GoodSense(const ContentDB& content, const Taste& taste, const Value& run)
    : content_(content),
      taste_(taste),
      chapter_(run["chapter1"]),
      exploration_(chapter_["exploration"]),
      floor_(exploration_),
      health_(hundredths(chapter_["prince"].integer("current_hp"),
                         chapter_["prince"].integer("max_hp"))),
      stamina_(exploration_["stamina"].integer("current", kEndless)),
      is_hunted_(chapter_.integer("day") % 7 == 0),
      here_(exploration_.text("current_room_instance_id")),
      is_homebound_(health_ < 50 || stamina_ <= floor_.to_way_home(here_) + kSpareSteps ||
                    !floor_.has_more(exploration_.integer("current_floor") < kDeepest)) {}

int64_t GoodSense::worth(const Value& step, int64_t times) const {
  const std::string& call = step.text("call");
  const Value argument = step["args"][0];
  const Value last = step["args"][step["args"].size() - 1];
  if (call.ends_with("_level_up")) return taste_.of(last.as_text());
  if (call.ends_with(".equip_item")) return of_gear(argument.as_text());
  if (call.ends_with(".set_equipped_skills")) return of_skills(argument);
  if (call == "Chapter1Service.use_service") return of_service(argument.as_text());
  if (call == "Chapter1Service.confirm_move") return times == 0 ? of_road(argument) : 10;
  if (call == "Chapter1Service.switch_partner") return of_partner(argument.as_text());
  if (call == "ExplorationService.enter") return of_dungeon(argument.as_text());
  if (call == "ExplorationService.withdraw") return is_homebound_ ? 95 : 3;
  if (call == "ExplorationService.descend") return is_homebound_ ? 2 : 51;
  // What is hidden on a floor lies where it ends.
  if (call.ends_with(".search_current_room")) return floor_.to_stairs(here_) == 0 ? 58 : 1;
  if (call == "ExplorationService.use_dry_ration") return stamina_ < 6 ? 96 : 0;
  if (call == "ExplorationService.move_to") return of_room(argument.as_text());
  if (call == "ExplorationService.choose_room_option") {
    if (exploration_["room_resolution"].flag("special_room")) return kOtherwise;  // any, or none
    if (times > kPatience) return 20;
    if (leads_down(argument) && (is_homebound_ || !has_searched())) return 25;
    return of_option(exploration_["room_resolution"]["options"], argument);
  }
  if (call == "Chapter1Service.choose_event_option") {
    return of_option(chapter_["current_event"]["options"], argument);
  }
  if (last == "leave" || last == "__leave" || last == false) return 11;
  return find(kCommands, call, times);
}

int64_t GoodSense::of_service(const std::string& id) const {
  const std::string kind = content_.get_definition("services", id).text("service_kind");
  if (kind == "healing") return health_ < (is_hunted_ ? 90 : 55) ? 90 : 0;
  if (kind == "rest") return health_ < (is_hunted_ ? 95 : 75) ? 89 : 0;
  if (kind == "hire" && chapter_["party"]["hireling"].is_object()) return 0;
  if (kind == "skill_training" && chapter_["prince"]["learned_skill_ids"].size() >= kSkillsInUse) {
    return 0;
  }
  return find(kServices, kind);
}

int64_t GoodSense::use_of(const std::string& equipment_id) const {
  int64_t use = 0;
  const Value piece = content_.get_definition("equipment", equipment_id);
  for (const auto& [name, points] : piece["integer_modifiers"].members()) {
    const Worth* const known = std::ranges::find(kModifiers, name, &Worth::name);
    if (known != std::end(kModifiers)) use += known->first * points.as_int();
  }
  return use;
}

int64_t GoodSense::of_gear(const std::string& instance_id) const {
  for (const Value& owner : {chapter_["inventory"], exploration_["pending_loot"]}) {
    for (const Value& piece : owner["equipment_instances"]) {
      if (piece["instance_id"] != instance_id) continue;
      const std::string& id = piece.text("definition_id");
      const std::string slot = content_.get_definition("equipment", id).text("equipment_slot");
      const std::string worn = chapter_["prince"]["equipment"].text(slot);
      return worn.empty() || use_of(id) > use_of(worn) ? 99 : -1;
    }
  }
  return -1;
}

// He walks with whoever still has something to tell.
int64_t GoodSense::of_partner(const std::string& id) const {
  const auto has_story = [&](const std::string& partner) {
    const Value series = chapter_["series"];
    return partner == RuntimeBuildResolver::HEARN_ID ? series["hearn"]["state"] == 3
                                                     : series["ailin"]["state"] == 4;
  };
  const std::string& companion = chapter_["party"].text("active_partner_id");
  return companion.empty() || (has_story(id) && !has_story(companion)) ? 98 : -1;
}

// He goes where somebody waits for him, if anybody does.
int64_t GoodSense::of_dungeon(const std::string& id) const {
  if (health_ < 70 || is_hunted_) return 0;
  const Value series = chapter_["series"];
  const bool is_awaited =
      series["hearn"].flag("scheduled_hook") || series["ailin"].flag("scheduled_hook");
  const Value dungeon = content_.get_definition("dungeons", id);
  return is_awaited && dungeon["special_rooms"].has("hearn_h2_room_id") ? 77 : 76;
}

// More of them are better; he keeps to those that he knows.
int64_t GoodSense::of_skills(const Value& ids) const {
  return ids.size() > chapter_["prince"]["equipped_skill_ids"].size() ? 99 : -1;
}

// He goes where an expedition begins, while there is time for one.
int64_t GoodSense::of_road(const Value& location_id) const {
  const auto begins_there = [&](const Value& dungeon) {
    return dungeon["entry_location_id"] == location_id;
  };
  const Value dungeons = content_.get_definitions("dungeons");
  return !chapter_.flag("explored_today") && std::ranges::any_of(dungeons, begins_there) ? 45 : 40;
}

// Whoever wants nothing to do with it says so last.
int64_t GoodSense::of_option(const Value& options, const Value& id) {
  return options.size() > 1 && options[options.size() - 1]["id"] == id ? 30 : kOtherwise;
}

// Whether an answer to a room takes him further down.
bool GoodSense::leads_down(const Value& option_id) const {
  const Value options = exploration_["room_resolution"]["options"];
  return std::ranges::any_of(
      RoomResolver::_find_option(options, option_id.to_text())["room_success_effects"],
      [](const Value& effect) { return effect["type"] == "continue_deeper"; });
}

// A search costs him two steps.
bool GoodSense::has_searched() const {
  return stamina_ <= kSpareSteps ||
         exploration_["effect_flags"].flag(RoomSearchRules::floor_key(exploration_));
}

// On the way out he looks for what he has not seen yet, and for the stairs when he has seen it all.
int64_t GoodSense::of_room(const std::string& id) const {
  if (is_homebound_) return 90 - floor_.to_way_home(id);
  const bool is_found = exploration_["current_floor_graph"]["nodes"][id].flag("hidden_room");
  if (is_found && !exploration_["resolved_node_ids"].contains(id)) return 60;
  return 50 - (floor_.has_new_rooms() ? floor_.to_new_room(id) : floor_.to_stairs(id));
}
