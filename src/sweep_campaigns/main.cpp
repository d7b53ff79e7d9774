#include <cstdio>
#include <cstdlib>
#include <map>
#include <string>
#include <string_view>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "console/many_cores.h"
#include "core/disk_files.h"
#include "core/json.h"
#include "core/log.h"
#include "play_text/text_page.h"
#include "services/content_checks/content_loader.h"
#include "services/text/display_locale.h"
#include "sweep_campaigns/campaign.h"
#include "sweep_campaigns/campaign_tally.h"
#include "sweep_campaigns/danger_table.h"
#include "sweep_campaigns/veteran.h"

namespace {

constexpr char kUsage[] =
    "usage: sweep_campaigns [--content DIR] [--campaigns COUNT] [--first NUMBER] [--runs COUNT]\n"
    "       [--day DAY | --growth LEVELS] [--replay SEED] [--interrupt] [--knowing]\n"
    "       sweep_campaigns [--content DIR] [--campaigns COUNT] --take-up RUN_DIR\n"
    "With --knowing, --runs 1 measures the first journeys and --runs 12 all cycles.\n";

struct Options {
  std::string content = ContentLoader::DEFAULT_ROOT;
  int64_t campaigns = 300;
  int64_t first = 0;
  int64_t runs = 3;
  Campaign::Start start = {0, 0};
  int64_t seed = -1;
  std::string taken_up;
  bool interrupts = false;
  bool knows = false;

  bool read(int argc, char** argv);
};

bool Options::read(int argc, char** argv) {
  const std::map<std::string_view, bool*> marks = {{"--interrupt", &interrupts},
                                                   {"--knowing", &knows}};
  const std::map<std::string_view, std::string*> texts = {{"--content", &content},
                                                          {"--take-up", &taken_up}};
  const std::map<std::string_view, int64_t*> numbers = {
      {"--campaigns", &campaigns}, {"--first", &first},         {"--runs", &runs},
      {"--day", &start.day},       {"--growth", &start.growth}, {"--replay", &seed}};
  for (int i = 1; i < argc; ++i) {
    const std::string_view name = argv[i];
    if (marks.contains(name)) {
      *marks.at(name) = true;
      continue;
    }
    if (++i == argc) return false;
    if (texts.contains(name)) {
      *texts.at(name) = argv[i];
    } else if (numbers.contains(name)) {
      *numbers.at(name) = std::atoll(argv[i]);
    } else {
      return false;
    }
  }
  return campaigns > 0 && runs > 0 && start.day >= 0 && start.day <= 21 && start.growth >= 0 &&
         (start.day == 0 || start.growth == 0);
}

// Shows a campaign step by step, each with its number and the page that it was picked from.
Value replay(const ContentDB& content, int64_t seed, Campaign::Start start, int64_t runs) {
  int64_t number = 0;
  return Campaign(content, seed, start).play(runs, [&](const PlayedGame& game, const Value& step) {
    std::printf("%s%lld > %s\n\n", TextPage::of(content, game.run(), game.steps()).c_str(),
                static_cast<long long>(++number), step.text("text").c_str());
  });
}

// Has somebody who knows the game play, or take up a run that others have begun.
Value play_knowing(const ContentDB& content, const Options& options, int64_t number) {
  if (options.taken_up.empty()) {
    return Veteran::play(content, options.first + number, options.runs);
  }
  const std::string file = DiskFiles(options.taken_up).read("run_save.json").text.as_text();
  return Veteran::take_up(content, number, Json::parse(file).value);
}

Value play(const ContentDB& content, const Options& options, int64_t number) {
  if (options.knows || !options.taken_up.empty()) return play_knowing(content, options, number);
  const int64_t seed = options.first + number;
  return options.interrupts ? Campaign::play_interrupted(content, seed, options.start, options.runs)
                            : Campaign(content, seed, options.start).play(options.runs);
}

std::string report(const ContentDB& content, const Options& options, const Value& tally) {
  if (!options.taken_up.empty()) return DangerTable::report_run(tally);
  return options.knows ? DangerTable::report(tally) : CampaignTally::report(content, tally);
}

}  // namespace

int main(int argc, char** argv) {
  Options options;
  if (!options.read(argc, argv)) {
    std::fputs(kUsage, stderr);
    return 2;
  }
  const Value errors = ChosenContent::use(options.content, true);
  for (const Value& error : errors) {
    std::printf("%s: %s\n", error.text("path").c_str(), error.text("message").c_str());
  }
  if (!errors.empty()) return 2;
  const ContentDB& content = KeptObject<ContentDB>::get();

  bool is_whole = true;
  Value tally;
  if (options.seed >= 0) {
    DisplayLocale::set_language("en");
    tally = replay(content, options.seed, options.start, options.runs);
  } else {
    tally = ManyCores::count(
        options.campaigns, [&](int64_t number) { return play(content, options, number); },
        [&](int64_t number) {
          is_whole = false;
          std::printf("Campaign %lld ended its process.\n", static_cast<long long>(number));
        });
    std::puts(report(content, options, tally).c_str());
  }
  const std::string faults = CampaignTally::faults(tally);
  std::fputs(faults.c_str(), stdout);
  return !is_whole || !faults.empty();
}
