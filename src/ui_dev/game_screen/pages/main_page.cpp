#include <utility>

#include "core/host.h"
#include "engine/control/grid.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/experience.h"
#include "services/documents/exploration_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/room_search_rules.h"
#include "services/text/attribute_names.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/boot_loading_screen.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/game_screen/saved_response.h"
#include "ui_dev/ui_confirm_panel.h"
#include "ui_dev/vignette.h"

namespace {

using button_texts::kNextDay;
using button_texts::kSearch;

constexpr char kName[] = "text_player_leonna_name";
constexpr char kPrince[] = "unit_ch1_prince";
constexpr char kWilderness[] = "dungeon_ch1_wilderness_depths";

constexpr char kDebug[] = "text_code_ui_main_page_a3ba53fadbae";
constexpr char kMenu[] = "text_code_ui_main_page_4ce4cafdd056";
constexpr char kLeaveTitle[] = "text_code_ui_main_page_e60d2c602c93";
constexpr char kLeaveText[] = "text_code_ui_main_page_77dcb107898a";
constexpr char kLastEvening[] = "text_code_ui_main_page_last_evening";
constexpr char kLeave[] = "text_code_ui_main_page_0d76d35f573c";
constexpr char kStay[] = "text_code_ui_main_page_f5cdd01ac44a";
constexpr char kLevel[] = "text_code_ui_main_page_d5e764306d6b";
constexpr char kExperience[] = "text_code_ui_main_page_2c52f4a01212";
constexpr char kDay[] = "text_code_ui_main_page_bd62a4c98de6";
constexpr char kTime[] = "text_code_ui_main_page_a5309b042d64";
constexpr char kGold[] = "text_code_ui_main_page_3c3f29286615";
constexpr char kHealth[] = "text_code_ui_main_page_b880b1b3099e";
constexpr char kStamina[] = "text_code_ui_main_page_3d6faf2613af";
constexpr char kSearched[] = "text_code_ui_main_page_9d27b21d09f3";
constexpr char kSearchHint[] = "text_code_ui_main_page_89b5edb49ce3";
constexpr char kSearchCost[] = "text_code_ui_main_page_3079c4d919de";
constexpr char kLastSearch[] = "text_code_ui_main_page_976e85c3d83f";
constexpr char kRation[] = "text_code_ui_main_page_5fdfc202db37";
constexpr char kWorldMap[] = "text_code_ui_main_page_e7fb0012b759";
constexpr char kFloorMap[] = "text_code_ui_main_page_99d7415f90a3";
constexpr char kTired[] = "text_code_ui_main_page_ef37bce80637";
constexpr char kNextRoom[] = "text_code_ui_main_page_4739b76d50ed";
constexpr char kKept[] = "text_code_ui_main_page_kept_at_door";
constexpr char kCharacter[] = "text_code_ui_main_page_d76e9b695252";
constexpr char kMap[] = "text_code_ui_main_page_41ab2e0ecbec";
constexpr char kJournal[] = "text_code_ui_main_page_043f0974bed7";
constexpr char kTeaching[] = "text_code_ui_main_page_66fd22143160";

constexpr int64_t kFew = 3;  // so little that it is shown in red

void add_attributes(GameView& game, Column& column) {
  const Value build = game.prince_build();
  const Value stats = build.flag("ok") ? build["profile"]["final_stats"] : game.chapter()["prince"];
  auto& grid = column.add<Grid>(2, Vec2{32, 2});
  for (const char* const key : {"might", "dexterity", "constitution", "willpower"}) {
    auto& row = grid.add<Row>(12).grow_width();
    row.add(UiDesign::text(AttributeNames::of(key), 26, UiDesign::MUTED)).grow_width();
    row.add(UiDesign::text(stats[key].to_text(), 26, UiDesign::INK, false));
  }
}

// The prince, and the way to the title.
void add_prince(GameView& game) {
  const Value prince = game.chapter()["prince"];
  auto& top = game.column.add<Row>(20);
  top.add(Phase8Art::portrait(kPrince, {140, 156}));
  auto& about = top.add<Column>(6).grow_width();
  about.set_content_align(Align::kCenter);
  auto& name = about.add<Row>(24);
  name.add(UiDesign::text(kName, 44, UiDesign::INK, false));
  name.add(UiDesign::tag(filled_text(kLevel, {prince["level"]}), UiDesign::GOLD, 26))
      .set_align(Align::kStart, Align::kCenter);
  add_attributes(game, about);
  const int64_t needed = Experience::xp_required(prince.integer("level", 1));
  auto& growth = about.add<Row>(16);
  growth.add(
      UiDesign::text(filled_text(kExperience, {prince["xp"], needed}), 24, UiDesign::MUTED, false));
  GameView::add_bar(growth, prince.integer("xp"), needed, UiDesign::GOLD)
      .grow_width()
      .set_align(Align::kFill, Align::kCenter);

  const auto add_corner = [&](const char* caption, float width, std::function<void()> call) {
    auto& button = game.add_action(top, caption, std::move(call));
    button.set_min_size({width, 104}).set_align(Align::kEnd, Align::kStart);
    button.grow_width(0);
    button.set_font_size(32);
  };
  if (has_tag("debug")) {
    add_corner(kDebug, 128, [&game] {
      game.state.debug_open = true;
      game.redraw();
    });
  }
  add_corner(kMenu, 140, [&game] {
    UiConfirmPanel::open(
        game.dialogs, kLeaveTitle,
        after_closing(PlaceWords::is_last_evening(game) ? kLastEvening : kLeaveText), kLeave,
        [&game] { game.open_shell("main"); }, kStay);
  });
}

// What the partner or the loot has to say today. Underground the page is full without it.
void add_notices(GameView& game) {
  if (game.in_expedition()) return;
  const Value flags = game.chapter()["flags"];
  for (const char* const notice : {"partner_daily_notice", "karl_loot_notice"}) {
    const std::string text = flags.text(notice);
    if (!text.empty()) game.column.add(UiDesign::text(text, 26, UiDesign::GOLD));
  }
}

void add_day(GameView& game) {
  const Value chapter = game.chapter();
  auto& row = game.column.add<Row>();
  const auto add = [&](const std::string& text, const Color& tint) {
    row.add(UiDesign::text(text, UiDesign::META, tint)).grow_width();
  };
  const bool is_late = chapter.integer("time_current") <= kFew;
  add(filled_text(kDay, {chapter["day"]}), UiDesign::INK);
  add(filled_text(kTime, {chapter["time_current"], chapter["time_max"]}),
      is_late ? UiDesign::RED : UiDesign::INK);
  add(filled_text(kGold, {chapter["gold"]}), UiDesign::INK);
}

void add_health(GameView& game) {
  const Value prince = game.chapter()["prince"];
  auto& row = game.column.add<Row>(24);
  auto& text = row.add(UiDesign::text("", UiDesign::META, UiDesign::INK, false));
  auto& bar = GameView::add_bar(row, 0, prince.integer("max_hp"), UiDesign::RED);
  bar.grow_width().set_align(Align::kFill, Align::kCenter);
  text.set_name("PrinceHealth");
  bar.set_name("PrinceHealthBar");
  show_health(game,
              game.replay.loaded ? game.replay.prince_health() : prince.integer("current_hp"));
}

// Searches the room. Whoever would lie down after that is asked first.
void search_room(GameView& game) {
  const auto search = [&game] { game.send({"ExplorationService.search_current_room"}); };
  if (game.expedition()["stamina"].integer("current") > RoomSearchRules::STAMINA_COST) {
    search();
  } else {
    UiConfirmPanel::open(game.dialogs, kSearch, kLastSearch, kSearch, search);
  }
}

// What moving through a dungeon leaves, and the two ways to use or to get some.
void add_stamina(GameView& game) {
  const Value expedition = game.expedition();
  if (!StaminaRules::enabled(expedition)) return;
  const int64_t left = expedition["stamina"].integer("current");
  const int64_t most = expedition["stamina"].integer("maximum");
  const bool is_searched = expedition["effect_flags"].flag(RoomSearchRules::floor_key(expedition));
  const bool is_safe = ExplorationState::current_room_is_safe(expedition);
  const int64_t rations = game.chapter().integer("dry_rations");

  auto& row = game.column.add<Row>(16);
  row.add(UiDesign::text(filled_text(kStamina, {left, most}), UiDesign::META,
                         left <= kFew ? UiDesign::RED : UiDesign::MUTED))
      .grow_width()
      .set_min_height(UiDesign::BUTTON_HEIGHT)
      .set_text_align(Align::kStart, Align::kCenter)
      .set_align(Align::kFill, Align::kStart);
  auto& search = row.add<Column>(4).grow_width();
  game.add_action(
          search, is_searched ? kSearched : kSearch, [&game] { search_room(game); },
          !is_searched && RoomSearchRules::can_search(expedition) &&
              left >= RoomSearchRules::STAMINA_COST)
      .set_tooltip(PlayerText::resolve(kSearchHint));
  auto& cost = search.add(UiDesign::text(filled_text(kSearchCost, {RoomSearchRules::STAMINA_COST}),
                                         26, UiDesign::MUTED));
  cost.set_name("SearchStaminaCost").set_text_align(Align::kCenter, Align::kStart);
  if (is_searched) cost.set_shown_characters(0);  // keeps its room, so that the map stays in place
  game.add_action(
          row, filled_text(kRation, {rations}),
          [&game] { game.send({"ExplorationService.use_dry_ration"}); },
          is_safe && rations > 0 && left < most)
      .set_align(Align::kFill, Align::kStart);
}

// Which piece the door has taken for its price, as long as the prince stands there.
std::string kept_at_door(const GameView& game) {
  const Value expedition = game.expedition();
  const std::string piece = expedition["admission_payment"].text("equipment_definition_id");
  const bool is_at_door = expedition.integer("current_floor") == 1 &&
                          expedition["current_room_instance_id"] == expedition["entry_node_id"];
  return piece.empty() || !is_at_door ? "" : filled_text(kKept, {game.name_of("equipment", piece)});
}

void add_map(GameView& game) {
  const Value expedition = game.expedition();
  std::string title = kWorldMap;
  if (game.in_expedition()) {
    const std::string dungeon = expedition.text("dungeon_id");
    title =
        filled_text(kFloorMap, {game.name_of("dungeons", dungeon.empty() ? kWilderness : dungeon),
                                expedition["current_floor"]});
  }
  game.column.add(UiDesign::section_heading(title)).set_name("MapSectionTitle");
  add_map_panel(game);
  if (!game.in_expedition()) return;
  const bool is_tired = StaminaRules::enabled(expedition) &&
                        expedition["stamina"].integer("current", kFew + 1) <= kFew;
  const std::string pledge = kept_at_door(game);
  game.column.add(is_tired          ? UiDesign::text(kTired, 26, UiDesign::RED)
                  : !pledge.empty() ? UiDesign::text(pledge, 26, UiDesign::GOLD)
                                    : UiDesign::text(kNextRoom, 26, UiDesign::MUTED));
}

void add_navigation(GameView& game) {
  const Value chapter = game.chapter();
  const std::string& page = game.state.page;
  const bool is_free = Chapter1State::blocking_reason(chapter).empty();
  const bool may_look = is_free || (game.in_expedition() &&
                                    ExplorationState::current_room_is_safe(game.expedition()) &&
                                    InteractionFeedback::pending(chapter).empty());
  auto& row = game.column.add<Row>(16).set_name("MainNavigation");
  const auto add = [&](const char* caption, const char* target, bool enabled, bool selected) {
    auto& button = game.add_action(
        row, caption,
        [&game, target] {
          game.state.room_panel_open = false;
          game.state.draft_context_id.clear();
          game.turn_to(target);
        },
        enabled);
    button.set_note("navigation_selected", selected);
    if (selected) Phase8Art::decorate_button(button, true);
  };
  const bool is_map = page != "character" && page != "journal" && page != "next_day";
  add(kCharacter, "character", may_look, page == "character");
  add(kMap, "", may_look, is_map);
  add(kJournal, "journal", may_look, page == "journal");
  add(kNextDay, "next_day", is_free, page == "next_day");
}

}  // namespace

// Shows the prince's health, also while it changes in a battle.
void show_health(GameView& game, int64_t health) {
  auto* const text = game.column.find<Label>("PrinceHealth");
  auto* const bar = game.column.find<ProgressBar>("PrinceHealthBar");
  if (!text || !bar) return;
  const int64_t most = game.chapter()["prince"].integer("max_hp");
  text->set_text(filled_text(kHealth, {health, most}));
  text->set_color(health * 4 <= most ? UiDesign::RED : UiDesign::INK);
  bar->set_value(static_cast<double>(health));
}

// The journey: the prince, his day, and where he can go.
void main_page(GameView& game) {
  if (game.chapter().empty()) return;
  add_prince(game);
  game.column.add(UiDesign::rule());
  add_notices(game);
  add_day(game);
  add_health(game);
  add_stamina(game);
  add_map(game);
  game.column.add<Vignette>(BootLoadingScreen::luggage)
      .set_name("SceneBottomBreathingRoom")
      .set_min_height(4);
  add_navigation(game);
  if (game.in_expedition() && !StaminaRules::enabled(game.expedition())) {
    game.column.add(UiDesign::text(kTeaching, 30, UiDesign::MUTED));
  }
}
