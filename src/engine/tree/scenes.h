#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>

#include "core/log.h"
#include "core/task.h"
#include "core/wait.h"
#include "engine/tree/node.h"

// The game's scenes by their paths in the resource folder, and how each is made.
//
//   scenes().add<BattleLab>("src/lab/battle_lab");
//   if (auto scene = co_await scenes().load(path)) stage->change_scene(std::move(scene));
class Scenes {
 public:
  // Makes a scene. It may wait as often as it likes, so that animations go on meanwhile, and gives
  // nothing if the scene can't be made.
  using Maker = std::function<Task<std::unique_ptr<Node>>()>;

  void add(const std::string& path, Maker make) { makers_[path] = std::move(make); }
  template <class Scene>
  void add(const std::string& path) {
    add(path, []() -> Task<std::unique_ptr<Node>> {
      co_await next_frame();
      co_return std::make_unique<Scene>();
    });
  }

  // Gives a new scene, or nothing if there is none of that path or it can't be made.
  Task<std::unique_ptr<Node>> load(std::string path) const {
    const auto found = makers_.find(path);
    if (found == makers_.end()) {
      Log::error("There is no scene " + path);
      co_return nullptr;
    }
    co_return co_await found->second();
  }

 private:
  std::map<std::string, Maker> makers_;
};

// The scenes of this process.
inline Scenes& scenes() {
  static Scenes* const all = new Scenes;
  return *all;
}
