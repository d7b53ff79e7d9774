/*
 * Shows the balance results that a summary file holds; no battle is run here. read_summary() turns
 * whatever it finds into an object with every expected field, and the rest of the code relies on
 * that. The summary then goes to build_page(), publish() and print() without being changed. Rates
 * travel as whole basis points and become percentages only for the screen.
 */
#include "ui_dev/diagnostics/phase3_diagnostics.h"

#include <string>

#include "core/host.h"
#include "core/json.h"
#include "core/text_format.h"
#include "engine/control/grid.h"
#include "lab/balance/formal_summary.h"
#include "ui_dev/diagnostics/diagnostic_report.h"
#include "ui_dev/ui_motion.h"

using Dark = DiagnosticLook;
using TextFormat::fill;

namespace {

// The total must match exactly: a larger sample turns the card red just as a smaller one does.
constexpr int64_t kFormalSamples = 1200;

// How the ids of the four builds begin, and what each of them is.
struct BuildClass {
  const char* prefix;
  const char* label;
  const char* rate;  // the data attribute with its win rate
};
// No prefix is the beginning of another, so an id matches one entry at most and the order of the
// entries doesn't matter for the search.
constexpr BuildClass kClasses[] = {
    {"build_a_", "A\nLOW WILDERNESS ROUTE", "buildARate"},
    {"build_b_", "B\nONE GOBLIN C-DUNGEON", "buildBRate"},
    {"build_c_", "C\nAILIN MAGIC SURVIVAL", "buildCRate"},
    {"build_d_", "D\nDOUBLE C-DUNGEON", "buildDRate"},
};

// The class that an id names, or nothing.
const BuildClass* class_of(const std::string& build_id) {
  // Only the beginning counts, so whatever follows "build_b_" still leads to the second entry. The
  // pointer leads into a constant table and stays valid; it is null for unknown and empty ids.
  for (const BuildClass& one : kClasses) {
    if (build_id.starts_with(one.prefix)) return &one;
  }
  return nullptr;
}

// What stands for a summary that cannot be read.
Value failed(const char* reason) {
  // It has the shape of a real summary, so a missing or broken file takes the same path to the
  // screen and shows its reason in the footer.
  return Object{
      {"status", "FAIL"}, {"source_audit_status", "FAIL"}, {"failures", Value::array({reason})}};
}

// The summary, with something in each of its fields.
Value read_summary() {
  const FileText file = host().resources->read(FormalSummary::PATH);
  Value summary =
      file.ok() ? Json::parse(file.text.as_text()).value : failed("formal summary is missing");
  // Catches a file that was read but didn't yield an object, such as a list or a bare number.
  if (!summary.is_object()) summary = failed("formal summary is invalid");
  // The substitutes are the unfavourable values, "FAIL", false and 0, so a field that the file
  // leaves out can't pass for a success.
  Value whole = Object{
      {"status", "FAIL"},          {"source_audit_status", "FAIL"}, {"total_samples", 0},
      {"samples_per_build", 0},    {"replay_every_sample", false},  {"gradient_pass", false},
      {"content_hash", ""},        {"source_trace_hash", ""},       {"suite_hash", ""},
      {"battle_rules_version", 0}, {"content_version", "unknown"},  {"failures", Value::array()},
      {"builds", Value::array()}};
  // The file's own fields come second and replace the substitutes. Fields without a substitute are
  // taken over as well.
  for (const auto& [name, value] : summary.members()) whole.set(name, value);
  return whole;
}

std::string percent(int64_t basis_points) {
  // 100 basis points are one percent, so 5234 gives "52.34%". The cast comes before the division,
  // which would otherwise drop the decimals.
  return fill("%.2f%%", {static_cast<double>(basis_points) / 100});
}

std::string range(const Value& bounds) {
  // Bounds need a lower and an upper end; a missing or odd-sized list isn't read at all. The pair
  // 4500 and 5500 gives "45.00%–55.00%".
  if (bounds.size() != 2) return "unavailable";
  return percent(bounds[0].as_int()) + "–" + percent(bounds[1].as_int());
}

const char* pass_or_fail(bool passed) {
  return passed ? "PASS" : "FAIL";
}

// The size of all figures.
std::unique_ptr<Label> small_text(const std::string& value, const Color& color) {
  return DiagnosticPage::text(value, 19, color);
}

void add_build(DiagnosticPage& page, const Value& build) {
  const bool passed = build.flag("target_pass");
  const std::string& id = build.text("build_id");
  const BuildClass* const known = class_of(id);
  // A known class gives its label, an unknown one its raw id, and only a build without an id is
  // called "UNKNOWN BUILD".
  const std::string label = known ? known->label : id.empty() ? "UNKNOWN BUILD" : id;
  const Value shares = build["shares"];

  // The border, the heading's verdict and the first column share one colour, so a failed target
  // stands out in the whole card.
  auto& card = page.add_panel(DiagnosticPage::CARD, 8, 2, Dark::verdict(passed));
  auto& heading = card.add<Row>(16);
  heading.add(DiagnosticPage::text(label, 24, Dark::INK)).grow_width();
  heading.add(DiagnosticPage::text(pass_or_fail(passed), 24, Dark::verdict(passed)))
      .set_wraps(false);
  // The middle column has the longest lines.
  auto& figures = card.add<Row>(16);
  // The three columns share the width as 4, 5 and 4 parts of 13.
  figures
      .add(small_text(fill("%d–%d \n %s actual \n target %s \n Wilson %s",
                           {build.integer("wins"), build.integer("losses"),
                            percent(build.integer("win_rate_bp")), range(build["target"]),
                            range(build["wilson_95_bp"])}),
                      Dark::verdict(passed)))
      .grow_width(4);
  figures
      .add(
          small_text(fill("Damage share  Prince %s \n Partner %s \n Hire %s \n Summon %s",
                          {percent(shares.integer("prince")), percent(shares.integer("partner")),
                           percent(shares.integer("hireling")), percent(shares.integer("summon"))}),
                     Dark::MUTED))
      .grow_width(5);
  // The average is stored as a whole number of hundredths, so 1234 is shown as "12.34".
  figures
      .add(small_text(fill("%s\ncontribution gate %s\navg %.2f actions",
                           {build.flag("prepared") ? "prepared" : "normal",
                            pass_or_fail(build.flag("share_gate_pass")),
                            static_cast<double>(build.integer("average_actions_x100")) / 100}),
                      Dark::GOLD))
      .grow_width(4);
}

void build_page(Panel& screen, const Value& summary) {
  const bool replayed = summary.flag("replay_every_sample");
  const bool rising = summary.flag("gradient_pass");
  const int64_t total = summary.integer("total_samples");
  const std::string& audit = summary.text("source_audit_status");

  // A copy, because DENSE is constant and shared with other pages. The page copies the sizes once
  // more, so this local may end with the function.
  DiagnosticPage::Sizes sizes = DiagnosticPage::DENSE;
  sizes.card.y = 118;  // the whole page is seen at once
  auto& page = DiagnosticPage::open(screen, sizes);
  page.add_title("DEVELOPMENT BALANCE GATE", "PHASE 3", summary.text("status"),
                 "1,200 DETERMINISTIC FIRST-PURSUER BATTLES");
  page.add_cards(
      {{"FORMAL SAMPLE", fill("%d total\n%d each", {total, summary.integer("samples_per_build")}),
        total == kFormalSamples},
       {"SOURCE AUDIT", audit, audit == "PASS"},
       {"FULL REPLAY", replayed ? "every sample" : "incomplete", replayed},
       {"STRENGTH GRADIENT", rising ? "A < B/C < D" : "failed", rising}});
  page.add_section("FOUR LEGAL CHAPTER 1 BUILDS");
  // Entries that aren't objects are passed over, here and in publish(), so both tell of the same
  // builds.
  for (const Value& build : summary["builds"]) {
    if (build.is_object()) add_build(page, build);
  }
  if (summary["builds"].empty()) {
    page.add(small_text("No formal build result available.", Dark::FAIL));
  }
  auto& hashes = page.add_panel(DiagnosticPage::LOG, 0).add<Grid>(2, Vec2{16, 10});
  // Naming std::pair in the first entry gives the list its type, which the braces of the others
  // are then converted to.
  for (const auto& [heading, field] : {std::pair("CONTENT", "content_hash"),
                                       {"SOURCES", "source_trace_hash"},
                                       {"SUITE", "suite_hash"}}) {
    const std::string hash = DiagnosticPage::short_hash(summary.text(field));
    hashes.add(small_text(heading + (" \n " + hash), Dark::INK)).grow_width();
  }
  // The fourth cell, beside the three hashes, fills the second row of the grid.
  hashes.add(small_text(fill("BATTLE RULES v%d \n CONTENT %s",
                             {summary.integer("battle_rules_version"), summary["content_version"]}),
                        Dark::INK));
  const Value failures = summary["failures"];
  // The footer has one place for two uses: the reasons for a failure take it over in red, and the
  // usual lines appear only when there are none.
  if (failures.empty()) {
    page.add_footer(
        "STAGE GATE\nSOURCE-AUDITED DATA + HEADLESS BALANCE\nNO MAP / STORY / FORMAL UI");
  } else {
    page.add_footer("FAILURES\n" + TextFormat::joined(failures), Dark::FAIL);
  }
}

// What the browser's automation reads.
void publish(const Value& summary) {
  Value fields =
      Object{{"phase3Status", TextFormat::lowercase(summary.text("status"))},
             {"sourceAuditStatus", TextFormat::lowercase(summary.text("source_audit_status"))},
             {"totalSamples", summary.integer("total_samples")},
             {"replayEverySample", summary.flag("replay_every_sample")},
             {"gradientStatus", summary.flag("gradient_pass")},
             {"contentHash", summary["content_hash"]},
             {"sourceTraceHash", summary["source_trace_hash"]},
             {"suiteHash", summary["suite_hash"]},
             {"battleRulesVersion", summary.integer("battle_rules_version")},
             {"shareGates", true}};
  for (const Value& build : summary["builds"]) {
    if (!build.is_object()) continue;
    // The flag starts as true and can only fall: one build that misses its gate settles it for all
    // of them.
    if (!build.flag("share_gate_pass")) fields.set("shareGates", false);
    if (const BuildClass* const known = class_of(build.text("build_id"))) {
      // The rate goes out in basis points, 5234 rather than "52.34%". A build of unknown class has
      // no attribute to go to and is left out.
      fields.set(known->rate, build.integer("win_rate_bp"));
    }
  }
  DiagnosticReport::publish(fields);
}

// One line for whoever reads the console.
void print(const Value& summary) {
  Value line = Object{};
  // These fields are copied as they stand. Each has a substitute in read_summary(), so the line
  // has the same names even when the file is missing.
  for (const char* field :
       {"status", "source_audit_status", "total_samples", "replay_every_sample", "gradient_pass",
        "content_hash", "source_trace_hash", "suite_hash", "builds", "failures"}) {
    line.set(field, summary[field]);
  }
  DiagnosticReport::print(3, line);
}

}  // namespace

// Reads the summary once and tells everybody what stands there.
void Phase3Diagnostics::ready() {
  // Reading is done on the spot, so unlike the screens that await a controller, this one needs no
  // coroutine and is complete when ready() returns.
  const Value summary = read_summary();
  build_page(*this, summary);
  publish(summary);
  print(summary);
  UiMotion::finish_boot(*this);
}
