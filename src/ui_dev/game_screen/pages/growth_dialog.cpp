#include <algorithm>
#include <string_view>

#include "engine/control/grid.h"
#include "services/content/content_db.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/profile/growth_prices.h"
#include "services/text/attribute_names.h"
#include "services/text/display_locale.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kBack;
using button_texts::kGiveBack;
using button_texts::kGrowth;
using button_texts::kThinkAgain;

constexpr char kNotNow[] = "text_code_ui_growth_dialog_59fd3575437c";
constexpr char kIntro[] = "text_code_ui_phase7_ui_45c7390e3d10";
constexpr char kLevel[] = "text_code_ui_phase7_ui_12d8c0373496";
constexpr char kPrice[] = "text_code_ui_phase7_ui_ff4981999b3d";
constexpr char kMost[] = "text_code_ui_phase7_ui_d6d8e1de4a98";
constexpr char kNone[] = "text_code_ui_phase7_ui_3505209e7c02";
constexpr char kAsk[] = "text_code_ui_phase7_ui_0f59a46e7bbc";
constexpr char kRefund[] = "text_code_ui_phase7_ui_5dfdfc1ba78e";
constexpr char kAskReset[] = "text_code_ui_phase7_ui_cde11097e181";
constexpr char kConfirm[] = "text_code_ui_phase7_ui_36f33adaf094";
constexpr char kDouble[] = "text_code_ui_phase7_ui_9b2156cb4858";

constexpr char kNextOnly[] = "text_code_ui_phase7_ui_5bc642136f6b";

struct Direction {
  std::string_view id;
  const char* name;
  const char* effect;
};
constexpr Direction kDirections[] = {
    {"might", AttributeNames::kMight, "text_code_ui_phase7_ui_d971ee614ebe"},
    {"dexterity", AttributeNames::kDexterity, "text_code_ui_phase7_ui_gift_of_dexterity"},
    {"constitution", AttributeNames::kConstitution, "text_code_ui_phase7_ui_gift_of_constitution"},
    {"willpower", AttributeNames::kWillpower, "text_code_ui_phase7_ui_gift_of_willpower"},
    {"time", "text_code_ui_phase7_ui_6bdd527c8027", "text_code_ui_phase7_ui_8a26fb31186a"},
    {"starting_candidates", "text_code_ui_phase7_ui_b5b335a6ecde",
     "text_code_ui_phase7_ui_ed3e07fdb10e"},
    {"critical_rate", "text_code_ui_phase7_ui_d4b0baf9557a", "text_code_ui_phase7_ui_c94b2631953c"},
    {"critical_damage", "text_code_ui_phase7_ui_15bccc395156",
     "text_code_ui_phase7_ui_e0a27d3e05d9"},
    {"constitution_potential", "text_code_ui_phase7_ui_449244907ac0",
     "text_code_ui_phase7_ui_3665fd2443c6"},
    {"might_potential", "text_code_ui_phase7_ui_8ee4225d62a1",
     "text_code_ui_phase7_ui_72737aa30679"},
    {"willpower_potential", "text_code_ui_phase7_ui_10ac02cb023d",
     "text_code_ui_phase7_ui_1a0595a8dec8"},
    {"dexterity_potential", "text_code_ui_phase7_ui_08ecc57b2f33",
     "text_code_ui_phase7_ui_4107702286bd"},
};

bool is_advanced(const Direction& direction) {
  return std::ranges::find(MetaCycleRules::ADVANCED_DIRECTIONS, direction.id) !=
         std::end(MetaCycleRules::ADVANCED_DIRECTIONS);
}

// Half a percent for each level, without a needless ".0".
std::string half_percents(int64_t level) {
  return std::to_string(level / 2) + (level % 2 == 0 ? "" : ".5");
}

std::string effect_of(const Direction& direction, int64_t level, const Value& settings) {
  const std::string text = PlayerText::text(direction.effect);
  if (direction.id == "time") return TextFormat::fill(text, {30 + 2 * level});
  if (direction.id == "starting_candidates") {
    return TextFormat::fill(text, {1 + level, settings.integer("base_candidates") + level});
  }
  if (direction.id == "critical_rate") return TextFormat::fill(text, {half_percents(level)});
  return TextFormat::fill(text, {direction.id == "critical_damage" ? 2 * level : level});
}

// Breaks a Chinese text after each of its parts.
std::string in_short_lines(const std::string& text) {
  if (DisplayLocale::is_english()) return PlayerText::resolve(text);
  std::string lines = text;
  for (const char* const mark : {"，", "。"}) {
    lines = TextTools::replace_all(lines, mark, std::string(mark) + "\n");
  }
  while (lines.ends_with('\n')) lines.pop_back();
  return lines;
}

// Has the player say yes before anything is paid.
void ask(GameView& game, const char* action, const Value& arguments, const std::string& message) {
  game.state.confirmation = Object{{"action", action}, {"args", arguments}, {"message", message}};
  game.redraw();
}

void add_direction(GameView& game, Control& grid, const Direction& direction) {
  const Value settings = game.content.get_balance()["meta_cycle"];
  const std::string id(direction.id);
  const std::string name = PlayerText::text(direction.name);
  const int64_t level = game.cycle["levels"].integer(id);
  const int64_t price = GrowthPrices::price(settings, id, level);
  const int64_t balance = game.cycle.integer("balance");
  const int64_t most = id == "starting_candidates" ? 2
                       : is_advanced(direction)    ? MetaCycleRules::ADVANCED_MAX_LEVEL
                                                   : level + 1;

  auto& card = grid.add<Panel>(Phase8Art::frame(18)).set_min_height(296).grow_width();
  auto& column = card.add<Column>(12);
  auto& heading = column.add<Row>(16);
  heading.add(Phase8Art::growth_icon(id, {72, 80})).set_align(Align::kStart, Align::kStart);
  heading.add(UiDesign::text(filled_text(kLevel, {name, level}), 32, UiDesign::GOLD))
      .set_text_align(Align::kStart, Align::kCenter)
      .grow_width();
  std::string effect = in_short_lines(effect_of(direction, level, settings));
  if (is_advanced(direction)) effect += PlayerText::resolve(kNextOnly);
  column.add(UiDesign::text(effect, 28, UiDesign::MUTED)).grow_height();
  const std::string next = effect_of(direction, level + 1, settings);
  const std::string caption = level >= most ? PlayerText::text(kMost)
                              : price < 0   ? PlayerText::text(kNone)
                                            : filled_text(kPrice, {price});
  auto& button = game.add_action(
      column, TextTools::replace_all(PlayerText::resolve(caption), "  ", "\n"),
      [&game, id, name, level, price, balance, next] {
        ask(game, "purchase", Object{{"direction", id}},
            filled_text(kAsk, {name, level, level + 1, price, balance - price}) + "\n" + next);
      },
      game.lifecycle() == "meta_ready" && price >= 0 && level < most && balance >= price);
  button.set_font_size(30);
}

void add_reset(GameView& game, Dialog& dialog) {
  int64_t invested = 0;
  for (const auto& [direction, sum] : game.cycle["investments"].members()) invested += sum.as_int();
  const int64_t fee = game.content.get_balance()["meta_cycle"].integer("reset_cost");
  const int64_t after = game.cycle.integer("balance") + invested - fee;
  dialog.add_text(filled_text(kRefund, {invested, fee}), 30, UiDesign::MUTED);
  dialog.add_action(
      kGiveBack,
      [&game, invested, fee, after] {
        ask(game, "reset", Object{}, filled_text(kAskReset, {invested, fee, after}));
      },
      game.lifecycle() == "meta_ready" && invested > 0 && after >= 0 &&
          game.cycle["investment_repair"].empty());
}

// The last journey's reward can be doubled until the next one begins.
void add_doubling(GameView& game, Dialog& dialog) {
  constexpr char kPlacement[] = "settlement_double";
  const Value settlement = game.cycle["settlement"];
  if (settlement.text("ad_status") != "available" || !PlatformAds::available(kPlacement)) return;
  add_ad_offer(game, dialog.body, kPlacement, filled_text(kDouble, {settlement["base_reward"]}),
               game.lifecycle() == "meta_ready");
}

}  // namespace

// Shows what the player is asked to confirm, if he is.
bool add_confirmation(GameView& game, Dialog& dialog) {
  const Value question = game.state.confirmation;
  if (question.empty()) return false;
  dialog.is_question = true;
  dialog.scroll.set_offset(0);
  dialog.add_text(question.text("message"), 36);
  dialog.add_way_back(kThinkAgain, [&game] {
    game.state.confirmation = Object{};
    game.redraw();
  });
  dialog.add_way_on(kConfirm, [&game, question] {
    game.send_profile(question.text("action"), question["args"]);
  });
  return true;
}

// What the prince keeps from one journey to the next, for the World Essence that he has earned.
void growth_dialog(GameView& game) {
  Dialog& dialog = open_profile_dialog(game, kGrowth);
  add_balance(game, dialog);
  if (add_confirmation(game, dialog)) return;
  if (game.lifecycle() != "meta_ready") dialog.add_text(kNotNow, 34, UiDesign::GOLD);
  dialog.add_text(kIntro, UiDesign::META, UiDesign::MUTED);
  auto& grid = dialog.body.add<Grid>(2, Vec2{20, 20});
  for (const Direction& direction : kDirections) add_direction(game, grid, direction);
  add_reset(game, dialog);
  add_doubling(game, dialog);
  dialog.add_way_back(kBack, [&game] { game.open_shell("main"); });
}
