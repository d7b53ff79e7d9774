/*
 * Plays an expedition by sending one command after another and reading the run that each answer
 * brings back. play holds the loop and clears receipts, step hands the state to a choice, a room
 * or the walk, and take finishes each command, logs it and notes unexpected failures in faults.
 * Refusals belong to the game: after many of them the code tries something else on the same run.
 * Where he has to pick, shuffled orders the candidates by the seed and the state of the trip, so
 * no dice are kept between steps.
 */
#include "commands/expedition_player.h"

#include <algorithm>

#include "core/finish.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/documents/interaction_feedback.h"
#include "services/exploration/stamina_supplies.h"
#include "services/floors/floor_queries.h"

namespace {

// The wilderness has no bottom.
constexpr int64_t kEnough = 6;

// Whether an answer tells the player what is in the way, and not that something is broken.
bool is_refusal(const Value& answer) {
  // A failure with a code that is not listed here lands in faults, so a new kind of refusal in the
  // services has to be added to this list.
  return Is::one_of(answer["code"],
                    {"search_used", "search_stamina", "search_unavailable", "ration_unavailable",
                     "withdraw_entry_only", "exit_unavailable", "exit_guard_unresolved",
                     "boss_gate", "dungeon_endpoint", "stamina_full", "insufficient_time",
                     "insufficient_gold", "dialogue_choice_unavailable"});
}

// What he still has to do before he may go down.
bool is_guard(const Value& exploration, const std::string& id) {
  // Both halves are needed: a room that guards the exit stops counting once it is among the
  // resolved ones.
  const Value graph = exploration["current_floor_graph"];
  return FloorQueries::exit_guard_ids(graph, exploration.text("exit_node_id")).contains(id) &&
         !exploration["resolved_node_ids"].contains(id);
}

// An option without an enabled field counts as open. An empty list makes try_any fail without
// sending a command.
Value ids_of(const Value& options) {
  Value ids = Value::array();
  for (const Value& option : options) {
    if (option.flag("enabled", true)) ids.push(option["id"]);
  }
  return ids;
}

// Has the shape of a failed answer, so the loop in play ends on it. It does not pass through take
// and so appears in neither steps nor faults.
Value refused_by_all(const std::string& what) {
  return Object{{"ok", false}, {"error", "nothing was accepted: " + what}};
}

}  // namespace

Value ExpeditionPlayer::play(const std::string& entry_id) {
  Value shown = take("snapshot", service.snapshot());
  // Tells a finished trip from one not yet begun. If the serial was 4 and later reads 5 with no
  // exploration open, a trip has ended since, and play returns instead of entering again.
  const int64_t serial = shown["chapter1"].integer("exploration_serial");
  for (int tries = 0; tries < 3000 && shown.flag("ok"); ++tries) {
    const Value run = shown["document"];
    // Asked before anything is sent, so play can stop with a receipt or a choice still open, and
    // at once if the condition already holds.
    if (until && until(run)) return shown;
    const Value chapter = run["chapter1"];
    const Value receipt = InteractionFeedback::pending(chapter);
    if (!receipt.empty()) {
      shown = take("acknowledge_result", world.acknowledge_result(receipt.text("id")));
    } else if (chapter["exploration"].is_object()) {
      shown = step(run);
    } else if (chapter.integer("exploration_serial") > serial || entry_id.empty() ||
               chapter.flag("explored_today")) {
      return shown;
    } else {
      shown = take("enter", service.enter(entry_id));
    }
  }
  // Running out of tries turns a view that is still ok into a failure, so a trip going in circles
  // cannot pass for a return home.
  return shown.flag("ok") ? refused_by_all("the trip has no end") : shown;
}

Value ExpeditionPlayer::step(const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  // The order counts: an open choice is answered even while a room is being resolved, and he walks
  // only when neither is there.
  if (exploration["blocking_choice"].is_object()) return answer_choice(run);
  if (exploration["room_resolution"].is_object()) return act_in_room(run);
  return walk(run);
}

Value ExpeditionPlayer::answer_choice(const Value& run) {
  const Value choice = run["chapter1"]["exploration"]["blocking_choice"];
  const std::string type = choice.text("type");
  const std::string id = choice.text("choice_id");
  // Drawn before the type is looked at; strength_warning and stamina_supply make no use of it.
  const std::string answer = shuffled(run, choice["candidate_ids"])[0].as_text();
  if (type == "level_up") return take(type, service.choose_level_up(answer));
  if (type == "hidden_passive") return take(type, service.choose_hidden_passive(id, answer));
  if (type == "artifact_end") return take(type, service.choose_endpoint_artifact(id, answer));
  if (type == "endpoint_passive") return take(type, service.choose_endpoint_passive(answer));
  if (type == "demon_contract") return take(type, service.choose_demon_contract(id, answer));
  if (type == "strength_warning") return take(type, service.acknowledge_strength_warning());
  if (type == "survivor_boon") return take(type, service.choose_survivor_boon(answer));
  if (type == "stamina_supply") {
    const Value used = take(type, service.choose_stamina_supply(id, true));
    if (used.flag("ok")) return used;
    // Remembered so that walk does not open the same supply again, only to have it refused and
    // declined once more. The set is not emptied between trips.
    declined_.insert(choice.text("room_id"));
    return take(type, service.choose_stamina_supply(id, false));
  }
  if (type == "desperate_satchel") return take(type, service.choose_desperate_satchel(answer));
  // A type not handled above ends the play with a failure that names it.
  return refused_by_all("the choice " + type);
}

Value ExpeditionPlayer::act_in_room(const Value& run) {
  const Value room = run["chapter1"]["exploration"]["room_resolution"];
  const std::string status = room.text("status");
  if (room.text("type") == "room_choice") {
    return try_any("choose_room_option", shuffled(run, ids_of(room["options"])),
                   &ExplorationService::choose_room_option);
  }
  if (status == "boss_continue") {
    // With a plan the empty object stands for an answer without ok, so no descent is sent and the
    // room is finished. Without one, finishing is what he does when the descent is refused.
    const Value down = has_plan_ ? Object{} : take("descend", service.descend());
    return down.flag("ok") ? down : take("finish_endpoint_room", service.finish_endpoint_room());
  }
  // Comes before the null check, since a resolved battle is not null either and would otherwise be
  // sent to recover_battle.
  if (run["battle_in_progress"].text("status") == "resolved") {
    return take("complete_battle_playback", service.complete_battle_playback());
  }
  return run["battle_in_progress"].is_null()
             ? take("start_room_battle", service.start_room_battle())
             : take("recover_battle", service.recover_battle());
}

Value ExpeditionPlayer::walk(const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  const std::string here = exploration.text("current_room_instance_id");
  // The plan turns back after kEnough floors: on floor 6 he still goes down, on floor 7 he heads
  // for the entry. Without a plan only the beaten boss counts.
  const bool is_done = exploration.flag("boss_defeated") ||
                       (has_plan_ && exploration.integer("current_floor") > kEnough);
  if (here == exploration.text("exit_node_id") && !is_done) {
    // What a floor hides lies behind its last rooms.
    const Value found =
        has_plan_ ? Object{} : take("search_current_room", service.search_current_room());
    // A search that succeeds ends the step. Only when it is refused, as with search_used, does the
    // descent get its turn.
    if (found.flag("ok")) return found;
    const Value down = take("descend", service.descend());
    // A refused descent, for instance with a guard still unresolved, is no end: he walks on from
    // here.
    if (down.flag("ok")) return down;
  }
  if (!has_plan_) {
    // One draw of eight decides on a side action: 0 to 4 each stand for one, 5 to 7 for plain
    // walking. An action that is refused or has nothing to work on mostly leads to walking too.
    const int64_t mood = shuffled(run, Value::array({0, 1, 2, 3, 4, 5, 6, 7}))[0].as_int();
    if (mood == 0) {
      const Value found = take("search_current_room", service.search_current_room());
      if (found.flag("ok")) return found;
    } else if (mood == 1) {
      const Value left = take("withdraw", service.withdraw());
      if (left.flag("ok")) return left;
    }
    const Value supplies = StaminaSupplies::available_supplies(exploration);
    if (mood == 2 && !supplies.empty() && !declined_.contains(supplies[0].as_text())) {
      return take("open_stamina_supply", service.open_stamina_supply(supplies[0].as_text()));
    }
    const Value found = exploration["pending_loot"]["equipment_instances"];
    if (mood == 3 && !found.empty()) {
      const Value worn = take("equip_item", service.equip_item(found[0].text("instance_id")));
      // Unlike the other actions, a success does not end the step: he puts the item on and still
      // moves in the same step. A failure is returned and thereby ends the play.
      if (!worn.flag("ok")) return worn;
    }
    if (mood == 4) {
      const Value eaten = take("use_dry_ration", service.use_dry_ration());
      if (eaten.flag("ok")) return eaten;
    }
  } else if (is_done && here == exploration.text("entry_node_id")) {
    // With a plan he goes home only from the entry, to which way_down leads him once he is done.
    return take("withdraw", service.withdraw());
  }
  const std::string target = way_down(exploration, is_done);
  if (has_plan_ && !target.empty()) return take("move_to", service.move_to(target, here));
  const Value graph = exploration["current_floor_graph"];
  const Value neighbours = FloorQueries::_build_adjacency(graph["nodes"], graph["edges"])[here];
  // Also the way out for a plan whose way_down found no next room: any neighbour, in shuffled
  // order.
  return take("move_to", service.move_to(shuffled(run, neighbours)[0].as_text(), here));
}

// The next room on the shortest way to a guard of the stairs, or to the stairs; after the boss, to
// the entry.
std::string ExpeditionPlayer::way_down(const Value& exploration, bool is_done) const {
  const Value graph = exploration["current_floor_graph"];
  const std::string here = exploration.text("current_room_instance_id");
  const Value adjacency = FloorQueries::_build_adjacency(graph["nodes"], graph["edges"]);
  std::string goal = exploration.text(is_done ? "entry_node_id" : "exit_node_id");
  for (const auto& [id, node] : graph["nodes"].members()) {
    const bool is_fight = Is::one_of(node["room_kind"], {"combat", "elite", "boss"});
    const bool is_open = !exploration["resolved_node_ids"].contains(id);
    // Up to three wins he seeks open fights as well as guards: with 2 wins a combat room is still
    // a goal, with 3 only a boss or a guard is.
    const bool wants_wins = exploration.integer("battle_wins") < 3 || node["room_kind"] == "boss";
    if (!is_done && is_open && (is_guard(exploration, id) || (is_fight && wants_wins))) {
      // Each match replaces the one before, so the last in the order of the nodes becomes the
      // goal, not the nearest.
      goal = id;
    }
  }
  const int64_t far = FloorQueries::_shortest_distance(here, goal, adjacency);
  for (const Value& next : adjacency[here]) {
    // A neighbour is on a shortest way if it is exactly one step nearer: from 4 steps away, one at
    // 3 is taken and one at 5 is not.
    if (FloorQueries::_shortest_distance(next.as_text(), goal, adjacency) == far - 1) {
      return next.as_text();
    }
  }
  return "";
}

Value ExpeditionPlayer::try_any(const std::string& command, const Value& ids,
                                Task<Value> (ExplorationService::*choose)(std::string)) {
  for (const Value& id : ids) {
    // The ids come in the caller's order and the first accepted one ends the search. A fault met
    // on the way stays noted even if a later id succeeds.
    const Value answer = take(command + " " + id.as_text(), (service.*choose)(id.as_text()));
    if (answer.flag("ok")) return answer;
  }
  return refused_by_all(command);
}

Value ExpeditionPlayer::take(const std::string& step, Task<Value> task) {
  steps.push_back(step);
  const Value answer = finish(std::move(task));
  // The answer goes back unchanged either way, so a caller can try something else while the fault
  // remains on record.
  if (!answer.flag("ok") && !is_refusal(answer)) {
    faults.push_back(step + ": " + answer.text("code") + answer.text("step") + " " +
                     answer.text("error"));
  }
  return answer;
}

// In an order of his own, which is another one at every step of the trip.
Value ExpeditionPlayer::shuffled(const Value& run, const Value& ids) const {
  const Value exploration = run["chapter1"]["exploration"];
  // Counts of moves and transactions, the xp and the first option's id name the moment: 3 moves, 5
  // transactions, 20 xp and "rest" give "player/3/5/20/rest".
  const std::string moment =
      "player/" + std::to_string(exploration["movement_history"].size()) + "/" +
      std::to_string(exploration["transaction_ids"].size()) + "/" +
      std::to_string(run["chapter1"]["prince"].integer("xp")) + "/" +
      TextFormat::lowercase(exploration["room_resolution"]["options"][0].text("id"));
  // The dice start afresh from seed and moment in each call, so asking twice about an unchanged
  // run with the same ids gives the same order. That is what makes a trip repeatable.
  Xoshiro128SS dice(RngService::derive_state_words(seed_, 1, RngService::STREAM_EVENT, moment));
  Value order = ids;
  dice.shuffle_in_place(order);
  return order;
}
