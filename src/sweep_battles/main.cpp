#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iterator>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "sweep_battles/battle_tally.h"

namespace {

constexpr int64_t kChapters = 3;
// How far a profile has come at the beginning of each cycle, in levels of each attribute.
constexpr int64_t kGrowth[] = {0, 3, 8};

// Fights the battles of a chapter in a cycle and prints what came of them; false when some could
// not be fought.
bool sweep(int64_t battles, int64_t chapter, int64_t cycle, int64_t growth) {
  BattleTally tally(KeptObject<ContentDB>::get(), chapter, cycle, growth);
  if (!tally.has_opponents()) return true;
  for (int64_t battle = 0; battle < battles; ++battle) tally.add_battle(battle);
  std::printf("%s\n", tally.report().c_str());
  return tally.failures().empty();
}

}  // namespace

// sweep_battles FOLDER BATTLES [CHAPTER [CYCLE GROWTH]]
int main(int argc, char** argv) {
  if (argc != 3 && argc != 4 && argc != 6) {
    std::fputs("sweep_battles FOLDER BATTLES [CHAPTER [CYCLE GROWTH]]\n", stderr);
    return 2;
  }
  const Value errors = ChosenContent::use(argv[1], false);
  if (!errors.empty()) {
    std::fputs("This content has faults; tools/check-content tells them.\n", stderr);
    return 1;
  }
  const int64_t battles = std::atoll(argv[2]);
  const int64_t only = argc > 3 ? std::clamp<int64_t>(std::atoll(argv[3]), 1, kChapters) : 0;
  if (argc == 6) return !sweep(battles, only, std::atoll(argv[4]), std::atoll(argv[5]));
  bool ok = true;
  for (int64_t chapter = 1; chapter <= kChapters; ++chapter) {
    if (only != 0 && only != chapter) continue;
    for (int64_t cycle = 1; cycle <= std::ssize(kGrowth); ++cycle) {
      ok = sweep(battles, chapter, cycle, kGrowth[cycle - 1]) && ok;
    }
  }
  return !ok;
}
