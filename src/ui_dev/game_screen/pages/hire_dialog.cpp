#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/text/player_text.h"
#include "services/world/location_service.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using button_texts::kBack;

constexpr char kClerk[] = "speaker_clerk";
constexpr char kWho[] = "text_code_ui_hire_dialog_a644367a887d";

}  // namespace

std::string use_of_hireling(const GameView& game, const Value& service) {
  const std::string about =
      PlayerText::resolve(game.content.get_text(service.text("description_text_id")));
  const size_t gap = about.rfind("\n\n");
  return gap == std::string::npos ? about : about.substr(gap + 2);
}

void hire_dialog(GameView& game) {
  const Value host = game.state.npc;
  Dialog& dialog = game.open_person(host.text_or("speaker_id", kClerk), host.text("name"));
  dialog.add_speech(kWho);
  for (const auto& [terms, tint] :
       {std::pair{hire_discount(game), UiDesign::GREEN}, {who_goes_home(game), UiDesign::GOLD}}) {
    if (!terms.empty()) dialog.add_text(terms, UiDesign::META, tint);
  }
  for (const Value& id : host["services"]) {
    const std::string service = id.as_text();
    const Value definition = game.content.get_definition("services", service);
    if (definition.text("service_kind") != "hire") continue;
    const Value gate = LocationService::availability(game.content, game.chapter(), service,
                                                     ChapterContext::domain(game.run()));
    const std::string closed = PlaceWords::present_reasons(gate["reasons"]);
    dialog.add_card(
        game.name_of("services", service),
        use_of_hireling(game, definition) + (closed.empty() ? "" : "\n" + closed),
        [&game, service] {
          game.state.hire_menu = false;
          game.state.service_id = service;
          game.turn_to("service");
        },
        closed.empty(), gate["reasons"].contains("same_hireling") ? "" : service_cost(game, gate));
  }
  dialog.add_way_back(kBack, [&game] {
    game.state.hire_menu = false;
    game.redraw();
  });
}
