/*
 * Lists what the player can do around and during an expedition: set out, answer a choice, deal
 * with a room, or act on the open floor. The four public functions each read one part of the run
 * and don't look whether another applies, so the caller has to pick the right one. Steps whose
 * outcome depends on a rule go to `list.offer` with a function that applies the rule to a run; the
 * others are simply added. The small builders above them are shared where two states allow the
 * same things.
 */
#include "play_text/expedition_steps.h"

#include <algorithm>

#include "play_text/world_steps.h"
#include "services/exploration/descent.h"
#include "services/exploration/expedition_endings.h"
#include "services/exploration/expedition_entry.h"
#include "services/exploration/field_actions.h"
#include "services/exploration/movement.h"
#include "services/exploration/room_actions.h"
#include "services/exploration/stamina_supplies.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/text/player_text.h"
#include "services/world/player_interaction_projection.h"

namespace {

// Key of the text that `name_of` shows for the candidate "healing".
constexpr char kRest[] = "text_code_ui_choice_dialog_2b92dd349cda";

// The commands that answer a choice, by its type. Some want to be told which choice is meant.
struct Answer {
  std::string_view type;
  const char* call;
  // If true, the arguments are the choice's id and then the candidate's; otherwise the candidate's
  // alone.
  bool names_choice;
};
// "stamina_supply" has no row, as it is answered with yes or no and goes to `add_supply`.
constexpr Answer kAnswers[] = {
    {"level_up", "ExplorationService.choose_level_up", false},
    {"hidden_passive", "ExplorationService.choose_hidden_passive", true},
    {"artifact_end", "ExplorationService.choose_endpoint_artifact", true},
    {"demon_contract", "ExplorationService.choose_demon_contract", true},
    {"endpoint_passive", "ExplorationService.choose_endpoint_passive", false},
    {"survivor_boon", "ExplorationService.choose_survivor_boon", false},
    {"desperate_satchel", "ExplorationService.choose_desperate_satchel", false}};

void add_rooms(StepList& list) {
  const Value exploration = list.chapter["exploration"];
  const Value here = exploration["current_room_instance_id"];
  list.begin_group("Go on to");
  for (const Value& room :
       PlayerInteractionProjection::local_graph(list.content, exploration)["nodes"]) {
    const std::string& id = room.text("id");
    // The graph holds the current room too, which is no place to go on to.
    if (id == here.as_text()) continue;
    // The target comes first, then the room he leaves. The function refers to variables of this
    // loop, so it is valid only until the turn ends.
    list.offer(room.text("name"), "ExplorationService.move_to", Value::array({id, here}), {},
               [&](Value& run, RngService& rng) {
                 return Movement::move_to(list.content, rng, run, id, here.as_text());
               });
  }
}

// The way home, with what it costs and what gold the player then has out. A rune wants a piece of
// the loot for it, and a camp all that this floor gave.
void add_exit(StepList& list) {
  const Value exploration = list.chapter["exploration"];
  const Value exit = ExplorationExitRules::current_exit(exploration);
  const std::string& kind = exit.text("kind");
  const std::string cost = PlayerText::resolve(exit.text("cost_text"));
  // At a camp the gold is read from the baseline in the exit points, elsewhere from the whole
  // pending loot.
  const Value kept =
      kind == "camp" ? exploration["exit_points"]["pending_baseline"] : exploration["pending_loot"];
  const int64_t fee = kind == "caravan" ? ExplorationExitRules::CARAVAN_GOLD : 0;
  // The gold he brings home counts against the fee: with a fee of 20 and 50 gold kept the cost is
  // -30, which is a gain.
  const Value price = Object{{"gold_cost", fee - kept.integer("gold")}};
  // The empty id means that he hands over no piece. It comes first for each kind of exit, and for
  // all but a rune it is the only one.
  Value offerings = Value::array({""});
  if (kind == "rune") {
    const Value loot = exploration["pending_loot"];
    // Equipment goes by the id of the single piece, while the buckets below already hold plain
    // ids.
    for (const Value& piece : loot["equipment_instances"]) offerings.push(piece["instance_id"]);
    for (const char* const bucket : ExplorationExitRules::PENDING_ID_BUCKETS) {
      for (const Value& id : loot[bucket]) offerings.push(id);
    }
  }
  for (const Value& offering : offerings) {
    const std::string& id = offering.as_text();
    // Without a piece the line shows the exit's own cost, with one the name of the piece. If that
    // text is empty, "Go home" stands alone.
    const std::string paid = id.empty() ? cost : PlayerText::resolve(list.name_of(id));
    list.offer(paid.empty() ? "Go home" : "Go home: " + paid, "ExplorationService.withdraw",
               Value::array({id}), price, [&](Value& run, RngService&) {
                 return ExpeditionEndings::withdraw(list.content, run, id);
               });
  }
}

// What he fights with, also right before a battle.
void add_gear(StepList& list) {
  // `add_room` and `add_floor` both come here, so a change shows before a battle as well as on the
  // open floor.
  world_steps::add_equipment(list, "ExplorationService.equip_item", FieldActions::equip_item);
  world_steps::add_skills(list, "ExplorationService.set_equipped_skills",
                          FieldActions::set_equipped_skills);
}

void add_supplies(StepList& list) {
  list.begin_group("Look at");
  // Only the ids that the rules call available are gone through, so this needs no test of its own
  // for supplies already used.
  for (const Value& id : StaminaSupplies::available_supplies(list.chapter["exploration"])) {
    list.offer(list.name_of(id.as_text()), "ExplorationService.open_stamina_supply",
               Value::array({id}), {}, [&](Value& run, RngService&) {
                 return FieldActions::open_stamina_supply(run, id.as_text());
               });
  }
}

// A supply that he looks at, with its price.
void add_supply(StepList& list, const Value& choice) {
  const Value supply = list.content.get_definition("rooms", choice.text("room_id"));
  const std::string& id = choice.text("choice_id");
  // Gives two lines with the same command: true takes the supply at the price of its first option,
  // false leaves it and has no price.
  for (const bool accept : {true, false}) {
    const Value price = accept ? supply["options"][0] : Value();
    list.offer(accept ? list.content.get_text(price.text("text_id")) : "Leave it there",
               "ExplorationService.choose_stamina_supply", Value::array({id, accept}), price,
               [&](Value& run, RngService& rng) {
                 return FieldActions::choose_stamina_supply(list.content, rng, run, id, accept);
               });
  }
}

// What the survivor hid is a piece of equipment and something to rest by.
std::string name_of(const StepList& list, const Value& choice, const std::string& candidate) {
  // For this type the candidates don't name what they give: "healing" stands for the rest, and any
  // other for the piece stored in the choice itself.
  if (choice.text("type") != "survivor_boon") return list.name_of(candidate);
  return candidate == "healing" ? PlayerText::text(kRest)
                                : list.name_of(choice["equipment_instance"].text("definition_id"));
}

}  // namespace

void expedition_steps::add_entries(StepList& list) {
  list.begin_group("Set out for");
  for (const Value& entry : ExpeditionEntry::list(list.content, list.run)) {
    // Entries that are closed to this run are left out, without a word on the reason.
    if (!entry.flag("enabled")) continue;
    // Gold is shown only where gold is the payment. Another kind shows a cost of 0, and a pledge
    // of equipment is told in the label.
    const Value fee = entry["payment_kind"] == "gold" ? entry["entry_fee_gold"] : 0;
    const char* const pledge =
        entry["payment_kind"] == "equipment" ? ", for something he doesn't wear" : "";
    list.add(PlayerText::resolve(list.name_of(entry.text("entry_id"))) + pledge,
             "ExplorationService.enter", Value::array({entry["entry_id"]}),
             Object{{"time_cost", entry["time_cost"]}, {"gold_cost", fee}});
  }
}

// Answers the one choice that holds up the expedition.
void expedition_steps::add_choice(StepList& list) {
  const Value choice = list.chapter["exploration"]["blocking_choice"];
  const auto* const answer = std::ranges::find(kAnswers, choice.text("type"), &Answer::type);
  if (choice.text("type") == "stamina_supply") return add_supply(list, choice);
  // Any type without a row ends up here and is answered as a strength warning. A new type of
  // choice therefore needs a row in `kAnswers`, or a branch like the one above.
  if (answer == std::end(kAnswers)) {
    list.add("Go on", "ExplorationService.acknowledge_strength_warning");
    return;
  }
  list.begin_group("Choose");
  for (const Value& id : choice["candidate_ids"]) {
    // Candidate "a" of choice "c1" is sent as "c1", "a" for a demon contract, but as "a" alone for
    // a level up.
    list.add(name_of(list, choice, id.as_text()), answer->call,
             answer->names_choice ? Value::array({choice["choice_id"], id}) : Value::array({id}));
  }
}

// A room with options is settled by them alone. For the others the state of the battle decides,
// from its end back to its start.
void expedition_steps::add_room(StepList& list) {
  const Value room = list.chapter["exploration"]["room_resolution"];
  if (room.text("type") == "room_choice") {
    for (const Value& option : room["options"]) {
      const std::string& id = option.text("id");
      const std::string label = option.text("label");
      // An option's own label wins; the text id serves only where there is none.
      list.offer(label.empty() ? list.content.get_text(option.text("text_id")) : label,
                 "ExplorationService.choose_room_option", Value::array({id}), option,
                 [&](Value& run, RngService& rng) {
                   return RoomActions::choose_room_option(list.content, rng, run, id);
                 });
    }
    return;
  }
  if (room.text("status") == "boss_continue") {
    list.offer("Go further down", "ExplorationService.descend", Value::array(), {},
               [&](Value& run, RngService&) { return Descent::descend(list.content, run); });
    // Needs no rule, so this way stays open even when going down is refused.
    list.add("Stay on this floor", "ExplorationService.finish_endpoint_room");
  } else if (list.run["battle_in_progress"].text("status") == "resolved") {
    // Has to be tested before the branch below, as a resolved battle is an object too.
    list.add("See what comes of it", "ExplorationService.complete_battle_playback");
  } else if (list.run["battle_in_progress"].is_object()) {
    // The battle exists but has no result yet, so it is taken up again and not started anew. The
    // gear is not listed any more.
    list.add("Fight", "ExplorationService.recover_battle");
  } else {
    list.add("Fight", "ExplorationService.start_room_battle");
    // Equipment and skills can be changed only as long as no battle has been made.
    add_gear(list);
  }
}

void expedition_steps::add_floor(StepList& list) {
  add_rooms(list);
  add_supplies(list);
  add_gear(list);
  // Closes the group that the gear opened, so that the steps below don't appear under its heading.
  list.begin_group("");
  list.offer("Eat a dry ration", "ExplorationService.use_dry_ration", Value::array(), {},
             [](Value& run, RngService&) { return FieldActions::use_dry_ration(run); });
  // Once the flag is set, the line is gone for good from this list.
  if (!list.chapter["flags"].flag("dungeon_stamina_intro_seen")) {
    list.offer("Read what moving costs", "ExplorationService.acknowledge_dungeon_stamina_intro",
               Value::array(), {}, [](Value& run, RngService&) {
                 return Descent::acknowledge_dungeon_stamina_intro(run);
               });
  }
  // Shares its command and its rule with the step after a boss in `add_room`.
  list.offer("Go further down", "ExplorationService.descend", Value::array(), {},
             [&](Value& run, RngService&) { return Descent::descend(list.content, run); });
  list.offer("Search the room", "ExplorationService.search_current_room", Value::array(), {},
             [&](Value& run, RngService& rng) {
               return RoomActions::search_current_room(list.content, rng, run);
             });
  // Stands last, so the way home, with a line for each piece a rune could take, follows all that
  // can be done on the floor.
  add_exit(list);
}
