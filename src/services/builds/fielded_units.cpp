/*
 * Collects the units that begin a battle and puts them in order by id. A unit joins the list only
 * after its id has proved valid and new and its cell free.
 */
#include "services/builds/fielded_units.h"

#include <algorithm>

#include "services/builds/frozen_records.h"
#include "sim/rng/rng_service.h"

// Refuses whoever would share an id or a cell.
RuleResult FieldedUnits::_add_unit(const Value& unit, std::string_view path) {
  const std::string& id = unit.text("instance_id");
  if (!RngService::is_valid_context_id(id)) {
    return FrozenRecords::fault(path, "stable_instance_id", "Resolved instance ID is invalid.");
  }
  if (!ids_.insert(id).second) {
    return FrozenRecords::fault(path, "stable_instance_id", "Duplicate battle instance ID: " + id);
  }
  const Value position = unit["position"];
  // The team is part of the key, so both sides can use the same row and column.
  const std::string cell =
      unit.text("team") + "/" + position.text("row") + "/" + position.text("column");
  if (!cells_.insert(cell).second) {
    return FrozenRecords::fault(path, "position", "Two initial units occupy " + cell + ".");
  }
  units.push_back(unit);
  return {};
}

// Brings the units into the one order that battles know.
void FieldedUnits::sort_by_id() {
  // Units that came through _add_unit have distinct ids, so the order does not depend on who was
  // added first.
  std::ranges::sort(units, {}, [](const Value& unit) { return unit.text("instance_id"); });
}
