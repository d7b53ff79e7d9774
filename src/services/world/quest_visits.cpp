/*
 * Checks whether a run allows a visit, then writes what came of it into the run's chapter1. The
 * beggar has checks of his own, while the dragon's visits share refuse and hand its answer
 * straight back. Gifts and answers are worked out by rules that return a whole new chapter; the
 * ways into the valley and out of it only move the prince. The guardian's step presents a battle
 * and leaves the fighting to others.
 */
#include "services/world/quest_visits.h"

#include "services/builds/runtime_build_resolver.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/stories/beggar_quest_rules.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"
#include "services/world/world_battles.h"

namespace {

constexpr char kBeggar[] = "text_code_service_chapter1_service_e3af1d83e0fb";
constexpr char kGod[] = "text_code_service_chapter1_service_93fe012de9d7";
constexpr char kThanks[] = "text_code_service_chapter1_service_5c53cecc1223";
constexpr char kBlessing[] = "text_code_service_chapter1_service_64d1fb3371a8";
constexpr char kNotNow[] = "text_code_service_chapter1_service_83bcff27ff73";
constexpr char kNotGiven[] = "text_code_service_chapter1_service_ded73b8dab77";

constexpr char kOutOfReach[] = "text_code_service_chapter1_service_e1628a397cf8";
constexpr char kNoWayIn[] = "text_code_service_chapter1_service_790bac1a04bd";
constexpr char kNotInside[] = "text_code_service_chapter1_service_74d50130e545";

constexpr char kHideout[] = "map_ch3_hideout";

Value preview(const Value& run) {
  return DragonQuestRules::preview(run["chapter1"], run["run_id"].to_text());
}

// Why nobody can do anything for the dragon now; null when he can.
Value refuse(const Value& run) {
  const Value quest = preview(run);
  if (!quest.flag("ok")) return quest;
  const std::string reason = Chapter1State::blocking_reason(run["chapter1"]);
  // The reason "dragon_valley" does not count as a block, or a chapter that reports it could not
  // be left or carried on with here. Any other reason stops the visit.
  if (ChapterContext::active_chapter(run) != 3 || !run["battle_in_progress"].is_null() ||
      !(reason.empty() || reason == "dragon_valley") || ChapterContext::has_open_dialogue(run)) {
    return refusal("dragon_flow_blocked", kOutOfReach, run);
  }
  return {};
}

// Takes the chapter of a rule over, unless that has changed nothing.
Value take_over(Value& run, const Value& answer) {
  if (!answer.flag("ok")) return answer;
  // The flag is passed on so that offer_dragon_relics can skip its follow-up step.
  if (answer.flag("duplicate")) return Object{{"ok", true}, {"duplicate", true}};
  run.set("chapter1", answer["chapter1"]);
  return Object{{"ok", true}};
}

void go_to(Value& run, const char* place) {
  run.set("chapter1", "location_id", place);
  run.set("chapter1", "location_panel_open", true);
}

}  // namespace

Value QuestVisits::donate_beggar(Value& run, const std::string& beggar_id) {
  const Value before = run["chapter1"];
  // Unlike the dragon's visits, giving is not bound to the third chapter, but any blocking reason
  // stops it, and so does an exploration under way.
  if (!Chapter1State::blocking_reason(before).empty() || before["exploration"].is_object() ||
      !run["battle_in_progress"].is_null() || ChapterContext::has_open_dialogue(run)) {
    return refusal("beggar_unavailable", kNotNow, run);
  }
  const Value given = BeggarQuestRules::donate(before, run["run_id"].to_text(), beggar_id);
  if (!given.flag("ok")) return refusal(given.text("code"), kNotGiven, run);
  if (given.flag("duplicate")) return Object{{"ok", true}};
  const bool became_god = given.flag("became_god");
  Value chapter = before;
  // The gift was worked out from the chapter before this receipt began, so the chapter it returns
  // knows nothing of it. The receipt is therefore begun on a copy, carried over into the new
  // chapter and finished there; without the carrying it would be lost.
  InteractionFeedback::begin(chapter, PlayerText::text(became_god ? kGod : kBeggar), beggar_id);
  const Value receipts = chapter["interaction_feedback"];
  chapter = given["chapter1"];
  chapter.set("interaction_feedback", receipts);
  InteractionFeedback::finish(chapter, "", PlayerText::text(became_god ? kBlessing : kThanks));
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}

Value QuestVisits::answer_dragon_help(Value& run, bool accept) {
  const Value refused = refuse(run);
  if (!refused.is_null()) return refused;
  return take_over(run,
                   DragonQuestRules::answer_help(run["chapter1"], run["run_id"].to_text(), accept));
}

Value QuestVisits::enter_dragon_valley(Value& run) {
  const Value refused = refuse(run);
  if (!refused.is_null()) return refused;
  const std::string place = run["chapter1"].text("location_id");
  // Asked before the hideout test, which would otherwise refuse a prince who is already inside.
  if (place == DragonQuestRules::VALLEY) return Object{{"ok", true}, {"duplicate", true}};
  if (place != kHideout || !preview(run).flag("valley_unlocked")) {
    return refusal("dragon_valley_unavailable", kNoWayIn, run);
  }
  go_to(run, DragonQuestRules::VALLEY);
  return Object{{"ok", true}};
}

Value QuestVisits::leave_dragon_valley(Value& run) {
  const Value refused = refuse(run);
  if (!refused.is_null()) return refused;
  if (run["chapter1"].text("location_id") != DragonQuestRules::VALLEY) {
    return refusal("dragon_valley_unavailable", kNotInside, run);
  }
  go_to(run, kHideout);
  return Object{{"ok", true}};
}

// Whoever has given them back hears so at any time.
Value QuestVisits::offer_dragon_relics(const ContentDB& content, Value& run,
                                       const std::string& operation_id) {
  // At the stage "completed" none of the checks in refuse are made, so an open dialogue or another
  // chapter does not keep the call from reaching offer_relics.
  const Value refusal = preview(run).text("stage") == "completed" ? Value() : refuse(run);
  if (!refusal.is_null()) return refusal;
  const Value offered = take_over(
      run, DragonQuestRules::offer_relics(run["chapter1"], run["run_id"].to_text(), operation_id));
  if (!offered.flag("ok") || offered.flag("duplicate")) return offered;
  // The rule needs the chapter after the offering, which take_over has just stored. A duplicate
  // has returned above and does not come here again.
  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, run["chapter1"]);
  if (!healthy.flag("ok")) return healthy;
  run.set("chapter1", healthy["chapter1"]);
  return Object{{"ok", true}};
}

Value QuestVisits::start_dragon_guardian(Value& run) {
  const Value refused = refuse(run);
  if (!refused.is_null()) return refused;
  const std::string run_id = run["run_id"].to_text();
  const Value request = DragonQuestRules::guardian_request(run["chapter1"], run_id);
  if (!request.flag("ok")) return request;
  const std::string& battle_id = request.text("battle_id");
  // Cuts off the seven characters of the prefix, so "battle/abc" leads to the instance
  // "event/dragon/abc". Only the length is used: the id has to begin with that prefix, and substr
  // throws if it is shorter.
  const std::string attempt = battle_id.substr(std::string_view("battle/").size());
  run.change("chapter1", [&](Value& chapter) {
    // The rng context is made from the run id alone, so it stays the same for another battle id in
    // this run, while the instance id changes with the battle.
    WorldBattles::present(chapter,
                          Object{{"event_id", "event_ch3_dragon_guardian"},
                                 {"instance_id", "event/dragon/" + attempt},
                                 {"chain_id", "dragon_quest"},
                                 {"battle_id", battle_id},
                                 {"rng_context_id", "dragon/guardian/" + run_id}},
                          "face_guardian", DragonQuestRules::GUARDIAN, "standard",
                          {"dragon_guardian", true});
  });
  return Object{{"ok", true}};
}
