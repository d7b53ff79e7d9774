#include "services/test_entries/chapter2_test_entry.h"

#include <algorithm>

#include "core/host.h"
#include "services/documents/chapter_context.h"
#include "services/profile/run_activation.h"
#include "services/saves/state_factory.h"
#include "services/test_entries/staged_profile.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNotAvailable[] = "text_code_service_chapter2_test_entry_e74c6dfd6f85";

}  // namespace

bool Chapter2TestEntry::enabled() {
  return has_tag("debug") && std::ranges::count(host().arguments, "--chapter2-test") > 0;
}

Value Chapter2TestEntry::fixture(const ContentDB& content, const Value& meta,
                                 const std::string& run_name) {
  const std::string run_id = RunActivation::new_run_id(meta["cycle"], run_name);
  Value run = StateFactory::create_run_state(run_id, content.get_content_version(),
                                             content.get_content_hash(), StagedProfile::kSeed, 1);
  Value campaign = ChapterContext::create_campaign("campaign");
  campaign.set("active_chapter", 2);
  Value chapter = run["chapter1"];
  chapter.set_all({{"day", 8},
                   {"location_id", "map_ch2_relay"},
                   {"gold", 250},
                   {"time_max", 32},
                   {"time_current", 32}});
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
  run.set_all({{"campaign", campaign},
               {"chapter1", StagedProfile::healed(content, chapter)},
               {"battle_rules_version", 4},
               {"profile_id", meta["cycle"]["profile_id"]},
               {"meta_snapshot", meta["cycle"]["levels"]},
               {"difficulty", 1}});
  run.set("chapter2", "fortress", "unlocked", true);
  return run;
}

Task<Value> Chapter2TestEntry::install(SaveService& saves, const ContentDB& content) {
  if (!enabled() || !StagedProfile::is_at(saves, ROOT)) {
    co_return refusal("test_entry_unavailable", kNotAvailable);
  }
  const Value meta = co_await saves.load("meta");
  if (!meta.flag("ok")) co_return meta;
  if (!StagedProfile::is_free(meta["document"])) co_return Object{{"ok", true}};
  co_return co_await StagedProfile::begin(saves, meta["document"],
                                          fixture(content, meta["document"]));
}
