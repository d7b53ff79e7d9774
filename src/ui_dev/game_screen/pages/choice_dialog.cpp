/*
 * Shows the one decision that blocks the game and turns the player's answer into a command.
 * choice_dialog takes the blocking choice from the world's level-up or else from the expedition,
 * and its type picks the page. Lists of upgrades, artifacts or loot go through Candidates, which
 * makes a tile per candidate and ties a ready command to it; supplies, boons and contracts have
 * pages of their own. Nothing here changes the profile directly: each answer leaves through
 * game.send, and its service name and arguments have to fit the type of choice.
 */
#include <algorithm>

#include "engine/control/stage.h"
#include "services/content/content_db.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/stamina_supplies.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/demon_room_atmosphere.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using button_texts::kChoose;
using button_texts::kLeave;

constexpr char kTitle[] = "text_code_ui_choice_dialog_3004b1d1b9ae";
constexpr char kNextLevel[] = "text_code_ui_choice_dialog_22f0d196df1f";
constexpr char kUnknown[] = "text_code_ui_choice_dialog_e95094a286a4";

constexpr char kLevelUp[] = "text_code_ui_choice_dialog_a51047b4039d";
constexpr char kEndpoint[] = "text_code_ui_choice_dialog_c72bd8388d82";
constexpr char kHidden[] = "text_code_ui_choice_dialog_7e7829605ca9";
constexpr char kArtifacts[] = "text_code_ui_choice_dialog_6c4449e492ef";
constexpr char kCarried[] = "text_code_ui_choice_dialog_f2befb229e4d";

constexpr char kExhausted[] = "text_code_ui_choice_dialog_23a3ffa2870e";
constexpr char kBeaten[] = "text_code_ui_choice_dialog_9b8fef5f2b52";
constexpr char kKeep[] = "text_code_ui_choice_dialog_9462b4066d99";

constexpr char kStronger[] = "text_code_ui_choice_dialog_2e4c8d20c301";
constexpr char kStrongerText[] = "text_code_ui_choice_dialog_6acd8dae2ee9";
constexpr char kUnderstood[] = "text_code_ui_choice_dialog_de32e20193ad";

constexpr char kBoon[] = "text_code_ui_choice_dialog_716716987c2e";
constexpr char kTake[] = "text_code_ui_choice_dialog_52251aeea31a";
constexpr char kRest[] = "text_code_ui_choice_dialog_2b92dd349cda";
constexpr char kRestDetail[] = "text_code_ui_choice_dialog_cf0ac32c612c";

constexpr char kContract[] = "text_code_ui_choice_dialog_contract";
constexpr char kOffer[] = "text_code_ui_choice_dialog_fe34861065c2";
constexpr char kPrice[] = "text_code_ui_choice_dialog_0f57a55f265d";
constexpr char kSign[] = "text_code_ui_choice_dialog_c2cd6d78203c";

constexpr char kFull[] = "text_code_ui_choice_dialog_449bbecddc00";
constexpr char kTooDear[] = "text_code_ui_choice_dialog_7c0d782ecb31";
constexpr char kWalkOn[] = "text_code_ui_choice_dialog_34e166fcaf7c";

// Shows what can be chosen, and sends a command with the one that was.
class Candidates {
 public:
  // Holds references to the game and the dialog, so it is meant for the time of building only. The
  // tiles don't refer back to it.
  Candidates(GameView& game, Dialog& dialog, const Value& choice)
      : game_(game), dialog_(dialog), choice_(choice) {}

  // Upgrades are offered at the level that they would have.
  void add_upgrades(bool adds_level, const char* action,
                    const std::function<Command(const Value& id)>& command) {
    auto& grid = ContentTile::add_choices(dialog_.body);
    const Value known = game_.chapter()["prince"]["upgrade_levels"];
    for (const Value& id : choice_["candidate_ids"]) {
      // With adds_level, an upgrade known at level 2 is offered as level 3. Without it the offer
      // is level 1, whatever is known already.
      const int64_t level = adds_level ? known.integer(id.as_text()) + 1 : 1;
      ContentTile tile{"upgrades", id.as_text(),
                       TextFormat::fill(PlayerText::text(kNextLevel), {level}), action};
      tile.level = level;
      // The command is made now, one for each id, and not at the press.
      add(tile, grid, command(id));
    }
  }
  void add_artifacts(const std::function<Command(const Value& id)>& command) {
    auto& grid = ContentTile::add_choices(dialog_.body);
    for (const Value& id : choice_["candidate_ids"]) {
      add({"artifacts", id.as_text(), kCarried, kChoose}, grid, command(id));
    }
  }
  // Pieces of equipment from the loot, by their instance.
  void add_loot(const std::function<Command(const Value& id)>& command) {
    auto& grid = ContentTile::add_choices(dialog_.body);
    // The candidates are ids of instances, while a tile needs the definition for its looks. Each
    // id is therefore searched for in the pending loot; one that isn't there gets no tile.
    for (const Value& id : choice_["candidate_ids"]) {
      for (const Value& piece : game_.expedition()["pending_loot"]["equipment_instances"]) {
        if (piece["instance_id"] != id) continue;
        ContentTile tile{"equipment", piece.text("definition_id"), "", kKeep};
        // Gives the tile this very piece, since two pieces of the same definition can differ.
        tile.instance = piece;
        add(tile, grid, command(id));
      }
    }
  }

 private:
  void add(ContentTile tile, Control& grid, const Command& command) {
    // Copies the command and takes the game itself instead of this object: add_contract uses a
    // temporary Candidates that is gone long before a press.
    tile.action = [&game = game_, command] { game.send(command); };
    tile.add_to(game_, grid);
  }

  GameView& game_;
  Dialog& dialog_;
  const Value choice_;
};

// Something in the room that gives new strength, for a price.
void add_supply(GameView& game, Dialog& dialog, const Value& choice) {
  const Value room = game.content.get_definition("rooms", choice.text("room_id"));
  // Only the first option of the room is offered.
  const Value option = room["options"][0];
  const Value chapter = game.chapter();
  const Value stamina = game.expedition()["stamina"];
  const std::string kind = room.text("stamina_kind");
  const std::string picture =
      Phase8Art::stamina_scene_file(kind, StaminaRules::definition_id(game.expedition()));
  dialog.add_text(game.name_of("rooms", choice.text("room_id")), UiDesign::BODY, UiDesign::GOLD);
  // A kind of supply without a picture for this place goes without the scene.
  if (!picture.empty()) {
    dialog.body.add(Phase8Art::picture(picture, {0, 300}, Fit::kCover)).set_name("SupplyScene");
  }
  dialog.add_speech(game.content.get_text(room.text("description_text_id")));

  // Only a vendor turns away a prince with full stamina, as with 10 of 10; other kinds can be
  // taken all the same.
  const bool is_full = kind == "vendor" && stamina.integer("current") >= stamina.integer("maximum");
  // Both prices have to be met, and having just enough will do: 30 gold pays a cost of 30.
  const bool can_pay = chapter.integer("time_current") >= option.integer("time_cost") &&
                       chapter.integer("gold") >= option.integer("gold_cost");
  const std::string costs = PlaceWords::costs(option);
  // The line break belongs to the costs, so a free option doesn't begin with an empty line.
  std::string detail =
      (costs.empty() ? "" : costs + "\n") + StaminaSupplies::option_summary(option);
  const std::string warning = PlaceWords::last_time(game, option);
  if (!warning.empty()) detail += "\n" + warning;
  // Full stamina is named before a lack of money, if both hold.
  if (is_full || !can_pay) detail += "\n" + PlayerText::text(is_full ? kFull : kTooDear);
  // Taking and walking on send the same command and differ only in the flag. Refusing has to be
  // sent too, because the choice blocks everything until it is answered.
  const auto answer = [&game, id = choice["choice_id"]](bool accept) {
    game.send({"ExplorationService.choose_stamina_supply", {id, accept}});
  };
  dialog.add_card(
      game.content.get_text(option.text("text_id")), detail, [answer] { answer(true); },
      can_pay && !is_full);
  dialog.add_way_back(kWalkOn, [answer] { answer(false); });
}

void add_boon(GameView& game, Dialog& dialog, const Value& choice) {
  // The service is told a word, "equipment" or "healing", and not the id of the piece.
  const auto take = [&game](const char* option) {
    game.send({"ExplorationService.choose_survivor_boon", {option}});
  };
  dialog.add_text(kBoon);
  ContentTile{"equipment", choice["equipment_instance"].text("definition_id"), "", kTake,
              [take] { take("equipment"); }}
      .add_to(game, ContentTile::add_grid(dialog.body));
  dialog.add_card(kRest, kRestDetail, [take] { take("healing"); });
}

// Lays the contract before the demon, who sits in the dark above it.
void stage_contract(const GameView& game, Dialog& dialog) {
  constexpr float kMostHeight = 1060;
  Control& place = *dialog.panel.parent_control();
  // Inserted at the index of the panel's holder, which puts the demon's room before the holder
  // among the children and so behind the contract. The holder has to be a direct child of
  // game.dialogs for the index to fit.
  game.dialogs.insert(place.index(), std::make_unique<DemonRoomAtmosphere>());
  place.pin({0, 0.43f, 1, 1}, {0, 0, 0, -24});
  // A little over half of the stage, up to a limit: 1000 high gives 550, while 2000 would give
  // 1100 and is held at 1060.
  dialog.panel.set_min_height(std::min(kMostHeight, game.dialogs.stage()->size().y * 0.55f));
  dialog.keeps_height = true;
}

void add_contract(GameView& game, Dialog& dialog, const Value& choice) {
  stage_contract(game, dialog);
  // Signing and leaving share this command; "leave" stands where the id of the upgrade would be.
  const auto answer = [id = choice["choice_id"]](const Value& upgrade) {
    return Command{"ExplorationService.choose_demon_contract", {id, upgrade}};
  };
  dialog.add_speech(kOffer);
  dialog.add_text(TextFormat::fill(PlayerText::text(kPrice), {choice["max_hp_cost"]}),
                  UiDesign::META, UiDesign::RED);
  Candidates(game, dialog, choice).add_upgrades(false, kSign, answer);
  dialog.add_way_back(kLeave, [&game, answer] { game.send(answer("leave")); })
      .set_note("confirm_while_revealing", false);
}

}  // namespace

// A decision that everything else waits for.
void choice_dialog(GameView& game) {
  const Value growth = game.chapter()["world_level_up"];
  // A level-up in the world goes before anything that waits in the expedition.
  const Value choice = (growth.is_object() ? growth : game.expedition())["blocking_choice"];
  const std::string type = choice.text("type");
  const Value choice_id = choice["choice_id"];
  if (choice.text("reason") == "stamina_exhausted") {
    // The fade is told apart by the id of the feedback draft, or by that of the choice if there is
    // no draft.
    const Value draft = game.chapter()["interaction_feedback"]["draft"];
    fade_stamina_return(game, draft.text_or("id", choice_id.as_text()));
  }
  Dialog& dialog = game.open_dialog(type == "demon_contract" ? kContract : kTitle);
  Candidates candidates(game, dialog, choice);
  const auto hint = [&](const char* text) { dialog.add_text(text, 34, UiDesign::MUTED); };
  if (type == "level_up") {
    dialog.add_moment("scene-new-level.png");
    hint(kLevelUp);
    // Levels can be gained on an expedition or outside it, and a different service handles each;
    // the argument is the same.
    const char* const command = game.in_expedition() ? "ExplorationService.choose_level_up"
                                                     : "Chapter1Service.choose_world_level_up";
    candidates.add_upgrades(true, kChoose, [=](const Value& id) { return Command{command, {id}}; });
    add_better_upgrades(game, dialog, game.run());
  } else if (type == "endpoint_passive") {
    hint(kEndpoint);
    candidates.add_upgrades(false, kChoose, [](const Value& id) {
      return Command{"ExplorationService.choose_endpoint_passive", {id}};
    });
  } else if (type == "hidden_passive") {
    hint(kHidden);
    // Offered at the next level, like a level-up, and unlike the endpoint passive above. This
    // command also needs the id of the choice before that of the upgrade.
    candidates.add_upgrades(true, kChoose, [=](const Value& id) {
      return Command{"ExplorationService.choose_hidden_passive", {choice_id, id}};
    });
  } else if (type == "artifact_end") {
    hint(kArtifacts);
    candidates.add_artifacts([=](const Value& id) {
      return Command{"ExplorationService.choose_endpoint_artifact", {choice_id, id}};
    });
  } else if (type == "desperate_satchel") {
    // The same rescue of one piece follows exhaustion or a defeat, and only the words differ.
    dialog.add_speech(choice.text("reason") == "stamina_exhausted" ? kExhausted : kBeaten);
    candidates.add_loot([](const Value& id) {
      return Command{"ExplorationService.choose_desperate_satchel", {id}};
    });
  } else if (type == "strength_warning") {
    // Nothing to choose here, but the warning blocks like the others until it is acknowledged.
    dialog.add_text(kStronger, 48, UiDesign::RED);
    dialog.add_text(choice.text_or("message", kStrongerText));
    dialog.add_way_on(kUnderstood,
                      [&game] { game.send({"ExplorationService.acknowledge_strength_warning"}); });
  } else if (type == "stamina_supply") {
    add_supply(game, dialog, choice);
  } else if (type == "survivor_boon") {
    add_boon(game, dialog, choice);
  } else if (type == "demon_contract") {
    add_contract(game, dialog, choice);
  } else {
    // A type that isn't known here gets a message and no way to answer it, so a new type needs its
    // own branch above.
    dialog.add_text(kUnknown, UiDesign::BODY, UiDesign::RED);
  }
}
