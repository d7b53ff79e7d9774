/*
 * Reads the record of a battle that is over and notes in the partners' series what it has brought
 * about. The participant map from build_player_units leads from a partner's definition to the
 * fighter, and the record's events are then searched for his deeds. The given chapter stays as it
 * is; the result carries the changed one.
 */
#include <algorithm>
#include <set>
#include <string>

#include "services/builds/runtime_build_resolver.h"
#include "services/documents/fighters.h"
#include "sim/rules/bounded_integer.h"

namespace {

using Fighters::kPrince;

// So many different wounds must be open at once.
constexpr size_t kOrdeal = 4;

// The fighter that the partner was in a battle; "" when he was not there. One who only helped out
// does not count.
std::string find_partner(const Value& participants, const char* definition_id) {
  // Takes the smallest id if several fit, so the answer does not hang on the order of the map.
  std::string found;
  for (const auto& [id, participant] : participants.members()) {
    if (participant.text("kind") == "partner" &&
        participant.text("definition_id") == definition_id && (found.empty() || id < found)) {
      found = id;
    }
  }
  return found;
}

// Whether a fighter has really closed somebody's wounds.
bool has_healed(const Value& events, const std::string& healer) {
  return std::ranges::any_of(events, [&](const Value& event) {
    // Healing that restored nothing does not count. Whose wounds were closed makes no difference.
    return event.text("type") == "healed" && event.text("source_unit") == healer &&
           event.integer("actual") > 0;
  });
}

// Whether the prince had four bleeding wounds at one moment.
bool bled_from_four_wounds(const Value& record) {
  // Wounds are told apart by their layer id, so one that is applied again is not counted twice.
  std::set<std::string> wounds;
  for (const Value& unit : record["input_snapshot"]["teams"]["player"]) {
    if (unit.text("instance_id") != kPrince) continue;
    for (const Value& layer : unit["initial"]["statuses"]["bleed"]) {
      wounds.insert(layer["layer_id"].to_text());
    }
  }
  for (const Value& event : record["events"]) {
    // Checked before each event, so that a fourth wound counts even if the very next event closes
    // one. If the fourth comes with the last event, the check after the loop finds it.
    if (wounds.size() >= kOrdeal) return true;
    if (event.text("target_unit") != kPrince) continue;
    const std::string& type = event.text("type");
    if (type == "bleed_layer_added" || type == "bleed_layer_reapplied") {
      wounds.insert(event["layer_id"].to_text());
    } else if (type == "bleed_layer_expired") {
      wounds.erase(event["layer_id"].to_text());
    } else if (type == "bleed_removed") {
      for (const Value& id : event["layer_ids"]) wounds.erase(id.to_text());
    }
  }
  return wounds.size() >= kOrdeal;
}

}  // namespace

Value RuntimeBuildResolver::apply_battle_progress(const Value& chapter, const Value& record,
                                                  const Value& participant_map) {
  const std::string code = record["result"].text("code");
  // A battle that broke down proves nothing. The call still succeeds, with the chapter unchanged
  // and the result marked as ignored.
  if (code == "simulation_failed" || code == "sim_failed") {
    return Object{{"ok", true}, {"chapter1", chapter}, {"progress", Object{}}, {"ignored", true}};
  }
  Value next = chapter;
  // Hearn's count needs a victory; what Ailin has seen counts however the battle ended.
  const bool hearn_won = code == "victory" && !find_partner(participant_map, HEARN_ID).empty();
  if (hearn_won) {
    next.set("series", "hearn", "battle_wins",
             BoundedInteger::add(chapter["series"]["hearn"].integer("battle_wins"), 1));
  }
  const std::string ailin = find_partner(participant_map, AILIN_ID);
  const bool ailin_healed = !ailin.empty() && has_healed(record["events"], ailin);
  const bool four_wounds = !ailin.empty() && bled_from_four_wounds(record);
  // The marks are only ever set here, so a later battle without healing or wounds does not take
  // them back.
  if (ailin_healed) next.set("series", "ailin", "effective_healing_seen", true);
  if (four_wounds) next.set("series", "ailin", "four_bleed_seen", true);
  // The progress speaks of this battle alone, while the series in the chapter gather over many.
  return Object{{"ok", true},
                {"chapter1", next},
                {"progress", Object{{"hearn_victory", hearn_won},
                                    {"ailin_effective_healing", ailin_healed},
                                    {"ailin_four_bleed", four_wounds}}},
                {"ignored", false}};
}
