// How the game's screen has its services do something, and finds out what to show next.
#include <algorithm>
#include <utility>

#include "core/wait.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/exploration/descent.h"
#include "services/text/player_text.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/command_profile.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/game_screen/saved_response.h"

namespace {

constexpr char kFailed[] = "text_code_ui_game_screen_commands_4f6aac6e3a27";
constexpr char kDayWaits[] = "text_code_ui_game_screen_commands_3827a55e56ac";
constexpr char kNotDescended[] = "text_code_ui_game_screen_commands_b57c5a22cf32";
constexpr char kWorldUnread[] = "text_code_ui_game_screen_commands_28580dcdaf02";
constexpr char kRunUnread[] = "text_code_ui_game_screen_commands_2f630206a4cb";
constexpr char kBattleNotResumed[] = "text_code_ui_game_screen_commands_3325c776679f";
constexpr char kProfileUnread[] = "text_code_ui_phase7_ui_4952a146009e";
constexpr char kProfileFailed[] = "text_code_ui_phase7_ui_2b024fd552bf";
constexpr char kDefeatFailed[] = "text_code_ui_phase7_ui_913368c1d28c";
constexpr char kMorningFailed[] = "text_code_ui_phase7_ui_a1da3b5c2a0e";
constexpr char kSettlementFailed[] = "text_code_ui_phase7_ui_587a8a203816";

// What every command of the profile is given: it counts once, and only for the profile that the
// player sees.
Value with_operation(const Value& cycle, const std::string& action, const Value& arguments) {
  std::string name = action;
  std::replace(name.begin(), name.end(), '_', '-');
  const int64_t revision = cycle.integer("revision");
  Value all = Object{
      {"operation_id",
       TextFormat::fill("%s/%s/%d", {cycle.text_or("profile_id", "profile"), name, revision})},
      {"expected_revision", revision}};
  for (const auto& [key, value] : arguments.members()) all.set(key, value);
  return all;
}

// The command that ends a run whose last battle was lost for good.
std::string defeat_command(const Value& run) {
  if (CycleProgressionRules::final_record_matches(run, run["battle_in_progress"])) {
    return "FinalChallengeService.complete";
  }
  const int64_t day = run["chapter1"].integer("day");
  return day == 7    ? "Chapter1Service.complete_day7_pursuer"
         : day == 14 ? "Chapter1Service.complete_day14_pursuer"
                     : "Chapter1Service.complete_day21_pursuer";
}

// Why nothing came of what the player did. What he has of a day that could not be written is still
// there while the game runs.
std::string why_it_failed(const Value& answer) {
  const std::string trouble = storage_trouble(answer);
  return trouble.empty() ? kFailed : PlayerText::text(trouble) + "\n" + PlayerText::text(kDayWaits);
}

// Why the run doesn't show. One that only could not be stored is still whole.
std::string why_unread(const Value& answer, const char* otherwise) {
  return storage_trouble(answer).empty() ? reason_of(answer, otherwise) : why_it_failed(answer);
}

}  // namespace

void GameScreen::send(Command command) {
  const std::string label = command.name;
  start(pump(label, act(std::move(command)),
             [this](Value answer) { return show_answer(std::move(answer)); }));
}

void GameScreen::when_idle(std::function<void()> call) {
  start(call_when_idle(std::move(call)));
}

Task<> GameScreen::call_when_idle(std::function<void()> call) {
  while (in_flight_) co_await next_frame();
  call();
}

void GameScreen::send_profile(std::string action, Value arguments) {
  constexpr char kConfirmed[] = "session_only_risk_confirmed";
  if (action == "start" && plays_for_now() && !arguments.flag(kConfirmed)) {
    arguments.set(kConfirmed, true);
    ask_to_play_temporarily([this, arguments] { send_profile("start", arguments); });
    return;
  }
  const bool recovers = action == "ad_callback";
  start(pump(action, change_profile(action, std::move(arguments)),
             [this, recovers](const Value&) { return refresh(true, recovers); }));
}

void GameScreen::refresh() {
  start(pump("refresh", answered(), [this](const Value&) { return refresh(true, true); }));
}

Task<> GameScreen::pump(std::string label, Task<Value> command, Follow follow) {
  if (in_flight_) co_return;
  in_flight_ = busy = true;
  CommandProfile profile(label);
  run_replay(false);
  shell.show_wait([this] { return services_->is_writing(); });
  profile.end_part("dispatch_delay_ms");
  const Value answer = co_await std::move(command);
  profile.end_part("command_ms");
  busy = false;
  co_await follow(answer);
  shell.hide_wait();
  in_flight_ = false;
  profile.end_part("present_ms");
  profile.publish(answer, model);
}

// Has a service do something in the run, and whatever follows from that by itself.
Task<Value> GameScreen::act(Command command) {
  if (command.name == "Chapter1Service.advance_chapter2_dialogue" ||
      command.name == "ExplorationService.choose_room_option") {
    state.before_answer = InteractionFeedback::capture(chapter(), ChapterContext::domain(run()));
  } else if (!command.name.ends_with("_level_up")) {
    state.before_answer = Object{};
  }
  Value answer = co_await services_->answer(std::move(command));
  state.error = answer.flag("ok") ? "" : why_it_failed(answer);
  // What a night has changed is nobody's doing.
  if (answer["document"]["chapter1"]["day"] != chapter()["day"]) state.before_answer = Object{};
  // Whoever comes too late for the black market hears it from inside.
  if (answer.text("code") == "special_shop_unavailable") state.error = answer.text("error");
  if (answer.flag("ok") && answer.text("continuation") == "descend") {
    answer = co_await services_->answer({"ExplorationService.descend"});
    if (!answer.flag("ok")) {
      const std::string obstacle = Descent::obstacle(content, answer["document"]);
      state.error = reason_of(Object{{"error", obstacle}}, kNotDescended);
    }
  }
  if (answer.flag("ok")) answer = co_await follow(std::move(answer));
  if (!answer.flag("ok") && state.error.empty()) state.error = why_it_failed(answer);
  audio.command_finished(answer);
  co_return answer;
}

Task<> GameScreen::show_answer(Value answer) {
  if (can_be_shown(answer)) {
    show(services_->project(answer["document"]));
  } else {
    co_await refresh(true, true);
  }
}

Task<Value> GameScreen::change_profile(std::string action, Value arguments) {
  const Value answer = co_await services_->answer(
      {"MetaCycleService.command", {action, with_operation(cycle, action, arguments)}});
  const bool ok = answer.flag("ok");
  state.profile_error = ok ? "" : reason_of(answer, kProfileFailed);
  if (!ok) co_return answer;
  if (action == "start") state.shell_page.clear();
  state.confirmation = Object{};
  if (action == "ad_request") state.ad_request = arguments.text("request_id");
  if (action == "ad_callback") {
    state.ad_request.clear();
    state.ad_outcome.clear();
  }
  if (action == "ad_callback" || action == "revive_decline") state.revive_offer = false;
  co_return answer;
}

// Takes a fresh look at the profile and the run, and shows what is due.
Task<> GameScreen::refresh(bool restart_replay, bool recover) {
  const bool is_known = co_await read_profile();
  const bool in_game = state.shell_page.empty();
  if (is_known && in_game && co_await finish_what_is_over() && shows_run(*this)) {
    co_await refresh_run(restart_replay, recover);
    co_await read_profile();  // commands of the run may change it too
    co_return;
  }
  if (in_game) replay.drop();
  run_replay(false);
  redraw();
}

// Reads the profile. With a new run the screen forgets where it stood in the old one.
Task<bool> GameScreen::read_profile() {
  const Value answer = co_await services_->answer({"MetaCycleService.snapshot"});
  if (!answer.flag("ok")) {
    state.profile_error = reason_of(answer, kProfileUnread);
    co_return false;
  }
  const Value before = std::exchange(cycle, answer["cycle"]);
  if (lifecycle() == "active_run" && cycle.text("active_run_id") != before.text("active_run_id")) {
    state.page.clear();
    state.npc = Object{};
    state.service_id.clear();
    state.hire_menu = false;
    state.selected_cycle = 0;
    state.draft_context_id.clear();
    state.intro_node_id = ScreenState().intro_node_id;
  }
  co_return true;
}

// Does what needs no decision any more: a defeat that the player has accepted, a chapter whose
// rewards are chosen, a run without choices.
Task<bool> GameScreen::finish_what_is_over() {
  const auto finish = [this](Command command, const char* error) -> Task<bool> {
    const Value answer = co_await services_->answer(std::move(command));
    if (!answer.flag("ok")) state.profile_error = reason_of(answer, error);
    co_return answer.flag("ok") && co_await read_profile();
  };
  // The very last battle ends no chapter, so the run that it was lost in still goes on.
  const bool is_over = lifecycle() == "terminal_choices";
  const Value last_run = is_over ? cycle["terminal_run"] : run();
  const bool is_current =
      is_over || (lifecycle() == "active_run" && cycle["active_run_id"] == last_run["run_id"]);
  if (is_current && BattleReviveRules::is_defeat(last_run) &&
      cycle.text("revive_declined") == BattleReviveRules::fingerprint(last_run)) {
    state.revive_offer = false;
    if (!co_await finish({defeat_command(last_run)}, kDefeatFailed)) co_return false;
  }
  const Value journal = cycle["campaign_transition"];
  if (has_milestone_rewards(*this) && journal["choice"].empty()) {
    const int64_t day = journal.integer("milestone_day");
    const std::string commit =
        "CampaignMilestoneService.commit_day" + std::to_string(day == 7 ? 8 : day);
    if (!co_await finish({commit}, kMorningFailed)) co_return false;
    state.page.clear();
    state.draft_context_id.clear();
  }
  const Value ending = cycle["terminal_run"]["phase7_terminal"];
  if (lifecycle() == "terminal_choices" && ending.is_object() && ending["choice"].empty()) {
    co_return co_await finish(
        {"MetaCycleService.command", {"settle", with_operation(cycle, "settle", Object{})}},
        kSettlementFailed);
  }
  co_return true;
}

// Shows the run as it stands now, and ends a fight that was interrupted.
Task<> GameScreen::refresh_run(bool restart_replay, bool recover) {
  state.damage.clear();
  const Value world = co_await services_->answer({"Chapter1Service.snapshot"});
  if (!world.flag("ok")) state.error = why_unread(world, kWorldUnread);
  if (can_be_shown(world)) {
    show(services_->project(world["document"]), restart_replay);
    co_return;
  }
  Value expedition = co_await services_->answer({"ExplorationService.snapshot"});
  const Value run = expedition["document"];
  const Value battle = run["battle_in_progress"];
  const bool is_interrupted = battle.is_object() ? battle.text("status") != "resolved"
                                                 : BattleReplay::is_pending_in_world(run);
  if (expedition.flag("ok") && recover && is_interrupted) {
    const Value recovered = co_await recover_battle(run);
    if (recovered.flag("ok")) {
      expedition = co_await services_->answer({"ExplorationService.snapshot"});
    } else {
      state.error = why_unread(recovered, kBattleNotResumed);
      // It would come back every evening, unless only its saving went wrong.
      const bool is_unsaved = recovered.has("cause") || recovered.has("error_code");
      if (!is_unsaved) state.damage = "unplayable";
    }
  }
  if (expedition.flag("ok")) {
    show(expedition, restart_replay);
  } else {
    state.error = why_unread(expedition, kRunUnread);
    state.damage = expedition.text_or("status", expedition.text_or("step", "unplayable"));
    // What is not surely put aside yet can still be left.
    if (state.damage == "quarantine_sync_pending") state.damage = "abandon_run";
    redraw();
  }
}

Task<Value> GameScreen::recover_battle(Value run) {
  const bool in_expedition = run["chapter1"]["exploration"].is_object();
  return services_->answer({in_expedition ? "ExplorationService.recover_battle"
                            : CycleProgressionRules::is_final(run)
                                ? "FinalChallengeService.recover"
                                : "Chapter1Service.recover_pending_event_battle"});
}

void GameScreen::open_shell(const std::string& page) {
  if (in_flight_) return;
  state.shell_page = page;
  state.error.clear();  // of an earlier look at the run
  state.confirms_start = false;
  state.confirmation = Object{};
  if (page.empty() && lifecycle() == "activating") {
    retry_profile();
  } else {
    start(pump("open", answered(), [this](const Value&) { return refresh(false, true); }));
  }
}
