#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/world/location_service.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kBack;

constexpr char kClerk[] = "speaker_clerk";
constexpr char kWho[] = "text_code_ui_hire_dialog_a644367a887d";

}  // namespace

void hire_dialog(GameView& game) {
  const Value host = game.state.npc;
  Dialog& dialog = game.open_person(host.text_or("speaker_id", kClerk), host.text("name"));
  dialog.add_speech(kWho);
  for (const Value& id : host["services"]) {
    const std::string service = id.as_text();
    if (game.content.get_definition("services", service).text("service_kind") != "hire") continue;
    const Value gate = LocationService::availability(game.content, game.chapter(), service,
                                                     ChapterContext::domain(game.run()));
    dialog.add_card(
        game.name_of("services", service), "",
        [&game, service] {
          game.state.hire_menu = false;
          game.state.service_id = service;
          game.turn_to("service");
        },
        true, service_cost(game, gate));
  }
  dialog.add_way_back(kBack, [&game] {
    game.state.hire_menu = false;
    game.redraw();
  });
}
