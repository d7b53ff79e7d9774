#include "core/text_format.h"
#include "services/content/content_db.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/movement.h"
#include "services/rooms/room_resolver.h"
#include "services/text/player_text.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/phase8_floor_map.h"
#include "ui_dev/game_screen/world_map.h"
#include "ui_dev/ui_confirm_panel.h"

namespace {

using button_texts::kGoIn;

constexpr char kNextDoor[] = "text_code_ui_map_panel_fa88522670b1";
constexpr char kWayOut[] = "text_code_ui_map_panel_way_out";
constexpr char kFight[] = "text_code_ui_map_panel_fight";
constexpr char kCost[] = "text_code_ui_map_panel_15a2c91a7fe8";
constexpr char kLastStep[] = "text_code_ui_map_panel_f155251b109c";

// Whether he would lie down after one more step.
bool is_last_step(const Value& expedition) {
  const Value stamina = expedition["stamina"];
  return StaminaRules::enabled(expedition) &&
         stamina.integer("current") <= stamina.integer("move_cost", 1);
}

// What one sees, hears or smells of a room before going in.
std::string sign_of(const GameView& game, const Value& room) {
  if (room.text("room_kind") == "exit_point") return PlayerText::text(kWayOut);
  const Value definition = game.content.get_definition("rooms", room.text("room_id"));
  const std::string sign = game.content.get_text(definition.text("preview_text_id"));
  if (!RoomResolver::DIRECT_BATTLE_KINDS.contains(room.text("room_kind"))) return sign;
  return PlayerText::resolve(sign) + "\n" + PlayerText::resolve(PlayerText::text(kFight));
}

// What can be told of a room from outside, and what going there takes. The last step comes before
// all else.
std::string question_at(const GameView& game, const Value& room) {
  const Value expedition = game.expedition();
  Value lines = Value::array();
  const std::string sign =
      is_last_step(expedition) ? PlayerText::text(kLastStep) : sign_of(game, room);
  if (!sign.empty()) lines.push(PlayerText::resolve(sign));
  if (StaminaRules::enabled(expedition)) {
    const Value cost = expedition["stamina"].integer("move_cost", 1);
    lines.push(PlayerText::resolve(TextFormat::fill(PlayerText::text(kCost), {cost})));
  }
  return TextFormat::joined(lines, "\n\n");
}

// Goes into a room. Where there is something to do, its dialog opens with it.
void enter_room(GameView& game, const std::string& room_id, const Value& source_id) {
  const Value expedition = game.expedition();
  game.state.room_panel_open = !expedition["resolved_node_ids"].contains(room_id) ||
                               room_id == expedition.text("entry_node_id") ||
                               room_id == expedition.text("exit_node_id");
  game.send({"ExplorationService.move_to", {room_id, source_id}});
}

// Shows what there is where the prince stands, or has him go elsewhere.
void choose_room(GameView& game, const std::string& room_id, bool current) {
  game.audio.click_player.play();
  if (current) {
    game.state.room_panel_open = true;
    game.redraw();
    return;
  }
  const Value move = Movement::preview_move(game.run(), room_id);
  if (Movement::is_too_tired(game.expedition())) {
    game.state.error = move.text("disabled_reason");
    game.redraw();
    return;
  }
  if (!move.flag("enabled")) return;
  const Value source_id = move["source_room_instance_id"];
  const Value expedition = game.expedition();
  // Where he has been he is not asked, unless it would cost him what he has found.
  if (expedition["resolved_node_ids"].contains(room_id) && !is_last_step(expedition)) {
    enter_room(game, room_id, source_id);
    return;
  }
  const Value room = expedition["current_floor_graph"]["nodes"][room_id];
  const std::string name =
      PlayerInteractionProjection::visible_room_name(game.content, room, expedition, room_id);
  UiConfirmPanel::open(game.dialogs, TextFormat::fill(PlayerText::text(kNextDoor), {name}),
                       question_at(game, room), kGoIn,
                       [&game, room_id, source_id] { enter_room(game, room_id, source_id); });
}

}  // namespace

void add_map_panel(GameView& game) {
  if (!game.in_expedition()) {
    game.add_map<WorldMap>().show_world(game);
    return;
  }
  auto& map = game.add_map<Phase8FloorMap>();
  if (!map.room_selected.connected()) {
    map.room_selected.connect(
        [&game](const std::string& room_id, bool current) { choose_room(game, room_id, current); });
  }
  map.configure(game.content, game.expedition(), game.busy);
}
