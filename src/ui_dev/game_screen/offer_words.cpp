#include "ui_dev/game_screen/offer_words.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "services/builds/what_if.h"
#include "services/content/content_db.h"
#include "services/descriptions/stat_limits.h"
#include "services/descriptions/upgrade_presentation.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/due_page.h"
#include "ui_dev/game_screen/game_view.h"

namespace {

// The next number of a text, with its sign and percent: where it begins and ends.
std::pair<size_t, size_t> next_number(std::string_view text) {
  size_t begin = std::min(text.find_first_of("0123456789"), text.size());
  size_t end = std::min(text.find_first_not_of("0123456789.", begin), text.size());
  if (end > begin && text[end - 1] == '.') --end;  // of the sentence
  if (end > begin && end < text.size() && text[end] == '%') ++end;
  if (begin > 0 && (text[begin - 1] == '+' || text[begin - 1] == '-')) --begin;
  return {begin, end};
}

// "Might +3" that grows to "Might +6" is told as "Might +3 → +6". A sentence with other words
// stands as it will be.
std::string grown(std::string_view before, std::string_view after) {
  std::string told;
  const std::string_view whole = after;
  while (!after.empty() || !before.empty()) {
    const auto [old_begin, old_end] = next_number(before);
    const auto [begin, end] = next_number(after);
    if (before.substr(0, old_begin) != after.substr(0, begin)) return std::string(whole);
    const std::string_view old_number = before.substr(old_begin, old_end - old_begin);
    const std::string_view number = after.substr(begin, end - begin);
    told += after.substr(0, begin);
    if (old_number != number) told.append(old_number).append(" → ");
    told += number;
    before.remove_prefix(old_end);
    after.remove_prefix(end);
  }
  return told;
}

// The prince who would get it. Between two chapters the profile keeps the run.
Value chapter_of(const GameView& game) {
  return has_milestone_rewards(game) ? game.cycle["campaign_transition"]["working_run"]["chapter1"]
                                     : game.chapter();
}

}  // namespace

std::string OfferWords::about(const GameView& game, const std::string& category,
                              const std::string& id, int64_t level, const Value& piece) {
  std::string told = game.description_of(category, id, level, piece);
  if (level > 1) told = grown(game.description_of(category, id, level - 1), told);
  told += help_of(game, category, id);
  const Value definition = game.content.get_definition(category, id);
  const Value chapter = chapter_of(game);
  const Value then = category == "equipment" ? WhatIf::wears(chapter, definition, piece)
                                             : WhatIf::has(chapter, definition, level);
  for (const Value& line : StatLimits::lines(game.content, chapter, then)) {
    told += "\n" + PlayerText::resolve(line.as_text());
  }
  return told;
}

std::string OfferWords::help_of(const GameView& game, const std::string& category,
                                const std::string& id) {
  const std::string line = UpgradePresentation::skills_line(
      game.content, game.content.get_definition(category, id), chapter_of(game)["prince"]);
  return line.empty() ? "" : "\n" + line;
}
