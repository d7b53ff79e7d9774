#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "services/content/content_db.h"

// What came of many battles: who wins them, how long they last, and who never does anything.
class BattleTally {
 public:
  explicit BattleTally(const ContentDB& content) : content_(content) {}

  // Draws a company and an encounter that it might meet, and lets them fight.
  void add_battle(int64_t number);

  // Why battles could not begin or came to no result.
  const std::set<std::string>& failures() const { return failures_; }
  // The most action opportunities that any battle took.
  int64_t longest() const;
  // The units and skills that could have acted and never did.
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

    Battles& operator+=(const Battles& other);
  };
  using BattlesByWay = std::map<std::string_view, Battles>;

  void note_actors(const Value& battle);
  static std::string row(const std::string& name, const BattlesByWay& battles);

  const ContentDB& content_;
  std::map<std::string, BattlesByWay> encounters_;
  std::set<std::string> actors_;  // ids of units and of skills
  std::set<std::string> failures_;
};
