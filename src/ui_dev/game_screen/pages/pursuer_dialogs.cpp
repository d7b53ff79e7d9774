// What awaits the prince at the end of each chapter.
#include "services/content/content_db.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kFight;

constexpr char kDay7[] = "text_code_ui_pursuer_dialogs_e30d9a6d510c";
constexpr char kDay7Text[] = "text_code_ui_pursuer_dialogs_48ca2fd88ff5";
constexpr char kDay14[] = "text_code_ui_pursuer_dialogs_0e17afbac80e";
constexpr char kDay14Text[] = "text_code_ui_pursuer_dialogs_7627af3242bf";
constexpr char kDay21[] = "text_code_ui_pursuer_dialogs_49f469513953";
constexpr char kDay21Text[] = "text_code_ui_pursuer_dialogs_8aacad77c5e0";

void open_pursuer(GameView& game, const char* title, const std::string& text, const char* command) {
  Dialog& dialog = game.open_dialog(title);
  dialog.add_speech(text);
  dialog.add_way_on(kFight, [&game, command] { game.send({command}); });
}

}  // namespace

void day7_pursuer_dialog(GameView& game) {
  open_pursuer(game, kDay7, kDay7Text, "Chapter1Service.start_day7_pursuer");
}

void day14_pursuer_dialog(GameView& game) {
  open_pursuer(game, kDay14, kDay14Text, "Chapter1Service.start_day14_pursuer");
}

void day21_pursuer_dialog(GameView& game) {
  open_pursuer(game, kDay21,
               game.content.get_text("text_ch3_day21") + "\n" + PlayerText::text(kDay21Text),
               "Chapter1Service.start_day21_pursuer");
}
