#include <algorithm>

#include "core/is.h"
#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/rooms/dialogue_data.h"
#include "services/text/player_text.h"
#include "services/world/journey_guide.h"
#include "services/world/location_service.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using button_texts::kBack;

constexpr char kCost[] = "text_code_ui_service_dialog_829944cddd12";
constexpr char kHeals[] = "text_code_ui_service_dialog_e6ca2cf78ecb";
constexpr char kPays[] = "text_code_ui_service_dialog_15e0a9d62329";
constexpr char kGrows[] = "text_code_ui_service_dialog_grows";
constexpr char kTeaches[] = "text_code_ui_service_dialog_teaches";
constexpr char kUnhurt[] = "text_code_ui_service_dialog_5de437785413";
constexpr char kReplaces[] = "text_code_ui_service_dialog_aa9ea52fcebb";
constexpr char kOneLesson[] = "text_service_one_lesson_a_day";
constexpr char kOncePerDay[] = "text_service_once_a_day";
constexpr char kDiscount[] = "text_service_hire_discount";
constexpr char kTakesPlace[] = "text_service_takes_hirelings_place";
constexpr char kAgree[] = "text_code_ui_service_dialog_f867f3417859";

// What the prince would have of it, as far as that is certain: gold, health, a better attribute or
// a skill.
std::string gain_of(const GameView& game, const Value& service) {
  const std::string kind = service.text("service_kind");
  if (const int64_t pay = service.integer("reward_gold"); pay > 0) {
    return TextFormat::fill(PlayerText::text(kPays), {pay});
  }
  if (kind == "skill_training") {
    const std::string skill = game.name_of("skills", service.text("learn_skill_id"));
    return TextFormat::fill(PlayerText::text(kTeaches), {PlayerText::resolve(skill)});
  }
  if (!service["random_attribute_pool"].empty()) {
    return TextFormat::fill(PlayerText::text(kGrows), {service["attribute_gain"]});
  }
  if (kind == "attribute_training") {
    return JourneyGuide::training_preview(game.content, game.chapter(),
                                          service.text("training_attribute"));
  }
  if (kind == "hire") return hire_discount(game);
  if (kind != "rest" && kind != "healing" && kind != "meal") return "";
  const Value prince = game.chapter()["prince"];
  const int64_t most = prince.integer("max_hp");
  const int64_t healed = std::min(most - prince.integer("current_hp"),
                                  most * service.integer("prince_heal_bp") / 10000);
  return healed == 0 ? PlayerText::text(kUnhurt)
                     : TextFormat::fill(PlayerText::text(kHeals), {healed});
}

// Whoever can't pay may still look at these.
bool can_be_looked_at(const std::string& kind) {
  return Is::one_of(kind,
                    {"skill_training", "artifact_shop", "equipment_shop", "crystal_purification"});
}

// What can be done with a crystal.
void add_options(GameView& game, Dialog& dialog, const Value& service, bool is_open) {
  for (const Value& option : service["options"]) {
    const Value gate = LocationService::option_availability(game.chapter(), option);
    dialog.add_action(
        game.content.get_text(option.text("text_id")),
        [&game, service, id = option["id"]] {
          use_service(game, service.text("id"), id.as_text());
        },
        is_open && gate.flag("enabled"));
    if (!gate.flag("enabled")) {
      dialog.add_text(gate.text("reason"), UiDesign::META, UiDesign::MUTED);
    }
  }
}

}  // namespace

// Something that a place offers: what it is, what it costs and what stands in the way.
void service_dialog(GameView& game) {
  const std::string id = game.state.service_id;
  const Value service = game.content.get_definition("services", id);
  const std::string kind = service.text("service_kind");
  const Value gate = LocationService::availability(game.content, game.chapter(), id,
                                                   ChapterContext::domain(game.run()));
  const bool is_open = gate.flag("enabled");
  const std::string speaker = DialogueData::binding(game.content, id);
  Dialog& dialog =
      speaker.empty() ? game.open_dialog(game.name_of("services", id)) : game.open_person(speaker);
  dialog.add_speech(
      TextFormat::fill_named(game.content.get_text(service.text("description_text_id")),
                             Object{{"gold_cost", gate["gold_cost"]},
                                    {"time_cost", gate["time_cost"]},
                                    {"missing_gold", gate["gold_shortfall"]},
                                    {"missing_time", gate["time_shortfall"]}}));
  if (kind == "artifact_shop") return add_artifact_shop(game, dialog, gate);
  if (kind == "equipment_shop") return add_equipment_shop(game, dialog, gate);

  const std::string cost = service_cost(game, gate);
  if (!cost.empty()) dialog.add_text(cost, UiDesign::META, UiDesign::GOLD);
  if (kind == "skill_training") {  // a press on it tells what it would do in his hands
    ContentTile{"skills", service.text("learn_skill_id")}.add_to(
        game, ContentTile::add_grid(dialog.body));
  } else if (const std::string gain = gain_of(game, service); !gain.empty()) {
    dialog.add_text(gain, UiDesign::META, UiDesign::GREEN);
  }
  const Value hired = game.chapter()["party"]["hireling"];
  if (kind == "hire" && hired.is_object() && hired["unit_id"] != service["hire_unit_id"]) {
    dialog.add_text(kReplaces, UiDesign::META, UiDesign::GOLD);
  }
  if (!is_open)
    dialog.add_text(PlaceWords::present_reasons(gate["reasons"]), UiDesign::META, UiDesign::RED);
  dialog.add_way_back(kBack, [&game] { back_to_person(game); });
  if (kind == "crystal_purification") {
    add_options(game, dialog, service, is_open);
  } else {
    dialog.add_way_on(
        kAgree, [&game, id] { use_service(game, id); }, is_open);
  }
}

std::string service_cost(const GameView& game, const Value& gate) {
  if (gate.integer("gold_cost") == 0 || PlaceWords::takes_last_time(game, gate)) {
    return PlaceWords::costs(game, gate);
  }
  return TextFormat::fill(PlayerText::text(kCost), {gate["time_cost"], gate["gold_cost"]});
}

std::string hire_discount(const GameView& game) {
  const int64_t discount = game.chapter()["flags"].integer("next_hire_discount");
  return discount > 0 ? TextFormat::fill(PlayerText::text(kDiscount), {discount}) : "";
}

std::string who_goes_home(const GameView& game) {
  const Value hireling = game.chapter()["party"]["hireling"];
  if (hireling.integer("current_hp") <= 0) return "";
  const std::string name = PlayerText::resolve(game.name_of("units", hireling.text("unit_id")));
  return TextFormat::fill(PlayerText::resolve(PlayerText::text(kTakesPlace)), {name});
}

std::string limit_of(const Value& service, const Value& gate) {
  if (service.integer("usage_limit") != 1 || !gate.flag("enabled")) return "";
  const bool is_lesson = service["service_kind"] == "attribute_training";
  return PlayerText::text(is_lesson ? kOneLesson : kOncePerDay);
}

ServiceOffer service_offer(const GameView& game, const std::string& service_id) {
  const Value service = game.content.get_definition("services", service_id);
  const Value gate = LocationService::availability(game.content, game.chapter(), service_id,
                                                   ChapterContext::domain(game.run()));
  const std::string closed = PlaceWords::present_reasons(gate["reasons"]);
  const bool is_open = closed.empty() || (can_be_looked_at(service.text("service_kind")) &&
                                          PlaceWords::lasting_reasons(gate["reasons"]).empty());
  const bool is_hire = service["service_kind"] == "hire";
  const bool is_hired = gate["reasons"].contains("same_hireling");
  Value lines = Value::array();
  for (const std::string& line :
       {is_hire ? use_of_hireling(game, service) : "", is_hired ? "" : service_cost(game, gate),
        gain_of(game, service), is_hire && !is_hired ? who_goes_home(game) : "",
        limit_of(service, gate), closed}) {
    if (!line.empty()) lines.push(line);
  }
  return {TextFormat::joined(lines, "\n"), is_open};
}

// Has a service do its work, or one of the things that it can do.
void use_service(GameView& game, const std::string& service_id, const std::string& option_id) {
  game.state.service_id = service_id;
  game.send({"Chapter1Service.use_service", {service_id, option_id}});
}

// Goes from a service back to whoever offers it.
void back_to_person(GameView& game) {
  game.state.hire_menu = false;
  const std::string root = game.state.npc.text("chapter2_dialogue_root");
  if (root.empty()) {
    game.turn_to(game.state.npc.empty() ? "" : "npc");
  } else {
    game.state.page.clear();
    game.send({"Chapter1Service.open_chapter2_dialogue", {root}});
  }
}
