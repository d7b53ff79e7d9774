/*
 * Decides whether the run's resolved battle has to be shown, loads it into the playback, and names
 * the command that settles it afterwards. sync is the entry: it compares the model with what is
 * loaded and either keeps the replay, drops it, or loads anew. After it, either loaded is set, or
 * error says why nothing can be shown, or both are clear because no battle waits. The static
 * functions read only the run and the model, and keep no state.
 */
#include "ui_dev/game_screen/battle_replay.h"

#include "core/host.h"
#include "core/is.h"
#include "services/battles/battle_records.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter_context.h"

namespace {

constexpr char kNotFought[] = "text_code_ui_battle_replay_afbe89501622";
constexpr size_t kRemembered = 3;

// Asks whether the battle at hand is the final one, while CycleProgressionRules::is_final, used
// further down, is asked of the run alone.
bool is_final(const Value& run) {
  return CycleProgressionRules::final_record_matches(run, run["battle_in_progress"]);
}

// Whether the run still waits for the player to see a battle that was fought.
bool awaits_replay(const Value& model, const Value& battle) {
  const Value expedition = model["exploration"];
  if (!expedition.is_object()) return BattleReplay::is_pending_in_world(model["document"]);
  // In a dungeon the room decides: it must be a battle, with no choice in the way and not yet in
  // one of the later states listed here. The session id must not be empty, since two missing ids
  // would otherwise count as equal.
  const Value room = expedition["room_resolution"];
  return !expedition["blocking_choice"].is_object() && room.text("type") == "battle" &&
         !Is::one_of(room["status"], {"awaiting_upgrades", "reward_pending", "awaiting_endpoint",
                                      "boss_continue", "settled"}) &&
         !expedition.text("active_battle_session_id").empty() &&
         expedition.text("active_battle_session_id") == battle.text("battle_id");
}

}  // namespace

bool BattleReplay::sync(const Value& model, bool restart) {
  const Value battle = model["document"]["battle_in_progress"];
  if (battle.text("status") != "resolved" || !awaits_replay(model, battle)) {
    drop();
    return false;
  }
  if (BattleRecords::has_failed(battle)) {
    // drop clears error, so it has to come before the new one is set.
    drop();
    error = kNotFought;
    return false;
  }
  // Leaves feedback and settling as they are, so repeated syncs don't disturb a running replay. A
  // load that failed leaves loaded false, and the next sync tries again.
  if (!restart && loaded && battle_id == battle.text("battle_id")) return false;
  drop();
  const Value answer = playback.load_resolved_record(battle, has_tag("debug"));
  loaded = answer.flag("ok");
  if (loaded) {
    battle_id = battle.text("battle_id");
    // Needs the playback to be loaded first, as it takes the units from its snapshot.
    action_bars = ActionBars(battle["events"], playback.presentation_snapshot()["units"]);
  } else {
    error = answer.text_or("code", "unknown") + " / " + answer.text("error");
  }
  return loaded;
}

// Playback and action_bars keep their old contents; loaded tells whether they count.
void BattleReplay::drop() {
  loaded = false;
  settling = false;
  battle_id.clear();
  error.clear();
  feedback = Value::array();
}

// Gives 0 if no unit in the snapshot is the prince.
int64_t BattleReplay::prince_health() const {
  for (const Value& unit : playback.presentation_snapshot()["units"]) {
    if (unit.text("definition_id") == "unit_ch1_prince") return unit.integer("hp");
  }
  return 0;
}

void BattleReplay::remember(const Value& visual_events) {
  for (const Value& event : visual_events) {
    if (Is::one_of(event["visual_kind"], {"", "system", "intent", "action"})) continue;
    feedback.push(event);
    // With a, b and c kept, d pushes a out and leaves b, c, d.
    if (feedback.size() > kRemembered) feedback.erase(0);
  }
}

bool BattleReplay::is_pending_in_world(const Value& run) {
  return is_final(run) ||
         (CycleProgressionRules::is_final(run) &&
          run["campaign"]["final_challenge"].text("state") == "preparation") ||
         run["chapter1"]["event_battle_context"].is_object() ||
         ActionGateRules::milestone_state(run) == "battle";
}

// The order of the questions matters: the final battle comes first, then a dungeon, then an event.
// An event is what remains when no milestone battle is due, so this is meant for a run that does
// have a battle to settle.
Command BattleReplay::settlement(const Value& model) {
  const Value run = model["document"];
  if (is_final(run)) return {"FinalChallengeService.complete"};
  if (model["exploration"].is_object()) return {"ExplorationService.complete_battle_playback"};
  if (ActionGateRules::milestone_state(run) != "battle") {
    return {"Chapter1Service.complete_event_battle"};
  }
  // Every chapter but 2 and 3 falls to the day 7 command.
  const int64_t chapter = ChapterContext::active_chapter(run);
  return {chapter == 3   ? "Chapter1Service.complete_day21_pursuer"
          : chapter == 2 ? "Chapter1Service.complete_day14_pursuer"
                         : "Chapter1Service.complete_day7_pursuer"};
}

// A battle that was fought but can't be replayed is settled by what was saved of it.
Command BattleReplay::way_out(const Value& model) {
  // In a dungeon even a failed battle goes through settlement.
  const bool in_world = !model["exploration"].is_object();
  return in_world && BattleRecords::has_failed(model["document"]["battle_in_progress"])
             ? Command{"Chapter1Service.retry_failed_battle"}
             : settlement(model);
}
