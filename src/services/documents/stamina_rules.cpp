/*
 * Decides which expeditions use stamina, gives it back, and creates, migrates and checks its
 * record. empty() is the shape that migrate_chapter() adds to a running expedition and that
 * validate() accepts. Only recover() changes an amount that is already there.
 */
#include "services/documents/stamina_rules.h"

#include <algorithm>

#include "core/faults.h"
#include "core/is.h"
#include "sim/rules/bounded_integer.h"

// Also decides about exits, hidden rooms and special rooms.
bool StaminaRules::enabled(const Value& exploration) {
  const std::string& type = exploration.text("exploration_type");
  // The excluded dungeon is refused before its type counts; any type other than these two has no
  // stamina either.
  return exploration.text("dungeon_id") != "dungeon_ch1_validation_hall" &&
         (type == "dungeon" || type == "wilderness");
}

// The wilderness has a definition, though no expedition names it.
std::string StaminaRules::definition_id(const Value& exploration) {
  return exploration.text("exploration_type") == "wilderness" ? "dungeon_ch1_wilderness_depths"
                                                              : exploration.text("dungeon_id");
}

// Nobody gets more than he can hold.
int64_t StaminaRules::recover(Value& exploration, int64_t amount, bool full) {
  const int64_t maximum = exploration["stamina"].integer("maximum");
  const int64_t before = exploration["stamina"].integer("current");
  // A negative amount counts as zero, so this cannot be used to take stamina away. With a maximum
  // of 10, 8 left and an amount of 5, it stops at 10 and answers 2, not 5. When full is set, the
  // amount is ignored.
  const int64_t after =
      full ? maximum : std::min(maximum, BoundedInteger::add(before, std::max<int64_t>(0, amount)));
  exploration.set("stamina", "current", after);
  return after - before;
}

// The first floor fills it.
Value StaminaRules::empty() {
  // The move cost starts at 1 because validate() takes only 1 or 2, while zeros are fine for the
  // other numbers.
  return Object{{"initialized", false},   {"maximum", 0},
                {"current", 0},           {"floor", 0},
                {"move_cost", 1},         {"supplies", Object{}},
                {"used", Value::array()}, {"exhausted", false}};
}

// Leaves alone what is there.
void StaminaRules::migrate_chapter(Value& chapter) {
  // Rations belong to the chapter, so they are added even when no expedition is under way.
  if (!chapter.has("dry_rations")) chapter.set("dry_rations", 0);
  const Value exploration = chapter["exploration"];
  if (exploration.is_object() && !exploration.has("stamina")) {
    chapter.set("exploration", "stamina", empty());
  }
}

// Examines the strength that is left and the supplies of the floor.
void StaminaRules::validate(const Value& exploration, Value& errors) {
  const Faults faults(errors);
  const Value stamina = exploration["stamina"];
  if (!faults.require(stamina.is_object(), "exploration.stamina must be an object")) return;
  faults.require_each(stamina, {"maximum", "current", "floor", "move_cost"}, Is::not_negative,
                      "stamina.%s must be a nonnegative integer");
  faults.require(stamina.integer("current") <= stamina.integer("maximum"),
                 "stamina exceeds maximum");
  // Narrower than the check above, which would let 0 or 3 pass.
  faults.require(stamina["move_cost"] == 1 || stamina["move_cost"] == 2,
                 "stamina move cost invalid");
  faults.require_each(stamina, {"initialized", "exhausted"}, Is::truth,
                      "stamina.%s must be Boolean");
  const Value supplies = stamina["supplies"];
  if (!faults.require(supplies.is_object() && stamina["used"].is_array(),
                      "stamina supply snapshot invalid")) {
    return;
  }
  const Members rooms = supplies.members();
  // Looks only at the value of each entry, not at its key; no supplies at all is valid.
  faults.require(std::ranges::all_of(rooms, Is::array, &Member::value),
                 "stamina supply IDs must be arrays");
}
