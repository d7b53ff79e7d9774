#include <algorithm>
#include <iterator>

#include "services/battles/lost_battle.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/content/content_db.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kFightAgain;
using button_texts::kLetItFall;

constexpr char kTitle[] = "text_code_ui_phase7_ui_eadea062a84b";
constexpr char kText[] = "text_code_ui_phase7_ui_34eeab14a017";
constexpr char kOnce[] = "text_code_ui_phase7_ui_ef2a8be43c96";
constexpr char kEnd[] = "text_code_ui_end_of_run_dialogs_88494823ebb6";
constexpr char kLeft[] = "text_code_ui_end_of_run_dialogs_5684b283cc59";
constexpr char kTook[] = "text_code_ui_end_of_run_dialogs_what_took_most";
constexpr char kHealed[] = "text_code_ui_end_of_run_dialogs_healed";
constexpr char kLastBlow[] = "text_code_ui_revive_dialog_last_blow";
constexpr char kLastBlowOfMany[] = "text_code_ui_revive_dialog_last_blow_of_many";
constexpr char kLastWound[] = "text_code_ui_revive_dialog_last_wound";
constexpr char kBleeding[] = "text_code_status_bleed";

// How a chapter's last battle is lost, and what the victor says of it: to whoever came hurt, to
// whoever came with too few, and to everybody else.
struct Victor {
  int64_t day;
  const char* story;
  const char* to_the_hurt;
  const char* to_the_lonely;
  const char* otherwise;
};
constexpr int64_t kEmperorsDay = 22;  // which never comes if he wins
constexpr Victor kVictors[] = {
    {7, "text_code_ui_end_of_run_dialogs_lost_to_holt", "text_code_ui_revive_dialog_holt_hurt",
     "text_code_ui_revive_dialog_holt_lonely", "text_code_ui_revive_dialog_holt"},
    {14, "text_code_ui_end_of_run_dialogs_lost_to_victor", "text_code_ui_revive_dialog_victor_hurt",
     "text_code_ui_revive_dialog_victor_lonely", "text_code_ui_revive_dialog_victor"},
    {21, "text_code_ui_end_of_run_dialogs_lost_to_severin",
     "text_code_ui_revive_dialog_severin_hurt", "text_code_ui_revive_dialog_severin",
     "text_code_ui_revive_dialog_severin"},
    {kEmperorsDay, "text_code_ui_end_of_run_dialogs_lost_to_emperor",
     "text_code_ui_revive_dialog_emperor_hurt", "text_code_ui_revive_dialog_emperor_lonely",
     "text_code_ui_revive_dialog_emperor"}};

Value battle_of(const GameView& game) {
  return game.run()["battle_in_progress"];
}

// What became of the prince in a chapter's last battle, or in the Emperor's room.
std::string how_it_was_lost(const GameView& game) {
  const int64_t day =
      CycleProgressionRules::is_final(game.run()) ? kEmperorsDay : game.chapter().integer("day");
  const auto* const victor = std::ranges::find(kVictors, day, &Victor::day);
  if (victor == std::end(kVictors)) return "";
  const Value battle = battle_of(game);
  const char* const remark = LostBattle::began_hurt(battle)     ? victor->to_the_hurt
                             : LostBattle::began_lonely(battle) ? victor->to_the_lonely
                                                                : victor->otherwise;
  return PlayerText::text(victor->story) + "\n" + PlayerText::text(remark);
}

// What took most of the prince's health, and what came back.
void add_losses(const GameView& game, Dialog& dialog) {
  constexpr size_t kMost = 3;
  Value losses = Value::array();
  for (const Value& loss : LostBattle::losses(battle_of(game))) {
    if (losses.size() == kMost) break;
    const std::string skill = loss.text("skill_id");
    const std::string name = skill.empty() ? kBleeding : game.name_of("skills", skill);
    losses.push(PlayerText::resolve(name) + " " + loss["health"].to_text());
  }
  if (losses.empty()) return;
  dialog.add_text(TextFormat::fill(PlayerText::text(kTook), {DisplayLocale::listed(losses)}),
                  UiDesign::META);
  const int64_t healed = LostBattle::healed(battle_of(game));
  if (healed > 0) {
    dialog.add_text(TextFormat::fill(PlayerText::text(kHealed), {healed}), UiDesign::META);
  }
}

// What felled him, and what there is to know about it.
void add_last_blow(const GameView& game, Dialog& dialog) {
  const Value battle = battle_of(game);
  const std::string skill = LostBattle::last_blow(battle);
  const std::string story = PlayerText::resolve(game.story_of("skills", skill));
  if (story.empty()) return;
  const std::string name = PlayerText::resolve(game.name_of("skills", skill));
  const int64_t damage = LostBattle::last_damage(battle);
  const int64_t health = LostBattle::last_health(battle);
  std::string told;
  if (LostBattle::bled_to_death(battle)) {
    told = TextFormat::fill(PlayerText::text(kLastWound), {name, story});
  } else if (damage > health) {  // the fight has shown more than is told above
    told = TextFormat::fill(PlayerText::text(kLastBlowOfMany), {name, damage, health, story});
  } else {
    told = TextFormat::fill(PlayerText::text(kLastBlow), {name, story});
  }
  dialog.add_text(told, UiDesign::META);
}

// How near he came to beating whoever led the others.
void add_winner(const GameView& game, Dialog& dialog) {
  for (const Value& unit : battle_of(game)["final_state"]["teams"]["enemy"]) {
    if (!unit.flag("boss_tag") || !unit.flag("alive")) continue;
    const std::string name = PlayerText::resolve(game.name_of("units", unit.text("definition_id")));
    const Value stats = unit["stats"];
    dialog.add_text(TextFormat::fill(PlayerText::text(kLeft), {name, stats["hp"], stats["max_hp"]}),
                    UiDesign::META);
  }
}

}  // namespace

// A chapter's last battle was lost, but not yet for good.
void revive_dialog(GameView& game) {
  Dialog& dialog = open_profile_dialog(game, kTitle);
  add_balance(game, dialog);
  const std::string lost = how_it_was_lost(game);
  dialog.add_speech((lost.empty() ? "" : lost + "\n\n") + PlayerText::text(kText));
  add_losses(game, dialog);
  add_last_blow(game, dialog);
  add_winner(game, dialog);
  const auto accept = [&game] { game.send_profile("revive_decline", Object{}); };
  const bool can_retry = PlatformAds::available("battle_revive");
  if (can_retry) {
    dialog.add_text(kOnce, UiDesign::META);
    Phase8Art::decorate_button(
        add_ad_offer(game, dialog.footer, "battle_revive", kFightAgain, true), true);
  }
  dialog.add_text(kEnd, UiDesign::META, UiDesign::MUTED);
  (can_retry ? dialog.add_way_back(kLetItFall, accept) : dialog.add_way_on(kLetItFall, accept))
      .set_note("confirm_while_revealing", false);
}
