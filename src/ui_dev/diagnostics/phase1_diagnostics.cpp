/*
 * Runs the checks of the controller, then gives their single result, the model, to three readers:
 * the page on the screen, the attributes for automation and the line in the console. ready() only
 * schedules show_outcome(), which waits for the model and calls build(), publish() and print() in
 * turn. All three read the same model and change nothing in it, so they can't disagree about a
 * run. Missing fields show as "unknown", "unavailable" or a red card.
 */
#include "ui_dev/diagnostics/phase1_diagnostics.h"

#include "core/text_format.h"
#include "sim/rng/rng_service.h"
#include "ui_dev/diagnostics/diagnostic_report.h"
#include "ui_dev/ui_motion.h"

namespace {

// A hash in four lines.
std::string in_lines(const std::string& hash) {
  constexpr size_t kLine = 16;
  // Only a text of exactly 64 characters is split; anything else is returned whole.
  if (hash.size() != 4 * kLine) return hash;
  std::string lines = hash.substr(0, kLine);
  // The first line is already there, so the loop starts at 16 and runs for 16, 32 and 48. Each
  // pass puts the line break before its piece, which leaves none at the end.
  for (size_t at = kLine; at < hash.size(); at += kLine) lines += "\n" + hash.substr(at, kLine);
  return lines;
}

// What the files of a kind hold.
DiagnosticPage::Card save_card(const char* heading, const Value& files) {
  // The main file alone decides the colour; the status of the backup is only shown. A missing
  // status reads "unknown", which isn't "valid", so the card turns red.
  const Value main = files["main"];
  const std::string status = main.text_or("status", "unknown");
  return {
      heading,
      TextFormat::fill("main %s\ngen %d\nbak %s", {status, main.integer("generation"),
                                                   files["backup"].text_or("status", "unknown")}),
      status == "valid"};
}

// What the browser's automation reads.
void publish(const Value& model) {
  const Value rng = model["rng"];
  // Truths are passed as booleans, because DiagnosticReport::publish() turns just those into
  // "pass" and "fail". The status is compared with "PASS" here for the same reason.
  DiagnosticReport::publish(Object{{"phase1Status", model.text("status") == "PASS"},
                                   {"contentHash", model["content"].text("content_hash")},
                                   {"rngGolden", rng.flag("ok")},
                                   {"rngDerivationGolden", rng.flag("derivation_ok")},
                                   {"runGeneration", model["run"]["main"].integer("generation")},
                                   {"metaGeneration", model["meta"]["main"].integer("generation")},
                                   {"persistenceStatus", model["persistence"].flag("ok")}});
}

// One line for whoever reads the console.
void print(const Value& model) {
  const Value rng = model["rng"];
  // Here booleans stay true and false, unlike in the attributes, and persistence and errors go out
  // whole, with all their details.
  const Value line = Object{{"status", model["status"]},
                            {"content_hash", model["content"].text("content_hash")},
                            {"rng_golden", rng.flag("ok")},
                            {"rng_derivation_golden", rng.flag("derivation_ok")},
                            {"run_generation", model["run"]["main"].integer("generation")},
                            {"meta_generation", model["meta"]["main"].integer("generation")},
                            {"persistence", model["persistence"]},
                            {"errors", model["errors"]}};
  DiagnosticReport::print(1, line);
}

}  // namespace

// Begins the checks once the screen has taken the place of the one before.
void Phase1Diagnostics::ready() {
  at_frame_end([this] { start(show_outcome()); });
}

// Runs the checks and tells everybody what they gave.
Task<> Phase1Diagnostics::show_outcome() {
  // The coroutine pauses here until the checks are done. The model is then a local of the
  // coroutine and stays valid through all the steps below.
  const Value model = co_await controller_.run();
  build(model);
  publish(model);
  print(model);
  UiMotion::finish_boot(*this);
}

void Phase1Diagnostics::build(const Value& model) {
  const Value content = model["content"];
  const std::string& version = content.text("content_version");
  const std::string& hash = content.text("content_hash");
  const Value persistence = model["persistence"];
  const Value sync = persistence["sync"];
  const bool loaded = content.flag("ok");
  const bool draws = model["rng"].flag("ok");

  auto& page = DiagnosticPage::open(*this, DiagnosticPage::ROOMY);
  page.add_title("DEVELOPMENT DIAGNOSTICS", "PHASE 1", model.text("status"),
                 "CONTENT\nRNG\nSAVE FOUNDATIONS");
  // The cards on the RNG rules, the named streams and the rule interpreter describe how things are
  // set up, so their verdict is fixed. The others take theirs from the model.
  page.add_cards(
      {{"CONTENT VALIDATION",
        TextFormat::fill("%s\n%d definitions",
                         {content.text_or("status", "FAIL"), content.integer("definition_count")}),
        loaded},
       {"CONTENT VERSION", version.empty() ? "unavailable" : version, loaded},
       {"CONTENT HASH", hash.empty() ? "unavailable" : in_lines(hash), loaded},
       {"RNG GOLDEN VECTOR", draws ? "PASS\ncore 16 + derivation 16" : "FAIL", draws},
       {"RNG RULES",
        TextFormat::fill("v%d\n%s", {RngService::RNG_RULES_VERSION, Xoshiro128SS::ALGORITHM_ID}),
        true},
       {"NAMED STREAMS", "7 isolated\nstate + call count", true},
       save_card("RUN SAVE", model["run"]),
       save_card("META SAVE", model["meta"]),
       {"PERSISTENCE", sync.text_or("mode", "unknown") + "\n" + sync.text_or("status", "unknown"),
        persistence.flag("ok")},
       {"RULE INTERPRETER", "whitelist\ninteger\natomic", true}});
  page.add_errors(model["errors"]);
  page.add_footer("STAGE GATE\nNO COMBAT\nNO MAP\nNO STORY UI");
}
