#include "sweep_campaigns/danger_table.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "console/many_cores.h"
#include "core/text_format.h"
#include "services/campaign/battle_revive_rules.h"

namespace {

// The parts of a journey in which fights should cost something.
struct Days {
  int64_t last;
  const char* name;
};
constexpr Days kDays[] = {{3, "1 to 3"}, {7, "4 to 7"}, {14, "8 to 14"}, {INT64_MAX, "15 to 21"}};

// In hundredths of the prince's health.
constexpr int64_t kCostly = 25;
constexpr int64_t kGoodHealth = 70;

std::string share(int64_t part, int64_t whole) {
  return whole == 0 ? "-" : std::to_string((100 * part + whole / 2) / whole);
}

std::string won_of(const Value& counts) {
  return share(counts.integer("won"), counts.integer("count"));
}

// The median of what was counted as {value: how often}.
std::string median(const Value& counts) {
  std::vector<int64_t> values;
  for (const auto& [value, count] : counts.members()) {
    values.insert(values.end(), static_cast<size_t>(count.as_int()), std::atoll(value.c_str()));
  }
  std::ranges::sort(values);
  return values.empty() ? "-" : std::to_string(values[values.size() / 2]);
}

// A cell for each member, by its name.
std::string each(const Value& counts, std::string (*cell)(const Value&)) {
  std::vector<std::string> names = counts.names();
  std::ranges::sort(names, {}, [](const std::string& name) { return std::atoll(name.c_str()); });
  Value cells = Value::array();
  for (const std::string& name : names) cells.push(cell(counts[name]));
  return TextFormat::joined(cells, ", ");
}

Value sum_of(const Value& counts) {
  Value total = Object{};
  for (const auto& [name, part] : counts.members()) total = ManyCores::sum(total, part);
  return total;
}

std::string won_first_journey(const Value& tally) {
  return won_of(sum_of(tally["ways"]));
}

std::string past_pursuers(const Value& tally) {
  return each(tally["evenings"], won_of);
}

std::string health_left(const Value& tally) {
  return each(tally["evenings"], [](const Value& evening) { return median(evening["left"]); });
}

std::string costly(const Value& tally) {
  return each(tally["fights"], [](const Value& fights) {
    return share(fights.integer("costly"), fights.integer("won"));
  });
}

std::string lost_in_good_health(const Value& tally) {
  return share(sum_of(tally["fights"]).integer("lost_in_good_health"),
               sum_of(tally["ways"]).integer("count"));
}

std::string ways(const Value& tally) {
  Value cells = Value::array();
  for (const auto& [way, counts] : tally["ways"].members()) {
    cells.push(way + " " + won_of(counts));
  }
  return TextFormat::joined(cells, ", ");
}

std::string cycles(const Value& tally) {
  return each(tally["cycles"], won_of);
}

struct Row {
  const char* name;
  const char* wanted;
  std::string (*cells)(const Value& tally);
};
constexpr Row kRows[] = {
    {"first journeys won, of 100", "35 to 50", won_first_journey},
    {"won on days 7, 14, 21, of 100 who came so far", "each 70 to 85", past_pursuers},
    {"health left to these winners, median in %", "each 30 to 55", health_left},
    {"other victories that cost a quarter of it, of 100", "each 18 to 35", costly},
    {"defeats in good health, in 100 journeys", "at most 34", lost_in_good_health},
    {"by way to fight, of 100", "at most 25 apart", ways},
    {"journeys won until a cycle is, of 100", "cycles 2, 3, 4: 55 to 80, 35 to 55, 15 to 40",
     cycles}};

}  // namespace

Value DangerTable::of_battle(int64_t day, const std::string& encounter_id, bool is_won,
                             int64_t health_before, int64_t health_after) {
  const int64_t won = is_won;
  if (encounter_id == BattleReviveRules::encounter_of(day)) {
    const Value left = is_won ? Object{{std::to_string(health_after), 1}} : Object{};
    return Object{{"evenings", Object{{std::to_string(day),
                                       Object{{"count", 1}, {"won", won}, {"left", left}}}}}};
  }
  const int64_t costly = is_won && health_before - health_after >= kCostly;
  const int64_t lost_in_good_health = !is_won && health_before >= kGoodHealth;
  const Days* const days =
      std::ranges::find_if(kDays, [&](const Days& part) { return day <= part.last; });
  return Object{
      {"fights", Object{{days->name, Object{{"won", won},
                                            {"costly", costly},
                                            {"lost_in_good_health", lost_in_good_health}}}}}};
}

std::string DangerTable::report(const Value& tally) {
  std::string text;
  for (const Row& row : kRows) {
    text += TextFormat::fill("%-52s%s  (%s)\n", {row.name, row.cells(tally), row.wanted});
  }
  return text;
}

std::string DangerTable::report_run(const Value& tally) {
  const Value fights = sum_of(tally["fights"]);
  std::string text = TextFormat::fill("%d of %d victories on the way cost a quarter",
                                      {fights.integer("costly"), fights.integer("won")});
  for (const auto& [day, evening] : tally["evenings"].members()) {
    const int64_t count = evening.integer("count");
    text += TextFormat::fill("; day %s: lost %d of %d, winners keep %s %%",
                             {day, count - evening.integer("won"), count, median(evening["left"])});
  }
  return text;
}
