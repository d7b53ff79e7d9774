/*
 * Builds a page for trying the game's sounds by ear. Buttons for places hand GameAudio the page,
 * model and lifecycle that a screen would, so it chooses music, ambience and danger by its own
 * rules; buttons for effects play a cue directly. All of them share one GameAudio, so pressing
 * places in turn also lets the changes between them be heard.
 */
#include "core/json.h"
#include "engine/control/button.h"
#include "engine/control/flow.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/gallery/paper_page.h"
#include "ui_dev/settings/game_preferences.h"
#include "ui_dev/ui_design.h"

namespace {

// The model is JSON, parsed at each press. An empty page means the journey itself, and cycle is
// the lifecycle, empty unless given.
struct Situation {
  const char* name;
  const char* page;
  const char* model;
  const char* cycle = "";
};

// What the screen holds in each situation.
constexpr Situation kSituations[] = {
    {"标题", "main", "{}"},
    {"营火", "", R"({"chapter1": {"location_id": "map_ch1_temporary_base"}})"},
    {"公会", "", R"({"chapter1": {"location_id": "map_ch1_adventurer_guild"}})"},
    {"荒野", "", R"({"exploration": {"dungeon_id": "dungeon_ch1_wilderness_depths"}})"},
    {"哥布林营地", "", R"({"exploration": {"dungeon_id": "dungeon_ch1_goblin_camp"}})"},
    {"小镇", "", R"({"chapter1": {"location_id": "map_ch2_town"}})"},
    {"山口", "", R"({"chapter1": {"location_id": "map_ch2_pass"}})"},
    {"追兵", "",
     R"({"document": {"battle_in_progress": {"battle_id": "b", "input_snapshot": {"battle_kind": "pursuer"}},
         "chapter1": {"location_id": "map_ch1_temporary_base"}}})"},
    {"危险", "",
     R"({"chapter1": {"location_id": "map_ch2_pass", "prince": {"current_hp": 1, "max_hp": 9}}})"},
    {"结算", "", "{}", "settlement"},
};

constexpr const char* kEffects[] = {"ui_click", "page",   "move",  "hit",    "heal",    "reward",
                                    "denied",   "shield", "magic", "defeat", "level_up"};

Button& add_button(Flow& row, const char* name) {
  return row.add<Button>(name, 32).set_min_size({230, 100});
}

}  // namespace

std::unique_ptr<Control> sound_page() {
  auto page = std::make_unique<Column>(UiDesign::GAP);
  page->set_theme(UiDesign::make_theme());
  GamePreferences::apply({});
  // The page owns both this and the buttons, so the reference in their handlers lasts as long as
  // they do.
  auto& audio = page->add<GameAudio>();
  page->add(UiDesign::section_heading("地方"));
  auto& places = page->add<Flow>(Vec2{12, 12});
  for (const Situation& one : kSituations) {
    // The situation is captured by value; only the audio is shared by reference.
    add_button(places, one.name).on_press([&audio, one] {
      const Value model = Json::parse(one.model).value;
      // Of the models above only the pursuer's has a battle under document, so only that one
      // passes true.
      audio.sync_context(one.page, model, model["document"].has("battle_in_progress"), one.name,
                         Object{{"lifecycle", one.cycle}});
    });
  }
  page->add(UiDesign::section_heading("手边"));
  auto& effects = page->add<Flow>(Vec2{12, 12});
  for (const char* const cue : kEffects) {
    add_button(effects, cue).on_press([&audio, cue] { audio.play_sfx(cue); });
  }
  return page;
}
