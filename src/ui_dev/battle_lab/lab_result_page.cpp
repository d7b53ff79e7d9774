/*
 * Lays out the lab's last run as a page. A run without rows gives only a heading and a note;
 * otherwise come the run's mode, a summary for each set of rows, buttons for the replay and for
 * handing out the results, the latest rows and the versions. Everything about the run comes from
 * `lab.last_run`: the texts are read when the page is built, the files are made only when their
 * button is pressed.
 */
#include <algorithm>

#include "core/text_format.h"
#include "services/text/filled_text.h"
#include "ui_dev/battle_lab/battle_lab.h"
#include "ui_dev/battle_lab/lab_files.h"
#include "ui_dev/battle_lab/lab_words.h"

namespace {

// An upper limit: a run with fewer rows shows them all.
constexpr size_t kShownRows = 5;

constexpr char kTitle[] = "text_code_ui_lab_result_page_bb7ef73495dd";
constexpr char kNothing[] = "text_code_ui_lab_result_page_ca4def976732";
constexpr char kFree[] = "text_code_ui_lab_result_page_824ef76c62c5";
constexpr char kFormal[] = "text_code_ui_lab_result_page_fe062cc4afd6";
constexpr char kBuildA[] = "text_code_ui_lab_result_page_27e7c74f483a";
constexpr char kBuildB[] = "text_code_ui_lab_result_page_b93221acdb8a";
constexpr char kSummary[] = "text_code_ui_lab_result_page_528bb4469202";
constexpr char kMechanism[] = "text_code_ui_lab_result_page_5fc77600895e";
constexpr char kReplay[] = "text_code_ui_lab_result_page_96caad8bf1bb";
constexpr char kReport[] = "text_code_ui_lab_result_page_42ac7b3364d5";
constexpr char kTable[] = "text_code_ui_lab_result_page_1ea482af62f0";
constexpr char kLatest[] = "text_code_ui_lab_result_page_b5c2b78ca379";
constexpr char kRow[] = "text_code_ui_lab_result_page_2be5e70d39a0";
constexpr char kVersions[] = "text_code_ui_lab_result_page_8c86d3f5b1c2";

// What the build's artifacts have done in all these battles: artifact to counters.
Value mechanisms_of(const Value& rows) {
  Value sums = Object{};
  for (const Value& row : rows) {
    for (const auto& [source, counters] : row["artifact_mechanisms"].members()) {
      for (const auto& [counter, count] : counters.members()) {
        // Reads the sum so far, which has to count as 0 for a counter not met before. Two rows
        // with 3 and 4 for the same artifact and counter give 0 + 3 = 3, then 3 + 4 = 7.
        sums.set(source, counter, sums[source].integer(counter) + count.as_int());
      }
    }
  }
  return sums;
}

void add_summary(const BattleLab& lab, LabPage& page, const char* build, const Value& rows) {
  const Value all = BattleLabService::aggregate(rows);
  const Value counts = all["counts"];
  page.add_text(filled_text(
      kSummary,
      {build, all["sample_count"], counts["victory"], counts["defeat"], counts["simulation_failed"],
       all["winning_mean_hp"], all["all_mean_hp"], all["median_hp"]}));
  for (const auto& [source, sums] : mechanisms_of(rows).members()) {
    // Four counters have a place in this line; others are summed as well but not shown.
    page.add_text(filled_text(kMechanism, {LabWords::name(lab.content, "artifacts", source),
                                           sums.integer("lifesteal_resolved_actual"),
                                           sums.integer("overheal_shield_resolved_actual"),
                                           sums.integer("shared_damage_actual"),
                                           sums.integer("summon_build_bonus_count")}),
                  UiDesign::MUTED);
  }
}

void add_latest(const Value& rows, LabPage& page) {
  page.add_heading(kLatest);
  // Taking the smaller number keeps the unsigned subtraction from wrapping round. With 12 rows it
  // starts at 12 - 5 = 7 and shows 7 to 11; with 3 rows it starts at 0.
  for (size_t i = rows.size() - std::min(rows.size(), kShownRows); i < rows.size(); ++i) {
    const Value row = rows[i];
    // Samples and steps count from 0 in the rows and from 1 on the page.
    page.add_text(
        filled_text(kRow, {row.integer("sample") + 1, row.integer("step") + 1,
                           LabWords::result(row.text("result")), LabWords::health(row["hp_before"]),
                           LabWords::health(row["hp_after"]), row.integer("actions"),
                           row.integer("prince_damage"), row.integer("prince_summon_damage")}));
  }
}

}  // namespace

void result_page(BattleLab& lab, LabPage& page) {
  const LabRun& run = lab.last_run;
  page.add_heading(kTitle);
  // Leaving here also means that an empty run offers no buttons.
  if (run.rows.empty()) {
    page.add_text(kNothing, UiDesign::MUTED);
    return;
  }
  page.add_text(run.preset.text("mode") == "free" ? kFree : kFormal, UiDesign::RED);
  // The label B goes with `rows` and A with `other_rows`, so A appears only if there is a second
  // set to compare.
  add_summary(lab, page, kBuildB, run.rows);
  if (!run.other_rows.empty()) add_summary(lab, page, kBuildA, run.other_rows);
  // Whether there is a record is asked while the page is built, not at the press.
  page.add_button(
      kReplay, [&lab] { lab.show_playback(); }, !lab.last_record.empty());
  // The handlers hold the lab by reference, so it has to outlive the page's buttons.
  page.add_button(kReport, [&lab] {
    lab.say(LabFiles::hand_out("battle-lab-results.json",
                               LabFiles::pretty(lab.last_run.report(lab.content)),
                               "application/json"));
  });
  page.add_button(kTable, [&lab] {
    lab.say(LabFiles::hand_out("battle-lab-results.csv", lab.last_run.table(),
                               "text/csv;charset=utf-8"));
  });
  add_latest(run.rows, page);
  page.add_text(
      filled_text(kVersions, {BattleLabService::VERSION, lab.content.get_content_version()}),
      UiDesign::MUTED);
}
