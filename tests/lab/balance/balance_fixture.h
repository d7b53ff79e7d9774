/*
 * Gives the balance tests a bundle that passes the audit and a way to spoil it field by field.
 * build() lays changes over a common base, build_a() does so for the first build, and bundle()
 * lists the four builds in class order, so that index 0 is A and index 3 is D. A test takes a
 * bundle of its own and alters it before handing it on.
 */
#pragma once

#include "lab/balance/phase3_balance_runner.h"
#include "lab/balance/phase3_build_resolver.h"
#include "lab/lab_fixture.h"

// Four sound builds, one of each class, over a small chapter.
class BalanceFixture : public LabFixture {
 protected:
  // The build of a class with some of its fields changed; null takes a field out.
  static Value build(const char* id, const Value& changes) {
    // Level 3 goes with two level-up selections, here one upgrade at level 2. Change one and the
    // other has to follow.
    Value build = json(R"json({
        "build_id": "", "build_version": 1, "build_class": "A", "label": "L", "route_profile": "R", "level": 3,
        "route_access": ["initial", "guild", "wilderness", "goblin", "bone", "hearn", "ailin"],
        "meta_attribute_levels": {"might": 0, "willpower": 0}, "attribute_base_unit_id": "unit_ch1_prince",
        "equipment_ids": ["equipment_ch1_axe", "equipment_ch1_shadow_guard_leather", "equipment_ch1_cord", "equipment_ch1_ring"],
        "upgrades": [{"id": "upgrade_ch1_might", "level": 2}], "artifact_ids": [], "endpoint_passive_ids": [],
        "prince_skill_ids": ["skill_ch1_prince_lacerate", "skill_ch1_prince_magic_bolt", "skill_ch1_prince_royal_thrust"],
        "expected_win_rate_bp": [0, 10000]})json");
    // Set before the changes go in, so that a change can still replace the id.
    build.set("build_id", id);
    // Fields are replaced whole: new equipment_ids take the place of all four pieces.
    for (const auto& [name, value] : changes.members()) {
      if (value.is_null()) {
        build.erase(name);
      } else {
        build.set(name, value);
      }
    }
    return build;
  }

  static Value build_a(const char* changes = "{}") { return build("build_a_1", json(changes)); }

  static Value bundle() {
    Value bundle = json(R"json({
        "schema_version": 1, "battle_rules_version": 1, "balance_version": "b-1", "test_suite_id": "suite-x",
        "test_suite_version": 3, "encounter_id": "encounter_ch1_first_pursuer",
        "source_policy": "formal_chapter_1_content_ids_only", "formal_sample_count": 300})json");
    // Each build adds what its class asks for: D has two endpoints, three artifacts, a partner and
    // a hireling. C alone sets first_pursuer_prepared.
    bundle.set("builds", Value::array({build_a(), build("build_b_1", json(R"json({
                   "build_class": "B", "endpoint_passive_ids": ["upgrade_ch1_goblin_end"],
                   "artifact_ids": ["artifact_ch1_pebble"], "hireling_id": "unit_ch1_hireling_archer"})json")),
                                       build("build_c_1", json(R"json({
                   "build_class": "C", "endpoint_passive_ids": ["upgrade_ch1_bone_end"],
                   "artifact_ids": ["artifact_ch1_pebble"], "partner_id": "unit_ch1_partner_ailin",
                   "first_pursuer_prepared": true})json")),
                                       build("build_d_1", json(R"json({
                   "build_class": "D", "endpoint_passive_ids": ["upgrade_ch1_goblin_end", "upgrade_ch1_bone_end"],
                   "artifact_ids": ["artifact_ch1_pebble", "artifact_ch1_crown", "artifact_ch1_seed"],
                   "partner_id": "unit_ch1_partner_hearn", "hireling_id": "unit_ch1_hireling_archer"})json"))}));
    return bundle;
  }
};
