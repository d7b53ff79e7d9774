#include "ui_dev/game_screen/due_page.h"

#include <algorithm>
#include <string>

#include "core/host.h"
#include "core/is.h"
#include "core/log.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/exploration_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/exploration_exit_rules.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

// Between two journeys there is nothing behind the title.
bool is_at_title(const GameView& game) {
  const std::string& page = game.state.shell_page;
  return page == "main" ||
         (page.empty() && game.lifecycle() == "meta_ready" && game.state.ad_request.empty());
}

bool is_on_journey(const GameView& game) {
  return game.lifecycle() == "active_run";
}

// Whether the run is over, and its last battle was seen.
bool has_final_choices(const GameView& game) {
  return game.lifecycle() == "terminal_choices" &&
         !game.cycle["terminal_run"]["phase7_terminal"].is_null();
}

bool has_finished_campaign(const GameView& game) {
  return is_on_journey(game) && game.chapter().integer("day") == 21 &&
         game.run()["campaign"].flag("chapter3_complete") &&
         !BattleReplay::is_pending_in_world(game.run());
}

Value blocking_choice(const GameView& game) {
  const Value growth = game.chapter()["world_level_up"];
  return (growth.is_object() ? growth : game.expedition())["blocking_choice"];
}

Value receipt(const GameView& game) {
  return InteractionFeedback::pending(game.chapter());
}

std::string pursuer_state(const GameView& game, const char* chapter) {
  return game.run()[chapter]["pursuer"].text("state");
}

// Whether the player is still to hear of the prince's strength. Whoever was in a dungeon before
// there was any may have a result to read: until then he can't even say that he has heard.
bool has_new_strength(const GameView& game) {
  return game.expedition().text("exploration_type") == "dungeon" &&
         StaminaRules::enabled(game.expedition()) &&
         !game.chapter()["flags"].flag("dungeon_stamina_intro_seen") && receipt(game).empty();
}

// Whether the prince stands where he can leave the dungeon, with nothing else to do there.
bool is_at_exit(const GameView& game) {
  const Value expedition = game.expedition();
  return game.state.room_panel_open && ExplorationState::current_room_is_safe(expedition) &&
         !ExplorationExitRules::current_exit(expedition).empty();
}

// Whether something went wrong. The offer of a speed tells that by itself.
bool has_error(const GameView& game) {
  const ScreenState& state = game.state;
  return !state.error.empty() || (!state.profile_error.empty() && !state.speed_offer);
}

bool sells_equipment(const GameView& game) {
  const Value service = game.content.get_definition("services", game.state.service_id);
  return game.state.page == "equipment_sale" ||
         (game.state.page == "service" && service.text("service_kind") == "equipment_sell");
}

using Game = const GameView&;

const DuePage kPages[] = {
    {"main", Ground::kTitle, is_at_title, title_page},
    {"settings", Ground::kMenu, nullptr, settings_dialog},
    {"ad_settings", Ground::kMenu, nullptr, ad_settings_dialog},
    {"growth", Ground::kMenu, nullptr, growth_dialog},
    {"exit", Ground::kMenu, nullptr, exit_dialog},

    {"profile_error", Ground::kProfile, [](Game game) { return game.cycle.empty(); },
     profile_error_dialog},
    {"milestone_rewards", Ground::kProfile, has_milestone_rewards, milestone_rewards_dialog},
    {"ad", Ground::kProfile, [](Game game) { return !game.state.ad_request.empty(); }, ad_dialog},
    {"revive", Ground::kProfile, [](Game game) { return game.state.revive_offer; }, revive_dialog},
    {"start_draft", Ground::kProfile, nullptr, start_draft_dialog},
    {"activating", Ground::kProfile, nullptr, activating_dialog},
    {"terminal_choices", Ground::kProfile, has_final_choices, terminal_choices_dialog},
    {"settlement", Ground::kProfile, nullptr, settlement_dialog},
    {"chapter2_complete", Ground::kProfile,
     [](Game game) {
       return is_on_journey(game) && game.chapter().integer("day") == 14 &&
              game.run()["campaign"].flag("chapter2_complete");
     },
     chapter2_complete_dialog},
    {"time_sand", Ground::kProfile,
     [](Game game) { return has_finished_campaign(game) && tells_time_sand(game); },
     time_sand_page},
    {"final_challenge", Ground::kProfile,
     [](Game game) {
       return has_finished_campaign(game) && CycleProgressionRules::is_final(game.run());
     },
     final_challenge_dialog},
    {"chapter3_complete", Ground::kProfile, has_finished_campaign, chapter3_complete_dialog},

    // What the run makes the player look at.
    {"intro", Ground::kJourney,
     [](Game game) {
       return !game.chapter().flag("intro_seen", true) &&
              ChapterContext::chapter_for_state(game.chapter()) == 1;
     },
     intro_dialog},
    {"debug", Ground::kJourney, [](Game game) { return game.state.debug_open && has_tag("debug"); },
     debug_dialog},
    {"error", Ground::kJourney, has_error, error_dialog},
    {"speed_offer", Ground::kJourney, [](Game game) { return game.state.speed_offer; },
     speed_offer_dialog},
    {"battle", Ground::kJourney, [](Game game) { return game.replay.is_shown(); }, battle_dialog},
    {"stamina_intro", Ground::kJourney, has_new_strength, stamina_intro_dialog},
    {"choice", Ground::kJourney, [](Game game) { return !blocking_choice(game).empty(); },
     choice_dialog},
    {"stamina_loss", Ground::kJourney,
     [](Game game) { return receipt(game).has("stamina_losses"); }, stamina_loss_dialog},
    {"person_receipt", Ground::kJourney,
     [](Game game) { return !receipt(game).text("speaker_id").empty(); }, person_receipt_dialog},
    {"receipt", Ground::kJourney, [](Game game) { return !receipt(game).empty(); }, receipt_dialog},
    {"event", Ground::kJourney,
     [](Game game) { return game.chapter()["current_event"].is_object(); }, event_dialog},
    {"world_dialogue", Ground::kJourney,
     [](Game game) { return ChapterContext::domain(game.run())["world_dialogue"].is_object(); },
     world_dialogue_dialog},
    {"day21_pursuer", Ground::kJourney,
     [](Game game) {
       return ChapterContext::active_chapter(game.run()) == 3 &&
              game.chapter()["flags"].flag("chapter3_action_lock") &&
              Is::one_of(Value(pursuer_state(game, "chapter3")),
                         {"waiting", "noticed", "prepared"});
     },
     day21_pursuer_dialog},
    {"day7_pursuer", Ground::kJourney,
     [](Game game) { return game.chapter().text("day7_pursuer_state") == "preparation"; },
     day7_pursuer_dialog},
    {"day14_pursuer", Ground::kJourney,
     [](Game game) { return pursuer_state(game, "chapter2") == "preparation"; },
     day14_pursuer_dialog},

    // Where the player stands, and what he has opened.
    {"withdraw", Ground::kJourney,
     [](Game game) {
       return game.in_expedition() && (game.state.page == "withdraw" || is_at_exit(game));
     },
     withdraw_dialog},
    {"character", Ground::kJourney, nullptr, character_dialog},
    {"room", Ground::kJourney,
     [](Game game) {
       return game.in_expedition() &&
              (game.state.room_panel_open || game.expedition()["room_resolution"].is_object());
     },
     room_dialog},
    {"journal", Ground::kJourney, nullptr, journal_dialog},
    {"npc", Ground::kJourney, nullptr, person_dialog},
    {"equipment_sale", Ground::kJourney, sells_equipment, equipment_sale_dialog},
    {"service", Ground::kJourney, nullptr, service_dialog},
    {"entry", Ground::kJourney, nullptr, entry_dialog},
    {"move", Ground::kJourney, nullptr, move_dialog},
    {"next_day", Ground::kJourney, nullptr, next_day_dialog},
    {"location", Ground::kJourney,
     [](Game game) { return !game.in_expedition() && game.chapter().flag("location_panel_open"); },
     location_dialog},
    {"map", Ground::kJourney, [](Game) { return true; }, nullptr},
};

// Without a condition a page is due when the player has opened it, or while the profile is in the
// state of its name.
bool is_due_now(const DuePage& page, const GameView& game) {
  if (page.is_due) return page.is_due(game);
  return page.name == (page.ground == Ground::kJourney   ? game.state.page
                       : page.ground == Ground::kProfile ? game.lifecycle()
                                                         : game.state.shell_page);
}

}  // namespace

const DuePage& DuePage::of(const GameView& game) {
  const std::string& opened = game.state.page;
  if (!opened.empty() && std::ranges::count(kPages, opened, &DuePage::name) == 0) {
    Log::error("The table of pages has no row for " + opened);
  }
  return *std::ranges::find_if(kPages, [&](const DuePage& page) { return is_due_now(page, game); });
}

bool has_milestone_rewards(const GameView& game) {
  const Value journal = game.cycle["campaign_transition"];
  return is_on_journey(game) && journal.integer("milestone_day") > 0 &&
         Is::one_of(journal["stage"], {"choices_pending", "checkpoint_written"});
}

bool has_last_fight(const GameView& game) {
  const bool is_won = game.cycle["campaign_transition"]["stage"] == "locked_result";
  return game.lifecycle() == "terminal_choices" ? !has_final_choices(game)
                                                : is_on_journey(game) && is_won;
}

bool shows_run(const GameView& game) {
  return (is_on_journey(game) || has_last_fight(game)) && !has_milestone_rewards(game) &&
         game.state.ad_request.empty() && !game.state.revive_offer;
}
