#include "ui_dev/game_screen/daily_chat.h"

#include "core/json.h"
#include "services/world/daily_chatter.h"
#include "ui_dev/game_screen/game_view.h"

namespace {

constexpr char kBack[] = "text_code_ui_daily_chat_f692fc50d7bd";

Value topic_of(const GameView& game, const ChatPartner& partner) {
  const Value chapter = game.chapter();
  return DailyChatter::topic(game.run().text("run_id"), chapter.integer("day", 1), partner.actor_id,
                             chapter.text("location_id"));
}

// An answer stays open only here and today.
std::string key_of(const GameView& game, const ChatPartner& partner, const Value& topic) {
  const Value chapter = game.chapter();
  return Json::write(Value::array({game.run()["run_id"], chapter.integer("day", 1),
                                   chapter["location_id"], partner.actor_id, partner.route})) +
         "/" + topic.text("id");
}

}  // namespace

bool ChatPartner::show_answer(GameView& game) const {
  std::string& open = game.state.open_chat;
  if (open.empty()) return false;
  const Value topic = topic_of(game, *this);
  if (topic.empty() || open != key_of(game, *this, topic)) {
    open.clear();
    return false;
  }
  Dialog& dialog = game.open_person(speaker_id, name);
  dialog.add_speech(topic.text("answer"));
  dialog.add_way_back(kBack, [&game] {
    game.state.open_chat.clear();
    game.redraw();
  });
  return true;
}

void ChatPartner::add_question(GameView& game, Dialog& dialog) const {
  const Value topic = topic_of(game, *this);
  if (topic.empty()) return;
  dialog.add_option("talk", topic.text("question"), "", [&game, key = key_of(game, *this, topic)] {
    game.state.open_chat = key;
    game.redraw();
  });
}
