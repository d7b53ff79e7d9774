/*
 * Registers the calls for campaign progress, chapter checkpoints, milestone rewards, run endings
 * and the rules that carry over between cycles. add_campaign_calls is the way in: it first adds
 * the chapter-end group and then the rest, and the console keeps each function under its text name
 * until a request asks for it. The prefixes of the names often differ from the classes that do the
 * work, so follow the function pointer and not the text. Content parameters come from the
 * console's kept object and are never sent.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/chapter_progress.h"
#include "services/campaign/cycle_endings.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/campaign/legacy_progress.h"
#include "services/campaign/run_ending.h"
#include "services/documents/chapter_context.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/milestones/chapter_checkpoints.h"
#include "services/milestones/final_artifacts.h"
#include "services/milestones/milestone_rewards.h"
#include "services/profile/ad_rights.h"
#include "services/profile/growth_prices.h"
#include "services/profile/starting_draft.h"
#include "services/state_checks/campaign_checks.h"

namespace {

// The rewards of a day's pursuer.
template <int64_t day>
Value prepare(const ContentDB& content, const Value& journal) {
  // The day is a template argument, so `prepare<7>` and `prepare<21>` are two plain functions and
  // a request cannot pick another day. A request to `prepare_day7_rewards` sends only the journal,
  // and this line passes on the kept content, that journal and 7.
  return MilestoneRewards::prepare(content, journal, day);
}
// A request must send five arguments in this order: journal, operation id, expected revision,
// choice id and selected id. None has a default, so a shorter list is refused before this code
// runs. The journal is const, so the answer never carries "after", and whatever the choice yields
// is found in "result".
template <int64_t day>
Value choose(const ContentDB& content, const Value& journal, const std::string& operation_id,
             int64_t expected_revision, const std::string& choice_id,
             const std::string& selected_id) {
  // The day goes in third, between the journal and the operation id. It and the expected revision
  // are both integers, so the compiler would not notice if they were swapped.
  return MilestoneRewards::choose(content, journal, day, operation_id, expected_revision, choice_id,
                                  selected_id);
}

void add_chapter_end_calls(Console& console) {
  // The number in the brackets decides which milestone is handled; the name is only text. Both
  // have to agree, as 7 does here and 21 does in the Chapter3MilestoneRules pair.
  console.add("CampaignTransition.prepare_day7_rewards", &prepare<7>);
  console.add("CampaignTransition.choose_day7_reward", &choose<7>);
  console.add("Chapter3MilestoneRules.prepare", &prepare<21>);
  console.add("Chapter3MilestoneRules.choose", &choose<21>);
  console.add("Chapter3MilestoneRules._candidates", &FinalArtifacts::_candidates);
  console.add("Chapter3MilestoneRules.safe_clear", &Chapter3State::safe_clear);
  // Not the same function as `_expire_chapter2_quests` below, which comes from ChapterCheckpoints.
  console.add("Chapter3MilestoneRules.expire_quests", &ChapterProgress::expire_quests);

  using Checkpoints = ChapterCheckpoints;
  // The five calls from here on all lead to ChapterCheckpoints, though their names use four
  // different prefixes.
  console.add("ChapterContext.build_day8_checkpoint", &Checkpoints::build_day8_checkpoint);
  // The command registration also uses this prefix and runs later in add_all_calls, so a command
  // with the same full name would replace this entry.
  console.add("CampaignMilestoneService._build_day14_checkpoint",
              &Checkpoints::_build_day14_checkpoint);
  console.add("CampaignMilestoneService._expire_chapter2_quests",
              &Checkpoints::_expire_chapter2_quests);
  console.add("Chapter3State.build_day15_checkpoint", &Checkpoints::build_day15_checkpoint);
  // The name gives no day, but the function is the one for day 21.
  console.add("Chapter3MilestoneRules.checkpoint", &Checkpoints::build_day21_checkpoint);

  // These three come from CycleEndings, while the other CycleProgressionRules names are registered
  // in add_campaign_calls from the class of that name. A new entry must avoid the names in both
  // places.
  console.add("CycleProgressionRules.attach_ending", &CycleEndings::attach_ending);
  console.add("CycleProgressionRules.cleared", &CycleEndings::cleared);
  console.add("CycleProgressionRules.queue_clear", &CycleEndings::queue_clear);
  console.add("MetaCycleService.prepare_terminal", &RunEnding::prepare_terminal);
  console.add("MetaCycleService.prepare_completed_campaign_terminal",
              &RunEnding::prepare_completed_campaign_terminal);
  console.add("MetaCycleService._next_terminal_choice", &RunEnding::_next_terminal_choice);
}

}  // namespace

void add_campaign_calls(Console& console) {
  add_chapter_end_calls(console);
  // A request that leaves out the last argument gets the text "demo7".
  console.add("ChapterContext.create_campaign", &ChapterContext::create_campaign, {"demo7"});
  console.add("ChapterContext.create_chapter2", &ChapterContext::create_chapter2);
  console.add("ChapterContext.active_chapter", &ChapterContext::active_chapter);
  console.add("ChapterContext.domain_key", &ChapterContext::domain_key);
  console.add("ChapterContext.domain", &ChapterContext::domain);
  console.add("ChapterContext.is_campaign", &ChapterContext::is_campaign);
  console.add("ChapterContext.chapter_for_state", &ChapterContext::chapter_for_state);
  console.add("ChapterContext.map_ids", &ChapterContext::map_ids);
  console.add("ChapterContext.base_location", &ChapterContext::base_location);
  console.add("ChapterContext.guild_location", &ChapterContext::guild_location);
  console.add("ChapterContext.exploration_return_location",
              &ChapterContext::exploration_return_location);
  console.add("ChapterContext.last_day", &ChapterContext::last_day);
  console.add("ChapterContext.growth_budget", &ChapterContext::growth_budget);
  console.add("ChapterContext.definition_available", &ChapterContext::definition_available);
  // The check lives in CampaignChecks, unlike `Chapter3State.validate`, which its own class
  // provides.
  console.add("ChapterContext.validate", &CampaignChecks::validate);

  console.add("ChapterContext.apply_day_result", &ChapterProgress::apply_day_result);
  console.add("ChapterContext.record_partner_victory", &ChapterProgress::record_partner_victory);
  console.add("ChapterContext.settle_exploration_story",
              &ChapterProgress::settle_exploration_story);
  console.add("ChapterContext.dungeon_record", &ChapterProgress::dungeon_record);
  console.add("ChapterContext.set_dungeon_record", &ChapterProgress::set_dungeon_record);

  // Easily confused with `ChapterContext.settle_exploration_story`: both lead to ChapterProgress,
  // but to different functions.
  console.add("Chapter3State.settle_exploration", &ChapterProgress::settle_exploration);
  console.add("Chapter3State.create", &Chapter3State::create);
  console.add("Chapter3State.validate", &Chapter3State::validate);
  console.add("Chapter3State.valid_completion", &Chapter3State::valid_completion);

  console.add("CampaignTransition.lock_result", &CampaignTransition::lock_result);
  console.add("CampaignTransition.advance", &CampaignTransition::advance);
  console.add("CampaignTransition.payload_hash", &CampaignTransition::payload_hash);
  console.add("CampaignTransition._sync_milestone_health",
              &CampaignTransition::_sync_milestone_health);

  // Without its last argument the call runs with false there.
  console.add("LegacyProgress.initialize", &LegacyProgress::initialize, {false});
  console.add("LegacyProgress.counts", &LegacyProgress::counts);
  console.add("LegacyProgress.add_gold", &LegacyProgress::add_gold);
  console.add("LegacyProgress.observe", &LegacyProgress::observe);
  console.add("LegacyProgress.completed_event", &LegacyProgress::completed_event);
  console.add("LegacyProgress.reward", &LegacyProgress::reward);
  console.add("LegacyProgress.validate", &LegacyProgress::validate);

  console.add("CycleProgressionRules.number", &CycleProgressionRules::number);
  console.add("CycleProgressionRules.normalize", &CycleProgressionRules::normalize);
  console.add("CycleProgressionRules.next_number", &CycleProgressionRules::next_number);
  console.add("CycleProgressionRules.unlocked_max", &CycleProgressionRules::unlocked_max);
  console.add("CycleProgressionRules.difficulty_profile",
              &CycleProgressionRules::difficulty_profile);
  console.add("CycleProgressionRules.previous_difficulty_profile",
              &CycleProgressionRules::previous_difficulty_profile);
  console.add("CycleProgressionRules.legacy_difficulty_profile",
              &CycleProgressionRules::legacy_difficulty_profile);
  console.add("CycleProgressionRules.scale_request", &CycleProgressionRules::scale_request);
  console.add("CycleProgressionRules.is_final", &CycleProgressionRules::is_final);
  console.add("CycleProgressionRules.final_record_matches",
              &CycleProgressionRules::final_record_matches);
  console.add("CycleProgressionRules.valid_final_receipt",
              &CycleProgressionRules::valid_final_receipt);
  console.add("CycleProgressionRules.validate_run", &CycleProgressionRules::validate_run);
  console.add("CycleProgressionRules.validate_cycle", &CycleProgressionRules::validate_cycle);

  // The MetaCycleRules names draw on four classes: this one for upgrades and entitlements, then
  // AdRights, GrowthPrices and StartingDraft.
  console.add("MetaCycleRules.upgrade_context", &MetaCycleRules::upgrade_context);
  console.add("MetaCycleRules.apply_entitlement", &MetaCycleRules::apply_entitlement);
  console.add("MetaCycleRules.apply_entitlement_owned", &MetaCycleRules::apply_entitlement_owned);
  console.add("MetaCycleRules.advanced_upgrade", &AdRights::advanced_upgrade);
  console.add("MetaCycleRules.price", &GrowthPrices::price);
  console.add("MetaCycleRules._multiply_decimal", &GrowthPrices::_multiply_decimal);
  console.add("MetaCycleRules._divide_decimal", &GrowthPrices::_divide_decimal);
  console.add("MetaCycleRules.legal_artifacts", &StartingDraft::legal_artifacts);
  // The one default is an empty array. It has to be written out, as empty braces would give no
  // default at all.
  console.add("MetaCycleRules.starting_offer", &StartingDraft::starting_offer, {Value::array()});
  console.add("MetaCycleRules.starting_pick_count", &StartingDraft::starting_pick_count);
  console.add("MetaCycleRules.starting_selected_ids", &StartingDraft::starting_selected_ids);
}
