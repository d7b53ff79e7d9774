#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/stories/beggar_quest_rules.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/ui_dialogue_options.h"

namespace {

using button_texts::kBackToMap;
using button_texts::kUnderstood;

constexpr char kHalfDragon[] = "text_code_ui_location_dialog_8563e744650d";
constexpr char kHalfDragonAbout[] = "text_code_ui_location_dialog_27e48d88ff8e";
constexpr char kBeggar[] = "text_code_ui_location_dialog_e3af1d83e0fb";
constexpr char kBeggarAbout[] = "text_code_ui_location_dialog_d5ff69ab2ed0";
constexpr char kSetOut[] = "text_code_ui_location_dialog_0f28f90689d8";
constexpr char kReady[] = "text_code_ui_location_dialog_0011ee135ee9";

constexpr char kClerk[] = "speaker_ch2_frontdesk";
constexpr char kClerkName[] = "text_code_ui_location_dialog_06d249710dcf";
constexpr char kFee[] = "text_code_ui_location_dialog_5ed26616817d";

void add_way_back(GameView& game, Dialog& dialog) {
  dialog.add_way_back(kBackToMap, [&game] {
    game.state.page.clear();
    game.send({"Chapter1Service.close_location_panel"});
  });
}

// The guild of the second chapter first tells its rules.
bool shows_fee_notice(GameView& game) {
  const Value chapter = game.chapter();
  if (ChapterContext::chapter_for_state(chapter) != 2 ||
      chapter.text("location_id") != ChapterContext::guild_location(chapter) ||
      chapter["flags"].flag("guild_fee_notice_seen")) {
    return false;
  }
  Dialog& dialog = game.open_person(kClerk, PlayerText::text(kClerkName));
  dialog.add_speech(kFee);
  dialog.add_way_on(kUnderstood,
                    [&game] { game.send({"Chapter1Service.acknowledge_guild_fee_notice"}); });
  return true;
}

void add_strangers(GameView& game, Dialog& dialog) {
  for (const Value& stranger : strangers(game.chapter(), game.run().text("run_id"))) {
    const bool is_beggar = stranger["kind"] == "beggar";
    dialog.add_card(stranger.text("name"), is_beggar ? kBeggarAbout : kHalfDragonAbout,
                    [&game, stranger] { open_person_page(game, stranger); });
  }
}

void add_entries(GameView& game, Dialog& dialog) {
  for (const Value& entry : ways_in(game, game.chapter().text("location_id"))) {
    const Value price =
        Object{{"time_cost", entry["time_cost"]}, {"gold_cost", entry["entry_fee_gold"]}};
    const bool is_closed = entry["reasons"].contains("closed");  // and has no price any more
    const std::string costs =
        is_closed ? "" : "  " + TextTools::replace_all(PlaceWords::costs(price), "\n", "  ");
    dialog.add_card(
        TextFormat::fill(PlayerText::text(kSetOut), {game.content.get_text(entry.text("text_id"))}),
        (entry.flag("enabled") ? PlayerText::text(kReady) : PlaceWords::no_way_in(game, entry)) +
            costs,
        [&game, entry] {
          game.state.entry = entry;
          game.state.npc = Object{};
          game.turn_to("entry");
        });
  }
}

// Somebody's trade is in his name. A thing says what one does at it.
void mark_use(const GameView& game, const Value& object, Button& card) {
  if (object["kind"] != "object" || object["services"].empty()) return;
  const std::string first = object["services"][0].as_text();
  const std::string use =
      UiDialogueOptions::service_kind(game.content.get_definition("services", first));
  if (use != "action") UiDialogueOptions::mark(card, use);
}

}  // namespace

// What there is at the place where the prince stands.
void location_dialog(GameView& game) {
  const Value chapter = game.chapter();
  const std::string place = chapter.text("location_id");
  if (place == DragonQuestRules::VALLEY) {
    dragon_valley_dialog(game);
    return;
  }
  if (shows_fee_notice(game)) return;
  Dialog& dialog = game.open_dialog(game.name_of("maps", place));
  dialog.add_scene(place);
  const std::string about =
      game.content.get_text(game.content.get_definition("maps", place).text("description_text_id"));
  if (!about.empty()) dialog.add_text(about, 38, UiDesign::MUTED);
  add_strangers(game, dialog);
  add_entries(game, dialog);
  for (const Value& object : PlayerInteractionProjection::objects(
           game.content, chapter, game.model["entries"], ChapterContext::domain(game.run()))) {
    const std::string name = object.text("name");
    mark_use(game, object, dialog.add_card(name, PlaceWords::about(game, name), [&game, object] {
      open_person_page(game, object);
    }));
  }
  add_way_back(game, dialog);
}

// From the second chapter on, the way into a dungeon begins at the guild. In the first the ways are
// things at their place.
Value ways_in(const GameView& game, const std::string& place) {
  const Value chapter = game.chapter();
  Value ways = Value::array();
  if (ChapterContext::chapter_for_state(chapter) < 2 ||
      place != ChapterContext::guild_location(chapter)) {
    return ways;
  }
  for (const Value& entry : game.model["entries"]) {
    const Value dungeon = game.content.get_definition("dungeons", entry.text("entry_id"));
    if (entry.text_or("exploration_type", "dungeon") == "dungeon" &&
        dungeon["entry_location_id"] == place) {
      ways.push(entry);
    }
  }
  return ways;
}

// The half-dragon waits where she asked for help, and later where the way to her valley begins.
Value strangers(const Value& chapter, const std::string& run_id) {
  Value strangers = Value::array();
  const std::string place = chapter.text("location_id");
  const Value dragon = DragonQuestRules::preview(chapter, run_id);
  if (dragon.flag("can_offer_help") ||
      (place == "map_ch3_market" && dragon.text("stage") == "helping") ||
      (place == "map_ch3_hideout" && dragon.flag("valley_unlocked"))) {
    strangers.push(Object{{"kind", "half_dragon"}, {"name", PlayerText::text(kHalfDragon)}});
  }
  for (const Value& beggar : BeggarQuestRules::preview(chapter, run_id)["beggars"]) {
    strangers.push(
        Object{{"kind", "beggar"}, {"id", beggar["id"]}, {"name", PlayerText::text(kBeggar)}});
  }
  return strangers;
}

// Turns to somebody or something at the place. Whoever talks is asked what he has to say first.
void open_person_page(GameView& game, const Value& object) {
  ScreenState& state = game.state;
  const bool is_only_a_way_in = object.text("speaker_id").empty() && object["services"].empty() &&
                                object["events"].empty() && object["entries"].size() == 1;
  if (is_only_a_way_in) {
    state.npc = Object{};
    state.entry = object["entries"][0];
    game.turn_to("entry");
    return;
  }
  state.open_chat.clear();
  state.hire_menu = false;
  state.return_after_receipt = Object{};
  state.npc = object;
  state.page = "npc";
  const std::string root = object.text("chapter2_dialogue_root");
  const std::string speaker = object.text("speaker_id");
  if (!root.empty()) {
    game.send({"Chapter1Service.open_chapter2_dialogue", {root}});
  } else if (!speaker.empty()) {
    game.send({"Chapter1Service.open_dialogue", {speaker}});
  } else {
    game.redraw();
  }
}
