#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The ways from a finished floor to the next one.
struct Descent {
  // Whether there is no next one: the later chapters' dungeons have a bottom.
  static bool is_at_bottom(const ContentDB& content, const Value& exploration);
  // What keeps the prince from going down now, as he is told; "" when nothing does.
  static std::string obstacle(const ContentDB& content, const Value& run);
  // Goes down the stairs, or on from a beaten boss. The next floor is still to be made.
  static Value descend(const ContentDB& content, Value& run);
  // Stays on the floor of a beaten boss, whose room is safe from then on.
  static Value finish_endpoint_room(Value& run);
  // Has read what moving costs.
  static Value acknowledge_dungeon_stamina_intro(Value& run);

  // What an expedition keeps of the floor that it leaves.
  static Value _compact_floor_history(const Value& exploration);
};
