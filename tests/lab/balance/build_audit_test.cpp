/*
 * Audits single builds and whole bundles against the small chapter, without fighting a battle.
 * resolve_build answers with ok, the errors, the trace rows and, if nothing is wrong, the resolved
 * build with its final stats and player units; resolve_bundle answers for a bundle as a whole. The
 * tests go from one sound build, whose figures are worked out by hand, through a table of faulty
 * ones to a bundle in which sound and faulty builds stand side by side.
 */
#include "lab/balance/balance_fixture.h"
#include "services/text/player_text.h"

namespace {

class BalanceBuilds : public BalanceFixture {
 protected:
  Value audit(const Value& build) const {
    return Phase3BuildResolver::resolve_build(content_, build);
  }
};

TEST_F(BalanceBuilds, AreWorkedOutFromTheirPieces) {
  const Value audited = audit(build_a());
  // ASSERT, as a build that is refused leaves nothing to look into below.
  ASSERT_TRUE(audited.flag("ok")) << Json::write(audited["errors"]);
  const Value build = audited["build"];
  const Value stats = build["resolved_final_stats"];
  EXPECT_EQ(stats.size(), Phase3BuildResolver::CANONICAL_STATS.size());
  // 4 from the prince and 2 for each of the two levels of the upgrade. Its
  // integer_modifiers_by_level has a single entry, which serves both levels.
  EXPECT_EQ(stats["might"], 8);
  // The 12 is the weapon_attack of the axe.
  EXPECT_EQ(stats["attack"], 12 + 10);
  // Constitution is 4 and 2 more from the cord, at 6 hit points each: 60 + 36 = 96. The 84 written
  // for the prince is the same sum at constitution 4.
  EXPECT_EQ(stats["max_hp"], 60 + 6 * 6);
  // The ring alone brings 6000, and that is also the outcome: neither the prince's crit_rate of
  // 500 nor the ring's luck raises it.
  EXPECT_EQ(stats["critical_rate_bp"], 6000);
  // Divided as integers, so 1304.3 becomes 1304.
  EXPECT_EQ(stats["status_resistance_bp"], 60000 / 46);
  // Unlike the might above, amount_by_level isn't added up: level 2 takes the second entry, 9, and
  // not 5 + 9 = 14.
  EXPECT_EQ(build["player_units"][0]["combat_profile"]["modifiers"], json(R"json([
      {"type": "first_direct_flat_reduction", "amount": 9, "charges": 2,
       "instance_id": "phase3_a_00", "source_id": "upgrade_ch1_might"}])json"));

  const Value rows = audited["rows"];
  // Row 2 is the third of equipment_ids, the cord. Its acquisition names the slot and not the
  // places where it is found.
  EXPECT_EQ(rows[2], json(R"json({
      "build_id": "build_a_1", "category": "equipment", "entry": "equipment_ch1_cord",
      "source_ids": ["equipment_ch1_cord"], "display_name": "一根绳", "acquisition": "necklace",
      "level": 1, "status": "PASS"})json"));
  // The last row is a figure drawn from two sources, the prince and his skill, so it has a
  // resolved_value where the cord has a name.
  EXPECT_EQ(rows[rows.size() - 1], json(R"json({
      "build_id": "build_a_1", "category": "derived_stat", "entry": "magic_bolt_raw_damage",
      "source_ids": ["unit_ch1_prince", "skill_ch1_prince_magic_bolt"], "resolved_value": 12,
      "status": "PASS"})json"));
}

struct Fault {
  const char* changes;  // of the first build
  // All of them, in the order in which the audit reports them.
  std::vector<std::string> errors;
};

TEST_F(BalanceBuilds, AreRefusedForEverythingThatNoPlayerCouldHave) {
  // The audit goes on after a fault, so one row can gather many. A piece that is refused doesn't
  // fill its place: the draft sketch is a ring, and still the ring is missing. A duplicate does
  // count: at level 9 the other upgrades come to 5 at most, so the 10 selections include the
  // second upgrade_ch1_might. Texts from PlayerText follow the id directly, so a separator has to
  // be part of the text. The last three rows break nothing but the rule of their class.
  const Fault kFaults[] = {
      {R"({"build_id": "", "level": 0, "upgrades": [], "route_access": [], "equipment_ids": [],
           "prince_skill_ids": [], "meta_attribute_levels": {"might": 1, "willpower": "0"}, "stat_overrides": {},
           "attribute_base_unit_id": "unit_ch1_goblin", "build_class": "E"})",
       {"build_id is required", ": hand-authored player units/stats/modifiers are forbidden",
        ": level must be positive", ": route_access is required",
        ": standard Phase 3 builds require zero might meta level because no formal ContentDB "
        "source "
        "ID was declared",
        ": standard Phase 3 builds require zero willpower meta level because no formal ContentDB "
        "source ID was declared",
        ": attribute_base_unit_id must resolve to formal unit_ch1_prince",
        ": missing weapon equipment", ": missing armor equipment", ": missing necklace equipment",
        ": missing ring equipment", ": exactly three prince skills are required",
        ": build_class must be A, B, C, or D"}},
      {R"({"route_access": ["initial", "guild", "wilderness"], "equipment_ids": ["equipment_ch1_broken_royal_sword",
           "equipment_ch1_axe", "equipment_ch1_sketch", "equipment_ch1_cord", "equipment_ch1_shadow_guard_leather"]})",
       {"build_a_1: duplicate equipment slot weapon",
        "build_a_1: equipment_ch1_axe is not obtainable on declared route",
        "build_a_1: equipment_ch1_sketch is not enabled formal Chapter 1 content",
        "build_a_1: missing ring equipment"}},
      {R"({"level": 9, "upgrades": [3, {"id": "upgrade_ch1_might", "level": 2}, {"id": "upgrade_lost", "level": 1},
           {"id": "upgrade_ch1_might", "level": 6}, {"id": "upgrade_ch1_bone_end", "level": 1},
           {"id": "upgrade_ch1_desperate_last_stand", "level": 1}]})",
       {"build_a_1: upgrade entry must be an object",
        "build_a_1: missing formal upgrades ID upgrade_lost",
        "build_a_1: duplicate upgrade upgrade_ch1_might",
        "build_a_1: illegal level 6 for upgrade_ch1_might",
        "build_a_1: upgrade_ch1_bone_end is not a level upgrade",
        "build_a_1: level 9 requires exactly 8 level-up selections, got 10",
        "build_a_1" + PlayerText::text(Phase3BuildResolver::NO_DESPERATION)}},
      {R"({"artifact_ids": ["artifact_ch1_pebble", "artifact_ch1_pebble", "artifact_ch1_prototype"],
           "endpoint_passive_ids": ["upgrade_ch1_might"]})",
       {"build_a_1: duplicate artifact artifact_ch1_pebble",
        "build_a_1: artifact_ch1_prototype is not obtainable on declared route",
        "build_a_1: upgrade_ch1_might is not a C-dungeon endpoint passive",
        "build_a_1: A must have 0 endpoints, 0-1 artifacts, and no fixed companion"}},
      {R"({"prince_skill_ids": ["skill_ch1_prince_deep_cut", "skill_ch1_prince_deep_cut",
           "skill_ch1_hearn_precision_shot"], "partner_id": "unit_ch1_hireling_archer", "hireling_id": "unit_lost",
           "route_access": ["initial", "wilderness", "goblin"]})",
       {"build_a_1: duplicate skill skill_ch1_prince_deep_cut",
        "build_a_1: skill_ch1_hearn_precision_shot is not a formally sourced prince skill",
        "build_a_1: skill_ch1_hearn_precision_shot is not obtainable on declared route",
        "build_a_1" + PlayerText::text(Phase3BuildResolver::NO_WOUND_TO_DEEPEN),
        "build_a_1: partner_id is not a formal partner",
        "build_a_1: partner_id has no formal partner source declaration",
        "build_a_1: partner is not obtainable on declared route",
        "build_a_1: missing formal units ID unit_lost",
        "build_a_1: A must have 0 endpoints, 0-1 artifacts, and no fixed companion"}},
      {R"({"build_class": "B", "endpoint_passive_ids": ["upgrade_ch1_bone_end"], "artifact_ids": ["artifact_ch1_crown"]})",
       {"build_a_1: B requires 1 endpoint, 1-3 artifacts, and exactly one companion type"}},
      {R"({"build_class": "C", "endpoint_passive_ids": ["upgrade_ch1_bone_end"], "artifact_ids": ["artifact_ch1_crown"],
           "partner_id": "unit_ch1_partner_hearn"})",
       {"build_a_1: C requires 1 endpoint, 1-3 artifacts, and Ailin"}},
      {R"({"build_class": "D", "hireling_id": "unit_ch1_hireling_archer"})",
       {"build_a_1: D requires 2 endpoints, 3-5 artifacts, one partner, and one hireling"}}};
  for (const auto& [changes, expected] : kFaults) {
    Value errors = Value::array();
    for (const std::string& error : expected) errors.push(error);
    const Value audited = audit(build_a(changes));
    // Neither may hold: a refused build must not be handed on beside its errors.
    EXPECT_FALSE(audited.flag("ok") || audited.has("build"));
    // The whole list is compared, so a missing, added or misplaced message fails as well. The
    // changes tell which row it was.
    EXPECT_EQ(Json::write_indented(audited["errors"]), Json::write_indented(errors)) << changes;
  }
}

TEST_F(BalanceBuilds, AreAuditedAllThoughOneIsWrong) {
  Value bundle = this->bundle();
  const Value sound = Phase3BuildResolver::resolve_bundle(content_, bundle);
  EXPECT_EQ(sound["status"], "PASS") << Json::write(sound["errors"]);
  // Prince, partner and hireling.
  EXPECT_EQ(sound["bundle"]["builds"][3]["player_units"].size(), 3);

  bundle.set("builds", 1, "not a build");
  // Level 7 asks for 6 selections, and the build keeps its 2.
  bundle.set("builds", 2, "level", 7);
  const Value audited = Phase3BuildResolver::resolve_bundle(content_, bundle);
  EXPECT_EQ(audited["status"], "FAIL");
  // One for each spoiled build; the first doesn't keep the audit from reaching the second.
  EXPECT_EQ(audited["errors"].size(), 2);
  // Two of four are left, so an index into the audited bundle no longer has to match the one into
  // the bundle given.
  EXPECT_EQ(audited["bundle"]["builds"].size(), 2);
  EXPECT_NE(audited["source_trace_hash"], sound["source_trace_hash"]);

  // The bundle still has its two faults, but without content they aren't looked for.
  EXPECT_EQ(Phase3BuildResolver::resolve_bundle(ContentDB(), bundle)["errors"],
            Value::array({"ContentDB must be loaded before source audit"}));
}

}  // namespace
