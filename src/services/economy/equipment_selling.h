#pragma once

#include <string>

#include "core/value.h"

// Who buys the prince's equipment, and for how much.
struct EquipmentSelling {
  // What a piece brings, by its rarity.
  static int64_t sell_price(const Value& instance);
  // The market in the third chapter, before that the guild.
  static std::string sell_location(const Value& chapter);
  // {ok, item, price}, or {ok: false, error}
  static Value _sellable_instance(const Value& chapter, const std::string& instance_id);
  // {ok, chapter1, gold, definition_id}, or {ok: false, error}
  static Value sell_equipment(const Value& chapter, const std::string& instance_id);
  // All or nothing: {ok, chapter1, sold, total_gold, skipped}, or {ok: false, error, skipped}.
  static Value sell_equipment_batch(const Value& chapter, const Value& instance_ids);
  // Takes a piece of equipment out of the inventory; empty when it is not there.
  static Value remove_equipment_instance(Value& chapter, const std::string& instance_id);
};
