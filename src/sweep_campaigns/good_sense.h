#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sweep_campaigns/known_floor.h"
#include "sweep_campaigns/taste.h"

// What a careful player thinks of a step: the higher, the sooner he takes it. He judges by what the
// screen shows him, and plans no further than to the evening.
class GoodSense {
 public:
  GoodSense(const ContentDB& content, const Taste& taste, const Value& run);

  // `times`: how often he has done just that since the morning.
  int64_t worth(const Value& step, int64_t times) const;

 private:
  int64_t of_service(const std::string& id) const;
  int64_t use_of(const std::string& equipment_id) const;
  int64_t of_gear(const std::string& instance_id) const;
  int64_t of_skills(const Value& ids) const;
  int64_t of_partner(const std::string& id) const;
  int64_t of_dungeon(const std::string& id) const;
  int64_t of_road(const Value& location_id) const;
  static int64_t of_option(const Value& options, const Value& id);
  int64_t of_room(const std::string& id) const;
  bool leads_down(const Value& option_id) const;
  bool has_searched() const;

  const ContentDB& content_;
  const Taste& taste_;
  const Value chapter_;
  const Value exploration_;
  const KnownFloor floor_;
  const int64_t health_;  // in hundredths
  const int64_t stamina_;
  const bool is_hunted_;    // this evening
  const std::string here_;  // the room
  const bool is_homebound_;
};
