/*
 * Plays many weeks for each habit and prints a row of averages and percentages for it. main reads
 * the options, has the content checked and lets ManyCores::count add up the tallies of Week::play,
 * which row then turns into text. With --replay a single week is played and printed step by step
 * instead. The exit code is 2 for an unknown option, 1 for faulty content or for weeks that had
 * faults or ended their process, and otherwise 0.
 */
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "console/many_cores.h"
#include "core/text_format.h"
#include "play_text/text_page.h"
#include "services/content_checks/content_loader.h"
#include "services/text/display_locale.h"
#include "sweep_weeks/week.h"

namespace {

constexpr char kUsage[] =
    "usage: sweep_weeks [--content DIR] [--weeks COUNT] [--habit NAME] [--replay NUMBER]\n";

// The name is both the label of the row and what --habit has to match in full, as in "strength,
// alone".
constexpr Habit kHabits[] = {{"strength", "physical"},
                             {"bleeding", "bleed"},
                             {"counters", "defense"},
                             {"magic", "magic"},
                             {"summons", "summon"},
                             {"the rarest", ""},
                             {"strength, alone", "physical", false},
                             {"bleeding, alone", "bleed", false},
                             {"counters, alone", "defense", false},
                             {"magic, alone", "magic", false},
                             {"summons, alone", "summon", false},
                             {"the rarest, alone", "", false},
                             {"strength, badly grown", "physical", true, true, true},
                             {"strength, at home", "physical", true, false}};

// The order has to match that of the cells in row(), which uses the same widths of 24 and 9.
constexpr const char* kColumns[] = {"won",     "health",  "level",  "gold", "trips",
                                    "floor 4", "floor 6", "fights", "open"};

// How many trips came so far.
int64_t trips_to(const Value& floors, int64_t floor) {
  int64_t trips = 0;
  for (const auto& [deepest, count] : floors.members()) {
    // The members are deepest floors, written as text: with {"2": 3, "4": 2, "6": 1}, floor 4
    // gives 2 + 1 = 3 trips and floor 1 gives all 6.
    if (std::atoll(deepest.c_str()) >= floor) trips += count.as_int();
  }
  return trips;
}

std::string row(const Habit& habit, const Value& tally) {
  // Cuts off the fraction, so one week won out of three shows as 33. A whole of 0 counts as 1,
  // which gives a health of 0 to a habit that never won.
  const auto share = [&](int64_t part, int64_t whole) {
    return part / std::max<int64_t>(1, whole);
  };
  const int64_t weeks = tally.integer("weeks");
  const int64_t trips = trips_to(tally["floors"], 1);
  // Health is averaged over the weeks won, the two floor columns are shares of the trips, and the
  // last is a share of the fights; the others are divided by the weeks.
  const int64_t cells[] = {share(100 * tally.integer("won"), weeks),
                           share(tally.integer("health"), tally.integer("won")),
                           share(tally.integer("level"), weeks),
                           share(tally.integer("gold"), weeks),
                           share(trips, weeks),
                           share(100 * trips_to(tally["floors"], 4), trips),
                           share(100 * trips_to(tally["floors"], 6), trips),
                           share(tally.integer("fights"), weeks),
                           share(100 * tally.integer("open"), tally.integer("fights"))};
  std::string text = TextFormat::fill("%-24s", {habit.name});
  for (const int64_t cell : cells) text += TextFormat::fill("%9d", {cell});
  for (const auto& [fault, count] : tally["faults"].members()) {
    text += TextFormat::fill("\n  %d times: %s", {count, fault});
  }
  return text;
}

// Shows a week step by step, each with the page that it was picked from.
void replay(const ContentDB& content, const Habit& habit, int64_t number) {
  DisplayLocale::set_language("en");
  const Value tally =
      Week(content, habit, number).play([&](const PlayedGame& game, const Value& step) {
        std::printf("%s> %s\n\n", TextPage::of(content, game.run(), game.steps()).c_str(),
                    step.text("text").c_str());
      });
  std::puts(row(habit, tally).c_str());
}

}  // namespace

int main(int argc, char** argv) {
  std::string folder = ContentLoader::DEFAULT_ROOT;
  std::string only;
  int64_t weeks = 30;
  int64_t number = -1;
  // Options come in pairs of name and value. A last name without a value gets "", which std::atoll
  // reads as 0.
  for (int i = 1; i < argc; i += 2) {
    const std::string name = argv[i];
    const char* const value = i + 1 < argc ? argv[i + 1] : "";
    if (name == "--content") {
      folder = value;
    } else if (name == "--weeks") {
      weeks = std::atoll(value);
    } else if (name == "--habit") {
      only = value;
    } else if (name == "--replay") {
      number = std::atoll(value);
    } else {
      std::fputs(kUsage, stderr);
      return 2;
    }
  }
  if (!ChosenContent::use(folder, false).empty()) {
    std::fputs("This content has faults; tools/check-content tells them.\n", stderr);
    return 1;
  }
  const ContentDB& content = KeptObject<ContentDB>::get();
  std::string title = TextFormat::fill("%-24s", {"in 100"});
  for (const char* const column : kColumns) title += TextFormat::fill("%9s", {column});
  std::puts(title.c_str());
  bool is_whole = true;
  for (const Habit& habit : kHabits) {
    if (!only.empty() && habit.name != only) continue;
    // A number from 0 up asks for a replay, with the first habit that matches; without --habit
    // that is the first of the list.
    if (number >= 0) {
      replay(content, habit, number);
      return 0;
    }
    const Value tally = ManyCores::count(
        weeks, [&](int64_t week) { return Week(content, habit, week).play(); },
        [&](int64_t week) {
          is_whole = false;
          std::printf("Week %lld ended its process.\n", static_cast<long long>(week));
        });
    std::puts(row(habit, tally).c_str());
    // Shows a finished row at once, even when the output goes to a file or a pipe, while the next
    // habit is still being played.
    std::fflush(stdout);
    // Once false, it stays false, so faults in one habit decide the exit code of the whole run.
    is_whole = is_whole && !tally.has("faults");
  }
  return !is_whole;
}
