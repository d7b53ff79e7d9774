/*
 * Hands the facts of a diagnostic screen to the page around the game and to the log.
 */
#include "ui_dev/diagnostics/diagnostic_report.h"

#include "core/host.h"
#include "core/json.h"
#include "core/log.h"
#include "core/text_format.h"

void DiagnosticReport::publish(const Value& facts) {
  Value attributes = Object{};
  for (const auto& [name, fact] : facts.members()) {
    // Only booleans become words; numbers and texts go out unchanged.
    attributes.set(name, fact.is_bool() ? Value(fact.as_bool() ? "pass" : "fail") : fact);
  }
  host().page->set_data_attributes(attributes);
}

void DiagnosticReport::print(int phase, const Value& facts) {
  // Sorted names keep the line independent of the order of insertion.
  Log::info(TextFormat::fill("PHASE%d_DIAGNOSTICS=%s", {phase, Json::write_sorted(facts)}));
}
