#include "ui_dev/ads/native_ad_status_view.h"
#include "ui_dev/ads/native_rewarded_ad_provider.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

constexpr char kTitle[] = "text_code_ui_ad_settings_dialog_2b5da333fbe0";
constexpr char kBack[] = "text_code_ui_ad_settings_dialog_d00bfe7c685c";

// What shows the platform's advertisements, if anything does.
NativeRewardedAdProvider* provider() {
  if (!PlatformAds::instance) return nullptr;
  for (const auto& child : PlatformAds::instance->children()) {
    if (auto* const found = dynamic_cast<NativeRewardedAdProvider*>(child.get())) return found;
  }
  return nullptr;
}

}  // namespace

// Tells why there are no advertisements. What was changed in the settings waits behind it.
void ad_settings_dialog(GameView& game) {
  Dialog& dialog = game.open_dialog(kTitle);
  NativeAdStatusView::build(dialog.body, provider(), [&game] { game.redraw(); });
  Control& details = *dialog.body.children().back()->as_control();
  details.visibility_changed.connect([&column = *dialog.scroll.parent_control()] {
    if (Control* const paper = column.parent_control()) Dialog::fit(*paper);
  });
  dialog.add_way_back(kBack, [&game] {
    game.state.shell_page = "settings";
    game.redraw();
  });
}
