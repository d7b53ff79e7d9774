/*
 * Applies the player's answer to the choice that the expedition has saved in blocking_choice. The
 * answer is checked against that choice, the change is made on a copy, and the run gets the copy
 * once the change has succeeded. Answers can lead on to further questions: a level to the next
 * level or to the rewards of its battle, an artifact to the choice stored behind it, a boss's
 * passive to a demon's bargain. InteractionFeedback frames the hidden passive and the survivor's
 * boon with what the player is told.
 */
#include "services/exploration/expedition_choices.h"

#include <algorithm>

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/level_up_service.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/level_choice.h"
#include "services/exploration/no_expedition.h"
#include "services/exploration/victory_rewards.h"
#include "services/rooms/demon_contract_rules.h"
#include "services/rooms/room_resolver.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

using namespace exploration_texts;

namespace {

// The answer must be among the candidates saved with the choice, and the choice of the expected
// type, so an answer to another kind of question is turned down.
bool is_offered(const Value& choice, const char* type, const std::string& answer) {
  return choice.text("type") == type && choice["candidate_ids"].contains(answer);
}

// Keeps the changed chapter, with the health that it now gives the prince.
Value keep_healthy(const ContentDB& content, Value& run, const Value& chapter) {
  // Health is settled before anything is stored, so a failure leaves the chapter in the run as it
  // was.
  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, chapter);
  if (!healthy.flag("ok")) return healthy;
  run.set("chapter1", healthy["chapter1"]);
  return Object{{"ok", true}};
}

// {ok, chapter1, feedback}
Value give_boon(const Value& chapter, const std::string& option_id) {
  if (option_id == "healing") return RoomResolver::apply_survivor_boon_recovery(chapter);
  if (option_id != "equipment") {
    return failure("survivor_boon_invalid", "unsupported first-room boon option");
  }
  // The piece comes ready-made out of the saved choice; nothing is drawn here. It joins the
  // pending loot, so the prince still has to bring it home.
  const Value instance = chapter["exploration"]["blocking_choice"]["equipment_instance"];
  if (!instance.is_object()) {
    return failure("survivor_boon_invalid", "saved boon equipment is missing");
  }
  Value next = chapter;
  // A piece already among the loot isn't added again. Instance ids tell, as two pieces may share a
  // definition.
  const bool has_it = std::ranges::any_of(
      chapter["exploration"]["pending_loot"]["equipment_instances"],
      [&](const Value& found) { return found["instance_id"] == instance["instance_id"]; });
  if (!has_it) next.push("exploration", "pending_loot", "equipment_instances", instance);
  return Object{{"ok", true},
                {"chapter1", next},
                {"feedback", Value::array({Object{{"kind", "equipment"},
                                                  {"instance", instance},
                                                  {"pending", true},
                                                  {"source", "survivor_boon"}}})}};
}

}  // namespace

Value ExpeditionChoices::choose_level_up(const ContentDB& content, RngService& rng, Value& run,
                                         const std::string& upgrade_id) {
  const Value exploration = run["chapter1"]["exploration"];
  if (!exploration.is_object()) return no_expedition(run);
  const Value choice = exploration["blocking_choice"];
  if (choice.text("type") != "level_up") {
    return failure("level_up_choice_invalid", "no saved level-up choice is pending", run);
  }
  const bool has_room = exploration["room_resolution"].is_object();
  // A choice saved without a continuation is taken to belong to a battle when a room resolution
  // exists, and to nothing otherwise.
  const std::string continuation = choice.text_or(
      "continuation_kind", has_room ? LevelChoice::BATTLE_REWARD : LevelChoice::NOTHING);
  const Value chosen =
      LevelUpService::apply_choice(content, run["chapter1"], exploration, upgrade_id);
  if (!chosen.flag("ok")) return chosen;
  Value chapter = chosen["chapter1"];
  chapter.set("exploration", chosen["exploration"]);
  // The levels still to be chosen for. With 1 left, the method ends after open has dealt with the
  // next one; with 0, the continuation is carried out.
  const int64_t levels = chosen.integer("remaining_groups");
  const Value raised = LevelChoice::open(content, rng, chapter, levels, continuation);
  if (!raised.flag("ok")) return raised;
  run.set("chapter1", chapter);
  if (levels > 0) return Object{{"ok", true}};
  // Anything but a battle reward is handed back by name, for the caller to go on with.
  if (continuation != LevelChoice::BATTLE_REWARD) {
    return Object{{"ok", true}, {"level_up_complete", true}, {"continuation_kind", continuation}};
  }
  if (!has_room) {
    return failure("battle_reward_missing", "battle reward continuation lost its room resolution",
                   run);
  }
  // The rewards had to wait for the last level; the room is marked as owing them before they are
  // finished.
  run.set("chapter1", "exploration", "room_resolution", "status", "reward_pending");
  return VictoryRewards::finish(content, rng, run);
}

Value ExpeditionChoices::choose_hidden_passive(const ContentDB& content, Value& run,
                                               const std::string& choice_id,
                                               const std::string& upgrade_id) {
  Value chapter = run["chapter1"];
  const Value choice = chapter["exploration"]["blocking_choice"];
  // The choice id is compared as well, so an answer to an earlier hidden room isn't taken for this
  // one when both offered the same passive.
  if (choice.text("choice_id") != choice_id || !is_offered(choice, "hidden_passive", upgrade_id)) {
    return refusal("hidden_choice_stale", kStalePassive);
  }
  // Feedback begins on the copy before the passive is granted and ends after it. When the grant
  // fails, the copy is dropped and nothing of this reaches the run.
  InteractionFeedback::begin(chapter, PlayerText::text(kHiddenPassive), upgrade_id);
  const Value granted = LevelUpService::apply_bonus_passive(content, chapter, upgrade_id);
  if (!granted.flag("ok")) return granted;
  chapter = granted["chapter1"];
  const std::string name = ReceiptLines::definition_name(content, "upgrades", upgrade_id);
  InteractionFeedback::finish(chapter, "",
                              TextFormat::fill(PlayerText::text(kPassiveTaken), {name}));
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}

// Whatever was offered can be taken, also a relic of the dragon's that no boss would leave.
Value ExpeditionChoices::choose_endpoint_artifact(const ContentDB& content, Value& run,
                                                  const std::string& choice_id,
                                                  const std::string& artifact_id) {
  Value chapter = run["chapter1"];
  Value exploration = chapter["exploration"];
  if (!exploration.is_object()) return failure("exploration_inactive", "no exploration", run);
  // One key for each pair of choice and artifact, such as reward/c1/a7. It is looked up before the
  // choice is checked, since after the first call blocking_choice has moved on and a repeat would
  // be refused as stale.
  const std::string key = "reward/" + choice_id + "/" + artifact_id;
  if (exploration["transaction_ids"].contains(key)) {
    return Object{{"ok", true}, {"idempotent", true}};
  }
  const Value choice = exploration["blocking_choice"];
  if (choice.text("choice_id") != choice_id || !is_offered(choice, "artifact_end", artifact_id)) {
    return refusal("stale_artifact_choice", kStaleArtifacts, run);
  }
  if (content.get_definition("artifacts", artifact_id).empty()) {
    return refusal("illegal_artifact", kArtifactNotForTaking, run);
  }
  // Both the artifacts at home and those still being carried count, so the prince can't pick up
  // the same one twice.
  if (chapter["inventory"]["artifact_ids"].contains(artifact_id) ||
      exploration["pending_loot"]["artifact_ids"].contains(artifact_id)) {
    return refusal("artifact_owned", kArtifactOwned, run);
  }
  exploration.change("pending_loot", "artifact_ids",
                     [&](Value& ids) { SortedIds::add(ids, artifact_id); });
  // Key and artifact are written to the same copy: if the health rule fails, neither reaches the
  // run and the call can be repeated.
  exploration.change("transaction_ids", [&](Value& ids) { SortedIds::add(ids, key); });
  exploration.push("reward_feedback", Object{{"kind", "artifact"},
                                             {"id", artifact_id},
                                             {"pending", true},
                                             {"source", "artifact_end"},
                                             {"transaction_id", key}});
  // What the boss offers next was saved inside this choice; null ends the questions.
  exploration.set("blocking_choice", choice["next_choice"]);
  chapter.set("exploration", exploration);
  return keep_healthy(content, run, chapter);
}

Value ExpeditionChoices::choose_endpoint_passive(const ContentDB& content, RngService& rng,
                                                 Value& run, const std::string& upgrade_id) {
  Value chapter = run["chapter1"];
  const Value before = chapter["exploration"];
  if (!before.is_object()) return no_expedition(run);
  if (!is_offered(before["blocking_choice"], "endpoint_passive", upgrade_id)) {
    return failure("endpoint_choice_invalid", "passive is not in the saved endpoint choice", run);
  }
  // Being offered isn't enough: an id that the content doesn't define as an endpoint passive is
  // refused rather than granted.
  if (content.get_definition("upgrades", upgrade_id).text("source_kind") != "endpoint_passive") {
    return failure("endpoint_choice_invalid", "endpoint passive is not formal content", run);
  }
  // The passive goes to the prince himself and not into the pending loot, which a defeat empties.
  // The expedition just notes it under immediate_progress.
  Value passives = chapter["prince"]["endpoint_passive_ids"].as_array();
  SortedIds::add_once(passives, upgrade_id);
  chapter.set("prince", "endpoint_passive_ids", passives);
  chapter.change("exploration", [&](Value& exploration) {
    exploration.push("immediate_progress", "endpoint_passive_ids", upgrade_id);
    // Marks what later steps look for: dungeon_close_pending closes the dungeon once the
    // expedition is left, and boss_continue lets Descent go on without stairs.
    exploration.set_all({{"blocking_choice", nullptr},
                         {"boss_defeated", true},
                         {"dungeon_close_pending", true},
                         {"active_battle_session_id", ""}});
    exploration.set("room_resolution", "status", "boss_continue");
  });
  const std::string& dungeon = before.text("dungeon_id");
  if (dungeon == "dungeon_ch1_goblin_camp") {
    chapter.set("dungeons", "goblin_endpoint_complete", true);
  } else if (dungeon == "dungeon_ch1_bone_catacomb") {
    chapter.set("dungeons", "bone_endpoint_complete", true);
  }
  run.set("battle_in_progress", nullptr);
  const Value healthy = keep_healthy(content, run, chapter);
  if (!healthy.flag("ok")) return healthy;
  // Asked for after the chapter is stored, because it reads the run, and because storing the
  // cleared blocking_choice afterwards would wipe the bargain out. An empty offer leaves no
  // further question.
  const Value bargain =
      DemonContractRules::offer(content, rng, run["chapter1"], run["chapter1"]["exploration"]);
  if (!bargain.empty()) run.set("chapter1", "exploration", "blocking_choice", bargain);
  return healthy;
}

Value ExpeditionChoices::acknowledge_strength_warning(Value& run) {
  Value exploration = run["chapter1"]["exploration"];
  if (!exploration.is_object()) return no_expedition(run);
  const Value choice = exploration["blocking_choice"];
  if (choice.text("type") != "strength_warning") {
    return failure("warning_not_pending", "no strength warning is pending", run);
  }
  const int64_t stage = choice.integer("stage", exploration.integer("strength_stage"));
  exploration.change("shown_strength_stages", [&](Value& stages) {
    // A stage is added only when it is missing, and the list is kept ascending: 2 added to 1 and 3
    // gives 1, 2, 3.
    if (!stages.contains(stage)) stages.push(stage);
    stages.sort([](const Value& one, const Value& other) { return one.as_int() < other.as_int(); });
  });
  exploration.set("blocking_choice", nullptr);
  run.set("chapter1", "exploration", exploration);
  return Object{{"ok", true}};
}

Value ExpeditionChoices::choose_survivor_boon(Value& run, const std::string& option_id) {
  Value chapter = run["chapter1"];
  if (!chapter["exploration"].is_object()) return no_expedition(run);
  if (!is_offered(chapter["exploration"]["blocking_choice"], "survivor_boon", option_id)) {
    return failure("survivor_boon_invalid", "no matching saved first-room boon is pending", run);
  }
  InteractionFeedback::begin(chapter, PlayerText::text(kSurvivorBoon), option_id);
  Value given = give_boon(chapter, option_id);
  if (!given.flag("ok")) {
    // give_boon sees just the chapter, so a refusal with a code gets the run attached here.
    if (given.has("code")) given.set("document", run);
    return given;
  }
  // The clearing below has to work on the chapter that comes back, or the boon would be lost when
  // it is stored.
  chapter = given["chapter1"];
  const Value feedback = given["feedback"].as_array();
  chapter.set("exploration", "blocking_choice", nullptr);
  for (const Value& entry : feedback) chapter.push("exploration", "reward_feedback", entry);
  chapter.set("dungeons", "survivor_first_room_boon_dungeon_id", "");
  const char* const boon = option_id == "healing" ? kBoonOfHealing : kBoonOfEquipment;
  InteractionFeedback::finish(chapter, "", PlayerText::text(kBoonGiven) + PlayerText::text(boon));
  run.set("chapter1", chapter);
  return Object{{"ok", true},
                {"survivor_boon_resolved", true},
                {"selected_option_id", option_id},
                {"effect_feedback", feedback}};
}
