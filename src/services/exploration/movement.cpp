/*
 * Previews a step between rooms and carries it out. Both ask the same floor graph and the same
 * blocking reason, but the preview only reports. A move is checked first, then paid for in
 * stamina, then noted in the history, and at last the target room is begun unless it is resolved
 * already. The work is done on copies of the chapter and the exploration, so a room that can't be
 * entered leaves the run's position as it was.
 */
#include "services/exploration/movement.h"

#include <algorithm>

#include "core/failure.h"
#include "core/sorted_ids.h"
#include "services/documents/chapter_context.h"
#include "services/documents/exploration_state.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/expedition_endings.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/no_expedition.h"
#include "services/floors/floor_queries.h"
#include "services/rooms/room_resolver.h"
#include "services/text/player_text.h"

namespace {

// What `blocking_reason` answers when nothing holds the prince up; every other answer is a reason
// to refuse.
constexpr char kFree[] = "exploration_active";

// Null means that he may go. The source is compared before the edge, so that a step chosen from an
// outdated position is called stale and not merely out of reach. Tiredness isn't asked about here,
// because move_to answers it by ending the expedition.
Value refuse_move(const Value& run, const std::string& target_id, const std::string& source_id) {
  const Value exploration = run["chapter1"]["exploration"];
  if (!exploration.is_object()) {
    return no_expedition(run);
  }
  if (exploration.text("current_room_instance_id") != source_id) {
    return failure("stale_confirmation", "current room changed before confirmation", run);
  }
  const Value graph = exploration["current_floor_graph"];
  if (!graph["nodes"].has(target_id) || !FloorQueries::_has_edge(graph, source_id, target_id)) {
    return failure("not_adjacent", "exploration movement is restricted to connected nodes", run);
  }
  const std::string reason = ExplorationState::blocking_reason(exploration);
  return reason == kFree ? Value() : failure("flow_blocked", reason, run);
}

// Takes the step; tells whether he has been there before.
void take_step(Value& exploration, const std::string& target_id, const std::string& source_id) {
  // Has to be asked before the id is added below, or no step would ever count as a first entry.
  const bool is_first = !exploration["discovered_node_ids"].contains(target_id);
  exploration.set("current_room_instance_id", target_id);
  if (is_first) {
    exploration.change("discovered_node_ids", [&](Value& ids) { SortedIds::add(ids, target_id); });
    exploration.set("last_player_text_id", "");
  }
  // The index is the length before the push, so the first step gets 0.
  exploration.push("movement_history", Object{{"index", exploration["movement_history"].size()},
                                              {"from", source_id},
                                              {"to", target_id},
                                              {"floor", exploration["current_floor"]},
                                              {"first_entry", is_first}});
}

}  // namespace

bool Movement::is_too_tired(const Value& exploration) {
  return StaminaRules::enabled(exploration) && exploration["stamina"].integer("current") <= 0;
}

Value Movement::preview_move(const Value& run, const std::string& target_id) {
  const Value exploration = run["chapter1"]["exploration"];
  if (!exploration.is_object()) {
    return no_expedition(run);
  }
  const Value graph = exploration["current_floor_graph"];
  const Value target = graph["nodes"][target_id];
  if (target.is_null()) return failure("unknown_room", "target room is absent", run);
  const std::string source_id = exploration.text("current_room_instance_id");
  const bool is_adjacent = FloorQueries::_has_edge(graph, source_id, target_id);
  const bool is_known = exploration["discovered_node_ids"].contains(target_id);
  const std::string reason = ExplorationState::blocking_reason(exploration);
  // The first obstacle that applies is the one shown: tiredness, then distance, then whatever
  // blocks the expedition. Only an empty obstacle makes the step enabled.
  const std::string obstacle = is_too_tired(exploration)
                                   ? PlayerText::text(exploration_texts::kTooTired)
                               : !is_adjacent    ? "not_adjacent"
                               : reason != kFree ? reason
                                                 : "";
  // An undiscovered room gives nothing away, and a discovered one that lacks the field is also
  // told as "unknown".
  const auto told = [&](const char* field) {
    return is_known ? target.text_or(field, "unknown") : "unknown";
  };
  return Object{{"ok", true},
                {"enabled", obstacle.empty()},
                {"adjacent", is_adjacent},
                {"source_room_instance_id", source_id},
                {"target_room_instance_id", target_id},
                {"room_kind", is_known ? target.text("room_kind") : "unknown"},
                {"danger", told("danger")},
                {"reward_category", told("reward_category")},
                {"discovered", is_known},
                {"disabled_reason", obstacle},
                {"document", run}};
}

Value Movement::move_to(const ContentDB& content, RngService& rng, Value& run,
                        const std::string& target_id, const std::string& source_id) {
  const Value refusal = refuse_move(run, target_id, source_id);
  if (!refusal.is_null()) return refusal;
  Value chapter = run["chapter1"];
  Value exploration = chapter["exploration"];
  if (StaminaRules::enabled(exploration)) {
    const Value stamina = exploration["stamina"];
    // The cost is 1 where none is given, and the rest never falls below 0: with 3 left and a cost
    // of 5 it becomes 0.
    const int64_t left =
        std::max<int64_t>(0, stamina.integer("current") - stamina.integer("move_cost", 1));
    exploration.set("stamina", "current", left);
    // Using up the last strength ends the expedition before the step is taken. With 1 left and a
    // cost of 1 he stays in the source room, and neither discovery nor history is written.
    if (left == 0) {
      run.set("chapter1", "exploration", exploration);
      return ExpeditionEndings::begin_stamina_exhaustion(content, run);
    }
  }
  take_step(exploration, target_id, source_id);
  chapter.set("exploration", exploration);
  // Going back to a resolved room still costs stamina and is noted in the history, but the room
  // isn't begun again.
  if (exploration["resolved_node_ids"].contains(target_id)) {
    run.set("chapter1", chapter);
    return Object{{"ok", true}, {"revisit", true}};
  }
  const Value entered = RoomResolver::begin(content, chapter, exploration,
                                            ChapterContext::domain(run), Object{}, &rng);
  if (!entered.flag("ok")) return entered;
  // The returned chapter replaces the local one, so the local `exploration` is out of date from
  // here on. That is why the state of the streams is written into the chapter.
  chapter = entered["chapter1"];
  chapter.set("exploration", "exploration_rng_state", rng.export_state());
  // The answer calls this part `chapter2` in any case; the run keeps it under the key that fits
  // its own chapter.
  if (entered.has("chapter2")) run.set(ChapterContext::domain_key(run), entered["chapter2"]);
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}
