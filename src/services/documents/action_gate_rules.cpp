#include "services/documents/action_gate_rules.h"

#include <algorithm>
#include <string_view>

#include "services/documents/chapter_context.h"

namespace {

constexpr std::string_view kLockedStates[] = {"preparation", "battle",   "resolved", "choices",
                                              "rewards",     "defeated", "completed"};

Value pursuer_of(const Value& run, int64_t chapter) {
  return run["chapter" + std::to_string(chapter)]["pursuer"];
}

}  // namespace

// Takes the campaign's word, or else the day's.
int64_t ActionGateRules::_active_chapter(const Value& run) {
  const Value chapter = run["campaign"]["active_chapter"];
  return chapter.is_int() ? chapter.as_int() : ChapterContext::chapter_for_state(run["chapter1"]);
}

// The first pursuer stands in the chapter itself, the others in their domains.
std::string ActionGateRules::milestone_state(const Value& run) {
  const int64_t chapter = _active_chapter(run);
  return chapter == 1 ? run["chapter1"].text_or("day7_pursuer_state", "inactive")
                      : pursuer_of(run, chapter).text_or("state", "waiting");
}

std::string ActionGateRules::milestone_battle_id(const Value& run) {
  const int64_t chapter = _active_chapter(run);
  return chapter == 1 ? run["chapter1"].text("day7_pursuer_battle_id")
                      : pursuer_of(run, chapter).text("battle_id");
}

bool ActionGateRules::is_locked_state(std::string_view state) {
  return std::ranges::count(kLockedStates, state) > 0;
}

// Leaves a run alone whose note is right, so that nothing has to be saved.
void ActionGateRules::sync_milestone_lock(Value& run) {
  if (!run["chapter1"].is_object()) return;
  const std::string state = milestone_state(run);
  const bool locked = _active_chapter(run) == 1 ? state != "inactive" : is_locked_state(state);
  if (run["chapter1"]["flags"]["milestone_action_lock"] == locked) return;
  run.set("chapter1", "flags", "milestone_action_lock", locked);
}

// The last day closes everything, whatever its pursuer does.
std::string ActionGateRules::milestone_reason(const Value& chapter, const Value& domain) {
  const Value flags = chapter["flags"];
  if (flags.flag("chapter3_action_lock")) return "chapter3_milestone";
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  if (number == 1) {
    return chapter.text_or("day7_pursuer_state", "inactive") == "inactive" ? "" : "day7_pursuer";
  }
  const Value pursuer = domain["pursuer"];
  const bool locked = pursuer.is_object() ? is_locked_state(pursuer.text_or("state", "waiting"))
                                          : flags.flag("milestone_action_lock");
  if (!locked) return "";
  return number == 2 ? "day14_pursuer" : "chapter3_milestone";
}
