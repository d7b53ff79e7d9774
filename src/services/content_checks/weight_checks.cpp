/*
 * Keeps the weights of random draws within what one draw can span, both for the pools of rooms and
 * for whole catalogs. Each total must be above zero and at most kHighest, unless there is nothing
 * to draw from. Pools also have their IDs and stage bounds checked, while a catalog's definitions
 * are only added up, with the weight field chosen by category.
 */
#include "services/content_checks/weight_checks.h"

#include "sim/rng/xoshiro128ss.h"

namespace {

// The limit itself is a legal weight and a legal total. It is one more than 32 bits can hold, so
// the sums are kept in 64.
constexpr int64_t kHighest = Xoshiro128SS::UINT32_SPACE;

// The catalogs from which definitions are drawn, each with the field that holds the weight.
constexpr std::pair<std::string_view, std::string_view> kWeightedCatalogs[] = {
    {"artifacts", "selection_weight"}, {"equipment", "selection_weight"}, {"events", "weight"},
    {"rooms", "selection_weight"},     {"upgrades", "selection_weight"},
};

// From which strength stage to which an item can be drawn.
void check_stages(const ContentPlace& item) {
  item.require_if_given({"stage_minimum", "stage_maximum"}, Is::not_negative, "invalid_value",
                        "Weighted pool stage bounds must be non-negative integers.");
  const Value lowest = (*item)["stage_minimum"];
  const Value highest = (*item)["stage_maximum"];
  // Bounds are compared only if both are integers, so a single bound is enough. Equal bounds are
  // fine, but a minimum of 3 with a maximum of 2 is a fault.
  if (lowest.is_int() && highest.is_int() && lowest.as_int() > highest.as_int()) {
    item.fault("invalid_value", "Weighted pool stage minimum cannot exceed its maximum.");
  }
}

// One record is enough for a catalog whose total leaves the bounds.
void check_total(const ContentPlace& definitions, std::string_view field) {
  int64_t total = 0;
  for (const ContentPlace& definition : definitions) {
    const int64_t weight = definition->integer(field);
    // Weights that are out of range by themselves are left out of the sum. This also keeps the
    // addition below from overflowing, as neither side can exceed kHighest.
    if (weight < 0 || weight > kHighest) continue;
    if (total + weight > kHighest) {
      definition[field].fault("weight_total_out_of_range",
                              "Catalog RNG candidate total must not exceed 2^32.");
      // The total is above zero here, since no single weight that gets this far exceeds the limit.
      // The check for an empty total therefore can't fire as well.
      break;
    }
    total += weight;
  }
  if (!definitions->empty() && total == 0) {
    definitions.fault("empty_weight_total", "Catalog RNG candidate total must be positive.");
  }
}

}  // namespace

void WeightChecks::_validate_weighted_pool(const ContentPlace& pool, std::string_view id_field) {
  if (!pool->is_array()) return;
  int64_t total = 0;
  for (const ContentPlace& item : pool) {
    if (!item.must_be_object("invalid_structure", "Weighted pool item must be an object."))
      continue;
    item.require({id_field}, Is::filled_text, "dangling_reference",
                 "Weighted pool item requires a stable ID.");
    item.require({"weight"}, Is::not_negative, "negative_weight",
                 "Weighted pool item requires a non-negative integer weight.");
    // A negative weight has been reported just above and counts as 0, so that it can't make room
    // for others.
    const int64_t weight = std::max<int64_t>(item->integer("weight"), 0);
    // Subtracting avoids an overflow, because this weight has no upper bound yet while the total
    // never exceeds kHighest. With 6 left, a weight of 10 is reported and not added, and a later
    // weight of 6 still fits.
    if (weight > kHighest - total) {
      item["weight"].fault("weight_total_out_of_range",
                           "Weighted pool total must not exceed 2^32.");
    } else {
      total += weight;
    }
    check_stages(item);
  }
  // An empty pool passes, but one whose weights are all 0 could never yield anything.
  if (!pool->empty() && total == 0) {
    pool.fault("empty_weight_total", "Weighted pool must have a positive total weight.");
  }
}

void WeightChecks::_validate_rng_weight_field(const ContentPlace& definition,
                                              std::string_view field) {
  definition.require({field}, Is::not_below_zero, "negative_weight",
                     "RNG weights must be non-negative.");
  if (definition->integer(field) > kHighest) {
    definition[field].fault("weight_total_out_of_range", "An RNG weight must not exceed 2^32.");
  }
}

void WeightChecks::_validate_catalog_weight_totals(const ContentPlace& catalogs) {
  for (const auto& [category, field] : kWeightedCatalogs) {
    const ContentPlace catalog = catalogs[category];
    const ContentPlace definitions = catalog["definitions"];
    // A category without an array of definitions is passed over.
    if (definitions->is_array()) check_total(definitions, field);
  }
}
