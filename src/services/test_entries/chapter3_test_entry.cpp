/*
 * Turns the second chapter's staged run into one at the start of the third, and writes it into a
 * profile of its own. `fixture` raises the prince, adds the third chapter's state and lets
 * FeatureUiTestFixture change the outcome last. `install` makes its checks before it loads
 * anything, then either hands over to the hidden room observer or begins the run in a free
 * profile.
 */
#include "services/test_entries/chapter3_test_entry.h"

#include <algorithm>

#include "core/host.h"
#include "services/campaign/chapter3_state.h"
#include "services/content/balance_settings.h"
#include "services/test_entries/chapter2_test_entry.h"
#include "services/test_entries/feature_ui_test_fixture.h"
#include "services/test_entries/hidden_room_observation_fixture.h"
#include "services/test_entries/staged_profile.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNotAvailable[] = "text_code_service_chapter3_test_entry_12a5754a1de5";
constexpr char kNoChapter[] = "text_code_service_chapter3_test_entry_381a199654e1";

constexpr char kHideout[] = "map_ch3_hideout";
constexpr int64_t kLevel = 10;

}  // namespace

bool Chapter3TestEntry::enabled() {
  return has_tag("debug") &&
         (std::ranges::count(host().arguments, "--chapter3-test") > 0 || enabled_on_page());
}

bool Chapter3TestEntry::enabled_on_page() {
  // The order matters: `page` is followed only once the web tag is known to be there.
  return has_tag("debug") && has_tag("web") && host().page->query_parameter("chapter3-test") == "1";
}

Value Chapter3TestEntry::fixture(const ContentDB& content, const Value& meta) {
  // Whatever isn't set again below stays as the second chapter's fixture left it, such as the
  // recruited partners and the unlocked fortress.
  Value run = Chapter2TestEntry::fixture(content, meta, ROOT);
  run.change("campaign", [](Value& campaign) {
    campaign.set_all(
        {{"active_chapter", 3}, {"available_through_day", 21}, {"chapter2_complete", true}});
  });
  const int64_t levels =
      std::max<int64_t>(1, BalanceSettings::read().integer("levels_per_time_point", 1));
  // Each full `levels` gained above level 1 add one point of time, and the division rounds down:
  // at level 10 that is 30 + 9 / 1 = 39, or 30 + 9 / 2 = 34. The lower bound of 1 above keeps the
  // divisor from being zero.
  const int64_t time = 30 + (kLevel - 1) / levels;
  Value chapter = run["chapter1"];
  chapter.set_all({{"day", 15},
                   {"location_id", kHideout},
                   {"gold", 400},
                   {"time_max", time},
                   {"time_current", time}});
  chapter.change("prince", [](Value& prince) {
    prince.set("level", kLevel);
    for (const char* const attribute : {"might", "willpower", "constitution", "dexterity"}) {
      prince.set(attribute, 14);
    }
  });
  run.set("chapter1", StagedProfile::healed(content, chapter));
  run.set("chapter3", Chapter3State::create());
  run.set("chapter3", "forge", "unlocked", true);
  run.set("battle_rules_version", 5);
  // Has to be the last change, as the moments staged there replace parts of what is set above.
  FeatureUiTestFixture::apply(content, run);
  return run;
}

Task<Value> Chapter3TestEntry::install(DailyCheckpointSaveService& saves,
                                       const ContentDB& content) {
  if (!enabled() || !StagedProfile::is_at(saves, ROOT)) {
    co_return refusal("test_entry_unavailable", kNotAvailable);
  }
  if (content.get_definition("maps", kHideout).empty()) {
    co_return refusal("chapter_missing", kNoChapter);
  }
  const Value loaded = co_await saves.load("meta");
  if (!loaded.flag("ok")) co_return loaded;
  const Value meta = loaded["document"];
  // Asked before the profile is tested for being free, because the observer's second and third
  // steps go on with a run that is already there.
  if (HiddenRoomObservationFixture::requested_step() > 0) {
    co_return co_await HiddenRoomObservationFixture::install(saves, content, meta);
  }
  if (!StagedProfile::is_free(meta)) co_return Object{{"ok", true}};
  co_return co_await StagedProfile::begin(saves, meta, fixture(content, meta));
}
