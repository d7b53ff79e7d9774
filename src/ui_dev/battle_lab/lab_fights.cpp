// The battles that the laboratory's buttons begin: one fight in each frame, so that the screen goes
// on and the developer can call it off.

#include "core/wait.h"
#include "services/text/filled_text.h"
#include "ui_dev/battle_lab/battle_lab.h"

namespace {

constexpr size_t kInARow = 3;  // of the same battle, if none were queued

constexpr char kFighting[] = "text_code_ui_lab_fights_e2db52456152";
constexpr char kDone[] = "text_code_ui_lab_fights_a45d6e76e98b";
constexpr char kCancelled[] = "text_code_ui_lab_fights_1adfe2154739";
constexpr char kProgress[] = "text_code_ui_lab_fights_1ed00becb99b";
constexpr char kBothBuilds[] = "text_code_ui_lab_fights_26e4d6d2f1f6";
constexpr char kStep[] = "text_code_ui_lab_fights_1474d5602067";
constexpr char kNotFought[] = "text_code_lab_battle_lab_52ecab222c7e";
constexpr char kWrongLength[] = "text_code_lab_battle_lab_1c780961ac71";

}  // namespace

// Fights the chosen battle and shows it. If that fails, the results before it stay.
Task<> BattleLab::fight_once() {
  if (running) co_return;
  running = true;
  say(kFighting);
  co_await next_frame();
  const Value fought = service.fight(draft, encounter);
  running = false;
  if (!fought.flag("ok")) {
    const std::string error = fought.text("error");
    say(error.empty() ? kNotFought : error);
    co_return;
  }
  last_run = LabRun{.preset = draft, .rows = Value::array({fought["summary"]})};
  last_record = fought["record"];
  say(kDone);
  show_playback();
}

// Fights the chosen battle with other dice each time; in a comparison the other build gets the same
// dice.
Task<> BattleLab::fight_often(int64_t count, bool compares) {
  if (running) co_return;
  LabRun run{.mode = compares ? "comparison" : "batch", .requested = count, .preset = draft};
  if (compares) {
    run.other_preset = saved_a;
    run.other_preset.set("seed", draft["seed"]);
  }
  for (const Value& preset : {run.preset, run.other_preset}) {
    if (preset.empty()) continue;
    const Value resolved = service.resolve(preset);
    if (resolved.flag("ok")) continue;
    say(resolved.text("error"));
    co_return;
  }

  begin_run(run);
  for (int64_t sample = 0; sample < count && !cancelled; ++sample) {
    const Value fought = service.fight(last_run.preset, encounter, sample);
    last_run.rows.push(LabRun::row(fought, sample, 0));
    if (fought.flag("ok")) last_record = fought["record"];
    if (compares) {
      last_run.other_rows.push(
          LabRun::row(service.fight(last_run.other_preset, encounter, sample), sample, 0));
    }
    say(filled_text(kProgress, {sample + 1, count, compares ? kBothBuilds : ""}));
    co_await next_frame();
  }
  end_run();
  say(cancelled ? kCancelled : kDone);
}

// Fights several battles one after the other, each with the health that the last one has left.
Task<> BattleLab::fight_in_a_row() {
  if (running) co_return;
  Value chain = queue;
  while (queue.empty() && chain.size() < kInARow) chain.push(encounter);
  if (chain.size() < 2 || chain.size() > MOST_QUEUED) {
    say(kWrongLength);
    co_return;
  }

  const auto count = static_cast<int64_t>(chain.size());
  begin_run({.mode = "consecutive", .requested = count, .preset = draft, .chain = chain});
  Value carry = Object{};
  for (int64_t step = 0; step < count && !cancelled; ++step) {
    const Value fought = service.fight(last_run.preset, chain[step], 0, step, carry);
    const Value row = LabRun::row(fought, 0, step);
    last_run.rows.push(row);
    if (fought.flag("ok")) last_record = fought["record"];
    say(filled_text(kStep, {step + 1, count}));
    co_await next_frame();
    if (row.text("result") != "victory") break;
    for (const auto& [unit, hp] : row["hp_after"].members()) carry.set(unit, hp);
  }
  end_run();
}
