#include "lab/balance/build_summary.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "core/text_format.h"
#include "sim/rules/bounded_integer.h"

namespace {

using BoundedInteger::kWhole;

// A part of a whole in integers; nothing of nothing.
int64_t scaled_ratio(int64_t part, int64_t whole, int64_t scale) {
  return whole <= 0 ? 0 : part * scale / whole;
}
// The same in basis points.
int64_t ratio_bp(int64_t part, int64_t whole) {
  return scaled_ratio(part, whole, kWhole);
}

// Of numbers in ascending order.
int64_t median_x100(const std::vector<int64_t>& sorted) {
  if (sorted.empty()) return 0;
  return (sorted[(sorted.size() - 1) / 2] + sorted[sorted.size() / 2]) * 50;
}

// Adds the numbers of one object to those of another.
void merge(Value& sums, const Value& counts) {
  for (const auto& [name, count] : counts.members()) {
    sums.set(name, sums.integer(name) + count.as_int());
  }
}

// Sums what a summary has of every valid sample.
class Sums {
 public:
  explicit Sums(const Value& samples) {
    for (const Value& sample : samples) {
      if (!sample.flag("valid")) {
        anomaly_seeds.push(sample["seed"]);
        continue;
      }
      if (sample.flag("victory")) {
        ++wins;
        prince_hp += sample.integer("prince_hp");
      } else {
        ++losses;
        captain_hp += sample.integer("captain_hp");
        failure_seeds.push(sample["seed"]);
      }
      actions.push_back(sample.integer("action_opportunities"));
      phase_two += sample.flag("phase_two_entered");
      merge(damage, sample["damage"]);
      merge(skills, sample["skills"]);
      merge(death_sources, sample["death_sources"]);
      for (const char* name : {"healing", "shield_absorbed", "defense_points_applied",
                               "defense_reduction_bp_sum", "bleed_damage", "rng_draws"}) {
        figures.set(name, figures.integer(name) + sample.integer(name));
      }
    }
    std::ranges::sort(actions);
  }

  int64_t wins = 0;
  int64_t losses = 0;
  int64_t prince_hp = 0;   // in won battles
  int64_t captain_hp = 0;  // in lost ones
  int64_t phase_two = 0;
  std::vector<int64_t> actions;
  Value figures = Object{};
  Value damage = BuildSummary::no_damage();
  Value skills = Object{};
  Value death_sources = Object{};
  Value failure_seeds = Value::array();
  Value anomaly_seeds = Value::array();
};

}  // namespace

// Counts only the battles that can be trusted.
Value BuildSummary::_summarize_build(const Value& build, const Value& samples) {
  const Sums sums(samples);
  const auto valid = static_cast<int64_t>(sums.actions.size());
  const int64_t win_rate = ratio_bp(sums.wins, valid);
  const int64_t all_actions = std::accumulate(sums.actions.begin(), sums.actions.end(), int64_t{0});

  int64_t all_damage = 0;
  for (const auto& [category, amount] : sums.damage.members()) all_damage += amount.as_int();
  Value shares = Object{};
  for (const auto& [category, amount] : sums.damage.members()) {
    shares.set(category, ratio_bp(amount.as_int(), all_damage));
  }
  const Value share_gate = _damage_share_gate(build, shares);

  const Value target =
      build.has("expected_win_rate_bp") ? build["expected_win_rate_bp"] : Value::array({0, kWhole});
  // The strongest build must be able to win and to lose.
  const bool is_open = build.text("build_class") != "D" || (sums.wins > 0 && sums.losses > 0);
  const bool target_pass = target.size() == 2 && target[0].as_int() <= win_rate &&
                           win_rate <= target[1].as_int() && is_open && share_gate.flag("ok");
  return Object{
      {"build_id", build["build_id"]},
      {"build_version", build["build_version"]},
      {"label", build["label"].to_text()},
      {"route_profile", build["route_profile"].to_text()},
      {"prepared", build.flag("first_pursuer_prepared")},
      {"sample_count", samples.size()},
      {"valid_samples", valid},
      {"wins", sums.wins},
      {"losses", sums.losses},
      {"win_rate_bp", win_rate},
      {"wilson_95_bp", _wilson_interval_bp(sums.wins, valid)},
      {"target_win_rate_bp", target},
      {"target_pass", target_pass},
      {"average_actions_x100", scaled_ratio(all_actions, valid, 100)},
      {"median_actions_x100", median_x100(sums.actions)},
      {"average_surviving_prince_hp_x100", scaled_ratio(sums.prince_hp, sums.wins, 100)},
      {"average_captain_hp_in_losses_x100", scaled_ratio(sums.captain_hp, sums.losses, 100)},
      {"damage_totals", sums.damage},
      {"damage_share_bp", shares},
      {"bleed_damage_share_bp", ratio_bp(sums.figures.integer("bleed_damage"), all_damage)},
      {"damage_share_gate_pass", share_gate["ok"]},
      {"damage_share_gate_failures", share_gate["failures"]},
      {"healing_total", sums.figures.integer("healing")},
      {"shield_absorbed_total", sums.figures.integer("shield_absorbed")},
      {"defense_points_applied_total", sums.figures.integer("defense_points_applied")},
      {"defense_reduction_bp_packet_sum", sums.figures.integer("defense_reduction_bp_sum")},
      {"bleed_damage_total", sums.figures.integer("bleed_damage")},
      {"skill_counts", sums.skills},
      {"death_sources", sums.death_sources},
      {"phase_two_entry_rate_bp", ratio_bp(sums.phase_two, valid)},
      {"failure_seeds", sums.failure_seeds},
      {"anomaly_seeds", sums.anomaly_seeds},
      {"average_rng_draws_x100", scaled_ratio(sums.figures.integer("rng_draws"), valid, 100)},
      {"anomaly_count", sums.anomaly_seeds.size()}};
}

// Asks only for the shares that the build names.
Value BuildSummary::_damage_share_gate(const Value& build, const Value& shares) {
  Value failures = Value::array();
  for (const auto& [category, range] : build["damage_share_gates_bp"].members()) {
    const int64_t share = shares.integer(category);
    if (range.size() != 2) {
      failures.push(category + " gate is malformed");
    } else if (share < range[0].as_int() || share > range[1].as_int()) {
      failures.push(
          TextFormat::fill("%s=%d outside %d..%d", {category, share, range[0], range[1]}));
    }
  }
  return Object{{"ok", failures.empty()}, {"failures", failures}};
}

// Uses Wilson's score interval, which holds for few battles and for rates near 0 and 1 too.
Value BuildSummary::_wilson_interval_bp(int64_t wins, int64_t samples) {
  if (samples <= 0) return Value::array({0, 0});
  constexpr double z = 1.959963984540054;
  const auto n = static_cast<double>(samples);
  const double p = static_cast<double>(wins) / n;
  const double denominator = 1 + z * z / n;
  const double centre = (p + z * z / (2 * n)) / denominator;
  const double margin = z * std::sqrt(p * (1 - p) / n + z * z / (4 * n * n)) / denominator;
  const auto bound = [](double rate) {
    return std::clamp<int64_t>(std::llround(rate * kWhole), 0, kWhole);
  };
  return Value::array({bound(centre - margin), bound(centre + margin)});
}

// Takes only whole numbers from 0 to 10000, the lower one first.
bool BuildSummary::is_bp_range(const Value& range) {
  return range.is_array() && range.size() == 2 && range[0].is_int() && range[1].is_int() &&
         0 <= range[0].as_int() && range[0].as_int() <= range[1].as_int() &&
         range[1].as_int() <= kWhole;
}

// Names every category, so that no reader has to ask whether it is there.
Value BuildSummary::no_damage() {
  return Object{{"prince", 0}, {"partner", 0}, {"hireling", 0}, {"summon", 0}, {"other", 0}};
}
