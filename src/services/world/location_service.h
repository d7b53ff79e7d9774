#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What the places of the world offer: rest and meals, healing, lessons and work, hirelings, shops.
// The domain is the one of the chapter that the run is in. A failure is {ok: false, code, error}.
struct LocationService {
  // What a service would take, and all that is in the way: {ok, enabled, reasons, service_id,
  // service_kind, time_cost, gold_cost, time_shortfall, gold_shortfall}.
  static Value availability(const ContentDB& content, const Value& chapter,
                            const std::string& service_id, const Value& domain = Object{});
  // Takes its price and does it: {ok, chapter1, charged_time, charged_gold, chapter2}, the latter
  // being the domain, and `meal_receipt` or `training_receipt` for what makes the prince better.
  // The option says what is bought or chosen. Only meals draw.
  static Value apply(const ContentDB& content, const Value& chapter, const std::string& service_id,
                     const std::string& option_id, RngService& rng, const Value& domain = Object{});
  // Whether an option of a service can be taken: {enabled, reason}.
  static Value option_availability(const Value& chapter, const Value& option);
};
