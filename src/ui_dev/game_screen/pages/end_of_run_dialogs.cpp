// What is left to do when a journey is over.
#include "services/campaign/cycle_progression_rules.h"
#include "services/content/content_db.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/text/player_text.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/content_detail_panel.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/legacy_settlement_text.h"

namespace {

using button_texts::kDoublePay;
using button_texts::kGoOn;
using button_texts::kKeep;

constexpr char kDay21[] = "text_code_ui_phase7_ui_22e6882900ab";
constexpr char kDay14[] = "text_code_ui_phase7_ui_b1d84e33724d";
constexpr char kOtherDay[] = "text_code_ui_phase7_ui_7a92bdb79bf4";
constexpr char kWon[] = "text_code_ui_phase7_ui_1512840dcbee";
constexpr char kRoadEnds[] = "text_code_ui_phase7_ui_62397b315624";
constexpr char kSettle[] = "text_code_ui_phase7_ui_e34c808cd06f";
constexpr char kLevelUp[] = "text_code_ui_phase7_ui_78923571baee";
constexpr char kTrait[] = "text_code_ui_phase7_ui_c0ae8fc40d07";

constexpr char kBill[] = "text_code_ui_phase7_ui_83ca75c26611";
constexpr char kBonus[] = "text_code_ui_phase7_ui_c74abbc7a937";
constexpr char kSpend[] = "text_code_ui_end_of_run_dialogs_b2f8e2182983";

constexpr char kDay22[] = "text_code_ui_end_of_run_dialogs_day_22";

void choose(GameView& game, const Value& choice, const Value& selected) {
  game.send_profile("terminal_choice",
                    Object{{"choice_id", choice["choice_id"]}, {"selected_id", selected}});
}

}  // namespace

// What the last battle has taught. The journey ends with it, and none of it goes into the next one.
void terminal_choices_dialog(GameView& game) {
  const Value run =
      MetaCycleRules::apply_entitlement(game.cycle["terminal_run"], Object{{"cycle", game.cycle}});
  const Value ending = run["phase7_terminal"];
  const Value growth = run["chapter1"]["world_level_up"]["blocking_choice"];
  const Value choice = growth.empty() ? ending["choice"] : growth;
  const int64_t day = run["chapter1"].integer("day");
  Dialog& dialog = open_profile_dialog(game, day == 21 ? kDay21 : day == 14 ? kDay14 : kOtherDay);
  add_balance(game, dialog);
  if (ending.flag("victory") && !ending.flag("campaign_complete")) {
    dialog.add_text(kWon, 34);
    dialog.add_text(kRoadEnds, UiDesign::META, UiDesign::MUTED);
  }
  dialog.add_text(game.content.get_text("text_phase7_terminal"), UiDesign::META, UiDesign::MUTED);
  if (choice.empty()) {
    dialog.add_way_on(kSettle, [&game] { game.send_profile("settle", Object{}); });
    return;
  }
  const bool is_level = choice.text("type") == "level_up";
  dialog.add_text(is_level ? kLevelUp : kTrait, 34);
  auto& grid = ContentTile::add_choices(dialog.body);
  const Value known = run["chapter1"]["prince"]["upgrade_levels"];
  for (const Value& id : choice["candidate_ids"]) {
    const auto keep = [&game, choice, id] { choose(game, choice, id); };
    if (is_level) {
      ContentTile{"upgrades", id.as_text(), "", kKeep, keep, known.integer(id.as_text()) + 1}
          .add_to(game, grid);
      continue;
    }
    for (const Value& trait : ending["traits"]) {
      if (trait["id"] != id) continue;
      const auto show = [&game, trait, keep] {
        ContentDetailPanel::open(game.dialogs, trait.text("name"), trait.text("description"),
                                 trait.text("id"), kKeep, keep);
      };
      ContentTile::add_named(game, grid, id.as_text(), trait.text("name"), show,
                             trait.text("description"));
    }
  }
  if (is_level) add_better_upgrades(game, dialog, run);
}

// What the journey was worth. It was paid already; to go on prepares the next one.
void settlement_dialog(GameView& game) {
  const Value settlement = game.cycle["settlement"];
  const Value breakdown = settlement["breakdown"];
  const std::string ad = settlement.text("ad_status");
  Value rows = breakdown.integer("version") >= 2 ? breakdown["rows"] : Value::array();
  int64_t total = settlement.integer("base_reward");
  if (ad == "used") {
    const int64_t bonus = settlement.integer("ad_bonus");
    rows.push(Object{{"label", PlayerText::text(kBonus)}, {"reward", bonus}});
    total += bonus;
  }
  Dialog& dialog = open_profile_dialog(game, kBill);
  const Value ending = game.cycle["progression"]["receipts"][settlement.text("run_id")];
  if (ending["ending"] == "final_victory") dialog.add_text(kDay22);
  game.follow_speech(
      dialog.body.add<LegacySettlementText>(rows, total, game.characters_per_second, 34));
  dialog.add_text(kSpend, UiDesign::META, UiDesign::MUTED);
  dialog.add_way_on(kGoOn, [&game] {
    game.state.shell_page = "main";
    game.send_profile("prepare", Object{});
  });
  if (PlatformAds::available("settlement_double")) {
    add_ad_offer(game, dialog.footer, "settlement_double", kDoublePay, ad == "available");
  }
}
