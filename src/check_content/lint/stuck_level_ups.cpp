#include <algorithm>
#include <set>
#include <string>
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

// Supposes a player who uses up whatever is used up the soonest.
void check_choices(const ContentDB& content, Value& errors) {
  std::vector<int64_t> levels;
  for (const Value& upgrade : content.get_definitions("upgrades")) {
    if (!is_open_to_all(upgrade)) continue;
    levels.push_back(upgrade.flag("unique_per_run") ? 1 : upgrade.integer("max_level", 1));
  }
  std::sort(levels.begin(), levels.end());
  int64_t picks = 0;
  for (size_t i = 0; i + kChoiceSize <= levels.size(); ++i) picks += levels[i];
  if (picks + 1 >= kHighestLevel) return;
  errors.push(ContentErrors::_make_error("stuck_level_up", "upgrades",
                                         "From level " + std::to_string(picks + 2) +
                                             " on there may be fewer than four to choose from."));
}

// Collects the skills that something in a definition teaches the prince.
void add_taught_skills(const Value& value, std::set<std::string>& ids) {
  ids.insert(value.text("learn_skill_id"));
  if (value.text("type") == "grant_immediate_skill") {
    ids.insert(value.text("skill_id"));
    ids.insert(value.text("fallback_skill_id"));
  }
  if (value.text("key") == "learned_skill_ids") ids.insert(value.text("value"));
  for (const Value& element : value) add_taught_skills(element, ids);
  for (const auto& [name, member] : value.members()) add_taught_skills(member, ids);
}

}  // namespace

void ContentLint::find_stuck_level_ups(const ContentDB& content, Value& errors) {
  check_choices(content, errors);
  for_each(content, "upgrades", errors, [](const ContentPlace& upgrade) {
    if (upgrade->text("source_kind") != "level_upgrade") return;
    upgrade.require_if_given({"selection_weight"}, Is::positive, "stuck_level_up",
                             "Level-ups fail over an upgrade whose '%s' is 0.");
  });
  std::set<std::string> taught;
  for (const char* category : {"events", "rooms", "services"}) {
    for (const Value& definition : content.get_definitions(category)) {
      add_taught_skills(definition, taught);
    }
  }
  for_each(content, "skills", errors, [&](const ContentPlace& skill) {
    if (!taught.contains(skill->text("id"))) return;
    skill.require({"build_tags", "attribute_tags"}, Is::array, "stuck_level_up",
                  "Level-ups fail for a prince who has learned a skill without '%s'.");
  });
}
