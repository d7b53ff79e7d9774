#pragma once

#include <array>
#include <string>
#include <string_view>

#include "engine/sound/mixer.h"

// Everything that the game can sound like, by names that say when it is heard. Nobody else names a
// sound's file.
struct AudioCueCatalog {
  enum class Kind { kMusic, kAmbience, kDanger, kSfx };

  struct Cue {
    std::string_view id;
    std::string_view path;  // below the audio folder
    Bus bus;
    bool loop;
    float gain_db;
    Kind kind;
  };

  // Several cues share a file and are told apart by how loud they are.
  static const std::array<Cue, 34> CUES;

  // Nothing if there is no such cue.
  static const Cue* find(std::string_view id);
  // How loud a cue is, in decibels.
  static float gain_of(std::string_view id, float otherwise) {
    const Cue* const cue = find(id);
    return cue ? cue->gain_db : otherwise;
  }
  // Where an older package has the cue's file, without its extension; "" for most.
  static std::string_view legacy(std::string_view id) {
    return id == "journey" ? "music/journey_ch1" : "";
  }
};
