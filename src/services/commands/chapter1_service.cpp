/*
 * Carries out the player's commands in the world above the dungeons: it gets the run, hands the
 * change to a rule from another service, and answers with the screen model that _response builds.
 * A command that brings more along is a chain of steps, each working on the document the previous
 * one returned. Many chains end in _finalize_day_if_ready, which sees to levels first and then to
 * the end of the day. take_up reads from the run itself where an interrupted chain has to go on,
 * so the steps must leave their progress in the run and not in memory.
 */
#include "services/commands/chapter1_service.h"

#include "core/failure.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/rooms/event_resolver.h"
#include "services/saves/profile_save_service.h"
#include "services/stories/beggar_quest_rules.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"
#include "services/world/acknowledgement.h"
#include "services/world/day_end.h"
#include "services/world/equipment_sale.h"
#include "services/world/event_choices.h"
#include "services/world/loadout.h"
#include "services/world/location_service.h"
#include "services/world/map_service.h"
#include "services/world/quest_visits.h"
#include "services/world/service_visit.h"
#include "services/world/speaker_talks.h"
#include "services/world/tactics_table.h"
#include "services/world/travel.h"
#include "services/world/world_battles.h"
#include "services/world/world_growth.h"
#include "services/world/world_talks.h"

namespace {

// These are text keys, not sentences. The busy messages go through PlayerText::text at each call,
// while kLostDice is handed to refusal as it is.
constexpr char kStillBusy[] = "text_code_service_chapter1_service_6b03e2ce6850";
constexpr char kStillChoosing[] = "text_code_service_chapter1_service_429bdfaab384";
constexpr char kLostDice[] = "text_code_service_chapter1_service_fed963dbdbef";
constexpr char kStillWithDragon[] = "text_code_service_chapter1_service_d00151a39db9";
// This one is plain text and goes to alone directly, without the lookup that the keys above need.
constexpr char kAnotherCommand[] = "another interaction is still running";

// Whether the beggars' places are still to be drawn.
bool awaits_beggars(const Value& run) {
  // The quest key among the flags stops a second draw. While a battle is stored or something
  // blocks the chapter, the draw is put off: take_up goes on without it, and a later call asks
  // again.
  const Value chapter = run["chapter1"];
  return !chapter["flags"].has(BeggarQuestRules::QUEST_KEY) &&
         run["battle_in_progress"].is_null() && Chapter1State::blocking_reason(chapter).empty();
}

Value draw_beggars(Value& run, RngService& rng) {
  const Value drawn = BeggarQuestRules::initialize(run["chapter1"], run["run_id"].to_text(), rng);
  // A failed draw leaves before the run or the streams are touched.
  if (!drawn.flag("ok")) return drawn;
  run.set("chapter1", drawn["chapter1"]);
  // rng_after is the state of the streams after the draw. Taking it over lets whatever is drawn
  // next follow on from the beggars instead of starting from the earlier state.
  rng.import_state(drawn["rng_after"]);
  return Object{{"ok", true}};
}

// Lets somebody come up to the prince. The streams stay where they were.
Value begin_talk(const ContentDB& content, std::optional<RngService> rng, Value& run) {
  // Empty when the streams could not be restored from the run; this has to be caught before the
  // dereference below.
  if (!rng) return refusal("rng_restore", kLostDice);
  // rng is this function's own copy and is not handed back, which is why take_up wraps this in a
  // rule without an RngService parameter. The step is ok even if nobody comes, so the caller has
  // to look for an open dialogue.
  WorldTalks::begin(content, *rng, run, Value::array({"chapter_start", "day_start"}));
  return Object{{"ok", true}};
}

// What is offered where the prince is, and what is in the way of it.
Value services_at_location(const ContentDB& content, const Value& run) {
  const Value chapter = run["chapter1"];
  const Value domain = ChapterContext::domain(run);
  Value services = Value::array();
  for (const Value& service : content.get_definitions("services")) {
    // Services of other places are left out. Those of this place are all listed, whatever
    // availability says of them.
    if (service["location_id"] != chapter["location_id"]) continue;
    services.push(LocationService::availability(content, chapter, service.text("id"), domain));
  }
  return services;
}

}  // namespace

Task<Value> Chapter1Service::snapshot() {
  // Taking up can change and save the run, which would cut into the chain of a command that is
  // still at work. In that case the stored run is only shown.
  if (!is_locked()) co_return co_await take_up();
  const Value loaded = co_await _load_run();
  co_return loaded.flag("ok") ? _response(loaded["document"]) : loaded;
}

Task<Value> Chapter1Service::take_up() {
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  // The draw is a step of its own before anything else is taken up. What follows gets the document
  // of that step, since the run loaded above does not have the beggars yet.
  if (!awaits_beggars(run)) co_return co_await take_up(run);
  const Value drawn = co_await take_step(draw_beggars, run);
  co_return drawn.flag("ok") ? co_await take_up(drawn["document"]) : drawn;
}

// Goes on where an earlier command has stopped, or with what this moment brings by itself.
Task<Value> Chapter1Service::take_up(Value run) {
  // The first check that applies decides the answer, so their order is the order of events: intro,
  // talk, arrival, chosen event, then levels and evening.
  const Value chapter = run["chapter1"];
  // A missing flag counts as seen, so only a first-chapter run that says false stops here. Nothing
  // below begins until complete_intro has set it.
  if (ChapterContext::active_chapter(run) == 1 && !chapter.flag("intro_seen", true)) {
    co_return _response(run);
  }
  if (WorldTalks::may_begin(run)) {
    const Value begun = co_await take_step(
        [this](Value& run) { return begin_talk(*content_, _rng_from_run(run), run); }, run);
    // A failure or an opened dialogue ends the chain here. If nobody has come up, the checks below
    // have their turn.
    if (!begun.flag("ok") || ChapterContext::has_open_dialogue(begun["document"])) {
      co_return answer_of(begun);
    }
  }
  // Picks up a move that was saved without its arrival. _begin_arrival looks after levels and the
  // evening itself, so the checks below are not skipped for good.
  if (chapter.flag("arrival_resolution_pending")) co_return co_await _begin_arrival(run);
  // The second half of take_event_option, for a run that was saved between the choice and its
  // resolution.
  if (EventChoices::is_unresolved(chapter)) co_return co_await _resolve_non_battle_choice(run);
  // These are the conditions that _finalize_day_if_ready acts on. Calling it without them would
  // change nothing in the run, but could add day_end_waiting_for_event to a plain snapshot.
  if (WorldGrowth::_world_growth_ready(chapter) || DayEnd::is_due(run)) {
    co_return co_await _finalize_day_if_ready(run);
  }
  co_return _response(run);
}

Task<Value> Chapter1Service::complete_intro() {
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  // Makes a repeated call harmless: once the intro is seen, or if the run has no such flag,
  // neither the profile nor the run is written.
  if (run["chapter1"].flag("intro_seen", true)) co_return _response(run);
  // The profile first: whatever happens to the run now, it will not tell its beginning twice.
  const Value noted = co_await note_intro_in_profile(run["run_id"]);
  // If the profile could not be written, the run keeps its unseen intro and the command can be
  // given again.
  if (!noted.flag("ok")) co_return noted;
  co_return co_await change_run(
      [](Value& run) {
        run.set("chapter1", "intro_seen", true);
        return Object{{"ok", true}};
      },
      run);
}

Task<Value> Chapter1Service::note_intro_in_profile(Value run_id) {
  // Only a profile has the meta document. With another save service the cast gives null, and
  // having nothing to note counts as success so that complete_intro can go on.
  if (!dynamic_cast<ProfileSaveService*>(save_service_)) co_return Object{{"ok", true}};
  const Value loaded = co_await save_service_->load("meta");
  if (!loaded.flag("ok")) co_return loaded;
  Value meta = loaded["document"];
  // There is room for one run id here, so the intro of a later run replaces the note of the
  // earlier one.
  meta.set("cycle", "intro_seen_run_id", run_id.to_text());
  // The revision goes up by one with the note, for example from 4 to 5, and both are saved
  // together.
  meta.set("cycle", "revision", meta["cycle"].integer("revision") + 1);
  co_return co_await save_service_->save("meta", meta);
}

Task<Value> Chapter1Service::acknowledge_guild_fee_notice() {
  return alone(kAnotherCommand, change_run(Acknowledgement::acknowledge_guild_fee_notice));
}

Task<Value> Chapter1Service::acknowledge_result(std::string receipt_id, bool leave_dialogue) {
  return alone(PlayerText::text(kStillBusy), put_result_away(receipt_id, leave_dialogue));
}

Task<Value> Chapter1Service::put_result_away(std::string receipt_id, bool leave_dialogue) {
  // The run is loaded here, and not left to the step, because its day is needed afterwards for
  // comparison.
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  const Value answer = co_await take_step(
      [=, this](Value& run) {
        return Acknowledgement::acknowledge_result(*content_, run, receipt_id, leave_dialogue);
      },
      run);
  // Putting a result away can bring a new day. If the day was 3 before and is still 3, the step's
  // own answer will do; if it is 4 now, the new day has to be taken up as well.
  if (!answer.flag("ok") || answer["document"]["chapter1"]["day"] == run["chapter1"]["day"]) {
    co_return answer_of(answer);
  }
  // take_up builds its answer afresh and knows nothing of the acknowledgement, so the two values
  // that tell the screen where to return are carried over from the step.
  co_return with(co_await take_up(),
                 {{"continuation", answer["continuation"]}, {"return_npc", answer["return_npc"]}});
}

Task<Value> Chapter1Service::next_day() {
  const Value ended = co_await take_step(DayEnd::next_day);
  // take_up loads the saved run again and goes through the checks for the new day, such as
  // somebody waiting to talk.
  co_return ended.flag("ok") ? co_await take_up() : ended;
}

// Levels come first, then the receipt of what has brought them, and last the evening.
Task<Value> Chapter1Service::_finalize_day_if_ready(Value run) {
  const Value chapter = run["chapter1"];
  // An open dialogue holds the levels back, but not the check of the evening below. After raising,
  // the answer goes out at once, and choose_world_level_up comes back here for what is left.
  if (!ChapterContext::has_open_dialogue(run) && WorldGrowth::_world_growth_ready(chapter)) {
    co_return co_await change_run(
        [this](Value& run, RngService& rng) { return WorldGrowth::raise(*content_, rng, run); },
        run);
  }
  if (DayEnd::is_due(run)) {
    // The ended day is saved before take_up looks at what the next one brings. The two functions
    // can call each other in turn, until no check applies or the player has to act.
    const Value ended = co_await take_step(DayEnd::finalize, run);
    co_return ended.flag("ok") ? co_await take_up() : ended;
  }
  // The day is to end, but an event is still open. The extra flag tells the screen why the evening
  // has not come.
  const bool event_waits =
      chapter.flag("pending_day_end") && Chapter1State::has_unresolved_event(chapter);
  co_return event_waits ? with(_response(run), {{"day_end_waiting_for_event", true}})
                        : _response(run);
}

Task<Value> Chapter1Service::choose_world_level_up(std::string upgrade_id) {
  const Value chosen = co_await change_run([=, this](Value& run, RngService& rng) {
    return WorldGrowth::choose_world_level_up(*content_, rng, run, upgrade_id);
  });
  // Another level or a postponed evening may be waiting behind this choice, so the checks run
  // again on the run just saved.
  co_return chosen.flag("ok") ? co_await _finalize_day_if_ready(chosen["document"]) : chosen;
}

Task<Value> Chapter1Service::preview_move(std::string target_map_id) {
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  // Only computes and saves nothing. The source and the cost shown to the player are to come back
  // through confirm_move.
  Value move = MapService::preview_move(*content_, loaded["document"]["chapter1"], target_map_id);
  move.set("document", loaded["document"]);
  co_return move;
}

Task<Value> Chapter1Service::move_to(std::string) {
  // Fails without loading the run, so this answer carries no document.
  co_return failure("confirmation_required",
                    "movement requires a preview followed by confirm_move");
}

Task<Value> Chapter1Service::confirm_move(std::string target_map_id,
                                          std::string expected_source_map_id,
                                          int64_t expected_time_cost) {
  const Value moved = co_await take_step([=, this](Value& run) {
    // Source and cost are passed on as the caller expects them, not worked out afresh here, so
    // that Travel has the expectation beside the current run.
    return Travel::confirm_move(*content_, run, target_map_id, expected_source_map_id,
                                expected_time_cost);
  });
  // The move is a saved step before the arrival begins. A run left between the two is picked up by
  // take_up through arrival_resolution_pending.
  co_return moved.flag("ok") ? co_await _begin_arrival(moved["document"]) : moved;
}

// An event that meets the prince keeps the evening waiting.
Task<Value> Chapter1Service::_begin_arrival(Value run) {
  const Value arrived = co_await take_step(
      [this](Value& run, RngService& rng) { return Travel::arrive(*content_, rng, run); }, run);
  // An arrival_status means that the arrival has its own answer for the player, so neither levels
  // nor the evening follow now.
  if (!arrived.flag("ok") || arrived.has("arrival_status")) co_return answer_of(arrived);
  const Value answer = co_await _finalize_day_if_ready(arrived["document"]);
  // The answer is built anew by _finalize_day_if_ready and lacks the wish of the arrival step to
  // open the panel, so it is added again.
  co_return arrived.has("open_location_panel") ? with(answer, {{"open_location_panel", true}})
                                               : answer;
}

Task<Value> Chapter1Service::open_location_panel() {
  return change_run(Travel::open_location_panel);
}

Task<Value> Chapter1Service::close_location_panel() {
  return change_run(Travel::close_location_panel);
}

Task<Value> Chapter1Service::start_side_quest(std::string event_id) {
  // This function is no coroutine, so its parameters are gone once it has returned, while the task
  // may still need them. The rule therefore captures copies, and the same holds for the similar
  // commands below.
  return change_run([=, this](Value& run, RngService& rng) {
    return EventChoices::start_side_quest(*content_, rng, run, event_id);
  });
}

Task<Value> Chapter1Service::close_current_event() {
  return change_run([](Value& run) {
    // Both branches fail and leave the run alone. The rule is there to get the current run, which
    // goes into either failure for the screen.
    return Chapter1State::has_unresolved_event(run["chapter1"])
               ? failure("presented_event_must_resolve",
                         "a presented event must be completed through a legal option", run)
               : failure("event_missing", "no event is open", run);
  });
}

Task<Value> Chapter1Service::choose_event_option(std::string option_id) {
  return alone(PlayerText::text(kStillChoosing), take_event_option(option_id));
}

Task<Value> Chapter1Service::take_event_option(std::string option_id) {
  const Value chosen = co_await take_step([=, this](Value& run, RngService& rng) {
    return EventChoices::choose_event_option(*content_, rng, run, option_id);
  });
  if (!chosen.flag("ok")) co_return chosen;
  const Value run = chosen["document"];
  // A choice that leads to a fight leaves a pending battle in the run. Without one the event is
  // resolved at once, and in both cases the choice itself is already saved.
  const Value battle = WorldBattles::pending(run);
  co_return battle.empty() ? co_await _resolve_non_battle_choice(run)
                           : co_await _start_battle(run, battle);
}

Task<Value> Chapter1Service::_resolve_non_battle_choice(Value run) {
  const Value resolved =
      co_await take_step([this](Value& run) { return EventChoices::resolve(*content_, run); }, run);
  if (!resolved.flag("ok")) co_return resolved;
  // The event is settled before levels and the evening are looked at, since an unresolved event
  // would hold the day open.
  co_return with(co_await _finalize_day_if_ready(resolved["document"]),
                 {{"open_location_panel", true}});
}

Task<Value> Chapter1Service::_start_battle(Value run, Value battle) {
  // The request is made before anything is fought, so a failure here leaves the battle pending in
  // the run.
  const Value asked = WorldBattles::request(*content_, run, battle);
  if (!asked.flag("ok")) co_return asked;
  // The mode only selects the status: "pursuer" gives pursuer_battle_resolved, and other modes
  // give battle_resolved_pending_event. The outcome is applied later, by complete_event_battle or
  // complete_pursuer.
  const bool is_pursuer = battle.text("mode") == "pursuer";
  co_return with(co_await fight_battle(run, asked["request"]),
                 {{"phase4_status",
                   is_pursuer ? "pursuer_battle_resolved" : "battle_resolved_pending_event"}});
}

Task<Value> Chapter1Service::recover_pending_event_battle() {
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  const Value battle = WorldBattles::pending(run);
  if (battle.empty()) {
    co_return failure("battle_context_missing", "no pending event battle exists", run);
  }
  // This has to come before the two cases below, or a broken battle would be started or continued
  // instead of taken back.
  if (WorldTalks::has_broken_battle(*content_, run)) {
    co_return co_await change_run(WorldTalks::take_back, run);
  }
  // The battle is named but was not begun, so it starts with a fresh request. Otherwise
  // fight_battle gets no request and goes by what the run holds.
  if (run["battle_in_progress"].is_null()) co_return co_await _start_battle(run, battle);
  co_return with(co_await fight_battle(run), {{"phase4_status", "battle_resolved_pending_event"}});
}

Task<Value> Chapter1Service::retry_failed_battle() {
  const Value prepared = co_await take_step(WorldBattles::prepare_again);
  // The preparation is saved first; the recovery then loads the run and decides by itself whether
  // to start or to continue.
  co_return prepared.flag("ok") ? co_await recover_pending_event_battle() : prepared;
}

Task<Value> Chapter1Service::complete_event_battle() {
  const Value settled = co_await take_step(
      [this](Value& run) { return WorldBattles::complete_event_battle(*content_, run); });
  // Levels and the evening have waited while the player watched the battle, and they follow once
  // its outcome is in the run.
  co_return settled.flag("ok") ? co_await _finalize_day_if_ready(settled["document"]) : settled;
}

Task<Value> Chapter1Service::open_dialogue(std::string speaker_id) {
  return change_run(
      [=, this](Value& run) { return SpeakerTalks::open_dialogue(*content_, run, speaker_id); });
}

Task<Value> Chapter1Service::advance_dialogue(std::string speaker_id, std::string node_id,
                                              std::string choice_id) {
  return change_run([=, this](Value& run, RngService& rng) {
    return SpeakerTalks::advance_dialogue(*content_, rng, run, speaker_id, node_id, choice_id);
  });
}

Task<Value> Chapter1Service::open_chapter2_dialogue(std::string root_id) {
  return change_run([=, this](Value& run) {
    return WorldTalks::open_chapter2_dialogue(*content_, run, root_id);
  });
}

Task<Value> Chapter1Service::advance_chapter2_dialogue(std::string choice_id) {
  // Unlike advance_dialogue this is only the first step, because an answer in these talks can lead
  // to a battle or to the evening.
  const Value answered = co_await take_step([=, this](Value& run, RngService& rng) {
    return WorldTalks::advance_chapter2_dialogue(*content_, rng, run, choice_id);
  });
  if (!answered.flag("ok")) co_return answered;
  const Value run = answered["document"];
  const Value battle = WorldBattles::pending(run);
  // A battle goes first and answers in its own form, without ui_action.
  if (!battle.empty()) co_return co_await _start_battle(run, battle);
  co_return with(co_await _finalize_day_if_ready(run), {{"ui_action", answered["ui_action"]}});
}

Task<Value> Chapter1Service::donate_beggar(std::string beggar_id) {
  return alone(kAnotherCommand,
               change_run([=](Value& run) { return QuestVisits::donate_beggar(run, beggar_id); }));
}

// The common frame for the dragon commands that consist of a single change without random draws.
// The guardian needs face_guardian instead, because a battle follows the change.
Task<Value> Chapter1Service::visit_dragon(Rule rule) {
  return alone(PlayerText::text(kStillWithDragon), change_run(std::move(rule)));
}

Task<Value> Chapter1Service::answer_dragon_help(bool accept) {
  return visit_dragon([=](Value& run) { return QuestVisits::answer_dragon_help(run, accept); });
}

Task<Value> Chapter1Service::enter_dragon_valley() {
  return visit_dragon(QuestVisits::enter_dragon_valley);
}

Task<Value> Chapter1Service::leave_dragon_valley() {
  return visit_dragon(QuestVisits::leave_dragon_valley);
}

Task<Value> Chapter1Service::offer_dragon_relics(std::string operation_id) {
  return visit_dragon([=, this](Value& run) {
    return QuestVisits::offer_dragon_relics(*content_, run, operation_id);
  });
}

Task<Value> Chapter1Service::start_dragon_guardian() {
  return alone(PlayerText::text(kStillWithDragon), face_guardian());
}

Task<Value> Chapter1Service::face_guardian() {
  const Value faced = co_await take_step(QuestVisits::start_dragon_guardian);
  if (!faced.flag("ok")) co_return faced;
  const Value run = faced["document"];
  // Relies on the step before it: when start_dragon_guardian succeeds, a pending battle is
  // expected in the run, so it is passed on without a test for empty.
  co_return co_await _start_battle(run, WorldBattles::pending(run));
}

Task<Value> Chapter1Service::use_service(std::string service_id, std::string option_id) {
  return alone(PlayerText::text(kStillChoosing), visit_service(service_id, option_id));
}

Task<Value> Chapter1Service::visit_service(std::string service_id, std::string option_id) {
  const Value used = co_await take_step([=, this](Value& run, RngService& rng) {
    return ServiceVisit::use_service(*content_, rng, run, service_id, option_id);
  });
  // A visit can use up the day's time, so the evening is checked on the run as the visit left it.
  co_return used.flag("ok") ? co_await _finalize_day_if_ready(used["document"]) : used;
}

Task<Value> Chapter1Service::sell_equipment(std::string instance_id) {
  return alone(PlayerText::text(kStillBusy), change_run([=](Value& run) {
                 return EquipmentSale::sell_equipment(run, instance_id);
               }));
}

Task<Value> Chapter1Service::sell_equipment_batch(Value instance_ids) {
  // The whole list goes to one rule and is a single change, not one change for each item.
  return alone(PlayerText::text(kStillBusy), change_run([=, this](Value& run) {
                 return EquipmentSale::sell_equipment_batch(*content_, run, instance_ids);
               }));
}

Task<Value> Chapter1Service::switch_partner(std::string partner_id) {
  return change_run([=](Value& run) { return TacticsTable::switch_partner(run, partner_id); });
}

Task<Value> Chapter1Service::save_default_formation(Value formation) {
  return change_run(
      [=](Value& run) { return TacticsTable::save_default_formation(run, formation); });
}

Task<Value> Chapter1Service::equip_item(std::string instance_id) {
  return change_run(
      [=, this](Value& run) { return Loadout::equip_item(*content_, run, instance_id); });
}

Task<Value> Chapter1Service::set_equipped_skills(Value ids) {
  return change_run([=](Value& run) { return Loadout::set_equipped_skills(run, ids); });
}

// Everything is worked out from the run it is given, so callers must pass the document of their
// latest step. An older one would offer moves and services that no longer hold.
Value Chapter1Service::_response(const Value& run) const {
  const Value chapter = run["chapter1"];
  return Object{{"ok", true},
                {"document", run},
                {"chapter1", chapter},
                {"moves", MapService::list_destinations(*content_, chapter)},
                {"map_graph", MapService::graph_model(*content_, chapter)},
                {"side_quests", EventResolver::list_available_side_quests(*content_, chapter)},
                {"services", services_at_location(*content_, run)},
                {"beggars",
                 BeggarQuestRules::preview(chapter, run["run_id"].to_text())["beggars"].as_array()},
                {"dragon_quest", DragonQuestRules::preview(chapter, run["run_id"].to_text())}};
}
