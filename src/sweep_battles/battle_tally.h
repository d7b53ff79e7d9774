#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "services/content/content_db.h"

// What came of many battles: who wins them, how long they last, which could have gone either way,
// and who never does anything.
class BattleTally {
 public:
  // The battles are those of a chapter and a cycle, fought by princes whose profile has that much
  // growth.
  explicit BattleTally(const ContentDB& content, int64_t chapter = 1, int64_t cycle = 1,
                       int64_t growth = 0);

  // Whether there is anybody to fight in that chapter yet.
  bool has_opponents() const { return !opponents_.empty(); }

  // Draws a company and an encounter that it might meet, and lets them fight.
  void add_battle(int64_t number);

  // Why battles could not begin or came to no result.
  const std::set<std::string>& failures() const { return failures_; }
  int64_t won() const { return all().won; }
  // The most action opportunities that any battle took.
  int64_t longest() const { return all().longest; }
  // The chapter's units and skills that could have acted and never did.
  std::vector<std::string> silent() const;
  // A row for each encounter, then all of the above.
  std::string report() const;

 private:
  struct Battles {
    int64_t fought = 0;
    int64_t won = 0;
    int64_t health = 0;   // in hundredths of the prince's full health, over all victories
    int64_t actions = 0;  // opportunities, over all battles
    int64_t longest = 0;
    int64_t repeated = 0;
    int64_t open = 0;  // of those: could have gone either way

    Battles& operator+=(const Battles& other);
  };
  using BattlesByWay = std::map<std::string_view, Battles>;

  Battles all() const;
  void note_actors(const Value& battle);
  static std::string row(const std::string& name, const BattlesByWay& battles);

  const ContentDB& content_;
  const int64_t chapter_;
  const int64_t cycle_;
  const int64_t growth_;
  Value opponents_ = Value::array();  // the chapter's encounters
  std::map<std::string, BattlesByWay> encounters_;
  std::set<std::string> actors_;  // ids of units and of skills
  std::set<std::string> failures_;
};
