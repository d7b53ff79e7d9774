/*
 * Passes artifact offers and kobold battles on to the dragon's quest rules. Of the chapter that
 * the rules return, only the flags are taken over, and only as the last step, so a failure leaves
 * the caller's chapter as it was.
 */
#include "services/rooms/dragon_exploration_bridge.h"

#include "core/failure.h"
#include "services/battles/battle_records.h"
#include "services/documents/chapter_context.h"
#include "services/stories/dragon_quest_rules.h"

Value DragonExplorationBridge::artifact_options(Value& chapter, const Value& exploration,
                                                RngService& rng, const std::string& source_id,
                                                const Value& artifact_ids) {
  const std::string run_id = exploration.text("source_run_id");
  // Outside dungeons, without a run, or in the third chapter, the list goes back unchanged.
  if (run_id.empty() || exploration.text("exploration_type") != "dungeon" ||
      ChapterContext::chapter_for_state(chapter) == 3) {
    return Object{{"ok", true}, {"artifact_ids", artifact_ids}};
  }
  // The rules get a copy of the chapter that holds the given exploration, so the caller's own
  // isn't replaced.
  Value holder = chapter;
  holder.set("exploration", exploration);
  const Value offered =
      DragonQuestRules::replace_artifact_option(holder, run_id, rng, source_id, artifact_ids);
  if (!offered.flag("ok")) return offered;
  // The generator must take over the state after the draw before the flags are written, or a
  // failed restore would leave them changed.
  if (rng.import_state(offered["rng_after"]) != RngService::Status::kOk) {
    return failure("dragon reward RNG restore failed");
  }
  chapter.set("flags", offered["chapter1"]["flags"]);
  return Object{{"ok", true}, {"artifact_ids", offered["artifact_ids"]}};
}

Value DragonExplorationBridge::complete_battle(Value& chapter, const std::string& run_id,
                                               const Value& record) {
  if (record["input_snapshot"].text("encounter_id") != DragonQuestRules::KOBOLD) {
    return Object{{"ok", true}};
  }
  const Value exploration = chapter["exploration"];
  const Value room =
      exploration["current_floor_graph"]["nodes"][exploration.text("current_room_instance_id")];
  const std::string& floor_key = room.text("dragon_floor_key");
  // The record alone isn't enough: the room where the prince stands must name the same encounter
  // and carry a floor key.
  if (room.text("encounter_id") != DragonQuestRules::KOBOLD || floor_key.empty()) {
    return failure("dragon encounter does not match the frozen room");
  }
  const Value verified = BattleRecords::_verify_resolved_record(record);
  if (!verified.flag("ok")) return verified;
  const Value noted = DragonQuestRules::record_kobold_result(chapter, run_id, record, floor_key);
  if (!noted.flag("ok")) return noted;
  chapter.set("flags", noted["chapter1"]["flags"]);
  return Object{{"ok", true}};
}
