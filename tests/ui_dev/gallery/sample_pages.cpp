#include "ui_dev/gallery/sample_game.h"

namespace {

using Game = SampleServices;

// Opens a page of the journey.
template <const char* page>
void open(Game& game) {
  game.state.page = page;
}

void show_receipt(Game& game) {
  game.run.set("chapter1", "interaction_feedback", "pending",
               Object{{"id", "feedback/1"},
                      {"title", "text_map_ch1_refugee_settlement"},
                      {"body", "text_map_ch1_refugee_settlement_description"},
                      {"before", Object{{"gold", 30}, {"current_hp", 100}}},
                      {"after", Object{{"gold", 42}, {"current_hp", 88}}}});
}

void show_move(Game& game) {
  game.state.page = "move";
  game.state.move = Object{{"enabled", true},
                           {"time_cost", 3},
                           {"source_map_id", "map_ch1_temporary_base"},
                           {"target_map_id", "map_ch1_refugee_settlement"}};
}

constexpr char kNextDay[] = "next_day";

}  // namespace

const std::vector<SamplePage>& SamplePage::all() {
  static const std::vector<SamplePage> pages = {
      {"main", [](Game& game) { game.state.shell_page = "main"; }},
      {"intro", [](Game& game) { game.run.set("chapter1", "intro_seen", false); }},
      {"error", [](Game& game) { game.state.error = "text_code_ui_phase7_ui_a1da3b5c2a0e"; }},
      {"receipt", show_receipt},
      {"move", show_move},
      {"next_day", open<kNextDay>},
      {"map", [](Game&) {}},
  };
  return pages;
}
