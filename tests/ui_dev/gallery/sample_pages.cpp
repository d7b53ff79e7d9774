#include "services/battles/battle_records.h"
#include "services/builds/battle_input_builder.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/room_resolver.h"
#include "services/saves/testing/played.h"
#include "services/world/player_interaction_projection.h"
#include "services/world/world_battles.h"
#include "sim/battle/battle_simulator.h"
#include "ui_dev/gallery/sample_game.h"
#include "ui_dev/time_sand/time_sand_story.h"

namespace {

using Game = SampleServices;

// Opens a page of the journey.
template <const char* page>
void open(Game& game) {
  game.state.page = page;
}

// Opens a page in front of the game.
template <const char* page>
void open_shell(Game& game) {
  game.state.shell_page = page;
}

void show_growth(Game& game) {
  game.state.shell_page = "growth";
  game.cycle.set("lifecycle", "meta_ready");
}

void show_receipt(Game& game) {
  game.run.set("chapter1", "interaction_feedback", "pending",
               Object{{"id", "feedback/1"},
                      {"title", "text_map_ch1_refugee_settlement"},
                      {"body", "text_map_ch1_refugee_settlement_description"},
                      {"before", Object{{"gold", 30}, {"current_hp", 100}}},
                      {"after", Object{{"gold", 42}, {"current_hp", 88}}}});
}

void show_move(Game& game) {
  game.state.page = "move";
  game.state.move = Object{{"enabled", true},
                           {"time_cost", 3},
                           {"source_map_id", "map_ch1_temporary_base"},
                           {"target_map_id", "map_ch1_refugee_settlement"}};
}

// A fight that the prince has met on his way, and that the player has not seen yet.
void show_battle(Game& game) {
  game.run.set(
      "chapter1", "event_battle_context",
      Object{{"battle_id", "battle/sample"}, {"encounter_id", "encounter_ch1_goblin_front_door"}});
  const Value battle = WorldBattles::pending(game.run);
  const Value request = WorldBattles::request(game.content(), game.run, battle)["request"];
  RngService rng;
  rng.import_state(game.run["rng_streams"]);
  const Value built = BattleInputBuilder::build(game.content(), request, rng);
  const Value input = BattleRecords::_normalize_battle_input(built["battle_input"]);
  game.run.set("battle_in_progress", BattleRecords::_make_resolved_record(
                                         BattleRecords::_make_prepared_record(input, game.run),
                                         BattleSimulator::simulate(input))["record"]);
}

// Somebody who has come up to the prince.
void show_event(Game& game) {
  RngService rng;
  rng.import_state(game.run["rng_streams"]);
  game.run.set("chapter1", "current_event",
               EventResolver::create_diagnostic_instance(
                   game.content(), rng, game.run["chapter1"],
                   "event_ch1_settlement_hungry_child")["event_instance"]);
}

// A place with everybody who is there.
void show_location(Game& game) {
  game.run.set("chapter1", "location_id", "map_ch1_refugee_settlement");
  game.run.set("chapter1", "location_panel_open", true);
}

void show_person(Game& game) {
  show_location(game);
  game.state.page = "npc";
  for (const Value& object :
       PlayerInteractionProjection::objects(game.content(), game.run["chapter1"], Value::array())) {
    if (object.text("name") == "热食摊主") game.state.npc = object;
  }
}

void show_service(Game& game) {
  show_person(game);
  game.state.page = "service";
  game.state.service_id = "service_ch1_settlement_meal";
}

void show_shop(Game& game) {
  game.run.set("chapter1", "location_id", "map_ch1_adventurer_guild");
  game.state.page = "service";
  game.state.service_id = "service_ch1_guild_artifact_shop";
}

// More than one has been learned to choose from.
void show_choice(Game& game) {
  game.run.set("chapter1", "world_level_up", "blocking_choice",
               Object{{"type", "level_up"},
                      {"schema_version", 3},
                      {"choice_id", "level/2"},
                      {"candidate_ids", Value::array({"upgrade_ch1_might", "upgrade_ch1_dexterity",
                                                      "upgrade_ch1_constitution"})}});
}

void show_pursuer(Game& game) {
  game.run.set("chapter1", "day", 7);
  game.run.set("chapter1", "day7_pursuer_state", "preparation");
}

// Fourteen things, one of them rare and one worn.
void show_sale(Game& game) {
  game.state.page = "equipment_sale";
  Value things = Value::array();
  const Value definitions = game.content().get_definitions("equipment");
  const auto add = [&](const Value& definition) {
    const std::string id = "thing/" + std::to_string(things.size() + 10);
    things.push(Object{{"instance_id", id},
                       {"definition_id", definition["id"]},
                       {"rarity", definition["rarity"]}});
  };
  for (const Value& definition : definitions) {
    if (definition.text("rarity") == "common" && things.size() < 13) add(definition);
  }
  for (const Value& definition : definitions) {
    if (definition.text("rarity") == "rare" && things.size() < 14) add(definition);
  }
  game.run.set("chapter1", "inventory", "equipment_instances", things);
  game.run.set("chapter1", "prince", "equipped_instance_ids", Object{{"weapon", "thing/10"}});
}

// The rewards for the seventh day's battle.
void show_rewards(Game& game) {
  game.cycle.set(
      "campaign_transition",
      Object{{"milestone_day", 7},
             {"stage", "choices_pending"},
             {"transaction_id", "milestone/7"},
             {"revision", 2},
             {"choice", Object{{"type", "level_up"},
                               {"choice_id", "level/3"},
                               {"candidate_ids", Value::array({"upgrade_ch1_heavy_hand",
                                                               "upgrade_ch1_steady_guard"})}}}});
}

void show_settlement(Game& game) {
  const Value rows = Value::array({Object{{"label", "赚到的金币"}, {"count", 525}, {"reward", 21}},
                                   Object{{"label", "得到的魔具"}, {"count", 3}, {"reward", 24}}});
  game.cycle.set("lifecycle", "settlement");
  game.cycle.set("settlement", Object{{"base_reward", 45},
                                      {"ad_status", "available"},
                                      {"breakdown", Object{{"version", 2}, {"rows", rows}}}});
}

void show_revival(Game& game) {
  game.state.revive_offer = true;
}

void show_draft(Game& game) {
  game.cycle.set("lifecycle", "start_draft");
  const Value offered =
      Value::array({"artifact_ch1_owls_lens", "artifact_ch1_oak_seed", "artifact_ch1_warm_stone"});
  game.cycle.set("start_draft", Object{{"pick_count", 2},
                                       {"candidate_count", 3},
                                       {"candidate_ids", offered},
                                       {"selected_ids", Value::array()},
                                       {"pool", offered},
                                       {"offer_version", 1},
                                       {"config", Object{{"reroll_cost", 15}}}});
}

constexpr char kMain[] = "main";
constexpr char kSettings[] = "settings";
constexpr char kExit[] = "exit";
constexpr char kNextDay[] = "next_day";
constexpr char kJournal[] = "journal";

// Sets out for a dungeon, and goes from room to room as far as that. All of them are cleared.
void walk(Game& game, const std::string& dungeon_id, int steps) {
  game.run = played::with_expedition(game.run, game.content(), dungeon_id, 1);
  Value expedition = game.run["chapter1"]["exploration"];
  for (int i = 0; i < steps; ++i) {
    const Value here = expedition["current_room_instance_id"];
    for (const char* const list : {"cleared_node_ids", "resolved_node_ids"}) {
      expedition.push(list, here);
    }
    expedition.set("current_floor_graph", "nodes", here.as_text(), "status", "cleared");
    for (const Value& edge : expedition["current_floor_graph"]["edges"]) {
      const Value next = edge["from"] == here ? edge["to"] : edge["from"];
      const bool leads_on = edge["from"] == here || edge["to"] == here;
      if (!leads_on || expedition["discovered_node_ids"].contains(next)) continue;
      expedition.set("current_room_instance_id", next);
      expedition.push("discovered_node_ids", next);
      break;
    }
  }
  expedition.set("current_floor_graph", "nodes", expedition.text("current_room_instance_id"),
                 "status", "cleared");
  game.run.set("chapter1", "flags", "dungeon_stamina_intro_seen", true);
  game.run.set("chapter1", "exploration", expedition);
}

// Lets the prince stand in the dungeon's first room with that of its kind.
void stand_before(Game& game, const std::string& dungeon_id, const char* kind) {
  walk(game, dungeon_id, 0);
  Value chapter = game.run["chapter1"];
  Value expedition = chapter["exploration"];
  for (const auto& [id, node] : expedition["current_floor_graph"]["nodes"].members()) {
    if (node.text("room_kind") == kind) expedition.set("current_room_instance_id", id);
  }
  const Value entered = RoomResolver::begin(game.content(), chapter, expedition);
  game.run.set("chapter1", entered["chapter1"]);
}

// Makes the room where the prince stands one that is seldom found.
void find_special_room(Game& game, const std::string& kind) {
  walk(game, "dungeon_ch1_goblin_camp", 1);
  const std::string id = "room_ch1_special_" + kind;
  Value chapter = game.run["chapter1"];
  chapter.set("gold", 300);
  chapter.change("exploration", [&](Value& expedition) {
    const std::string here = expedition.text("current_room_instance_id");
    Value node = expedition["current_floor_graph"]["nodes"][here];
    node.set_all({{"room_id", id},
                  {"room_kind", "event"},
                  {"status", "unvisited"},
                  {"special_room_kind", kind},
                  {"definition_snapshot", game.content().get_definition("rooms", id)}});
    node.set("definition_snapshot", "special_schedule_only", false);
    expedition.set("current_floor_graph", "nodes", here, node);
  });
  RngService rng;
  rng.import_state(game.run["rng_streams"]);
  const Value entered = RoomResolver::begin(game.content(), chapter, chapter["exploration"],
                                            Object{}, Object{}, &rng);
  game.run.set("chapter1", entered["chapter1"]);
}

void show_entry(Game& game) {
  game.state.page = "entry";
  game.state.entry = Object{{"entry_id", "dungeon_ch1_goblin_camp"},
                            {"text_id", "text_dungeon_ch1_goblin_camp"},
                            {"description_text_id", "text_dungeon_ch1_goblin_camp_description"},
                            {"enabled", true},
                            {"time_cost", 10},
                            {"entry_fee_gold", 20},
                            {"payment_kind", "gold"}};
}

void show_withdraw(Game& game) {
  walk(game, "dungeon_ch1_goblin_camp", 0);
  game.state.page = "withdraw";
}

// Lets the prince stand at the floor's other way out, of that kind.
void find_exit(Game& game, const char* kind) {
  walk(game, "dungeon_ch1_goblin_camp", 0);
  game.state.room_panel_open = true;
  game.run.change("chapter1", "exploration", [&](Value& expedition) {
    const std::string exit = expedition["exit_points"]["points"][0].text("node_id");
    expedition.set("exit_points", "points", 0, "kind", kind);
    expedition.set("exit_points", "points", 0, "title", ExplorationExitRules::title(kind));
    expedition.set("current_floor_graph", "nodes", exit, "status", "safe");
    expedition.set("current_room_instance_id", exit);
    expedition.push("pending_loot", "equipment_instances",
                    Object{{"instance_id", "equipment/found"},
                           {"definition_id", "equipment_ch1_goblin_cleaver"}});
  });
}

// Has the prince choose among upgrades.
void choose_upgrade(Game& game, const char* type) {
  walk(game, "dungeon_ch1_goblin_camp", 1);
  game.run.set("chapter1", "exploration", "blocking_choice",
               Object{{"type", type},
                      {"choice_id", "choice/1"},
                      {"max_hp_cost", 9},
                      {"candidate_ids", Value::array({"upgrade_ch1_willpower", "upgrade_ch1_might",
                                                      "upgrade_ch1_dexterity"})}});
}

// Opens a part of the prince's sheet, when he has learned and found a few things.
template <const char* tab>
void open_sheet(Game& game) {
  game.state.page = "character";
  game.state.character_tab = tab;
  Value prince = game.run["chapter1"]["prince"];
  prince.set("upgrade_levels", "upgrade_ch1_might", 2);
  prince.set("upgrade_levels", "upgrade_ch1_keen_edge", 1);
  game.run.set("chapter1", "prince", prince);
  game.run.push("chapter1", "inventory", "artifact_ids", "artifact_ch1_blood_crystal");
  for (const char* const id : {"equipment_ch1_goblin_cleaver", "equipment_ch1_wolf_tooth_knife"}) {
    game.run.push("chapter1", "inventory", "equipment_instances",
                  Object{{"instance_id", id}, {"definition_id", id}});
  }
}
constexpr char kStatus[] = "状态";
constexpr char kGear[] = "装备";
constexpr char kSkills[] = "技能";
constexpr char kPassives[] = "被动";
constexpr char kArtifacts[] = "魔具";

// The gate, after the last pursuer of a first campaign, or of one that ends with a final battle.
template <int64_t cycle_number, size_t page = 0>
void tell_time_sand(Game& game) {
  game.run = played::finished_campaign(cycle_number);
  game.cycle.set("active_run_id", game.run["run_id"]);
  game.state.sand_story = game.cycle.text("profile_id") + "/" + TimeSandStory::identity(game.run);
  game.state.sand_page = page;
}

void show_stamina_loss(Game& game) {
  game.run.set("chapter1", "interaction_feedback", "pending",
               Object{{"id", "feedback/2"},
                      {"body", "你靠着墙睡着了。搬运工把你送回协会，东西留在了下面。"},
                      {"stamina_losses", Value::array({"金币 12"})}});
}

}  // namespace

const std::vector<SamplePage>& SamplePage::all() {
  static const std::vector<SamplePage> pages = {
      {"main", open_shell<kMain>},
      {"settings", open_shell<kSettings>},
      {"growth", show_growth},
      {"exit", open_shell<kExit>},
      {"start_draft", show_draft},
      {"milestone_rewards", show_rewards},
      {"settlement", show_settlement},
      {"revive", show_revival},
      {"intro", [](Game& game) { game.run.set("chapter1", "intro_seen", false); }},
      {"error", [](Game& game) { game.state.error = "text_code_ui_phase7_ui_a1da3b5c2a0e"; }},
      {"battle", show_battle},
      {"speed_offer",
       [](Game& game) {
         show_battle(game);
         game.state.speed_offer = true;
         game.state.speed_request = "sample/ad/1";
       }},
      {"choice", show_choice},
      {"receipt", show_receipt},
      {"event", show_event},
      {"day7_pursuer", show_pursuer},
      {"npc", show_person},
      {"service", show_service},
      {"shop", show_shop},
      {"location", show_location},
      {"move", show_move},
      {"next_day", open<kNextDay>},
      {"journal", open<kJournal>},
      {"equipment_sale", show_sale},
      {"map", [](Game&) {}},
      {"floor", [](Game& game) { walk(game, "dungeon_ch1_goblin_camp", 2); }},
      {"entry", show_entry},
      {"room", [](Game& game) { stand_before(game, "dungeon_ch1_goblin_camp", "event"); }},
      {"room_battle", [](Game& game) { stand_before(game, "dungeon_ch1_goblin_camp", "combat"); }},
      {"special_room", [](Game& game) { find_special_room(game, "black_market"); }},
      {"day7_outcome",
       [](Game& game) { game.run.set("chapter1", "day7_pursuer_state", "resolved"); }},
      {"withdraw", show_withdraw},
      {"exit_stairs", [](Game& game) { find_exit(game, "stairs"); }},
      {"exit_rune", [](Game& game) { find_exit(game, "rune"); }},
      {"choice", [](Game& game) { choose_upgrade(game, "level_up"); }},
      {"demon_contract", [](Game& game) { choose_upgrade(game, "demon_contract"); }},
      {"stamina_intro",
       [](Game& game) {
         walk(game, "dungeon_ch1_goblin_camp", 0);
         game.run.set("chapter1", "flags", "dungeon_stamina_intro_seen", false);
       }},
      {"stamina_loss", show_stamina_loss},
      {"time_sand", tell_time_sand<1>},
      {"time_sand_turns", tell_time_sand<1, 4>},
      {"time_sand_fails", tell_time_sand<4, 4>},
      {"character", open_sheet<kStatus>},
      {"character_gear", open_sheet<kGear>},
      {"character_skills", open_sheet<kSkills>},
      {"character_passives", open_sheet<kPassives>},
      {"character_artifacts", open_sheet<kArtifacts>},
  };
  return pages;
}
