#include "services/documents/chapter_context.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using button_texts::kTravel;

constexpr char kQuestion[] = "text_code_ui_move_dialog_349354f3ddba";
constexpr char kThere[] = "text_code_ui_move_dialog_there";
constexpr char kPartners[] = "text_code_ui_move_dialog_partners";
constexpr char kStay[] = "text_code_ui_move_dialog_b2cae9cd92ac";

// The prince at another place. The half-dragon first comes up to him when he arrives.
Value chapter_at(const GameView& game, const Value& map_id) {
  Value there = game.chapter();
  there.set("location_id", map_id);
  const Value met = DragonQuestRules::arrival(there, game.run().text("run_id"));
  return met.flag("ok") ? met["chapter1"] : there;
}

// Whoever has joined the prince walks with him or sleeps where he does, and so is never at a place
// before him.
bool is_partner(const GameView& game, const Value& object) {
  for (const auto& [id, partner] : game.chapter()["party"]["recruited_partners"].members()) {
    if (partner.flag("recruited") && game.name_of("units", id) == object.text("name")) return true;
  }
  return false;
}

// Who and what awaits the prince at a place, and which partners have something to say there.
std::string what_is_at(const GameView& game, const Value& map_id) {
  const Value there = chapter_at(game, map_id);
  Value names = Value::array();
  Value partners = Value::array();
  const auto add = [&](const std::string& source) {
    std::string name = PlayerText::resolve(source);
    if (name.starts_with("The ")) name[0] = 't';  // it stands in the middle of a sentence
    names.push(name);
  };
  for (const Value& stranger : strangers(there, game.run().text("run_id"))) {
    add(stranger.text("name"));
  }
  for (const Value& object : PlayerInteractionProjection::objects(
           game.content, there, game.model["entries"], ChapterContext::domain(game.run()))) {
    if (is_partner(game, object)) {
      partners.push(PlayerText::resolve(object.text("name")));
    } else {
      add(object.text("name"));
    }
  }
  for (const Value& entry : ways_in(game, map_id.as_text())) {
    add(game.name_of("dungeons", entry.text("entry_id")));
  }
  Value lines = Value::array();
  for (const auto& [text, listed] : {std::pair{kThere, names}, {kPartners, partners}}) {
    if (listed.empty()) continue;
    lines.push(TextFormat::fill(PlayerText::text(text), {DisplayLocale::listed(listed)}));
  }
  return TextFormat::joined(lines, "\n");
}

}  // namespace

// Asks before the prince travels to another place.
void move_dialog(GameView& game) {
  const Value move = game.state.move;
  Dialog& dialog = game.open_dialog(kTravel);
  dialog.add_text(
      TextFormat::fill(PlayerText::text(kQuestion),
                       {game.name_of("maps", move.text("target_map_id")), move["time_cost"]}));
  const std::string there = what_is_at(game, move["target_map_id"]);
  if (!there.empty()) dialog.add_text(there, UiDesign::META, UiDesign::MUTED);
  const std::string warning = PlaceWords::last_time_outside(game, move);
  if (!warning.empty()) dialog.add_text(warning, UiDesign::META, UiDesign::RED);
  dialog.add_way_back(kStay, [&game] { game.turn_to(""); });
  dialog.add_way_on(
      kTravel,
      [&game, move] {
        game.state.page.clear();
        game.send({"Chapter1Service.confirm_move",
                   {move["target_map_id"], move["source_map_id"], move["time_cost"]}});
      },
      move.flag("enabled"));
}
