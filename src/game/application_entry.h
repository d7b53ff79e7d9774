#pragma once

#include <string>

#include "core/task.h"
#include "engine/tree/node.h"

class BootLoadingScreen;

// The first scene. It puts the boot screen over everything, starts what lives as long as the
// program, and gives way to the scene that it loads.
class ApplicationEntry : public Node {
 protected:
  void ready() override;

 private:
  Task<> start_up();
  Task<bool> restore_cloud_save();
  Task<> _load_game_scene(std::string path);
  void show_load_error(const std::string& path);

  Weak<BootLoadingScreen> _loader;
};
