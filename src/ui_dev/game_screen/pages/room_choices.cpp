#include <algorithm>

#include "core/is.h"
#include "services/content/content_db.h"
#include "services/descriptions/answer_outlook.h"
#include "services/documents/chapter_context.h"
#include "services/exploration/room_actions.h"
#include "services/rooms/special_room_exchange.h"
#include "services/rooms/special_room_rewards.h"
#include "services/text/player_text.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/offer_words.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/inventory/equipment_detail.h"

namespace {

constexpr char kBattle[] = "text_code_ui_room_choices_d3a7696850e0";
constexpr char kBuy[] = "text_code_ui_room_choices_6721684e8787";
constexpr char kLayDown[] = "text_code_ui_room_choices_lay_down";
constexpr char kNothingForIt[] = "text_code_ui_room_choices_nothing_for_it";
constexpr char kPurse[] = "text_code_ui_room_choices_purse";
constexpr char kLeave[] = "text_code_ui_room_choices_7345ed45ce93";

void choose(GameView& game, const Value& option) {
  game.state.room_panel_open = false;
  game.send({"ExplorationService.choose_room_option", {option["id"]}});
}

// What a thing does that the prince would get, under its name.
std::string about_gift(const GameView& game, const Value& gift) {
  const std::string kind = gift.text("kind");
  const std::string id = gift.text("id");
  if (kind == "equipment") {
    const Value piece =
        Object{{"definition_id", id}, {"special_enhancement", gift.integer("special_enhancement")}};
    return "\n" + EquipmentDetail::of(game.content, id, piece).name + "\n" +
           OfferWords::about(game, kind, id, 1, piece);
  }
  const char* const category = kind == "artifact"                        ? "artifacts"
                               : kind == "endpoint" || kind == "passive" ? "upgrades"
                                                                         : "";
  if (!*category) return "";
  return "\n" + PlayerText::resolve(game.name_of(category, id)) + "\n" +
         OfferWords::about(game, category, id);
}

// What is known of the special room where the prince stands.
Value room_of(const GameView& game) {
  const Value expedition = game.expedition();
  return expedition["special_rooms"]["rooms"][expedition.text("current_room_instance_id")];
}

// What the things do that an offering or a trade brings: the room only calls them by their names.
std::string about_gifts(const GameView& game, const Value& option) {
  const std::string action = option.text("action");
  if (action.starts_with("trade_")) return about_gift(game, option["reward"]);
  const Value room = room_of(game);
  if (action == "sacrifice") {
    return about_gift(game, SpecialRoomRewards::for_sacrifice(room, option.integer("amount")));
  }
  if (action != "merchant") return "";
  return about_gift(game, room["rewards"]["merchant_equipment"]) +
         about_gift(game, room["rewards"]["merchant_equipment_2"]);
}

// Whoever takes gold down here takes only what the prince has brought along.
void add_purse(const GameView& game, Dialog& dialog, const Value& options) {
  const int64_t found = game.expedition()["pending_loot"].integer("gold");
  const bool takes_gold = std::ranges::any_of(options, [](const Value& option) {
    return option.integer("gold_cost") > 0 ||
           Is::one_of(option["action"], {"buy", "well_add", "sacrifice"});
  });
  if (found == 0 || !takes_gold) return;
  dialog.add_text(TextFormat::fill(PlayerText::text(kPurse), {game.chapter()["gold"], found}),
                  UiDesign::META, UiDesign::GOLD);
}

// A line for whoever has less gold than a well or an altar asks for. A shelf says so by itself.
std::string lack_of_gold(const GameView& game, const Value& option) {
  if (!Is::one_of(option["action"], {"well_add", "sacrifice"})) return "";
  const std::string shortage = PlaceWords::shortage(game, Object{{"gold_cost", option["amount"]}});
  return shortage.empty() ? "" : "\n" + shortage;
}

// The same for whoever has too little to lay on the scales: the page of that trade would be empty.
std::string lack_of_things(const GameView& game, const Value& option) {
  const std::string& mode = option.text("value");
  const bool is_in_vain =
      option["action"] == "mode" && !mode.empty() &&
      !SpecialRoomExchange::can_begin(game.content, game.chapter(), room_of(game), mode);
  return is_in_vain ? PlayerText::text(kNothingForIt) : "";
}

// What a special room offers: goods as tiles, two by two, and whatever else can be done there.
void add_offers(GameView& game, Dialog& dialog, const Value& options) {
  Grid* goods = nullptr;
  for (const Value& option : options) {
    const auto take = [&game, option] { choose(game, option); };
    const std::string label = option.text("label");
    const std::string gifts = about_gifts(game, option);
    const std::string lack = lack_of_things(game, option);
    const std::string detail = option.text("detail") + gifts + lack_of_gold(game, option) + lack;
    const bool is_open = option.flag("enabled", true) && lack.empty();
    const std::string category = option.text("item_category");
    if (category.empty()) {
      dialog.add_card(label, detail, take, is_open);
      goods = nullptr;
      continue;
    }
    if (!goods) goods = &ContentTile::add_grid(dialog.body);
    // Goods on a shelf are only called by their name, and so is what the prince could give away.
    const std::string item = option.text("item_id");
    const bool is_named = label == game.name_of(category, item);
    const std::string press = !is_named ? label : option["action"] == "buy" ? kBuy : kLayDown;
    ContentTile tile{category, item, detail, is_open ? press : "", take};
    tile.instance = option["item_instance"];
    tile.is_his = !Is::one_of(option["action"], {"buy", "reward"});
    if (is_named || !gifts.empty()) tile.price = option.text("detail");
    tile.add_to(game, *goods);
  }
}

// The answer behind an option of a talk in a room; empty where it can't be given now.
Value answer_of(const GameView& game, const Value& resolution, const Value& option) {
  const Value node = Chapter2WorldDialogueRuntime::find_node(game.content, game.chapter(),
                                                             resolution.text("dialogue_node_id"));
  for (const Value& choice : node["choices"]) {
    if (choice["choice_id"] == option["id"] &&
        Chapter2WorldDialogueRuntime::conditions_match(game.content, choice["conditions"],
                                                       game.chapter(),
                                                       ChapterContext::domain(game.run()))) {
      return choice;
    }
  }
  return Object{};
}

std::string detail_of(const GameView& game, const Value& option, const std::string& outlook) {
  Value details = Value::array();
  const std::string check = PlaceWords::check(option);
  if (!check.empty()) details.push(check);
  if (!option.text("battle_encounter_id").empty()) details.push(PlayerText::text(kBattle));
  const std::string costs = PlaceWords::costs(option);
  if (!costs.empty()) details.push(costs);
  std::string detail = PlaceWords::with_outlook(details, outlook);
  for (const std::string& warning :
       {PlaceWords::last_time(game, option), PlaceWords::shortage(game, option)}) {
    if (!warning.empty()) detail += "\n" + warning;
  }
  return detail;
}

}  // namespace

// What the prince can do about what he has found in a room.
void add_room_choices(GameView& game, Dialog& dialog, const Value& resolution) {
  Value options = Value::array();
  for (const Value& option : resolution["options"]) {
    if (!option.has("search_profile")) options.push(option);
  }
  add_purse(game, dialog, options);
  if (resolution.flag("special_room")) return add_offers(game, dialog, options);
  const bool is_talk = resolution.flag("chapter2_dialogue");
  Value offered = Value::array();
  Value details = Value::array();
  for (const Value& option : options) {
    const Value answer = is_talk ? answer_of(game, resolution, option) : option;
    if (answer.empty()) continue;
    std::string outlook = is_talk ? AnswerOutlook::of_talk(game.content, game.run(), answer)
                                  : AnswerOutlook::of_room(game.content, game.chapter(), option);
    if (outlook.empty()) {
      outlook = AnswerOutlook::of_later(game.content, game.run(), answer, options);
    }
    offered.push(option);
    details.push(detail_of(game, option, outlook));
  }
  AnswerOutlook::fill_gaps(details);
  for (size_t i = 0; i < details.size(); ++i) {
    const Value option = offered[i];
    dialog.add_card(
        game.content.get_text(option.text("text_id")), details[i].as_text(),
        [&game, option] { choose(game, option); },
        option.integer("time_cost") <= game.chapter().integer("time_current") &&
            option.integer("gold_cost") <= game.chapter().integer("gold"));
  }
  if (RoomActions::is_stuck(game.content, game.run())) {
    dialog.add_option("leave", kLeave, "", [&game] {
      choose(game, Object{{"id", RoomActions::LEAVE}});
    });
  }
}
