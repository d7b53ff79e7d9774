/*
 * Opens conversations, takes the player's answers and links them with the battles they lead to.
 * The open talk stands in `world_dialogue` of the domain that ChapterContext::domain_key names.
 * advance_chapter2_dialogue applies an answer and may present a battle; once that has been fought,
 * settle_battle applies its outcome and moves the talk on. is_stuck, allows_one and
 * has_broken_battle answer their questions by playing the steps through on copies of the run, so
 * they leave the run itself unchanged.
 */
#include "services/world/world_talks.h"

#include <algorithm>

#include "core/log.h"
#include "core/text_format.h"
#include "services/campaign/battle_trial.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/player_interaction_projection.h"
#include "services/world/world_battles.h"
#include "services/world/world_texts.h"

using namespace world_texts;

namespace {

constexpr char kNotHere[] = "text_code_service_chapter1_service_859adc03dbd2";
constexpr char kOtherRules[] = "text_code_service_chapter1_service_424499bbd6c5";

constexpr char kOlivia[] = "C2-N-OLIVIA";
constexpr char kMeetingOlivia[] = "C2-O01";

void present_battle(Value& chapter, const Value& battle, const std::string& mode) {
  const std::string& choice_id = battle.text("choice_id");
  const std::string name = TextFormat::lowercase(choice_id);
  const std::string event =
      TextFormat::fill("ch%d_dialogue_%s", {ChapterContext::chapter_for_state(chapter), name});
  // Choice "C2-X" in chapter 2, on day 3 with 12 arrivals, gives
  // "event/ch2_dialogue_c2-x/day-03/0012". The battle id puts "battle/" before that and "/c2-x"
  // after it. Day and counter keep the same choice apart when it is made on another visit.
  const std::string instance = TextFormat::fill(
      "event/%s/day-%02d/%04d", {event, chapter["day"], chapter["arrival_counter"]});
  // The link at the end carries the battle's own data along. settle_battle reads the effects for
  // victory and defeat from it, and has_broken_battle knows a conversation's battle by it.
  WorldBattles::present(chapter,
                        Object{{"event_id", "event_" + event},
                               {"instance_id", instance},
                               {"chain_id", "chapter2_dialogue"},
                               {"battle_id", TextFormat::concat({"battle/", instance, "/", name})},
                               {"rng_context_id", "dialogue/" + name}},
                        choice_id, battle.text("encounter_id"), mode,
                        {"chapter2_dialogue", battle});
}

RngService streams_of(const Value& run) {
  // A separate generator that starts from the saved streams, so a trial can draw without moving
  // the real one.
  RngService rng;
  rng.import_state(run["rng_streams"]);
  return rng;
}

// What the prince could say that is more than a goodbye if he turned to somebody now.
Value openings(const ContentDB& content, Value run, const std::string& root_id) {
  Value ids = Value::array();
  // `run` is a copy here. The talk has to go first because open_chapter2_dialogue refuses while
  // one is open.
  run.set(ChapterContext::domain_key(run), "world_dialogue", nullptr);
  if (!WorldTalks::open_chapter2_dialogue(content, run, root_id).flag("ok")) return ids;
  const Value domain = ChapterContext::domain(run);
  const Value node = Chapter2WorldDialogueRuntime::find_node(
      content, run["chapter1"], domain["world_dialogue"].text("node_id"));
  for (const Value& choice : node["choices"]) {
    // A choice that closes the talk but has an effect or an action is still an opening. Only one
    // that has neither is left out.
    const bool is_goodbye =
        choice["next"] == "$close" && choice["effects"].empty() && choice["action"].empty();
    if (!is_goodbye && Chapter2WorldDialogueRuntime::conditions_match(content, choice["conditions"],
                                                                      run["chapter1"], domain)) {
      ids.push(choice["choice_id"]);
    }
  }
  return ids;
}

}  // namespace

bool WorldTalks::may_begin(const Value& run) {
  // Chapter 1 has no such conversations, so only the two later chapters need a mark for being
  // over.
  const int64_t chapter = ChapterContext::active_chapter(run);
  const char* const is_over = chapter == 3 ? "chapter3_complete" : "chapter2_complete";
  return chapter >= 2 && !run["campaign"].flag(is_over) &&
         !ChapterContext::has_open_dialogue(run) &&
         Chapter1State::blocking_reason(run["chapter1"]).empty();
}

// A conversation that can't be opened doesn't come: the player could do nothing about it, and would
// never get on.
void WorldTalks::begin(const ContentDB& content, RngService& rng, Value& run,
                       const Value& triggers) {
  // Becomes the real generator only if a talk has begun, so a failure or an empty draw moves no
  // random stream.
  RngService drawn = rng;
  const Value begun = Chapter2WorldDialogueRuntime::trigger(content, drawn, run["chapter1"],
                                                            ChapterContext::domain(run), triggers);
  if (!begun.flag("ok")) {
    Log::error("Nobody talks at " + run["chapter1"].text("location_id") + ": " +
               begun.text("error"));
  }
  if (!begun.flag("triggered")) return;
  rng = drawn;
  // The result calls the domain "chapter2" in every chapter; domain_key decides where in the run
  // it belongs.
  run.set(ChapterContext::domain_key(run), begun["chapter2"]);
}

Value WorldTalks::open_chapter2_dialogue(const ContentDB& content, Value& run,
                                         const std::string& root_id) {
  const Value chapter = run["chapter1"];
  if (ChapterContext::chapter_for_state(chapter) == 1 ||
      !Chapter1State::blocking_reason(chapter).empty()) {
    return refusal("dialogue_blocked", kCannotTalk, run);
  }
  if (ChapterContext::has_open_dialogue(run)) {
    return refusal("dialogue_blocked", kFinishTalking, run);
  }
  const Value domain = ChapterContext::domain(run);
  const Value present =
      PlayerInteractionProjection::objects(content, chapter, Value::array(), domain);
  // A talk is opened only with somebody who is among the objects at this place, whatever root the
  // caller asks for.
  if (root_id.empty() || std::ranges::none_of(present, [&](const Value& object) {
        return object.text("chapter2_dialogue_root") == root_id;
      })) {
    return refusal("dialogue_unavailable", kNotHere, run);
  }
  // Whoever has not met Olivia yet does so first.
  const bool is_meeting =
      root_id == kOlivia && domain["olivia"].text_or("state", "unmet") == "unmet";
  // While her state is "unmet", asking for "C2-N-OLIVIA" opens "C2-O01" instead.
  Value opened = Chapter2WorldDialogueRuntime::open(content, chapter, domain,
                                                    is_meeting ? kMeetingOlivia : root_id);
  if (!opened.flag("ok")) return opened;
  // Notes the root that was asked for, not the meeting that may have taken its place, so that
  // allows_one can turn to the same person again.
  opened.set("chapter2", "world_dialogue", "root_id", root_id);
  run.set(ChapterContext::domain_key(run), opened["chapter2"]);
  run.set("chapter1", "location_panel_open", true);
  return Object{{"ok", true}};
}

Value WorldTalks::advance_chapter2_dialogue(const ContentDB& content, RngService& rng, Value& run,
                                            const std::string& choice_id) {
  // The chapter as it was before the answer; the receipt below needs it once `chapter` holds the
  // effects.
  const Value before = run["chapter1"];
  if (!run["battle_in_progress"].is_null() || before["current_event"].is_object() ||
      before["exploration"].is_object()) {
    return refusal("dialogue_blocked", kCannotTalk, run);
  }
  const Value chosen = Chapter2WorldDialogueRuntime::choose(content, rng, before,
                                                            ChapterContext::domain(run), choice_id);
  // If leaving fails and no other answer works either, the talk is closed by force, without
  // effects. is_stuck never tries LEAVE itself, so the two functions can't call each other without
  // end.
  if (!chosen.flag("ok") && choice_id == LEAVE && is_stuck(content, run)) {
    run.set(ChapterContext::domain_key(run), "world_dialogue", nullptr);
    return Object{{"ok", true}, {"ui_action", Object{}}};
  }
  if (!chosen.flag("ok")) return chosen;
  Value chapter = chosen["chapter1"];
  const Value battle = chosen["battle"];
  if (battle.is_object()) {
    const std::string mode =
        battle_mode(content.get_definition("encounters", battle.text("encounter_id")));
    // The encounter decides the mode. A battle may name one too, but it has to be the same; one
    // that names none passes. The refusal comes before the run is written to.
    if (battle.text_or("battle_mode", mode) != mode) {
      return refusal("battle_policy_mismatch", kOtherRules, run);
    }
    present_battle(chapter, battle, mode);
    // The receipt of the battle also tells what the answer has cost.
    Value unpaid = before;
    InteractionFeedback::begin(unpaid, PlayerText::text(kBattle), choice_id,
                               ChapterContext::domain(run));
    // Only the feedback is carried over. The rest of `unpaid` lacks what the answer has changed.
    chapter.set("interaction_feedback", unpaid["interaction_feedback"]);
  }
  run.set(ChapterContext::domain_key(run), chosen["chapter2"]);
  run.set("chapter1", chapter);
  // Asked after storing, because has_broken_battle looks for the battle in the run. For is_stuck,
  // which works on a copy, an answer whose battle can't begin is therefore no way out.
  if (has_broken_battle(content, run)) return refusal("dialogue_battle", kOtherRules, run);
  return Object{{"ok", true}, {"ui_action", chosen["ui_action"].as_object()}};
}

bool WorldTalks::is_stuck(const ContentDB& content, const Value& run) {
  const Value talk = ChapterContext::domain(run)["world_dialogue"];
  const Value node =
      Chapter2WorldDialogueRuntime::find_node(content, run["chapter1"], talk.text("node_id"));
  // Each answer is tried with a fresh copy of the run and of its streams, so one trial can't
  // influence the next. A node without choices counts as stuck.
  return std::ranges::none_of(node["choices"], [&](const Value& choice) {
    const std::string& id = choice.text("choice_id");
    Value trial = run;
    RngService rng = streams_of(run);
    return id != LEAVE && advance_chapter2_dialogue(content, rng, trial, id).flag("ok");
  });
}

bool WorldTalks::allows_one(const ContentDB& content, const Value& run) {
  const Value domain = ChapterContext::domain(run);
  const Value talk = domain["world_dialogue"];
  const std::string& root_id = talk.text("root_id");
  if (talk.flag("mandatory")) return false;
  // Compares with what a fresh talk would offer. Choices of the current node that are not on that
  // list, goodbyes among them, are skipped below.
  const Value offered = openings(content, run, root_id);
  const Value node =
      Chapter2WorldDialogueRuntime::find_node(content, run["chapter1"], talk.text("node_id"));
  int64_t given = 0;
  for (const Value& choice : node["choices"]) {
    if (!offered.contains(choice["choice_id"])) continue;
    const Value applied = Chapter2WorldDialogueRuntime::apply_effects(content, run["chapter1"],
                                                                      domain, choice["effects"]);
    if (!applied.flag("ok")) return false;
    Value trial = run;
    trial.set("chapter1", applied["chapter1"]);
    trial.set(ChapterContext::domain_key(run), applied["chapter2"]);
    const Value left = openings(content, trial, root_id);
    // With A and B on offer, A has to make B disappear and B has to make A disappear. If B is
    // still there after A, the answer is false. A lone opening has no other to close and gives
    // false as well.
    const bool closes_another = std::ranges::any_of(
        offered, [&](const Value& id) { return id != choice["choice_id"] && !left.contains(id); });
    if (!closes_another) return false;
    ++given;
  }
  // At least two choices of this node must have passed; with none on offer the loop ends at 0.
  return given > 1;
}

bool WorldTalks::has_broken_battle(const ContentDB& content, const Value& run) {
  // Battles from elsewhere, and any battle already under way, are not judged here.
  if (!run["chapter1"]["event_battle_context"]["chapter2_dialogue"].is_object() ||
      !run["battle_in_progress"].is_null()) {
    return false;
  }
  // Goes the way of the real battle, from pending through request to its beginning.
  // WorldBattles::request uses up bonuses, so it has to work on a copy.
  Value trial = run;
  const Value asked = WorldBattles::request(content, trial, WorldBattles::pending(run));
  return !asked.flag("ok") ||
         !BattleTrial::can_begin(content, trial, asked["request"], streams_of(run)).flag("ok");
}

Value WorldTalks::take_back(Value& run) {
  // Removes the presented battle and the draft of its receipt. What the answer has already changed
  // elsewhere in the chapter stays, and so does the talk.
  run.change("chapter1", [](Value& chapter) {
    chapter.set_all({{"current_event", nullptr},
                     {"event_battle_context", nullptr},
                     {"resolution_pending", false}});
    chapter.set("interaction_feedback", "draft", nullptr);
  });
  return Object{{"ok", true}};
}

std::string WorldTalks::battle_mode(const Value& encounter) {
  // Both marks are needed: a solo fight that doesn't restore the hit points is a standard battle,
  // where wounds and defeat count.
  return encounter.flag("solo_prince") && encounter.flag("restore_prebattle_hp_all_outcomes")
             ? "nonlethal_spar"
             : "standard";
}

Value WorldTalks::settle_battle(const ContentDB& content, Value& run, Value& chapter,
                                const Value& record, bool won) {
  // Taken before `chapter` is replaced, since the steps below still need it.
  const Value battle = chapter["event_battle_context"]["chapter2_dialogue"];
  if (won) {
    // With root "C2-N-OLIVIA" on day 3 the flag is "completed_task/C2-N-OLIVIA/day-3". If the
    // battle names no root, the event's id takes its place.
    const std::string task = battle.text_or("root_id", chapter["current_event"].text("event_id"));
    chapter.set("flags", "completed_task/" + task + "/day-" + chapter["day"].to_text(), true);
    WorldBattles::gain_victory_xp(chapter, record);
  }
  const Value applied = Chapter2WorldDialogueRuntime::apply_effects(
      content, chapter, ChapterContext::domain(run),
      battle[won ? "success_effects" : "failure_effects"]);
  // The domain in the run is still the old one here, and the settlement gives up its copy of the
  // chapter.
  if (!applied.flag("ok")) return applied;
  chapter = applied["chapter1"];
  Value domain = applied["chapter2"];
  // Changes both chapter and domain, so the domain is stored only afterwards. The chapter goes
  // back through the reference, and complete_event_battle stores it when the rest is done.
  Chapter2WorldDialogueRuntime::continue_after_battle(chapter, domain, battle, won);
  run.set(ChapterContext::domain_key(run), domain);
  return Object{{"ok", true}};
}
