#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The prince sells what he no longer wears. Prices and buyers are in `EquipmentSelling`.
struct EquipmentSale {
  // {ok}
  static Value sell_equipment(Value& run, const std::string& instance_id);
  // All of it or nothing: {ok}. A refusal names in `skipped` what cannot be sold.
  static Value sell_equipment_batch(const ContentDB& content, Value& run,
                                    const Value& instance_ids);
};
