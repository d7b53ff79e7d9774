/*
 * Shows what an action has brought, and supplies the parts that other receipts share. A receipt
 * holds a state before and one after; add_changes compares them, makes tiles of new things and
 * writes lines for the rest. The last button goes through acknowledge, which first settles the
 * page to come back to and then sends the command. Whether the day ends is asked of the chapter
 * each time, and it decides both the closing words and whether a shop opens again.
 */
#include <algorithm>
#include <vector>

#include "engine/control/stage.h"
#include "services/descriptions/promises.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/documents/receipt_texts.h"
#include "services/economy/partner_gifts.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/ui_nightfall.h"

namespace {

using button_texts::kGoOn;

constexpr char kTitle[] = "text_code_ui_receipt_dialog_b7f617b3f3a6";
constexpr char kNothing[] = "text_code_ui_receipt_dialog_6006dc2ababe";
constexpr char kDayEnds[] = "text_code_ui_receipt_dialog_a56ff9b74814";
constexpr char kChooseSkill[] = "text_code_ui_receipt_dialog_079bd7ad16d0";
constexpr char kChoosePartner[] = "text_code_ui_receipt_dialog_choose_partner";
constexpr char kOwned[] = "text_code_ui_character_dialog_44ef666b3d15";
constexpr char kPending[] = "text_code_ui_character_dialog_241f676e051c";

// A kind that isn't named here is written in plain ink, so a new kind of line still shows.
Color color_of(const std::string& kind) {
  return kind == "gold"                                         ? UiDesign::GOLD
         : kind == "artifact"                                   ? UiDesign::BLUE
         : kind == "skill" || kind == "passive" || kind == "hp" ? UiDesign::GREEN
         : kind == "hp_loss"                                    ? UiDesign::RED
         : kind == "neutral"                                    ? UiDesign::MUTED
                                                                : UiDesign::INK;
}

// The things that one has now and did not have before, as tiles.
std::vector<ContentTile> new_things(const Value& before, const Value& after, const char* state) {
  // Equipment is told apart by its instance_id, so a second sword of the same definition is new.
  // Artifacts have only their id and are counted: with one "a" before and "a", "a", "b" after, the
  // first "a" uses up the known one, and the second and "b" become tiles.
  std::vector<ContentTile> things;
  for (const Value& piece : after["equipment_instances"]) {
    const bool is_known = std::ranges::any_of(
        before["equipment_instances"],
        [&](const Value& other) { return other["instance_id"] == piece["instance_id"]; });
    if (is_known) continue;
    ContentTile tile{"equipment", piece.text("definition_id"), state};
    tile.instance = piece;
    things.push_back(tile);
  }
  Value known = before["artifact_ids"];
  for (const Value& id : after["artifact_ids"]) {
    const int64_t at = known.index_of(id);
    if (at < 0) {
      things.push_back({"artifacts", id.as_text(), state});
    } else {
      known.erase(at);
    }
  }
  return things;
}

// The skills that the prince has just learned.
std::vector<ContentTile> new_skills(const Value& before, const Value& after) {
  std::vector<ContentTile> skills;
  for (const Value& id : after) {
    // Skills are compared by id alone, so no count is kept as with artifacts.
    if (!before.contains(id)) skills.push_back({"skills", id.as_text()});
  }
  return skills;
}

// What Karl has found on the way out, where nobody else had looked.
std::string found_by_karl(const Value& chapter, const Value& receipt) {
  const auto things = new_things(receipt["before"]["inventory"], receipt["after"]["inventory"], "");
  // The notice stands in the chapter's flags, not in the receipt. It is told only if this receipt
  // brought a piece whose instance_id has the prefix of Karl's finds. Artifacts carry no instance
  // here and don't count.
  const bool is_told_here = std::ranges::any_of(things, [](const ContentTile& thing) {
    return thing.instance.text("instance_id").starts_with(PartnerGifts::KARLS_FINDS);
  });
  return is_told_here ? chapter["flags"].text("karl_loot_notice") : "";
}

// Whether somebody has just joined the prince while somebody else walks at his side.
bool has_new_partner_at_home(const Value& before, const Value& after) {
  for (const auto& [id, partner] : after["recruited_partners"].members()) {
    // Somebody who became the active partner at once doesn't count, for then there is nothing to
    // choose.
    if (partner.flag("recruited") && !before["recruited_partners"][id].flag("recruited") &&
        after["active_partner_id"] != id) {
      return true;
    }
  }
  return false;
}

// The shop in which the player was, if he still stands there and the day goes on.
void return_to_shop(GameView& game) {
  const Value back = game.state.return_after_receipt;
  // The page is cleared first, so that it stays empty if there is nothing to return to, the prince
  // has moved or the day ends. The stored return is dropped in every case and thus serves one
  // receipt only.
  game.state.page.clear();
  if (!back.empty() && back.text("location_id") == game.chapter().text("location_id") &&
      !day_ends(game)) {
    game.state.page = back.text("page");
    game.state.service_id = back.text("service_id");
  }
  game.state.return_after_receipt = Object{};
}

}  // namespace

void add_changes(GameView& game, Dialog& dialog, const Value& receipt) {
  const std::string in_the_bag = PlayerText::text(receipt_texts::kStillPending);
  const Value before = receipt["before"];
  const Value after = receipt["after"];
  std::vector<ContentTile> tiles = new_skills(before["skills"], after["skills"]);
  // This must be asked while the list holds nothing but skills, before loot is added to it.
  const bool has_new_skill = !tiles.empty();
  for (const auto& [place, state] : {std::pair{"inventory", kOwned}, {"pending_loot", kPending}}) {
    for (const ContentTile& thing : new_things(before[place], after[place], state)) {
      tiles.push_back(thing);
    }
  }
  // The line for a thing that has a tile stands there, so that its name is read once.
  Value on_tiles = Value::array();
  // Each tile gets two texts. The one in on_tiles uses the name from the definition and has to
  // match the line of typed_lines letter for letter, or the thing would be named twice. The
  // heading uses the tile's own title.
  for (ContentTile& tile : tiles) {
    const std::string suffix = tile.state == kPending && game.in_expedition() ? in_the_bag : "";
    const std::string name = ReceiptLines::definition_name(game.content, tile.category, tile.id);
    on_tiles.push(ReceiptLines::gain(tile.category, name, suffix));
    tile.heading = ReceiptLines::gain(tile.category, tile.title(game), suffix);
  }
  for (const Value& line : ReceiptLines::typed_lines(receipt, game.content)) {
    if (const int64_t at = on_tiles.index_of(line["text"]); at >= 0) {
      // One entry cancels one line. Two equal artifacts thus need two entries, and a third equal
      // line would still be written.
      on_tiles.erase(at);
      continue;
    }
    // Whoever has come out has no bag any more: its gold has been told as his own.
    if (!game.in_expedition() && line.text("text").ends_with(in_the_bag)) continue;
    dialog.add_text(line.text("text"), UiDesign::META, color_of(line.text("kind")));
  }
  for (const Value& line : Promises::lines(game.content, before, after)) {
    dialog.add_text(line.as_text(), UiDesign::META, UiDesign::GREEN);
  }
  if (has_new_partner_at_home(before["party"], after["party"])) {
    dialog.add_text(kChoosePartner, UiDesign::META, UiDesign::MUTED);
  }
  // Without tiles there is neither a grid nor the hint about skills, as a new skill would have
  // made a tile.
  if (tiles.empty()) return;
  Grid& grid = ContentTile::add_grid(dialog.body);
  for (const ContentTile& tile : tiles) tile.add_to(game, grid);
  if (has_new_skill) dialog.add_text(kChooseSkill, UiDesign::META, UiDesign::MUTED);
}

void add_changes_of_answer(GameView& game, Dialog& dialog) {
  const Value before = game.state.before_answer;
  // Nothing was kept from before the answer, so there is nothing to compare. Otherwise the present
  // state is captured, and the two form a receipt with no other fields, which is enough for
  // add_changes.
  if (before.empty()) return;
  const Value after =
      InteractionFeedback::capture(game.chapter(), ChapterContext::domain(game.run()));
  add_changes(game, dialog, Object{{"before", before}, {"after", after}});
}

// An expedition or a talk that was begun with the last of the time goes on into the night.
bool day_ends(const GameView& game) {
  return game.chapter().flag("pending_day_end") && !game.in_expedition() &&
         !ChapterContext::has_open_dialogue(game.run());
}

void acknowledge(GameView& game, const Value& receipt) {
  // This comes before the command, because it judges the location and the end of the day by the
  // chapter as the player saw it with the receipt.
  return_to_shop(game);
  game.state.room_panel_open = false;
  game.send({"Chapter1Service.acknowledge_result", {receipt["id"]}});
}

// What came of something that the player has done.
void receipt_dialog(GameView& game) {
  const Value receipt = InteractionFeedback::pending(game.chapter());
  const std::string title = receipt.text("title");
  Dialog& dialog = game.open_dialog(title.empty() ? kTitle : title);
  if (receipt.flag("won")) dialog.add_moment("scene-victory.png");
  const std::string lesson = game.content.get_text(receipt.text("lesson_text_id"));
  const std::string told = receipt.text_or("body", kNothing);
  // A lesson takes the place of the speech and moves the body into small print beneath it. Without
  // a lesson the body is spoken, or kNothing where the receipt has none.
  if (!lesson.empty()) {
    dialog.add_speech(lesson);
    dialog.add_text(told, UiDesign::META, UiDesign::MUTED);
  } else if (!told.empty()) {
    dialog.add_speech(told);
  }
  const std::string find = found_by_karl(game.chapter(), receipt);
  if (!find.empty()) dialog.add_text(find, UiDesign::META, UiDesign::GOLD);
  add_changes(game, dialog, receipt);
  if (day_ends(game)) {
    // Nightfall is prepared for the size of the stage while the receipt is still open, even when
    // the line about the evening is left out.
    UiNightfall::prepare(game.dialogs.stage()->size());
    // Whoever was carried home after a defeat has just been told that it is dark.
    if (receipt.text("continuation") != "defeat_day_end") {
      dialog.add_text(kDayEnds, UiDesign::META, UiDesign::MUTED);
    }
  }
  dialog.add_way_on(kGoOn, [&game, receipt] { acknowledge(game, receipt); });
}
