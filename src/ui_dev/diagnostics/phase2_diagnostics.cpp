/*
 * Runs a battle check through the controller and shows its model as cards, formations and the
 * beginning of the event log. ready() schedules show_outcome(), which waits for the model and then
 * passes it to build(), publish() and print(), so the screen, the attributes and the console tell
 * of the same run. Events may name their fields in several ways; the helpers at the top try the
 * names in order of preference. What is missing ends up as a dash, a substitute text or a red
 * card.
 */
#include "ui_dev/diagnostics/phase2_diagnostics.h"

#include <algorithm>
#include <initializer_list>

#include "core/is.h"
#include "core/json.h"
#include "core/text_format.h"
#include "engine/control/grid.h"
#include "ui_dev/diagnostics/diagnostic_report.h"
#include "ui_dev/ui_motion.h"

using Dark = DiagnosticLook;
using TextFormat::fill;

namespace {

// Longer logs are cut here: of 30 events, 12 are listed and a last line counts the 18 others.
constexpr size_t kShownEvents = 12;

// The order of the names is their rank: the first one that the event has wins, even if later ones
// are there too. Gives null if it has none, so callers must check. The callers pass string
// literals, so the pointer outlives the list.
const char* first_name(const Value& event, std::initializer_list<const char*> names) {
  const auto found = std::ranges::find_if(names, [&](const char* name) { return event.has(name); });
  return found == names.end() ? nullptr : *found;
}

std::string first_value(const Value& event, std::initializer_list<const char*> names,
                        const char* otherwise) {
  const char* const name = first_name(event, names);
  if (!name) return otherwise;
  const Value value = event[name];
  // Lists and objects, such as several targets, are written as JSON, so that they too fit into one
  // line of text.
  return value.is_array() || value.is_object() ? Json::write(value) : value.to_text();
}

// Shows a hash, as far as it is one.
DiagnosticPage::Card hash_card(const char* heading, const std::string& hash) {
  // Text and colour rest on the same test, so "unavailable" is always red and a shortened hash
  // always green.
  return {heading, DiagnosticPage::short_hash(hash), Is::hash(hash)};
}

void add_formations(DiagnosticPage& page, const Value& lines) {
  // The cells flow into four columns one after the other, with nothing to mark where a line ends.
  // Each line must therefore have four cells, or the following ones shift.
  auto& table = page.add_panel(DiagnosticPage::LOG, 0).add<Grid>(4, Vec2{30, 7});
  for (const Value& line : lines) {
    for (const Value& cell : line) {
      table.add(DiagnosticPage::text(cell.as_text(), 17, Dark::INK)).set_wraps(false);
    }
  }
}

// Adds the beginning of the battle.
void add_events(DiagnosticPage& page, const Value& events) {
  auto& log = page.add_panel(DiagnosticPage::LOG, 8);
  if (events.empty()) {
    log.add(DiagnosticPage::text("No replay events available.", 19, Dark::FAIL));
  }
  // The smaller of both counts is the bound, so a short log isn't read past its end and an empty
  // one skips the loop.
  for (size_t i = 0; i < std::min(events.size(), kShownEvents); ++i) {
    // The index goes along as a number for events that carry none. Entries take turns in two
    // colours to keep neighbours apart, as each has several lines.
    log.add(DiagnosticPage::text(Phase2Diagnostics::event_entry(events[i], static_cast<int64_t>(i)),
                                 18, i % 2 == 0 ? Dark::INK : Dark::MUTED));
  }
  if (events.size() > kShownEvents) {
    // The subtraction is unsigned and can't wrap, because the condition above lets only larger
    // sizes through.
    log.add(DiagnosticPage::text(fill("… %d more events retained in the deterministic result",
                                      {events.size() - kShownEvents}),
                                 18, Dark::GOLD));
  }
}

// What the browser's automation reads.
void publish(const Value& model) {
  const Value battle = model["battle"];
  const Value coverage = model["coverage"];
  // The hashes go out in full here, while the cards show them shortened. Booleans become "pass" or
  // "fail" on the way.
  DiagnosticReport::publish(Object{{"phase2Status", model.text("status") == "PASS"},
                                   {"battleId", battle.text("battle_id")},
                                   {"winner", battle.text("winner")},
                                   {"eventCount", battle.integer("event_count")},
                                   {"actionOpportunities", battle.integer("action_opportunities")},
                                   {"inputHash", battle.text("input_hash")},
                                   {"eventHash", battle.text("event_hash")},
                                   {"finalStateHash", battle.text("final_state_hash")},
                                   {"resultHash", battle.text("result_hash")},
                                   {"replayHashMatch", model["replay"].flag("ok")},
                                   {"recoveryStatus", model["recovery"].flag("ok")},
                                   {"formationStatus", coverage.flag("formation")},
                                   {"intentStatus", coverage.flag("intent")},
                                   {"statusEffectStatus", coverage.flag("status")},
                                   {"summonStatus", coverage.flag("summon")},
                                   {"bossPhaseStatus", coverage.flag("boss_phase")}});
}

// One line for whoever reads the console.
void print(const Value& model) {
  const Value battle = model["battle"];
  // Replay, coverage and recovery are written whole, so the console holds details that the
  // attributes reduce to single verdicts.
  const Value line = Object{{"status", model["status"]},
                            {"battle_id", battle.text("battle_id")},
                            {"winner", battle.text("winner")},
                            {"event_count", battle.integer("event_count")},
                            {"input_hash", battle.text("input_hash")},
                            {"event_hash", battle.text("event_hash")},
                            {"final_state_hash", battle.text("final_state_hash")},
                            {"result_hash", battle.text("result_hash")},
                            {"replay", model["replay"]},
                            {"coverage", model["coverage"]},
                            {"recovery", model["recovery"]},
                            {"errors", model["errors"]}};
  DiagnosticReport::print(2, line);
}

}  // namespace

std::string Phase2Diagnostics::event_entry(const Value& event, int64_t position) {
  // An entry that isn't an object still gets its number, so a broken event stays visible in its
  // place in the log.
  if (!event.is_object()) return fill("%03d\ninvalid event", {position});
  // The event's own "sequence" comes first, then its "index", then the place in the list. An event
  // at position 7 with only "index" 4 and "type" "hit" gives the lines "004", "hit" and "— → —".
  const int64_t number = event.integer("sequence", event.integer("index", position));
  std::string entry =
      fill("%03d\n%s\n%s → %s", {number, first_value(event, {"type", "event_type"}, "event"),
                                 first_value(event, {"source_unit", "actor_id", "unit_id"}, "—"),
                                 first_value(event, {"target_unit", "target_id", "targets"}, "—")});
  // The name that was found is shown along with its value, so "damage" 12 becomes a fourth line
  // "damage 12". Without any of these names the entry keeps three lines.
  if (const char* const amount = first_name(event, {"amount", "damage", "healing", "value"})) {
    entry += fill("\n%s %s", {amount, event[amount]});
  }
  return entry;
}

// Begins the checks once the screen has taken the place of the one before.
void Phase2Diagnostics::ready() {
  at_frame_end([this] { start(show_outcome()); });
}

// Runs the checks and tells everybody what they gave.
Task<> Phase2Diagnostics::show_outcome() {
  // Everything below needs the finished model, so nothing is drawn before the checks have ended.
  const Value model = co_await controller_.run();
  build(model);
  publish(model);
  print(model);
  UiMotion::finish_boot(*this);
}

void Phase2Diagnostics::build(const Value& model) {
  const Value battle = model["battle"];
  const Value replay = model["replay"];
  const Value coverage = model["coverage"];
  const Value recovery = model["recovery"];
  const int64_t events = battle.integer("event_count");
  // A battle may do without any draws, so 0 counts as good. The fallback of -1 tells a missing
  // count from a real 0 and turns the card red.
  const int64_t draws = battle.integer("rng_draws", -1);
  // One card stands for both proofs, so it is green only if both flags are set.
  const bool summoned = coverage.flag("summon") && coverage.flag("boss_phase");

  auto& page = DiagnosticPage::open(*this, DiagnosticPage::DENSE);
  page.add_title("DEVELOPMENT BATTLE REPLAY", "PHASE 2", model.text("status"),
                 "DETERMINISTIC HEADLESS COMBAT");
  page.add_cards(
      {{"FIXTURE", battle.text_or("battle_id", "unavailable"), !battle.empty()},
       {"RESULT", battle.text_or("winner", "none") + "\n" + battle.text_or("outcome", "unknown"),
        battle.flag("ok")},
       {"EVENT SEQUENCE",
        fill("%d events\n%d actions", {events, battle.integer("action_opportunities")}),
        events > 0},
       {"BATTLE RNG", fill("%d raw draws\nstate saved", {draws}), draws >= 0},
       hash_card("INPUT SNAPSHOT HASH", battle.text("input_hash")),
       hash_card("EVENT STREAM HASH", battle.text("event_hash")),
       hash_card("FINAL STATE HASH", battle.text("final_state_hash")),
       hash_card("RESULT HASH", battle.text("result_hash")),
       {"1× / 6× REPLAY", replay.flag("ok") ? "same event hash" : "hash mismatch",
        replay.flag("ok")},
       {"INTERRUPT RECOVERY", recovery.text_or("status", "not checked"), recovery.flag("ok")},
       {"GRID\nINTENT\nSTATUS", coverage.text_or("formation_summary", "not checked"),
        coverage.flag("formation") && coverage.flag("intent") && coverage.flag("status")},
       {"SUMMON\nBOSS PHASE", summoned ? "hound + pursuer reinforcement" : "proof missing",
        summoned}});
  // The log follows the formations, and the footer closes the page, since each call appends below
  // the one before.
  page.add_section("FROZEN 3×3 FORMATIONS");
  add_formations(page, battle["formation_lines"]);
  page.add_section("SAVED EVENT SEQUENCE");
  add_events(page, battle["events"]);
  page.add_errors(model["errors"]);
  page.add_footer("STAGE GATE\nHEADLESS COMBAT\nNO MAP\nNO STORY UI");
}
