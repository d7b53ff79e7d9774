#include <set>

#include "check_content/lint/content_lint.h"
#include "services/builds/encounter_scaling.h"
#include "services/floors/floor_graph_generator.h"
#include "services/floors/room_pools.h"

namespace {

// Different fates of a run. A pool that can run empty does so in one of them.
constexpr const char* kSeeds[] = {"00000000-00000000-00000000-00000001",
                                  "9f767c45-4164d839-bde5c099-5bc8fbbc",
                                  "cb91ce37-b0c11fde-f1446bea-d76d4330"};
// The floors of the first chapter go on for ever; these are deeper than anyone gets.
constexpr int64_t kDeepestFloor = 30;

// Builds a dungeon's floors in several runs and reports each new way in which that fails.
void build_floors(const ContentPlace& dungeon, const ContentDB& content) {
  if (!dungeon->has("exploration_type")) return;
  const bool ends = dungeon->text("chapter") != "chapter_1";
  std::set<std::string> told;
  for (const char* seed : kSeeds) {
    RngService rng;
    rng.configure_run_seed(seed);
    for (int64_t floor = 1; floor <= (ends ? 6 : kDeepestFloor); ++floor) {
      const Value result = FloorGraphGenerator::generate(
          content, rng,
          Object{{"exploration_id", "exploration/lint/0001"},
                 {"exploration_type", (*dungeon)["exploration_type"]},
                 {"dungeon_id", (*dungeon)["id"]},
                 {"floor_index", floor},
                 {"strength_stage", EncounterScaling::strength_stage(*dungeon, floor)},
                 {"preboss_elite_count", 0},
                 {"generation_strategy_version", 3}});
      if (result.flag("ok") || !told.insert(result.text("error")).second) continue;
      dungeon.fault("broken_floor", "Floor %d cannot be built: %s (%s)",
                    {floor, result["error"], result["code"]});
    }
  }
}

// Plain fights are drawn again and again, but above the boss a floor may have two elites at most.
void check_elites(const ContentPlace& dungeon, const ContentDB& content) {
  for (int64_t floor = 1; floor < FloorGraphGenerator::BOSS_FLOOR_INDEX; ++floor) {
    for (const Value& id : RoomPools::_resolve_room_pool(*dungeon, Object{}, floor)["pool"]) {
      const Value room = content.get_definition("rooms", id.as_text());
      if (!room.flag("counts_toward_elite_cap") || room.flag("benefit_room") ||
          room.text("room_kind") != "combat" || !RoomPools::is_within_depth(room, floor)) {
        continue;
      }
      dungeon.fault("broken_floor", "Floor %d cannot be built when it draws '%s' three times.",
                    {floor, id});
    }
  }
}

}  // namespace

void ContentLint::find_broken_floors(const ContentDB& content, Value& errors) {
  for_each(content, "dungeons", errors, [&](const ContentPlace& dungeon) {
    build_floors(dungeon, content);
    check_elites(dungeon, content);
  });
}
