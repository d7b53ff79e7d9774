/*
 * Turns a battle's events into a timeline from which a unit's bar can be read at any cursor. The
 * constructor notes the ticks passed at each cursor and, for each unit, the jumps where its bar is
 * set. `at` then finds the jumps around a cursor and fills in between them in proportion to the
 * ticks.
 */
#include "services/battles/action_bars.h"

#include <algorithm>

namespace {

constexpr int64_t kFull = 10000;

}  // namespace

ActionBars::ActionBars(const Value& events, const Value& units) : ticks_{0} {
  for (const Value& unit : units) {
    jump(unit.text("instance_id"), 0, unit.integer("action_bar_bp"));
  }
  for (const Value& event : events) {
    const std::string type = event.text("type");
    const int64_t bar = event.integer("action_bar_bp");
    // This comes before the jump, so that event 0 belongs to cursor 1 and cursor 0 is the start.
    ticks_.push_back(ticks_.back() + (type == "time_advanced" ? event.integer("ticks") : 0));
    if (type == "action_opportunity_started") {
      // The event tells what is left after the action: with 300 left, the bar stood at 10300
      // before.
      jump(event.text("unit_id"), bar + kFull, bar);
    } else if (type == "action_bar_gained") {
      jump(event.text("target_unit"), bar - event.integer("amount_bp"), bar);
    } else if (type == "unit_summoned") {
      jump(event.text("unit_id"), 0, bar);
    }
  }
}

void ActionBars::jump(const std::string& instance_id, int64_t before, int64_t after) {
  std::vector<Jump>& jumps = jumps_[instance_id];
  jumps.push_back({ticks_.size() - 1, before, after});
  if (first_filling_.empty() && jumps.size() == 2) first_filling_ = jumps;
}

// How much a bar fills in so many ticks, on its way from one jump to the next.
int64_t ActionBars::filled(std::span<const Jump> way, int64_t ticks) const {
  if (way.empty()) return 0;
  const int64_t all = ticks_[way[1].cursor] - ticks_[way[0].cursor];
  // From 0 to 10000 in 50 ticks, 20 ticks fill 4000.
  return all == 0 ? 0 : (way[1].before - way[0].after) * ticks / all;
}

// Whoever never acts again goes on as fast as before, or else as fast as the first to act.
int64_t ActionBars::at(const std::string& instance_id, size_t cursor) const {
  const auto found = jumps_.find(instance_id);
  if (found == jumps_.end()) return 0;
  const std::span<const Jump> jumps = found->second;
  const auto passed = static_cast<size_t>(
      std::ranges::count_if(jumps, [&](const Jump& jump) { return jump.cursor <= cursor; }));
  if (passed == 0) return 0;
  const Jump& last = jumps[passed - 1];
  const int64_t ticks = ticks_[std::min(cursor, ticks_.size() - 1)] - ticks_[last.cursor];
  const std::span<const Jump> way = passed < jumps.size() ? jumps.subspan(passed - 1, 2)
                                    : jumps.size() > 1    ? jumps.last(2)
                                                          : first_filling_;
  // A bar beyond full, such as 10300, shows as 10000.
  return std::clamp<int64_t>(last.after + filled(way, ticks), 0, kFull);
}
