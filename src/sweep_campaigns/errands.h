#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sweep_campaigns/habit.h"
#include "sweep_campaigns/taste.h"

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

  Errands(const ContentDB& content, const Value& run, const Habit& habit, const Taste& taste);

  const Errand& best() const { return best_; }
  // The first place on the way there.
  std::string next_place() const { return way(from_here_, best_.place).first_place; }

 private:
  struct Way {
    std::string first_place;
    int64_t time;
  };
  using Ways = std::map<std::string, Way>;  // by where they lead

  // Where the chapter's trips begin, and what the way down takes.
  struct Crossroads {
    std::string place;
    int64_t time;
  };
  static Crossroads crossroads_of(const ContentDB& content, int64_t chapter);

  void consider(Errand errand);
  void consider_service(const Value& service);
  void consider_artifacts(const Value& service);
  void consider_equipment(const Value& service);
  int64_t worth_of(const Value& service) const;
  int64_t gold_at(const std::string& place) const;
  Ways ways_from(const std::string& place) const;
  static Way way(const Ways& ways, const std::string& to);

  const ContentDB& content_;
  const Value chapter_;
  const Value domain_;  // of a later chapter
  const Value prince_;
  const Taste& taste_;
  const int64_t chapter_number_;
  const int64_t spare_;   // what he could get for equipment that he doesn't wear
  const int64_t wounds_;  // in hundredths of his health
  const bool is_last_day_;
  const bool lacks_skill_;
  const bool lacks_hireling_;
  const Crossroads crossroads_;
  const Ways from_here_;
  const Ways from_crossroads_;
  bool will_travel_ = false;
  Errand best_;
};
