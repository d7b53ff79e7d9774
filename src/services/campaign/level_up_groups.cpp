/*
 * Puts the open upgrade choice into the world and takes it out again once it is answered. Both
 * methods change the run only after LevelUpService has agreed, so a refusal leaves it as it was.
 */
#include "services/campaign/level_up_groups.h"

#include "services/builds/level_up_service.h"

Value LevelUpGroups::offer(const ContentDB& content, RngService& rng, Value& run,
                           const std::string& context, int64_t remaining) {
  Value holder = Object{{"exploration_id", context},
                        {"immediate_progress", Object{{"upgrade_ids", Value::array()}}}};
  const Value drawn =
      LevelUpService::generate_choice(content, rng, run["chapter1"], holder, remaining);
  if (!drawn.flag("ok")) return drawn;
  holder.set("blocking_choice", drawn["choice"]);
  run.set("chapter1", "world_level_up", holder);
  // The advanced random streams are saved along with the choice; otherwise the next draw would
  // start from the same state again.
  run.set("rng_streams", rng.export_state());
  return drawn;
}

Value LevelUpGroups::take(const ContentDB& content, Value& run, const std::string& upgrade_id) {
  const Value chapter = run["chapter1"];
  const Value taken =
      LevelUpService::apply_choice(content, chapter, chapter["world_level_up"], upgrade_id);
  if (!taken.flag("ok")) return taken;
  run.set("chapter1", taken["chapter1"]);
  run.set("chapter1", "exploration", nullptr);  // where the upgrade has left its holder
  run.set("chapter1", "world_level_up", nullptr);
  return taken;
}
