#include <functional>
#include <vector>

#include "engine/control/grid.h"
#include "services/rooms/dialogue_data.h"
#include "ui_dev/art/phase8_art.h"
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
  std::vector<Value> choices;
  for (const Value& choice : node["choices"]) {
    if (DialogueData::matches(game.chapter(), choice["condition"])) choices.push_back(choice);
  }
  // Four buttons beside one another would be too narrow for what they say.
  const int columns = choices.size() > 2 ? 2 : static_cast<int>(choices.size()) + 1;
  auto& answers = dialog.footer.add<Grid>(columns, Vec2{20, 20}).grow_width();
  for (const Value& choice : choices) {
    const std::string next = choice.text("next_dialogue_id");
    const auto go_on = [&game, next] {
      game.state.intro_node_id = next;
      game.redraw();
    };
    Phase8Art::decorate_button(
        game.add_action(answers, choice.text("choice_text_id"),
                        next.empty() ? std::function<void()>(finish) : go_on),
        true);
  }
  game.add_action(answers, kSkipIntro, finish).set_note("confirm_while_revealing", true);
}
