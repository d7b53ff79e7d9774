#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/draw/picture.h"

// Pictures that somebody has of their own, as a fighter ("battle") or as one who talks
// ("portrait"). Ids are of units or of speakers.
struct CharacterVisuals {
  static constexpr const char* ROOT = "assets/art/characters/";
  static constexpr size_t CACHE_LIMIT = 48;

  // Whose portrait somebody has on a day: people sell their coats, and put on others.
  static std::string look_of(const std::string& speaker_id, int64_t day);
  // The file of a role, whether it exists or not; "" for any other role.
  static std::string path_for(const std::string& content_id, const std::string& role);
  static std::shared_ptr<Picture> texture_for(const std::string& content_id,
                                              const std::string& role);
};
