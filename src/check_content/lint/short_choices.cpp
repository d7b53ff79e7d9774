#include <algorithm>
#include <vector>

#include "check_content/lint/content_lint.h"
#include "services/content/content_errors.h"

namespace {

constexpr size_t kChoiceSize = 4;
// Further than any run gets in its 21 days.
constexpr int64_t kHighestLevel = 40;

// Whether an upgrade is offered to everybody from the first chapter on.
bool is_open_to_all(const Value& upgrade) {
  return upgrade.text("coverage") == "formal" && upgrade.text("source_kind") == "level_upgrade" &&
         upgrade.flag("enabled", true) && upgrade.integer("minimum_chapter", 1) == 1 &&
         !upgrade.flag("retired_from_new_pool") && upgrade.text("required_skill_id").empty() &&
         upgrade.text("required_upgrade_id").empty() && upgrade.text("exclusive_group").empty();
}

}  // namespace

// Supposes a player who uses up whatever is used up the soonest.
void ContentLint::find_short_choices(const ContentDB& content, Value& errors) {
  std::vector<int64_t> levels;
  for (const Value& upgrade : content.get_definitions("upgrades")) {
    if (!is_open_to_all(upgrade)) continue;
    levels.push_back(upgrade.flag("unique_per_run") ? 1 : upgrade.integer("max_level", 1));
  }
  std::sort(levels.begin(), levels.end());
  int64_t picks = 0;
  for (size_t i = 0; i + kChoiceSize <= levels.size(); ++i) picks += levels[i];
  if (picks + 1 >= kHighestLevel) return;
  errors.push(ContentErrors::_make_error("short_choice", "upgrades",
                                         "From level " + std::to_string(picks + 2) +
                                             " on there may be fewer than four to choose from."));
}
