#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>

#include "core/task.h"
#include "engine/sound/sound.h"
#include "engine/tree/node.h"
#include "engine/tree/signal.h"

// Where the sounds come from. The browser version is loaded without any, so that nobody waits for
// them: they are fetched while the game runs, a few at once, first what was asked for last.
class AudioFiles : public Node {
 public:
  static constexpr char audio_root[] = "assets/audio/";
  static constexpr size_t MAX_REQUESTS = 3;
  static constexpr size_t MAX_FILE_BYTES = 4 * 1024 * 1024;

  // The sound below the audio folder, or nothing where it is missing or still on its way.
  std::shared_ptr<const Sound> load(const std::string& path);

  Signal<std::string> arrived;  // a path for which there was nothing before

 protected:
  void ready() override;

 private:
  Task<> fetch();

  std::deque<std::string> wanted_;                            // the next one first, none on its way
  std::map<std::string, std::shared_ptr<const Sound>> here_;  // those that were fetched
};
