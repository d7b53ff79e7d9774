#include "measure_balance/balance_table.h"

#include <algorithm>
#include <vector>

#include "core/text_format.h"

using TextFormat::fill;

namespace {

std::string percent(const Value& bp) {
  return TextFormat::decimals(static_cast<double>(bp.as_int()) / 100, 1);
}
std::string hundredths(const Value& value) {
  return TextFormat::decimals(static_cast<double>(value.as_int()) / 100, 1);
}
std::string range(const Value& bounds) {
  return percent(bounds[0]) + "-" + percent(bounds[1]);
}

// Columns as wide as their widest cell, the first one to the left.
std::string aligned(const std::vector<std::vector<std::string>>& rows) {
  std::vector<size_t> widths(rows.front().size());
  for (const auto& row : rows) {
    for (size_t i = 0; i < row.size(); ++i) widths[i] = std::max(widths[i], row[i].size());
  }
  std::string text;
  for (const auto& row : rows) {
    for (size_t i = 0; i < row.size(); ++i) {
      const std::string gap(widths[i] - row[i].size(), ' ');
      text += i == 0 ? row[i] + gap : "  " + gap + row[i];
    }
    text += "\n";
  }
  return text;
}

// How often each skill was used in one battle, the most frequent first.
std::string skills_per_battle(const Value& build) {
  Value counts = Value::array();
  for (const auto& [id, count] : build["skill_counts"].members()) {
    counts.push(Value::array({id, count}));
  }
  counts.sort([](const Value& a, const Value& b) { return a[1].as_int() > b[1].as_int(); });
  std::string text;
  const double battles = static_cast<double>(std::max<int64_t>(1, build.integer("valid_samples")));
  for (const Value& skill : counts) {
    const double often = static_cast<double>(skill[1].as_int()) / battles;
    text += fill("  %s %s", {skill[0], TextFormat::decimals(often, 1)});
  }
  return text;
}

}  // namespace

std::string balance_table(const Value& report) {
  std::vector<std::vector<std::string>> rates = {{"won %", "won", "", "wanted", "certain to 95%",
                                                  "actions", "prince hp left", "captain hp left",
                                                  "phase 2 %"}};
  std::vector<std::vector<std::string>> shares = {
      {"share of damage %", "prince", "partner", "hireling", "summon", "bleeding"}};
  std::string details;
  for (const Value& build : report["builds"]) {
    const std::string& id = build.text("build_id");
    const Value share = build["damage_share_bp"];
    rates.push_back({id, percent(build["win_rate_bp"]), build.flag("target_pass") ? "" : "FAILS",
                     range(build["target_win_rate_bp"]), range(build["wilson_95_bp"]),
                     hundredths(build["average_actions_x100"]),
                     hundredths(build["average_surviving_prince_hp_x100"]),
                     hundredths(build["average_captain_hp_in_losses_x100"]),
                     percent(build["phase_two_entry_rate_bp"])});
    shares.push_back({id, percent(share["prince"]), percent(share["partner"]),
                      percent(share["hireling"]), percent(share["summon"]),
                      percent(build["bleed_damage_share_bp"])});
    details += id + ":" + skills_per_battle(build) + "\n";
    for (const Value& failure : build["damage_share_gate_failures"]) {
      details += "  FAILS: share of damage " + failure.as_text() + "\n";
    }
  }
  std::string text;
  if (rates.size() > 1) {
    text = aligned(rates) + "\n" + aligned(shares) + "\nskills in one battle\n" + details + "\n";
    if (!report.flag("gradient_pass")) {
      text += "FAILS: A must win less than B and C, and neither of them more than D.\n";
    }
    if (!report.flag("prepared_flag_coverage")) {
      text += "FAILS: some builds must meet the pursuer prepared, and some must not.\n";
    }
  }
  for (const Value& failure : report["failures"]) text += "FAILS: " + failure.as_text() + "\n";
  return text + report.text("status") + "\n";
}
