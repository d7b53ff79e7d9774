#pragma once

#include "ui_dev/game_screen/played_services.h"

// The game with a journey under way, for whoever wants to play its days at once: where there is
// none, one begins by itself.
class PlayedDays : public PlayedServices {
 public:
  ~PlayedDays() override { end_tasks(); }

  Task<Value> open_profile(bool session_only_confirmed) override;

 private:
  Task<Value> set_out(Value cycle);
};
