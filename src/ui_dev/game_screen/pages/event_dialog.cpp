#include "services/content/content_db.h"
#include "services/descriptions/answer_outlook.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/event_resolver.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using button_texts::kGoOn;

constexpr char kKnownLesson[] = "text_code_service_special_room_rewards_f797dd8d6ebc";

// What happens, from the first of the texts that there is.
std::string text_of(const GameView& game, const Value& definition) {
  const std::string id = definition.text("id");
  std::string text_id = DialogueData::catalog(game.content)["event_lines"].text(id);
  for (const char* const field : {"description_text_id", "body_text_id"}) {
    if (text_id.empty()) text_id = definition.text(field);
  }
  return game.content.get_text(text_id);
}

// What an option takes, and what comes of it.
std::string detail_of(const GameView& game, const Value& option) {
  const Value chapter = game.chapter();
  if (EventResolver::is_known_lesson(chapter, option)) return PlayerText::text(kKnownLesson);
  std::string outlook = AnswerOutlook::of_event(game.content, chapter, option);
  if (outlook.empty()) {
    outlook = AnswerOutlook::of_later(game.content, game.run(), option,
                                      chapter["current_event"]["options"]);
  }
  const std::string encounter = option.text("battle_encounter_id");
  Value details = Value::array();
  for (const std::string& detail : {PlaceWords::costs(game, option), PlaceWords::check(option),
                                    encounter.empty() ? "" : PlaceWords::fight(game, encounter),
                                    outlook, PlaceWords::shortage(game, option)}) {
    if (!detail.empty()) details.push(detail);
  }
  return TextFormat::joined(details, "\n");
}

}  // namespace

// Something that has happened to the prince. He gets away from it only by a choice.
void event_dialog(GameView& game) {
  const Value chapter = game.chapter();
  const Value event = chapter["current_event"];
  const std::string id = event.text("event_id");
  const std::string instance = event.text_or("instance_id", id);
  const Value definition = game.content.get_definition("events", id);
  const std::string lead = definition.text("lead_text_id");
  if (!lead.empty() && game.state.approached_event != instance) {
    Dialog& dialog = game.open_dialog(game.name_of("events", id));
    dialog.add_speech(game.content.get_text(lead));
    dialog.add_way_on(kGoOn, [&game, instance] {
      game.state.approached_event = instance;
      game.redraw();
    });
    return;
  }
  const std::string speaker = DialogueData::binding(game.content, id);
  Dialog& dialog =
      speaker.empty() ? game.open_dialog(game.name_of("events", id)) : game.open_person(speaker);
  dialog.add_speech(text_of(game, definition));
  Value details = Value::array();
  for (const Value& option : event["options"]) details.push(detail_of(game, option));
  AnswerOutlook::fill_gaps(details);
  for (size_t i = 0; i < details.size(); ++i) {
    const Value option = event["options"][i];
    const Value gate = EventResolver::option_availability(chapter, option);
    dialog.add_card(
        game.content.get_text(option.text("text_id")), details[i].as_text(),
        [&game, option_id = option["id"]] {
          game.state.approached_event.clear();
          game.state.page.clear();
          game.send({"Chapter1Service.choose_event_option", {option_id}});
        },
        gate.flag("enabled") && !chapter.flag("resolution_pending"));
  }
}
