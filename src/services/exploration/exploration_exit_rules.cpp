/*
 * Recognises the kinds of exits and gives their title and their cost text with the price filled
 * in. The public methods here go through texts_of, which looks a kind up in Rules::KINDS and takes
 * the table row at the same position. Prices come from the rule constants, so changing a constant
 * also changes the text.
 */
#include "services/exploration/exploration_exit_rules.h"

#include <algorithm>
#include <vector>

#include "core/text_format.h"
#include "services/text/player_text.h"

namespace {

using Rules = ExplorationExitRules;

constexpr int64_t percent(int64_t basis_points) {
  // Cuts off what is less than a whole percent: 1250 basis points become 12.
  return basis_points / 100;
}

// The texts of one kind; the price is filled in.
struct ExitTexts {
  const char* title;
  const char* cost;
  std::vector<Value> price;
};

const ExitTexts* texts_of(std::string_view kind) {
  // In the order of KINDS.
  static const std::vector<ExitTexts> kTexts = {
      {"text_code_service_exploration_exit_rules_b28a21235ec3",
       "text_code_service_exploration_exit_rules_7a8ef84908ff",
       {}},
      {"text_code_service_exploration_exit_rules_555f6ea29d36",
       "text_code_service_exploration_exit_rules_d04e94231a9b",
       {Rules::TUNNEL_STAMINA}},
      {"text_code_service_exploration_exit_rules_16a6cf07a8a6",
       "text_code_service_exploration_exit_rules_8c07209570b4",
       {Rules::STAIRS_STAMINA, percent(Rules::STAIRS_HP_BP)}},
      {"text_code_service_exploration_exit_rules_e77f60edde3e",
       "text_code_service_exploration_exit_rules_36c81397df68",
       {percent(Rules::CLIFF_HP_BP)}},
      {"text_code_service_exploration_exit_rules_f60c4569014a",
       "text_code_service_exploration_exit_rules_2b69f35e6817",
       {}},
      {"text_code_service_exploration_exit_rules_91c374822a8a",
       "text_code_service_exploration_exit_rules_399fbe6726c8",
       {Rules::CARAVAN_GOLD}},
  };
  // Position alone ties the two lists: the third kind gets the third row. A new kind needs its row
  // at the same place, or later kinds get wrong texts. An unknown kind gives null, which the
  // callers check for.
  const auto found = std::ranges::find(Rules::KINDS, kind);
  return found == Rules::KINDS.end() ? nullptr : &kTexts[found - Rules::KINDS.begin()];
}

}  // namespace

bool ExplorationExitRules::is_kind(const Value& kind) {
  return kind.is_text() && texts_of(kind.as_text());
}

std::string ExplorationExitRules::title(std::string_view kind) {
  const ExitTexts* texts = texts_of(kind);
  return texts ? PlayerText::text(texts->title) : "";
}

std::string ExplorationExitRules::_cost_text(std::string_view kind) {
  const ExitTexts* texts = texts_of(kind);
  return texts ? TextFormat::fill(PlayerText::text(texts->cost), texts->price) : "";
}
