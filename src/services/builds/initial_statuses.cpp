/*
 * Checks, completes and joins the statuses that a fighter brings into a battle. The validation
 * goes from the whole record to the single bleed layers and shields, and stops at the first fault.
 * The normalization judges nothing: it copies the four fields into a new record and orders the
 * lists, and both merged and weakened build on it. Bad input therefore comes to light only through
 * the validation.
 */
#include "services/builds/initial_statuses.h"

#include <algorithm>
#include <string>

#include "services/builds/frozen_records.h"
#include "sim/battle/bleeding.h"

using std::string_view;

namespace {

constexpr auto& fault_at = FrozenRecords::fault;

constexpr WordList INITIAL_STATUS_FIELDS = {"weak_remaining_actions", "stun", "bleed", "shields"};
constexpr WordList BLEED_LAYER_FIELDS = {"layer_id",     "source_unit",     "owner_unit",
                                         "source_skill", "snapshot_damage", "remaining_actions",
                                         "applied_order"};
constexpr WordList SHIELD_FIELDS = {"source_id", "remaining"};

constexpr size_t kMostLayers = battles::kMaxBleedLayers;
constexpr int64_t kWeakActions = 2;

// Whether an earlier element of the list holds the same.
bool repeats(const Value& list, size_t index, string_view field) {
  // Looks only at the elements before the index, so the first has nothing to clash with, and of
  // two equal ones the later gets the fault. Calling it for each index in turn compares every
  // pair.
  return std::any_of(list.begin(), list.begin() + index,
                     [&](const Value& earlier) { return earlier[field] == list[index][field]; });
}

// One wound that bleeds already.
RuleResult check_layer(const Value& layers, size_t index, string_view path) {
  const Value layer = layers[index];
  if (!layer.is_object()) return fault_at(path, {}, "Bleed layer must be an object.");
  // Unknown and missing fields are settled before any value is judged, so that a forgotten field
  // is told as missing and not as an empty identifier or a bad number.
  RuleResult fault = FrozenRecords::_validate_exact_keys(layer, BLEED_LAYER_FIELDS, path);
  if (fault.ok) {
    fault = FrozenRecords::require_fields(layer, BLEED_LAYER_FIELDS, path,
                                          "Complete bleed layer field is missing.");
  }
  if (!fault.ok) return fault;
  for (const string_view field : {"layer_id", "source_unit", "owner_unit", "source_skill"}) {
    if (!layer.text(field).empty()) continue;
    return fault_at(path, field, "Bleed identifiers must be non-empty strings.");
  }
  for (const string_view field : {"snapshot_damage", "remaining_actions", "applied_order"}) {
    // Zero passes for all three numbers here. It stays valid for snapshot_damage and
    // applied_order, while remaining_actions is refused at zero just below, with a message of its
    // own.
    if (FrozenRecords::is_whole(layer[field], 0)) continue;
    return fault_at(path, field, "Bleed numeric fields must be non-negative integers.");
  }
  if (layer.integer("remaining_actions") == 0) {
    return fault_at(path, "remaining_actions",
                    "A live bleed layer must have positive remaining actions.");
  }
  // Layers are later sorted by applied_order, so a repeated one would leave their order to the
  // layer_id.
  if (repeats(layers, index, "layer_id") || repeats(layers, index, "applied_order")) {
    return fault_at(path, {}, "Bleed layer IDs and applied orders must be unique.");
  }
  return {};
}

// One shield that is up already.
RuleResult check_shield(const Value& shields, size_t index, string_view path) {
  const Value shield = shields[index];
  if (!shield.is_object()) return fault_at(path, {}, "Shield snapshot must be an object.");
  RuleResult fault = FrozenRecords::_validate_exact_keys(shield, SHIELD_FIELDS, path);
  if (!fault.ok) return fault;
  if (shield.text("source_id").empty()) {
    return fault_at(path, "source_id", "Shield source ID must be non-empty.");
  }
  // The lowest amount is 1, so a shield with 0 left cannot be brought along.
  if (!FrozenRecords::is_whole(shield["remaining"], 1)) {
    return fault_at(path, "remaining", "Shield remaining amount must be positive.");
  }
  if (repeats(shields, index, "source_id")) {
    return fault_at(path, "source_id", "Shield sources must be unique.");
  }
  return {};
}

// The elements of a list in the order of a field, equal ones in the order of another.
Value sorted(Value list, string_view by, string_view then) {
  // Anything but a list becomes an empty one, so that a normalized record has both lists even if
  // its source has neither.
  if (!list.is_array()) return Value::array();
  list.sort([&](const Value& left, const Value& right) {
    const int64_t a = left.integer(by);
    const int64_t b = right.integer(by);
    // The number decides and the text breaks ties: layers with applied orders 2 and 1 change
    // places, and two with the same order stand by their layer_id. The result thus does not hang
    // on the order in which they came.
    return a != b ? a < b : left.text(then) < right.text(then);
  });
  return list;
}

}  // namespace

RuleResult InitialStatuses::_validate_initial_statuses(const Value& value, string_view path) {
  if (!value.is_object()) return fault_at(path, {}, "Initial statuses must be an object.");
  RuleResult fault = FrozenRecords::_validate_exact_keys(value, INITIAL_STATUS_FIELDS, path);
  if (fault.ok) {
    fault = FrozenRecords::require_fields(value, INITIAL_STATUS_FIELDS, path,
                                          "Complete initial status snapshot field is missing.");
  }
  if (!fault.ok) return fault;
  if (!FrozenRecords::is_whole(value["weak_remaining_actions"], 0)) {
    return fault_at(path, "weak_remaining_actions",
                    "Weak duration must be a non-negative integer.");
  }
  if (!value["stun"].is_bool()) return fault_at(path, "stun", "Stun snapshot must be Boolean.");
  const Value layers = value["bleed"];
  // A list of exactly kMostLayers still passes.
  if (!layers.is_array() || layers.size() > kMostLayers) {
    return fault_at(path, "bleed", "Bleed snapshot must be an array of at most ten layers.");
  }
  // The loop ends as soon as a layer fails; otherwise a good layer after it would overwrite the
  // fault.
  for (size_t i = 0; i < layers.size() && fault.ok; ++i) {
    fault = check_layer(layers, i, FrozenRecords::element_of(path, "bleed", i));
  }
  if (!fault.ok) return fault;
  const Value shields = value["shields"];
  if (!shields.is_array()) return fault_at(path, "shields", "Shield snapshot must be an array.");
  for (size_t i = 0; i < shields.size() && fault.ok; ++i) {
    fault = check_shield(shields, i, FrozenRecords::element_of(path, "shields", i));
  }
  return fault;
}

Value InitialStatuses::_normalized_initial_statuses(const Value& statuses) {
  // Builds a new record from the four known fields, so that anything else in the source is
  // dropped.
  return Object{{"weak_remaining_actions", statuses.integer("weak_remaining_actions")},
                {"stun", statuses.flag("stun")},
                {"bleed", sorted(statuses["bleed"], "applied_order", "layer_id")},
                {"shields", sorted(statuses["shields"], "", "source_id")}};
}

Value InitialStatuses::merged(const Value& statuses, const Value& more) {
  Value both = _normalized_initial_statuses(more);
  // The longer weakness wins, and the two are not added up: 2 and 3 actions give 3.
  both.set("weak_remaining_actions", std::max(both.integer("weak_remaining_actions"),
                                              statuses.integer("weak_remaining_actions")));
  both.set("stun", both.flag("stun") || statuses.flag("stun"));
  for (const char* list : {"bleed", "shields"}) {
    // The entries of the first record come before those of the second, which the normalization
    // above has already put in order.
    Value all = statuses[list].as_array();
    for (const Value& entry : both[list]) all.push(entry);
    both.set(list, all);
  }
  return both;
}

Value InitialStatuses::weakened() {
  // Only the weakness is given, for 2 actions. The normalization supplies the other fields, so
  // that the record is complete, with no stun and two empty lists.
  return _normalized_initial_statuses(Object{{"weak_remaining_actions", kWeakActions}});
}
