#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "core/value.h"
#include "ui_dev/inventory/equipment_inventory_filters.h"

// All that the screen remembers by itself. What is shown follows from the run, the profile and
// this, and from nothing else. Nothing of it is saved.
struct ScreenState {
  // The page in front of the game: "main", "settings", "ad_settings", "growth" or "exit"; "" in the
  // game.
  std::string shell_page = "main";
  bool confirms_start = false;  // asks whether to begin although a settlement could be doubled
  int64_t selected_cycle = 0;   // 0 until the player has chosen one
  std::string profile_error;    // what went wrong with the profile
  std::string storage_trouble;  // why nothing can be written down, as far as the player can help it
  // Why something can't be read, by the status that loading it gave. "abandon_run" and
  // "meta_confirmation_required" are damaged for good, a "missing" run is gone, and an "unplayable"
  // one holds what the game no longer has.
  std::string damage;
  Value confirmation = Object{};    // {action, args, message}: what waits for the player's yes
  Value settings_draft = Object{};  // the settings as he changes them
  std::string settings_error;

  // The page that the player has opened in the game, by its name in due_page.cpp; "" is the map.
  std::string page;
  std::string error;  // what went wrong in the run
  bool debug_open = false;

  // In the world.
  int64_t shown_day = -1;  // the last that the player saw; 0 before the first, -1 before he plays
  Value npc = Object{};    // who or what is spoken to
  std::string service_id;
  bool hire_menu = false;
  std::string artifact_shop_tier = "c";
  Value entry = Object{};          // the way into a dungeon that is looked at
  Value move = Object{};           // the journey that is looked at
  std::string open_chat;           // the small talk whose answer is shown
  Value before_answer = Object{};  // what the prince's last answer may have changed
  std::string approached_event;    // whose first words were read
  // {page, service_id, location_id}: the shop to go on in after the next receipt.
  Value return_after_receipt = Object{};
  std::string intro_node_id = "dialogue_prince_intro_1";

  // In a dungeon.
  bool room_panel_open = false;

  // Receipts of several pages, and the last veil that was drawn over the screen.
  std::string stamina_receipt_id;
  int64_t stamina_receipt_step = 0;
  std::string stamina_fade_id;

  // What the player is about to change, until he applies it; see the pages for its context.
  std::string draft_context_id;
  Value draft_skills = Value::array();
  Value draft_formation = Object{};

  // What was unfolded last.
  std::string character_tab = "状态";
  bool shows_effects = false;
  EquipmentInventoryFilters::State equipment_filters;
  int64_t equipment_page = 0;
  std::string handbook_tab = "current";
  std::string handbook_topic = "first_week";
  bool handbook_ended_open = false;

  // Advertisements: the request that is open, its outcome until the profile has it, and what was
  // offered.
  std::string ad_request;
  std::string ad_outcome;
  // The same for the fastest speed of battles, while that is offered and until it is saved.
  bool speed_offer = false;
  std::string speed_request;
  std::string speed_outcome;
  bool revive_offer = false;

  // The story that ends a campaign: which one is told, its page, and those told to their end.
  std::string sand_story;
  size_t sand_page = 0;
  std::set<std::string> sand_told;

  std::map<std::string, float> scroll_places;  // of dialogs, by key
  std::set<std::string> read_texts;            // what need not appear letter by letter again
};
