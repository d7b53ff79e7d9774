// How the game's screen goes on with people after a command.
#include <utility>

#include "core/is.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/game_screen/game_screen.h"

namespace {

Value tactics_table() {
  return Object{{"name", "战术桌"},
                {"services", Value::array()},
                {"events", Value::array()},
                {"entries", Value::array()}};
}

std::string kind_of(const GameView& game, const std::string& service_id) {
  return game.content.get_definition("services", service_id).text("service_kind");
}

// Whoever buys or sells goes on with it.
bool is_trading(const GameView& game) {
  const Value kind = kind_of(game, game.state.service_id);
  return game.state.page == "equipment_sale" ||
         (game.state.page == "service" && Is::one_of(kind, {"artifact_shop", "equipment_shop"}));
}

// Somebody at the place, by his name.
Value person_named(const GameView& game, const Value& run, const std::string& name) {
  for (const Value& object : PlayerInteractionProjection::objects(
           game.content, run["chapter1"], Value::array(), ChapterContext::domain(run))) {
    if (object.text("name") == name) return object;
  }
  return Object{};
}

}  // namespace

// Goes back to whoever the prince had to do with, and opens what he was told about.
Task<Value> GameScreen::follow(Value answer) {
  // In the evening on which a pursuer comes nobody goes on talking.
  const std::string name = answer.text("return_npc");
  const bool is_free = Chapter1State::blocking_reason(answer["document"]["chapter1"]).empty();
  if (!name.empty() && is_free && !is_trading(*this)) {
    const Value person = person_named(*this, answer["document"], name);
    const std::string root = person.text("chapter2_dialogue_root");
    if (!person.empty()) {
      state.npc = person;
      state.hire_menu = false;
      state.page = root.empty() ? "npc" : "";
    }
    if (!root.empty()) {
      answer = co_await services_->answer({"Chapter1Service.open_chapter2_dialogue", {root}});
    }
  }
  const Value action = answer["ui_action"];
  const std::string type = action.text("type");
  if (type == "service") {
    state.service_id = action.text("service_id");
    const Value kind = kind_of(*this, state.service_id);
    const bool is_table = Is::one_of(kind, {"formation", "switch_partner"});
    if (is_table) state.npc = tactics_table();
    state.page = is_table ? "npc" : "service";
  } else if (type == "entry") {
    for (const Value& entry : services_->project(answer["document"])["entries"]) {
      if (entry["entry_id"] != action["entry_id"]) continue;
      state.entry = entry;
      state.page = "entry";
    }
  } else if (type == "legacy_event") {
    state.page.clear();
    answer = co_await services_->answer({"Chapter1Service.start_side_quest", {action["event_id"]}});
  }
  co_return answer;
}
