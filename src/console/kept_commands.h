#pragma once

#include <concepts>

#include "console/kept_content.h"
#include "console/kept_saves.h"
#include "services/commands/run_commands.h"

// The services through which the player changes his run, saving as they do in the game.
template <std::derived_from<RunCommands> Service>
struct KeptObject<Service> {
  static Service& get() {
    static Service service(&KeptObject<ProfileSaveService>::get(), &KeptObject<ContentDB>::get());
    return service;
  }
};
