#include "ui_dev/art/art_notice.h"

#include "services/text/player_text.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr char kLoading[] = "text_code_ui_art_notice_loading";
constexpr char kFailed[] = "text_code_ui_art_notice_failed";
constexpr char kRetry[] = "text_code_ui_art_notice_retry";

}  // namespace

ArtNotice::ArtNotice() : Layer(1000) {
  auto& slip = add<Panel>(UiDesign::box(UiDesign::PANEL, UiDesign::LINE, 1, 16));
  slip.set_theme(UiDesign::make_theme()).pin({1, 0, 1, 0}, {-654, 18, -194, 18});
  auto& column = slip.add<Column>(12);
  message_ = &column.add(UiDesign::text("", 30));
  retry_ = &column.add<Button>(PlayerText::resolve(kRetry), 30);
  retry_->set_min_height(80).set_focusable(false).on_press([this] { retried.emit(); });
  slip_ = &slip;
}

void ArtNotice::tell(bool failed) {
  message_->set_text(PlayerText::resolve(failed ? kFailed : kLoading));
  retry_->set_visible(failed);
  slip_->show();
}
