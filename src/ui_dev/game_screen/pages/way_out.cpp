#include "services/battles/battle_records.h"
#include "services/saves/profile_save_service.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/ui_confirm_panel.h"

namespace {

// A way out of something that can't be gone on with. It is asked for before it is taken.
struct WayOut {
  const char* caption;
  const char* question;
  const char* answer;
};
constexpr WayOut kOutOfRun = {button_texts::kLeaveRun, "text_code_ui_way_out_3a521b3d172a",
                              button_texts::kYesLeaveRun};
constexpr WayOut kOutOfProfile = {button_texts::kBeginAnew, "text_code_ui_way_out_ec8f08b7bafb",
                                  button_texts::kBeginAnew};

void add(GameView& game, Control& parent, const WayOut& way, const std::function<void()>& take) {
  game.add_action(parent, way.caption, [&game, way, take] {
    UiConfirmPanel::open(game.dialogs, way.caption, way.question, way.answer, take);
  });
}

}  // namespace

// Lets the player leave a journey or a profile that is damaged beyond repair, and a battle that
// never comes to an end.
void add_way_out(GameView& game, Control& parent) {
  const std::string& damage = game.state.damage;
  if (damage == "meta_confirmation_required") {
    add(game, parent, kOutOfProfile, [&game] { game.reset_profile(); });
  } else if (ProfileSaveService::is_gone(damage) || damage == "unplayable" ||
             BattleRecords::has_failed(game.run()["battle_in_progress"])) {
    add(game, parent, kOutOfRun, [&game] { game.leave_run(); });
  }
}
