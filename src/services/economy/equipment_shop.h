#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Who sells equipment in the later chapters: a few pieces a day, each of them once. The chapter's
// domain remembers what was sold.
struct EquipmentShop {
  // What is there today, as {id, minimum_day}.
  static Value daily_equipment_offers(const ContentDB& content, const Value& chapter);
  // {enabled, reason, gold_cost, equipment_id}, the reason being what the player reads. What is not
  // there has no price.
  static Value equipment_offer_availability(const ContentDB& content, const Value& chapter,
                                            const Value& domain, const std::string& equipment_id);
  // Hands over what was paid for.
  static void commit_purchase(const ContentDB& content, Value& chapter, Value& domain,
                              const std::string& equipment_id);
};
