/*
 * Declares one registration function per subsystem, each adding its named calls to the given
 * console, and one that runs them all.
 */
#pragma once

#include "console/console.h"

// What can be called, by subsystem.
void add_core_calls(Console& console);
void add_content_calls(Console& console);
void add_battle_calls(Console& console);
void add_floor_calls(Console& console);
void add_room_calls(Console& console);
void add_build_calls(Console& console);
void add_description_calls(Console& console);
void add_world_calls(Console& console);
void add_campaign_calls(Console& console);
void add_exploration_calls(Console& console);
void add_save_calls(Console& console);
void add_command_calls(Console& console);
void add_lab_calls(Console& console);
void add_balance_calls(Console& console);

// A new subsystem must be added to this function's body too, or its calls stay unknown.
void add_all_calls(Console& console);
