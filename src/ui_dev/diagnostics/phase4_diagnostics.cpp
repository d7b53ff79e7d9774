/*
 * Drives the screen: it loads the content and the stored run, sends commands to the world and
 * draws the outcome. ready() builds the two containers and starts open(), which begins a new run
 * if the old one doesn't fit and ends in refresh(). Commands pass through send() and
 * run_command(), which holds busy_ while it waits, sets status_ and refreshes. refresh() stores a
 * new snapshot_, and the drawing methods and the published facts both read that, together with
 * move_ and status_.
 */
#include "ui_dev/diagnostics/phase4_diagnostics.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/control/scroll_area.h"
#include "services/content_checks/content_loader.h"
#include "services/content_checks/source_lines.h"
#include "services/documents/interaction_feedback.h"
#include "services/saves/state_factory.h"
#include "services/text/filled_text.h"
#include "ui_dev/diagnostics/diagnostic_report.h"
#include "ui_dev/diagnostics/phase4_contract.h"
#include "ui_dev/ui_motion.h"

namespace {

// Each new run gets this same id.
constexpr char kRunId[] = "phase4-diagnostic-run";

// Keys of texts. status_ can hold such a key as it is, like this one, or a text that was filled
// from one.
constexpr char kReady[] = "text_code_ui_phase4_diagnostics_ab27f80d046f";
constexpr char kNoContent[] = "text_code_ui_phase4_diagnostics_fbed977c2011";
constexpr char kNoSnapshot[] = "text_code_ui_phase4_diagnostics_616d976f4044";
constexpr char kDone[] = "text_code_ui_phase4_diagnostics_bf7fb7ea7492";
constexpr char kFailed[] = "text_code_ui_phase4_diagnostics_4175d7ded0ca";
constexpr char kMove[] = "text_code_ui_phase4_diagnostics_fa96079c3b2f";
constexpr char kNoWay[] = "text_code_ui_phase4_diagnostics_c7b01f69a9d5";
constexpr char kReset[] = "text_code_ui_phase4_diagnostics_cc92cb4b8980";
constexpr char kSwitchPartner[] = "text_code_ui_phase4_diagnostics_09b787eacae5";
constexpr char kFormation[] = "text_code_ui_phase4_diagnostics_2b273a9b5f12";
constexpr char kService[] = "text_code_ui_phase4_diagnostics_d4c22b5359f6";

// The order of the names is their rank: the first one with a text wins. With {"code", "step"}, an
// empty code and the step "save" give "save", and two empty ones give "unknown".
std::string first_text(const Value& answer, std::initializer_list<const char*> names) {
  for (const char* const name : names) {
    if (!answer.text(name).empty()) return answer.text(name);
  }
  return "unknown";
}

}  // namespace

void Phase4Diagnostics::ready() {
  status_ = kReady;
  // page_ points to the innermost column, not to the scroll area, so clearing it later leaves the
  // frame and the scrolling in place.
  page_ = &add<ScrollArea>()
               .cover()
               .add<Panel>(DiagnosticLook::card(DiagnosticLook::PANEL, 24, {34, 64, 34, 36}, 4))
               .add<Column>(14);
  popups_ = &add<Area>().cover();
  // page_ and popups_ have to be set before open() runs, because the drawing methods use them
  // without a check.
  at_frame_end([this] { start(open()); });
}

// Goes on with the run of the last time, unless the game has changed since.
Task<> Phase4Diagnostics::open() {
  // Stands ahead of the loading, so it happens even when the content turns out to be broken.
  UiMotion::finish_boot(*this);
  // Without content there is no hash to compare and no world to show, so a failure ends here,
  // before the stored run is touched.
  const Value loaded = ContentLoader::load_from_root(content_);
  if (!loaded.flag("ok")) {
    status_ = filled_text(kNoContent, {SourceLines::tell(loaded["errors"])});
    show_error();
    co_return;
  }
  const Value run = co_await saves_.load("run");
  const Value document = run["document"];
  // One mismatch is enough to drop the stored run. Changed content gives another hash, and a run
  // begun with the old content could name things the new one doesn't have.
  if (!run.flag("ok") || document.text("content_hash") != content_.get_content_hash() ||
      document.text("game_version") != StateFactory::DEFAULT_GAME_VERSION) {
    // Awaited directly and not through send(), as the page has no buttons yet that could get in
    // between. If it fails, the refresh below still follows and shows the reason as the status,
    // unless the snapshot fails as well and replaces it.
    const Value begun = co_await reset_run();
    if (!begun.flag("ok")) {
      status_ =
          filled_text(kFailed, {kReset, first_text(begun, {"code", "step"}), begun.text("error")});
    }
  }
  co_await refresh();
}

void Phase4Diagnostics::send(const std::string& label, Task<Value> command) {
  // While another command runs, the new task is dropped here without being awaited, and the status
  // stays as it was.
  if (!busy_) start(run_command(label, std::move(command)));
}

// The label is taken by value because a coroutine outlives the call that started it. A reference
// to the caller's text could dangle after the first wait.
Task<> Phase4Diagnostics::run_command(std::string label, Task<Value> command) {
  busy_ = true;
  const Value answer = co_await std::move(command);
  busy_ = false;
  status_ = answer.flag("ok") ? filled_text(kDone, {label})
                              : filled_text(kFailed, {label, first_text(answer, {"code", "step"}),
                                                      answer.text("error")});
  // A refused command keeps the waiting move, so its popup is still there after the refresh.
  // Success of whatever command discards it, since the move was worked out for the world as it was
  // before.
  if (answer.flag("ok")) move_ = Object{};
  co_await refresh();
}

// A neighbour that costs too much time is kept as well: add_move() then shows what is missing and
// disables the button. Other places change the status and leave move_ alone.
Task<> Phase4Diagnostics::preview_move(std::string map_id) {
  const Value move = co_await world_.preview_move(map_id);
  if (move.flag("ok") && move.flag("adjacent")) {
    move_ = move;
  } else {
    status_ = filled_text(kNoWay, {first_text(move, {"code", "disabled_reason"})});
  }
  co_await refresh();
}

// Asks for what was shown, so that a price that has changed since is refused.
void Phase4Diagnostics::confirm_move() {
  send(kMove, world_.confirm_move(move_.text("target_map_id"), move_.text("source_map_id"),
                                  move_.integer("time_cost")));
}

// Both are cleared before the command, so that neither popup comes back when the page is drawn
// again. run_command() alone would drop the move only after a success and would never touch the
// letters.
void Phase4Diagnostics::reset() {
  shows_letters_ = false;
  move_ = Object{};
  send(kReset, reset_run());
}

// Failures are handed back as they are, because both callers look for "code", "step" and "error"
// in them.
Task<Value> Phase4Diagnostics::reset_run() {
  const Value prepared = co_await saves_.prepare_new_run_persistence(true);
  if (!prepared.flag("ok")) co_return prepared;
  // The same seed goes into the state and into the generator whose streams are stored with it. As
  // it is a constant, each new run starts with the same random streams.
  Value run = StateFactory::create_run_state(
      kRunId, content_.get_content_version(), content_.get_content_hash(), DIAGNOSTIC_SEED,
      RngService::RNG_RULES_VERSION, RngService(DIAGNOSTIC_SEED).export_state());
  run.set("chapter1", "intro_seen", true);  // nobody tells it here
  // Stored under the name that open() loads.
  co_return co_await saves_.save("run", run);
}

// Two kinds need more than the id: a formation is saved again from the party's own default, and a
// change of partner needs the next one worked out. Both read snapshot_, the party as it was drawn
// last.
void Phase4Diagnostics::use_service(const std::string& service_id) {
  const std::string kind = content_.get_definition("services", service_id).text("service_kind");
  const Value party = snapshot_["chapter1"]["party"];
  if (kind == "formation") {
    send(kFormation, world_.save_default_formation(party["default_formation"]));
  } else if (kind == "switch_partner") {
    send(kSwitchPartner, world_.switch_partner(next_partner(party)));
  } else {
    send(filled_text(kService, {service_id}), world_.use_service(service_id));
  }
}

// The companion after the one who comes along; behind the last one nobody does.
std::string Phase4Diagnostics::next_partner(const Value& party) {
  // The empty id stands for nobody and sorts ahead of the others. With "a" and "b" recruited,
  // presses lead from "" to "a", to "b" and back to "".
  std::vector<std::string> choices = {""};
  for (const auto& [id, partner] : party["recruited_partners"].members()) {
    if (partner.flag("recruited")) choices.push_back(id);
  }
  std::ranges::sort(choices);
  const auto active = std::ranges::find(choices, party.text("active_partner_id"));
  // An active partner who isn't among the recruited ones also leads to nobody. The end is tested
  // first, because stepping past it would be undefined.
  return active == choices.end() || active + 1 == choices.end() ? "" : active[1];
}

Task<> Phase4Diagnostics::refresh() {
  const Value snapshot = co_await look();
  // On failure snapshot_ keeps its old value, and nothing is published or printed.
  if (!snapshot.flag("ok")) {
    status_ = filled_text(kNoSnapshot, {first_text(snapshot, {"error", "code"})});
    show_error();
    co_return;
  }
  // Has to come before show_page(), whose parts take no argument for the snapshot and read this
  // member.
  snapshot_ = snapshot;
  show_page();
  const std::string& hash = content_.get_content_hash();
  DiagnosticReport::publish(Phase4Contract::page_facts(snapshot_, move_, hash));
  DiagnosticReport::print(4, Phase4Contract::console_facts(snapshot_, hash));
}

// Puts the receipts away that the game would have the player read.
Task<Value> Phase4Diagnostics::look() {
  Value snapshot = co_await world_.snapshot();
  // Each acknowledgement answers with the next snapshot, which is searched again, so two receipts
  // take two rounds. A failed answer ends the loop too and goes back to refresh(), which reports
  // it.
  while (snapshot.flag("ok")) {
    const Value receipt = InteractionFeedback::pending(snapshot["chapter1"]);
    if (receipt.empty()) break;
    snapshot = co_await world_.acknowledge_result(receipt.text("id"), true);
  }
  co_return snapshot;
}
