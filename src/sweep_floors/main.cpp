#include <cstdio>
#include <cstdlib>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "console/many_cores.h"
#include "core/log.h"
#include "services/content_checks/content_loader.h"
#include "sweep_floors/floor_tally.h"

// Generates every floor of every expedition in a folder of content, for many runs and on all cores:
// sweep_floors [FOLDER] [RUNS]. Ends with 1 when a floor cannot be generated.
int main(int argc, char** argv) {
  const Value errors = ChosenContent::use(argc > 1 ? argv[1] : ContentLoader::DEFAULT_ROOT, true);
  for (const Value& error : errors) {
    std::printf("%s: %s\n", error.text("path").c_str(), error.text("message").c_str());
  }
  const int64_t runs = argc > 2 ? std::atoll(argv[2]) : 1000;
  if (!errors.empty() || runs <= 0) return 2;
  const ContentDB& content = KeptObject<ContentDB>::get();
  if (content.get_definitions("dungeons").empty()) {
    std::puts("This content has no dungeons.");
    return 2;
  }
  Log::redirect([](Log::Level, const std::string&) {});  // what fails is in the report

  bool has_counted = true;
  const auto count = [&](int64_t run) {
    FloorTally tally;
    tally.add_run(content, run);
    return tally.document();
  };
  const FloorTally tally(ManyCores::count(runs, count, [&](int64_t run) {
    has_counted = false;
    std::printf("Run %lld ended its process.\n", static_cast<long long>(run));
  }));
  std::fputs(tally.report(content).c_str(), stdout);
  return !has_counted || tally.has_failures();
}
