#include "sweep_campaigns/traveller.h"

#include <algorithm>

#include "core/is.h"
#include "core/json.h"
#include "core/text_format.h"
#include "play_text/campaign_steps.h"
#include "sim/rng/rng_service.h"
#include "sweep_battles/sample_company.h"
#include "sweep_campaigns/good_sense.h"
#include "sweep_campaigns/growth_sense.h"

namespace {

// Of somebody careless: how often he says yes, and how long he goes on when he is tired.
constexpr int64_t kKindness = 6;
constexpr int64_t kStubbornness = 3;
constexpr int64_t kLongDay = 150;  // steps

std::string key_of(const Value& step) {
  return step.text("call") + " " + Json::write(step["args"]);
}

bool leads_back(const Value& step) {
  return Is::one_of(step.text("call"), {"Chapter1Service.next_day", "ExplorationService.withdraw"});
}

// Whoever wants nothing to do with what happens says so last.
bool is_refusal(const Value& steps, const Value& step) {
  const Value last = step["args"][step["args"].size() - 1];
  const bool is_answer = Is::one_of(step["call"], {"Chapter1Service.choose_event_option",
                                                   "ExplorationService.choose_room_option"});
  return (is_answer && step == steps[steps.size() - 1]) || last == false ||
         Is::one_of(last, {"leave", "__leave"});
}

// Whether little is left of the day, or of a trip's steps.
bool is_tired(const Value& chapter) {
  const Value trip = chapter["exploration"];
  return trip.is_object() ? trip["stamina"].integer("current") < 4
                          : chapter.integer("time_current") < 6;
}

// Only somebody contrary sells what he wears, and changes places for no reason.
bool is_odd_deed(const Value& step) {
  return Is::one_of(step["call"],
                    {"Chapter1Service.sell_equipment", "Chapter1Service.save_default_formation"});
}

// Whether somebody contrary likes it for its own sake.
bool is_odd(const Value& run, const Value& step) {
  const std::string& call = step.text("call");
  const Value prince = run["chapter1"]["prince"];
  if (call == "ExplorationService.enter" || call == "ExplorationService.start_room_battle") {
    return 2 * prince.integer("current_hp") < prince.integer("max_hp");
  }
  return is_odd_deed(step) || call == "ExplorationService.withdraw" ||
         Is::one_of(step["args"][step["args"].size() - 1], {"leave", "__leave"});
}

}  // namespace

// Each way has as many players of each temper.
Traveller::Traveller(const ContentDB& content, Temper temper, int64_t seed)
    : content_(content),
      temper_(temper),
      seed_(seed),
      way_(SampleCompany::kWays[static_cast<size_t>(seed / std::ssize(kTempers)) %
                                SampleCompany::kWays.size()]),
      taste_(content, way_) {}

Value Traveller::pick(const Value& run, const Value& cycle, const Value& steps) {
  wake_up(run, cycle);
  const Value step = temper_ == Temper::kCareless  ? pick_any(run, steps)
                     : temper_ == Temper::kCareful ? pick_best(run, cycle, steps)
                                                   : pick_odd(run, steps);
  const std::string key = key_of(step);
  done_.set(key, done_.integer(key) + 1);
  ++steps_today_;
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
  steps_today_ = 0;
  last_ = {};
  dice_ = Xoshiro128SS(RngService::derive_state_words(
      TextFormat::fill("00000000-00000000-00000000-%08d", {seed_}), RngService::RNG_RULES_VERSION,
      RngService::STREAM_EVENT, morning));
}

// Any offer of any group, so that small talk doesn't drown the rest. He tries everything before he
// does it again, seldom says no, and leaves what he has as it is. He turns back when he is tired,
// and after a long day he goes no deeper.
Value Traveller::pick_any(const Value& run, const Value& steps) {
  const Value chapter = run["chapter1"];
  const auto is_known = [&](const Value& step) {
    return done_.has(key_of(step)) ||
           chapter["exploration"]["resolved_node_ids"].contains(step["args"][0]);
  };
  const bool says_no = dice_.next_bounded(kKindness) == 0;
  const bool is_late = steps_today_ > kLongDay;
  Value choices = Object{};
  for (const Value& step : steps) {
    if (is_odd_deed(step)) continue;
    const bool is_last_choice = is_known(step) || (is_refusal(steps, step) && !says_no);
    const bool goes_deeper = is_late && step["call"] == "ExplorationService.descend";
    choices.push(goes_deeper        ? "down"
                 : leads_back(step) ? "back"
                 : is_last_choice   ? "again"
                                    : "new",
                 step.text("group"), step);
  }
  const bool turns_back = (is_late || is_tired(chapter)) && dice_.next_bounded(kStubbornness) == 0;
  const char* kind = turns_back ? "back" : "new";
  for (const char* const other : {"new", "again", "back", "down"}) {
    if (!choices.has(kind)) kind = other;
  }
  const Value groups = choices[kind];
  Value names = Value::array();
  for (const std::string& name : groups.names()) names.push(name);
  return one_of(groups[one_of(names).as_text()]);
}

Value Traveller::pick_best(const Value& run, const Value& cycle, const Value& steps) {
  const GoodSense sense(content_, taste_, run);
  Value best = Value::array();
  int64_t most = INT64_MIN;
  for (const Value& step : steps) {
    const int64_t worth = step["call"] == "MetaCycleService.command"
                              ? GrowthSense::worth(content_, cycle, step)
                              : sense.worth(step, done_.integer(key_of(step)));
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
  return mood == 1 && !odd.empty() ? one_of(odd) : pick_any(run, steps);
}

Value Traveller::one_of(const Value& steps) {
  return steps[dice_.choose_index(static_cast<int64_t>(steps.size()))];
}
