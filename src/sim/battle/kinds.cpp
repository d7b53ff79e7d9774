/*
 * Translates between the words used in content or events and the kinds used in code. Parsing
 * ignores capital letters and accepts a few synonyms, while name_of gives back a single fixed word
 * for each kind.
 */
#include "sim/battle/kinds.h"

#include <array>
#include <string>

#include "core/text_format.h"

namespace battles {

const Value& name_of(Team team) {
  // Indexed by the enum's number, so the names must stay in the order in which Team declares them.
  static const std::array<Value, 2> kNames = {"player", "enemy"};
  return kNames[static_cast<size_t>(team)];
}

// An unknown word gives kNone and no error, so callers must handle that case.
Status parse_status(std::string_view name) {
  const std::string known = TextFormat::lowercase(name);
  if (known == "bleed") return Status::kBleed;
  if (known == "weak" || known == "weakness") return Status::kWeak;
  if (known == "stun") return Status::kStun;
  return known == "shield" ? Status::kShield : Status::kNone;
}

const Value& name_of(Status status) {
  // Follows the order of Status, including the entry for kNone; a new status needs its name at the
  // same position.
  static const std::array<Value, 5> kNames = {"", "bleed", "weak", "stun", "shield"};
  return kNames[static_cast<size_t>(status)];
}

std::string status_name(const Value& effect) {
  return effect[effect.has("status") ? "status" : "type"].to_text();
}

// "Magic" becomes "magical" and "any" becomes "all"; an unknown "Fire" is kept as "fire".
Value normalize_damage_type(std::string_view name) {
  static const Value kPhysical = "physical";
  static const Value kMagical = "magical";
  static const Value kAll = "all";
  const std::string known = TextFormat::lowercase(name);
  if (known == "physical") return kPhysical;
  if (known == "magical" || known == "magic") return kMagical;
  if (known == "all" || known == "any" || known.empty()) return kAll;
  return known;
}

}  // namespace battles
