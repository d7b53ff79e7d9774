#include "services/saves/testing/played.h"

#include "core/json.h"
#include "services/battles/battle_records.h"
#include "services/battles/battle_revive_rules.h"
#include "services/campaign/chapter_context.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/campaign/meta_cycle_rules.h"
#include "services/saves/state_factory.h"
#include "sim/rng/rng_service.h"

namespace played {

Value run_on_day(int64_t day) {
  Value run = StateFactory::create_run_state(kRunId, "sample-1", std::string(64, 'c'), kRunSeed, 1);
  const int64_t chapter = (day + 6) / 7;
  Value campaign = ChapterContext::create_campaign("campaign");
  campaign.set("active_chapter", chapter);
  if (chapter == 3) campaign.set("available_through_day", 21);
  campaign.set("chapter2_complete", chapter == 3);
  run.set("campaign", campaign);
  run.set("chapter1", "day", day);
  run.set("chapter1", "location_id", ChapterContext::base_location(run["chapter1"]));
  run.set("cycle_number", 1);
  run.set("cycle_difficulty", CycleProgressionRules::difficulty_profile(1));
  return run;
}

Value with_battle(Value run, const std::string& battle_id, const std::string& encounter_id,
                  const std::string& result) {
  const Value stream = Xoshiro128SS().snapshot();
  const auto fighter = [](const char* id, const char* definition) {
    return Object{{"instance_id", id},
                  {"definition_id", definition},
                  {"stats", Object{{"max_hp", 80}, {"hp", 12}}},
                  {"initial", Object{{"hp", 12}, {"statuses", Object{}}}}};
  };
  const Value team = Value::array({fighter("player_prince_001", "unit_ch1_prince"),
                                   fighter("player_partner_001", "unit_ch1_partner_hearn")});
  Value input = Object{{"battle_id", battle_id},
                       {"battle_rules_version", run["battle_rules_version"]},
                       {"event_format_version", 1},
                       {"run_seed", run["run_seed"]},
                       {"rng_rules_version", 1},
                       {"encounter_id", encounter_id},
                       {"battle_rng_start", stream},
                       {"teams", Object{{"player", team}}},
                       {"units", team}};
  input.set("input_hash", BattleRecords::_input_hash(input));
  Value record = BattleRecords::_make_prepared_record(input, run);
  if (!result.empty()) {
    const Value response = Object{{"events", Value::array({Object{{"type", "battle_end"}}})},
                                  {"final_state", Object{{"teams", Object{{"player", team}}}}},
                                  {"result", Object{{"code", result}}},
                                  {"battle_rng_end", stream}};
    record = BattleRecords::_make_resolved_record(record, response)["record"];
  }
  run.set("battle_in_progress", record);
  return run;
}

Value with_pursuer(const std::string& result, int64_t day) {
  const std::string battle_id = std::string("battle/") + kRunId + "/pursuer";
  Value run = run_on_day(day);
  if (day == 7) {
    run.set("chapter1", "day7_pursuer_state", "battle");
    run.set("chapter1", "day7_pursuer_battle_id", battle_id);
  } else {
    const char* const domain = day == 14 ? "chapter2" : "chapter3";
    run.set(domain, "pursuer", Object{{"state", "battle"}, {"battle_id", battle_id}});
    run.set("chapter1", "flags", "chapter3_action_lock", day == 21);
  }
  return with_battle(run, battle_id, BattleReviveRules::encounter_of(day), result);
}

Value profile_of(const Value& run) {
  Value growth = Object{};
  for (const std::string_view direction : MetaCycleRules::DIRECTIONS) growth.set(direction, 0);
  Value cycle = Object{{"version", 1},
                       {"profile_id", std::string("profile-") + kRunSeed},
                       {"revision", 3},
                       {"balance", 120},
                       {"levels", growth},
                       {"investments", growth},
                       {"investment_repair", Value::array()},
                       {"lifecycle", "active_run"},
                       {"active_run_id", run["run_id"]},
                       {"run_count", 1},
                       {"difficulty", 1},
                       {"unlocked_difficulties", Value::array({1})}};
  for (const char* record : {"start_draft", "terminal_run", "settlement", "settlements",
                             "operations", "ad_requests", "ad_rights"}) {
    cycle.set(record, Object{});
  }
  CycleProgressionRules::normalize(cycle);
  Value meta = StateFactory::create_meta_state();
  meta.set("cycle", cycle);
  return meta;
}

}  // namespace played
