/*
 * Turns XP into levels, and a chosen upgrade into one more level of that upgrade. The methods
 * change copies and return either the new records or a failure, so the caller has to store what
 * comes back. apply_choice needs a saved choice in the holder and adds it to the prince's history,
 * while apply_bonus_passive goes by the candidates of the moment and leaves the history alone.
 * Both finish with the equipment's health rule, and the chapter to keep is the one that it
 * returns.
 */
#include "services/builds/level_up_service.h"

#include <algorithm>

#include "core/failure.h"
#include "services/builds/level_up_candidates.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/content/balance_settings.h"
#include "services/documents/chapter_context.h"
#include "services/documents/experience.h"
#include "services/text/refusal.h"
#include "sim/rules/bounded_integer.h"

namespace {

constexpr char kNotOnOffer[] = "text_code_service_level_up_service_0107e47742fd";

// Choices of older versions had three candidates.
bool has_right_candidates(const Value& choice) {
  // A choice without a version counts as version 1 and so needs three candidates; the current
  // version needs CHOICE_SIZE.
  const int64_t version = choice.integer("schema_version", 1);
  const Value ids = choice["candidate_ids"];
  if (version < 1 || version > LevelUpService::CHOICE_SCHEMA_VERSION || !ids.is_array()) {
    return false;
  }
  const bool is_current = version == LevelUpService::CHOICE_SCHEMA_VERSION;
  if (ids.size() != (is_current ? LevelUpService::CHOICE_SIZE : 3)) return false;
  // Each id is sought only among those before it. If there is no twin, std::find returns the end
  // of that range, which is the address of the id itself.
  return std::ranges::all_of(
      ids, [&](const Value& id) { return &id == std::find(ids.begin(), &id, id); });
}

// Why an upgrade of the choice cannot be taken now; null when it can.
Value refuse_upgrade(const ContentDB& content, const Value& chapter, const Value& definition) {
  // The prince may have changed since the choice was saved, so levels and chapter are judged anew.
  // Whether the upgrade has been retired from new offers is not asked, so a saved choice can still
  // give it.
  const Value levels = chapter["prince"]["upgrade_levels"];
  const int64_t level = levels.integer(definition.text("id"));
  if (definition.text("source_kind") != "level_upgrade") {
    return failure("invalid_upgrade_selection", "upgrade definition is not a level-up source");
  }
  if (!ChapterContext::definition_available(definition, chapter)) {
    return failure("invalid_upgrade_selection", "upgrade is outside the active chapter");
  }
  if (level >= definition.integer("max_level", 1)) {
    return failure("upgrade_already_maxed", "upgrade is already at maximum level");
  }
  if (definition.flag("unique_per_run") && level > 0) {
    return failure("unique_upgrade_already_owned", "unique upgrade is already owned");
  }
  const std::string_view gate = LevelUpCandidates::_evolution_gate(content, definition, levels);
  return gate.empty() ? Value() : failure(gate, "evolution route is not available");
}

// What the prince's history keeps of a choice.
Value history_entry(const Value& choice, const Value& definition, size_t index) {
  const auto list = [&](const char* field) { return choice[field].as_array(); };
  const Value id = definition["id"];
  Value selected = Object{};
  for (const Value& snapshot : list("candidate_snapshots")) {
    // The first snapshot of the upgrade is kept; where there is none, the entry holds an empty
    // object.
    if (snapshot["id"] == id && selected.empty()) selected = snapshot;
  }
  // A choice that does not tell its remaining groups counts as the last one: 1 before it and 0
  // after it.
  const int64_t remaining = choice.integer("remaining_groups", 1);
  return Object{{"schema_version", LevelUpService::HISTORY_SCHEMA_VERSION},
                {"group_index", index},
                {"choice_id", choice.text("choice_id")},
                {"candidate_ids", choice["candidate_ids"]},
                {"candidate_snapshots", list("candidate_snapshots")},
                {"requested_quality_slots", list("requested_quality_slots")},
                {"quality_slots", list("quality_slots")},
                {"selected_id", id},
                {"selected_rarity", definition.text("rarity")},
                {"selected_core_attribute_growth", definition.flag("core_attribute_growth")},
                {"selected_snapshot", selected},
                {"remaining_groups_before", remaining},
                {"remaining_groups_after", BoundedInteger::add(remaining, -1)},
                {"weight_policy_version", choice["weight_policy"].text("version")}};
}

// Gives the prince one more level of an upgrade, and the choice's holder his receipt.
void learn(Value& chapter, Value& holder, const std::string& upgrade_id) {
  const int64_t level = chapter["prince"]["upgrade_levels"].integer(upgrade_id);
  chapter.set("prince", "upgrade_levels", upgrade_id, level + 1);
  holder.push("immediate_progress", "upgrade_ids", upgrade_id);
  // Clearing the choice keeps it from being used twice: apply_choice would then find no level_up
  // choice in this holder.
  holder.set("blocking_choice", nullptr);
}

}  // namespace

Value LevelUpService::grant_xp(const Value& chapter, int64_t amount) {
  if (amount < 0) return failure("invalid_xp", "XP cannot be negative");
  const int64_t levels_per_point = BalanceSettings::read().integer("levels_per_time_point");
  // The setting is a divisor below, so zero must not get through.
  if (levels_per_point <= 0) {
    return failure("missing_setting", "balance setting levels_per_time_point is missing");
  }
  const Value prince = chapter["prince"];
  // A level below 1 counts as 1, which keeps before - 1 from being negative in the division below.
  const int64_t before = std::max<int64_t>(1, prince.integer("level", 1));
  int64_t level = before;
  // Each level is paid at its own price and the rest is kept. If levels 1 and 2 cost 100 and 150,
  // then 270 XP lead from level 1 to level 3 with 20 left.
  int64_t xp = BoundedInteger::add(prince.integer("xp"), amount);
  while (xp >= Experience::xp_required(level)) xp -= Experience::xp_required(level++);
  // Counts the steps passed between the old and the new level, so many small grants give as much
  // time as one large one. With 2 levels per point, going from level 2 to 5 gives 4 / 2 - 1 / 2 =
  // 2 - 0 = 2.
  const int64_t time = (level - 1) / levels_per_point - (before - 1) / levels_per_point;

  Value next = chapter;
  next.set("prince", "level", level);
  next.set("prince", "xp", xp);
  next.set("time_max", BoundedInteger::add(chapter.integer("time_max", 30), time));
  // The current time grows by as much as the maximum, so that the gained points are there to be
  // used at once.
  next.set("time_current", BoundedInteger::add(chapter.integer("time_current"), time));
  // New time takes back a pending end of the day, but only if some is really left after the gain.
  if (time > 0 && next.integer("time_current") > 0) next.set("pending_day_end", false);
  return Object{
      {"ok", true}, {"chapter1", next}, {"levels_gained", level - before}, {"xp_granted", amount}};
}

Value LevelUpService::apply_choice(const ContentDB& content, const Value& chapter,
                                   const Value& holder, const std::string& upgrade_id) {
  const Value choice = holder["blocking_choice"];
  if (choice.text("type") != "level_up") {
    return failure("missing_level_up_choice", "a saved level-up choice is required");
  }
  if (!has_right_candidates(choice)) {
    return failure("invalid_saved_choice",
                   "saved candidate count must match its generation version");
  }
  // Only a candidate of the saved choice may be taken, even if the prince could learn others now.
  if (!choice["candidate_ids"].contains(upgrade_id)) {
    return failure("invalid_upgrade_selection", "upgrade is not in the saved candidate set");
  }
  const Value definition = content.get_definition("upgrades", upgrade_id);
  const Value refusal = refuse_upgrade(content, chapter, definition);
  if (!refusal.is_null()) return refusal;

  Value next = chapter;
  Value next_holder = holder;
  learn(next, next_holder, upgrade_id);
  Value history = chapter["prince"]["level_up_choice_history"].as_array();
  // The size before the push is the index of the new entry: after 4 earlier choices it gets 4.
  const Value entry = history_entry(choice, definition, history.size());
  history.push(entry);
  next.set("prince", "level_up_choice_history", history);
  // The changed holder has to be in the chapter before the health rule runs, because the returned
  // chapter is made from this one.
  next.set("exploration", next_holder);
  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, next);
  // On a failure the changed copies are dropped, and the choice stays open in the caller's
  // records.
  if (!healthy.flag("ok")) return healthy;
  return Object{{"ok", true},
                {"chapter1", healthy["chapter1"]},
                {"exploration", next_holder},
                {"remaining_groups", entry["remaining_groups_after"]},
                {"history_record", entry}};
}

Value LevelUpService::bonus_passive_candidates(const ContentDB& content, const Value& chapter) {
  Value eligible = LevelUpCandidates::_eligible_candidates(content, chapter);
  if (!eligible.flag("ok")) return eligible;
  Value passives = Value::array();
  for (const Value& candidate : eligible["candidates"]) {
    // Core attribute growth is no passive and is left out. The weight context stays in the answer
    // as it was.
    if (!candidate.flag("core_attribute_growth")) passives.push(candidate);
  }
  eligible.set("candidates", passives);
  return eligible;
}

Value LevelUpService::apply_bonus_passive(const ContentDB& content, const Value& chapter,
                                          const std::string& upgrade_id) {
  // The candidates are worked out again from the chapter as it is now, so an upgrade that was
  // shown earlier but no longer fits is refused.
  const Value eligible = bonus_passive_candidates(content, chapter);
  if (!eligible.flag("ok")) return eligible;
  const bool is_offered = std::ranges::any_of(eligible["candidates"], [&](const Value& candidate) {
    return candidate.text("id") == upgrade_id;
  });
  if (!is_offered) {
    return refusal("bonus_passive_unavailable", kNotOnOffer);
  }
  Value exploration = chapter["exploration"];
  if (!exploration.is_object()) {
    return failure("missing_exploration", "a bonus passive requires an expedition");
  }
  Value next = chapter;
  learn(next, exploration, upgrade_id);
  // The receipt was written to a separate copy of the exploration; without this step the new
  // chapter would have the level but not the receipt.
  next.set("exploration", exploration);
  return RuntimeBuildResolver::apply_equipment_health_rule(content, next);
}
