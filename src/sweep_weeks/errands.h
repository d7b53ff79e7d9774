#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sweep_campaigns/taste.h"
#include "sweep_weeks/habit.h"

// What is still worth doing today in the world above the dungeons, wherever it is, as long as there
// is time for the way.
class Errands {
 public:
  struct Errand {
    std::string place;
    std::string id;      // a service or a quest; "" for a trip
    std::string option;  // of the service
    int64_t time = 0;
    int64_t worth = 0;  // nothing is worth doing any more when it is 0
  };

  Errands(const ContentDB& content, const Value& chapter, const Habit& habit, const Taste& taste);

  const Errand& best() const { return best_; }
  // The first place on the way there.
  std::string next_place() const { return way(here_, best_.place).first_place; }

 private:
  struct Way {
    std::string first_place;
    int64_t time;
  };

  void consider(Errand errand);
  void consider_service(const Value& service);
  void consider_shop(const Value& service);
  int64_t worth_of(const Value& service) const;
  int64_t gold_at(const Value& place) const;
  Way way(const std::string& from, const std::string& to) const;

  const ContentDB& content_;
  const Value chapter_;
  const Value prince_;
  const Taste& taste_;
  const std::string here_;
  const int64_t spare_;   // what he could get for equipment that he doesn't wear
  const int64_t wounds_;  // in hundredths of his health
  const int64_t trip_time_;
  const bool lacks_skill_;
  const bool lacks_hireling_;
  bool will_travel_ = false;
  Errand best_;
};
