/*
 * Makes runs for a test profile and starts them there. `new_run` builds a run, which a caller can
 * alter before `begin` writes it and enters it in the profile's cycle. The run is written before
 * the meta that names it, so if that first write fails, the stored meta stays as it was.
 */
#include "services/test_entries/staged_profile.h"

#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/commands/meta_cycle_service.h"
#include "services/documents/chapter_context.h"
#include "services/profile/run_activation.h"
#include "services/saves/state_factory.h"

bool StagedProfile::is_at(const SaveService& saves, const std::string& folder) {
  return saves.storage_root == MetaCycleService::profile_root(folder, 1);
}

// Any other lifecycle counts as taken, also the "terminal_choices" that `begin` sets.
bool StagedProfile::is_free(const Value& meta) {
  return meta["cycle"].text("lifecycle") == "meta_ready";
}

Value StagedProfile::new_run(const ContentDB& content, const Value& meta, const std::string& name) {
  const Value cycle = meta["cycle"];
  Value run = StateFactory::create_run_state(RunActivation::new_run_id(cycle, name),
                                             content.get_content_version(),
                                             content.get_content_hash(), kSeed, 1);
  run.set_all({{"campaign", ChapterContext::create_campaign("campaign")},
               {"profile_id", cycle["profile_id"]},
               {"meta_snapshot", cycle["levels"]},
               {"difficulty", 1}});
  return run;
}

Task<Value> StagedProfile::write_run(const SaveService& saves, Value run) {
  SaveService plain(saves.storage_root);  // the profile's own store takes only the run it plays
  co_return co_await plain.save("run", run);
}

Task<Value> StagedProfile::begin(SaveService& saves, Value meta, Value run) {
  const Value written = co_await write_run(saves, run);
  if (!written.flag("ok")) co_return written;
  Value cycle = meta["cycle"];
  RunActivation::play(cycle, run.text("run_id"));
  // A run that is already over goes straight to its final choices, and the cycle keeps the whole
  // run for them.
  if (run.has("phase7_terminal")) {
    cycle.set("lifecycle", "terminal_choices");
    cycle.set("terminal_run", run);
  }
  cycle.set("revision", cycle.integer("revision") + 1);
  meta.set("cycle", cycle);
  const Value saved = co_await saves.save("meta", meta);
  // The store itself finds out that a chapter's last battle was lost.
  if (saved.flag("ok") && BattleReviveRules::is_defeat(run)) {
    // By now the saved meta names this run, so the profile's own store can take it, which it
    // couldn't before.
    co_return co_await saves.save("run", run);
  }
  co_return saved;
}

Value StagedProfile::healed(const ContentDB& content, Value chapter) {
  // The build's rule goes first because the health is filled up to the `max_hp` of the chapter it
  // returns. If it fails, the chapter's old `max_hp` is used.
  const Value built = RuntimeBuildResolver::apply_equipment_health_rule(content, chapter);
  if (built.flag("ok")) chapter = built["chapter1"];
  chapter.set("prince", "current_hp", chapter["prince"]["max_hp"]);
  return chapter;
}
