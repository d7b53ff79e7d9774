#pragma once

#include <string>
#include <vector>

#include "core/service_command.h"
#include "services/commands/run_commands.h"

// All that the player does inside a dungeon or the wilderness.
//
// An answer is what the screen shows next: {ok, document, chapter1, entries, exploration,
// graph_model}, and what a command adds to it. A failure is {ok: false, code, error}, with the run
// as `document` where the screen may have an older one, or what the save service has answered.
//
// What comes of a command by itself is part of it, such as the floor to which the prince goes down,
// or the way home of one who was beaten. Each step is saved before the next begins, and `snapshot`
// takes up what was interrupted.
//
// While a result waits to be seen, the player can look at everything but do nothing.
class ExplorationService : public RunCommands {
 public:
  using RunCommands::RunCommands;
  ~ExplorationService() override { end_tasks(); }

  // What the player can have it do, by name.
  static const std::vector<ServiceCommand<ExplorationService>>& commands();

  // What the screen shows of a run that it already has.
  Value project_saved_run(const Value& run) const { return _response(run); }
  // The expedition as it is. While a command is at work, this only looks.
  Task<Value> snapshot();
  // Whether `snapshot` would take something up.
  static bool goes_on(const Value& run);

  // {ok, entries, document}: where the prince can set out.
  Task<Value> list_entries();
  Task<Value> enter(std::string entry_id);
  Task<Value> acknowledge_dungeon_stamina_intro();
  Task<Value> acknowledge_strength_warning();
  Task<Value> choose_survivor_boon(std::string option_id);

  Task<Value> preview_move(std::string target_room_instance_id);
  Task<Value> move_to(std::string target_room_instance_id,
                      std::string expected_source_room_instance_id);
  // Tells of the room where the prince is, as `current_room`.
  Task<Value> open_current_room();
  Task<Value> choose_room_option(std::string option_id);
  Task<Value> search_current_room();
  Task<Value> choose_hidden_passive(std::string choice_id, std::string upgrade_id);

  Task<Value> start_room_battle();
  // Finishes a battle that was interrupted.
  Task<Value> recover_battle();
  // Applies its outcome. The player must have seen the battle.
  Task<Value> complete_battle_playback();
  // Refuses: there is no way round a battle.
  Task<Value> abandon_room_battle();
  Task<Value> choose_level_up(std::string upgrade_id);
  Task<Value> choose_endpoint_artifact(std::string choice_id, std::string artifact_id);
  Task<Value> choose_endpoint_passive(std::string upgrade_id);
  // Takes one of the blessings, or "leave".
  Task<Value> choose_demon_contract(std::string choice_id, std::string selected_id);

  Task<Value> finish_endpoint_room();
  Task<Value> descend();
  // A rune wants a piece of the loot for the way out.
  Task<Value> withdraw(std::string offering_id = "");
  Task<Value> defeat();
  Task<Value> choose_desperate_satchel(std::string equipment_instance_id);

  Task<Value> equip_item(std::string equipment_instance_id);
  Task<Value> set_equipped_skills(Value skill_ids);
  Task<Value> prepare_expedition_skill(std::string skill_id);
  // Refuses: the party's formation is settled before it sets out.
  Task<Value> set_battle_formation(Value formation, bool save_as_default = false);
  Task<Value> open_stamina_supply(std::string room_id);
  Task<Value> choose_stamina_supply(std::string choice_id, bool accept);
  Task<Value> use_dry_ration();

 private:
  Value open_run(Value run) const override;
  Value _response(const Value& run) const override;

  // A command, with all that follows from it by itself. It is refused while another one is at work,
  // with that message, and while a result waits to be seen.
  Task<Value> act(std::string busy_message, Rule rule);
  Task<Value> act(std::string busy_message, DrawingRule rule);
  Task<Value> go_on(Task<Value> step);
  Task<Value> take_up(Value run);

  Task<Value> fight();
  Task<Value> finish_battle();
};
