#include "services/rooms/dialogue_data.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kSkipIntro;

}  // namespace

// The talk with which a journey begins.
void intro_dialog(GameView& game) {
  const Value node = DialogueData::node(game.content, game.state.intro_node_id);
  Dialog& dialog = game.open_person(node.text_or("speaker_id", "speaker_shadow_guard"));
  dialog.add_speech(node.text("text_id"));
  const auto finish = [&game] { game.send({"Chapter1Service.complete_intro"}); };
  for (const Value& choice : node["choices"]) {
    if (!DialogueData::matches(game.chapter(), choice["condition"])) continue;
    const std::string next = choice.text("next_dialogue_id");
    if (next.empty()) {
      dialog.add_way_on(choice.text("choice_text_id"), finish);
    } else {
      dialog.add_way_on(choice.text("choice_text_id"), [&game, next] {
        game.state.intro_node_id = next;
        game.redraw();
      });
    }
  }
  dialog.add_way_back(kSkipIntro, finish);
}
