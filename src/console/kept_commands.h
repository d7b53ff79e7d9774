#pragma once

#include <concepts>

#include "console/kept_content.h"
#include "console/kept_saves.h"

// The services through which the player changes his run and his profile, saving as they do in the
// game.
template <std::constructible_from<SaveService*, const ContentDB*> Service>
struct KeptObject<Service> {
  static Service& get() {
    static Service service(&KeptObject<ProfileSaveService>::get(), &KeptObject<ContentDB>::get());
    return service;
  }
};
