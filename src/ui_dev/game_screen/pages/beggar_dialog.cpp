/*
 * Shows the talk with the beggar whose id is in game.state.npc, as the quest rules list him for
 * this chapter and run. The player can give gold, ask a question or leave. If the list no longer
 * has him, the page is cleared and the location is shown instead.
 */
#include "services/stories/beggar_quest_rules.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/daily_chat.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kLeave;

constexpr char kSpeaker[] = "speaker_beggar";
constexpr char kTitle[] = "text_code_ui_beggar_dialog_e3af1d83e0fb";
constexpr char kText[] = "text_code_ui_beggar_dialog_e165532b9110";
constexpr char kGive[] = "text_code_ui_beggar_dialog_fba0afc266fd";
constexpr char kPoor[] = "text_code_ui_beggar_dialog_d3f32b2b6103";

}  // namespace

// One of those who sit where people pass. Once he has got something, he is gone.
void beggar_dialog(GameView& game) {
  const std::string id = game.state.npc.text("id");
  Value beggar;
  for (const Value& one :
       BeggarQuestRules::preview(game.chapter(), game.run().text("run_id"))["beggars"]) {
    if (one.text("id") == id) beggar = one;
  }
  // Without clearing the page first, the next redraw would come back to a beggar who isn't there.
  if (beggar.is_null()) {
    game.state.page.clear();
    return location_dialog(game);
  }
  const ChatPartner partner{id, kSpeaker, PlayerText::text(kTitle), "beggar"};
  // An answer that is being shown takes the place of the whole talk.
  if (partner.show_answer(game)) return;
  Dialog& dialog = game.open_dialog(kTitle);
  dialog.body.add(Phase8Art::dialogue_portrait(
      Phase8Art::has_portrait(kSpeaker) ? kSpeaker : "speaker_survivor"));
  dialog.add_speech(kText);
  // A player who can't give still sees the option and its price, but disabled and with kPoor as
  // the reason.
  const bool can_give = beggar.flag("can_donate");
  dialog.add_option(
      "task", TextFormat::fill(PlayerText::text(kGive), {beggar["donation_gold"]}),
      can_give ? "" : kPoor,
      [&game, id] {
        // Left before the command goes out, so that a redraw after it doesn't look for him again.
        game.state.page.clear();
        game.send({"Chapter1Service.donate_beggar", {id}});
      },
      can_give);
  partner.add_question(game, dialog);
  dialog.add_way_back(kLeave, [&game] { game.turn_to(""); });
}
