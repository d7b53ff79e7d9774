#pragma once

#include <memory>
#include <string>

#include "core/task.h"
#include "core/value.h"
#include "engine/sound/sound.h"
#include "engine/tree/node.h"

// What the player has set: how loud everything is, how much moves, how fast texts appear. The
// game's screen has one of these below it and loads it first thing.
//
// The settings page works on a copy of `values`: it applies the copy after each change, so that the
// player hears and sees it, and applies `values` again if the player thinks better of it.
//
//   auto& preferences = add<GamePreferences>();
//   preferences.load_preferences();
//   GamePreferences::apply(draft);
//   const Value answer = co_await preferences.save_preferences(draft);  // {ok, error}
class GamePreferences : public Node {
 public:
  // The volumes are percentages. "text_speed" is "slow", "normal", "fast" or "instant".
  static const Value DEFAULTS;

  GamePreferences() : values(DEFAULTS) {}

  // As they were loaded or saved last, whole and valid.
  Value values;
  std::string storage_path = "game_preferences.json";
  // What was wrong with the file, for the player; empty when nothing was.
  std::string warning;
  bool saving = false;

  // Reads the file, or its backup, and applies what it says.
  void load_preferences();
  // Stores the values safely and then applies them. `error` is for the player. Where the browser
  // keeps no files, the values count for this visit although they could not be stored.
  Task<Value> save_preferences(Value input);

  // Any values with whatever is missing or impossible put right.
  static Value normalized(const Value& input);
  // Sets volumes and motion; the values in force stay as they are.
  static void apply(const Value& input);
  // How many characters of a text appear in a second; 0 shows it at once.
  static int text_characters_per_second(const Value& prefs);
  // A short tone made in memory, or a chord: what is heard where a sound's file is missing.
  static std::shared_ptr<const Sound> sound_preview(bool music = false);

 private:
  std::string store(const std::string& text) const;
};
