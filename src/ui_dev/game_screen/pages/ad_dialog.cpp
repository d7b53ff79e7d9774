/*
 * Trades advertisements for help in the game, and stands in front of the player while one runs. An
 * offer is a button that first opens a confirm panel; its watch action goes on to
 * GameView::watch_ad. The waiting dialog then goes by game.state.ad_outcome: an empty one means
 * that nothing has come back yet, any other is a result that can be handed to finish_ad once more.
 * The offer of better upgrades uses the same button and adds a line that tells where it stands.
 */
#include <algorithm>
#include <string_view>

#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/profile/ad_rights.h"
#include "services/text/player_text.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/ui_confirm_panel.h"

namespace {

using button_texts::kBetterUpgrades;
using button_texts::kSaveAgain;
using button_texts::kWatch;
using button_texts::kWatched;

constexpr char kTitle[] = "text_code_ui_phase7_ui_de7988292953";
constexpr char kCancelled[] = "text_code_ui_phase7_ui_1dc41a6b1826";
constexpr char kConnecting[] = "text_code_ui_ad_dialog_4d01cd526a4d";

constexpr char kAsk[] = "text_code_ui_ad_dialog_3cc9a5de3391";
constexpr char kNotNow[] = "text_code_ui_ad_dialog_29cf6efaf1da";

constexpr char kBetterUsed[] = "text_code_ui_phase7_ui_7fed0e1db69e";
constexpr char kBetterText[] = "text_code_ui_phase7_ui_f5c515e0c697";
constexpr char kNoBetter[] = "text_code_ui_phase7_ui_bda5f5766097";

struct Offer {
  std::string_view placement;
  const char* text;
};
// explain reads the row it finds without asking whether there is one, so a placement given to
// add_ad_offer needs a row here.
constexpr Offer kOffers[] = {
    {"settlement_double", "text_code_ui_ad_dialog_7482170cd2d5"},
    {"advanced_upgrade", "text_code_ui_ad_dialog_59cc96a33ad1"},
    {"battle_revive", "text_code_ui_ad_dialog_52ddfbab0f89"},
};
// A pursuer who is beaten at the second try pays half.
constexpr char kReviveForHalf[] = "text_code_ui_ad_dialog_881f2357e303";

// The row for battle_revive is read only when the run's final record matches the battle in
// progress; any other battle gets the text about half the pay.
const char* explain(const GameView& game, const std::string& placement) {
  const Value run = game.run();
  const bool is_last = CycleProgressionRules::final_record_matches(run, run["battle_in_progress"]);
  if (placement == "battle_revive" && !is_last) return kReviveForHalf;
  return std::ranges::find(kOffers, placement, &Offer::placement)->text;
}

}  // namespace

// While somebody watches an advertisement, and until the profile has its outcome.
void ad_dialog(GameView& game) {
  Dialog& dialog = open_profile_dialog(game, kTitle);
  if (game.lifecycle() != "settlement") add_balance(game, dialog);
  // finish_ad takes no argument, so the outcome has to be in the state before the call.
  const auto finish = [&game](const char* outcome) {
    game.state.ad_outcome = outcome;
    game.finish_ad();
  };
  // Tested first: with the mock the player picks the outcome himself, and both buttons stay even
  // after one is stored.
  if (PlatformAds::mock_enabled()) {
    dialog.add_action(kWatched, [finish] { finish("success"); });
    dialog.add_action(kCancelled, [finish] { finish("cancelled"); });
  } else if (!game.state.ad_outcome.empty()) {
    // The outcome is known but the dialog is still here, so it is handed over again without a
    // second advertisement.
    dialog.add_action(kSaveAgain, [&game] { game.finish_ad(); });
  } else {
    dialog.add_text(kConnecting, 34);
  }
}

// Offers something for an advertisement, and explains it first. An offer that is older than the
// profile does nothing.
Button& add_ad_offer(GameView& game, Control& parent, const std::string& placement,
                     const std::string& caption, bool enabled) {
  return game.add_action(
      parent, caption,
      [&game, placement] {
        // Read when the button is pressed, not when it is built, so the comparison covers just the
        // time that the panel is open.
        const Value seen = game.cycle["revision"];
        UiConfirmPanel::open(
            game.dialogs, kAsk, explain(game, placement), kWatch,
            [&game, placement, seen] {
              // Pressed at revision 7 and confirmed at 8, this does nothing; confirmed at 7, it
              // starts the advertisement.
              if (game.cycle["revision"] == seen) game.watch_ad(placement);
            },
            kNotNow);
      },
      enabled);
}

// Offers other upgrades than those that can be learned now, once per journey.
void add_better_upgrades(GameView& game, Dialog& dialog, const Value& run) {
  constexpr char kPlacement[] = "advanced_upgrade";
  if (!PlatformAds::available(kPlacement)) return;
  // The right is filed under the run's id, so a run with another id starts without it.
  const bool is_used = game.cycle["ad_rights"][run.text("run_id")].has(kPlacement);
  const Value better =
      AdRights::advanced_upgrade(game.content, run, MetaCycleRules::upgrade_context(run));
  const bool can_have = better.flag("ok");
  add_ad_offer(game, dialog.body, kPlacement, kBetterUpgrades, !is_used && can_have);
  // Being used up comes before everything else: a used right shows kBetterUsed even if better
  // upgrades exist. Otherwise the error from AdRights is shown, or kNoBetter if it has none.
  dialog.add_text(is_used    ? kBetterUsed
                  : can_have ? kBetterText
                             : better.text_or("error", kNoBetter),
                  28, UiDesign::MUTED);
}
