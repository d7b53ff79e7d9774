#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/control/button.h"
#include "engine/control/label.h"
#include "engine/control/layer.h"
#include "engine/control/picture_view.h"

class Area;

// Lies over everything from the first frame until the first page of the game is there: a map on
// parchment with a small scene, a line of text, and after a failure a button to try again. It
// outlives the change of scene. A screen that has drawn its page ends it by
// UiMotion::finish_boot().
class BootLoadingScreen : public Layer {
 public:
  BootLoadingScreen();

  void set_status(const std::string& message);
  // Tells that the game is being prepared.
  void show_progress();
  // Shows what went wrong. The player's press on the button shows the scene again and calls
  // `retry`.
  void show_error(const std::string& message, std::function<void()> retry);
  void finish();

  // What the prince carries, as it stands in the small scene.
  static std::shared_ptr<Picture> luggage();

 protected:
  void ready() override;
  void frame(double seconds) override;
  void left() override { stop_motion(); }

 private:
  PictureView& add_piece(const char* name, const Rect& region, const Rect& place);
  void build_scene();
  void choose_map();
  void lay_out();
  void show_waiting(bool shown);
  void start_motion();
  void stop_motion();
  void press_retry();

  std::shared_ptr<Picture> sheet_;
  PictureView* parchment_ = nullptr;
  PictureView* wide_parchment_ = nullptr;  // lies over the upright one
  Area* scene_ = nullptr;
  Label* status_ = nullptr;
  PictureView* bird_ = nullptr;
  std::vector<PictureView*> clouds_;
  PictureView* sand_ = nullptr;
  PictureView* compass_ = nullptr;
  std::vector<PictureView*> grains_;
  Button* retry_button_ = nullptr;
  std::function<void()> retry_;
  std::vector<Animation> motion_;
  Weak<Node> first_scene_;  // the one that loads the others
  double elapsed_ = 0;
  bool finishing_ = false;
  bool failed_ = false;
  bool reduced_motion_ = false;
};
