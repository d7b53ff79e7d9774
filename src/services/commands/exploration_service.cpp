/*
 * Carries out the player's commands on a dungeon expedition. Most go through act, which admits one
 * command at a time, refuses while a result is unseen, applies one rule to the run, and lets go_on
 * work off what has fallen due: an ending, a repair or the arrival on a floor. Battles need
 * several steps and go through fight and finish_battle instead; their outcome is settled only by
 * complete_battle_playback. snapshot uses the same go_on for a run that was left with something
 * still due.
 */
#include "services/commands/exploration_service.h"

#include <utility>

#include "core/failure.h"
#include "services/documents/interaction_feedback.h"
#include "services/exploration/descent.h"
#include "services/exploration/expedition_choices.h"
#include "services/exploration/expedition_endings.h"
#include "services/exploration/expedition_entry.h"
#include "services/exploration/exploration_screen.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/field_actions.h"
#include "services/exploration/floor_arrival.h"
#include "services/exploration/movement.h"
#include "services/exploration/no_expedition.h"
#include "services/exploration/older_expeditions.h"
#include "services/exploration/room_actions.h"
#include "services/exploration/room_battles.h"
#include "services/rooms/demon_contract_rules.h"
#include "services/rooms/room_resolver.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

using namespace exploration_texts;

namespace {

constexpr char kAnotherCommand[] = "another exploration command is still running";

// Null when the player has seen all results.
Value refuse_unseen(const Value& run) {
  // The refusal carries the run, so that the screen has the result that is still to be confirmed.
  return InteractionFeedback::pending(run["chapter1"]).empty()
             ? Value()
             : refusal("result_confirmation", kUnseenResult, run);
}

}  // namespace

bool ExplorationService::goes_on(const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  // take_up must know every condition listed here: it tests for endings and repairs and treats
  // whatever remains as an arrival. A new condition therefore needs its own case there.
  return OlderExpeditions::needs_repair(exploration) || ExpeditionEndings::is_due(exploration) ||
         FloorArrival::is_due(exploration);
}

Task<Value> ExplorationService::act(std::string busy_message, Rule rule) {
  // go_on stands inside alone, so no other command gets in between the change and what follows
  // from it.
  return alone(busy_message, go_on(change_run([=](Value& run) {
                 // Asked inside the rule, on the very run that is about to be changed, and not on
                 // a copy loaded earlier.
                 const Value refusal = refuse_unseen(run);
                 return refusal.is_null() ? rule(run) : refusal;
               })));
}

Task<Value> ExplorationService::act(std::string busy_message, DrawingRule rule) {
  // The same frame for rules that draw random numbers, which change_run supplies with the streams.
  return alone(busy_message, go_on(change_run([=](Value& run, RngService& rng) {
                 const Value refusal = refuse_unseen(run);
                 return refusal.is_null() ? rule(run, rng) : refusal;
               })));
}

Task<Value> ExplorationService::go_on(Task<Value> step) {
  Value done = co_await std::move(step);
  // A failure ends the loop. After a descent, for example, the arrival is due, one round brings it
  // about, and the next test finds nothing more to do.
  while (done.flag("ok") && goes_on(done["document"])) {
    const Value before = done["document"];
    done = co_await take_up(before);
    // A step that has changed nothing would be due again at once with the same outcome, and the
    // loop would never end.
    if (done["document"].same(before)) break;
  }
  co_return done;
}

Task<Value> ExplorationService::take_up(Value run) {
  const Value exploration = run["chapter1"]["exploration"];
  // The ending comes first. If an arrival is due as well, this round handles only the ending, and
  // go_on asks again with the new run.
  if (ExpeditionEndings::is_due(exploration)) {
    return change_run([this](Value& run) { return ExpeditionEndings::go_on(*content_, run); }, run);
  }
  // Both rules take the same arguments, so one can be picked here and called below. Arrival is the
  // remaining case, which holds only because go_on has asked goes_on before.
  const auto rule =
      OlderExpeditions::needs_repair(exploration) ? OlderExpeditions::repair : FloorArrival::arrive;
  return change_run([=, this](Value& run, RngService& rng) { return rule(*content_, rng, run); },
                    run);
}

Task<Value> ExplorationService::snapshot() {
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  // While another command is at work, or when nothing is due, the stored run is only shown and
  // nothing is saved.
  if (is_locked() || !goes_on(run)) co_return _response(run);
  // The empty change only gives go_on a successful first step. It is not handed the run loaded
  // above, which was read before alone was entered and may be out of date.
  co_return co_await alone(kAnotherCommand, go_on(change_run([](Value&) {
                             return Object{{"ok", true}};
                           })));
}

Task<Value> ExplorationService::list_entries() {
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  // Answers with the entries and the run alone, not with the whole screen model.
  co_return Object{{"ok", true},
                   {"entries", ExpeditionEntry::list(*content_, loaded["document"])},
                   {"document", loaded["document"]}};
}

Task<Value> ExplorationService::enter(std::string entry_id) {
  return act(kAnotherCommand, [=, this](Value& run, RngService& rng) {
    const Value entered = ExpeditionEntry::enter(*content_, rng, run, entry_id);
    // Asks within the same rule whether the floor can be reached, so that the entry fails as a
    // whole if it cannot. The arrival itself is a later step, made by go_on.
    return entered.flag("ok") ? FloorArrival::can_arrive(*content_, rng, run) : entered;
  });
}

Task<Value> ExplorationService::acknowledge_dungeon_stamina_intro() {
  return act(kAnotherCommand, Descent::acknowledge_dungeon_stamina_intro);
}

Task<Value> ExplorationService::acknowledge_strength_warning() {
  return act(kAnotherCommand, ExpeditionChoices::acknowledge_strength_warning);
}

Task<Value> ExplorationService::choose_survivor_boon(std::string option_id) {
  return act(kAnotherCommand,
             [=](Value& run) { return ExpeditionChoices::choose_survivor_boon(run, option_id); });
}

Task<Value> ExplorationService::preview_move(std::string target_room_instance_id) {
  const Value loaded = co_await _load_run();
  // Only computes from the loaded run; the move itself is made by move_to.
  co_return loaded.flag("ok") ? Movement::preview_move(loaded["document"], target_room_instance_id)
                              : loaded;
}

Task<Value> ExplorationService::move_to(std::string target_room_instance_id,
                                        std::string expected_source_room_instance_id) {
  return act(kAnotherCommand, [=, this](Value& run, RngService& rng) {
    return Movement::move_to(*content_, rng, run, target_room_instance_id,
                             expected_source_room_instance_id);
  });
}

Task<Value> ExplorationService::open_current_room() {
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  const Value exploration = run["chapter1"]["exploration"];
  // Without an expedition there is no current room to look up, so this has to come before
  // _current_room.
  if (!exploration.is_object()) co_return no_expedition(run);
  co_return with(_response(run), {{"current_room", RoomResolver::_current_room(exploration)}});
}

Task<Value> ExplorationService::choose_room_option(std::string option_id) {
  return act(kAnotherCommand, [=, this](Value& run, RngService& rng) {
    return RoomActions::choose_room_option(*content_, rng, run, option_id);
  });
}

Task<Value> ExplorationService::search_current_room() {
  return act(PlayerText::text(kStillBusy), [this](Value& run, RngService& rng) {
    return RoomActions::search_current_room(*content_, rng, run);
  });
}

Task<Value> ExplorationService::choose_hidden_passive(std::string choice_id,
                                                      std::string upgrade_id) {
  return act(PlayerText::text(kStillBusy), [=, this](Value& run) {
    return ExpeditionChoices::choose_hidden_passive(*content_, run, choice_id, upgrade_id);
  });
}

Task<Value> ExplorationService::start_room_battle() {
  // There is no go_on here: what falls due after the battle waits until the player has seen it and
  // complete_battle_playback settles it.
  return alone(kAnotherCommand, fight());
}

Task<Value> ExplorationService::fight() {
  const Value begun = co_await change_run([this](Value& run) {
    // This path does not go through act, so it has to ask about unseen results itself.
    const Value refusal = refuse_unseen(run);
    if (!refusal.is_null()) return refusal;
    // A broken talk is opened again instead of being fought, and then no battle starts.
    return RoomBattles::is_broken_talk(*content_, run) ? RoomActions::talk_again(*content_, run)
                                                       : RoomBattles::start(*content_, run);
  });
  // Refusals and a reopened talk come back without battle_started and are answered as they are;
  // only a battle that has started goes on to the request.
  if (!begun.has("battle_started")) co_return begun;
  const Value run = begun["document"];
  const Value asked = RoomBattles::_battle_request(*content_, run);
  if (!asked.flag("ok")) co_return asked;
  const Value fought = co_await fight_battle(run, asked["request"]);
  if (!fought.flag("ok")) co_return fought;
  // The screen model is built from the run after the fight. It does not contain the battle's id,
  // which is therefore taken from the starting step.
  co_return with(_response(fought["document"]),
                 {{"battle_started", true}, {"battle_id", begun["battle_id"]}});
}

Task<Value> ExplorationService::recover_battle() {
  return alone(kAnotherCommand, finish_battle());
}

Task<Value> ExplorationService::finish_battle() {
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  if (!run["chapter1"]["exploration"].is_object()) co_return no_expedition(run);
  // Calls fight and not start_room_battle, because recover_battle has already entered alone, and a
  // second entry would meet its own command.
  if (RoomBattles::was_interrupted(run)) co_return co_await fight();
  // Without a request fight_battle goes by the battle that the run holds. The answer says
  // battle_recovered in place of battle_started.
  const Value fought = co_await fight_battle(run);
  if (!fought.flag("ok")) co_return fought;
  co_return with(_response(fought["document"]), {{"battle_recovered", true}});
}

Task<Value> ExplorationService::complete_battle_playback() {
  // The outcome reaches the run only here, after the playback. Since this goes through act, an
  // ending or arrival that comes of it follows within the same command.
  return act(kAnotherCommand, [this](Value& run, RngService& rng) {
    return RoomBattles::settle(*content_, rng, run);
  });
}

Task<Value> ExplorationService::abandon_room_battle() {
  // There is no way to succeed: an unseen result is refused first, and otherwise the battle itself
  // is the reason. Both refusals carry the run.
  return act(PlayerText::text(kStillBusy),
             [](Value& run) { return refusal("room_committed", kNoWayRoundBattle, run); });
}

Task<Value> ExplorationService::choose_level_up(std::string upgrade_id) {
  return act(kAnotherCommand, [=, this](Value& run, RngService& rng) {
    return ExpeditionChoices::choose_level_up(*content_, rng, run, upgrade_id);
  });
}

Task<Value> ExplorationService::choose_endpoint_artifact(std::string choice_id,
                                                         std::string artifact_id) {
  return act("another command is running", [=, this](Value& run) {
    return ExpeditionChoices::choose_endpoint_artifact(*content_, run, choice_id, artifact_id);
  });
}

Task<Value> ExplorationService::choose_endpoint_passive(std::string upgrade_id) {
  return act(kAnotherCommand, [=, this](Value& run, RngService& rng) {
    return ExpeditionChoices::choose_endpoint_passive(*content_, rng, run, upgrade_id);
  });
}

Task<Value> ExplorationService::choose_demon_contract(std::string choice_id,
                                                      std::string selected_id) {
  return act(PlayerText::text(kStillBusy), [=, this](Value& run) {
    // The contract rules work on the chapter alone and return a new one, so the run is changed
    // only once the contract is accepted.
    const Value accepted =
        DemonContractRules::accept(*content_, run["chapter1"], choice_id, selected_id);
    if (!accepted.flag("ok")) return accepted;
    run.set("chapter1", accepted["chapter1"]);
    // The explicit Value is needed because the lambda's return type is deduced, and both returns
    // must have the same type.
    return Value(Object{{"ok", true}});
  });
}

Task<Value> ExplorationService::finish_endpoint_room() {
  return act(PlayerText::text(kStillBusy), Descent::finish_endpoint_room);
}

Task<Value> ExplorationService::descend() {
  return act(kAnotherCommand, [this](Value& run, RngService& rng) {
    const Value left = Descent::descend(*content_, run);
    // The same test as in enter: leaving the floor counts only if the next one can be reached, and
    // the arrival is made afterwards by go_on.
    return left.flag("ok") ? FloorArrival::can_arrive(*content_, rng, run) : left;
  });
}

Task<Value> ExplorationService::withdraw(std::string offering_id) {
  return act(kAnotherCommand, [=, this](Value& run) {
    return ExpeditionEndings::withdraw(*content_, run, offering_id);
  });
}

Task<Value> ExplorationService::defeat() {
  return act(kAnotherCommand, [this](Value& run, RngService& rng) {
    // This is only the beginning of the defeat. If it leaves an ending due, go_on carries that on
    // before the command answers.
    return ExpeditionEndings::begin_defeat(*content_, rng, run);
  });
}

Task<Value> ExplorationService::choose_desperate_satchel(std::string equipment_instance_id) {
  return act(kAnotherCommand, [=, this](Value& run) {
    return ExpeditionEndings::choose_desperate_satchel(*content_, run, equipment_instance_id);
  });
}

Task<Value> ExplorationService::set_equipped_skills(Value skill_ids) {
  return act(kAnotherCommand,
             [=](Value& run) { return FieldActions::set_equipped_skills(run, skill_ids); });
}

Task<Value> ExplorationService::equip_item(std::string equipment_instance_id) {
  return act(kAnotherCommand, [=, this](Value& run) {
    return FieldActions::equip_item(*content_, run, equipment_instance_id);
  });
}

Task<Value> ExplorationService::prepare_expedition_skill(std::string skill_id) {
  return act(kAnotherCommand,
             [=](Value& run) { return FieldActions::prepare_expedition_skill(run, skill_id); });
}

Task<Value> ExplorationService::set_battle_formation(Value, bool) {
  // Both arguments are ignored, and the run is not loaded, so this refusal carries no document.
  co_return refusal("formation_base_only", kFormationAtBase);
}

Task<Value> ExplorationService::open_stamina_supply(std::string room_id) {
  return act(PlayerText::text(kStillBusy),
             [=](Value& run) { return FieldActions::open_stamina_supply(run, room_id); });
}

Task<Value> ExplorationService::choose_stamina_supply(std::string choice_id, bool accept) {
  return act(PlayerText::text(kStillBusy), [=, this](Value& run, RngService& rng) {
    return FieldActions::choose_stamina_supply(*content_, rng, run, choice_id, accept);
  });
}

Task<Value> ExplorationService::use_dry_ration() {
  return act(PlayerText::text(kStillBusy), FieldActions::use_dry_ration);
}

Value ExplorationService::open_run(Value run) const {
  // Works on its own copy of the run and saves nothing; the changes are only in the document it
  // returns. A run without an expedition goes back as it came.
  if (run["chapter1"]["exploration"].is_object()) {
    // Writes the run's id into the expedition, replacing any id that was there, so that the two
    // agree in the returned document.
    run.set("chapter1", "exploration", "source_run_id", run["run_id"]);
    run.change("chapter1",
               [this](Value& chapter) { OlderExpeditions::refresh_merchant(*content_, chapter); });
  }
  return Object{{"ok", true}, {"document", run}};
}

Value ExplorationService::_response(const Value& run) const {
  // The entries are listed afresh from the same run for each answer, so they fit the state that
  // the screen shows.
  return ExplorationScreen::model(run, ExpeditionEntry::list(*content_, run));
}
