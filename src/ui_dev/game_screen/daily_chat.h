#pragma once

#include <string>

class Dialog;
class GameView;

// Somebody with whom the prince can have a word about nothing in particular, once a day.
struct ChatPartner {
  std::string actor_id;
  std::string speaker_id;  // whose portrait is shown
  std::string name;
  std::string route;  // the place in the talk at which he is asked

  // Shows what he has answered, if he was asked.
  bool show_answer(GameView& game) const;
  // Adds the question of the day, if he has a topic.
  void add_question(GameView& game, Dialog& dialog) const;
};
