#pragma once

#include <string>

#include "services/content/content_db.h"

// Who and what the player can turn to. People are known by the name that the screen shows.
struct PlayerInteractionProjection {
  // Who offers a service, unless the content binds it to somebody.
  static std::string npc_for_service(const std::string& service_id, const ContentDB& content);
};
