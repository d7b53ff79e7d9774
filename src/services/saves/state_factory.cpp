#include "services/saves/state_factory.h"

#include "core/host.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/saves/wave2_run_state.h"
#include "services/stories/beggar_quest_rules.h"
#include "sim/rng/rng_service.h"

namespace {

// What both documents begin with. Saving fills in the rest.
Value envelope(const std::string& game_version, const char* kind) {
  return Object{{"schema_version", StateFactory::SAVE_SCHEMA_VERSION},
                {"game_version", game_version},
                {"timestamp", host().clock->utc_text()},
                {"checksum", ""},
                {"save_generation", 0},
                {"state_kind", kind}};
}

// Places the beggars of a run. One whose seed or id is unsound goes without them; saving it tells
// what is wrong.
void place_beggars(Value& run) {
  RngService rng;
  if (rng.import_state(run["rng_streams"]) != RngService::Status::kOk) return;
  const Value placed = BeggarQuestRules::initialize(run["chapter1"], run.text("run_id"), rng);
  if (!placed.flag("ok")) return;
  run.set("chapter1", placed["chapter1"]);
  run.set("rng_streams", placed["rng_after"]);
}

}  // namespace

// Places the beggars last, for they draw from the streams of the finished run.
Value StateFactory::create_run_state(const std::string& run_id, const std::string& content_version,
                                     const std::string& content_hash, const std::string& run_seed,
                                     int64_t rng_rules_version, const Value& rng_streams,
                                     const std::string& game_version, int64_t meta_time_level,
                                     const Value& meta_attribute_levels) {
  Value chapter = Chapter1State::create(meta_time_level, meta_attribute_levels);
  chapter.set("flags", "economy_seed", run_seed);
  chapter.set("flags", "time_rules_v6", true);

  Value run = envelope(game_version, "run");
  run.set("run_id", run_id);
  run.set("content_version", content_version);
  run.set("content_hash", content_hash);
  run.set("run_seed", run_seed);
  run.set("rng_rules_version", rng_rules_version);
  run.set("rng_streams", rng_streams.empty() ? RngService(run_seed).export_state() : rng_streams);
  run.set("battle_rules_version", BATTLE_RULES_VERSION);
  run.set("battle_in_progress", nullptr);
  run.set("chapter1", chapter);
  run.set("campaign", ChapterContext::create_campaign());
  run.set("chapter2", ChapterContext::create_chapter2());
  run.set("chapter3", Chapter3State::create());
  run.set("generated_results", empty_results());
  LegacyProgress::initialize(run);
  Wave2RunState::initialize(run);
  place_beggars(run);
  return run;
}

Value StateFactory::create_meta_state(const std::string& game_version) {
  Value meta = envelope(game_version, "meta");
  meta.set("permanent_state", empty_permanent_state());
  meta.set("transactions", empty_transactions());
  return meta;
}

// An archive for each kind of finished work.
Value StateFactory::empty_results() {
  return Object{{"events", Object{}},
                {"explorations", Object{}},
                {"rewards", Object{}},
                {"upgrades", Object{}},
                {"battles", Object{}}};
}

// What a profile keeps for ever, and has not got yet.
Value StateFactory::empty_permanent_state() {
  return Object{{"schema_version", 1}, {"values", Object{}}};
}

Value StateFactory::empty_transactions() {
  return Object{{"schema_version", 1}, {"applied_ids", Value::array()}, {"pending", Object{}}};
}
