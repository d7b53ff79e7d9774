/*
 * Takes a fresh run to one of eight prepared situations and offers a list to pick them from.
 * load_checkpoint looks up the key in CHECKPOINTS, applies a measured build, lets the checkpoint's
 * prepare function adjust the chapter, saves the run and enters the dungeon. Only then does
 * move_to_floor build the wanted floor in the document that comes back, drawing on the random
 * streams stored in that run, and a second save keeps the result. A failure at any step is
 * returned at once, and the later steps don't run.
 */
#include "ui_dev/diagnostics/phase5_qa_fixtures.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "core/failure.h"
#include "core/host.h"
#include "engine/control/box.h"
#include "engine/control/button.h"
#include "engine/control/option_list.h"
#include "services/builds/encounter_scaling.h"
#include "services/documents/stamina_rules.h"
#include "services/floors/floor_graph_generator.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/test_entries/staged_expedition.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"

namespace {

constexpr char kLoad[] = "text_code_ui_phase5_qa_fixtures_5b0c7d1f2a94";

constexpr char kGoblins[] = "dungeon_ch1_goblin_camp";
constexpr char kBones[] = "dungeon_ch1_bone_catacomb";
constexpr char kWilderness[] = "dungeon_ch1_wilderness_depths";
constexpr char kAilin[] = "unit_ch1_partner_ailin";
constexpr char kWeaponRack[] = "room_ch1_goblin_weapon_rack";

using Checkpoint = Phase5QaFixtures::Checkpoint;

// Fills the prepare column for checkpoints that need no change, so that load_checkpoint can call
// it without testing for null.
void leave_as_it_is(Value&) {}

// Has to run before the expedition is entered. The row for this checkpoint has floor 0, so
// move_to_floor later depends on a target_floor in the partner_special_slot of the entered
// expedition.
void let_hearn_wait(Value& chapter) {
  chapter.set("series", "hearn", "state", 1);
  chapter.set("series", "hearn", "scheduled_hook", true);
}

// She has to be met before she can come along.
void let_ailin_wait(Value& chapter) {
  chapter.set("series", "ailin", "state", 2);
  chapter.set("series", "ailin", "scheduled_hook", true);
  // The build is applied first, and bring_company may have made her the active partner with a
  // recruited record. Both are taken back here.
  chapter.set("party", "active_partner_id", "");
  chapter.set("party", "recruited_partners", kAilin, "recruited", false);
}

// apply_build ends by filling current_hp up to max_hp, so this loss only lasts because prepare
// runs after it.
void wound(Value& chapter) {
  chapter.set("prince", "current_hp", 40);
}

// Alone, with one point of health and a pack to lose.
void doom(Value& chapter) {
  chapter.set("prince", "current_hp", 1);
  // Replaces the whole list, so the passives that the build's recipe brought are gone and this one
  // alone remains.
  chapter.set("prince", "endpoint_passive_ids",
              Value::array({"upgrade_ch1_endpoint_goblin_escape_pack"}));
  // The partner is stored as an id, where an empty text means nobody, while the hireling is an
  // object and is cleared with null.
  chapter.set("party", "active_partner_id", "");
  chapter.set("party", "hireling", nullptr);
}

// Looks at the first character of room_id: "" means a boss floor. The pointer itself must
// therefore never be null in the table.
bool is_before_boss(const Checkpoint& checkpoint) {
  return !*checkpoint.room_id;
}

// {ok, graph}: the floor with the room that the checkpoint is about.
Value make_floor(const ContentDB& content, RngService& rng, const Checkpoint& checkpoint,
                 const Value& chapter, const Value& exploration) {
  Value rooms = Value::array();
  if (!is_before_boss(checkpoint)) {
    // Asks the generator for this one room, placed on "main". On a boss floor the list of
    // overrides stays empty.
    rooms.push(Object{
        {"slot", "debug_representative"}, {"room_id", checkpoint.room_id}, {"placement", "main"}});
  }
  // The floor index and the strength stage are read from the exploration, so leave_floor must have
  // set them before this call.
  return FloorGraphGenerator::generate(
      content, rng,
      Object{{"exploration_id", exploration["exploration_id"]},
             {"exploration_type", exploration["exploration_type"]},
             {"dungeon_id", checkpoint.dungeon_id},
             {"floor_index", exploration["current_floor"]},
             {"strength_stage", exploration["strength_stage"]},
             {"preboss_elite_count", 0},
             {"skill_special_room_count", 0},
             {"generation_strategy_version", exploration["generation_strategy_version"]},
             {"learned_skill_ids", chapter["prince"]["learned_skill_ids"]},
             {"special_overrides", rooms}});
}

// Lets the prince stand at the entry, or in front of the boss's door.
void arrive(const Value& graph, Value& exploration) {
  // The entry comes first and each room of kind "preparation" is added behind it, so the last
  // element is where he will stand. With only the entry known he stands there; with {entry,
  // preparation} he stands in the preparation room.
  std::vector<std::string> known = {graph.text("entry_node_id")};
  for (const auto& [id, room] : graph["nodes"].members()) {
    if (room.text("room_kind") == "preparation") known.emplace_back(id);
  }
  // The graph has to be in the exploration before the loop below, which marks the known rooms as
  // safe inside it.
  exploration.set_all({{"current_floor_graph", graph},
                       {"entry_node_id", graph["entry_node_id"]},
                       {"exit_node_id", graph["exit_node_id"]},
                       {"current_room_instance_id", known.back()}});
  Value ids = Value::array();
  for (const std::string& id : known) {
    ids.push(id);
    exploration.set("current_floor_graph", "nodes", id, "status", "safe");
  }
  // Every known room counts as discovered, cleared and resolved. The lists are replaced, so no ids
  // of the former floor remain in them.
  for (const char* const list : {"discovered_node_ids", "cleared_node_ids", "resolved_node_ids"}) {
    exploration.set(list, ids);
  }
}

// Forgets all that belongs to the floor on which he has just entered.
void leave_floor(int64_t floor, int64_t stage, Value& exploration) {
  // The shown stages always begin with 0, and a higher stage is added only when there is one:
  // stage 2 gives {0, 2}, stage 0 gives {0} and not {0, 0}.
  exploration.set_all(
      {{"current_floor", floor},
       {"strength_stage", stage},
       {"shown_strength_stages", stage > 0 ? Value::array({0, stage}) : Value::array({0})},
       {"blocking_choice", nullptr},
       {"room_resolution", nullptr},
       {"stamina", StaminaRules::empty()}});
}

// Gives him something that he could lose.
Value find_loot(const ContentDB& content, RngService& rng, Value& chapter, Value& exploration) {
  Value reward = content.get_definition("rooms", kWeaponRack)["reward_profile"];
  if (!reward.has("equipment_count")) reward.set("equipment_count", 1);  // the rack asks him first
  const Value found = ExplorationLootService::generate_room_loot(
      content, rng, chapter, exploration,
      Object{{"instance_id", "room/debug/checkpoint-loot"}, {"room_id", kWeaponRack}}, reward);
  // The loot service answers with both documents, and they replace the caller's. After a failure
  // the caller's stay as they were, and move_to_floor passes the failure on.
  if (found.flag("ok")) {
    chapter = found["chapter1"];
    exploration = found["exploration"];
  }
  return found;
}

// Moves an expedition that has just begun to the checkpoint's floor.
Value move_to_floor(const ContentDB& content, const Checkpoint& checkpoint, Value& run) {
  // The helpers below work on these two values. The run is written only at the end, after the last
  // step that can fail.
  Value chapter = run["chapter1"];
  Value exploration = chapter["exploration"];
  // A positive floor in the table is taken as it is, such as 6 for the bosses. For 0 the entered
  // expedition tells on which floor its partner waits; if that isn't positive either, there is
  // nowhere to go.
  const int64_t floor = checkpoint.floor > 0
                            ? checkpoint.floor
                            : exploration["partner_special_slot"].integer("target_floor");
  if (floor <= 0) return failure("no partner waits on this expedition");
  // The seed only creates the generator. Its streams are then taken from the run, so the draws
  // below continue from the stored state.
  RngService rng(run.text("run_seed"));
  if (rng.import_state(run["rng_streams"]) != RngService::Status::kOk) {
    return failure("checkpoint RNG restore failed");
  }
  const Value dungeon = content.get_definition("dungeons", checkpoint.dungeon_id);
  // Comes before make_floor, which reads the new floor and stage, and before arrive, which fills
  // in the rooms of that floor.
  leave_floor(floor, EncounterScaling::strength_stage(dungeon, floor), exploration);
  if (is_before_boss(checkpoint)) exploration.set("battle_wins", 3);
  const Value made = make_floor(content, rng, checkpoint, chapter, exploration);
  if (!made.flag("ok")) return made;
  arrive(made["graph"], exploration);
  // Needs the graph and the current room that arrive has just stored. It shares the generator with
  // make_floor, so changing the order of the two would change what is drawn.
  const Value furnished = StagedExpedition::furnish(content, rng, chapter, exploration);
  if (!furnished.flag("ok")) return furnished;
  exploration.set("exploration_rng_state", rng.export_state());
  if (checkpoint.key == "elite_defeat") {
    const Value found = find_loot(content, rng, chapter, exploration);
    if (!found.flag("ok")) return found;
  }
  // Written from the inside out: the exploration goes into the chapter before the chapter goes
  // into the run, or the run would miss the new floor.
  chapter.set("exploration", exploration);
  run.set("chapter1", chapter);
  run.set("rng_streams", rng.export_state());
  return Object{{"ok", true}};
}

}  // namespace

// A row gives key, label, build class, dungeon, floor, room and prepare function. So
// "elite_defeat" takes build B to floor 31 with the wolf king's room and runs doom first. Keys
// must differ, since the search stops at the first match. The size 8 stands here and in the
// header; with fewer rows the rest would hold null pointers.
const Checkpoint Phase5QaFixtures::CHECKPOINTS[8] = {
    {"goblin_boss", "text_code_ui_phase5_qa_fixtures_0e6a1c83b5d7", "C", kGoblins, 6, "",
     leave_as_it_is},
    {"bone_boss", "text_code_ui_phase5_qa_fixtures_1d92f4a70c6e", "B", kBones, 6, "",
     leave_as_it_is},
    {"hearn", "text_code_ui_phase5_qa_fixtures_2c7b08e5d3f1", "C", kWilderness, 0,
     "room_ch1_wilderness_hearn_h2_special", let_hearn_wait},
    {"ailin", "text_code_ui_phase5_qa_fixtures_3fa4d6190b82", "C", kWilderness, 0,
     "room_ch1_wilderness_ailin_herb_special", let_ailin_wait},
    {"gray_wolf", "text_code_ui_phase5_qa_fixtures_48e0c2b7f65a", "C", kWilderness, 1,
     "room_ch1_wilderness_gray_wolf_special", leave_as_it_is},
    {"recovery", "text_code_ui_phase5_qa_fixtures_59d31a8e7c40", "C", kGoblins, 2,
     "room_ch1_goblin_supply_tent", wound},
    {"equipment", "text_code_ui_phase5_qa_fixtures_6ab5f70d2e93", "C", kGoblins, 2, kWeaponRack,
     leave_as_it_is},
    {"elite_defeat", "text_code_ui_phase5_qa_fixtures_7c18e9d4a0b6", "B", kWilderness, 31,
     "room_ch1_wilderness_wolf_king_elite", doom},
};

void Phase5QaFixtures::add_checkpoint_controls(Control& parent,
                                               std::function<void(const std::string& key)> load) {
  constexpr int kFontSize = 32;
  constexpr float kHeight = 108;
  if (!has_tag("debug")) return;
  std::vector<std::string> labels;
  // The labels keep the order of the table, because the button uses the position in the list as an
  // index into CHECKPOINTS.
  for (const Checkpoint& checkpoint : CHECKPOINTS) {
    labels.push_back(PlayerText::resolve(checkpoint.label));
  }
  auto& column = parent.add<Column>(16);
  auto& list = column.add<OptionList>(kFontSize)
                   .set_options(std::move(labels))
                   .set_name("Checkpoints")
                   .set_min_height(kHeight);
  auto& button = column.add<Button>(PlayerText::resolve(kLoad), kFontSize)
                     .set_name("LoadCheckpoint")
                     .set_min_height(kHeight);
  // The choice is read when the button is pressed, so the list must live as long as the button;
  // both belong to the same column. The callback is moved into the handler because this method has
  // returned by then.
  Phase8Art::decorate_button(button).on_press(
      [&list, load = std::move(load)] { load(std::string(CHECKPOINTS[list.choice()].key)); });
}

Task<Value> Phase5QaFixtures::load_checkpoint(const ContentDB& content, SaveService& saves,
                                              ExplorationService& expeditions, Value run,
                                              std::string key) {
  // Compares the key with the key field of each row. An unknown key gives the end of the table,
  // which must be ruled out before the pointer is used.
  const auto* const checkpoint = std::ranges::find(CHECKPOINTS, key, &Checkpoint::key);
  if (!has_tag("debug") || checkpoint == std::end(CHECKPOINTS)) {
    co_return failure("invalid Debug checkpoint");
  }
  const Value built = apply_build(content, run, checkpoint->build_class);
  if (!built.flag("ok")) co_return built;
  run = built["document"];
  // After the build, because some of these functions override the health, passives or company that
  // it has set.
  run.change("chapter1", checkpoint->prepare);
  run.set("chapter1", "diagnostic", "phase5_checkpoint", key);
  // enter is given only the dungeon's id and not the run, so the prepared run has to be stored
  // before that call.
  const Value saved = co_await saves.save("run", run);
  if (!saved.flag("ok")) co_return saved;
  const Value entered = co_await expeditions.enter(checkpoint->dungeon_id);
  if (!entered.flag("ok")) co_return entered;
  // The entered document replaces the local run, since it holds the exploration that move_to_floor
  // works on.
  run = entered["document"];
  const Value moved = move_to_floor(content, *checkpoint, run);
  // The moved run is saved only when the move succeeded; otherwise the answer is the failure from
  // move_to_floor.
  co_return moved.flag("ok") ? co_await saves.save("run", run) : moved;
}
