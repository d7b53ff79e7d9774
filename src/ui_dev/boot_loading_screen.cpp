#include "ui_dev/boot_loading_screen.h"

#include <algorithm>

#include "core/host.h"
#include "engine/control/area.h"
#include "engine/control/stage.h"
#include "services/text/display_locale.h"
#include "services/text/text_tools.h"
#include "ui_dev/scenery/panorama.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_interaction_feedback.h"
#include "ui_dev/ui_motion.h"

namespace {

constexpr char kSheet[] = "assets/art/loading-v2/loading-atlas.png";
constexpr Vec2 kCanvas{1080, 1920};
constexpr float kSheetSize = 1254;   // in which the regions of the sheet are measured
constexpr double kMostSeconds = 24;  // over another scene that never draws a page
constexpr float kGrainAtRest = 0.35f;
// On long screens only the mist between the mountains and the valley gets longer.
constexpr Sides kAroundMist{0, 620, 0, 620};

constexpr Rect kVignette{{16, 144}, {866, 510}};
constexpr Rect kLuggage{{34, 144}, {800, 510}};  // the same without the room for the sparrow
constexpr Rect kSparrow{{926, 315}, {292, 243}};
constexpr Rect kCloud{{40, 826}, {720, 300}};
constexpr Rect kSand{{970, 724}, {45, 271}};
constexpr Rect kCompass{{764, 1024}, {474, 136}};
constexpr Rect kGrain{{974, 729}, {37, 53}};

// Chooses between the two forms of a text. The screen stands before the catalogs are read.
const char* in_language(const char* english, const char* chinese) {
  return DisplayLocale::is_english() ? english : chinese;
}

std::shared_ptr<Picture> cut_out(const std::shared_ptr<Picture>& sheet, const Rect& region) {
  if (!sheet) return nullptr;
  const Vec2 scale = sheet->size() / kSheetSize;
  return std::make_shared<Picture>(sheet, Rect{region.position * scale, region.size * scale});
}

void put(Control& control, const Rect& place) {
  control.pin({}, {place.position.x, place.position.y, place.end().x, place.end().y});
}

}  // namespace

// Lies above everything, and goes on in every pause.
BootLoadingScreen::BootLoadingScreen() : Layer(90) {
  set_name("BootLoading");
  set_never_paused(true);
}

// Shows the scene at once, with the text that the game is being prepared.
void BootLoadingScreen::ready() {
  sheet_ = Picture::load_whole(kSheet);
  first_scene_ = root()->scene();
  parchment_ = &add<PictureView>(Picture::load_whole("assets/art/loading-v2/parchment-journey.png"),
                                 Vec2{}, Fit::kStretch);
  parchment_->set_kept(kAroundMist).set_name("Parchment");
  parchment_->cover();
  parchment_->set_hits(Hits::kStop).set_clips(true);
  wide_parchment_ = &parchment_->add<PictureView>(nullptr, Vec2{}, Fit::kCover).cover();
  wide_parchment_->set_seen_part(0.25f);  // which spares the sun
  scene_ = &parchment_->add<Area>().set_name("IllustrationLayers").set_size(kCanvas);
  build_scene();
  show_progress();
  parchment_->resized.connect([this] { lay_out(); });
  reduced_motion_ = UiMotion::reduced_motion;
  start_motion();
  set_working(true);
}

std::shared_ptr<Picture> BootLoadingScreen::luggage() {
  struct Kept {
    std::shared_ptr<Picture> picture = cut_out(Picture::load(kSheet), kLuggage);
  };
  return TextTools::catalog<Kept>().picture;
}

PictureView& BootLoadingScreen::add_piece(const char* name, const Rect& region, const Rect& place) {
  auto& view =
      scene_->add<PictureView>(cut_out(sheet_, region), Vec2{}, Fit::kStretch).set_name(name);
  put(view, place);
  return view;
}

// Sets the scene, from the back to the front.
void BootLoadingScreen::build_scene() {
  clouds_ = {&add_piece("Cloud", kCloud, {{-70, 180}, {415, 173}}),
             &add_piece("Cloud", kCloud, {{845, 410}, {360, 150}}).set_mirrored(true)};
  add_piece("Vignette", kVignette, {{225, 605}, {630, 371}});
  bird_ = &add_piece("Sparrow", kSparrow, {{710, 797}, {108, 90}}).set_pivot({37, 81});
  sand_ = &add_piece("Sand", kSand, {{541, 773}, {9, 54}});
  compass_ = &add_piece("Compass", kCompass, {{365, 1105}, {350, 100}});
  status_ = &scene_->add<Label>().set_name("LoadingStatus").set_wraps(true);
  status_->set_font(UiDesign::FONT())
      .set_color(Color::hex(0x574737))
      .set_text_align(Align::kCenter, Align::kCenter);
  for (int i = 0; i < 5; ++i) {
    const Vec2 place{487 + 24 * static_cast<float>(i), 1230};
    grains_.push_back(&add_piece("Grain", kGrain, {place, {9, 13}}).set_opacity(kGrainAtRest));
  }
}

// Shows the map that was drawn for the window's shape. The browser's page has fetched only one of
// the two, which then has to do for both.
void BootLoadingScreen::choose_map() {
  const bool is_wide = Panorama::is_wide(parchment_->size());
  if (is_wide && !wide_parchment_->shown()) {
    wide_parchment_->show(Picture::load_whole("assets/art/loading-v2/parchment-journey-wide.png"));
  }
  wide_parchment_->set_visible(is_wide || !parchment_->shown());
}

// Fits the scene into the middle of the parchment, which fills the window.
void BootLoadingScreen::lay_out() {
  choose_map();
  const Vec2 zooms = parchment_->size() / kCanvas;
  const float zoom = std::min(zooms.x, zooms.y);
  scene_->set_scale({zoom, zoom}).set_position((parchment_->size() - kCanvas * zoom) / 2);
}

void BootLoadingScreen::set_status(const std::string& message) {
  if (status_) status_->set_text(message);
}

void BootLoadingScreen::show_progress() {
  put(*status_, {{120, 987}, {840, 126}});
  status_->set_font_size(DisplayLocale::is_english() ? 40 : 44);
  set_status(in_language("Preparing your journey…", "正在准备旅程……"));
}

void BootLoadingScreen::show_waiting(bool shown) {
  compass_->set_visible(shown);
  for (PictureView* const grain : grains_) grain->set_visible(shown);
}

// Has everything move that moves: the sparrow breathes, clouds drift, sand runs, grains light up.
void BootLoadingScreen::start_motion() {
  stop_motion();
  if (reduced_motion_ || failed_ || finishing_) return;
  motion_.push_back(bird_->animate()
                        .to(kScale, {1, 1.025f}, 1.6, ease::sine_in_out)
                        .to(kScale, {1, 1}, 1.6, ease::sine_in_out)
                        .forever());
  for (PictureView* const cloud : clouds_) {
    motion_.push_back(cloud->animate()
                          .to(kShift, {26, 0}, 7, ease::sine_in_out)
                          .to(kShift, {}, 7, ease::sine_in_out)
                          .forever());
  }
  motion_.push_back(sand_->animate().to(kShift, {0, 8}, 0.7).to(kShift, {}, 0).forever());
  Animation waiting = compass_->animate();
  for (PictureView* const grain : grains_) {
    waiting.on(*grain).to(kOpacity, 1, 0.12).to(kOpacity, kGrainAtRest, 0.22);
  }
  motion_.push_back(waiting.rest(0.25).forever());
}

// Ends all motion, with every piece back in its place.
void BootLoadingScreen::stop_motion() {
  for (Animation& animation : std::exchange(motion_, {})) animation.stop();
  if (!scene_) return;
  bird_->set_scale({1, 1});
  for (PictureView* const cloud : clouds_) cloud->set_shift({});
  sand_->set_shift({});
  for (PictureView* const grain : grains_) grain->set_opacity(kGrainAtRest);
}

// Follows the wish for less motion, and gives way to a scene that never asked for it.
void BootLoadingScreen::frame(double seconds) {
  elapsed_ += seconds;
  if (reduced_motion_ != UiMotion::reduced_motion) {
    reduced_motion_ = UiMotion::reduced_motion;
    start_motion();
  }
  const Node* const scene = root()->scene();
  if (elapsed_ > kMostSeconds && scene && !(first_scene_ == scene)) finish();
}

void BootLoadingScreen::show_error(const std::string& message, std::function<void()> retry) {
  if (finishing_) return;
  failed_ = true;
  set_working(false);
  stop_motion();
  status_->set_font_size(34);
  put(*status_, {{100, 984}, {880, 210}});
  set_status(message);
  show_waiting(false);
  retry_ = std::move(retry);
  if (!retry_button_) {
    retry_button_ = &scene_->add<Button>("", 36).set_name("RetryLoading");
    retry_button_->set_theme(UiDesign::make_theme()).on_press([this] { press_retry(); });
    put(*retry_button_, {{345, 1210}, {390, 104}});
    UiInteractionFeedback::bind(*retry_button_);
  }
  retry_button_->set_text(in_language("Retry", "重试")).set_disabled(false).show();
}

// Goes back to loading, and tries again what failed.
void BootLoadingScreen::press_retry() {
  if (finishing_ || !failed_) return;
  const std::function<void()> retry = std::exchange(retry_, {});
  failed_ = false;
  retry_button_->hide();
  show_progress();
  show_waiting(true);
  elapsed_ = 0;
  reduced_motion_ = UiMotion::reduced_motion;
  set_working(true);
  start_motion();
  if (retry) retry();
}

// Lets the player through at once, and fades away.
void BootLoadingScreen::finish() {
  if (std::exchange(finishing_, true)) return;
  host().page->evaluate("start.fetchLetters()");
  set_working(false);
  stop_motion();
  parchment_->set_hits(Hits::kIgnore);
  if (retry_button_) {
    retry_button_->set_disabled(true).set_hits(Hits::kIgnore).set_focusable(false);
  }
  if (UiMotion::reduced_motion) {
    free();
  } else {
    parchment_->animate().to(kOpacity, 0, 0.18).then([this] { free(); });
  }
}
