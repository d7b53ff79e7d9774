/*
 * Asks whether the prince should travel to the place in game.state.move, and tells who and what
 * awaits him there. To find that out, the chapter is taken with its location set to the target,
 * and the same projection that lists a place's objects is run on it. The other places are
 * projected too, so that people who may be elsewhere are named apart from what is surely there.
 * Travelling itself happens through the command sent by the way on.
 */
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
constexpr char kTalkTo[] = "text_code_ui_move_dialog_talk_to";
constexpr char kStay[] = "text_code_ui_move_dialog_b2cae9cd92ac";

// The prince at another place. The half-dragon first comes up to him when he arrives.
Value chapter_at(const GameView& game, const Value& map_id) {
  Value there = game.chapter();
  there.set("location_id", map_id);
  // The location has to be set first, since the arrival is worked out from it. If the rules report
  // no arrival, the chapter with the new location is used as it is.
  const Value met = DragonQuestRules::arrival(there, game.run().text("run_id"));
  return met.flag("ok") ? met["chapter1"] : there;
}

Value objects_at(const GameView& game, const Value& there) {
  return PlayerInteractionProjection::objects(game.content, there, game.model["entries"],
                                              ChapterContext::domain(game.run()));
}

// Whoever has joined the prince walks with him or sleeps where he does.
bool is_partner(const GameView& game, const std::string& name) {
  // Compared by name, since the caller has an object's name and not a unit id. An entry in the
  // party counts only if its recruited flag is set.
  for (const auto& [id, partner] : game.chapter()["party"]["recruited_partners"].members()) {
    if (partner.flag("recruited") && game.name_of("units", id) == name) return true;
  }
  return false;
}

// Who has work at another place, and may be there just now.
Value people_elsewhere(const GameView& game, const Value& map_id) {
  Value names = Value::array();
  for (const Value& other : ChapterContext::map_ids(game.chapter())) {
    if (other == map_id) continue;
    // Each other place is looked at as if the prince had arrived there. Names are kept unresolved,
    // because what_is_at compares them with unresolved names.
    for (const Value& object : objects_at(game, chapter_at(game, other))) {
      if (object.text("kind") != "object") names.push(object["name"]);
    }
  }
  return names;
}

// Who and what awaits the prince at a place, and who will only be there when he is.
std::string what_is_at(const GameView& game, const Value& map_id) {
  const Value there = chapter_at(game, map_id);
  const Value elsewhere = people_elsewhere(game, map_id);
  Value names = Value::array();
  Value others = Value::array();
  const auto add_to = [](Value& list, const std::string& source) {
    std::string name = PlayerText::resolve(source);
    // "The Smith" becomes "the Smith". The space in the test keeps a name such as "Theodor" as it
    // is.
    if (name.starts_with("The ")) name[0] = 't';  // it stands in the middle of a sentence
    list.push(name);
  };
  for (const Value& stranger : strangers(there, game.run().text("run_id"))) {
    add_to(names, stranger.text("name"));
  }
  for (const Value& object : objects_at(game, there)) {
    const std::string& name = object.text("name");
    const bool goes_about = object.text("kind") != "object" && elsewhere.contains(name);
    // Partners and people who also turn up elsewhere go to the second list, the rest to the first.
    // A thing of kind "object" is not moved for sharing its name with somebody at another place.
    add_to(is_partner(game, name) || goes_about ? others : names, name);
  }
  for (const Value& entry : ways_in(game, map_id.as_text())) {
    add_to(names, game.name_of("dungeons", entry.text("entry_id")));
  }
  Value lines = Value::array();
  // An empty list gets no line. If both are empty the result is an empty string, and move_dialog
  // leaves the text out.
  for (const auto& [text, listed] : {std::pair{kThere, names}, {kTalkTo, others}}) {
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
  // The move is held by value, so the command carries the places and the time cost that the
  // question named. Its enabled flag is handed to the button.
  dialog.add_way_on(
      kTravel,
      [&game, move] {
        game.state.page.clear();
        game.send({"Chapter1Service.confirm_move",
                   {move["target_map_id"], move["source_map_id"], move["time_cost"]}});
      },
      move.flag("enabled"));
}
