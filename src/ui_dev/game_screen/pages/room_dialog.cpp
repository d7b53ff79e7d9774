#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/descent.h"
#include "services/exploration/stamina_supplies.h"
#include "services/rooms/dialogue_data.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_cast.h"
#include "ui_dev/art/special_room_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kBackToMap;
using button_texts::kDescend;
using button_texts::kFight;
using button_texts::kPrepare;

constexpr char kBossBeaten[] = "text_code_ui_room_dialog_8fdcfa6a6744";
constexpr char kEntryRoom[] = "text_code_ui_room_dialog_9b334cd62942";
constexpr char kFromAbove[] = "text_code_ui_room_dialog_from_above";
constexpr char kNothingLeft[] = "text_code_ui_room_dialog_b1c5418d68d1";
constexpr char kFormation[] = "text_code_ui_room_dialog_f3e8a48aa011";
constexpr char kWithdraw[] = "text_code_ui_room_dialog_6662e80d47d2";

// The room where the prince stands, and what waits there for an answer.
struct Room {
  explicit Room(const GameView& game)
      : expedition(game.expedition()),
        node(expedition["current_floor_graph"]["nodes"]
                       [expedition.text("current_room_instance_id")]),
        id(node.text("room_id")),
        definition(node["definition_snapshot"].empty() ? game.content.get_definition("rooms", id)
                                                       : node["definition_snapshot"]),
        resolution(expedition["room_resolution"]) {}

  std::string name(const GameView& game) const {
    return PlayerInteractionProjection::visible_room_name(
        game.content, node, expedition, expedition.text("current_room_instance_id"));
  }
  bool is_authored() const { return resolution.flag("chapter2_dialogue"); }
  bool is_boss_beaten() const { return resolution.text("status") == "boss_continue"; }
  bool is_at(const char* place) const {
    return expedition["current_room_instance_id"] == expedition[place];
  }

  const Value expedition;
  const Value node;
  const std::string id;
  const Value definition;
  const Value resolution;
};

Dialog& open(GameView& game, const Room& room) {
  const std::string name = room.is_authored() ? room.resolution.text("speaker") : "";
  std::string speaker = DialogueData::binding(game.content, room.id);
  if (speaker.empty() && !name.empty()) speaker = Phase8Cast::speaker_id(name);
  Dialog& dialog = !speaker.empty() ? game.open_person(speaker, name)
                                    : game.open_dialog(!name.empty() ? name : room.name(game));
  std::shared_ptr<Picture> picture =
      SpecialRoomArt::texture_for_kind(room.node.text("special_room_kind"));
  if (!picture && speaker.empty()) {
    const std::string file =
        Phase8Art::room_scene_file(room.id, StaminaRules::definition_id(room.expedition));
    if (!file.empty()) picture = Phase8Art::texture(file);
  }
  if (picture) dialog.body.add<PictureView>(picture, Vec2{0, 300}, Fit::kCover).grow_width();
  return dialog;
}

// The words of a talk that fit the day and what the prince has done.
std::string said_in_talk(const GameView& game, const Room& room) {
  const Value id = room.resolution["dialogue_node_id"];
  const Value node =
      Chapter2WorldDialogueRuntime::find_node(game.content, game.chapter(), id.as_text());
  if (node.empty()) {
    // Before a fight the last word is the prince's.
    const Value answer = room.resolution["selected_option_snapshot"];
    return game.content.get_text(room.resolution.text_or("text_id", answer.text("label_text_id")));
  }
  return Chapter2WorldDialogueRuntime::opening_text(game.content, node, Object{{"node_id", id}},
                                                    game.chapter(),
                                                    ChapterContext::domain(game.run()));
}

std::string text_of(const GameView& game, const Room& room) {
  const std::string told = room.resolution.text("player_text");
  if (!told.empty()) return told;
  if (room.is_authored()) return said_in_talk(game, room);
  return game.content.get_text(DialogueData::catalog(game.content)["event_lines"].text_or(
      room.id, room.definition.text("description_text_id")));
}

// Where each one stands only matters to those who are several.
bool has_company(const GameView& game) {
  const Value party = game.chapter()["party"];
  return !party.text("active_partner_id").empty() || party["hireling"].is_object();
}

void add_battle(GameView& game, Dialog& dialog, const Room& room) {
  add_enemy_preview(game, dialog.body, room.resolution.text("encounter_id"),
                    room.resolution.text("battle_kind"));
  if (has_company(game)) dialog.add_text(kFormation, UiDesign::META, UiDesign::MUTED);
  dialog.add_way_back(kPrepare, [&game] {
    game.state.draft_context_id.clear();
    game.turn_to("character");
  });
  // One press is enough: where this button is, a second one would hit the battle's fastest speed.
  dialog.add_way_on(kFight, [&game] { game.send({"ExplorationService.start_room_battle"}); })
      .set_note("confirm_while_revealing", true);
}

// The way further down, and what keeps the prince from it.
void add_descent(GameView& game, Dialog& dialog) {
  const std::string obstacle = Descent::obstacle(game.content, game.run());
  if (!obstacle.empty()) dialog.add_text(obstacle, UiDesign::BODY, UiDesign::RED);
  auto& way = dialog.add_action(
      kDescend,
      [&game] {
        game.state.room_panel_open = false;
        game.state.draft_context_id.clear();
        game.send({"ExplorationService.descend"});
      },
      obstacle.empty());
  Phase8Art::decorate_button(way, true);
}

// What can be done in a room where nothing waits.
void add_ways(GameView& game, Dialog& dialog, const Room& room) {
  const bool leads_down = (room.is_boss_beaten() || room.is_at("exit_node_id")) &&
                          !Descent::is_at_bottom(game.content, room.expedition);
  const Value supplies = StaminaSupplies::available_supplies(room.expedition);
  if (room.is_boss_beaten() && leads_down) {
    dialog.add_text(kBossBeaten);
  } else if (room.is_at("entry_node_id")) {
    dialog.add_text(room.expedition.integer("current_floor") > 1 ? kFromAbove : kEntryRoom);
  } else if (!leads_down && supplies.empty()) {
    dialog.add_text(kNothingLeft);
  }
  if (leads_down) add_descent(game, dialog);
  for (const Value& supply : supplies) {
    const Value place = game.content.get_definition("rooms", supply.as_text());
    dialog.add_card(game.name_of("rooms", supply.as_text()),
                    game.content.get_text(place.text("preview_text_id")), [&game, supply] {
                      game.send({"ExplorationService.open_stamina_supply", {supply}});
                    });
  }
  if (room.is_at("entry_node_id")) {
    dialog.add_action(kWithdraw, [&game] {
      game.state.room_panel_open = false;
      game.turn_to("withdraw");
    });
  }
  dialog.add_way_back(kBackToMap, [&game, is_boss_beaten = room.is_boss_beaten()] {
    game.state.room_panel_open = false;
    if (is_boss_beaten) {
      game.send({"ExplorationService.finish_endpoint_room"});
    } else {
      game.redraw();
    }
  });
}

}  // namespace

// The room where the prince stands: who or what is there, and what he can do.
void room_dialog(GameView& game) {
  const Room room(game);
  Dialog& dialog = open(game, room);
  if (!room.resolution.is_object() || room.is_boss_beaten()) return add_ways(game, dialog, room);
  dialog.add_speech(text_of(game, room));
  const bool is_battle = room.resolution.text("type") == "battle";
  // A rest may end in a fight, and has done some good before.
  if (room.is_authored() || is_battle) add_changes_of_answer(game, dialog);
  if (is_battle) {
    add_battle(game, dialog, room);
  } else {
    add_room_choices(game, dialog, room.resolution);
  }
}
