#include "sweep_campaigns/shown_price.h"

#include <algorithm>

#include "core/is.h"
#include "core/text_format.h"
#include "services/rooms/event_resolver.h"

namespace {

// These can take as long as the prince sleeps, or lies there beaten.
constexpr std::initializer_list<const char*> kLongSleeps = {
    "Chapter1Service.next_day", "Chapter1Service.advance_chapter2_dialogue",
    "Chapter1Service.complete_event_battle", "ExplorationService.choose_desperate_satchel",
    "ExplorationService.complete_battle_playback"};

// Whom the prince helps, or fights for, may thank him with gold that nobody spoke of.
constexpr std::initializer_list<const char*> kThanks = {"Chapter1Service.advance_chapter2_dialogue",
                                                        "Chapter1Service.complete_event_battle"};

// What has been spent of the day. Growth makes it longer, and is no gift.
int64_t time_spent(const Value& chapter) {
  return chapter.integer("time_max") - chapter.integer("time_current");
}

// What is left of some gold when an event has come to its end: its option names what it gives or
// takes, and the receipt tells it.
int64_t after_event(const ContentDB& content, const Value& before, const Value& after,
                    int64_t gold) {
  const Value event = after["event_history"][before["current_event"].text("instance_id")];
  const Value option = EventResolver::find_option(event, event.text("selected_option_id"));
  const bool is_lost = Is::one_of(event["outcome"], {"failure", "defeat"});
  const Value effects = option[is_lost ? "failure_effects" : "success_effects"].as_array();
  Value chapter = before;
  chapter.set("gold", gold);
  return EventResolver::apply_effects(content, chapter, effects)["chapter1"].integer("gold");
}

// Special rooms write their prices into their options.
bool is_told(const Value& room, const Value& option_id, int64_t gold) {
  const auto tells = [&](const Value& option) {
    return option["id"] == option_id &&
           (option.text("label") + option.text("detail")).find(std::to_string(gold)) !=
               std::string::npos;
  };
  return room.flag("special_room") && std::ranges::any_of(room["options"], tells);
}

}  // namespace

std::string ShownPrice::fault(const ContentDB& content, const Value& step, const Value& before,
                              const Value& after) {
  if (before["day"] != after["day"]) return "";
  const int64_t time = time_spent(after) - time_spent(before);
  if (time != step.integer("time_cost") && !Is::one_of(step["call"], kLongSleeps)) {
    return TextFormat::fill("costs %d time instead of %d", {time, step["time_cost"]});
  }
  const int64_t gold = before.integer("gold") - after.integer("gold");
  int64_t price = step.integer("gold_cost");
  if (before["current_event"].is_object()) {
    price = before.integer("gold") -
            after_event(content, before, after, before.integer("gold") - price);
  }
  if (gold == price || (gold < price && Is::one_of(step["call"], kThanks)) ||
      is_told(before["exploration"]["room_resolution"], step["args"][0], gold)) {
    return "";
  }
  return TextFormat::fill("costs %d gold instead of %d", {gold, price});
}
