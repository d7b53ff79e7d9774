#include <cstdio>
#include <cstdlib>
#include <string>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "console/many_cores.h"
#include "core/log.h"
#include "play_text/text_page.h"
#include "services/content_checks/content_loader.h"
#include "services/text/display_locale.h"
#include "sweep_campaigns/campaign.h"
#include "sweep_campaigns/campaign_tally.h"

namespace {

constexpr char kUsage[] =
    "usage: sweep_campaigns [--content DIR] [--campaigns COUNT] [--runs COUNT] [--day DAY |\n"
    "       --growth LEVELS] [--replay SEED] [--interrupt]\n";

// Shows a campaign step by step, each with its number and the page that it was picked from.
Value replay(const ContentDB& content, int64_t seed, Campaign::Start start, int64_t runs) {
  int64_t number = 0;
  return Campaign(content, seed, start).play(runs, [&](const PlayedGame& game, const Value& step) {
    std::printf("%s%lld > %s\n\n", TextPage::of(content, game.run(), game.steps()).c_str(),
                static_cast<long long>(++number), step.text("text").c_str());
  });
}

}  // namespace

int main(int argc, char** argv) {
  std::string folder = ContentLoader::DEFAULT_ROOT;
  int64_t campaigns = 300;
  int64_t runs = 3;
  Campaign::Start start = {0, 0};
  int64_t seed = -1;
  bool interrupts = false;
  for (int i = 1; i < argc; i += 2) {
    const std::string name = argv[i];
    const char* const value = i + 1 < argc ? argv[i + 1] : "";
    if (name == "--content") {
      folder = value;
    } else if (name == "--campaigns") {
      campaigns = std::atoll(value);
    } else if (name == "--runs") {
      runs = std::atoll(value);
    } else if (name == "--day") {
      start.day = std::atoll(value);
    } else if (name == "--growth") {
      start.growth = std::atoll(value);
    } else if (name == "--interrupt") {
      interrupts = true;
      --i;  // it has no value
    } else if (name == "--replay") {
      seed = std::atoll(value);
    } else {
      std::fputs(kUsage, stderr);
      return 2;
    }
  }
  const Value errors = ChosenContent::use(folder, true);
  for (const Value& error : errors) {
    std::printf("%s: %s\n", error.text("path").c_str(), error.text("message").c_str());
  }
  const bool can_start = start.day >= 0 && start.day <= 21 && start.growth >= 0 &&
                         (start.day == 0 || start.growth == 0);
  if (!errors.empty() || campaigns <= 0 || runs <= 0 || !can_start) return 2;
  const ContentDB& content = KeptObject<ContentDB>::get();

  bool is_whole = true;
  Value tally;
  if (seed >= 0) {
    DisplayLocale::set_language("en");
    tally = replay(content, seed, start, runs);
  } else {
    tally = ManyCores::count(
        campaigns,
        [&](int64_t number) {
          return interrupts ? Campaign::play_interrupted(content, number, start, runs)
                            : Campaign(content, number, start).play(runs);
        },
        [&](int64_t number) {
          is_whole = false;
          std::printf("Campaign %lld ended its process.\n", static_cast<long long>(number));
        });
    std::puts(CampaignTally::report(content, tally).c_str());
  }
  const std::string faults = CampaignTally::faults(tally);
  std::fputs(faults.c_str(), stdout);
  return !is_whole || !faults.empty();
}
