/*
 * Plays the campaigns of several players and keeps the two files of the morning whose run file
 * names the most different things of the content. The callback weighs a day once, when it first
 * meets it, and `find_things` gathers the names at any depth, each counted once.
 */
#include "publish/richest_morning.h"

#include <set>
#include <tuple>

#include "core/json.h"
#include "sweep_campaigns/campaign.h"

namespace {

constexpr int64_t kPlayers = 12;
constexpr int64_t kRuns = 3;

// The things of the content that a document holds, at any depth.
void find_things(const ContentDB& content, const Value& document, std::set<std::string>& things) {
  const auto look_at = [&](const std::string& text) {
    if (!content.get_definition(text).empty()) things.insert(text);
  };
  if (document.is_text()) look_at(document.as_text());
  for (const Value& element : document) find_things(content, element, things);
  for (const auto& [name, member] : document.members()) {
    look_at(std::string(name));
    find_things(content, member, things);
  }
}

}  // namespace

RichestMorning RichestMorning::find(const ContentDB& content) {
  RichestMorning richest;
  size_t most = 0;
  for (int64_t player = 0; player < kPlayers; ++player) {
    // Each number lies kCareful behind a multiple of the count of tempers.
    const int64_t number = player * std::ssize(Traveller::kTempers) +
                           static_cast<int64_t>(Traveller::Temper::kCareful);
    Value morning;
    std::ignore = Campaign(content, number).play(kRuns, [&](const PlayedGame& game, const Value&) {
      const int64_t day = game.run()["chapter1"].integer("day");
      // Days 7, 14 and so on are left out.
      const bool has_tomorrow = game.cycle()["lifecycle"] == "active_run" && day % 7 != 0;
      const Value today = Value::array({game.run()["run_id"], day});
      if (!has_tomorrow || today == morning) return;
      morning = today;
      const std::string run = game.file_of("run");
      std::set<std::string> things;
      find_things(content, Json::parse(run).value, things);
      // Only a larger count replaces the files, so the earliest morning wins a tie.
      if (things.size() <= most) return;
      most = things.size();
      richest = {run, game.file_of("meta")};
    });
  }
  return richest;
}
