#include "sweep_campaigns/veteran.h"

#include <algorithm>

#include "console/many_cores.h"
#include "core/text_format.h"
#include "sim/rng/rng_service.h"
#include "sweep_battles/sample_company.h"
#include "sweep_campaigns/danger_table.h"

namespace {

constexpr int64_t kMostSteps = 15000;  // of a journey

int64_t hundredths(int64_t part, int64_t whole) {
  return 100 * part / std::max<int64_t>(1, whole);
}

// What a battle has left of the prince.
int64_t health_after(const Value& battle) {
  for (const Value& unit : battle["final_state"]["teams"]["player"]) {
    const Value stats = unit["stats"];
    if (unit["role"] == "prince") return hundredths(stats.integer("hp"), stats.integer("max_hp"));
  }
  return 0;
}

// The way to fight that a prince has grown by.
std::string_view way_of(const ContentDB& content, const Value& prince) {
  const auto deeds = [&](std::string_view way) {
    int64_t count = 0;
    for (const Value& id : prince["equipped_skill_ids"]) {
      count += content.get_definition("skills", id.as_text())["build_tags"].contains(way);
    }
    for (const auto& [id, level] : prince["upgrade_levels"].members()) {
      const bool is_his = content.get_definition("upgrades", id)["build_tags"].contains(way);
      count += is_his ? level.as_int() : 0;
    }
    return count;
  };
  return *std::ranges::max_element(SampleCompany::kWays, {}, deeds);
}

// The run with other dice, also those that were thrown for the day already.
Value with_luck(Value run, int64_t number) {
  const std::string seed = TextFormat::fill("00000000-00000000-00000000-%08d", {number});
  run.set("run_seed", seed);
  run.set("rng_streams", RngService(seed).export_state());
  run.set("chapter1", "flags", "economy_seed", seed);
  return run;
}

}  // namespace

Value Veteran::play(const ContentDB& content, int64_t number, int64_t journeys) {
  const auto& ways = SampleCompany::kWays;
  Veteran player(content, number, ways[static_cast<size_t>(number) % ways.size()]);
  player.note_fault(player.game_.begin().text("error"));
  for (int64_t journey = 0; journey < journeys && !player.is_at_fault(); ++journey) {
    player.play_journey();
  }
  return player.tally_;
}

Value Veteran::take_up(const ContentDB& content, int64_t number, const Value& run) {
  Veteran player(content, number, way_of(content, run["chapter1"]["prince"]));
  player.note_fault(player.game_.begin(with_luck(run, number)).text("error"));
  while (!player.is_at_fault() && !player.tally_.has("evenings") &&
         player.game_.cycle()["lifecycle"] == "active_run") {
    player.take_step();
  }
  return player.tally_;
}

Veteran::Veteran(const ContentDB& content, int64_t number, std::string_view way)
    : number_(number), way_(way), game_(number), delver_(content, {"veteran", way}, number) {}

void Veteran::add(const Value& counts) {
  tally_ = ManyCores::sum(tally_, counts);
}

void Veteran::note_fault(const std::string& fault) {
  if (fault.empty()) return;
  const Value seen =
      Object{{"count", 1}, {"campaign", std::to_string(number_)}, {"step", std::to_string(steps_)}};
  add(Object{{"faults", Object{{fault, seen}}}});
}

// From the growth before a journey to the pay after it.
void Veteran::play_journey() {
  const Value last_pay = game_.cycle()["settlement"]["id"];
  steps_ = 0;
  const auto is_paid = [&] {
    return game_.cycle()["lifecycle"] == "settlement" &&
           game_.cycle()["settlement"]["id"] != last_pay;
  };
  do take_step();
  while (!is_at_fault() && !is_paid());
  if (!is_at_fault()) note_end();
}

void Veteran::take_step() {
  if (game_.steps().empty() || ++steps_ > kMostSteps) return note_fault("the journey never ends");
  const Value before = game_.run()["chapter1"];
  const Value step = delver_.pick(game_.run(), game_.cycle(), game_.steps());
  const Value answer = game_.take(step);
  if (!answer.flag("ok")) note_fault(step.text("call") + " is refused: " + answer.text("error"));
  note_battle(before);
}

// Only the first journey's danger is counted: in the later ones it depends on what he has bought.
void Veteran::note_battle(const Value& chapter_before) {
  const Value battle = game_.run()["battle_in_progress"];
  const std::string& id = battle.text("battle_id");
  if (battle["status"] != "resolved" || id == last_battle_) return;
  last_battle_ = id;
  if (!is_first_journey()) return;
  const Value prince = chapter_before["prince"];
  const int64_t before = hundredths(prince.integer("current_hp"), prince.integer("max_hp"));
  const int64_t after = health_after(battle);
  const bool is_won = battle["result"]["code"] == "victory";
  const int64_t day = game_.run()["chapter1"].integer("day");
  add(DangerTable::of_battle(day, battle["input_snapshot"].text("encounter_id"), is_won, before,
                             after));
}

void Veteran::note_end() {
  const int64_t won = game_.cycle()["settlement"].flag("victory");
  const Value cycle = game_.run()["cycle_number"];
  const Value counts = Object{{"count", 1}, {"won", won}};
  if (is_first_journey()) add(Object{{"ways", Object{{std::string(way_), counts}}}});
  if (won_cycles_.contains(cycle)) return;
  add(Object{{"cycles", Object{{cycle.to_text(), counts}}}});
  if (won == 1) won_cycles_.push(cycle);
}
