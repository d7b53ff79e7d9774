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

// The chapter as it was, after paying for a step. An option of an event names what it gives or
// takes beside its price, and the receipt tells it.
Value after_paying(const ContentDB& content, const Value& step, const Value& before,
                   const Value& after) {
  Value chapter = before;
  chapter.set("time_current", before.integer("time_current") - step.integer("time_cost"));
  chapter.set("gold", before.integer("gold") - step.integer("gold_cost"));
  if (!before["current_event"].is_object()) return chapter;
  const Value event = after["event_history"][before["current_event"].text("instance_id")];
  const Value option = EventResolver::find_option(event, event.text("selected_option_id"));
  const bool is_lost = Is::one_of(event["outcome"], {"failure", "defeat"});
  const Value effects = option[is_lost ? "failure_effects" : "success_effects"].as_array();
  return EventResolver::apply_effects(content, chapter, effects)["chapter1"];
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
  const Value told = after_paying(content, step, before, after);
  const int64_t time = time_spent(after) - time_spent(before);
  const int64_t told_time = time_spent(told) - time_spent(before);
  if (time != told_time && !Is::one_of(step["call"], kLongSleeps)) {
    return TextFormat::fill("costs %d time instead of %d", {time, told_time});
  }
  const int64_t gold = before.integer("gold") - after.integer("gold");
  const int64_t price = before.integer("gold") - told.integer("gold");
  if (gold == price || (gold < price && Is::one_of(step["call"], kThanks)) ||
      is_told(before["exploration"]["room_resolution"], step["args"][0], gold)) {
    return "";
  }
  return TextFormat::fill("costs %d gold instead of %d", {gold, price});
}
