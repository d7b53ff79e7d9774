/*
 * Checks the action bars that are shown between the moments at which the events state them. The
 * bars are built from the whole list of events and the units' first values, and are then asked for
 * each unit after every number of events from none to six.
 */
#include "services/battles/action_bars.h"

#include <gtest/gtest.h>

namespace {

// The bar is what the unit has left after the event, so a turn that has just begun shows the rest
// and not 10000.
Value event(const char* type, const char* unit, int64_t bar) {
  return Object{{"type", type}, {"unit_id", unit}, {"action_bar_bp", bar}};
}

Value passing(int64_t ticks) {
  return Object{{"type", "time_advanced"}, {"ticks", ticks}};
}

// The wolf acts at tick 50 and is killed, the prince at tick 100, and the goblin never.
TEST(ActionBarsTest, BarsFillEvenlyUntilTheirOwnersAct) {
  const Value events = Value::array({passing(50),                                         //
                                     event("action_opportunity_started", "wolf", 0),      //
                                     passing(50),                                         //
                                     event("action_opportunity_started", "prince", 200),  //
                                     passing(10),                                         //
                                     Object{{"type", "action_bar_gained"},                //
                                            {"target_unit", "prince"},                    //
                                            {"amount_bp", 1000},                          //
                                            {"action_bar_bp", 2220}}});
  const Value units = Value::array({Object{{"instance_id", "prince"}, {"action_bar_bp", 200}},
                                    Object{{"instance_id", "wolf"}, {"action_bar_bp", 5000}},
                                    Object{{"instance_id", "goblin"}}});
  const ActionBars bars(events, units);
  // The prince's numbers lie on a line from 200 to 10200 at tick 100, which is a full bar and the
  // 200 left over: 5200 halfway, and 10200 shown as 10000. Before the gain of 1000 he must stand
  // at 2220 - 1000 = 1220. A unit that isn't known has 0.
  const struct {
    const char* unit;
    std::vector<int64_t> shown;  // after no event, after one, and so on
  } kCases[] = {{"prince", {200, 5200, 5200, 10000, 200, 1220, 2220}},
                {"wolf", {5000, 10000, 0, 5000, 5000, 6000, 6000}},
                {"goblin", {0, 5000, 5000, 10000, 10000, 10000, 10000}},
                {"nobody", {0, 0, 0, 0, 0, 0, 0}}};
  for (const auto& [unit, shown] : kCases) {
    for (size_t cursor = 0; cursor < shown.size(); ++cursor) {
      EXPECT_EQ(bars.at(unit, cursor), shown[cursor]) << unit << " after " << cursor;
    }
  }
}

}  // namespace
