// What lies over the page of the fourth phase's screen while something waits for an answer.

#include "engine/control/grid.h"
#include "engine/control/scroll_area.h"
#include "services/economy/balance_revision_rules.h"
#include "services/rooms/event_resolver.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/diagnostics/phase4_diagnostics.h"

using Dark = DiagnosticLook;

namespace {

// The headings for the kinds of event. kSideQuest also stands above the list of quests in
// add_location().
constexpr char kMandatory[] = "text_code_ui_phase4_popups_3d320a8c2c3d";
constexpr char kArrival[] = "text_code_ui_phase4_popups_fef26d815667";
constexpr char kSideQuest[] = "text_code_ui_phase4_popups_245ef833a5db";
constexpr char kOption[] = "text_code_ui_phase4_popups_b93b6c0cf2e5";
constexpr char kChoose[] = "text_code_ui_phase4_popups_fffed739eb55";
constexpr char kBattle[] = "text_code_ui_phase4_popups_c2dc3a397107";
constexpr char kSettle[] = "text_code_ui_phase4_popups_4e030747ab29";

constexpr char kMove[] = "text_code_ui_phase4_popups_132999a13ee6";
// Filled with the cost and with a second text that is itself filled, from kShort or from kLeft.
constexpr char kCost[] = "text_code_ui_phase4_popups_3614a6cb714d";
constexpr char kShort[] = "text_code_ui_phase4_popups_0dc3a366fed3";
constexpr char kLeft[] = "text_code_ui_phase4_popups_1652684e1855";
constexpr char kStay[] = "text_code_ui_phase4_popups_9cec21727555";
constexpr char kGo[] = "text_code_ui_phase4_popups_753080aa2fc5";

constexpr char kNoQuests[] = "text_code_ui_phase4_popups_587bddb45c2c";
constexpr char kServices[] = "text_code_ui_phase4_popups_ec309ab207ef";
constexpr char kNoServices[] = "text_code_ui_phase4_popups_dad4b5042dcf";
constexpr char kPrice[] = "text_code_ui_phase4_popups_a2e530688526";
constexpr char kDungeons[] = "text_code_ui_phase4_popups_b3b5f076c39e";
constexpr char kOpen[] = "text_code_ui_phase4_popups_e8e886f37ba6";
constexpr char kShut[] = "text_code_ui_phase4_popups_d7661b0afe96";
constexpr char kClose[] = "text_code_ui_phase4_popups_419d02bc528b";

constexpr char kLetters[] = "text_code_ui_phase4_popups_cf1bf8c7eb9e";
constexpr char kHowLetters[] = "text_code_ui_phase4_popups_80de196b368c";
constexpr char kSample[] = "text_code_ui_phase4_diagnostics_3372bedbb06e";

Label& add_text(Control& parent, const std::string& text, const Color& color, int size = 32) {
  return parent.add(Dark::text(PlayerText::resolve(text), size, color));
}

}  // namespace

// Shows one thing at a time: first what has come upon the prince.
void Phase4Diagnostics::draw_popup() {
  // Cleared before the choice, so a popup that has been answered vanishes even when nothing takes
  // its place.
  popups_->clear();
  const Value chapter = snapshot_["chapter1"];
  // The order is the rank. An event hides a waiting move or an open location panel without
  // discarding it; the hidden one appears once the event is gone. Each of these methods gets the
  // empty column of the popup and fills it.
  void (Phase4Diagnostics::*const fill)(Column&) =
      chapter["current_event"].is_object()  ? &Phase4Diagnostics::add_event
      : !move_.empty()                      ? &Phase4Diagnostics::add_move
      : chapter.flag("location_panel_open") ? &Phase4Diagnostics::add_location
      : shows_letters_                      ? &Phase4Diagnostics::add_letters
                                            : nullptr;
  if (!fill) return;
  // Covers the page and stops the presses, so the buttons behind can't be used until the popup is
  // answered.
  auto& shade = popups_->add<Panel>(Style::flat({0, 0, 0, 0.86f})).cover().set_hits(Hits::kStop);
  // The scroll area keeps a long list of options or services within reach on a small screen.
  auto& popup = shade.add<ScrollArea>()
                    .add<Panel>(Dark::card(Dark::PANEL, 24, Sides::all(34), 4, Dark::GOLD))
                    .set_min_width(860)
                    .set_align(Align::kCenter, Align::kCenter)
                    .add<Column>(16);
  (this->*fill)(popup);
}

void Phase4Diagnostics::add_event(Column& popup) {
  const Value event = snapshot_["chapter1"]["current_event"];
  const std::string kind = event.text("interaction_type");
  // What came unasked is headed in the colour for bad, a side quest in gold.
  add_text(popup,
           kind == "mandatory"        ? kMandatory
           : kind == "arrival_random" ? kArrival
                                      : kSideQuest,
           kind == "side_quest" ? Dark::GOLD : Dark::FAIL, 40);
  const std::string id = event.text("event_id");
  add_text(popup, name_of(id), Dark::INK, 40);
  add_text(popup,
           content_.get_text(content_.get_definition("events", id).text("description_text_id")),
           Dark::MUTED);
  auto& options = popup.add<Grid>(2, Vec2{14, 14});
  for (const Value& option : event["options"]) add_option(options, option);

  // An event can lead to a battle, which is kept in the run's document and not in the event.
  // Without one the popup ends with the options.
  const Value battle = snapshot_["document"]["battle_in_progress"];
  if (!battle.is_object()) return;
  add_text(popup, filled_text(kBattle, {battle.text("battle_id"), battle.text("status")}),
           Dark::GOLD);
  // Enabled when the fight is over and the chapter still waits for its outcome. add_option()
  // disables the options in that same time, so an event can't be answered again before its battle
  // is settled.
  Dark::add_button(
      popup, PlayerText::resolve(kSettle),
      [this] { send(kSettle, world_.complete_event_battle()); },
      battle.text("status") == "resolved" && snapshot_["chapter1"].flag("resolution_pending"));
}

void Phase4Diagnostics::add_option(Control& grid, const Value& option) {
  const Value chapter = snapshot_["chapter1"];
  // Copied for the press, since the option belongs to a snapshot that the next refresh replaces.
  const std::string id = option.text("id");
  // The text gets five values in this order: what the option says, its time, its gold, the kind of
  // check and its difficulty. An option without a check shows "none" for both of the last two. A
  // difficulty of 0 is still shown, because the member's presence is asked and not its value.
  Dark::add_button(
      grid,
      filled_text(kOption,
                  {content_.get_text(option.text("text_id")), option.integer("time_cost"),
                   option.integer("gold_cost"), option.text_or("check_type", "none"),
                   option.has("check_difficulty") ? option["check_difficulty"].to_text() : "none"}),
      [this, id] { send(filled_text(kChoose, {id}), world_.choose_event_option(id)); },
      EventResolver::option_availability(chapter, option).flag("enabled") &&
          !chapter.flag("resolution_pending"));
}

void Phase4Diagnostics::add_move(Column& popup) {
  const int64_t cost = move_.integer("time_cost");
  // Comes from the preview and isn't worked out here, so the popup and the world's own rule can't
  // differ.
  const int64_t shortfall = move_.integer("time_shortfall");
  const Value chapter = snapshot_["chapter1"];
  add_text(popup, kMove, Dark::GOLD, 40);
  add_text(popup,
           PlayerText::resolve(name_of(move_.text("source_map_id"))) + "  →  " +
               PlayerText::resolve(name_of(move_.text("target_map_id"))),
           Dark::INK);
  // With a cost of 3 and a shortfall of 1, the text tells of the missing 1 in the bad colour. With
  // a cost of 2, no shortfall and 5 left, it tells that 3 remain of the day's total.
  add_text(
      popup,
      filled_text(kCost,
                  {cost, shortfall > 0 ? filled_text(kShort, {shortfall})
                                       : filled_text(kLeft, {chapter.integer("time_current") - cost,
                                                             chapter["time_max"]})}),
      Dark::verdict(shortfall <= 0));
  auto& buttons = popup.add<Row>(14);
  // Refreshes instead of just drawing the popups again, because the published facts name the
  // waiting move's target and have to lose it too.
  Dark::add_button(buttons, PlayerText::resolve(kStay), [this] {
    move_ = Object{};
    start(refresh());
  }).set_min_width(300);
  // The move's own flag decides, so a move that was previewed but isn't allowed can be looked at
  // and not confirmed.
  Dark::add_button(
      buttons, filled_text(kGo, {cost}), [this] { confirm_move(); }, move_.flag("enabled"))
      .set_min_width(300);
}

void Phase4Diagnostics::add_location(Column& popup) {
  const Value chapter = snapshot_["chapter1"];
  const std::string place = chapter.text("location_id");
  add_text(popup, name_of(place), Dark::PASS, 40);
  add_text(popup,
           content_.get_text(content_.get_definition("maps", place).text("description_text_id")),
           Dark::MUTED);

  add_text(popup, kSideQuest, Dark::GOLD, 40);
  // The heading stays even with nothing below it, so that an empty list can be told from a part
  // that failed to appear.
  if (snapshot_["side_quests"].empty()) add_text(popup, kNoQuests, Dark::MUTED);
  for (const Value& quest : snapshot_["side_quests"]) {
    const std::string id = quest.text("event_id");
    // The second line holds the bare id, which tells quests of the same name apart.
    Dark::add_button(popup, PlayerText::resolve(name_of(id)) + "\n" + id,
                     [this, id] { send(id, world_.start_side_quest(id)); });
  }

  add_text(popup, kServices, Dark::GOLD, 40);
  if (snapshot_["services"].empty()) add_text(popup, kNoServices, Dark::MUTED);
  auto& grid = popup.add<Grid>(2, Vec2{14, 14});
  for (const Value& service : snapshot_["services"]) add_service(grid, service);

  // Two places have a part about dungeons. It only tells which are open; there is no button to
  // enter one.
  if (place == "map_ch1_adventurer_guild" || place == "map_ch1_wilderness_depths") {
    add_text(popup, kDungeons, Dark::GOLD, 40);
    // Pairs each flag with the dungeon it opens. A new dungeon needs its own pair here to be
    // listed.
    for (const auto& [flag, dungeon] : {std::pair("goblin_unlocked", "dungeon_ch1_goblin_camp"),
                                        std::pair("bone_unlocked", "dungeon_ch1_bone_catacomb")}) {
      const bool is_open = chapter["dungeons"].flag(flag);
      add_text(popup, filled_text(is_open ? kOpen : kShut, {name_of(dungeon)}), Dark::MUTED);
    }
  }
  // Needs a command, as the open panel is a flag in the chapter. Clearing the popup alone would
  // bring it back with the next drawing.
  Dark::add_button(popup, PlayerText::resolve(kClose),
                   [this] { send(kClose, world_.close_location_panel()); });
}

// Adds a button for the service, or for each thing that can be had from it.
void Phase4Diagnostics::add_service(Control& grid, const Value& service) {
  const std::string id = service.text("service_id");
  const Value definition = content_.get_definition("services", id);
  // The gold is an argument because an artifact has its own price. The time and whether the button
  // is enabled come from the service and hold for all its options.
  const auto add = [&](const std::string& name, const Value& gold, std::function<void()> press) {
    Dark::add_button(grid, filled_text(kPrice, {name, service["time_cost"], gold}),
                     std::move(press), service.flag("enabled"));
  };
  // A shop's goods change with the state of the chapter, so they are asked for; other services
  // list fixed options in their definition.
  const bool is_shop = definition.text("service_kind") == "artifact_shop";
  const Value options =
      is_shop ? BalanceRevisionRules::daily_offers(snapshot_["chapter1"], definition, &content_)
              : definition["options"];
  // The loop below adds nothing in this case, so the service itself becomes the button. It takes
  // the way through this class's use_service(), which sorts out formations and partners.
  if (options.empty()) {
    add(name_of(id), service["gold_cost"], [this, id] { use_service(id); });
  }
  // Options go straight to the world with their own id. Only the name and the price differ in
  // origin: for a shop both come from the artifact offered, otherwise the name is the option's
  // text and the price is the service's.
  for (const Value& option : options) {
    add(is_shop ? name_of(option.text("artifact_id")) : content_.get_text(option.text("text_id")),
        is_shop ? option["gold_cost"] : service["gold_cost"],
        [this, id, option = option.text("id")] { send(id, world_.use_service(id, option)); });
  }
}

void Phase4Diagnostics::add_letters(Column& popup) {
  add_text(popup, kLetters, Dark::PASS, 40);
  add_text(popup, kHowLetters, Dark::MUTED);
  // The Chinese one in every language: it has the letters that could be missing.
  popup.add(Dark::text(PlayerText::text(kSample), 40, Dark::INK));
  // The flag belongs to this screen and not to the run, so no command is needed. Drawing again
  // shows whatever ranks next, or nothing.
  Dark::add_button(popup, PlayerText::resolve(kClose), [this] {
    shows_letters_ = false;
    draw_popup();
  });
}
