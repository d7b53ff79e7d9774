/*
 * Builds a run that stands at the start of the second chapter and writes it into a profile set
 * apart for it. `install` checks the switch and the profile first, then the map, then loads the
 * meta document, and writes last. `fixture` gets no save service, so the third chapter's entry can
 * take its run and build on it.
 */
#include "services/test_entries/chapter2_test_entry.h"

#include <algorithm>

#include "core/host.h"
#include "services/test_entries/staged_profile.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNotAvailable[] = "text_code_service_chapter2_test_entry_e74c6dfd6f85";
constexpr char kNoChapter[] = "text_code_service_chapter2_test_entry_b3d07a1c58e4";

constexpr char kRelay[] = "map_ch2_relay";

}  // namespace

bool Chapter2TestEntry::enabled() {
  return has_tag("debug") && std::ranges::count(host().arguments, "--chapter2-test") > 0;
}

Value Chapter2TestEntry::fixture(const ContentDB& content, const Value& meta,
                                 const std::string& run_name) {
  Value run = StagedProfile::new_run(content, meta, run_name);
  Value chapter = run["chapter1"];
  // The chapters begin seven days apart, on days 1, 8 and 15. Current time equals the maximum, so
  // nothing of the day is spent.
  chapter.set_all(
      {{"day", 8}, {"location_id", kRelay}, {"gold", 250}, {"time_max", 32}, {"time_current", 32}});
  chapter.change("prince", [](Value& prince) {
    prince.set_all(
        {{"level", 6}, {"might", 10}, {"willpower", 10}, {"constitution", 8}, {"dexterity", 8}});
  });
  chapter.set("flags", "test_only", true);
  chapter.set("flags", "first_guild_arrival_done", true);
  for (const char* const partner : {"unit_ch1_partner_hearn", "unit_ch1_partner_ailin"}) {
    chapter.set("party", "recruited_partners", partner, "recruited", true);
  }
  chapter.set("party", "active_partner_id", "unit_ch1_partner_hearn");
  run.set("campaign", "active_chapter", 2);
  // Comes after level and attributes are set, so that the healing works from the finished prince.
  run.set("chapter1", StagedProfile::healed(content, chapter));
  run.set("battle_rules_version", 4);
  run.set("chapter2", "fortress", "unlocked", true);
  return run;
}

Task<Value> Chapter2TestEntry::install(SaveService& saves, const ContentDB& content) {
  if (!enabled() || !StagedProfile::is_at(saves, ROOT)) {
    co_return refusal("test_entry_unavailable", kNotAvailable);
  }
  if (content.get_definition("maps", kRelay).empty()) {
    co_return refusal("chapter_missing", kNoChapter);
  }
  const Value meta = co_await saves.load("meta");
  if (!meta.flag("ok")) co_return meta;
  // A run already there is left alone and still counts as success, so opening the game again
  // doesn't overwrite it.
  if (!StagedProfile::is_free(meta["document"])) co_return Object{{"ok", true}};
  co_return co_await StagedProfile::begin(saves, meta["document"],
                                          fixture(content, meta["document"]));
}
