/*
 * Fills one console with the calls of every subsystem declared in calls.h; should two of them
 * register the same name, the later one wins.
 */
#include "console/calls.h"

void add_all_calls(Console& console) {
  add_core_calls(console);
  add_content_calls(console);
  add_battle_calls(console);
  add_floor_calls(console);
  add_room_calls(console);
  add_build_calls(console);
  add_description_calls(console);
  add_world_calls(console);
  add_campaign_calls(console);
  add_exploration_calls(console);
  add_save_calls(console);
  add_command_calls(console);
  add_lab_calls(console);
  add_balance_calls(console);
}
