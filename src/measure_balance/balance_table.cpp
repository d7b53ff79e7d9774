/*
 * Lays a balance report out as plain text. Three builders turn the builds into rows of cells, one
 * for results, one for shares of damage and one for skills, and aligned pads each set into a
 * table. balance_table joins them, then adds a line for each gate or failure and ends with the
 * status. The builders share one rule: the first row is the header, and no later row may have more
 * cells.
 */
#include "measure_balance/balance_table.h"

#include <algorithm>
#include <vector>

#include "core/text_format.h"

namespace {

using Rows = std::vector<std::vector<std::string>>;

// Basis points as a percentage, and averages times a hundred as themselves.
std::string hundredths(int64_t value) {
  // Divides as a floating-point number to keep the fraction: 5234 gives 52.34, where whole numbers
  // would give 52.
  return TextFormat::decimals(static_cast<double>(value) / 100, 1);
}

// Two percentages.
std::string range(const Value& bounds) {
  return hundredths(bounds[0].as_int()) + "-" + hundredths(bounds[1].as_int());
}

// Columns as wide as their widest cell, the first one to the left.
std::string aligned(const Rows& rows) {
  // Needs at least one row, and the first one sets the number of columns. Widths count bytes, so a
  // letter of several bytes would shift its column.
  std::vector<size_t> widths(rows.front().size());
  for (const auto& row : rows) {
    for (size_t i = 0; i < row.size(); ++i) widths[i] = std::max(widths[i], row[i].size());
  }
  std::string text;
  for (const auto& row : rows) {
    for (size_t i = 0; i < row.size(); ++i) {
      const std::string gap(widths[i] - row[i].size(), ' ');
      // Blanks go after the text in the first column and before it in the others, so that numbers
      // line up at their right edge.
      text += i == 0 ? row[i] + gap : "  " + gap + row[i];
    }
    text += "\n";
  }
  return text + "\n";
}

// Who wins how often, and how it goes.
Rows rates(const Value& builds) {
  // The third header is empty because its cells stay blank unless a build misses its target.
  Rows rows = {{"won %", "won", "", "wanted", "certain to 95%", "actions", "prince hp left",
                "captain hp left", "phase 2 %"}};
  for (const Value& build : builds) {
    rows.push_back({build.text("build_id"), hundredths(build.integer("win_rate_bp")),
                    build.flag("target_pass") ? "" : "FAILS", range(build["target_win_rate_bp"]),
                    range(build["wilson_95_bp"]), hundredths(build.integer("average_actions_x100")),
                    hundredths(build.integer("average_surviving_prince_hp_x100")),
                    hundredths(build.integer("average_captain_hp_in_losses_x100")),
                    hundredths(build.integer("phase_two_entry_rate_bp"))});
  }
  return rows;
}

// Whose damage it is.
Rows shares(const Value& builds) {
  Rows rows = {{"share of damage %", "prince", "partner", "hireling", "summon", "bleeding"}};
  for (const Value& build : builds) {
    const Value share = build["damage_share_bp"];
    rows.push_back({build.text("build_id"), hundredths(share.integer("prince")),
                    hundredths(share.integer("partner")), hundredths(share.integer("hireling")),
                    hundredths(share.integer("summon")),
                    hundredths(build.integer("bleed_damage_share_bp"))});
  }
  return rows;
}

// How often each skill was used in one battle, with a column for each build.
Rows skills(const Value& builds) {
  Value used = Object{};
  for (const Value& build : builds) {
    // Only the names matter here: a later build overwrites the count, and the real counts are read
    // again below.
    for (const auto& [id, count] : build["skill_counts"].members()) used.set(id, count);
  }
  std::vector<std::string> ids = used.names();
  std::ranges::sort(ids);
  Rows rows = {{"skills in a battle"}};
  for (const Value& build : builds) rows[0].push_back(build.text("build_id").substr(0, 7));
  for (const std::string& id : ids) {
    rows.push_back({id});
    for (const Value& build : builds) {
      const int64_t count = build["skill_counts"].integer(id);
      // At least 1, so that a build without valid battles does not divide by zero.
      const int64_t battles = std::max<int64_t>(1, build.integer("valid_samples"));
      // Multiplied by a hundred first to keep two places: 45 uses in 20 battles give 225, which is
      // 2.25. A blank means not used at all, while one use in 200 battles is rounded down to zero
      // and still shown.
      rows.back().push_back(count == 0 ? "" : hundredths(count * 100 / battles));
    }
  }
  return rows;
}

}  // namespace

// Puts what fails last, where a terminal shows it.
std::string balance_table(const Value& report) {
  const Value builds = report["builds"];
  std::string text;
  // Without builds there is nothing to compare, so the tables and both gates are skipped; the
  // failures and the status still follow.
  if (!builds.empty()) {
    text = aligned(rates(builds)) + aligned(shares(builds)) + aligned(skills(builds));
    if (!report.flag("gradient_pass")) {
      text += "FAILS: A must win less than B and C, and neither of them more than D.\n";
    }
    if (!report.flag("prepared_flag_coverage")) {
      text += "FAILS: some builds must meet the pursuer prepared, and some must not.\n";
    }
  }
  for (const Value& build : builds) {
    for (const Value& failure : build["damage_share_gate_failures"]) {
      text += "FAILS: share of damage of " + build.text("build_id") +
              ", in basis points: " + failure.as_text() + "\n";
    }
  }
  for (const Value& failure : report["failures"]) text += "FAILS: " + failure.as_text() + "\n";
  return text + report.text("status") + "\n";
}
