/*
 * Checks the list of options that a room or scene offers. The list must have at least one entry,
 * each entry must be an object, and ids must differ within the list. check_option looks at the
 * fields of one option and passes its search profile to check_search and its effect lists to the
 * exploration effect checks. Each call starts with a fresh set of ids, so a scene may use the same
 * ids as its room.
 */
#include "services/content_checks/room_option_checks.h"

#include <set>

#include "services/content_checks/exploration_effect_checks.h"

namespace {

constexpr WordList kEffectLists = {"room_success_effects", "room_failure_effects",
                                   "victory_effects", "defeat_effects"};
constexpr size_t kSearchOutcomes = 5;
constexpr int64_t kPercent = 100;

// The sign of each weight is tested as well as the total, because the total alone can mislead:
// 120, -20, 0, 0 and 0 add up to 100 but are refused.
bool are_percentages(const Value& weights) {
  if (!weights.is_array() || weights.size() != kSearchOutcomes) return false;
  int64_t total = 0;
  for (const Value& weight : weights) total += weight.as_int();
  return total == kPercent && std::all_of(weights.begin(), weights.end(), Is::not_negative);
}

// A search finds nothing, gold, equipment, enemies or an artifact.
void check_search(const ContentPlace& option, const ContentPlace& search) {
  // Nothing inside can be judged without an object, so this single fault stands for the whole
  // profile.
  if (!search->is_object()) {
    option.fault("invalid_structure", "Search profile must be an object.");
    return;
  }
  if (!are_percentages((*search)["weights"])) {
    option.fault("invalid_value", "Search weights must be five percentages totaling 100.");
  }
  // Only the type of the room ids is checked here. Whether such a room exists and has artifacts is
  // for the offer checks, which have the index.
  for (const std::string_view room : {"artifact_source_room_id", "deep_artifact_source_room_id"}) {
    if ((*search)[room].is_text()) continue;
    option[room].fault("invalid_reference", "Search source must be a room ID.");
  }
  if ((*search)["equipment_pool_tag"].to_text().empty()) {
    option.fault("invalid_value", "Search equipment pool required.");
  }
  // Every outcome needs its own text. The fault is repeated for each one that is missing and is
  // placed on the option as a whole.
  for (const std::string_view text : {"empty_text_id", "gold_text_id", "equipment_text_id",
                                      "ambush_text_id", "artifact_text_id"}) {
    if ((*search)[text].is_text()) continue;
    option.fault("invalid_value", "Search outcome text required.");
  }
}

void check_option(const ContentPlace& option) {
  FieldChecks::require_presence(
      option,
      {"id", "text_id", "check_type", "check_difficulty", "battle_encounter_id",
       "room_success_effects", "room_failure_effects", "victory_effects", "defeat_effects"},
      "Room option field '%s' is required.");
  // For these a string of any content will do at this point. The optional outcome texts below must
  // also be filled when they are given.
  option.require_if_given(
      {"id", "text_id", "check_type", "check_difficulty", "battle_encounter_id"}, Is::text,
      "invalid_structure", "Room option scalar fields must be strings.");
  option.require_if_given(
      {"success_text_id", "failure_text_id", "result_text_id", "victory_text_id", "defeat_text_id"},
      Is::filled_text, "invalid_structure",
      "Optional room outcome text IDs must be non-empty strings.");
  option.require_if_given(kEffectLists, Is::array, "invalid_structure",
                          "Room option effects must be ordered arrays.");
  FieldChecks::_validate_enum_field(option, "check_type", ContentVocabulary::CHECK_TYPES);
  FieldChecks::_validate_enum_field(option, "check_difficulty",
                                    ContentVocabulary::CHECK_DIFFICULTIES);
  option.require_if_given({"time_cost"}, Is::not_negative, "invalid_value",
                          "Room time cost must be nonnegative.");
  option.require_if_given({"gold_cost"}, Is::not_negative, "invalid_value",
                          "Room gold cost must be nonnegative.");
  // Costs may be zero, but a health requirement of zero would ask for nothing, so it must be at
  // least 1.
  option.require_if_given({"minimum_current_hp"}, Is::positive, "invalid_value",
                          "Room HP requirement must be a positive integer.");
  if (option->has("search_profile")) check_search(option, option["search_profile"]);
  for (const std::string_view list : kEffectLists) {
    // A missing list has already been reported with the required fields, so it is skipped here.
    if (!option->has(list)) continue;
    ExplorationEffectChecks::_validate_exploration_effects(option[list]);
  }
}

}  // namespace

void RoomOptionChecks::_validate_room_options(const ContentPlace& options) {
  if (!Is::filled_array(*options)) {
    options.fault("invalid_structure", "Phase 5 rooms require at least one declarative option.");
    return;
  }
  std::set<std::string> ids;
  for (const ContentPlace& option : options) {
    // An entry that is no object is reported by this call and then skipped, so it takes no part in
    // the search for duplicate ids.
    if (!option.must_be_object("invalid_structure", "Room option must be an object.")) continue;
    check_option(option);
    const std::string id = (*option)["id"].to_text();
    // The test for an empty id is needed besides the insert, since the first empty id goes into
    // the set as a new one. With "a", "b", "a" only the third option is at fault.
    if (!ids.insert(id).second || id.empty()) {
      option["id"].fault("duplicate_id", "Room option IDs must be non-empty and unique.");
    }
  }
}
