#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"

// Where the danger of many journeys was. What it counts is a plain document, so that several
// processes can count and one add up:
//
//   {ways: {way: {count, won}}: first journeys,
//    fights: {days: {won, costly, lost_in_good_health}},
//    evenings: {day: {count, won, left: {hundredths of his health: victories}}},
//    cycles: {cycle: {count, won}}: journeys until he has won it,
//    faults: as in `CampaignTally`}
struct DangerTable {
  // What a battle adds to it. The health is the prince's, in hundredths.
  static Value of_battle(int64_t day, const std::string& encounter_id, bool is_won,
                         int64_t health_before, int64_t health_after);

  // Each figure, beside what it should be.
  static std::string report(const Value& tally);
  // What came of a run that was taken up several times.
  static std::string report_run(const Value& tally);
};
