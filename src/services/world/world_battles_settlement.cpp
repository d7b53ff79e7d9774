/*
 * Settles an event's battle once it has been fought. refuse checks that context, record and option
 * belong together; complete_event_battle then takes a copy of the chapter through wounds, progress
 * and effects, closes the event and stores the copy. A conversation's battle passes through
 * WorldTalks on the way, and one for the dragon through settle_guardian. A defeat that was no
 * friendly bout goes on to rescue, which starts from the stored chapter and so has to come after
 * it.
 */
#include "core/failure.h"
#include "services/battles/battle_records.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/chapter_progress.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/economy/balance_revision_rules.h"
#include "services/exploration/expedition_endings.h"
#include "services/exploration/rescue.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/event_resolver.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/player_text.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/world_battles.h"
#include "services/world/world_talks.h"
#include "services/world/world_texts.h"

namespace {

constexpr char kWon[] = "text_code_service_chapter1_service_2bccc5557415";
constexpr char kLost[] = "text_code_service_chapter1_service_9bcc149b6cc2";

// Why a battle cannot be settled; null when it can.
Value refuse(const Value& run) {
  const Value chapter = run["chapter1"];
  const Value context = chapter["event_battle_context"];
  const Value record = run["battle_in_progress"];
  if (!context.is_object() || record.text("status") != "resolved") {
    return failure("battle_not_resolved", "a resolved event battle is required", run);
  }
  // A simulation that broke off is no defeat. The record is left in place, where
  // WorldBattles::prepare_again can take it up.
  if (BattleRecords::has_failed(record)) {
    return failure("sim_failed",
                   "simulation failed; retain the input snapshot for recovery without applying "
                   "defeat",
                   run);
  }
  // Keeps the outcome of one battle from being settled against the event of another.
  if (context["battle_id"] != record["battle_id"]) {
    return failure("battle_id_mismatch", "event and battle records do not match", run);
  }
  if (EventResolver::find_option(chapter["current_event"], context.text("option_id")).empty()) {
    return failure("option_snapshot_missing", "saved event option is unavailable", run);
  }
  return {};
}

// Tells the dragon how her guardian has fared.
Value settle_guardian(Value& chapter, const Value& run_id, const Value& record, bool won) {
  // The record is verified before the dragon's rules see it, and `chapter` is replaced only after
  // both steps have succeeded.
  const Value verified = BattleRecords::_verify_resolved_record(record);
  if (!verified.flag("ok")) return verified;
  const Value noted = DragonQuestRules::record_guardian_result(chapter, run_id.to_text(), record);
  if (!noted.flag("ok")) return noted;
  chapter = noted["chapter1"];
  // complete_event_battle doesn't call gain_victory_xp itself; this branch and
  // WorldTalks::settle_battle do so for their own battles.
  if (won) WorldBattles::gain_victory_xp(chapter, record);
  return noted;
}

// Which text tells how it went.
std::string result_text_id(const Value& option, bool won) {
  // The text made for battles goes first, then the one for success or failure, then the common
  // one. A won option that has only `success_text_id` and `result_text_id` shows the former.
  const std::string outcome =
      option.text_or(won ? "success_text_id" : "failure_text_id", option.text("result_text_id"));
  return option.text_or(won ? "victory_text_id" : "defeat_text_id", outcome);
}

// What is said to a prince who has lost, before he is carried out of the conversation.
std::string last_words_id(const ContentDB& content, const Value& run) {
  // WorldTalks::settle_battle has already moved the talk on, so this is the node that the defeat
  // has led to. It has to be read before the talk is removed.
  const Value talk = ChapterContext::domain(run)["world_dialogue"];
  return Chapter2WorldDialogueRuntime::find_node(content, run["chapter1"], talk.text("node_id"))
      .text("text_id");
}

// A lost battle costs time and leaves him at the guild, whatever else it has brought about.
void rescue(const ContentDB& content, Value& run, int64_t time_before, const std::string& text_id) {
  Value chapter = run["chapter1"];
  // Puts the clock back to where it stood before the effects. If it read 4 and a failure effect
  // has brought it to 3, death_time still starts from 4, so the defeat is not charged twice.
  chapter.set("time_current", time_before);
  chapter = BalanceRevisionRules::death_time(chapter);
  chapter.erase("flags", "rescue_pending_ack");
  Rescue::carry_home(chapter);
  InteractionFeedback::finish(chapter, "",
                              ExpeditionEndings::defeat_description(content, text_id, chapter),
                              "defeat_day_end");
  run.set("chapter1", chapter);
}

}  // namespace

void WorldBattles::gain_victory_xp(Value& chapter, const Value& record) {
  // A negative amount counts as 0. With 120 points, a `victory_xp` of 30 makes 150, and one of -30
  // leaves 120. Only the points change here; the levels are raised by WorldGrowth.
  const int64_t xp = std::max<int64_t>(0, record["input_snapshot"].integer("victory_xp"));
  chapter.set("prince", "xp", chapter["prince"].integer("xp") + xp);
}

Value WorldBattles::complete_event_battle(const ContentDB& content, Value& run) {
  const Value refusal = refuse(run);
  if (!refusal.is_null()) return refusal;
  Value chapter = run["chapter1"];
  const Value context = chapter["event_battle_context"];
  const Value record = run["battle_in_progress"];
  const Value event = chapter["current_event"];
  const Value option = EventResolver::find_option(event, context.text("option_id"));
  const bool won = record["result"].text("code") == "victory";
  // Noted before anything is applied, because rescue needs the time without the effects.
  const int64_t time_before = chapter.integer("time_current");
  InteractionFeedback::begin(chapter, PlayerText::text(world_texts::kBattle), option.text("id"),
                             ChapterContext::domain(run));
  if (context.flag("dragon_guardian")) {
    const Value settled = settle_guardian(chapter, run["run_id"], record, won);
    if (!settled.flag("ok")) return settled;
  }
  const std::string mode = context.text("battle_mode");
  // Falls back to 1 hit point if the context holds no number; only a friendly bout uses it.
  _sync_battle_health(chapter, record["final_state"], mode,
                      context.integer("prebattle_prince_hp", 1));
  // The partners are well again as soon as the event has had its effects.
  InteractionFeedback::note(chapter,
                            {{"partners_after_battle", chapter["party"]["recruited_partners"]}});
  // The map that WorldBattles::request saved when the battle was sent out.
  const Value fighters = context["participant_map"].as_object();
  const Value progress = RuntimeBuildResolver::apply_battle_progress(chapter, record, fighters);
  if (!progress.flag("ok")) return progress;
  chapter = progress["chapter1"];
  ChapterProgress::record_partner_victory(run, record, fighters);
  // settle_battle changes the chapter through the reference but writes the conversation's domain
  // into the run itself.
  const bool is_talking = context["chapter2_dialogue"].is_object();
  if (is_talking) {
    const Value settled = WorldTalks::settle_battle(content, run, chapter, record, won);
    if (!settled.flag("ok")) return settled;
  }

  // For a battle set up by WorldBattles::present these lists are empty. A conversation's effects
  // have been applied by settle_battle above.
  const Value applied = EventResolver::apply_effects(
      content, chapter, option[won ? "success_effects" : "failure_effects"].as_array());
  if (!applied.flag("ok")) return applied;
  const Value completed =
      EventResolver::complete_event(applied["chapter1"], won ? "victory" : "defeat");
  if (!completed.flag("ok")) return completed;
  chapter = completed["chapter1"];
  const std::string text_id = result_text_id(option, won);
  chapter.set("diagnostic", "last_player_text_id", text_id);
  chapter.set("location_panel_open", true);
  if (won) InteractionFeedback::note(chapter, {{"won", true}});
  InteractionFeedback::finish(chapter, text_id, PlayerText::text(won ? kWon : kLost));
  // Both have to be written before rescue, which reads the chapter from the run.
  run.set("chapter1", chapter);
  run.set("battle_in_progress", nullptr);
  if (!won && mode != "nonlethal_spar") {
    rescue(content, run, time_before, is_talking ? last_words_id(content, run) : text_id);
    // The talk ends here and no earlier, since last_words_id reads its node for the call above.
    if (is_talking) run.set(ChapterContext::domain_key(run), "world_dialogue", nullptr);
  }
  // Comes last so that the reply is tagged on the chapter that rescue may have rewritten. Event
  // and option are the copies taken before the event was completed.
  run.change("chapter1", [&](Value& chapter) {
    DialogueData::tag_reply(content, chapter, event.text("event_id"), option.text("id"), won);
  });
  return Object{{"ok", true}};
}
