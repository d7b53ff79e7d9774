#pragma once

#include <deque>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/value.h"
#include "engine/draw/picture.h"
#include "engine/tree/node.h"

class ArtNotice;
struct HttpAnswer;

// Gives the game's pictures by their paths. Most large ones are no part of the browser version's
// package: they are fetched when somebody first shows them. Whoever asks gets the picture at once,
// in its final size; until its image has come it shows nothing.
//
//   column.add<PictureView>(ArtStream::texture("assets/art/phase8/menu-background.png"));
//
// A picture is one object for as long as anybody shows it. The node fetches, tells the player when
// that takes long or fails, and tells the page in `artPending` how much is still missing.
class ArtStream : public Node {
 public:
  static constexpr size_t MAX_REQUESTS = 3;
  static constexpr double REQUEST_TIMEOUT_SECONDS = 45;
  static constexpr double NOTICE_DELAY_SECONDS = 0.7;
  static constexpr size_t RESIDENT_LIMIT = 12;
  static constexpr size_t MAX_FILE_BYTES = 16 * 1024 * 1024;

  ArtStream();
  ~ArtStream() override;

  // Whether this build fetches pictures at all.
  static bool enabled();
  static bool exists(const std::string& path);
  // Whether pictures are on their way.
  static bool is_busy();
  // The picture, or nothing if the game has none of that name.
  static std::shared_ptr<Picture> texture(const std::string& path);

  inline static ArtStream* instance = nullptr;

 protected:
  void entered() override;
  void left() override;
  void frame(double seconds) override;

 private:
  struct Sources;
  struct Download;

  static Sources& sources();
  static std::shared_ptr<Picture> cut_out(const std::string& path, const Value& entry);
  static std::shared_ptr<Picture> streamed(const std::string& path, const Value& entry);
  static std::string show(Picture& picture, const std::string& file, const Value& entry);
  static void schedule(const std::string& path);

  void enqueue(const std::string& path);
  void pump();
  void begin(const std::string& path, std::shared_ptr<Picture> picture);
  void complete(const std::string& path, const HttpAnswer& answer);
  void retry();
  void refresh();
  void refresh_notice();

  std::deque<std::string> queue_;
  std::vector<std::unique_ptr<Download>> downloads_;
  std::vector<std::string> failed_;
  std::set<std::string> distrusted_;  // what failed, and may lie broken in the browser's cache
  double busy_since_ = -1;
  int published_ = -1;
  Weak<ArtNotice> notice_;
};
