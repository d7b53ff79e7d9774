/*
 * Mutes the master bus while either flag is set; call it after changing one.
 */
#include "ui_dev/settings/platform_ads.h"

#include "engine/sound/mixer.h"

void PlatformAds::apply_audio_policy() {
  mixer().set_muted(Bus::kMaster, preference_muted || platform_muted);
}
