#pragma once

#include <array>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "sim/battle/exact_integer.h"
#include "sim/battle/phase_rule.h"
#include "sim/battle/unit.h"
#include "sim/battle/unit_list.h"
#include "sim/rng/xoshiro128ss.h"

namespace battles {

enum class Outcome { kInProgress, kVictory, kDefeat, kFailed };

// The state of one battle. What happens in it stands in the files around this one, as functions
// that take it.
//
// Nothing may depend on anything but the input: every draw comes from `rng`, and wherever an order
// matters units and passives are taken by their ids.
class Battle {
 public:
  // From an input that was accepted.
  Battle(const Value& input, const Xoshiro128SS& rng);

  Unit* find(std::string_view id) const;
  // All that ever fought for a team, ascending by id.
  const std::vector<Unit*>& roster(Team team) const { return teams_[static_cast<size_t>(team)]; }
  // Ascending by id, as every list of living units is.
  UnitList living(Team team) const;
  UnitList living() const;
  UnitList opponents(const Unit& unit) const { return living(opposing(unit.team)); }
  UnitList allies(const Unit& unit) const { return living(unit.team); }
  // The first living prince of a team, or null.
  Unit* prince(Team team) const;
  int64_t total_living_hp();
  // Whether the prince has that trait from an earlier victory; older battles know none.
  bool has_campaign_trait(const Unit& unit, std::string_view trait) const;

  // Makes a unit and lets it join its team.
  Unit& add(const Value& document, Team team);
  // One of them by chance; a single one needs no draw. Null when there is none.
  Unit* pick(const UnitList& candidates);

  // Tells what has just happened. The members stand in ascending order of their names.
  void emit(std::string_view type, std::initializer_list<Member> members);
  // A battle that would fill the memory ends as failed. What repeats something by a number from a
  // document asks this too.
  bool is_log_full() const { return events.size() >= kMostEvents; }

  bool in_progress() const { return outcome == Outcome::kInProgress; }
  void decide(Outcome outcome, Team winner, const char* reason);
  // Decides the battle when one side is beaten; defeat is looked at before victory.
  void check_victory();
  // Ends the battle as failed. Only the first fault counts.
  void fail(const Failure& failure);
  // Ends a battle that would go on for ever.
  void abort(const char* code, const char* message);

  // Sums, ratios and comparisons whose faults end the battle; the step goes on with 0.
  int64_t sum(int64_t left, int64_t right, const char* label);
  int64_t ratio(int64_t value, int64_t maximum, const char* label);
  // -1, 0 or 1 as a × b is less than, equal to or greater than c × d; nothing after a fault.
  std::optional<int> compare_products(int64_t a, int64_t b, int64_t c, int64_t d,
                                      const char* label);
  // Whether a unit's health is below a share of its full one, or just there where that counts too.
  bool hp_within(const Unit& unit, int64_t basis_points, bool inclusive, const char* label);

  // Counters in a unit's passive state.
  int64_t count_up(Unit& unit, const std::string& key, const char* label);

  int64_t rules_version;
  int64_t build_effect_scope_version;
  Value id;
  Value content_hash;
  Value flags;
  Value summon_blueprints;
  std::vector<PhaseRule> phase_rules;
  Xoshiro128SS rng;

  Value events = Value::array();
  Outcome outcome = Outcome::kInProgress;
  Value winner = "";
  Failure failure;

  int64_t action_opportunities = 0;
  int64_t no_hp_change_opportunities = 0;
  int64_t bleed_layer_serial = 0;
  int64_t summon_serial = 0;
  int reaction_depth = 0;
  bool reactions_exhausted = false;

 private:
  static constexpr size_t kMostEvents = 200000;

  void emit_failure(const std::string& code, const std::string& message);

  std::vector<std::unique_ptr<Unit>> units_;
  std::array<std::vector<Unit*>, 2> teams_;
};

// A passive's limit of uses; 0 means no limit.
constexpr bool limit_available(int64_t used, int64_t limit) {
  return limit == 0 || used < limit;
}

}  // namespace battles
