/*
 * Turns the experience counted outside of expeditions into levels and has the player choose
 * upgrades for them. raise grants what is due and calls offer_upgrades, which draws a choice and
 * stores it in `world_level_up`. choose_world_level_up applies the answer and draws again as long
 * as groups remain. LevelUpService is handed a holder in place of an expedition, which is why that
 * object carries an `exploration_id`.
 */
#include "services/world/world_growth.h"

#include "core/failure.h"
#include "services/builds/level_up_service.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/experience.h"

namespace {

// Has the player choose from new upgrades.
Value offer_upgrades(const ContentDB& content, RngService& rng, Value& run, Value holder,
                     int64_t levels) {
  const Value drawn =
      LevelUpService::generate_choice(content, rng, run["chapter1"], holder, levels);
  if (!drawn.flag("ok")) return drawn;
  // Only a choice that was drawn is stored; after a failure `world_level_up` stays as it was.
  holder.set("blocking_choice", drawn["choice"]);
  run.set("chapter1", "world_level_up", holder);
  return Object{{"ok", true}};
}

}  // namespace

// raise doesn't ask this itself, so whoever calls it has to.
bool WorldGrowth::_world_growth_ready(const Value& chapter) {
  return chapter["exploration"].is_null() && chapter["world_level_up"].is_null() &&
         !Chapter1State::has_unresolved_event(chapter) && !chapter.flag("resolution_pending") &&
         ActionGateRules::milestone_reason(chapter).empty() && Experience::is_level_due(chapter);
}

Value WorldGrowth::raise(const ContentDB& content, RngService& rng, Value& run) {
  // Adds no experience, but has the service turn what is already counted into levels.
  const Value grown = LevelUpService::grant_xp(run["chapter1"], 0);
  if (!grown.flag("ok")) return grown;
  // Stored before the draw, because offer_upgrades reads the chapter from the run.
  run.set("chapter1", grown["chapter1"]);
  // Run "r7" gets the id "world/r7"; one without an id gets "world/run".
  const Value holder = Object{{"exploration_id", "world/" + run.text_or("run_id", "run")},
                              {"blocking_choice", nullptr},
                              {"immediate_progress", Object{{"upgrade_ids", Value::array()}}}};
  return offer_upgrades(content, rng, run, holder, grown.integer("levels_gained"));
}

Value WorldGrowth::choose_world_level_up(const ContentDB& content, RngService& rng, Value& run,
                                         const std::string& upgrade_id) {
  const Value chapter = run["chapter1"];
  const Value holder = chapter["world_level_up"];
  // An expedition has to be ruled out, for `exploration` is cleared below and it would be lost.
  if (!holder.is_object() || chapter["exploration"].is_object()) {
    return failure("choice_missing", "no world level-up choice is pending", run);
  }
  const Value taken = LevelUpService::apply_choice(content, chapter, holder, upgrade_id);
  if (!taken.flag("ok")) return taken;
  run.set("chapter1", taken["chapter1"]);
  run.set("chapter1", "exploration", nullptr);  // where the upgrade has left its holder
  run.set("chapter1", "world_level_up", nullptr);
  // With 2 groups left a new choice takes the place of the old one. With 0, `world_level_up` stays
  // null and the prince can grow again later.
  const int64_t levels = taken.integer("remaining_groups");
  return levels > 0 ? offer_upgrades(content, rng, run, taken["exploration"], levels)
                    : Object{{"ok", true}};
}
