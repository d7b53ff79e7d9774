#include <unistd.h>

#include <cstdio>
#include <cstdlib>

#include "core/disk_files.h"
#include "core/json.h"
#include "lab/balance/formal_summary.h"
#include "lab/balance/phase3_balance_runner.h"
#include "measure_balance/balance_table.h"
#include "services/content_checks/content_loader.h"

namespace {

// Tells how far the suite has come: on a terminal at every battle, else once for each build.
class ProgressLine {
 public:
  explicit ProgressLine(int64_t samples) : samples_(samples) {}

  // Writes over the same line until a build is through.
  void operator()(const Value& sample) {
    const int64_t fought = sample.integer("sample_index") + 1;
    won_ = sample.flag("victory") + (fought == 1 ? 0 : won_);
    const bool is_last = fought == samples_;
    if (!is_last && !isatty(STDERR_FILENO)) return;
    std::fprintf(stderr, "\r%s: %lld of %lld fought, %lld won%s", sample.text("build_id").c_str(),
                 static_cast<long long>(fought), static_cast<long long>(samples_),
                 static_cast<long long>(won_), is_last ? "\n" : "");
  }

 private:
  int64_t samples_;
  int64_t won_ = 0;
};

}  // namespace

// Runs the balance suite over the game's own content: measure_balance [SAMPLES]. Without a number
// it is the formal run, whose summary is kept for the game. Ends with 1 when something fails.
int main(int argc, char** argv) {
  const bool is_formal = argc == 1;
  const int64_t requested = is_formal ? -1 : std::atoll(argv[1]);
  if (!is_formal && (argc > 2 || requested <= 0)) {
    std::fputs("measure_balance [SAMPLES]\n", stderr);
    return 2;
  }
  ContentDB content;
  const Value loaded = ContentLoader::load_from_root(content);
  for (const Value& error : loaded["errors"]) {
    std::printf("%s: %s\n", error.text("path").c_str(), error.text("message").c_str());
  }
  const Value read = Phase3BalanceRunner::load_bundle();
  if (!read.flag("ok")) std::printf("%s\n", read.text("error").c_str());
  if (!loaded.flag("ok") || !read.flag("ok")) return 2;

  const Value bundle = read["bundle"];
  const int64_t samples = is_formal ? bundle.integer("formal_sample_count") : requested;
  const Value report =
      Phase3BalanceRunner::run_suite(content, bundle, requested, true, ProgressLine(samples));
  std::fputs(balance_table(report).c_str(), stdout);
  if (is_formal) {
    const std::string text = Json::write_indented(FormalSummary::of(report)) + "\n";
    if (DiskFiles(".").write(FormalSummary::PATH, text) != FileError::kNone) {
      std::printf("%s cannot be written.\n", FormalSummary::PATH);
      return 2;
    }
  }
  return report.text("status") == "FAIL";
}
