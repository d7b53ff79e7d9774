// How a measured build is put into a run.
#include "core/failure.h"
#include "core/host.h"
#include "core/text_format.h"
#include "lab/balance/phase3_balance_runner.h"
#include "lab/balance/phase3_build_resolver.h"
#include "services/builds/runtime_build_resolver.h"
#include "ui_dev/diagnostics/phase5_qa_fixtures.h"

namespace {

constexpr char kAilin[] = "unit_ch1_partner_ailin";

// The last one of its class; empty when there is none.
Value recipe_of(const Value& bundle, const std::string& build_class) {
  Value found;
  for (const Value& build : bundle["builds"]) {
    if (build.text("build_class") == build_class) found = build;
  }
  return found;
}

// The evening before he sets out. One of the dungeons lies behind him.
void come_to_fifth_day(bool has_beaten_goblins, Value& chapter) {
  chapter.set_all({{"day", 5},
                   {"time_current", 20},
                   {"location_id", "map_ch1_wilderness_depths"},
                   {"location_panel_open", true}});
  chapter.set("flags", "first_guild_arrival_done", true);
  chapter.set("flags", "first_settlement_arrival_done", true);
  // Both dungeons are unlocked, and exactly one is closed and complete. Class B passes true, which
  // closes the goblins and leaves the bones open; class C does the reverse. The checkpoints count
  // on this: the goblin ones use C, and the bone boss uses B.
  chapter.change("dungeons", [&](Value& dungeons) {
    dungeons.set_all({{"goblin_unlocked", true},
                      {"bone_unlocked", true},
                      {"goblin_closed", has_beaten_goblins},
                      {"goblin_endpoint_complete", has_beaten_goblins},
                      {"bone_closed", !has_beaten_goblins},
                      {"bone_endpoint_complete", !has_beaten_goblins}});
  });
}

void grow(const Value& recipe, Value& prince) {
  // Skills he already knows are kept and only missing ones are added. If he knows {a, b} and the
  // recipe has {b, c}, he has learned {a, b, c} but equips just {b, c}.
  Value learned = prince["learned_skill_ids"];
  for (const Value& skill : recipe["prince_skill_ids"]) {
    if (!learned.contains(skill)) learned.push(skill);
  }
  // Starts from an empty object, so upgrades that the run had before are dropped unless the recipe
  // names them.
  Value levels = Object{};
  for (const Value& upgrade : recipe["upgrades"]) {
    levels.set(upgrade.text("id"), upgrade["level"]);
  }
  prince.set_all({{"level", recipe["level"]},
                  {"xp", 0},
                  {"equipped_skill_ids", recipe["prince_skill_ids"]},
                  {"learned_skill_ids", learned},
                  {"upgrade_levels", levels},
                  {"endpoint_passive_ids", recipe["endpoint_passive_ids"].as_array()}});
}

// What he wore before stays in his pack.
void equip(const ContentDB& content, const Value& recipe, Value& chapter) {
  const std::string build = TextFormat::lowercase(recipe.text("build_class"));
  for (const Value& id : recipe["equipment_ids"]) {
    // The slot comes from the item's definition. Class "B" and a slot called "weapon" would give
    // the instance id "equipment/qa/b/weapon", so a recipe may hold only one item for each slot,
    // or two would share an id.
    const std::string slot =
        content.get_definition("equipment", id.as_text()).text("equipment_slot");
    const std::string instance_id = TextFormat::fill("equipment/qa/%s/%s", {build, slot});
    chapter.set("prince", "equipment", slot, id);
    // The same instance id goes to the prince and into the inventory's record below; it is what
    // ties the worn item to its entry there.
    chapter.set("prince", "equipped_instance_ids", slot, instance_id);
    chapter.push("inventory", "equipment_ids", id);
    chapter.push("inventory", "equipment_instances",
                 Object{{"instance_id", instance_id},
                        {"definition_id", id},
                        {"equipment_slot", slot},
                        {"source", "phase3-audited-qa"},
                        {"pending", false}});
  }
}

// {ok}, or a failure when the run doesn't know his partner.
Value bring_company(const ContentDB& content, const Value& recipe, Value& chapter) {
  const std::string partner = recipe.text("partner_id");
  // Set even when the recipe has no partner, so that a partner from before doesn't stay active.
  chapter.set("party", "active_partner_id", partner);
  if (!partner.empty()) {
    Value record = chapter["party"]["recruited_partners"][partner];
    // The record must exist already, because the maximum health is read from it. The chapter has
    // been changed by now, but apply_build returns the failure without putting that chapter into
    // the run.
    if (record.empty()) return failure("the run has no record of " + partner);
    record.set_all({{"recruited", true}, {"down_today", false}, {"current_hp", record["max_hp"]}});
    chapter.set("party", "recruited_partners", partner, record);
    if (partner == kAilin) chapter.set("series", "ailin", "state", 5);
  }
  const std::string hireling = recipe.text("hireling_id");
  if (!hireling.empty()) {
    // Unlike the partner, a hireling needs no record in the run: health and position come from the
    // unit's definition. Without one in the recipe, the chapter's hireling is left alone.
    const Value unit = content.get_definition("units", hireling);
    chapter.set("party", "hire_serial", 1);
    chapter.set("party", "hireling",
                Object{{"instance_id", "hire/qa/0001"},
                       {"unit_id", hireling},
                       {"max_hp", unit["max_hp"]},
                       {"current_hp", unit["max_hp"]},
                       {"down_today", false},
                       {"position", unit["default_slot"]}});
  }
  return Object{{"ok", true}};
}

}  // namespace

Value Phase5QaFixtures::apply_build(const ContentDB& content, Value run,
                                    const std::string& build_class) {
  // Refuses other classes as well as other kinds of build, with the same failure, before anything
  // is loaded.
  if (!has_tag("debug") || (build_class != "B" && build_class != "C")) {
    return failure("QA presets are available only in Debug");
  }
  const Value loaded = Phase3BalanceRunner::load_bundle();
  if (!loaded.flag("ok")) return loaded;
  const Value recipe = recipe_of(loaded["bundle"], build_class);
  if (recipe.empty()) return failure("audited recipe missing");
  // Only the success of this counts. A recipe that can't be resolved against the current content
  // is never applied.
  const Value audit = Phase3BuildResolver::resolve_build(content, recipe);
  if (!audit.flag("ok")) return audit;

  Value chapter = run["chapter1"];
  come_to_fifth_day(build_class == "B", chapter);
  chapter.change("prince", [&](Value& prince) { grow(recipe, prince); });
  // The artifacts are replaced, whereas equip adds to the equipment that is already there.
  chapter.set("inventory", "artifact_ids", recipe["artifact_ids"].as_array());
  equip(content, recipe, chapter);
  const Value joined = bring_company(content, recipe, chapter);
  if (!joined.flag("ok")) return joined;
  // Runs after level, upgrades, equipment and company are in place, as it is given the chapter and
  // answers with a new one.
  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, chapter);
  if (!healthy.flag("ok")) return healthy;
  chapter = healthy["chapter1"];
  // Filled up last, from the max_hp in the chapter that the health rule returned; an earlier value
  // might not match it.
  chapter.set("prince", "current_hp", chapter["prince"]["max_hp"]);
  chapter.set("diagnostic", "last_operation", "debug_audited_build_" + build_class);
  run.set("chapter1", chapter);
  return Object{{"ok", true}, {"document", run}, {"recipe_id", recipe["build_id"]}};
}
