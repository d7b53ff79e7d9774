// What came of the laboratory's battles: one row for each, and the numbers of many.

#include <algorithm>
#include <map>
#include <vector>

#include "lab/battle_lab_service.h"
#include "lab/lab_damage_ledger.h"
#include "services/documents/fighters.h"
#include "sim/rng/rng_service.h"

namespace {

using Fighters::kPrince;

// Reads the events of one battle once.
class EventTally {
 public:
  // Learns first who fights for whom, and which piece of a build each modifier belongs to.
  explicit EventTally(const Value& record) {
    // Modifiers come from the units as they entered, sides from the final state, so a unit that
    // joined during the battle has a side as long as it is listed at the end. Both tables must be
    // complete before the first event is counted.
    for (const char* team : {"player", "enemy"}) {
      for (const Value& unit : record["input_snapshot"]["teams"][team]) {
        for (const auto& [id, passive] : unit["passives"].members()) {
          if (passive.has("source_id")) {
            // A passive without an instance_id is known by its key. Shield events name this id,
            // and the map leads from it to the source_id under which the effect is counted.
            modifier_sources_[passive.text_or("instance_id", id)] = passive.text("source_id");
          }
        }
      }
      for (const Value& unit : record["final_state"]["teams"][team]) {
        teams_.set(unit.text("instance_id"), team);
      }
    }
    for (const Value& event : record["events"]) count(event);
  }

  const Value& teams() const { return teams_; }
  const Value& skills() const { return skills_; }
  const Value& healing() const { return healing_; }
  const Value& shield_absorbed() const { return shield_absorbed_; }
  const Value& mechanisms() const { return mechanisms_; }

 private:
  // A unit missing from the final state has no side and so doesn't count as the player's.
  bool is_player(const std::string& unit) const { return teams_.text(unit) == "player"; }

  // Raises one of several sums.
  static void add(Value& sums, const std::string& name, int64_t amount) {
    sums.set(name, sums.integer(name) + amount);
  }
  // Raises what one piece of a build has brought about.
  void add_mechanism(const std::string& source, const std::string& counter, int64_t amount) {
    mechanisms_.set(source, counter, mechanisms_[source].integer(counter) + amount);
  }

  // Counts what an event tells; most tell nothing here.
  void count(const Value& event) {
    const std::string& type = event.text("type");
    if (type == "skill_started") {
      const std::string& unit = event.text("unit_id");
      if (is_player(unit)) add(skills_, unit + "/" + event.text("skill_id"), 1);
    } else if (type == "healed") {
      // Credits the healer, not the healed, and only with what was actually restored.
      const std::string& unit = event.text("source_unit");
      if (is_player(unit)) add(healing_, unit, event.integer("actual"));
    } else if (type == "shield_absorbed") {
      // One event can count twice, in separate tables: for the piece of the build that gave the
      // shield, whichever side it is on, and for the player's unit that was shielded.
      const auto modifier = modifier_sources_.find(event.text("source_id"));
      if (modifier != modifier_sources_.end()) {
        add_mechanism(modifier->second, type, event.integer("amount"));
      }
      const std::string& unit = event.text("target_unit");
      if (is_player(unit)) add(shield_absorbed_, unit, event.integer("amount"));
    } else if (type == "unit_died") {
      const auto sharing = sharing_sources_.find(event.text("unit_id"));
      // Needs an earlier shared_damage event for the same unit; a death by any other kind of
      // damage isn't counted, even if the unit had shared some before.
      if (event.text("damage_kind") == "damage_share" && sharing != sharing_sources_.end()) {
        add_mechanism(sharing->second, "summon_share_deaths", 1);
      }
    } else if (type == "summon_build_bonus" || type == "lifesteal_resolved" ||
               type == "overheal_shield_resolved" || type == "shared_damage") {
      count_mechanism(type, event);
    }
  }

  // An effect that a piece of the build has had.
  void count_mechanism(const std::string& type, const Value& event) {
    const std::string& source = event.text("source_id");
    // A later event for the same unit overwrites this, so a death is put down to the source that
    // shared damage with it last.
    if (type == "shared_damage") sharing_sources_[event.text("target_unit")] = source;
    // A lifesteal_resolved event with actual 12 and overheal 3 adds 1 to lifesteal_resolved_count,
    // 12 to lifesteal_resolved_actual and 3 to overheal. That last counter has no type in its
    // name, so a source's different effects add up in it.
    add_mechanism(source, type + "_count", 1);
    if (type == "summon_build_bonus") {
      add_mechanism(source, type + "_bp_sum", event.integer("bonus_bp"));
    } else {
      add_mechanism(source, type + "_actual", event.integer("actual"));
    }
    add_mechanism(source, "overheal", event.integer("overheal"));
    // Keeps the highest number seen rather than a sum: events with 2, 4 and 3 summons leave 4.
    const int64_t most_summons = mechanisms_[source].integer("summon_count_max");
    mechanisms_.set(source, "summon_count_max",
                    std::max(most_summons, event.integer("summon_count")));
  }

  Value teams_ = Object{};  // unit to "player" or "enemy"
  Value skills_ = Object{};
  Value healing_ = Object{};
  Value shield_absorbed_ = Object{};
  Value mechanisms_ = Object{};  // source to counters
  std::map<std::string, std::string> modifier_sources_;
  std::map<std::string, std::string> sharing_sources_;  // by the unit that took the damage
};

// The mean of some numbers; 0 of none.
double mean(const std::vector<int64_t>& values) {
  // Summed as a double so that the division keeps its fraction: 10 and 15 give 12.5.
  double sum = 0;
  for (const int64_t value : values) sum += static_cast<double>(value);
  return values.empty() ? 0 : sum / static_cast<double>(values.size());
}

// The number in the middle, or the mean of the two there; 0 of none.
double median(std::vector<int64_t> values) {
  // Has to come first, since size() - 1 of an empty vector would wrap round to a huge index.
  if (values.empty()) return 0;
  std::ranges::sort(values);
  // Of five values both indexes are 2, so the middle one is averaged with itself; of four they are
  // 1 and 2.
  return mean({values[(values.size() - 1) / 2], values[values.size() / 2]});
}

}  // namespace

Value BattleLabService::summarize(const Value& record) {
  // The tally comes first because the ledger needs its sides to tell whose damage counts.
  const EventTally tally(record);
  const Value damage = LabDamageLedger::read(record, tally.teams());
  const std::string code = record["result"].text_or("code", "simulation_failed");

  Value hp_before = Object{};
  for (const char* team : {"player", "enemy"}) {
    for (const Value& unit : record["input_snapshot"]["teams"][team]) {
      const std::string& id = unit.text("instance_id");
      // Only units present at the start get an entry. Summons that arrive later are therefore
      // missing from hp_after and down_count as well, though their damage is still counted.
      if (tally.teams().text(id) == "player") hp_before.set(id, unit["stats"].integer("hp"));
    }
  }
  Value hp_after = Object{};
  Value definitions = Object{};
  int64_t prince_hp = 0;
  int64_t summon_damage = 0;
  for (const char* team : {"player", "enemy"}) {
    for (const Value& unit : record["final_state"]["teams"][team]) {
      const std::string& id = unit.text("instance_id");
      const int64_t hp = unit["stats"].integer("hp");
      definitions.set(id, unit["definition_id"]);
      if (hp_before.has(id)) hp_after.set(id, hp);
      if (id == kPrince) {
        prince_hp = hp;
      } else if (unit.text("owner_unit_id") == kPrince) {
        summon_damage += damage[id].integer("total");
      }
    }
  }
  int64_t down_count = 0;
  for (const auto& [id, hp] : hp_after.members()) down_count += hp.as_int() <= 0;
  int64_t total_damage = 0;
  // The ledger credits nobody but the player's side, so this sum covers the whole party and can
  // exceed prince_combined_damage.
  for (const auto& [id, credit] : damage.members()) total_damage += credit.integer("total");
  const int64_t prince_damage = damage[kPrince].integer("total");

  Value summary = Object{{"result", code},
                         {"hp_before", hp_before},
                         {"hp_after", hp_after},
                         {"prince_remaining", code == "victory" ? prince_hp : 0},
                         {"down_count", down_count},
                         {"actions", record["metrics"].integer("action_opportunities")},
                         {"damage_by_unit", damage},
                         {"skills", tally.skills()},
                         {"actual_healing", tally.healing()},
                         {"artifact_mechanisms", tally.mechanisms()},
                         {"shield_absorbed", tally.shield_absorbed()},
                         {"prince_damage", prince_damage},
                         {"prince_summon_damage", summon_damage},
                         {"prince_combined_damage", prince_damage + summon_damage},
                         {"player_damage_total", total_damage},
                         {"unit_definitions", definitions}};
  for (const char* name : {"input_hash", "event_hash", "result_hash", "final_state_hash",
                           "content_hash", "content_version"}) {
    summary.set(name, record.text(name));
  }
  summary.set("battle_rules_version", record.integer("battle_rules_version"));
  summary.set("rng_rules_version", RngService::RNG_RULES_VERSION);
  summary.set("battle_rng_start", record["input_snapshot"]["battle_rng_start"].as_object());
  summary.set("error", record["result"].text("error"));
  return summary;
}

// Counts whatever is neither won nor lost as failed, and leaves it out of the health.
Value BattleLabService::aggregate(const Value& rows) {
  // All three begin at 0, so each key is there even when no row falls under it.
  Value counts = Object{{"victory", 0}, {"defeat", 0}, {"simulation_failed", 0}};
  std::vector<int64_t> all;
  std::vector<int64_t> winning;
  for (const Value& row : rows) {
    const std::string& result = row.text("result");
    const bool is_decided = result == "victory" || result == "defeat";
    const std::string name = is_decided ? result : "simulation_failed";
    counts.set(name, counts.integer(name) + 1);
    if (!is_decided) continue;
    // Wins with 40 and 20 and one defeat with 0 give all_mean_hp 20, winning_mean_hp 30 and
    // median_hp 20.
    all.push_back(row.integer("prince_remaining"));
    if (result == "victory") winning.push_back(all.back());
  }
  // Includes the failed rows, so it can be larger than the number of battles behind the means.
  return Object{{"sample_count", rows.size()},
                {"counts", counts},
                {"all_mean_hp", mean(all)},
                {"winning_mean_hp", mean(winning)},
                {"median_hp", median(all)}};
}
