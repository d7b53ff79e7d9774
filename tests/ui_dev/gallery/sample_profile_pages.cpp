// Moments at the title and between two journeys.
#include "services/saves/testing/played.h"
#include "ui_dev/gallery/sample_pages.h"
#include "ui_dev/time_sand/time_sand_story.h"

namespace {

using Game = SampleServices;

constexpr char kMain[] = "main";
constexpr char kSettings[] = "settings";
constexpr char kAdSettings[] = "ad_settings";
constexpr char kExit[] = "exit";

// Opens a page in front of the game.
template <const char* page>
void open_shell(Game& game) {
  // The constructor of SampleServices empties shell_page, so a page in front of the game has to be
  // named here.
  game.state.shell_page = page;
}

void show_growth(Game& game) {
  game.state.shell_page = "growth";
  game.cycle.set("lifecycle", "meta_ready");
}

// Nothing has begun yet, and several cycles are open.
void show_new_journey(Game& game) {
  game.state.shell_page = "main";
  game.cycle.set("lifecycle", "meta_ready");
  // With cycle 2 current and 3 unlocked there is more than one cycle to choose from.
  game.cycle.set("progression", Object{{"current_cycle", 2}, {"unlocked_max_cycle", 3}});
}

// The last settlement could still be doubled.
void show_forfeit(Game& game) {
  show_new_journey(game);
  // Only this flag tells the question apart from the plain page for a new journey.
  game.state.confirms_start = true;
}

// A browser that keeps nothing.
void show_forgetful_browser(Game& game) {
  game.state.shell_page = "main";
  // The key is the very command that SampleServices::open_profile sends. Its answer is therefore
  // this refusal instead of the usual success with run and cycle, while all other commands still
  // succeed.
  game.answers["MetaCycleService.initialize"] =
      Object{{"ok", false}, {"status", "session_only_confirmation_required"}};
}

void show_damage(Game& game) {
  show_new_journey(game);
  // Error text and kind of damage are separate fields, and the page gets both.
  game.state.profile_error = "text_code_ui_phase7_ui_13c2e8607e14";
  game.state.damage = "meta_confirmation_required";
}

// The rewards for the seventh day's battle.
void show_rewards(Game& game) {
  // The journal of a milestone stands in the cycle, not in the run. Its stage says that choices
  // are open, and the choice inside names what can be picked.
  game.cycle.set(
      "campaign_transition",
      Object{{"milestone_day", 7},
             {"stage", "choices_pending"},
             {"transaction_id", "milestone/7"},
             {"revision", 2},
             {"choice", Object{{"type", "level_up"},
                               {"choice_id", "level/3"},
                               {"candidate_ids", Value::array({"upgrade_ch1_heavy_hand",
                                                               "upgrade_ch1_steady_guard"})}}}});
}

// The relic for somebody who has beaten them all.
void show_last_rewards(Game& game) {
  show_rewards(game);
  // Starts from the journal for day 7 and changes only the day, the type of the choice and the
  // candidates. Stage, revision and ids carry over, so a change in show_rewards shows here as
  // well.
  Value journal = game.cycle["campaign_transition"];
  journal.set("milestone_day", 21);
  journal.set("choice", "type", "chapter3_final_artifact");
  journal.set("choice", "candidate_ids",
              Value::array({"artifact_ch1_owls_lens", "artifact_ch1_oak_seed"}));
  game.cycle.set("campaign_transition", journal);
}

void show_settlement(Game& game) {
  // The rewards of the rows have to add up to base_reward below: 21 + 24 = 45. The counts are only
  // shown beside them.
  const Value rows = Value::array({Object{{"label", "赚到的金币"}, {"count", 525}, {"reward", 21}},
                                   Object{{"label", "得到的魔具"}, {"count", 3}, {"reward", 24}}});
  game.cycle.set("lifecycle", "settlement");
  game.cycle.set("settlement", Object{{"base_reward", 45},
                                      {"ad_status", "available"},
                                      {"breakdown", Object{{"version", 2}, {"rows", rows}}}});
}

void show_revival(Game& game) {
  game.state.revive_offer = true;
}

void show_draft(Game& game) {
  game.cycle.set("lifecycle", "start_draft");
  // One list serves as candidates and as pool, so the two can't drift apart. Its three entries
  // have to agree with candidate_count, and pick_count must not be larger; here two of three can
  // be picked and none is selected yet.
  const Value offered =
      Value::array({"artifact_ch1_owls_lens", "artifact_ch1_oak_seed", "artifact_ch1_warm_stone"});
  game.cycle.set("start_draft", Object{{"pick_count", 2},
                                       {"candidate_count", 3},
                                       {"candidate_ids", offered},
                                       {"selected_ids", Value::array()},
                                       {"pool", offered},
                                       {"offer_version", 1},
                                       {"config", Object{{"reroll_cost", 15}}}});
}

// The profile could not be opened in the middle of the game.
void show_unread_profile(Game& game) {
  // Only the cycle is emptied. The run stays, and shell_page is still empty from the constructor,
  // so the error meets the player within the journey and not at the title.
  game.cycle = Object{};
  game.state.profile_error = "text_code_ui_phase7_ui_13c2e8607e14";
}

// The pursuer of a chapter is beaten, and one of his traits can be taken.
void show_traits(Game& game) {
  // Taken from the real balance data, so the page follows changes there. The ids offered and the
  // trait_snapshots come from the same list, so each candidate has its snapshot.
  const Value traits = game.content().get_balance()["meta_cycle"]["pursuer_traits"];
  Value ids = Value::array();
  for (const Value& trait : traits) ids.push(trait["id"]);
  const Value choice =
      Object{{"type", "pursuer_trait"}, {"choice_id", "trait/1"}, {"candidate_ids", ids}};
  game.cycle.set("campaign_transition", Object{{"milestone_day", 7},
                                               {"stage", "choices_pending"},
                                               {"transaction_id", "milestone/7"},
                                               {"revision", 2},
                                               {"trait_snapshots", traits},
                                               {"choice", choice}});
}

// The last things to learn after a defeat, or nothing any more.
template <bool can_learn>
void show_end(Game& game) {
  // This run goes into the cycle as terminal_run below; game.run is left alone.
  Value run = played::run_on_day(15);
  run.set("phase7_terminal", Object{{"victory", false}, {"days", 15}, {"choice", Object{}}});
  // Without this the choice stays the empty object from above, which stands for nothing left to
  // learn. That is the difference between the pages terminal_choices and terminal_end.
  if (can_learn) {
    run.set("phase7_terminal", "choice",
            Object{{"type", "level_up"},
                   {"choice_id", "level/9"},
                   {"candidate_ids", Value::array({"upgrade_ch1_might", "upgrade_ch1_heavy_hand",
                                                   "upgrade_ch1_steady_guard"})}});
  }
  game.cycle.set("lifecycle", "terminal_choices");
  game.cycle.set("terminal_run", run);
}

// The evening after a chapter's last battle.
void show_second_chapter_done(Game& game) {
  game.run = played::run_on_day(14);
  game.run.set("campaign", "chapter2_complete", true);
  // The reward for day 14 counts as picked already, so that the end of the chapter is due and not
  // the choice before it.
  game.run.set("campaign", "milestones", "day14", "selected_artifact_id", "artifact_ch1_oak_seed");
}

template <int64_t cycle_number>
void show_third_chapter_done(Game& game) {
  game.run = played::finished_campaign(cycle_number);
  // Must come after the run has been replaced, or the cycle would still name the old one.
  game.cycle.set("active_run_id", game.run["run_id"]);
  // Marks this run's story as told, under the same kind of key that tell_time_sand puts into
  // sand_story. So what is shown is the moment after the story, not the story.
  game.state.sand_told.insert(game.cycle.text("profile_id") + "/" +
                              TimeSandStory::identity(game.run));
}

}  // namespace

std::vector<SamplePage> profile_pages() {
  // The entries chapter3_complete and final_challenge share one function and differ only in the
  // number of the cycle, 1 and 4. Likewise the two terminal pages differ only in whether something
  // can still be learned.
  return {
      {"main", open_shell<kMain>},
      {"settings", open_shell<kSettings>},
      {"growth", show_growth},
      {"exit", open_shell<kExit>},
      {"start_draft", show_draft},
      {"milestone_rewards", show_rewards},
      {"milestone_last_rewards", show_last_rewards},
      {"settlement", show_settlement},
      {"revive", show_revival},
      {"main_new_journey", show_new_journey},
      {"main_forfeit", show_forfeit},
      {"main_damage", show_damage},
      {"main_forgets", show_forgetful_browser},
      {"ad_settings", open_shell<kAdSettings>},
      {"profile_error", show_unread_profile},
      {"activating", [](Game& game) { game.cycle.set("lifecycle", "activating"); }},
      {"ad", [](Game& game) { game.state.ad_request = "sample/ad/1"; }},
      {"milestone_traits", show_traits},
      {"terminal_choices", show_end<true>},
      {"terminal_end", show_end<false>},
      {"chapter2_complete", show_second_chapter_done},
      {"chapter3_complete", show_third_chapter_done<1>},
      {"final_challenge", show_third_chapter_done<4>},
  };
}
