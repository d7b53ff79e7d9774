/*
 * Plays one week in a loop until the pursuer's battle is resolved or a fault comes up, and returns
 * the tally. After each step the run is compared with what was remembered: note_trip looks for a
 * finished trip, and note_battle for a newly resolved battle, which may set is_over_. The tally
 * and these memories are not reset, so a Week is good for one play.
 */
#include "sweep_weeks/week.h"

#include "sweep_battles/rematch.h"

namespace {

constexpr int64_t kMostSteps = 5000;
constexpr char kPursuer[] = "encounter_ch1_first_pursuer";

// In hundredths.
int64_t health_of(const Value& battle) {
  for (const Value& unit : battle["final_state"]["teams"]["player"]) {
    const Value stats = unit["stats"];
    if (unit["role"] == "prince") return 100 * stats.integer("hp") / stats.integer("max_hp", 1);
  }
  return 0;
}

}  // namespace

Week::Week(const ContentDB& content, const Habit& habit, int64_t number)
    : game_(number), delver_(content, habit, number) {}

Value Week::play(const Watcher& watch) {
  std::string fault = game_.begin().text("error");
  for (int64_t steps = 0; !is_over_ && fault.empty(); ++steps) {
    if (game_.steps().empty() || steps == kMostSteps) {
      fault = "the week never ends";
      break;
    }
    const Value step = delver_.pick(game_.run(), game_.cycle(), game_.steps());
    if (watch) watch(game_, step);
    const Value answer = game_.take(step);
    if (!answer.flag("ok")) fault = step.text("call") + " is refused: " + answer.text("error");
    note_trip();
    note_battle();
  }
  if (!fault.empty()) tally_.set("faults", fault, 1);
  // Level and gold are counted even after a fault, as they stand at that moment.
  const Value chapter = game_.run()["chapter1"];
  count("level", chapter["prince"].integer("level"));
  count("gold", chapter.integer("gold"));
  return tally_;
}

void Week::note_trip() {
  const Value trip = game_.run()["chapter1"]["exploration"];
  const int64_t floor = trip.integer("current_floor");
  // A falling floor means that the trip has ended: 1, 2, 3 and then 0 adds one trip under "3".
  if (floor < floor_) {
    const std::string deepest = std::to_string(floor_);
    tally_.set("floors", deepest, tally_["floors"].integer(deepest) + 1);
  }
  floor_ = floor;
}

void Week::note_battle() {
  const Value battle = game_.run()["battle_in_progress"];
  const std::string& id = battle.text("battle_id");
  // A resolved battle can still be in the run after later steps; its id keeps it from being
  // counted twice.
  if (battle["status"] != "resolved" || id == last_battle_) return;
  last_battle_ = id;
  const Value input = battle["input_snapshot"];
  count("fights");
  if (Rematch::is_open(input)) count("open");
  // This battle ends the week whether he wins or loses it.
  is_over_ = input["encounter_id"] == kPursuer;
  if (is_over_ && battle["result"]["code"] == "victory") {
    count("won");
    count("health", health_of(battle));
  }
}
