#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/clock.h"
#include "core/files.h"
#include "core/http.h"
#include "core/page.h"
#include "core/plugin.h"
#include "core/secure_random.h"

// All of the outside world that the game touches. Whoever fills it in keeps the parts alive.
struct Host {
  const Files* resources;  // came with the game; read only
  Files* user_files;       // the player's own: saves and preferences
  Clock* clock;
  SecureRandom* random;
  Page* page;
  Http* http;
  std::set<std::string> tags;  // what this build is for: "web", "english", "battle_lab" ...
  std::vector<std::string> arguments;
  std::map<std::string, Plugin*> plugins;  // by name; most builds have none
  std::string client_version = "";         // what players and reports call this build
  // No other world has the same one, not even a test's that stands where an earlier one stood.
  int number = latest_number++;
  static inline int latest_number = 0;
};

// The outside world of this process. A program sets it up when it starts.
Host& host();

// Tells whether the build is for something.
bool has_tag(const std::string& tag);
