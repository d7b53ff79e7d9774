#pragma once

#include "ui_dev/game_screen/played_services.h"

// The game in the middle of a journey, for whoever wants to play its days at once: the first start
// begins one, the next ones go on with it. Nothing comes before it or after it.
class PlayedDays : public PlayedServices {
 public:
  ~PlayedDays() override { end_tasks(); }

  Task<Value> open_profile(bool session_only_confirmed) override;
  Task<Value> answer(Command command) override;
};
