#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What came of many battles: who wins them, how long they last, and who never does anything. It is
// kept as a plain document, so that several processes can count and one add up.
class BattleTally {
 public:
  BattleTally() = default;
  explicit BattleTally(const Value& document) : document_(document) {}
  const Value& document() const { return document_; }

  // Draws a company and an encounter that it might meet, and lets them fight.
  void add_battle(const ContentDB& content, int64_t number);
  void add(const BattleTally& other);

  int64_t battles() const { return document_.integer("battles"); }
  // Battles that could not begin or came to no result, by reason.
  Value failures() const { return document_["failures"]; }
  // The most action opportunities that any battle took.
  int64_t longest() const { return document_.integer("longest"); }
  // The units and skills that could have acted and never did.
  Value silent(const ContentDB& content) const;
  // A row for each encounter with the wins of each way to build, then all of the above.
  std::string report(const ContentDB& content) const;

 private:
  void note(const std::string& way, const std::string& encounter_id, const Value& answer);

  // {battles, longest, failures: {reason: count}, actors: {unit or skill id: count},
  // ways: {encounter id: {way: {battles, wins}}}, lengths: {encounter id: opportunities}}
  Value document_ = Object{};
};
