/*
 * Ends an expedition by withdrawal, defeat or exhaustion, in two steps. withdraw, begin_defeat and
 * begin_stamina_exhaustion mark the ending in the exploration; a finalize function then deals with
 * the loot, lets leave_expedition settle dungeon, story and archive, and tells the player. go_on
 * takes the second step when is_due says so, choose_desperate_satchel once the player has picked
 * the piece to save, and begin_stamina_exhaustion at once when there is none. leave_expedition
 * removes the exploration from the run, so the finalize functions keep a copy and read the chapter
 * afresh afterwards.
 */
#include "services/exploration/expedition_endings.h"

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/chapter_progress.h"
#include "services/documents/chapter_context.h"
#include "services/documents/exploration_state.h"
#include "services/documents/fighters.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/economy/partner_gifts.h"
#include "services/exploration/exploration_archive_receipt.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/no_expedition.h"
#include "services/exploration/rescue.h"
#include "services/exploration/stamina_supplies.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/rooms/room_resolver.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

using namespace exploration_texts;

namespace {

constexpr char kCarriedHome[] = "text_code_service_exploration_service_d859d5d16533";
constexpr char kDayGoesOn[] = "text_code_service_exploration_service_67ffeb72b993";
constexpr char kPursuersCome[] = "text_code_service_exploration_service_db09682d6161";
constexpr char kNightFalls[] = "text_code_service_exploration_service_51cee2fed9e2";
constexpr char kSample[] = "story_ch2_abbey_sample";
constexpr char kCrystal[] = "story_ch1_anomalous_crystal";

// A beaten boss closes his dungeon. The third chapter's story closes its own.
void close_dungeon_if_needed(Value& run, const Value& exploration, bool safely) {
  // Nothing happens unless dungeon_close_pending is set, as the choice of a boss's passive does,
  // and the dungeon has a record. Coming home safely also completes the endpoint; after a defeat
  // the dungeon is closed without that mark being set here.
  const std::string& id = exploration.text("dungeon_id");
  Value record = ChapterProgress::dungeon_record(run, id);
  if (!exploration.flag("dungeon_close_pending") || record.empty() ||
      id.starts_with("dungeon_ch3_")) {
    return;
  }
  record.set("closed", true);
  if (safely) record.set("endpoint_complete", true);
  ChapterProgress::set_dungeon_record(run, id, record);
}

// Lets the world know how an expedition ended, and takes it out of the run.
void leave_expedition(Value& run, const Value& exploration, const char* outcome,
                      const Value& carried_story_ids = Value::array()) {
  const bool safely = std::string_view(outcome) == "withdrawn";
  close_dungeon_if_needed(run, exploration, safely);
  const Value chapter = run["chapter1"];
  // The first chapter has nothing to settle here; its story is read from the loot in
  // finalize_story_loot.
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  if (number == 2) {
    run.change("chapter2", [&](Value& chapter2) {
      ChapterProgress::settle_exploration_story(chapter2, chapter, exploration,
                                                carried_story_ids.contains(kSample));
    });
  } else if (number == 3) {
    run.change("chapter3", [&](Value& chapter3) {
      ChapterProgress::settle_exploration(chapter3, chapter, exploration, safely,
                                          carried_story_ids);
    });
  }
  // The receipt is filed under the exploration's id just before the run loses the exploration
  // itself. A chapter copied before this call still holds the expedition and would bring it back
  // if it were stored.
  run.set("generated_results", "explorations", exploration.text("exploration_id"),
          ExplorationArchiveReceipt::from_exploration(exploration, outcome));
  run.set("chapter1", "exploration", nullptr);
}

// What some of the loot means to the stories of the first chapter.
void finalize_story_loot(Value& chapter) {
  // Reads the inventory, not the pending loot, so it must run after the loot has been committed.
  if (chapter["inventory"]["crystal_ids"].contains(kCrystal)) {
    chapter.set("series", "magic_disaster", "scheduled_hook", true);
  }
  // Any herb will do, but only in state 2; in other states the herbs change nothing here.
  if (!chapter["inventory"]["herb_ids"].empty() && chapter["series"]["ailin"]["state"] == 2) {
    chapter.set("series", "ailin", "state", 3);
    chapter.set("series", "ailin", "scheduled_hook", false);
  }
}

Value finalize_withdrawal(const ContentDB& content, Value& run) {
  Value exploration = run["chapter1"]["exploration"];
  // withdraw sets this marker after its checks of the exit, the room and the price; without it,
  // loot could be committed from anywhere.
  if (!exploration.flag("withdrawal_pending")) {
    return failure("withdrawal_not_pending", "a durable withdrawal marker is required", run);
  }
  // Noted before the commit, which hands back another exploration, because leave_expedition tells
  // the later chapters' stories what came home.
  const Value carried = exploration["pending_loot"]["story_item_ids"].as_array();
  const Value committed =
      ExplorationLootService::commit_pending(run["chapter1"], exploration, &content);
  if (!committed.flag("ok")) return committed;
  Value chapter = committed["chapter1"];
  exploration = committed["exploration"];
  // Emptied before karl_loot runs, so a notice from an earlier expedition doesn't stay.
  chapter.set("flags", "karl_loot_notice", "");
  PartnerGifts::karl_loot(content, chapter, exploration);
  finalize_story_loot(chapter);
  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, chapter);
  if (!healthy.flag("ok")) return healthy;
  // Up to here only copies have changed, so a failed commit or health rule leaves the run still
  // marked for withdrawal.
  run.set("chapter1", healthy["chapter1"]);
  leave_expedition(run, exploration, "withdrawn", carried);

  chapter = run["chapter1"];
  chapter.set("location_id", ChapterContext::exploration_return_location(chapter));
  chapter.set("location_panel_open", true);
  chapter.set("arrival_resolution_pending", false);
  const bool is_first = ChapterContext::chapter_for_state(chapter) == 1;
  std::string told = PlayerText::text(is_first ? kOutOfTheWoods : kBackAtTheGuild);
  // The receipt only knows by how much the prince is richer or poorer in the end.
  if (const int64_t paid = exploration["exit_points"]["receipt"].integer("gold"); paid > 0) {
    told += "\n" + TextFormat::fill(PlayerText::text(kWayOutCost), {paid});
  }
  InteractionFeedback::finish(chapter, "", told);
  run.set("chapter1", chapter);
  return Object{{"ok", true}, {"exploration_outcome", "withdrawn"}};
}

// Takes the loot away but for one piece, and gives the prince back what he wore when he came:
// {ok, chapter1, protected_name}.
Value lose_loot(const ContentDB& content, Value chapter, const std::string& protected_id) {
  // Stays empty unless the saved piece is being worn; then the restoring of the former equipment
  // is told its slot.
  std::string slot;
  std::string name;
  for (Value instance : chapter["exploration"]["pending_loot"]["equipment_instances"]) {
    // With an empty id nothing is saved; otherwise the piece with that id passes from the pending
    // loot into the inventory.
    if (protected_id.empty() || instance.text("instance_id") != protected_id) continue;
    // The piece is owned from now on, and is entered both in the list of instances and in that of
    // definition ids.
    instance.set("pending", false);
    chapter.push("inventory", "equipment_instances", instance);
    chapter.push("inventory", "equipment_ids", instance["definition_id"]);
    name = ReceiptLines::definition_name(content, "equipment", instance.text("definition_id"));
    if (EquipmentBatchPolicy::is_equipped(chapter, protected_id)) {
      slot = instance.text("equipment_slot");
    }
  }
  // Done only after the saved piece has been copied out. Clearing blocking_choice also removes the
  // satchel question that may have led here.
  chapter.set("exploration", "pending_loot", ExplorationState::empty_pending_loot());
  chapter.set("exploration", "blocking_choice", nullptr);
  ExplorationExitRules::_restore_formal_equipment(chapter, chapter["exploration"], slot);
  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, chapter);
  if (!healthy.flag("ok")) return healthy;
  return Object{{"ok", true}, {"chapter1", healthy["chapter1"]}, {"protected_name", name}};
}

// Nobody who fought beside the prince can stand any more today. Without a battle, that is everybody
// who was with him.
void mark_party_down(Value& chapter, const Value& participant_map) {
  Value party = chapter["party"];
  const auto fell = [&](const std::string& partner) {
    const Value record = party["recruited_partners"][partner];
    if (record.is_object()) party.set("recruited_partners", partner, Fighters::wounded(record, 0));
  };
  // An empty map means that no battle was fought, so the active partner and the hireling both go
  // down. With a map that lists just one partner, the hireling stays on his feet.
  bool has_hireling = participant_map.empty();
  if (participant_map.empty()) fell(party.text("active_partner_id"));
  for (const auto& [id, fighter] : participant_map.members()) {
    if (fighter.text("kind") == "partner") fell(fighter.text("definition_id"));
    if (fighter.text("kind") == "hireling") has_hireling = true;
  }
  if (has_hireling && party["hireling"].is_object()) {
    party.set("hireling", Fighters::wounded(party["hireling"], 0));
  }
  chapter.set("party", party);
}

Value finalize_defeat(const ContentDB& content, Value& run, const std::string& protected_id) {
  // The lines about what is lost need the pending loot, which the run no longer has once
  // lose_loot's chapter is stored.
  const Value losses = StaminaSupplies::loss_lines(
      content, run["chapter1"]["exploration"]["pending_loot"], protected_id);
  const Value lost = lose_loot(content, run["chapter1"], protected_id);
  if (!lost.flag("ok")) return lost;
  Value chapter = lost["chapter1"];
  const Value exploration = chapter["exploration"];
  mark_party_down(chapter, exploration["room_resolution"]["participant_map"].as_object());
  run.set("chapter1", chapter);
  leave_expedition(run, exploration, "defeated");

  // Starts from the chapter as leave_expedition left it, without the expedition. The time of death
  // and the way home come first, because the description below reads the day and pending_day_end
  // from their result.
  chapter = BalanceRevisionRules::death_time(run["chapter1"]);
  Rescue::carry_home(chapter);
  chapter.set("location_panel_open", false);
  const std::string& text_id = exploration["room_resolution"].text("defeat_text_id");
  std::string told = ExpeditionEndings::defeat_description(content, text_id, chapter);
  for (const Value& loss : losses) told += "\n" + loss.as_text();
  InteractionFeedback::finish(chapter, "", told, "defeat_day_end");
  run.set("chapter1", chapter);
  run.set("battle_in_progress", nullptr);
  return Object{{"ok", true},
                {"exploration_outcome", "defeated"},
                {"protected_equipment_instance_id", protected_id}};
}

Value finalize_stamina_exhaustion(const ContentDB& content, Value& run,
                                  const std::string& protected_id) {
  const Value losses = StaminaSupplies::loss_lines(
      content, run["chapter1"]["exploration"]["pending_loot"], protected_id);
  // Exhaustion takes the loot as a defeat does, but here nobody in the party is marked down and no
  // time of death is applied.
  const Value lost = lose_loot(content, run["chapter1"], protected_id);
  if (!lost.flag("ok")) return lost;
  const Value exploration = lost["chapter1"]["exploration"];
  run.set("chapter1", lost["chapter1"]);
  leave_expedition(run, exploration, "stamina_exhausted");

  Value chapter = run["chapter1"];
  const bool is_wilderness = exploration.text("exploration_type") == "wilderness";
  chapter.set("location_id", is_wilderness ? ChapterContext::exploration_return_location(chapter)
                                           : ChapterContext::guild_location(chapter));
  chapter.set("location_panel_open", false);
  InteractionFeedback::finish(
      chapter, "", PlayerText::text(is_wilderness ? kAsleepInTheWoods : kAsleepInTheDungeon));
  InteractionFeedback::note(
      chapter, {{"stamina_losses", losses}, {"protected_name", lost["protected_name"]}});
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}

// Lets the player save one piece of what he has found.
Value satchel_choice(const Value& exploration, const char* name) {
  // Sorting makes the candidates independent of the order in which they were found. name becomes
  // the last part of the choice id, as in choice/e7/stamina.
  Value ids = Value::array();
  for (const Value& instance : exploration["pending_loot"]["equipment_instances"]) {
    ids.push(instance["instance_id"]);
  }
  SortedIds::sort(ids);
  return Object{{"schema_version", 1},
                {"type", "desperate_satchel"},
                {"choice_id", "choice/" + exploration.text("exploration_id") + "/" + name},
                {"candidate_ids", ids},
                {"selected_id", ""}};
}

// What a lost battle in a room brings about beside the defeat.
Value apply_lost_battle(const ContentDB& content, RngService& rng, Value& run) {
  const Value chapter = run["chapter1"];
  const Value lost = RoomResolver::apply_battle_outcome(
      content, rng, chapter, chapter["exploration"], false, ChapterContext::domain(run));
  if (!lost.flag("ok")) return lost;
  run.set("chapter1", lost["chapter1"]);
  run.set("chapter1", "exploration", lost["exploration"]);
  // The story part comes back under the key chapter2, but domain_key decides which chapter of the
  // run it is stored in.
  if (lost.has("chapter2")) run.set(ChapterContext::domain_key(run), lost["chapter2"]);
  return lost;
}

}  // namespace

Value ExpeditionEndings::withdraw(const ContentDB& content, Value& run,
                                  const std::string& offering_id) {
  Value chapter = run["chapter1"];
  Value exploration = chapter["exploration"];
  if (!exploration.is_object()) return no_expedition(run);
  // At the entry leaving is free and needs no exit; elsewhere the room must have one, and its
  // price is paid.
  const bool is_at_entry = exploration["current_room_instance_id"] == exploration["entry_node_id"];
  if (!is_at_entry && ExplorationExitRules::current_exit(exploration).empty()) {
    return refusal("withdraw_entry_only", kNoWayOutHere, run);
  }
  // Checked before pay, so nobody is charged for a way out that is then refused.
  if (!ExplorationState::current_room_is_safe(exploration)) {
    return refusal("unsafe_room", kNotSafeToLeave, run);
  }
  InteractionFeedback::begin(chapter, PlayerText::text(kLeaving), "withdraw");
  if (!is_at_entry) {
    const Value paid = ExplorationExitRules::pay(content, chapter, exploration, offering_id);
    if (!paid.flag("ok")) return paid;
    chapter = paid["chapter1"];
    exploration = paid["exploration"];
  }
  // The loot stays pending here. The marker makes is_due true, and go_on does the rest.
  exploration.set("withdrawal_pending", true);
  exploration.set("status", "withdrawal_pending");
  chapter.set("exploration", exploration);
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}

Value ExpeditionEndings::begin_defeat(const ContentDB& content, RngService& rng, Value& run) {
  const Value before = run["chapter1"]["exploration"];
  if (!before.is_object()) return no_expedition(run);
  // A second call while the satchel question is open changes nothing; otherwise the lost battle
  // would be applied twice.
  if (before.flag("defeat_pending") && before["blocking_choice"].is_object()) {
    return Object{{"ok", true}, {"defeat_choice_pending", true}, {"idempotent", true}};
  }
  // Begun before the lost battle is applied, so what the battle changes falls inside the feedback.
  run.change("chapter1", [](Value& chapter) {
    InteractionFeedback::begin(chapter, PlayerText::text(kBeaten), "defeat");
  });
  if (before["room_resolution"].text("type") == "battle") {
    const Value applied = apply_lost_battle(content, rng, run);
    if (!applied.flag("ok")) return applied;
  }
  Value exploration = run["chapter1"]["exploration"];
  exploration.set_all(
      {{"defeat_pending", true}, {"status", "defeat_pending"}, {"active_battle_session_id", ""}});
  // Two things are needed: the satchel among the prince's endpoint passives, and equipment in the
  // pending loot. The open question then keeps is_due false until it is answered.
  const bool may_save_one =
      run["chapter1"]["prince"]["endpoint_passive_ids"].contains(DESPERATE_SATCHEL_ID) &&
      !exploration["pending_loot"]["equipment_instances"].empty();
  if (may_save_one) {
    exploration.set("blocking_choice", satchel_choice(exploration, "desperate-satchel"));
  }
  run.set("battle_in_progress", nullptr);
  run.set("chapter1", "exploration", exploration);
  return may_save_one ? Object{{"ok", true}, {"defeat_choice_pending", true}}
                      : Object{{"ok", true}};
}

Value ExpeditionEndings::begin_stamina_exhaustion(const ContentDB& content, Value& run) {
  Value chapter = run["chapter1"];
  InteractionFeedback::begin(chapter, PlayerText::text(kExhausted), "stamina_exhausted");
  chapter.set("exploration", "stamina", "exhausted", true);
  const Value exploration = chapter["exploration"];
  // Unlike after a defeat, no satchel is needed to save a piece here; having found equipment is
  // enough.
  const bool can_save_one = !exploration["pending_loot"]["equipment_instances"].empty();
  if (can_save_one) {
    Value choice = satchel_choice(exploration, "stamina");
    // The choice has the same type as the one after a defeat, so this reason is what leads
    // choose_desperate_satchel to the right ending.
    choice.set("reason", "stamina_exhausted");
    chapter.set("exploration", "blocking_choice", choice);
  }
  run.set("chapter1", chapter);
  // With nothing to save, it ends at once. The chapter had to be stored first, because finalizing
  // reads it from the run.
  return can_save_one ? Object{{"ok", true}} : finalize_stamina_exhaustion(content, run, "");
}

Value ExpeditionEndings::choose_desperate_satchel(const ContentDB& content, Value& run,
                                                  const std::string& instance_id) {
  const Value exploration = run["chapter1"]["exploration"];
  if (!exploration.is_object()) return no_expedition(run);
  const Value choice = exploration["blocking_choice"];
  if (choice.text("type") != "desperate_satchel" ||
      !choice["candidate_ids"].contains(instance_id)) {
    return failure("satchel_choice_invalid", "equipment is not in the saved satchel candidates",
                   run);
  }
  return choice.text("reason") == "stamina_exhausted"
             ? finalize_stamina_exhaustion(content, run, instance_id)
             : finalize_defeat(content, run, instance_id);
}

bool ExpeditionEndings::is_due(const Value& exploration) {
  // A withdrawal goes ahead even with a choice open, while exhaustion and defeat wait until
  // blocking_choice is answered.
  return exploration.flag("withdrawal_pending") ||
         (!exploration["blocking_choice"].is_object() &&
          (exploration["stamina"].flag("exhausted") || exploration.flag("defeat_pending")));
}

// To be called only when is_due holds: without any marker the last branch would carry out a
// defeat. Exhaustion with no open choice goes before withdrawal, and withdrawal before defeat.
Value ExpeditionEndings::go_on(const ContentDB& content, Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  if (exploration["stamina"].flag("exhausted") && !exploration["blocking_choice"].is_object()) {
    return finalize_stamina_exhaustion(content, run, "");
  }
  return exploration.flag("withdrawal_pending") ? finalize_withdrawal(content, run)
                                                : finalize_defeat(content, run, "");
}

std::string ExpeditionEndings::rescue_description(int64_t day, bool day_ends) {
  // The day's number matters only when the day ends: a boundary day brings the pursuers, another
  // one just the night.
  const char* const evening = !day_ends                                  ? kDayGoesOn
                              : ChapterContext::BOUNDARIES.contains(day) ? kPursuersCome
                                                                         : kNightFalls;
  return PlayerText::text(kCarriedHome) + PlayerText::text(evening);
}

std::string ExpeditionEndings::defeat_description(const ContentDB& content,
                                                  const std::string& text_id,
                                                  const Value& chapter) {
  const std::string rescue =
      rescue_description(chapter.integer("day"), chapter.flag("pending_day_end"));
  // Without a text of its own, or with an empty one, the rescue is told alone; otherwise that text
  // comes first and the rescue follows on a new line.
  const std::string own = text_id.empty() ? "" : content.get_text(text_id);
  return own.empty() ? rescue : own + "\n" + rescue;
}
