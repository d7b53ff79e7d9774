#pragma once

#include <string_view>

#include "core/value.h"

namespace battles {

// What a unit carries through the battle: a modifier of its build, or a trait of its kind.
struct Passive {
  Passive(const Value& id, const Value& document)
      : document(document),
        id(id),
        type(document.text("type")),
        trigger(document.text("trigger")) {}

  int64_t integer(std::string_view name, int64_t otherwise = 0) const {
    return document.integer(name, otherwise);
  }
  // The place of one of its counters or marks in the unit's passive state.
  std::string key(std::string_view suffix) const { return id.as_text() + std::string(suffix); }

  Value document;  // the views below look into it
  Value id;
  std::string_view type;
  std::string_view trigger;
};

}  // namespace battles
