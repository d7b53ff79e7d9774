#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What an expedition has of stamina on each floor, and the supplies that give some back.
struct StaminaSupplies {
  // How many supplies a floor has: {guaranteed, extra_chance_bp}.
  static Value supply_budget(int64_t depth);
  // Readies the stamina of a new floor and places its supplies, once for each floor: {ok}, or
  // {ok: false, code, error}.
  static Value initialize_floor(const ContentDB& content, RngService& rng, const Value& chapter,
                                Value& exploration);
  // What the prince can still use in the current room, as ids of supply rooms.
  static Value available_supplies(const Value& exploration);
  // What a supply does, line by line.
  static std::string option_summary(const Value& option);
  // What is lost with an expedition's loot, except for the one piece that is kept.
  static Value loss_lines(const ContentDB& content, const Value& pending_loot,
                          const std::string& kept_instance_id);
};
