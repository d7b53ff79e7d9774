#pragma once

#include <string>

#include "core/value.h"
#include "sim/rng/rng_service.h"

// The cook's dish of the day, which makes the prince a little better at something. Whoever asks
// before the meal hears what he will get.
struct CookMealRules {
  // {ok, attribute, dish_text_id, service_id, rng_context, already_eaten, rng_after}: where the
  // streams stand after the meal. A failure is {ok: false, code, error}.
  static Value preview(const Value& service, const Value& chapter, const RngService& rng);
  // What the cook of a service says about the dish for an attribute.
  static std::string dish_text_id(const Value& service, const std::string& attribute);
};
