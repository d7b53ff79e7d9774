#include "ui_dev/inventory/ui_draft.h"

#include <algorithm>

#include "core/is.h"

Value UiDraft::move_unit(const Value& source, const std::string& unit_id, const std::string& row,
                         const std::string& column) {
  const Value before = source[unit_id];
  if (before.is_null() || !Is::one_of(row, {"front", "middle", "back"}) ||
      !Is::one_of(column, {"left", "center", "right"})) {
    return source;
  }
  Value formation = source;
  for (const auto& [id, place] : source.members()) {
    if (place.text("row") == row && place.text("column") == column) formation.set(id, before);
  }
  formation.set(unit_id, Object{{"row", row}, {"column", column}});
  return formation;
}

Value UiDraft::place_skill(const Value& source, const Value& learned, const std::string& skill,
                           int64_t target) {
  if (!learned.contains(skill) || target < 0 || target > 2) return source;
  const auto count = static_cast<int64_t>(source.size());
  const int64_t old = source.index_of(skill);
  const int64_t place = std::min(target, count);
  Value skills = source.as_array();
  if (place == count) {
    if (old >= 0) skills.erase(old);
    skills.push(skill);
  } else {
    if (old >= 0) skills.set(old, source[place]);
    skills.set(place, skill);
  }
  return skills;
}
