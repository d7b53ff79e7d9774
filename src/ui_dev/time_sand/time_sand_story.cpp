#include "ui_dev/time_sand/time_sand_story.h"

#include "services/campaign/chapter3_state.h"
#include "services/campaign/cycle_endings.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"

using Cycles = CycleProgressionRules;

namespace {

// What a story of the city has come to, and what is seen of that, the dearest first.
struct Trace {
  const char* story;
  std::string_view state;
  const char* text;
};
constexpr Trace kTraces[] = {{"bran", "free", "text_ending_look_back_bran_free"},
                             {"bran", "left", "text_ending_look_back_bran_left"},
                             {"children", "safe", "text_ending_look_back_children"},
                             {"isaac", "released", "text_ending_look_back_isaac"},
                             {"isaac", "joined", "text_ending_look_back_isaac"},
                             {"isaac", "trained", "text_ending_look_back_isaac"},
                             {"ladle", "stays", "text_ending_look_back_ladle"},
                             {"depot", "asked", "text_ending_look_back_depot"}};
constexpr size_t kMostTraces = 3;

}  // namespace

bool TimeSandStory::eligible(const Value& run) {
  const bool is_over =
      !run["phase7_terminal"].is_null() || !run["phase7_terminal_pending"].is_null();
  if (!Chapter3State::valid_completion(run) || is_over || run["battle_in_progress"].is_object() ||
      !run["chapter1"]["exploration"].is_null()) {
    return false;
  }
  const Value campaign = run["campaign"];
  if (Cycles::number(run) < Cycles::FIRST_FINAL_CYCLE) {
    return campaign["cycle_ending"] == CycleEndings::time_sand(run);
  }
  return Cycles::is_final(run) && campaign["final_challenge"].text("state") == "ready";
}

std::string TimeSandStory::identity(const Value& run) {
  return run.text("run_id") + "/" + run["campaign"]["milestones"]["day21"].text("result_hash");
}

bool TimeSandStory::is_silent(const Value& run) {
  return ChapterContext::domain(run)["glass"] == "mine";
}

Value TimeSandStory::look_back(const Value& run) {
  const Value domain = ChapterContext::domain(run);
  Value texts = Value::array();
  for (const Trace& trace : kTraces) {
    const Value story = domain[trace.story];
    const Value state = story.is_object() ? story["state"] : story;
    if (state == trace.state && texts.size() < kMostTraces) texts.push(trace.text);
  }
  if (texts.empty()) texts.push("text_ending_look_back_nobody");
  return texts;
}
