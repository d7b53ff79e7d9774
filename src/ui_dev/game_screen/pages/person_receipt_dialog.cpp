/*
 * Shows the pending receipt as the words of its speaker, followed by what has changed, and then
 * chooses the buttons that fit. Going on runs through acknowledge, which may bring back the page
 * that the player came from, while leaving drops that page. If the day ends, leaving is all that
 * remains.
 */
#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/text/player_text.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kGoOn;
using button_texts::kLeave;

constexpr char kBackToShop[] = "text_code_ui_person_receipt_dialog_df9faa51e882";
constexpr char kDayEnds[] = "text_code_ui_person_receipt_dialog_665a9f6d0336";
constexpr char kTalkOn[] = "text_code_ui_person_receipt_dialog_d8bbba4c8637";

// Whoever the prince met in a dungeon goes his own way.
bool is_still_here(const GameView& game, const std::string& speaker_id) {
  // During an expedition the answer is no before anybody is looked for, so no button to talk on
  // appears there.
  if (game.in_expedition()) return false;
  for (const Value& object : PlayerInteractionProjection::objects(
           game.content, game.chapter(), Value::array(), ChapterContext::domain(game.run()))) {
    if (object.text("speaker_id") == speaker_id) return true;
  }
  return false;
}

}  // namespace

// What came of something, told by whoever had to do with it.
void person_receipt_dialog(GameView& game) {
  const Value chapter = game.chapter();
  const Value receipt = InteractionFeedback::pending(chapter);
  const std::string speaker = receipt.text("speaker_id");
  // A receipt without a reply of its own gets the common acknowledgement.
  const std::string reply = receipt.text_or("dialogue_reply_text_id", "text_dialogue_reply_ack");
  Dialog& dialog = game.open_person(speaker);
  dialog.add_speech(game.content.get_text(reply));
  // The lesson comes before the body, and whichever is empty leaves no blank line.
  for (const std::string& told :
       {game.content.get_text(receipt.text("lesson_text_id")), receipt.text("body")}) {
    if (!told.empty()) dialog.add_text(told, UiDesign::META, UiDesign::MUTED);
  }
  add_changes(game, dialog, receipt);

  const bool is_late = day_ends(game);
  const Value back = game.state.return_after_receipt;
  const auto go_on = [&game, receipt] { acknowledge(game, receipt); };
  // A page to return to leaves just one button, but nightfall overrides it, since return_to_shop
  // wouldn't restore that page either.
  if (!back.empty() && !is_late) {
    dialog.add_way_on(back.text("page") == "service" ? kBackToShop : kGoOn, go_on);
    return;
  }
  if (is_late) {
    dialog.add_text(kDayEnds, UiDesign::META, UiDesign::MUTED);
  } else if (is_still_here(game, speaker)) {
    dialog.add_way_on(kTalkOn, go_on);
  }
  // The stored page is cleared before sending, or it would still be there for a later receipt. The
  // command carries a second argument, true, which acknowledge doesn't send.
  dialog.add_way_back(kLeave, [&game, receipt] {
    game.state.page.clear();
    game.state.return_after_receipt = Object{};
    game.send({"Chapter1Service.acknowledge_result", {receipt["id"], true}});
  });
}
