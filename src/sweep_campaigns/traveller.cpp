#include "sweep_campaigns/traveller.h"

#include <algorithm>

#include "core/is.h"
#include "core/json.h"
#include "core/text_format.h"
#include "play_text/campaign_steps.h"
#include "sim/rng/rng_service.h"
#include "sweep_campaigns/good_sense.h"

namespace {

constexpr int64_t kFreeStepsADay = 12;  // of somebody careless, about

std::string key_of(const Value& step) {
  return step.text("call") + " " + Json::write(step["args"]);
}

bool is_free(const Value& steps) {
  return steps[steps.size() - 1]["call"] == "Chapter1Service.next_day";
}

// Whether somebody contrary likes it for its own sake.
bool is_odd(const Value& run, const Value& step) {
  const std::string& call = step.text("call");
  const Value prince = run["chapter1"]["prince"];
  if (call == "ExplorationService.enter" || call == "ExplorationService.start_room_battle") {
    return 2 * prince.integer("current_hp") < prince.integer("max_hp");
  }
  return Is::one_of(call, {"Chapter1Service.sell_equipment", "ExplorationService.withdraw"}) ||
         Is::one_of(step["args"][step["args"].size() - 1], {"leave", "__leave"});
}

}  // namespace

Value Traveller::pick(const Value& run, const Value& cycle, const Value& steps) {
  wake_up(run, cycle);
  const Value step = temper_ == Temper::kCareless  ? pick_any(steps)
                     : temper_ == Temper::kCareful ? pick_best(run, steps)
                                                   : pick_odd(run, steps);
  const std::string key = key_of(step);
  done_.set(key, done_.integer(key) + 1);
  last_ = step;
  return step;
}

// Between the runs and between the chapters each step is kept at once, and counts as a morning. So
// does the waking up.
void Traveller::wake_up(const Value& run, const Value& cycle) {
  const bool is_playing = !campaign_steps::is_profile_due(cycle);
  const Value chapter = run["chapter1"];
  const bool is_up = is_playing && chapter.flag("intro_seen", true);
  const std::string morning = TextFormat::fill(
      "morning/%d/%d/%d",
      {cycle.integer("run_count"), is_up ? chapter["day"] : 0, is_playing ? 0 : cycle["revision"]});
  if (morning == morning_) return;
  morning_ = morning;
  done_ = Object{};
  last_ = {};
  dice_ = Xoshiro128SS(RngService::derive_state_words(
      TextFormat::fill("00000000-00000000-00000000-%08d", {seed_}), RngService::RNG_RULES_VERSION,
      RngService::STREAM_EVENT, morning));
}

// Any step of any group, so that small talk doesn't drown the rest. Every now and then he is tired.
Value Traveller::pick_any(const Value& steps) {
  const Value last = steps[steps.size() - 1];
  Value groups = Object{};
  for (const Value& step : steps) {
    if (!is_free(steps) || !step.text("group").empty()) groups.push(step.text("group"), step);
  }
  if (groups.empty() || (is_free(steps) && dice_.next_bounded(kFreeStepsADay) == 0)) return last;
  Value names = Value::array();
  for (const std::string& name : groups.names()) names.push(name);
  return one_of(groups[one_of(names).as_text()]);
}

Value Traveller::pick_best(const Value& run, const Value& steps) {
  const GoodSense sense(content_, run);
  Value best = Value::array();
  int64_t most = INT64_MIN;
  for (const Value& step : steps) {
    const int64_t worth = sense.worth(step, done_.integer(key_of(step)));
    if (worth < most) continue;
    if (worth > most) best = Value::array();
    most = worth;
    best.push(step);
  }
  return one_of(best);
}

// Every third time he repeats himself, and every third time he does something odd, if he can.
Value Traveller::pick_odd(const Value& run, const Value& steps) {
  const int64_t mood = dice_.next_bounded(3);
  if (mood == 0 && steps.contains(last_)) return last_;
  Value odd = Value::array();
  for (const Value& step : steps) {
    if (is_odd(run, step)) odd.push(step);
  }
  return mood == 1 && !odd.empty() ? one_of(odd) : pick_any(steps);
}

Value Traveller::one_of(const Value& steps) {
  return steps[dice_.choose_index(static_cast<int64_t>(steps.size()))];
}
