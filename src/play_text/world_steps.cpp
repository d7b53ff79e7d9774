/*
 * Gathers the steps outside an expedition: those of a battle, a level-up, an event or a dialogue,
 * and in add_place() everything that a place has to offer. Battle and level-up steps are added
 * untested; the others defined here go through StepList::offer(), which gets a command with its
 * arguments and the rule to try. Command and rule must stand for the same deed with the same
 * values, or the list would promise what the command refuses. The rules capture local variables by
 * reference, which holds because offer() runs them before it returns.
 */
#include "play_text/world_steps.h"

#include <algorithm>

#include "play_text/expedition_steps.h"
#include "services/battles/battle_records.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/equipment_selling.h"
#include "services/economy/equipment_shop.h"
#include "services/rooms/event_resolver.h"
#include "services/stories/beggar_quest_rules.h"
#include "services/text/player_text.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/day_end.h"
#include "services/world/equipment_sale.h"
#include "services/world/event_choices.h"
#include "services/world/loadout.h"
#include "services/world/location_service.h"
#include "services/world/map_service.h"
#include "services/world/player_interaction_projection.h"
#include "services/world/quest_visits.h"
#include "services/world/service_visit.h"
#include "services/world/speaker_talks.h"
#include "services/world/tactics_table.h"
#include "services/world/travel.h"
#include "services/world/world_battles.h"
#include "services/world/world_talks.h"

namespace {

constexpr char kBeggar[] = "text_code_service_chapter1_service_e3af1d83e0fb";

Value one(const Value& argument) {
  return Value::array({argument});
}

void add_roads(StepList& list) {
  list.begin_group("Go to");
  for (const Value& move : MapService::list_destinations(list.content, list.chapter)) {
    const std::string& target = move.text("target_map_id");
    const std::string& source = move.text("source_map_id");
    const int64_t time = move.integer("time_cost");
    // Target, source and time go into both the command and the trial, so both speak of the same
    // road. The move itself serves as the price, as it carries time_cost.
    list.offer(list.name_of(target), "Chapter1Service.confirm_move",
               Value::array({target, source, time}), move, [&](Value& run, RngService&) {
                 return Travel::confirm_move(list.content, run, target, source, time);
               });
  }
}

// A service, or one thing that it offers.
void add_service(StepList& list, const std::string& text, const std::string& service_id,
                 const std::string& option_id, const Value& price) {
  // An empty option_id stands for the service itself, as add_services() passes it when there is
  // nothing to choose from. The option takes part in the trial, so one option of a service can be
  // listed while another is not.
  list.offer(text, "Chapter1Service.use_service", Value::array({service_id, option_id}), price,
             [&](Value& run, RngService& rng) {
               return ServiceVisit::use_service(list.content, rng, run, service_id, option_id);
             });
}

// What can be had from a service, as {id, text, time_cost, gold_cost} each; nothing when it is one
// thing by itself.
Value options_of(const StepList& list, const Value& service, const Value& price) {
  const std::string& kind = service.text("service_kind");
  Value options = Value::array();
  // All options take the service's time_cost; only the gold differs from one to the next.
  const auto add = [&](const Value& id, const std::string& text, const Value& gold) {
    options.push(
        Object{{"id", id}, {"text", text}, {"time_cost", price["time_cost"]}, {"gold_cost", gold}});
  };
  if (kind == "artifact_shop") {
    for (const Value& offer :
         BalanceRevisionRules::daily_offers(list.chapter, service, &list.content)) {
      // The offer is named after its artifact, but it is the offer's own id that use_service gets
      // as the option.
      add(offer["id"], list.name_of(offer.text("artifact_id")), offer["gold_cost"]);
    }
  } else if (kind == "equipment_shop") {
    for (const Value& offer : EquipmentShop::daily_equipment_offers(list.content, list.chapter)) {
      const std::string& id = offer.text("id");
      // The price is asked for each offer, with the state of the story at hand, and is used
      // whether or not the piece can be had; the trial in offer() decides about that.
      const Value sold = EquipmentShop::equipment_offer_availability(
          list.content, list.chapter, ChapterContext::domain(list.run), id);
      add(id, list.name_of(id), sold["gold_cost"]);
    }
  }
  // Fixed options follow the daily offers, so a shop may have both. Their reward is taken off the
  // price: a service for 10 gold with a gold_reward of 4 costs 6, and a free one with the same
  // reward has a gold_cost of -4, which the page shows as "for 4 gold".
  for (const Value& option : service["options"]) {
    add(option["id"], list.content.get_text(option.text("text_id")),
        price.integer("gold_cost") - option.integer("gold_reward"));
  }
  return options;
}

void add_services(StepList& list) {
  for (const Value& service : list.content.get_definitions("services")) {
    if (service["location_id"] != list.chapter["location_id"]) continue;
    const std::string& id = service.text("id");
    // The availability is used here only for its price. A service that cannot be used now is not
    // skipped in this loop; it drops out when offer() tries it.
    Value price = LocationService::availability(list.content, list.chapter, id,
                                                ChapterContext::domain(list.run));
    // The service's own reward is taken off before the options are made, so both rewards add up.
    // With a gold_cost of 30, a reward_gold of 5 and an option's gold_reward of 10, the service
    // stands at 25 and the option at 15.
    price.set("gold_cost", price.integer("gold_cost") - service.integer("reward_gold"));
    const Value options = options_of(list, service, price);
    // A service without options is a step of its own under "Do". One with options becomes the name
    // of a group, and the bare service is then not offered.
    list.begin_group(options.empty() ? "Do" : list.name_of(id));
    if (options.empty()) add_service(list, list.name_of(id), id, "", price);
    for (const Value& option : options) {
      add_service(list, option.text("text"), id, option.text("id"), option);
    }
  }
}

void add_quests(StepList& list) {
  list.begin_group("Take up");
  for (const Value& quest : EventResolver::list_available_side_quests(list.content, list.chapter)) {
    const std::string& id = quest.text("event_id");
    // Starting a quest has no price to show. The trial gets the random streams because the rule
    // takes them, and it works on copies of them.
    list.offer(list.name_of(id), "Chapter1Service.start_side_quest", one(id), {},
               [&](Value& run, RngService& rng) {
                 return EventChoices::start_side_quest(list.content, rng, run, id);
               });
  }
}

void add_people(StepList& list) {
  list.begin_group("Talk to");
  // Whoever the prince is already talking to is left out below, because that talk goes on under
  // "Say". Without small talk here this is empty and nobody is left out.
  const std::string listener = world_steps::small_talk(list.chapter).text("speaker_id");
  for (const Value& object : PlayerInteractionProjection::objects(
           list.content, list.chapter, Value::array(), ChapterContext::domain(list.run))) {
    const std::string& name = object.text("name");
    const std::string& root = object.text("chapter2_dialogue_root");
    const std::string& speaker = object.text("speaker_id");
    // A chapter dialogue comes before small talk: somebody with both a dialogue root and a speaker
    // id is offered only with the root. An object with neither is nobody to talk to and is passed
    // over.
    if (!root.empty()) {
      list.offer(name, "Chapter1Service.open_chapter2_dialogue", one(root), {},
                 [&](Value& run, RngService&) {
                   return WorldTalks::open_chapter2_dialogue(list.content, run, root);
                 });
    } else if (!speaker.empty() && speaker != listener) {
      list.offer(name, "Chapter1Service.open_dialogue", one(speaker), {},
                 [&](Value& run, RngService&) {
                   return SpeakerTalks::open_dialogue(list.content, run, speaker);
                 });
    }
  }
  const std::string run_id = list.run["run_id"].to_text();
  for (const Value& beggar : BeggarQuestRules::preview(list.chapter, run_id)["beggars"]) {
    const std::string& id = beggar.text("id");
    list.begin_group("Give to");
    // The beggars all share one text; only the id in the arguments tells them apart. The gift is
    // wrapped as a gold_cost, so the page shows it like any other price.
    list.offer(PlayerText::text(kBeggar), "Chapter1Service.donate_beggar", one(id),
               Object{{"gold_cost", beggar["donation_gold"]}},
               [&](Value& run, RngService&) { return QuestVisits::donate_beggar(run, id); });
  }
}

// Small talk that has begun, beside everything else.
void add_small_talk(StepList& list) {
  // This is empty when the talk was begun in another place, and then nothing is added, not even
  // the group.
  const Value talk = world_steps::small_talk(list.chapter);
  if (!talk.is_object()) return;
  const std::string& speaker = talk.text("speaker_id");
  const std::string& node = talk.text("node_id");
  const auto add = [&](const std::string& text, const std::string& choice) {
    // Speaker and node are sent along with the choice, so the command names the exact point in the
    // talk that the choice belongs to.
    list.offer(text, "Chapter1Service.advance_dialogue", Value::array({speaker, node, choice}), {},
               [&](Value& run, RngService& rng) {
                 return SpeakerTalks::advance_dialogue(list.content, rng, run, speaker, node,
                                                       choice);
               });
  };
  list.begin_group("Say");
  for (const Value& choice : list.content.get_dialogue_item("nodes", node)["choices"]) {
    add(list.content.get_text(choice.text("choice_text_id")), choice.text("choice_id"));
  }
  // This way out is not among the node's choices and is added after them. It goes through the
  // trial like the rest.
  add("(nothing more)", "leave");
}

// Nothing here asks how far the story has come. Each deed is offered, and the trial on a copy of
// the run leaves out those that QuestVisits refuses, so the conditions stand in one place only.
void add_dragon(StepList& list) {
  list.begin_group("The dragon");
  const auto offer = [&](const char* text, const char* call, const Value& args,
                         const StepList::Rule& rule) { list.offer(text, call, args, {}, rule); };
  // The promise and the refusal are one command with a different argument, and each is tried by
  // itself.
  for (const bool accept : {true, false}) {
    offer(accept ? "Promise to help" : "Refuse to help", "Chapter1Service.answer_dragon_help",
          one(accept),
          [&](Value& run, RngService&) { return QuestVisits::answer_dragon_help(run, accept); });
  }
  offer("Enter the valley", "Chapter1Service.enter_dragon_valley", Value::array(),
        [](Value& run, RngService&) { return QuestVisits::enter_dragon_valley(run); });
  offer("Face the guardian", "Chapter1Service.start_dragon_guardian", Value::array(),
        [](Value& run, RngService&) { return QuestVisits::start_dragon_guardian(run); });
  // The id is made from the run's id, so it stays the same however often the list is built: run
  // "r7" gives "dragon-offering/r7". Should the rule answer a repeated id as a duplicate, offer()
  // leaves the step out.
  const std::string operation = "dragon-offering/" + list.run["run_id"].to_text();
  offer("Give back the relics", "Chapter1Service.offer_dragon_relics", one(operation),
        [&](Value& run, RngService&) {
          return QuestVisits::offer_dragon_relics(list.content, run, operation);
        });
  offer("Leave the valley", "Chapter1Service.leave_dragon_valley", Value::array(),
        [](Value& run, RngService&) { return QuestVisits::leave_dragon_valley(run); });
}

void add_sales(StepList& list) {
  list.begin_group("Sell");
  for (const Value& piece : list.chapter["inventory"]["equipment_instances"]) {
    const std::string& id = piece.text("instance_id");
    // The price is negative because the prince earns it: a piece that sells for 12 gets a
    // gold_cost of -12. Pieces he wears are not sorted out here; whether they can be sold is left
    // to the rule.
    list.offer(list.name_of(id), "Chapter1Service.sell_equipment", one(id),
               Object{{"gold_cost", -EquipmentSelling::sell_price(piece)}},
               [&](Value& run, RngService&) { return EquipmentSale::sell_equipment(run, id); });
  }
}

void add_partners(StepList& list) {
  const Value party = list.chapter["party"];
  list.begin_group("Take along");
  for (const Member& partner : party["recruited_partners"].members()) {
    const std::string& id = partner.name();
    // The party also keeps partners who are not recruited; these and the one already at his side
    // are skipped.
    if (!partner.value().flag("recruited") || party["active_partner_id"] == id) continue;
    list.offer(list.name_of(id), "Chapter1Service.switch_partner", one(id), {},
               [&](Value& run, RngService&) { return TacticsTable::switch_partner(run, id); });
  }
}

// Where the prince could stand in a battle instead.
void add_formation(StepList& list) {
  constexpr char kPrince[] = "unit_ch1_prince";
  // The command takes a whole formation and not just one unit's row. So each step starts from the
  // full draft and changes only the prince's row, which leaves the other units where they are.
  const Value now = TacticsTable::formation_draft(list.content, list.chapter);
  list.begin_group("Stand in the");
  for (const char* const row : {"front", "middle", "back"}) {
    // The row he stands in now is no change and is skipped: from the middle, only the front and
    // the back are offered.
    if (now[kPrince]["row"] == row) continue;
    Value next = now;
    next.set(kPrince, "row", row);
    list.offer(
        row, "Chapter1Service.save_default_formation", one(next), {},
        [&](Value& run, RngService&) { return TacticsTable::save_default_formation(run, next); });
  }
}

}  // namespace

// The talk stays in the chapter when the prince moves on, so its place is compared with his.
// Elsewhere the result is an empty Value, which callers recognise with is_object().
Value world_steps::small_talk(const Value& chapter) {
  const Value talk = chapter["interaction_feedback"]["dialogue"];
  return talk["location_id"] == chapter["location_id"] ? talk : Value();
}

void world_steps::add_battle(StepList& list) {
  const Value record = list.run["battle_in_progress"];
  // A failed battle is asked for first, since the other two branches look only at the status.
  // Exactly one step is added whatever the record says, so a pending battle always leaves a way
  // on.
  if (BattleRecords::has_failed(record)) {
    list.add("Fight again", "Chapter1Service.retry_failed_battle");
  } else if (record.text("status") != "resolved") {
    list.add("Fight", "Chapter1Service.recover_pending_event_battle");
  } else {
    list.add("See what comes of it", "Chapter1Service.complete_event_battle");
  }
}

void world_steps::add_growth(StepList& list) {
  list.begin_group("Learn");
  // The candidates were fixed when the choice was made up, so they are read from it and not worked
  // out again. They are added without a trial.
  for (const Value& id : list.chapter["world_level_up"]["blocking_choice"]["candidate_ids"]) {
    list.add(list.name_of(id.as_text()), "Chapter1Service.choose_world_level_up", one(id));
  }
}

void world_steps::add_event(StepList& list) {
  // No group is begun, so each option gets a line of its own. The option is also the price, which
  // lets the page show its time, its gold and the test that it is.
  for (const Value& option : list.chapter["current_event"]["options"]) {
    const std::string& id = option.text("id");
    list.offer(list.content.get_text(option.text("text_id")), "Chapter1Service.choose_event_option",
               one(id), option, [&](Value& run, RngService& rng) {
                 return EventChoices::choose_event_option(list.content, rng, run, id);
               });
  }
}

void world_steps::add_talk(StepList& list) {
  // The choices and the way out share this helper, so both are tried by the same rule and sent
  // with the same command; only the id and the price differ.
  const auto answer = [&](const std::string& text, const std::string& id, const Value& price) {
    list.offer(text, "Chapter1Service.advance_chapter2_dialogue", one(id), price,
               [&](Value& run, RngService& rng) {
                 return WorldTalks::advance_chapter2_dialogue(list.content, rng, run, id);
               });
  };
  const Value talk = ChapterContext::domain(list.run)["world_dialogue"];
  const Value node =
      Chapter2WorldDialogueRuntime::find_node(list.content, list.chapter, talk.text("node_id"));
  for (const Value& choice : node["choices"]) {
    answer(list.content.get_text(choice.text("label_text_id")), choice.text("choice_id"), choice);
  }
  // Turning away is no choice of the node. It comes last and has an id of its own, "__leave",
  // unlike the "leave" of small talk.
  answer("(turn away)", "__leave", {});
}

void world_steps::add_equipment(StepList& list, const char* call,
                                Value (*wear)(const ContentDB& content, Value& run,
                                              const std::string& id)) {
  // The slots are compared by the instance they hold, not by their names, so a second piece of the
  // same kind can still be offered.
  const Members worn = list.chapter["prince"]["equipped_instance_ids"].members();
  list.begin_group("Put on");
  // Loot that a trip has not brought home yet can be put on as well. Which command does it, and
  // which rule tries it, is up to the caller, and the two must belong together.
  for (const Value& owner :
       {list.chapter["inventory"], list.chapter["exploration"]["pending_loot"]}) {
    for (const Value& piece : owner["equipment_instances"]) {
      const std::string& id = piece.text("instance_id");
      const auto is_worn = [&](const Member& slot) { return slot.value() == id; };
      if (std::any_of(worn.begin(), worn.end(), is_worn)) continue;
      list.offer(list.name_of(id), call, one(id), {},
                 [&](Value& run, RngService&) { return wear(list.content, run, id); });
    }
  }
}

void world_steps::add_skills(StepList& list, const char* call,
                             Value (*ready)(Value& run, const Value& ids)) {
  const Value prince = list.chapter["prince"];
  list.begin_group("Practise");
  for (const Value& skill : prince["learned_skill_ids"]) {
    // The command replaces the whole list of equipped skills. Up to three fit: with a, b and c
    // equipped, learning d offers a, b, d, so the last one gives way; with only a and b, d is
    // simply added.
    Value next = prince["equipped_skill_ids"];
    if (next.contains(skill)) continue;
    if (next.size() >= 3) next.erase(next.size() - 1);
    next.push(skill);
    list.offer(list.name_of(skill.as_text()), call, one(next), {},
               [&](Value& run, RngService&) { return ready(run, next); });
  }
}

// The order of these calls is the order on the page and so decides the numbers. A new call in the
// middle shifts all numbers after it, and a file of numbers written for the old order would then
// pick other steps.
void world_steps::add_place(StepList& list) {
  add_small_talk(list);
  add_people(list);
  add_quests(list);
  add_services(list);
  add_dragon(list);
  expedition_steps::add_entries(list);
  add_roads(list);
  add_equipment(list, "Chapter1Service.equip_item", Loadout::equip_item);
  add_sales(list);
  add_skills(list, "Chapter1Service.set_equipped_skills", Loadout::set_equipped_skills);
  add_partners(list);
  add_formation(list);
  // Clears the group that add_formation() has left, or "Sleep" would stand under "Stand in the".
  list.begin_group("");
  list.offer("Sleep", "Chapter1Service.next_day", Value::array(), {},
             [](Value& run, RngService&) { return DayEnd::next_day(run); });
}
