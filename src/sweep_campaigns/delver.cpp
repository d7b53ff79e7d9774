#include "sweep_campaigns/delver.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <utility>

#include "core/is.h"
#include "core/json.h"
#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/room_resolver.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "sweep_campaigns/growth_sense.h"

namespace {

constexpr int64_t kNever = -1000;
constexpr int64_t kFirst = 10000;
constexpr int64_t kTooHurt = 40;      // to go on, in hundredths of his health
constexpr int64_t kWorthAVisit = 30;  // a quest
constexpr int64_t kPatience = 3;      // with something that always offers the same

// What takes time and brings nothing.
constexpr std::initializer_list<const char*> kPastimes = {
    "Chapter1Service.open_dialogue",       "Chapter1Service.advance_dialogue",
    "Chapter1Service.donate_beggar",       "Chapter1Service.save_default_formation",
    "Chapter1Service.enter_dragon_valley", "Chapter1Service.start_dragon_guardian"};

// What he thinks of a moment: the higher a step's worth, the sooner he takes it.
class Judgement {
 public:
  Judgement(const ContentDB& content, const Habit& habit, const Taste& taste, const Value& run)
      : content_(content),
        habit_(habit),
        taste_(taste),
        chapter_(run["chapter1"]),
        domain_(ChapterContext::domain(run)),
        trip_(chapter_["exploration"]),
        here_(trip_.text("current_room_instance_id")),
        answers_(chapter_, habit, taste),
        floor_(trip_) {
    if (!trip_.is_object()) errands_.emplace(content, run, habit, taste);
  }

  int64_t worth(const Value& step, int64_t times) const {
    const std::string& call = step.text("call");
    const Value argument = step["args"][0];
    const Value last = step["args"][step["args"].size() - 1];
    if (call.ends_with(".equip_item")) return of_gear(argument.as_text());
    if (call.ends_with(".set_equipped_skills")) return times == 0 ? of_skills(argument) : kNever;
    if (call.starts_with("ExplorationService.choose_") || call.ends_with("_level_up") ||
        call.starts_with("CampaignMilestoneService.choose_")) {
      return of_choice(call, argument, last, times);
    }
    if (trip_.is_object()) return times > kPatience ? kNever : of_floor(call, argument.as_text());
    if (call == "Chapter1Service.choose_event_option") {
      return answers_.of(EventResolver::find_option(chapter_["current_event"], argument.as_text()));
    }
    if (call == "Chapter1Service.advance_chapter2_dialogue") {
      return times > kPatience ? kNever : of_talk(argument);
    }
    return of_place(call, step["args"], times);
  }

 private:
  // What he chooses: an answer, something to learn, or something to take.
  int64_t of_choice(const std::string& call, const Value& argument, const Value& last,
                    int64_t times) const {
    if (call == "ExplorationService.choose_room_option") {
      const Value room = trip_["room_resolution"];
      const Value option = RoomResolver::_find_option(room["options"], argument.as_text());
      if (leads_down(option)) return kFirst;
      if (option["action"] == "leave") return 1;  // special rooms take without giving a reason
      return times > kPatience ? kNever : answers_.of(option);
    }
    if (call == "ExplorationService.choose_stamina_supply") return last == true ? 1 : 0;
    const int64_t worth = taste_.of(last.as_text());
    return habit_.grows_badly && call.ends_with("_level_up") ? -worth : worth;
  }

  static bool leads_down(const Value& option) {
    return std::ranges::any_of(option["room_success_effects"], [](const Value& effect) {
      return effect["type"] == "continue_deeper";
    });
  }

  // On his way through a floor.
  int64_t of_floor(const std::string& call, const std::string& argument) const {
    if (call.ends_with(".descend")) return is_hurt() ? 5 : 800;
    if (call.ends_with(".withdraw")) return is_homebound() ? 900 : kNever;
    if (call.ends_with(".open_stamina_supply")) return of_supply(argument);
    if (call.ends_with(".use_dry_ration")) return stamina() < 8 ? 950 : kNever;
    if (call.ends_with(".search_current_room")) return kNever;
    if (!call.ends_with(".move_to")) return kFirst;
    if (is_homebound()) return 700 - floor_.to_way_home(argument);
    const int64_t to_stairs = floor_.to_stairs(argument);
    return 700 - (to_stairs < floor_.kNowhere ? to_stairs : floor_.to_new_room(argument));
  }

  int64_t stamina() const { return trip_["stamina"].integer("current"); }
  bool is_hurt() const {
    const Value prince = chapter_["prince"];
    return 100 * prince.integer("current_hp") < kTooHurt * prince.integer("max_hp");
  }
  // Whether he has to think of the way back. Each floor's stairs lead to a way home, too.
  bool is_homebound() const {
    const int64_t cost = trip_["stamina"].integer("move_cost", 1);
    const int64_t back = std::min(floor_.to_way_home(here_) + 2, floor_.to_stairs(here_));
    return is_hurt() || stamina() <= cost * back;
  }
  int64_t of_supply(const std::string& id) const {
    const Value option = content_.get_definition("rooms", id)["options"][0];
    return answers_.of(option) > 0 ? 960 : kNever;
  }

  // In the world above.
  int64_t of_place(const std::string& call, const Value& arguments, int64_t times) const {
    const std::string& first = arguments[0].as_text();
    const Errands::Errand& errand = errands_->best();
    if (call.ends_with(".use_service")) {
      return errand.id == first && errand.option == arguments[1].as_text() ? 500 : kNever;
    }
    if (call.ends_with(".confirm_move")) {
      return errand.worth > 0 && errands_->next_place() == first ? 400 : kNever;
    }
    if (call.ends_with(".enter")) {
      return errand.id.empty() && errand.worth > 0 ? of_dungeon(first) : kNever;
    }
    if (call.ends_with(".start_side_quest")) {
      return times <= (habit_.travels ? 0 : kPatience) ? of_quest(first) : kNever;
    }
    if (call.ends_with(".switch_partner")) {
      const bool is_alone = chapter_["party"].text("active_partner_id").empty();
      return habit_.has_company && is_alone && times == 0 ? kFirst : kNever;
    }
    if (call.ends_with(".open_chapter2_dialogue")) return times == 0 ? kFirst : kNever;
    if (call.ends_with(".next_day")) return 0;
    if (call.ends_with(".end_completed_campaign")) return 10;
    return Is::one_of(call, kPastimes) ? kNever : kFirst;
  }

  int64_t of_talk(const Value& id) const {
    if (id == "__leave") return 1;
    const std::string node_id = domain_["world_dialogue"].text("node_id");
    const Value node = Chapter2WorldDialogueRuntime::find_node(content_, chapter_, node_id);
    for (const Value& choice : node["choices"]) {
      if (choice["choice_id"] == id) return AnswerWorth::of_talk(choice);
    }
    return 0;
  }

  // In the first week Hearn waits for him in the woods. Below the other doors there is more to be
  // had.
  int64_t of_dungeon(const std::string& id) const {
    const Value dungeon = content_.get_definition("dungeons", id);
    const bool waits = habit_.has_company && chapter_["series"]["hearn"].integer("state") < 3;
    return (dungeon["exploration_type"] == "wilderness") == waits ? 501 : 500;
  }

  int64_t of_quest(const std::string& id) const {
    int64_t best = kNever;
    for (const Value& choice : content_.get_definition("events", id)["choices"]) {
      best = std::max(best, answers_.of(choice));
    }
    return best > kWorthAVisit ? 600 : kNever;
  }

  int64_t of_gear(const std::string& instance_id) const {
    for (const Value& owner : {chapter_["inventory"], trip_["pending_loot"]}) {
      for (const Value& piece : owner["equipment_instances"]) {
        if (piece["instance_id"] != instance_id) continue;
        const std::string& id = piece.text("definition_id");
        const std::string slot = content_.get_definition("equipment", id).text("equipment_slot");
        const std::string worn = chapter_["prince"]["equipment"].text(slot);
        const bool is_better = worn.empty() || taste_.of_equipment(id) > taste_.of_equipment(worn);
        return is_better ? kFirst + 1 : kNever;
      }
    }
    return kNever;
  }

  // He uses those that serve him best.
  int64_t of_skills(const Value& ids) const {
    const auto sum = [&](const Value& skills) {
      int64_t worth = 0;
      for (const Value& id : skills) worth += 1 + taste_.of(id.as_text());
      return worth;
    };
    return sum(ids) > sum(chapter_["prince"]["equipped_skill_ids"]) ? kFirst + 1 : kNever;
  }

  const ContentDB& content_;
  const Habit& habit_;
  const Taste& taste_;
  const Value chapter_;
  const Value domain_;  // of a later chapter
  const Value trip_;
  const std::string here_;
  const AnswerWorth answers_;
  const KnownFloor floor_;
  std::optional<Errands> errands_;  // while he is in the world above
};

// The same step in another room is another one.
std::string key_of(const Value& run, const Value& step) {
  const Value here = run["chapter1"]["exploration"]["current_room_instance_id"];
  return step.text("call") + " " + Json::write(step["args"]) + " " + here.to_text();
}

}  // namespace

Value Delver::pick(const Value& run, const Value& cycle, const Value& steps) {
  const std::string morning = cycle.text("lifecycle") + run["chapter1"]["day"].to_text();
  if (morning != morning_) done_ = Object{};
  morning_ = morning;
  const Judgement judgement(content_, habit_, taste_, run);
  Value best;
  std::pair<int64_t, uint64_t> most = {INT64_MIN, 0};
  for (const Value& step : steps) {
    const int64_t worth = step["call"] == "MetaCycleService.command"
                              ? GrowthSense::planned_worth(content_, cycle, step)
                              : judgement.worth(step, done_.integer(key_of(run, step)));
    const std::pair<int64_t, uint64_t> here = {worth, luck_()};
    if (here <= most) continue;
    most = here;
    best = step;
  }
  const std::string key = key_of(run, best);
  done_.set(key, done_.integer(key) + 1);
  if (best.text("call").ends_with(".set_equipped_skills")) {
    best.set("args", 0, taste_.in_order(best["args"][0]));
  }
  return best;
}
