#include <algorithm>

#include "core/host.h"
#include "engine/control/margins.h"
#include "engine/control/option_list.h"
#include "engine/control/stage.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/content/content_db.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/profile/growth_prices.h"
#include "services/test_entries/chapter3_test_entry.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/due_page.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kExit;
using button_texts::kGrowth;
using button_texts::kPlayOn;
using button_texts::kSettings;
using button_texts::kStart;
using button_texts::kTryAgain;

constexpr char kTitle[] = "text_code_ui_phase7_ui_c0172d7d6c48";
constexpr char kCycle[] = "text_code_ui_title_page_dde78ab8b345";
constexpr char kNewCycle[] = "text_code_ui_title_page_new_cycle";
constexpr char kStrongerCycle[] = "text_code_ui_title_page_stronger_cycle";
constexpr char kKnownCycle[] = "text_code_ui_title_page_known_cycle";
constexpr char kSpendFirst[] = "text_code_ui_title_page_spend_first";
constexpr char kBalance[] = "text_code_ui_title_page_f153785eb975";
constexpr char kNotYet[] = "text_code_ui_title_page_2940cfd30836";
constexpr char kStartAnyway[] = "text_code_ui_title_page_78e28d22aa52";
constexpr char kTestEntry[] = "text_code_ui_title_page_b22380ecbaa2";
constexpr char kVersion[] = "text_code_ui_title_page_a14ff652f5fd";

// Where the player left off. The first that fits is told.
constexpr char kFinalChallenge[] = "text_code_ui_title_page_11c60e23900e";
constexpr char kThirdChapterDone[] = "text_code_ui_title_page_995baf96aef4";
constexpr char kSecondChapterDone[] = "text_code_ui_title_page_8eed48bab3c7";
constexpr char kOnDay[] = "text_code_ui_title_page_55bbd4366300";
constexpr char kUnderWay[] = "text_code_ui_title_page_8359da2df519";
constexpr char kDrafting[] = "text_code_ui_title_page_2e013f1642e0";
constexpr char kActivating[] = "text_code_ui_title_page_977a408d8e49";
constexpr char kLastFight[] = "text_code_ui_title_page_last_fight";
constexpr char kChoosing[] = "text_code_ui_title_page_47d44c39cecc";
constexpr char kSettling[] = "text_code_ui_title_page_5865244ac8e7";
constexpr char kReady[] = "text_code_ui_title_page_5752898f68a8";
constexpr char kAsleep[] = "text_code_ui_title_page_97a901769125";

std::string progress_line(const GameView& game) {
  if (has_last_fight(game)) return kLastFight;
  const std::string state = game.lifecycle();
  const int64_t day = game.chapter().integer("day");
  const Value campaign = game.run()["campaign"];
  if (state == "active_run") {
    if (CycleProgressionRules::is_final(game.run())) return kFinalChallenge;
    if (day == 21 && campaign.flag("chapter3_complete")) return kThirdChapterDone;
    if (day == 14 && campaign.flag("chapter2_complete")) return kSecondChapterDone;
    return day > 0 ? TextFormat::fill(PlayerText::text(kOnDay), {day}) : kUnderWay;
  }
  if (state == "meta_ready") {
    const int64_t artifacts = 1 + game.cycle["levels"].integer("starting_candidates");
    return TextFormat::fill(PlayerText::text(kReady), {artifacts});
  }
  return state == "start_draft"        ? kDrafting
         : state == "activating"       ? kActivating
         : state == "terminal_choices" ? kChoosing
         : state == "settlement"       ? kSettling
                                       : kAsleep;
}

// The cycle of the next journey: the one that the player has chosen, or else the one that he has
// just opened.
int64_t next_cycle(const GameView& game) {
  const int64_t chosen = game.state.selected_cycle;
  const int64_t most = CycleProgressionRules::highest_listed(game.cycle);
  return chosen >= 1 && chosen <= most
             ? chosen
             : std::min(most, CycleProgressionRules::next_number(game.cycle));
}

// The cycle that the next journey or the one under way belongs to.
int64_t shown_cycle(const GameView& game) {
  return game.lifecycle() == "meta_ready"
             ? next_cycle(game)
             : std::max<int64_t>(1, game.cycle["progression"].integer("current_cycle", 1));
}

// What the chosen cycle is good for, where there is a choice. Who waits at the end of the fourth is
// the last that a new one brings.
std::string about_cycle(const GameView& game) {
  const int64_t cycle = next_cycle(game);
  if (cycle < CycleProgressionRules::highest_listed(game.cycle)) {
    return PlayerText::text(kKnownCycle);
  }
  const bool has_news = cycle <= CycleProgressionRules::FIRST_FINAL_CYCLE;
  return TextFormat::fill(PlayerText::text(has_news ? kNewCycle : kStrongerCycle), {cycle + 1});
}

// Whether the player has earned something that he could grow by before the next journey.
bool can_grow(const GameView& game) {
  const Value settings = game.content.get_balance()["meta_cycle"];
  const auto is_affordable = [&](std::string_view name) {
    const std::string direction(name);
    const int64_t price =
        GrowthPrices::price(settings, direction, game.cycle["levels"].integer(direction));
    return price >= 0 && price <= game.cycle.integer("balance");
  };
  return game.lifecycle() == "meta_ready" &&
         std::ranges::any_of(MetaCycleRules::DIRECTIONS, is_affordable);
}

// A column for buttons, which are all as wide as the scenery between the trees.
Column& add_buttons(Column& column) {
  return column.add<Margins>(Sides{76, 0, 76, 0}).add<Column>(20);
}

void add_space(Column& column, float height, float share) {
  column.add<Area>().set_min_height(height).grow_height(share);
}

// On a long screen the painted sun stands lower, and the seal with it.
void add_sky(Column& column) {
  Stage& stage = *column.stage();
  auto& sky = column.add<Area>();
  const auto fit = [&stage, &sky] {
    const float longer = stage.size().y - 1920;
    sky.set_min_height(longer * 0.11f).set_visible(longer > 0);
  };
  stage.resized.connect(&sky, fit);
  fit();
}

Label& add_line(Control& parent, const std::string& text, int size, const Color& tint) {
  return parent.add(UiDesign::text(text, size, tint))
      .set_text_align(Align::kCenter, Align::kCenter);
}

// The same on a paper of its own, since the scenery would run through a longer text.
void add_notice(Control& parent, const std::string& text, int size, const Color& tint) {
  add_line(parent.add<Panel>(Phase8Art::frame(28)), text, size, tint);
}

// Offers the cycles that were opened, once there are several.
void add_cycle_selector(GameView& game, Column& actions) {
  if (game.lifecycle() != "meta_ready") return;
  const int64_t most = CycleProgressionRules::highest_listed(game.cycle);
  if (most <= 1) return;
  std::vector<std::string> names;
  for (int64_t number = 1; number <= most; ++number) {
    names.push_back(PlayerText::resolve(TextFormat::fill(PlayerText::text(kCycle), {number})));
  }
  auto& list = actions.add<OptionList>(32).set_options(std::move(names));
  list.set_name("CycleSelector")
      .set_min_height(80)
      .set_style(Part::kNormal, UiDesign::box(UiDesign::SELECTED, UiDesign::GOLD, 2, 18))
      .set_style(Part::kHover, UiDesign::box(UiDesign::SELECTED, UiDesign::GOLD, 3, 18));
  list.set_choice(static_cast<int>(next_cycle(game) - 1)).on_choose([&game](int index) {
    game.state.selected_cycle = index + 1;
    game.redraw();
  });
  add_line(actions, about_cycle(game), 28, UiDesign::INK);
}

void begin_journey(GameView& game) {
  game.state.confirms_start = false;
  game.send_profile(
      "start", Object{{"difficulty", 1}, {"cycle_number", next_cycle(game)}, {"forfeit_ad", true}});
}

// Goes on with the journey, or begins one. A settlement that the player could still double is not
// given up without a question.
void play(GameView& game) {
  if (game.lifecycle() != "meta_ready") {
    game.open_shell("");
  } else if (game.cycle["settlement"].text("ad_status") == "available" &&
             PlatformAds::available("settlement_double")) {
    game.state.confirms_start = true;
    game.redraw();
  } else {
    begin_journey(game);
  }
}

void add_question(GameView& game, Column& actions) {
  add_notice(actions, "text_phase7_forfeit", 34, UiDesign::INK);
  game.add_action(actions, kNotYet, [&game] {
    game.state.confirms_start = false;
    game.redraw();
  });
  Phase8Art::decorate_primary(
      game.add_action(actions, kStartAnyway, [&game] { begin_journey(game); }));
}

void add_actions(GameView& game, Column& actions) {
  const bool is_known = !game.cycle.empty();
  const bool has_journey = is_known && game.lifecycle() != "meta_ready";
  // One press below it, and he has to wait for the next journey.
  if (can_grow(game)) add_notice(actions, kSpendFirst, 30, UiDesign::GOLD);
  auto& start = game.add_action(
      actions, has_journey ? kPlayOn : kStart, [&game] { play(game); },
      is_known && game.state.profile_error.empty());
  Phase8Art::decorate_primary(start).set_name("MainMenuPlay").set_min_height(128);
  game.add_action(
          actions, kGrowth, [&game] { game.open_shell("growth"); }, is_known)
      .set_min_height(112);
  auto& row = actions.add<Row>(20);
  game.add_action(row, kSettings, [&game] { open_settings(game); }).set_min_height(104);
  game.add_action(row, kExit, [&game] { game.open_shell("exit"); }).set_min_height(104);
}

}  // namespace

// The first thing that a player sees, and where he returns to.
void title_page(GameView& game) {
  constexpr Rect kSeal{{374, 69}, {202, 204}};
  Column& column = game.column;
  add_sky(column);
  column.add(Phase8Art::reference_detail(kSeal, {184, 184}))
      .set_name("MenuPrinceSeal")
      .set_align(Align::kCenter, Align::kFill);
  add_line(column, kTitle, 76, UiDesign::INK).set_name("MenuTitle").set_min_height(152);

  auto& status = column.add<Row>(24).set_name("MenuJourneyStatus");
  status.set_align(Align::kCenter, Align::kFill);
  const auto filled = [](const char* text, int64_t number) {
    return TextFormat::fill(PlayerText::text(text), {number});
  };
  status.add(UiDesign::tag(filled(kCycle, shown_cycle(game)), UiDesign::INK, 28));
  status.add(UiDesign::tag(filled(kBalance, game.cycle.integer("balance")), UiDesign::GOLD, 28));
  add_line(column, progress_line(game), 28, UiDesign::MUTED);
  if (Chapter3TestEntry::enabled()) add_line(column, kTestEntry, 28, UiDesign::MUTED);
  auto& ways_on = add_buttons(column);
  const ScreenState& state = game.state;
  const std::string& trouble =
      state.profile_error.empty() ? state.storage_trouble : state.profile_error;
  if (!trouble.empty()) {
    add_notice(ways_on, trouble, 30, UiDesign::RED);
    Phase8Art::decorate_primary(
        game.add_action(ways_on, kTryAgain, [&game] { game.retry_profile(); }));
  }
  add_way_out(game, ways_on);

  add_space(column, 56, 0.25f);
  auto& actions = add_buttons(column).set_name("MainMenuActions");
  add_cycle_selector(game, actions);
  if (game.state.confirms_start) {
    add_question(game, actions);
  } else {
    add_actions(game, actions);
  }
  add_space(column, 190, 1);
  add_line(column, TextFormat::fill(PlayerText::text(kVersion), {host().client_version}), 24,
           UiDesign::MUTED);
}
