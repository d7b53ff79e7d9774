/*
 * Checks what dungeon definitions have in common, first the kinds of their fields and then the
 * rules on their values. A definition with an exploration_type goes on to the expedition checks,
 * whose rules come on top of these.
 */
#include "services/content_checks/dungeon_checks.h"

#include "services/content_checks/expedition_checks.h"
#include "services/content_checks/room_pool_checks.h"

namespace {

// Any chapter but the second and third, an empty one included, asks for grade "c".
std::string_view grade_of(std::string_view chapter) {
  if (chapter == "chapter_3") return "a";
  return chapter == "chapter_2" ? "b" : "c";
}

}  // namespace

void DungeonChecks::check_dungeon(const ContentPlace& dungeon) {
  _validate_enum_field(dungeon, "grade", DUNGEON_GRADES);
  _validate_typed_fields(dungeon, {"entry_time_cost", "endpoint_depth"}, Value::Kind::kInt);
  _validate_typed_fields(dungeon, {"room_pools_by_depth"}, Value::Kind::kObject);
  _validate_typed_fields(dungeon, {"boss_encounter_id"}, Value::Kind::kText);
  _validate_typed_fields(
      dungeon,
      {"endpoint_passive_pool", "equipment_reward_pool", "scaling_table", "special_event_pool"},
      Value::Kind::kArray);
  RoomPoolChecks::_validate_room_pools(dungeon["room_pools_by_depth"],
                                       dungeon->integer("endpoint_depth", -1));
  // Outside chapters 2 and 3 the expedition checks demand depth 0 of a wilderness, which this rule
  // would refuse.
  if (dungeon->text("exploration_type") != "wilderness") {
    dungeon.require({"endpoint_depth"}, Is::not_below_one, "invalid_value",
                    "Dungeon endpoint depth must be at least 1.");
  }
  dungeon.require({"entry_time_cost"}, Is::not_below_zero, "invalid_value",
                  "Dungeon entry time cost must be non-negative.");
  // Only formal dungeons are tied to the grade of their chapter.
  if (dungeon->text("coverage") == "formal" &&
      dungeon->text("grade") != grade_of(dungeon->text("chapter"))) {
    dungeon["grade"].fault("illegal_enum", "Dungeon grade must match its chapter.");
  }
  if (dungeon->has("exploration_type")) ExpeditionChecks::_validate_phase5_dungeon(dungeon);
}
