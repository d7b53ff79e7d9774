#include "sweep_campaigns/danger_table.h"

#include <gtest/gtest.h>

#include "console/many_cores.h"

namespace {

struct Fight {
  int64_t day;
  const char* encounter;
  bool is_won;
  int64_t before;
  int64_t after;
};

Value tally_of(std::initializer_list<Fight> fights) {
  Value tally = Object{};
  for (const auto& [day, encounter, is_won, before, after] : fights) {
    tally = ManyCores::sum(tally, DangerTable::of_battle(day, encounter, is_won, before, after));
  }
  return tally;
}

// What a fight cost is the difference, however hurt he was, and evenings are told apart from it.
TEST(DangerTableTest, TellsCostlyFightsFromCheapOnesAndFromEvenings) {
  const Value tally = tally_of({{3, "encounter_ch1_wolves", true, 100, 75},
                                {3, "encounter_ch1_wolves", true, 60, 36},
                                {4, "encounter_ch1_wolves", false, 70, 0},
                                {4, "encounter_ch1_wolves", false, 69, 0},
                                {7, "encounter_ch1_first_pursuer", true, 100, 40},
                                {7, "encounter_ch1_first_pursuer", true, 100, 60},
                                {7, "encounter_ch1_first_pursuer", true, 100, 20},
                                {7, "encounter_ch1_first_pursuer", false, 100, 0}});
  EXPECT_EQ(tally["fights"]["1 to 3"]["costly"], 1);
  EXPECT_EQ(tally["fights"]["4 to 7"]["lost_in_good_health"], 1);
  EXPECT_EQ(DangerTable::report_run(tally),
            "1 of 2 victories on the way cost a quarter; day 7: lost 1 of 4, winners keep 40 %");
}

// Its rows come in the order of the days, whichever was counted first.
TEST(DangerTableTest, ShowsEveningsInTheirOrder) {
  const Value tally = tally_of({{21, "encounter_ch3_gate_final", false, 100, 0},
                                {7, "encounter_ch1_first_pursuer", true, 100, 40}});
  EXPECT_NE(DangerTable::report(tally).find(" 100, 0 "), std::string::npos);
}

}  // namespace
