/*
 * Plays whole runs of the game step by step and checks it on the way. `play` repeats `play_run`,
 * where the traveller picks a step, `take` carries it out and checks its answer and price, and
 * `note_what_he_meets` reads the new state. Anything wrong goes into `fault_`, which stops both
 * loops and ends up in the tally. `play_interrupted` plays the same campaign twice, once calmly
 * and once with breaks, and compares the ends.
 */
#include "sweep_campaigns/campaign.h"

#include "core/text_format.h"
#include "services/documents/chapter_context.h"
#include "services/documents/stamina_rules.h"
#include "services/saves/testing/played.h"
#include "sweep_campaigns/shown_price.h"

namespace {

// Nobody has that much to do on a day.
constexpr int64_t kMostStepsADay = 1000;

// How often a game is broken off.
constexpr int64_t kBreaks = 12;
// A step is broken off with a chance of one in 30 while breaks are left, so the gaps between them
// vary.
constexpr int64_t kStepsBetweenBreaks = 30;

// How often the player has grown between his runs.
int64_t levels_of(const Value& cycle) {
  int64_t levels = 0;
  for (const auto& [direction, level] : cycle["levels"].members()) levels += level.as_int();
  return levels;
}

// Only a start after day 1 skips the intro; one on day 1 still has it ahead.
Value strong_run(int64_t day) {
  Value run = played::run_on_day(day);
  run.set("chapter1", "intro_seen", day > 1);
  run.set("chapter1", "prince", "might", 500);
  run.set("chapter1", "prince", "constitution", 500);
  return run;
}

}  // namespace

// The temper goes round with the number, so campaigns whose numbers differ by the count of tempers
// share it but not their luck. It is declared before `traveller_`, which needs it. The breaks have
// dice of their own, so drawing them doesn't shift the dice of others, and the fixed words keep
// their state from being all zeros, which the generator could never leave.
Campaign::Campaign(const ContentDB& content, int64_t number, Start start)
    : content_(content),
      number_(number),
      start_(start),
      temper_(static_cast<Traveller::Temper>(number % std::ssize(Traveller::kTempers))),
      game_(number),
      traveller_(content, temper_, number),
      breaks_(Xoshiro128SS::State{static_cast<uint32_t>(number), 7, 5, 3}) {}

// A starting day goes before growth, which is ignored when both are given.
Value Campaign::begin() {
  if (start_.day > 0) return game_.begin(strong_run(start_.day));
  return start_.growth > 0 ? game_.begin_grown(start_.growth) : game_.begin();
}

Value Campaign::play(int64_t runs, const Watcher& watch) {
  const Value begun = begin();
  if (!begun.flag("ok")) fault_ = "the game does not begin: " + begun.text("error");
  Value tally = Object{};
  // The game, the traveller and the count of steps go on from run to run; only what was met or
  // lost is gathered anew for each.
  for (int64_t run = 1; run <= runs && fault_.empty(); ++run) {
    const std::string temper(Traveller::kTempers[static_cast<size_t>(temper_)]);
    const Value record = play_run(watch);
    if (fault_.empty()) {
      const Value cycle = game_.run()["cycle_number"].as_int(1);
      tally.set("runs", TextFormat::fill("%s, cycle %d, run %d", {temper, cycle, run}), record);
    }
    // Counts runs and not meetings, since `met_` holds each id once. This is done after a fault
    // too, so what was met up to then still counts, although the run leaves no record.
    for (const auto& [category, ids] : met_.members()) {
      for (const auto& [id, is_met] : ids.members()) {
        tally.set("met", category, id, temper, tally["met"][category][id].integer(temper) + 1);
      }
    }
    for (const auto& [id, encounter] : lost_battles_.members()) {
      const std::string& name = encounter.as_text();
      tally.set("lost", name, temper, tally["lost"][name].integer(temper) + 1);
    }
    met_ = Object{};
    lost_battles_ = Object{};
  }
  if (!fault_.empty()) note_fault(tally, fault_);
  return tally;
}

// Both campaigns get the same number and start, so that their choices can only differ through the
// breaks. If the calm one already has a fault, there is no end to compare with, and its tally is
// the answer. Otherwise the tally is that of the broken one.
Value Campaign::play_interrupted(const ContentDB& content, int64_t number, Start start,
                                 int64_t runs) {
  Value expected;
  {
    Campaign calm(content, number, start);
    const Value tally = calm.play(runs);
    if (tally.has("faults")) return tally;
    expected = calm.ending();
  }
  Campaign broken(content, number, start);
  // Elsewhere this stays 0, and `break_off` then returns without drawing any dice.
  broken.breaks_left_ = kBreaks;
  Value tally = broken.play(runs);
  if (!tally.has("faults") && broken.ending() != expected) {
    broken.note_fault(tally, "the campaign ends otherwise when it is broken off");
  }
  return tally;
}

// The text of the fault is the key, so the same fault has the same place in every tally. Campaign
// and step are kept as text, as examples to be shown and not as amounts.
void Campaign::note_fault(Value& tally, const std::string& fault) const {
  const std::string campaign = std::to_string(number_);
  const std::string step = std::to_string(steps_);
  tally.set("faults", fault, Object{{"count", 1}, {"campaign", campaign}, {"step", step}});
}

// Sometimes ends the game in the middle of a step. Tells whether it did.
bool Campaign::break_off(const Value& step) {
  if (breaks_left_ == 0 || breaks_.next_bounded(kStepsBetweenBreaks) != 0) return false;
  --breaks_left_;
  // The second draw, from 1 to 12, is handed to the game to choose where it breaks. Even if the
  // game doesn't start again this returns true, and `play_run` sees the fault on its next pass.
  const Value begun = game_.break_off(step, static_cast<int>(breaks_.next_int_closed(1, 12)));
  if (!begun.flag("ok")) fault_ = "the game does not start again: " + begun.text("error");
  traveller_.forget_the_day();
  return true;
}

// The run and the profile, but for what tells when and how often they were saved. The profile has a
// run that has ended once more.
Value Campaign::ending() const {
  Value texts = Value::array();
  // Each document is taken by value, so that erasing the marks leaves the game's own untouched.
  for (Value document : {game_.run(), game_.cycle()}) {
    for (const char* const mark : {"save_generation", "timestamp", "checksum", "terminal_run"}) {
      document.erase(mark);
    }
    texts.push(ContentDB::canonical_json(document));
  }
  return texts;
}

// Plays from the growth before a run to the pay after it.
Value Campaign::play_run(const Watcher& watch) {
  const int64_t first_step = steps_;
  mornings_ = Object{};
  // The profile may still show the pay of the run before, so a settlement counts as the end only
  // if its id is a new one.
  const Value last_pay = game_.cycle()["settlement"]["id"];
  const auto is_paid = [&] {
    return game_.cycle()["lifecycle"] == "settlement" &&
           game_.cycle()["settlement"]["id"] != last_pay;
  };
  do {
    if (game_.steps().empty()) fault_ = "there is nothing to do";
    // Counts the steps since the last new day, which `take` sets back to 0. Without this limit, a
    // traveller going round in circles would keep the loop running for good.
    if (steps_today_ > kMostStepsADay) fault_ = "the day never ends";
    if (!fault_.empty()) return {};
    const Value step = traveller_.pick(game_.run(), game_.cycle(), game_.steps());
    if (watch) watch(game_, step);
    // `continue` goes to the condition below, so the run can also end here if it is paid by then.
    // A broken step is neither counted nor noted, and the traveller picks afresh from what the
    // game now offers.
    if (break_off(step)) continue;
    fault_ = take(step);
    if (!fault_.empty()) return {};
    note_what_he_meets(step);
  } while (!is_paid());
  const Value settlement = game_.cycle()["settlement"];
  const Value chapter = game_.run()["chapter1"];
  const bool has_won = settlement.flag("victory");
  const Value won = has_won ? 1 : 0;
  // A record is a sum over `count` runs, here one, so the report gets its averages by dividing by
  // `count`. `won` is 1 or 0 for the same reason, and it is kept once more under the way he
  // fought.
  return Object{
      {"count", 1},
      {"won", won},
      {"ways", Object{{std::string(traveller_.way()), Object{{"count", 1}, {"won", won}}}}},
      {"mornings", mornings_},
      {"days", Object{{settlement["days"].to_text(), 1}}},
      {"level", chapter["prince"]["level"]},
      {"gold", chapter["gold"]},
      {"growth", levels_of(game_.cycle())},
      {"pay", settlement["base_reward"]},
      {"steps", steps_ - first_step}};
}

// Takes a step: what is wrong with what came of it, or "".
std::string Campaign::take(const Value& step) {
  // Kept before the step, because both the check of the price and the search for a new day compare
  // it with the state after.
  const Value before = game_.run()["chapter1"];
  const Value answer = game_.take(step);
  ++steps_;
  ++steps_today_;
  const std::string name = step.text("call") + " ";
  if (!answer.flag("ok")) {
    return name + "is refused: " + answer.text("code") + " " + answer.text("error");
  }
  const Value after = game_.run()["chapter1"];
  const std::string wrong_price = ShownPrice::fault(content_, step, before, after);
  if (!wrong_price.empty()) return name + wrong_price;
  if (before["day"] == after["day"]) return "";
  steps_today_ = 0;
  mornings_.set(after["day"].to_text(), Object{{"count", 1}, {"level", after["prince"]["level"]}});
  return look_at_morning();
}

// A game that is started again on a morning must be the same.
std::string Campaign::look_at_morning() {
  // Both must be read before the restart, which puts the loaded ones in their place.
  const Value run = game_.run();
  const Value cycle = game_.cycle();
  const Value loaded = game_.restart();
  if (!loaded.flag("ok")) return "the morning cannot be loaded: " + loaded.text("error");
  if (game_.run() != run) return "the loaded run differs";
  return game_.cycle() == cycle ? "" : "the loaded profile differs";
}

// Passes over ids that are missing or empty, so callers can hand on whatever a lookup gives, even
// when there is no trip, talk or battle.
void Campaign::meet(const char* category, const Value& id) {
  if (id.is_text() && !id.as_text().empty()) met_.set(category, id.as_text(), true);
}

void Campaign::meet_all(const char* category, const Value& ids) {
  for (const Value& id : ids) meet(category, id);
}

void Campaign::note_what_he_meets(const Value& step) {
  const Value run = game_.run();
  const Value chapter = run["chapter1"];
  const Value trip = chapter["exploration"];
  const Value room = trip["current_floor_graph"]["nodes"][trip.text("current_room_instance_id")];
  const Value battle = run["battle_in_progress"];
  meet("maps", chapter["location_id"]);
  meet("rooms", room["room_id"]);
  meet("rooms", trip["blocking_choice"]["room_id"]);  // a supply
  // Such a room counts under two ids, its own from above and this one.
  if (room["disguised_rest"].flag("triggered")) meet("rooms", "room_ch1_special_disguised_room");
  if (trip.is_object()) {
    const std::string dungeon = StaminaRules::definition_id(trip);
    meet("dungeons", dungeon);
    // The search room is named by the dungeon and not by the node he stands in, so it is noted
    // from the step.
    if (step["call"] == "ExplorationService.search_current_room") {
      meet("rooms", content_.get_definition("dungeons", dungeon)["search_room_id"]);
    }
  }
  meet("events", chapter["current_event"]["event_id"]);
  if (step["call"] == "Chapter1Service.use_service") meet("services", step["args"][0]);
  if (step["call"] == "Chapter1Service.save_default_formation") {
    meet("services", "service_ch1_base_save_formation");
  }
  meet("encounters", battle["input_snapshot"]["encounter_id"]);
  meet("talks", chapter["interaction_feedback"]["dialogue"]["node_id"]);
  meet("talks", ChapterContext::domain(run)["world_dialogue"]["node_id"]);
  for (const Value& owner : {chapter["inventory"], trip["pending_loot"]}) {
    meet_all("equipment", owner["equipment_ids"]);
    meet_all("artifacts", owner["artifact_ids"]);
  }
  meet_all("skills", chapter["prince"]["learned_skill_ids"]);
  meet_all("upgrades", chapter["prince"]["endpoint_passive_ids"]);
  meet_all("upgrades", chapter["prince"]["demon_blessing_ids"]);
  for (const std::string& id : chapter["prince"]["upgrade_levels"].names()) meet("upgrades", id);
  // A finished battle can stay in the run for several steps. Remembering its id keeps its events
  // from being read again, and also across runs, since `last_battle_` is not cleared.
  if (battle["result"].is_object() && battle.text("battle_id") != last_battle_) {
    last_battle_ = battle.text("battle_id");
    for (const Value& event : battle["events"]) {
      // Skills count whoever uses them, so those of enemies and companions are met here too.
      if (event["type"] == "skill_started") meet("skills", event["skill_id"]);
    }
    if (battle["result"]["code"] == "defeat") {
      lost_battles_.set(last_battle_, battle["input_snapshot"]["encounter_id"]);
    }
  }
}
