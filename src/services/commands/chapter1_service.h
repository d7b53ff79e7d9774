#pragma once

#include <string>
#include <vector>

#include "core/service_command.h"
#include "services/commands/run_commands.h"

// All that the player does in the world above the dungeons. In spite of its name it serves every
// chapter.
//
// An answer is what the screen shows next: {ok, document, chapter1, moves, map_graph, side_quests,
// services, beggars, dragon_quest}, and what a command adds to it. A failure is {ok: false, code,
// error}, with the run as `document` where the screen may have an older one, or what the save
// service has answered.
//
// A command that leads to a battle answers as `BattleSessionService` does, with the kind of battle
// as `phase4_status`.
//
// What comes of a command by itself, such as the evening after the last of the day's time, is part
// of it. Each step is saved before the next begins, and `snapshot` takes up what was interrupted.
class Chapter1Service : public RunCommands {
 public:
  using RunCommands::RunCommands;
  ~Chapter1Service() override { end_tasks(); }

  // What the player can have it do, by name.
  static const std::vector<ServiceCommand<Chapter1Service>>& commands();

  // The world as it is. While a command is at work, this only looks.
  Task<Value> snapshot();
  Task<Value> complete_intro();
  Task<Value> acknowledge_guild_fee_notice();
  Task<Value> acknowledge_result(std::string receipt_id, bool leave_dialogue = false);

  Task<Value> next_day();
  Task<Value> choose_world_level_up(std::string upgrade_id);

  Task<Value> preview_move(std::string target_map_id);
  // Refuses: the player has to see first what a move costs.
  Task<Value> move_to(std::string target_map_id);
  Task<Value> confirm_move(std::string target_map_id, std::string expected_source_map_id,
                           int64_t expected_time_cost);
  Task<Value> open_location_panel();
  Task<Value> close_location_panel();

  Task<Value> start_side_quest(std::string event_id);
  // Refuses: an event is left only through one of its options.
  Task<Value> close_current_event();
  Task<Value> choose_event_option(std::string option_id);

  // Fights the battle that the run waits for, or tells again how it went.
  Task<Value> recover_pending_event_battle();
  Task<Value> retry_failed_battle();
  // Applies its outcome. The player must have seen the battle.
  Task<Value> complete_event_battle();

  // Talks with the people of the first two chapters, and those of the later ones, which can bring
  // about anything. `ui_action` is what the screen opens next.
  Task<Value> open_dialogue(std::string speaker_id);
  Task<Value> advance_dialogue(std::string speaker_id, std::string node_id, std::string choice_id);
  Task<Value> open_chapter2_dialogue(std::string root_id);
  Task<Value> advance_chapter2_dialogue(std::string choice_id);

  Task<Value> donate_beggar(std::string beggar_id);
  Task<Value> answer_dragon_help(bool accept);
  Task<Value> enter_dragon_valley();
  Task<Value> leave_dragon_valley();
  Task<Value> offer_dragon_relics(std::string operation_id);
  Task<Value> start_dragon_guardian();

  // Stands the pursuer who ends a chapter, and goes on once the player has seen the battle: after a
  // victory to the rewards (`campaign_milestone`), after a defeat to the end of the run.
  Task<Value> start_day7_pursuer() { return start_pursuer(7); }
  Task<Value> start_day14_pursuer() { return start_pursuer(14); }
  Task<Value> start_day21_pursuer() { return start_pursuer(21); }
  Task<Value> complete_day7_pursuer() { return complete_pursuer(7); }
  Task<Value> complete_day14_pursuer() { return complete_pursuer(14); }
  Task<Value> complete_day21_pursuer() { return complete_pursuer(21); }
  // Ends the run after its last chapter.
  Task<Value> end_completed_campaign();

  // For developers, in debug builds.
  Task<Value> setup_diagnostic_event(std::string event_id, int64_t day, std::string location_id);
  Task<Value> setup_diagnostic_day7();

  Task<Value> use_service(std::string service_id, std::string option_id = "");
  Task<Value> sell_equipment(std::string instance_id);
  Task<Value> sell_equipment_batch(Value instance_ids);

  Task<Value> switch_partner(std::string partner_id);
  Task<Value> save_default_formation(Value formation);
  Task<Value> equip_item(std::string instance_id);
  Task<Value> set_equipped_skills(Value ids);

 private:
  Value _response(const Value& run) const override;

  // These go on from a run that was saved.
  Task<Value> take_up();
  Task<Value> take_up(Value run);
  Task<Value> _begin_arrival(Value run);
  Task<Value> _resolve_non_battle_choice(Value run);
  Task<Value> _finalize_day_if_ready(Value run);
  // Begins a battle, as `WorldBattles::pending` names it.
  Task<Value> _start_battle(Value run, Value battle);

  Task<Value> start_pursuer(int64_t day);
  Task<Value> complete_pursuer(int64_t day);

  Task<Value> put_result_away(std::string receipt_id, bool leave_dialogue);
  Task<Value> take_event_option(std::string option_id);
  Task<Value> visit_dragon(Rule rule);
  Task<Value> face_guardian();
  Task<Value> visit_service(std::string service_id, std::string option_id);
  Task<Value> note_intro_in_profile(Value run_id);
};
