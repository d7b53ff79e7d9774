/*
 * Finds talks that hold the prince for good. Talks that must be answered are checked in two steps:
 * first each node needs one sure answer, then the nodes that pass must lead out by such answers
 * and not just to each other. World events are checked apart, for those that would begin again
 * right after an answer.
 */
#include <algorithm>
#include <string>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "check_content/lint/returning_talk.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

constexpr char kEndless[] = "endless_talk";

// Whether an answer can be given at any time, whatever the prince has.
bool is_sure(const Value& choice, bool in_room) {
  // Inside rooms these costs don't count against an answer, but its conditions and effects still
  // do.
  const bool is_free = choice.integer("time_cost") == 0 && choice.integer("gold_cost") == 0 &&
                       choice.text("source_claim_id").empty();
  const auto can_fail = [&](const char* outcome) {
    return std::ranges::any_of(choice[outcome], [](const Value& effect) {
      const auto* const kind = Chapter2WorldDialogueRuntime::effect_kind(effect.text("type"));
      // An effect that the runtime has no kind for counts as one that cannot fail.
      return kind && kind->can_fail;
    });
  };
  return (is_free || in_room) && choice["conditions"].empty() && !can_fail("effects") &&
         !can_fail("failure_effects");
}

// Looks for talks that the prince cannot leave, among those that only an answer ends.
void check_ends(const ChapterTalks& talks, const ChapterTalks::Ids& ids, bool in_room) {
  ChapterTalks::Ids open = ids;  // these have not yet turned out to end
  talks.for_each_node(ids, [&](const ContentPlace& node) {
    const Value choices = (*node)["choices"];
    if (std::ranges::any_of(choices,
                            [&](const Value& choice) { return is_sure(choice, in_room); })) {
      return;
    }
    node["choices"].fault(kEndless,
                          "One answer must be free, without conditions and sure to work, or nobody "
                          "can leave.");
    // It has its fault already. Out of the open ones, it isn't reported again as part of a circle,
    // and answers that lead to it count as leading out.
    open.erase(node->text("id"));
  });
  const auto ends = [&](const std::string& id) {
    return std::ranges::any_of(talks.nodes[id]["choices"], [&](const Value& choice) {
      const std::vector<std::string> ways = ChapterTalks::ways(choice, in_room);
      // The same answer must be sure and have a way out; one of its ways is enough.
      return is_sure(choice, in_room) &&
             std::ranges::any_of(ways, [&](const std::string& way) { return !open.contains(way); });
    });
  };
  // Repeats until a pass removes nothing, as each node removed may free those that lead to it. If
  // A leads to B and B leads out, A may be looked at before B and stay open until the next pass.
  // What is left leads only to itself.
  while (std::erase_if(open, ends) > 0) {
  }
  talks.for_each_node(open, [](const ContentPlace& node) {
    node["choices"].fault(kEndless, "No answer leads out of this talk: it goes round in a circle.");
  });
}

void check_returns(const ChapterTalks& talks) {
  const ContentPlace events = talks.catalog["world_events"];
  for (const ContentPlace& event : events) {
    // Only events that can come more than once, at the start of a chapter or a day, can follow on
    // themselves here.
    if (event->flag("once_per_chapter") ||
        !Is::one_of((*event)["trigger"], {"chapter_start", "day_start"})) {
      continue;
    }
    const std::string answer =
        ReturningTalk(talks, *event, talks.first_day()).find_answer(event->text("dialogue_root"));
    if (answer.empty()) continue;
    event.fault(kEndless,
                "This begins again at once after '%s': make it once_per_chapter, or let the answer "
                "end a condition.",
                {answer});
  }
}

}  // namespace

void ContentLint::find_endless_talks(const ContentDB& content, Value& errors) {
  ChapterTalks::for_each(content, errors, [](const ChapterTalks& talks) {
    check_ends(talks, talks.mandatory, false);
    check_ends(talks, talks.in_rooms, true);
    check_returns(talks);
  });
}
