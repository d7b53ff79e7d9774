// What the player is told about his strength in a dungeon, before and after.
#include <algorithm>

#include "services/documents/interaction_feedback.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/ui_motion.h"

namespace {

using button_texts::kGoOn;
using button_texts::kUnderstood;

constexpr char kIntroTitle[] = "text_code_ui_stamina_dialogs_150c575405d4";
constexpr char kIntro[] = "text_code_ui_stamina_dialogs_b5054ffeb12a";

constexpr char kLossTitle[] = "text_code_ui_stamina_dialogs_3d096a201391";
constexpr char kKept[] = "text_code_ui_stamina_dialogs_284885987938";
constexpr char kLost[] = "text_code_ui_stamina_dialogs_6d59393c1c04";
constexpr char kAwake[] = "text_code_ui_stamina_dialogs_b4606e74b45a";
constexpr char kGetUp[] = "text_code_ui_stamina_dialogs_b8a694b2df6d";

}  // namespace

void stamina_intro_dialog(GameView& game) {
  Dialog& dialog = game.open_dialog(kIntroTitle);
  dialog.add_speech(kIntro);
  dialog
      .add_way_on(kUnderstood,
                  [&game] { game.send({"ExplorationService.acknowledge_dungeon_stamina_intro"}); })
      .set_note("confirm_while_revealing", true);
}

// What the prince has lost because his strength was gone, page by page.
void stamina_loss_dialog(GameView& game) {
  const Value receipt = InteractionFeedback::pending(game.chapter());
  ScreenState& state = game.state;
  if (state.stamina_receipt_id != receipt.text("id")) {
    state.stamina_receipt_id = receipt.text("id");
    state.stamina_receipt_step = 0;
  }
  Value pages = Value::array({receipt["body"]});
  const std::string kept = receipt.text("protected_name");
  if (!kept.empty()) pages.push(TextFormat::fill(PlayerText::text(kKept), {kept}));
  for (const Value& loss : receipt["stamina_losses"]) {
    pages.push(TextFormat::fill(PlayerText::text(kLost), {loss}));
  }
  pages.push(kAwake);

  const auto last = static_cast<int64_t>(pages.size()) - 1;
  const int64_t page = std::min(state.stamina_receipt_step, last);
  Dialog& dialog = game.open_dialog(kLossTitle);
  if (page == 0) fade_stamina_return(game, receipt.text("id"));
  dialog.add_speech(pages[page].as_text());
  if (page < last) {
    dialog.add_way_on(kGoOn, [&game] {
      ++game.state.stamina_receipt_step;
      game.redraw();
    });
  } else {
    dialog.add_way_on(kGetUp, [&game, receipt] { acknowledge(game, receipt); });
  }
}

// Everything goes dark for a moment, once for each time that the prince is carried home.
void fade_stamina_return(GameView& game, const std::string& key) {
  if (std::exchange(game.state.stamina_fade_id, key) == key || UiMotion::reduced_motion) return;
  constexpr Color kDark{0.025f, 0.02f, 0.015f, 1};
  auto& veil = game.dialogs.add<Panel>(Style::flat(kDark)).cover();
  veil.set_level(100).set_hits(Hits::kStop).set_opacity(0);
  veil.animate().to(kOpacity, 1, 0.3).rest(0.25).to(kOpacity, 0, 0.55).then([&veil] {
    veil.free();
  });
}
