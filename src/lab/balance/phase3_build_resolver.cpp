/*
 * Audits builds against the content and fills in what a battle needs. For each build BuildAudit
 * collects errors and rows. Only without errors does DerivedPrince work out the stats, add its own
 * rows and supply the profile for the prince's unit. resolve_bundle does this for every build and
 * gathers the results under one verdict and one hash.
 */
#include "lab/balance/phase3_build_resolver.h"

#include "core/canonical_json.h"
#include "lab/balance/build_audit.h"
#include "lab/balance/derived_prince.h"
#include "services/documents/fighters.h"

namespace {

constexpr char kNotLoaded[] = "ContentDB must be loaded before source audit";

// Who takes the field. All about his companions stands in their definitions.
Value player_units(const ContentDB& content, const Value& build, const DerivedPrince& prince) {
  Value units = Value::array(
      {Object{{"stable_instance_id", Fighters::kPrince},
              {"unit_id", Phase3BuildResolver::PRINCE_ID},
              {"position", Fighters::cell("middle", "center")},
              {"skill_ids", build["prince_skill_ids"]},
              {"combat_profile", prince._derive_prince_profile(build.text("build_class"))}}});
  // The kind makes both the key that is read and the id that is given: "partner" reads partner_id
  // and yields player_partner_001.
  for (const std::string kind : {"partner", "hireling"}) {
    const std::string& unit_id = build.text(kind + "_id");
    // A build may go without either companion, and then has fewer units.
    if (unit_id.empty()) continue;
    units.push(Object{{"stable_instance_id", "player_" + kind + "_001"},
                      {"unit_id", unit_id},
                      {"position", content.get_definition("units", unit_id)["default_slot"]}});
  }
  return units;
}

}  // namespace

// Works nothing out for a build that has a fault.
Value Phase3BuildResolver::resolve_build(const ContentDB& content, const Value& build) {
  const BuildAudit audit(content, build);
  Value rows = audit.rows();
  if (!audit.errors().empty()) {
    return Object{{"ok", false}, {"errors", audit.errors()}, {"rows", rows}};
  }
  // DerivedPrince keeps references to what it is given and copies neither.
  const DerivedPrince prince(audit.prince(), audit.pieces());
  for (const Value& row : prince._attribute_rows(build)) rows.push(row);
  // Works on a copy, so the caller's build stays as it was declared.
  Value resolved = build;
  resolved.set("player_units", player_units(content, build, prince));
  resolved.set("resolved_final_stats", prince.final_stats());
  resolved.set("source_trace_status", "PASS");
  return Object{{"ok", true}, {"errors", Value::array()}, {"rows", rows}, {"build", resolved}};
}

// Goes on after a fault, so that an author learns of all at once.
Value Phase3BuildResolver::resolve_bundle(const ContentDB& content, const Value& bundle) {
  if (!content.is_loaded()) {
    return Object{{"ok", false}, {"errors", Value::array({kNotLoaded})}, {"rows", Value::array()}};
  }
  Value errors = Value::array();
  Value rows = Value::array();
  Value builds = Value::array();
  for (const Value& build : bundle["builds"]) {
    if (!build.is_object()) {
      errors.push("balance.builds contains a non-object entry");
      continue;
    }
    const Value audited = resolve_build(content, build);
    // Rows of faulty builds are kept as well, so the trace and its hash cover them too.
    for (const Value& row : audited["rows"]) rows.push(row);
    for (const Value& error : audited["errors"]) errors.push(error);
    // Faulty builds are left out, so the resolved bundle can have fewer builds than the given one.
    // Callers must look at ok before they use it.
    if (audited.flag("ok")) builds.push(audited["build"]);
  }
  Value resolved = bundle;
  resolved.set("builds", builds);
  const bool ok = errors.empty();
  return Object{{"ok", ok},
                {"status", ok ? "PASS" : "FAIL"},
                {"errors", errors},
                {"rows", rows},
                {"source_trace_hash", CanonicalJson::hash(rows)},
                {"bundle", resolved}};
}
