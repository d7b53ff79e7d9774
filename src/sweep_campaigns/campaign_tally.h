#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What many campaigns came to, as tables for authors. It is a plain document, so that several
// processes can count and one add up:
//
//   {runs: {row: {count, won, ways: {way: count}, mornings: {day: {count, level}},
//                 days: {day: count}, level, gold, pay, growth, steps}},
//    met: {category: {id: {temper: runs}}}, lost: {encounter: {temper: count}},
//    faults: {fault: {count, campaign, step}}}
//
// The names of the rows tell who played: a temper, a cycle and the how manieth run of the player.
struct CampaignTally {
  static std::string report(const ContentDB& content, const Value& tally);
  // Each fault with a campaign and the number of the step that show it; "" without any.
  static std::string faults(const Value& tally);
};
