#include "check_content/lint/returning_talk.h"

#include <algorithm>
#include <utility>

#include "core/dotted_path.h"
#include "services/rooms/chapter2_dialogue_runtime.h"

ReturningTalk::ReturningTalk(const ChapterTalks& talks, const Value& event, int64_t day)
    : talks_(talks), event_(event), today_(Object{{"day", day}}) {}

std::string ReturningTalk::find_answer(const std::string& node_id) {
  if (!seen_.insert(node_id).second) return "";
  for (const Value& choice : talks_.nodes[node_id]["choices"]) {
    const char* outcome = "effects";
    for (const std::string& way : ChapterTalks::ways(choice, false)) {
      if (!ends_reason(choice, std::exchange(outcome, "failure_effects"))) {
        const std::string found =
            talks_.nodes.has(way) ? find_answer(way) : node_id + "/" + choice.text("choice_id");
        if (!found.empty()) return found;
      }
    }
  }
  return "";
}

// Whether one of the event's conditions no longer holds after an answer.
bool ReturningTalk::ends_reason(const Value& choice, const char* outcome) const {
  Value changed = Object{{"intro_seen", event_.text("trigger") == "chapter_start"}};
  const std::string& claim = choice.text("source_claim_id");
  if (!claim.empty() && !ChapterTalks::is_battle(choice)) {
    changed.set("source_claims", claim, true);
  }
  for (const Value& effect : choice[outcome]) {
    const std::string& path = effect.text("path");
    if (effect.text("type") != "set" || !path.starts_with("Q.")) continue;
    DottedPath::set(changed, path.substr(2),
                    effect["value"] == "$day" ? today_["day"] : effect["value"]);
  }
  const auto asks_for_change = [&](const std::string& path) {
    return path.starts_with("Q.") && !DottedPath::get(changed, path.substr(2)).is_null();
  };
  return std::ranges::any_of(event_["conditions"], [&](const Value& condition) {
    return (asks_for_change(condition.text("path")) || asks_for_change(condition.text("value"))) &&
           !Chapter2DialogueRuntime::_conditions_match(Value::array({condition}), today_, changed);
  });
}
