/*
 * Carries the result of a resolved battle over into the run. settle refuses a record that does not
 * fit the expedition's current battle, answers a repeated call without changing anything, and
 * hands a failed simulation to take_back. Otherwise it gathers feedback, replies, health, build
 * progress and spent promises in a local chapter. That chapter is stored in the run before the
 * victory or the defeat is handled, since the rewards start from what the run holds.
 */
#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "services/battles/battle_records.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/chapter_progress.h"
#include "services/documents/chapter_context.h"
#include "services/documents/fighters.h"
#include "services/documents/interaction_feedback.h"
#include "services/exploration/expedition_endings.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/room_battles.h"
#include "services/exploration/room_talk.h"
#include "services/exploration/victory_rewards.h"
#include "services/rooms/demon_contract_rules.h"
#include "services/rooms/dragon_exploration_bridge.h"
#include "services/text/player_text.h"

namespace {

constexpr char kResistance[] = "next_battle_status_resistance_bonus_bp";
constexpr char kGoblinBonus[] = "next_goblin_group_bonus_bp";

// Null means that the battle may be settled. The checks go from the record's status to its id and
// then to the room resolution, so the steps after them can rely on all three.
Value refuse(const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  const Value record = run["battle_in_progress"];
  if (!exploration.is_object() || record.text("status") != "resolved") {
    return failure("battle_not_resolved", "a resolved exploration battle is required", run);
  }
  if (exploration["active_battle_session_id"] != record["battle_id"]) {
    return failure("battle_id_mismatch", "exploration and battle records differ", run);
  }
  return exploration["room_resolution"].is_object()
             ? Value()
             : failure("battle_resolution_missing", "resolved battle lost its room resolution",
                       run);
}

// A battle that came to no end never happened. Its next start would come to the same, if the player
// could not change first with what he fights.
Value take_back(Value& run) {
  // Read before the record is cleared below, because putting the stream back still needs its start
  // and its battle id.
  const Value record = run["battle_in_progress"];
  const Value result = record["result"];
  // The result has to spell out its terms: restore the snapshot, no rewards, no penalty. A missing
  // grant_rewards counts as true, so a result that is silent about rewards is refused here, before
  // anything in the run has changed.
  if (!result.flag("restore_prebattle_snapshot") || result.flag("grant_rewards", true) ||
      result.flag("apply_hp_penalty")) {
    return failure("simulation_failure_policy",
                   "simulation failure omitted the frozen safe-restore policy", run);
  }
  run.change("chapter1", "exploration", [](Value& exploration) {
    // An ambush goes back to `ready`, any other battle to `preparation`. The emptied session id
    // unties the room from the record that is dropped next.
    const bool is_ambush = exploration["room_resolution"].flag("ambush");
    exploration.set("room_resolution", "status", is_ambush ? "ready" : "preparation");
    exploration.set("active_battle_session_id", "");
  });
  run.set("battle_in_progress", nullptr);
  if (!RoomBattles::_restore_battle_rng_start(run, record)) {
    return failure("rng_restore",
                   "simulation failure could not restore its prebattle RNG checkpoint", run);
  }
  return Object{{"ok", true}, {"simulation_failed", true}, {"battle_retry_ready", true}};
}

// What was promised for one battle is over with it. Goblins wait for theirs.
void spend_one_shots(const ContentDB& content, Value& chapter) {
  const bool had_goblins =
      RoomBattles::_is_nonboss_goblin_battle(content, chapter["exploration"]["room_resolution"]);
  chapter.set("prince", "next_battle_weakness", false);
  chapter.erase("flags", "party_next_battle_weakness");
  // Each promise is kept in the chapter's flags and in the expedition's effect_flags and is erased
  // from both. A battle without ordinary goblins uses up the resistance and leaves the goblin
  // bonus in both places.
  for (const char* const promise : {kResistance, kGoblinBonus}) {
    if (promise == kGoblinBonus && !had_goblins) continue;
    chapter.erase("flags", promise);
    chapter.erase("exploration", "effect_flags", promise);
  }
}

}  // namespace

// The resolution is read once at the top, so health and progress use the participant map as it was
// before the bridge and the reply touched the chapter. A failure of the bridge or of the build
// progress returns before the local chapter is stored.
Value RoomBattles::settle(const ContentDB& content, RngService& rng, Value& run) {
  const Value refusal = refuse(run);
  if (!refusal.is_null()) return refusal;
  const Value record = run["battle_in_progress"];
  const Value battle = run["chapter1"]["exploration"]["room_resolution"];
  // In these states the battle has been applied already. A second call reports success and leaves,
  // so that wounds, experience and loot do not come twice.
  if (Is::one_of(battle["status"],
                 {"awaiting_upgrades", "awaiting_endpoint", "boss_continue", "settled"})) {
    return Object{{"ok", true}, {"idempotent", true}};
  }
  const Value outcome = record["result"]["code"];
  // Asked before the outcome is checked, since a failed simulation need not carry a victory or a
  // defeat.
  if (BattleRecords::has_failed(record)) {
    const Value taken_back = take_back(run);
    // take_back changes the streams saved in the run. The live service has to load them again, or
    // it would go on from the positions it had before.
    if (taken_back.flag("ok")) rng.import_state(run["rng_streams"]);
    return taken_back;
  }
  if (!Is::one_of(outcome, {"victory", "defeat"})) {
    return failure("battle_result_invalid", "resolved battle has no gameplay outcome", run);
  }
  const bool victory = outcome == "victory";
  Value chapter = run["chapter1"];
  const Value told =
      DragonExplorationBridge::complete_battle(chapter, run["run_id"].to_text(), record);
  if (!told.flag("ok")) return told;
  // Feedback has to be begun before the reply, because RoomTalk adds its notes to it, as
  // VictoryRewards::finish does later.
  InteractionFeedback::begin(chapter, PlayerText::text(exploration_texts::kBattle), "battle",
                             ChapterContext::domain(run));
  RoomTalk::reply_to_battle(content, chapter, victory);

  const Value fighters = battle["participant_map"].as_object();
  _sync_battle_health(chapter, record["final_state"], fighters);
  const Value progress = RuntimeBuildResolver::apply_battle_progress(chapter, record, fighters);
  if (!progress.flag("ok")) return progress;
  // What comes back replaces the local chapter whole, so the health has to be in it before the
  // progress is applied.
  chapter = progress["chapter1"];
  ChapterProgress::record_partner_victory(run, record, fighters);
  spend_one_shots(content, chapter);
  if (battle.text("battle_kind") == "boss") {
    // Written after a boss battle whichever way it went, so that the value of an earlier boss is
    // overwritten.
    chapter.set("exploration", "demon_flawless_boss", DemonContractRules::prince_unhurt(record));
  }
  // Must come before the next step: VictoryRewards::grant reads the chapter from the run and would
  // otherwise build on the state before the battle.
  run.set("chapter1", chapter);
  return victory ? VictoryRewards::grant(content, rng, run)
                 : ExpeditionEndings::begin_defeat(content, rng, run);
}

// A guest of one battle and a summon leave no trace.
void RoomBattles::_sync_battle_health(Value& chapter, const Value& final_state,
                                      const Value& participant_map) {
  for (const Value& fighter : final_state["teams"]["player"]) {
    const std::string& id = fighter.text("instance_id");
    const int64_t hp = fighter["stats"].integer("hp");
    // An id that the map does not know has no kind and is passed over, unless it is the prince's
    // own.
    const Value known = participant_map[id];
    const std::string& kind = known.text("kind");
    const Value party = chapter["party"];
    if (kind == "partner") {
      // Recruited partners are listed by definition id, not by the instance id they fight under.
      const std::string& partner = known.text("definition_id");
      const Value record = party["recruited_partners"][partner];
      if (record.is_object()) {
        chapter.set("party", "recruited_partners", partner, Fighters::wounded(record, hp));
      }
    } else if (kind == "hireling") {
      const Value hireling = party["hireling"];
      // The ids are compared so that the wounds of one hireling do not fall on another.
      if (hireling.text("instance_id") == id) {
        chapter.set("party", "hireling", Fighters::wounded(hireling, hp));
      }
    } else if (kind == "prince" || id == Fighters::kPrince) {
      // The prince keeps at least 1: an hp of 0 after a defeat is stored as 1, while 37 stays 37.
      chapter.set("prince", "current_hp", std::max<int64_t>(1, hp));
    }
  }
}

// Puts the start kept in the record in place of the battle's entry in the saved streams. Without a
// start or a list of streams it returns false and leaves the run as it is.
bool RoomBattles::_restore_battle_rng_start(Value& run, const Value& record) {
  Value checkpoint = run["rng_streams"];
  Value start = record["battle_rng_start"];
  if (!start.is_object() || !checkpoint["streams"].is_array()) return false;
  start.set("stream_name", RngService::STREAM_BATTLE);
  start.set("stable_context_id", record["battle_id"]);
  // Name and context together identify a stream. The same key finds the old entry and orders the
  // list.
  const auto name_of = [](const Value& stream) {
    return stream.text("stream_name") + "|" + stream.text("stable_context_id");
  };
  checkpoint.change("streams", [&](Value& streams) {
    // The old entry goes first so that the key is not listed twice. If there is none, the start is
    // just added.
    const auto* const found = std::ranges::find(streams, name_of(start), name_of);
    if (found != streams.end()) streams.erase(found - streams.begin());
    streams.push(start);
    // The start was added at the end; sorting by key makes the order of the list independent of
    // which stream was put back.
    streams.sort(
        [&](const Value& one, const Value& other) { return name_of(one) < name_of(other); });
  });
  run.set("rng_streams", checkpoint);
  return true;
}
