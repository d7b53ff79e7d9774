#pragma once

#include "console/console.h"
#include "services/saves/profile_save_service.h"

// The save services that calls work with. All three share one storage root, so that what one has
// written can be looked at through another.
template <std::derived_from<SaveService> Service>
struct KeptObject<Service> {
  static Service& get() {
    static Service saves;
    return saves;
  }
};
