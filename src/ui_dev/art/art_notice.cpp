#include "ui_dev/art/art_notice.h"

#include "services/text/player_text.h"
#include "ui_dev/ui_design.h"

ArtNotice::ArtNotice() : Layer(1000) {
  auto& slip = add<Panel>(UiDesign::box(UiDesign::PANEL, UiDesign::LINE, 1, 16));
  slip.set_theme(UiDesign::make_theme()).pin({1, 0, 1, 0}, {-654, 18, -194, 18});
  auto& column = slip.add<Column>(12);
  message_ = &column.add(UiDesign::text("", 30));
  retry_ = &column.add<Button>(PlayerText::resolve("重新加载"), 30);
  retry_->set_min_height(80).set_focusable(false).on_press([this] { retried.emit(); });
  slip_ = &slip;
}

void ArtNotice::tell(bool failed) {
  message_->set_text(PlayerText::resolve(failed ? "部分画面暂时无法加载。" : "正在加载画面……"));
  retry_->set_visible(failed);
  slip_->show();
}
