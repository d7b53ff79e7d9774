#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <thread>
#include <vector>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/json.h"
#include "core/log.h"
#include "services/content_checks/content_loader.h"
#include "sweep_floors/floor_tally.h"

namespace {

// A process that counts its share of the runs and sends its tally through a pipe.
struct Counter {
  pid_t process;
  int pipe;
};

// Starts a process that counts every so many of the runs.
Counter start_counter(const ContentDB& content, int64_t first_run, int64_t runs, int64_t step) {
  int ends[2];
  if (pipe(ends) != 0) return {-1, -1};
  const pid_t process = fork();
  if (process != 0) {
    close(ends[1]);
    return {process, ends[0]};
  }
  FloorTally tally;
  for (int64_t run = first_run; run < runs; run += step) tally.add_run(content, run);
  const std::string text = Json::write(tally.document());
  size_t sent = 0;
  while (sent < text.size()) {
    const ssize_t count = write(ends[1], text.data() + sent, text.size() - sent);
    if (count <= 0) _exit(1);
    sent += static_cast<size_t>(count);
  }
  _exit(0);
}

// Takes up what a process has counted; false when it did not end well.
bool collect(const Counter& counter, FloorTally& tally) {
  if (counter.process < 0) return false;
  std::string text;
  std::vector<char> part(1 << 16);
  for (ssize_t count; (count = read(counter.pipe, part.data(), part.size())) > 0;) {
    text.append(part.data(), static_cast<size_t>(count));
  }
  close(counter.pipe);
  int status = 0;
  waitpid(counter.process, &status, 0);
  const Json::Parsed parsed = Json::parse(text);
  tally.add(FloorTally(parsed.value));
  return parsed.ok && status == 0;
}

}  // namespace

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

  const int64_t cores = std::max(1u, std::thread::hardware_concurrency());
  std::vector<Counter> counters;
  for (int64_t i = 0; i < cores; ++i) {
    counters.push_back(start_counter(content, i, runs, cores));
  }
  FloorTally tally;
  bool has_counted = true;
  for (const Counter& counter : counters) has_counted = collect(counter, tally) && has_counted;
  std::fputs(tally.report(content).c_str(), stdout);
  if (!has_counted) std::fputs("A process ended early; its runs are missing.\n", stdout);
  return !has_counted || tally.has_failures();
}
