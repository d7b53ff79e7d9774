#pragma once

#include <string>

#include "core/value.h"

// What a moment of the game should sound like: cues of the AudioCueCatalog and how loud they are to
// each other.
struct AudioScene {
  std::string music;  // "" for silence, as below
  std::string ambience;
  bool live = false;     // the prince is out there, where he can be in danger
  bool battle = false;   // a fight is being shown
  bool tension = false;  // this room is dangerous
  float music_scale = 1;
  float ambience_scale = 1;
  double fade = 1.6;  // seconds in which the music changes
  bool hold = false;  // everything goes on as it is; the rest means nothing then
};

// Decides what the game sounds like, from nothing but what is on the screen.
struct AudioSceneRules {
  // `shell_page` is the title's page, "" in the game itself. `model` holds the run as `document`,
  // and `chapter1` and `exploration` if the run doesn't. `battle_playing` is true until the fight
  // that is shown has come to its end. `cycle` is the profile's meta cycle.
  static AudioScene resolve(const std::string& shell_page, const Value& model, bool battle_playing,
                            const Value& cycle = {});

  // The chapter's state that belongs to a screen, and the expedition, if there is one.
  static Value chapter_of(const Value& model);
  static Value exploration_of(const Value& model);
};
