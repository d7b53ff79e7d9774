#include "services/saves/testing/played.h"

#include <tuple>

#include "services/battles/battle_records.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/cycle_endings.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/exploration_state.h"
#include "services/documents/fighters.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/documents/stamina_rules.h"
#include "services/floors/floor_graph_generator.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/special_room_rules.h"
#include "services/saves/state_factory.h"
#include "sim/rng/rng_service.h"

namespace played {

namespace {

// What runs have had since a version: a field of the chapter, or of one of its parts.
struct Addition {
  int64_t schema_version;
  const char* part;
  const char* field;
};
constexpr Addition kAdditions[] = {{18, "", "intro_seen"},
                                   {19, "", "dry_rations"},
                                   {19, "exploration", "stamina"},
                                   {20, "exploration", "hidden_room"},
                                   {21, "exploration", "special_room_schedule"},
                                   {22, "exploration", "special_rooms"},
                                   {22, "flags", "special_disguise_count"},
                                   {23, "exploration", "exit_points"},
                                   {23, "exploration", "expedition_skills"},
                                   {23, "exploration", "boss_floor_preview"},
                                   {24, "flags", "dungeon_stamina_intro_seen"},
                                   {24, "flags", "guild_fee_notice_seen"}};

// Makes a floor as an expedition asks for it.
Value generate_floor(const ContentDB& content, RngService& rng, const Value& exploration,
                     int64_t floor) {
  const Value request = Object{{"exploration_id", exploration["exploration_id"]},
                               {"exploration_type", exploration["exploration_type"]},
                               {"dungeon_id", StaminaRules::definition_id(exploration)},
                               {"floor_index", floor},
                               {"strength_stage", 0},
                               {"preboss_elite_count", 0},
                               {"generation_strategy_version", 3},
                               {"extra_reward_source", SpecialRoomRules::extra_source(exploration)},
                               {"exit_point_chance", floor < 6 ? 1.0 : 0.0}};
  return FloorGraphGenerator::generate(content, rng, request)["graph"];
}

// What a floor offers as ways out, as the expedition keeps it.
Value exits_of(const Value& exploration) {
  Value exits = ExplorationState::no_exits();
  exits.set("installed", true);
  exits.set("floor", exploration["current_floor"]);
  for (const auto& [id, node] : exploration["current_floor_graph"]["nodes"].members()) {
    if (node.text("room_kind") != "exit_point") continue;
    Value point = node["exit_point"];
    point.set("node_id", id);
    exits.push("points", point);
  }
  return exits;
}

// Lets the prince stand at the entry of a new floor.
void enter_floor(const ContentDB& content, RngService& rng, Value& exploration, int64_t floor) {
  exploration.set("current_floor", floor);
  exploration.set("status", "active");
  std::ignore = SpecialRoomRules::ensure_floor(content, rng, exploration);
  const Value preview = exploration["boss_floor_preview"]["graph"];
  const Value graph =
      floor == 6 && !preview.empty() ? preview : generate_floor(content, rng, exploration, floor);
  const Value entry = graph["entry_node_id"];
  exploration.set("current_floor_graph", graph);
  exploration.set("current_floor_graph", "nodes", entry.as_text(), "status", "safe");
  exploration.set("entry_node_id", entry);
  exploration.set("exit_node_id", graph["exit_node_id"]);
  exploration.set("current_room_instance_id", entry);
  for (const char* ids : {"discovered_node_ids", "cleared_node_ids", "resolved_node_ids"}) {
    exploration.set(ids, Value::array({entry}));
  }
  exploration.set("stamina", "initialized", true);
  exploration.set("stamina", "maximum", 16);
  exploration.set("stamina", "current", 16 - floor);
  exploration.set("stamina", "floor", floor);
  exploration.set("hidden_room", "initialized", true);
  exploration.set("hidden_room", "floor", floor);
  exploration.set("exit_points", exits_of(exploration));
  if (floor == 4 && exploration.text("exploration_type") == "dungeon") {
    exploration.set("boss_floor_preview",
                    Object{{"floor", 6}, {"graph", generate_floor(content, rng, exploration, 6)}});
  }
}

// What the history keeps of a floor that lies behind him.
Value leave_floor(const Value& exploration) {
  return Object{{"floor", exploration["current_floor"]},
                {"graph_hash", exploration["current_floor_graph"]["graph_hash"]},
                {"graph_snapshot", exploration["current_floor_graph"]},
                {"discovered_node_ids", exploration["discovered_node_ids"]},
                {"resolved_node_ids", exploration["resolved_node_ids"]},
                {"cleared_node_ids", exploration["cleared_node_ids"]},
                {"movement_history", Value::array()},
                {"special_room_schedule_snapshot", SpecialRoomRules::current_record(exploration)}};
}

}  // namespace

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
  const Value team = Value::array({fighter(Fighters::kPrince, "unit_ch1_prince"),
                                   fighter(Fighters::kPartner, "unit_ch1_partner_hearn")});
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

Value finished_campaign(int64_t cycle_number) {
  Value run = with_pursuer("victory", 21);
  const Value battle = run["battle_in_progress"];
  const Value reward = Object{{"kind", "gold"}, {"amount", 80}, {"source_code", "CH3_FINAL_GOLD"}};
  run.set("battle_in_progress", nullptr);
  run.set("chapter3", "pursuer", "state", "completed");
  run.set("chapter3", "source_claims", "milestone/day21/reward", reward);
  run.set("campaign", "chapter3_complete", true);
  run.set("campaign", "milestones", "day21",
          Object{{"run_id", run["run_id"]},
                 {"milestone_day", 21},
                 {"result", "victory"},
                 {"xp_granted", 320},
                 {"remaining_groups", 0},
                 {"battle_id", battle["battle_id"]},
                 {"input_hash", battle["input_hash"]},
                 {"event_hash", battle["event_hash"]},
                 {"result_hash", battle["result_hash"]},
                 {"reward", reward}});
  run.set("cycle_number", cycle_number);
  run.set("cycle_difficulty", CycleProgressionRules::difficulty_profile(cycle_number));
  CycleEndings::attach_ending(run);
  return run;
}

Value with_expedition(Value run, const ContentDB& content, const std::string& dungeon_id,
                      int64_t floor) {
  RngService rng;
  rng.import_state(run["rng_streams"]);
  const std::string id = run.text("run_id") + "/0001";
  Value exploration = ExplorationState::create(
      "exploration/" + id, dungeon_id.empty() ? "wilderness" : "dungeon", dungeon_id,
      content.get_content_version(), 1, 3, Object{}, run["chapter1"]["party"]);
  for (int64_t index = 1; index <= floor; ++index) {
    if (index > 1) exploration.push("floor_history", leave_floor(exploration));
    enter_floor(content, rng, exploration, index);
  }
  run.set("chapter1", "exploration", exploration);
  run.set("rng_streams", rng.export_state());
  return run;
}

Value saved_by(int64_t schema_version, Value run) {
  run.set("schema_version", schema_version);
  run.change("chapter1", [&](Value& chapter) {
    for (const auto& [since, part, field] : kAdditions) {
      if (since <= schema_version) continue;
      *part ? chapter.erase(part, field) : chapter.erase(field);
    }
  });
  return run;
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
