#include <cstdio>
#include <cstdlib>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "sweep_battles/battle_tally.h"

// sweep_battles FOLDER BATTLES
int main(int argc, char** argv) {
  if (argc != 3) {
    std::fputs("sweep_battles FOLDER BATTLES\n", stderr);
    return 2;
  }
  const Value errors = ChosenContent::use(argv[1], false);
  if (!errors.empty()) {
    std::fputs("This content has faults; tools/check-content tells them.\n", stderr);
    return 1;
  }
  BattleTally tally(KeptObject<ContentDB>::get());
  for (int64_t battle = 0; battle < std::atoll(argv[2]); ++battle) tally.add_battle(battle);
  std::fputs(tally.report().c_str(), stdout);
  return !tally.failures().empty();
}
