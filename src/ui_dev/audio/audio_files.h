#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/value.h"
#include "engine/sound/sound.h"
#include "engine/tree/node.h"
#include "engine/tree/signal.h"

struct HttpAnswer;

// Where the sounds come from. The browser version is loaded without any, so that nobody waits for
// them. They are fetched while the game runs, as soon as no picture is on its way: all the short
// ones, so that each is heard the first time, and then the long ones that somebody has asked for,
// the latest first. What is muted is not fetched.
class AudioFiles : public Node {
 public:
  static constexpr char audio_root[] = "assets/audio/";
  static constexpr size_t MAX_REQUESTS = 3;
  static constexpr size_t MAX_FILE_BYTES = 4 * 1024 * 1024;

  AudioFiles();
  ~AudioFiles() override;

  // The sound below the audio folder, or nothing where it is missing or still on its way.
  std::shared_ptr<const Sound> load(const std::string& path);

  Signal<std::string> arrived;  // a path for which there was nothing before

 protected:
  void ready() override;
  void frame(double seconds) override;

 private:
  struct Download;

  void give_up();
  std::string take_next();
  void begin(const std::string& path);
  void complete(const std::string& path, HttpAnswer answer);

  Value addresses_;                 // of the sounds that are not in the package, by their paths
  std::deque<std::string> wanted_;  // the next one first, none on its way
  std::vector<std::unique_ptr<Download>> downloads_;
  std::map<std::string, std::shared_ptr<const Sound>> here_;  // those that were fetched
  double rests_until_ = 0;
};
