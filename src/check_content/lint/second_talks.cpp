#include <algorithm>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "check_content/lint/returning_talk.h"
#include "core/dotted_path.h"
#include "services/rooms/chapter2_dialogue_runtime.h"

namespace {

constexpr int64_t kDaysOfChapter = 7;

bool holds(const Value& condition, const Value& chapter) {
  return Chapter2DialogueRuntime::_conditions_match(Value::array({condition}), chapter, Object{});
}

// Whether an event can begin a talk on that morning, as far as the day decides it.
bool is_of_morning(const Value& event, int64_t day, bool is_first) {
  if (event["trigger"] == "chapter_start") return is_first;
  return event["trigger"] == "day_start" &&
         std::ranges::all_of(event["conditions"], [&](const Value& condition) {
           return condition["path"] != "R.day" || condition["op"] == "gt_path" ||
                  holds(condition, Object{{"day", day}});
         });
}

// Whether an event needs a flag that the other one forbids. A journey keeps its flags.
bool excludes(const Value& event, const Value& other) {
  const auto is_flag = [](const Value& condition) {
    return condition.text("path").starts_with("R.flags.");
  };
  Value chapter = Object{};
  for (const Value& condition : event["conditions"]) {
    if (!is_flag(condition) || condition["op"] != "eq") continue;
    DottedPath::set(chapter, condition.text("path").substr(2), condition["value"]);
  }
  return std::ranges::any_of(other["conditions"], [&](const Value& condition) {
    return is_flag(condition) &&
           !DottedPath::get(chapter, condition.text("path").substr(2)).is_null() &&
           !holds(condition, chapter);
  });
}

bool comes_first(const Value& event, const Value& other) {
  const int64_t urgency = event.integer("priority") - other.integer("priority");
  return urgency != 0 ? urgency > 0 : event.text("id") < other.text("id");
}

void check_morning(const ChapterTalks& talks, int64_t day, bool is_first) {
  const ContentPlace events = talks.catalog["world_events"];
  for (const ContentPlace& event : events) {
    if (!is_of_morning(*event, day, is_first)) continue;
    for (const Value& other : *events) {
      if (!is_of_morning(other, day, is_first) || !comes_first(other, *event) ||
          excludes(other, *event) || excludes(*event, other)) {
        continue;
      }
      const std::string& root = other.text("dialogue_root");
      if (ReturningTalk(talks, *event, day).find_answer(root).empty()) continue;
      event.fault(
          "second_talk",
          "On day %s this waits behind '%s' until the game is opened again: let each answer "
          "there set 'Q.morning' to \"$day\", and ask here that it is another day.",
          {day, root});
    }
  }
}

}  // namespace

void ContentLint::find_second_talks(const ContentDB& content, Value& errors) {
  ChapterTalks::for_each(content, errors, [](const ChapterTalks& talks) {
    const int64_t first = talks.first_day();
    for (int64_t day = first; day < first + kDaysOfChapter; ++day) {
      check_morning(talks, day, day == first);
    }
  });
}
