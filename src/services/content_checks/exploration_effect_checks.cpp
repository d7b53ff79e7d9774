/*
 * Judges the effects that a room may list and the encounter pools inside them, reporting each
 * fault at the place it concerns. The entry point walks the list in order: the supply amount
 * first, then the type, then the numbers, and then slot filters and encounter pools where an
 * effect has them. A faulty effect does not end the walk, so one pass gathers faults from the
 * whole list. Nothing is returned or kept between calls.
 */
#include "services/content_checks/exploration_effect_checks.h"

#include "services/rooms/room_effects.h"

namespace {

constexpr WordList kNumbers = {"amount",           "amount_bp",        "minimum",
                               "maximum",          "chance_bp",        "equipment_chance_bp",
                               "ambush_chance_bp", "duration_battles", "fallback_pending_gold"};
// These are also in kNumbers, which bars negatives; this list adds the upper bound.
constexpr WordList kChances = {"chance_bp", "equipment_chance_bp", "ambush_chance_bp"};
constexpr int64_t kHighestMoveCost = 2;

// Supplies come in whole portions, and a move costs one or two of them.
void check_supply(const ContentPlace& effect, std::string_view type) {
  // An amount of 0 would pass the general number check as not negative, so it is refused here. The
  // upper bound holds for move costs alone: 3 is fine for recover_stamina but a fault for
  // set_stamina_move_cost.
  const bool move_cost = type == "set_stamina_move_cost";
  if (!move_cost && type != "recover_stamina" && type != "grant_dry_ration") return;
  const int64_t amount = effect->integer("amount");
  if (amount < 1 || (move_cost && amount > kHighestMoveCost)) {
    effect.fault("invalid_value", "Positive supply amount required; move cost must be 1 or 2.");
  }
}

void check_slots(const ContentPlace& slots) {
  if (!Is::filled_array(*slots)) {
    slots.fault("invalid_structure", "Equipment slot filter must be a non-empty array.");
    return;
  }
  for (const ContentPlace& slot : slots) {
    if (FieldChecks::enum_values("equipment_slot").contains(slot->as_text())) continue;
    slot.fault("illegal_enum", "Unknown equipment slot.");
  }
}

}  // namespace

void ExplorationEffectChecks::_validate_exploration_effects(const ContentPlace& effects) {
  if (!effects->is_array()) {
    effects.fault("invalid_structure", "Exploration effects must be an ordered array.");
    return;
  }
  for (const ContentPlace& effect : effects) {
    if (!effect.must_be_object("invalid_structure", "Exploration effect must be an object."))
      continue;
    const std::string type = (*effect)["type"].to_text();
    check_supply(effect, type);
    // An unknown type skips the number, slot and pool checks below, though its supply amount has
    // been judged already.
    if (!RoomEffects::is_known(type)) {
      effect["type"].fault("unknown_effect", "Unknown exploration effect '%s'.", {type});
      continue;
    }
    effect.require_if_given(kNumbers, Is::not_negative, "invalid_value",
                            "Exploration effect numeric values must be non-negative integers.");
    for (const std::string_view chance : kChances) {
      // The bound is inclusive: 10000 passes, 10001 is a fault.
      if (effect->integer(chance) <= RuleInterpreter::BASIS_POINTS) continue;
      effect[chance].fault("invalid_value",
                           "Exploration chances cannot exceed 10000 basis points.");
    }
    effect.require_if_given({"battle_reward_profile_override"}, Is::object, "invalid_structure",
                            "Battle reward override must be an object.");
    if (effect->has("slot_filter")) check_slots(effect["slot_filter"]);
    if (effect->has("encounter_pool")) {
      _validate_exploration_encounter_pool(effect["encounter_pool"]);
    }
  }
}

void ExplorationEffectChecks::_validate_exploration_encounter_pool(const ContentPlace& pool) {
  if (!Is::filled_array(*pool)) {
    pool.fault("invalid_structure", "Exploration encounter pool must be a non-empty array.");
    return;
  }
  // A single candidate may weigh 0, but not all of them: weights 0 and 3 pass, while 0 and 0 fault
  // the pool. Candidates that are not objects add no weight.
  bool has_weight = false;
  for (const ContentPlace& candidate : pool) {
    if (!candidate.must_be_object("invalid_structure",
                                  "Exploration encounter candidate must be an object."))
      continue;
    candidate.require({"id"}, Is::filled_text, "dangling_reference",
                      "Exploration encounter candidate requires a stable encounter ID.");
    candidate.require({"weight"}, Is::not_negative, "negative_weight",
                      "Exploration encounter weight must be a non-negative integer.");
    has_weight = has_weight || candidate->integer("weight") > 0;
    candidate.require_if_given({"stage_minimum", "stage_maximum"}, Is::not_negative,
                               "invalid_value",
                               "Encounter stage bounds must be non-negative integers.");
    // The bounds are compared when both are given, so either side may stay open. Equal bounds such
    // as 3 and 3 pass; 4 and 3 do not.
    if (candidate->has("stage_minimum") && candidate->has("stage_maximum") &&
        candidate->integer("stage_minimum") > candidate->integer("stage_maximum")) {
      candidate.fault("invalid_value", "Encounter stage minimum cannot exceed its maximum.");
    }
  }
  if (!has_weight) {
    pool.fault("empty_weight_total", "Exploration encounter pool must have positive total weight.");
  }
}
