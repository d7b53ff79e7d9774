// What can be seen below the ground.
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/room_scenes.h"
#include "services/rooms/special_room_rows.h"
#include "services/saves/testing/played.h"
#include "ui_dev/gallery/sample_pages.h"

namespace {

using Game = SampleServices;

constexpr char kCamp[] = "dungeon_ch1_goblin_camp";
constexpr char kCatacomb[] = "dungeon_ch1_bone_catacomb";

// Sets out for a dungeon, and goes from room to room as far as that. All of them are cleared.
void walk(Game& game, const std::string& dungeon_id, int steps, int64_t floor = 1) {
  // The run is replaced by one with an expedition on that floor. The steps below work on the
  // expedition taken out of it, which goes back into the run at the end.
  game.run = played::with_expedition(game.run, game.content(), dungeon_id, floor);
  Value expedition = game.run["chapter1"]["exploration"];
  for (int i = 0; i < steps; ++i) {
    const Value here = expedition["current_room_instance_id"];
    for (const char* const list : {"cleared_node_ids", "resolved_node_ids"}) {
      expedition.push(list, here);
    }
    expedition.set("current_floor_graph", "nodes", here.as_text(), "status", "cleared");
    for (const Value& edge : expedition["current_floor_graph"]["edges"]) {
      // An edge can be walked both ways. Standing in B, the edge from A to B gives A and the edge
      // from B to C gives C; if A is already discovered, C is taken.
      const Value next = edge["from"] == here ? edge["to"] : edge["from"];
      const bool leads_on = edge["from"] == here || edge["to"] == here;
      // This passes over edges that do not touch this room and rooms already discovered, so the
      // walk never turns back. In a dead end no edge is left and the prince stays where he is,
      // which makes steps an upper limit.
      if (!leads_on || expedition["discovered_node_ids"].contains(next)) continue;
      expedition.set("current_room_instance_id", next);
      expedition.push("discovered_node_ids", next);
      break;
    }
  }
  // The loop clears a room as it is left, so the last one still has to be cleared. With no steps
  // at all this is the room where the expedition begins.
  expedition.set("current_floor_graph", "nodes", expedition.text("current_room_instance_id"),
                 "status", "cleared");
  // Every page that walks counts the introduction as seen. The page that wants it has to turn this
  // off again after the walk.
  game.run.set("chapter1", "flags", "dungeon_stamina_intro_seen", true);
  game.run.set("chapter1", "exploration", expedition);
}

// Lets the prince stand in a room of that kind, which looks as it is described, or otherwise.
void stand_before(Game& game, const std::string& dungeon_id, const char* kind,
                  bool is_described = true) {
  walk(game, dungeon_id, 0);
  Value chapter = game.run["chapter1"];
  Value expedition = chapter["exploration"];
  // The loop does not stop at the first match. If several rooms have this kind, all of them get
  // their marks and the prince ends up in the last; if none has it, he stays in the first room.
  for (const auto& [id, node] : expedition["current_floor_graph"]["nodes"].members()) {
    if (node.text("room_kind") != kind) continue;
    expedition.set("current_room_instance_id", id);
    const Value room = node["definition_snapshot"];
    for (const Value& scene : room["scenes"]) {
      // The marks of the scenes and that of the description are always opposite. With is_described
      // the scenes are marked and the description is not; without it, the other way round.
      chapter.set("flags", RoomScenes::mark_of(scene.text("text_id")), is_described);
    }
    chapter.set("flags", RoomScenes::mark_of(room.text("description_text_id")), !is_described);
  }
  // The marks and the new position have to be set before the room begins, since both are passed in
  // here. The chapter that comes back replaces the one in the run.
  const Value entered = RoomResolver::begin(game.content(), chapter, expedition);
  game.run.set("chapter1", entered["chapter1"]);
}

// A fight in such a room.
void fight_below(Game& game, const std::string& dungeon_id, const char* encounter_id) {
  // The fight is made while the run is still as it was before the expedition. Its record is then
  // kept aside, and the run is emptied of the fight and its context, so that the prince enters the
  // room with none under way.
  show_battle(game, encounter_id);
  const Value battle = game.run["battle_in_progress"];
  game.run.set("chapter1", "event_battle_context", nullptr);
  game.run.set("battle_in_progress", nullptr);
  stand_before(game, dungeon_id, "combat");
  // This has to follow stand_before, which puts another expedition into the run. The id ties the
  // expedition to the record that the next line brings back.
  game.run.set("chapter1", "exploration", "active_battle_session_id", battle["battle_id"]);
  game.run.set("battle_in_progress", battle);
}

// Makes the room where the prince stands one that is seldom found.
void find_special_room(Game& game, const std::string& kind) {
  // One step leads away from the first room where there is a way on. The walk leaves the room
  // cleared, which is why its status is set back to unvisited below.
  walk(game, kCamp, 1);
  // The kind balance gives room_ch1_special_balance, so a kind must be the end of a room id in the
  // content.
  const std::string id = "room_ch1_special_" + kind;
  Value chapter = game.run["chapter1"];
  chapter.set("gold", 300);
  chapter.change("exploration", [&](Value& expedition) {
    const std::string here = expedition.text("current_room_instance_id");
    Value node = expedition["current_floor_graph"]["nodes"][here];
    // The room is changed in place: its id in the graph and the edges stay, so it is still joined
    // to the same neighbours.
    node.set_all({{"room_id", id},
                  {"room_kind", "event"},
                  {"status", "unvisited"},
                  {"special_room_kind", kind},
                  {"definition_snapshot", game.content().get_definition("rooms", id)}});
    // This changes a field inside the snapshot, so it must come after the snapshot itself is set.
    node.set("definition_snapshot", "special_schedule_only", false);
    expedition.set("current_floor_graph", "nodes", here, node);
    expedition.set("pending_loot", "gold", 26);
  });
  // Unlike in stand_before, the room gets a generator for what it draws. It starts from the run's
  // streams, so the same run gives the same draws.
  RngService rng;
  rng.import_state(game.run["rng_streams"]);
  const Value entered = RoomResolver::begin(game.content(), chapter, chapter["exploration"],
                                            Object{}, Object{}, &rng);
  game.run.set("chapter1", entered["chapter1"]);
}

// Asks what the scales give for a relic, or for two pieces of equipment.
template <const char* mode>
void weigh(Game& game) {
  // The relic and the spare cleaver go into the pack before the room is entered, so they are there
  // when the room begins and when the rows are made.
  game.run.set("chapter1", "inventory", "artifact_ids", Value::array({"artifact_ch1_oak_seed"}));
  game.run.push("chapter1", "inventory", "equipment_instances",
                Object{{"instance_id", "equipment/spare"},
                       {"definition_id", "equipment_ch1_goblin_cleaver"}});
  find_special_room(game, "balance");
  game.run.change("chapter1", [&](Value& chapter) {
    const Value expedition = chapter["exploration"];
    // The record is looked up by the room's instance id, and only after find_special_room has
    // begun the room. The mode serves to make the rows; just those rows are put into the chapter,
    // in place of the options that were there.
    Value record =
        expedition["special_rooms"]["rooms"][expedition.text("current_room_instance_id")];
    record.set("mode", mode);
    chapter.set("exploration", "room_resolution", "options",
                SpecialRoomRows::of(game.content(), chapter, record));
  });
}

constexpr char kRelic[] = "artifact";
constexpr char kEquipment[] = "equipment";

void show_entry(Game& game) {
  // No expedition is needed here, as the dungeon has not been entered yet. The page is chosen
  // through the state, and the offer is written out by hand.
  game.state.page = "entry";
  game.state.entry = Object{{"entry_id", kCamp},
                            {"text_id", "text_dungeon_ch1_goblin_camp"},
                            {"description_text_id", "text_dungeon_ch1_goblin_camp_description"},
                            {"enabled", true},
                            {"time_cost", 10},
                            {"entry_fee_gold", 20},
                            {"payment_kind", "gold"}};
}

// Whoever has no gold leaves something at the door.
void show_pledge(Game& game) {
  show_entry(game);
  // Only the kind of payment changes and a count is added; the rest of the entry, such as the fee
  // of 20, stays as show_entry set it.
  game.state.entry.set_all({{"payment_kind", "equipment"}, {"collateral_count", 1}});
  // The leather lies in the pack while the armor slot is emptied below, so there is a piece to
  // leave that nobody wears.
  game.run.push("chapter1", "inventory", "equipment_instances",
                Object{{"instance_id", "equipment/spare"},
                       {"definition_id", "equipment_ch1_shadow_guard_leather"}});
  game.run.set("chapter1", "prince", "equipment", "armor", "");
}

// Two things with long names, which go into the bag.
void show_finds(Game& game) {
  walk(game, kCamp, 0);
  const Value foil = "equipment_ch1_fencing_master_foil";
  const Value day = "artifact_ch3_page_timewheel";
  // The foil is listed twice, by its id and as an instance whose definition is that same id. The
  // timewheel is an artifact and has no instance.
  const Value found =
      Object{{"equipment_ids", Value::array({foil})},
             {"equipment_instances",
              Value::array({Object{{"instance_id", "thing/1"}, {"definition_id", foil}}})},
             {"artifact_ids", Value::array({day})}};
  // Before is empty and after holds the loot, so both things count as new.
  game.run.set("chapter1", "interaction_feedback", "pending",
               Object{{"id", "feedback/1"},
                      {"body", "text_map_ch1_refugee_settlement_description"},
                      {"before", Object{}},
                      {"after", Object{{"pending_loot", found}}}});
}

void show_withdraw(Game& game) {
  // The walk puts an expedition into the run first, so that there is one to withdraw from.
  walk(game, kCamp, 0);
  game.state.page = "withdraw";
}

// Lets the prince stand at the floor's other way out, of that kind.
void find_exit(Game& game, const char* kind) {
  walk(game, kCamp, 0);
  game.state.room_panel_open = true;
  game.run.change("chapter1", "exploration", [&](Value& expedition) {
    // The first exit point of the floor is used whatever its kind was, so the floor must have at
    // least one.
    const std::string exit = expedition["exit_points"]["points"][0].text("node_id");
    expedition.set("exit_points", "points", 0, "kind", kind);
    // The title is derived from the kind, so the two are changed together; otherwise a cliff could
    // bear the name of a tunnel.
    expedition.set("exit_points", "points", 0, "title", ExplorationExitRules::title(kind));
    // The exit's room is made safe and the prince is put there directly, without walking the rooms
    // between.
    expedition.set("current_floor_graph", "nodes", exit, "status", "safe");
    expedition.set("current_room_instance_id", exit);
    // Something found lies in the loot, so he does not stand at the exit with nothing to carry
    // out.
    expedition.push("pending_loot", "equipment_instances",
                    Object{{"instance_id", "equipment/found"},
                           {"definition_id", "equipment_ch1_goblin_cleaver"}});
  });
}

// Above the boss, with so many fights won on the way.
void stand_at_stairs(Game& game, int64_t wins) {
  // This is floor 5 of the camp, where the other pages of this dungeon stay on floor 1.
  walk(game, kCamp, 0, 5);
  game.state.room_panel_open = true;
  game.run.change("chapter1", "exploration", [&](Value& expedition) {
    const std::string stairs = expedition.text("exit_node_id");
    // Every room counts as resolved, so the wins are all that differs between the two pages made
    // here: 3 for room_stairs and 1 for room_stairs_closed.
    for (const auto& [id, node] : expedition["current_floor_graph"]["nodes"].members()) {
      expedition.push("resolved_node_ids", id);
    }
    expedition.set("current_floor_graph", "nodes", stairs, "status", "safe");
    expedition.set("current_room_instance_id", stairs);
    expedition.set("battle_wins", wins);
  });
}

// Has the prince make up his mind about one of these before he goes on.
void choose(Game& game, const char* type, const Value& candidate_ids,
            const Value& more = Object{}) {
  // The walk comes first because it replaces the expedition, and a choice set earlier would be
  // lost with it.
  walk(game, kCamp, 1);
  Value choice =
      Object{{"type", type}, {"choice_id", "choice/1"}, {"candidate_ids", candidate_ids}};
  // The extra fields are laid over the basic ones, so a key such as type in more would win over
  // the argument. Without extra fields the loop does nothing.
  for (const auto& [key, value] : more.members()) choice.set(key, value);
  game.run.set("chapter1", "exploration", "blocking_choice", choice);
}

void choose_upgrade(Game& game, const char* type) {
  // Four pages share these three candidates and differ only in the type. The cost of 9 goes along
  // with each of them.
  choose(game, type,
         Value::array({"upgrade_ch1_willpower", "upgrade_ch1_might", "upgrade_ch1_dexterity"}),
         Object{{"max_hp_cost", 9}});
}

// Two pieces were found, and one may stay.
void choose_loot(Game& game) {
  // Each string serves as candidate, instance id and definition id at once, so the candidates
  // point at the very pieces put into the loot below.
  const char* const found[] = {"equipment_ch1_goblin_cleaver", "equipment_ch1_wolf_tooth_knife"};
  choose(game, "desperate_satchel", Value::array({found[0], found[1]}));
  for (const char* const id : found) {
    // The pieces are added after choose, which sets out on a new expedition and would drop them.
    game.run.push("chapter1", "exploration", "pending_loot", "equipment_instances",
                  Object{{"instance_id", id}, {"definition_id", id}});
  }
}

void show_stamina_loss(Game& game) {
  // The body is the sentence itself here, while show_finds gives the id of a text. No walk is made
  // either, so the message appears over the run as it was.
  game.run.set("chapter1", "interaction_feedback", "pending",
               Object{{"id", "feedback/2"},
                      {"body", "你靠着墙睡着了。搬运工把你送回了协会。"},
                      {"stamina_losses", Value::array({"金币 12"})}});
}

}  // namespace

std::vector<SamplePage> expedition_pages() {
  // Each entry pairs a page's name with the function that prepares the game for it. The lambdas
  // capture nothing and only fix the arguments, so a new variant needs no more than another line.
  return {
      {"entry", show_entry},
      {"entry_for_a_pledge", show_pledge},
      {"floor", [](Game& game) { walk(game, kCamp, 2); }},
      {"floor_deep", [](Game& game) { walk(game, kCatacomb, 12, 4); }},
      {"floor_wild", [](Game& game) { walk(game, "", 5, 2); }},
      {"room", [](Game& game) { stand_before(game, kCamp, "event"); }},
      {"room_rest", [](Game& game) { stand_before(game, kCatacomb, "recovery"); }},
      {"room_battle", [](Game& game) { stand_before(game, kCamp, "combat"); }},
      {"room_before_battle", [](Game& game) { stand_before(game, kCamp, "combat", false); }},
      {"battle_camp", [](Game& game) { fight_below(game, kCamp, "encounter_ch1_goblin_boss"); }},
      {"battle_crypt",
       [](Game& game) { fight_below(game, kCatacomb, "encounter_ch1_bone_lantern_walk"); }},
      {"room_quiet",
       [](Game& game) {
         // One step and no steps make the difference between this page and room_entry: here he
         // stands in a cleared room further on, there in the one where he came in.
         walk(game, kCamp, 1);
         game.state.room_panel_open = true;
       }},
      {"room_entry",
       [](Game& game) {
         walk(game, kCamp, 0);
         game.state.room_panel_open = true;
       }},
      {"room_stairs", [](Game& game) { stand_at_stairs(game, 3); }},
      {"room_stairs_closed", [](Game& game) { stand_at_stairs(game, 1); }},
      {"special_room", [](Game& game) { find_special_room(game, "black_market"); }},
      {"special_balance", [](Game& game) { find_special_room(game, "balance"); }},
      {"special_balance_relic", weigh<kRelic>},
      {"special_balance_sword", weigh<kEquipment>},
      {"special_merchant", [](Game& game) { find_special_room(game, "mysterious_merchant"); }},
      {"special_well", [](Game& game) { find_special_room(game, "abyss_well"); }},
      {"special_disguise", [](Game& game) { find_special_room(game, "disguised_room"); }},
      {"special_sacrifice", [](Game& game) { find_special_room(game, "unfinished_sacrifice"); }},
      {"special_camp", [](Game& game) { find_special_room(game, "tampered_camp"); }},
      {"special_reward", [](Game& game) { find_special_room(game, "reward_room"); }},
      {"level_up_below", [](Game& game) { choose_upgrade(game, "level_up"); }},
      {"endpoint_passive", [](Game& game) { choose_upgrade(game, "endpoint_passive"); }},
      {"hidden_passive", [](Game& game) { choose_upgrade(game, "hidden_passive"); }},
      {"endpoint_artifact",
       [](Game& game) {
         choose(game, "artifact_end",
                Value::array({"artifact_ch1_owls_lens", "artifact_ch1_oak_seed"}));
       }},
      {"demon_contract", [](Game& game) { choose_upgrade(game, "demon_contract"); }},
      {"satchel", choose_loot},
      {"strength_warning", [](Game& game) { choose(game, "strength_warning", {}); }},
      {"survivor_boon",
       [](Game& game) {
         // There are no candidates to choose from; the piece on offer travels in the extra fields
         // instead.
         choose(game, "survivor_boon", {},
                Object{{"equipment_instance",
                        Object{{"definition_id", "equipment_ch1_goblin_cleaver"}}}});
       }},
      {"supply",
       [](Game& game) {
         choose(game, "stamina_supply", {}, Object{{"room_id", "room_ch1_dungeon_supply_spring"}});
       }},
      {"finds", show_finds},
      {"withdraw", show_withdraw},
      {"exit_camp", [](Game& game) { find_exit(game, "camp"); }},
      {"exit_tunnel", [](Game& game) { find_exit(game, "tunnel"); }},
      {"exit_stairs", [](Game& game) { find_exit(game, "stairs"); }},
      {"exit_cliff", [](Game& game) { find_exit(game, "cliff"); }},
      {"exit_rune", [](Game& game) { find_exit(game, "rune"); }},
      {"exit_caravan", [](Game& game) { find_exit(game, "caravan"); }},
      {"stamina_intro",
       [](Game& game) {
         // The walk marks the introduction as seen, so the flag can be cleared only after it.
         walk(game, kCamp, 0);
         game.run.set("chapter1", "flags", "dungeon_stamina_intro_seen", false);
       }},
      {"stamina_loss", show_stamina_loss},
  };
}
