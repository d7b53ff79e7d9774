/*
 * Plays the days of a chapter one command at a time. play_to takes a snapshot and hands it to
 * step, which picks a single command from what it sees there; take logs the command, waits for its
 * answer and shows it to look. That answer is the view from which the next command is picked, so
 * no plan is kept between steps and a refusal ends the play.
 */
#include "commands/day_player.h"

#include <algorithm>

#include "core/finish.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/rooms/event_resolver.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

// The way round the places of each chapter.
const std::vector<std::string> kRings[] = {
    {"map_ch1_temporary_base", "map_ch1_refugee_settlement", "map_ch1_adventurer_guild",
     "map_ch1_wilderness_depths"},
    {"map_ch2_relay", "map_ch2_town", "map_ch2_guild", "map_ch2_warehouse", "map_ch2_pass"},
    {"map_ch3_hideout", "map_ch3_market", "map_ch3_guild", "map_ch3_depot", "map_ch3_orphanage",
     "map_ch3_gate"}};

// The ring closes on itself: from map_ch1_wilderness_depths, at index 3 of 4, (3 + 1) % 4 gives 0,
// the temporary base. A place in none of the rings gives an empty string.
std::string next_place(const std::string& place) {
  for (const auto& ring : kRings) {
    const auto here = std::ranges::find(ring, place);
    if (here != ring.end()) return ring[(here - ring.begin() + 1) % ring.size()];
  }
  return "";
}

}  // namespace

Value DayPlayer::play_to(int64_t day) {
  Value world = take("snapshot", "", service.snapshot());
  // The limit counts commands, not days. When it runs out, the last view comes back still ok, so a
  // caller has to look at the day itself.
  for (int tries = 0; tries < 1000 && world.flag("ok"); ++tries) {
    const Value chapter = world["chapter1"];
    // A day that is already past counts as reached: play_to(10) on day 12 returns the snapshot
    // without doing anything.
    if (chapter.integer("day") >= day || !ActionGateRules::milestone_reason(chapter).empty())
      return world;
    world = step(world);
    // A battle's answer is no view of the world.
    if (world.flag("ok") && !world.has("chapter1")) {
      // The next round reads the day from chapter1, so an answer without it has to be replaced by
      // a full view first.
      world = take("snapshot", "", service.snapshot());
    }
  }
  return world;
}

// What must be done comes first, then what there is to do, and last the road.
Value DayPlayer::step(const Value& world) {
  const Value chapter = world["chapter1"];
  // A chapter that has no intro_seen field counts as one whose intro is over.
  if (!chapter.flag("intro_seen", true)) {
    return take("complete_intro", "", service.complete_intro());
  }
  if (chapter["event_battle_context"].is_object()) {
    // Only a resolved battle can be completed. Any other status is recovered first, and a later
    // step comes back here to complete it.
    return world["document"]["battle_in_progress"].text("status") == "resolved"
               ? take("complete_event_battle", "", service.complete_event_battle())
               : take("recover_pending_event_battle", "", service.recover_pending_event_battle());
  }
  if (chapter["world_level_up"].is_object()) {
    const std::string id =
        chapter["world_level_up"]["blocking_choice"]["candidate_ids"][0].to_text();
    return take("choose_world_level_up", id, service.choose_world_level_up(id));
  }
  const std::string receipt = InteractionFeedback::pending(chapter).text("id");
  if (!receipt.empty()) {
    return take("acknowledge_result", receipt, service.acknowledge_result(receipt));
  }
  if (chapter["current_event"].is_object()) return take_option(chapter);
  if (ChapterContext::has_open_dialogue(world["document"])) return take_leave(world);
  // Stands below the duties, so an idle prince still settles battles, level-ups, receipts, events
  // and talks, but leaves out services, quests and the road.
  if (is_idle) return take("next_day", "", service.next_day());
  const Value served = use_service(world);
  // Null means that use_service sent no command. An answer, even a refusal, is passed on, so that
  // one step never sends two commands.
  return served.is_null() ? go_on(world) : served;
}

Value DayPlayer::take(const std::string& command, const std::string& argument, Task<Value> task) {
  // Logged before the task is finished, so a command that breaks off still stands last in steps.
  // Without an argument the entry ends in a space, as in "next_day ".
  steps.push_back(command + " " + argument);
  const Value answer = finish(std::move(task));
  if (look) look(answer);
  return answer;
}

// He would rather fight than talk.
Value DayPlayer::take_option(const Value& chapter) {
  std::string chosen;
  for (const Value& option : chapter["current_event"]["options"]) {
    const bool is_possible = EventResolver::option_availability(chapter, option).flag("enabled");
    const bool is_battle = !option.text("battle_encounter_id").empty();
    // The first possible option is kept until a possible battle replaces it, and a later battle
    // replaces an earlier one: of talk, fight A and fight B, all possible, fight B is chosen. If
    // nothing is possible, the id stays empty.
    if (is_possible && (chosen.empty() || is_battle)) chosen = option.text("id");
  }
  return take("choose_event_option", chosen, service.choose_event_option(chosen));
}

// The later an answer stands, the sooner it ends the talk.
Value DayPlayer::take_leave(const Value& world) {
  const Value chapter = world["chapter1"];
  const Value domain = ChapterContext::domain(world["document"]);
  const Value node = Chapter2WorldDialogueRuntime::find_node(
      TestGame::content(), chapter, domain["world_dialogue"].text("node_id"));
  std::string last;
  for (const Value& choice : node["choices"]) {
    // An answer must fit its conditions and be affordable in both gold and time. With 5 gold and
    // answers that cost 0, 0 and 10, the second one is taken if nothing else forbids it.
    const bool is_possible = Chapter2WorldDialogueRuntime::conditions_match(
                                 TestGame::content(), choice["conditions"], chapter, domain) &&
                             choice.integer("gold_cost") <= chapter.integer("gold") &&
                             choice.integer("time_cost") <= chapter.integer("time_current");
    if (is_possible) last = choice.text("choice_id");
  }
  return take("advance_chapter2_dialogue", last, service.advance_chapter2_dialogue(last));
}

// Each service once a day; null when there is none left here.
Value DayPlayer::use_service(const Value& world) {
  for (const Value& offer : world["services"]) {
    const std::string& id = offer.text("service_id");
    const std::string& kind = offer.text("service_kind");
    const bool is_growth = kind == "attribute_training" || kind == "meal" || kind == "hire" ||
                           kind == "skill_training" || kind == "temporary_work";
    // No uses are counted here. The enabled flag of the current view decides, so an offer that
    // stayed enabled would be taken again at the next step.
    if (offer.flag("enabled") && is_growth) return take("use_service", id, service.use_service(id));
  }
  return {};
}

// The quests of the place, as far as they lead somewhere, and then the next place of the ring.
Value DayPlayer::go_on(const Value& world) {
  const Value chapter = world["chapter1"];
  for (const Value& quest : world["side_quests"]) {
    const std::string id = quest.text("event_id");
    bool is_known = false;
    for (const auto& [instance, event] : chapter["event_history"].members()) {
      // Both the event and the day must match, so a quest met on day 3 counts as new again on day
      // 4, while one already started today is passed over.
      is_known = is_known || (event.text("event_id") == id && event["day"] == chapter["day"]);
    }
    if (!is_known) return take("start_side_quest", id, service.start_side_quest(id));
  }
  const std::string target = next_place(chapter.text("location_id"));
  Value move;
  for (const Value& possible : world["moves"]) {
    if (possible.text("target_map_id") == target) move = possible;
  }
  // Without a matching move the value stays null and its flag reads false, so a missing road and a
  // closed one both end in sleep rather than in a standstill.
  if (!move.flag("enabled")) return take("next_day", "", service.next_day());
  return take("confirm_move", target,
              service.confirm_move(target, move.text("source_map_id"), move.integer("time_cost")));
}
