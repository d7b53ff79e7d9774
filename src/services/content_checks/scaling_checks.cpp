/*
 * Compares both statements of enemy scaling with one set of fixed numbers, so that the design
 * table and the runtime form cannot drift apart. Each entry method sends its stage rows through
 * check_stages with a Form that supplies the field names and fault texts, then compares the growth
 * beyond stage 5 with kBeyond. The runtime entry also judges the schedule, the optional growth per
 * floor, the start of stage five and the boss floor. Rows are matched by the stage they state, not
 * by their position.
 */
#include "services/content_checks/scaling_checks.h"

#include <array>

#include "services/floors/floor_rules.h"

namespace {

using std::string_view;
using Numbers = std::array<int64_t, 4>;

// Health, attack, added defense and speed of the stages 0 to 5, and what each further one adds.
constexpr std::array<Numbers, 6> kStages = {{{10000, 10000, 0, 10000},
                                             {11800, 11200, 0, 10400},
                                             {14000, 12700, 1, 10800},
                                             {16800, 14500, 1, 11200},
                                             {20200, 16600, 2, 11600},
                                             {24500, 19100, 3, 12000}}};
// All but the third number are multipliers in basis points, so 12200 means 1.22 times; the third
// is added as plain points. The fault text for the design form spells these values out, so both
// must change together.
constexpr Numbers kBeyond = {12200, 11500, 1, 10300};
constexpr int64_t kFloorsPerStage = 3;
// This agrees with three floors to a stage: stages 0 to 4 fill floors 1 to 15, and 5 * 3 + 1 = 16
// is the first floor of stage 5. A change to kFloorsPerStage has to be carried over here by hand.
constexpr int64_t kStageFiveFloor = 16;

// One of the two forms: how it calls the four numbers of a stage, and what is said of their faults.
struct Form {
  // The order must be that of Numbers, since holds() pairs names and numbers by index.
  std::array<string_view, 4> fields;
  string_view no_object;
  string_view wrong_stage;
  string_view no_number;
  string_view wrong_numbers;
};
constexpr Form kDesign = {{"max_hp_bp", "attack_bp", "defense_bonus", "speed_bp"},
                          "Scaling row must be an object.",
                          "Scaling stages 0-5 must appear exactly once.",
                          "Scaling fields must be non-negative integers.",
                          "Scaling profile does not match the frozen Phase 5 table."};
// The same four numbers as in kDesign, with the last two under other names: defense_add for
// defense_bonus and agility_bp for speed_bp.
constexpr Form kRuntime = {{"max_hp_bp", "attack_bp", "defense_add", "agility_bp"},
                           "Stage profile must be an object.",
                           "Runtime scaling stages 0-5 must appear once.",
                           "Stage profile values must be non-negative integers.",
                           "Runtime stage profile does not match the frozen Phase 5 table."};

// Guards the indexing below: a stage of -1 cast to size_t would become a huge index.
bool is_stage(int64_t stage) {
  return stage >= 0 && stage < static_cast<int64_t>(kStages.size());
}

// The fallback of -1 matches no expected number, as none of them is negative, so a missing field
// counts as a mismatch. This matters for defense, where 0 is a genuine value.
bool holds(const Value& object, const std::array<string_view, 4>& fields, const Numbers& numbers) {
  for (size_t i = 0; i < fields.size(); ++i) {
    if (object.integer(fields[i], -1) != numbers[i]) return false;
  }
  return true;
}

// Judges the stages of a form, in whatever order they stand, and tells which of them are there.
std::array<bool, kStages.size()> check_stages(const ContentPlace& rows, const Form& form) {
  std::array<bool, kStages.size()> seen = {};
  for (const ContentPlace& row : rows) {
    if (!row.must_be_object("invalid_structure", form.no_object)) continue;
    const int64_t stage = row->integer("stage", -1);
    // The range test must come first, since it keeps the index within seen. std::exchange marks
    // the stage and returns the earlier mark, so the first row with stage 3 passes and a second
    // one is faulted.
    if (!is_stage(stage) || std::exchange(seen[static_cast<size_t>(stage)], true)) {
      row["stage"].fault("invalid_value", form.wrong_stage);
    }
    for (const string_view field : form.fields) {
      row.require({field}, Is::not_negative, "invalid_value", form.no_number);
    }
    // The row is measured against the numbers of its own stage: one with stage 2 needs 14000,
    // 12700, 1 and 10800 wherever it stands. A row whose stage is out of range has nothing to be
    // compared with, and its wrong stage is already a fault.
    if (is_stage(stage) && !holds(*row, form.fields, kStages[static_cast<size_t>(stage)])) {
      row.fault("invalid_value", form.wrong_numbers);
    }
  }
  return seen;
}

// Which floors have which stage, where it does not follow from their number.
void check_schedule(const ContentPlace& schedule) {
  // Each row is judged by itself. Floors 4 to 6 with stage 1 pass, as does a range of one floor; 6
  // to 4, a start at 0 or a stage 6 is a fault.
  if (!Is::filled_array(*schedule)) {
    schedule.fault("invalid_structure", "Scaling schedule must be a non-empty array.");
    return;
  }
  for (const ContentPlace& row : schedule) {
    const Value first = (*row)["floor_min"];
    const Value last = (*row)["floor_max"];
    const Value stage = (*row)["stage"];
    if (!first.is_int() || !last.is_int() || !stage.is_int()) {
      row.fault("invalid_structure",
                "Scaling schedule rows require integer floor_min, floor_max and stage.");
    } else if (first.as_int() < 1 || last.as_int() < first.as_int() || !is_stage(stage.as_int())) {
      row.fault("invalid_value", "Scaling schedule range or stage is invalid.");
    }
  }
}

void check_beyond(const ContentPlace& beyond) {
  if (!beyond.must_be_object("invalid_structure", "Post-stage-5 scaling must be an object."))
    return;
  beyond.require({"interval", "max_hp_bp", "attack_bp", "defense_add", "agility_bp"},
                 Is::not_negative, "invalid_value",
                 "Post-stage-5 values must be non-negative integers.");
  if (beyond->integer("interval") != kFloorsPerStage) {
    beyond["interval"].fault("invalid_value",
                             "Chapter 1 exploration scaling advances every three floors or areas.");
  }
  if (!holds(*beyond, kRuntime.fields, kBeyond)) {
    beyond.fault("invalid_value",
                 "Runtime post-stage-5 multipliers do not match the frozen rules.");
  }
}

// A steady growth from floor to floor, which may take the place of the stages.
void check_per_floor(const ContentPlace& per_floor) {
  // Zero is refused for these values, whereas the stage numbers above may be 0.
  if (!per_floor.must_be_object("invalid_structure", "Per-floor scaling must be an object."))
    return;
  per_floor.require({"max_hp_start_bp", "attack_start_bp", "max_hp_step_bp", "attack_step_bp",
                     "defense_every_floors", "agility_step_bp"},
                    Is::positive, "invalid_value",
                    "Per-floor scaling values must be positive integers.");
}

}  // namespace

void ScalingChecks::_validate_phase5_scaling(const ContentPlace& dungeon) {
  // In the order of kBeyond: health, attack, defense, speed. The design form has names of its own
  // here, which differ from those of its stage rows.
  constexpr std::array<string_view, 4> kBeyondFields = {
      "max_hp_multiplier_bp", "attack_multiplier_bp", "defense_bonus", "speed_multiplier_bp"};
  const ContentPlace table = dungeon["scaling_table"];
  // A table of the wrong size ends the whole check, so the growth beyond stage 5 is not judged
  // until the table has six rows.
  if (!table->is_array() || table->size() != kStages.size()) {
    table.fault("invalid_structure", "Scaling table must contain exactly stages 0 through 5.");
    return;
  }
  const auto seen = check_stages(table, kDesign);
  // Names the stages that no row stated. With stages 0, 1, 2, 3, 4 and 4, the second 4 is faulted
  // above and stage 5 is reported here.
  for (size_t stage = 0; stage < seen.size(); ++stage) {
    if (!seen[stage]) table.fault("invalid_value", "Scaling stage %d is missing.", {stage});
  }
  const ContentPlace beyond = dungeon["post_stage5_scaling"];
  for (const string_view field : kBeyondFields) {
    beyond.require({field}, Is::not_negative, "invalid_value",
                   "Post-stage-5 scaling fields must be non-negative integers.");
  }
  if (!holds(*beyond, kBeyondFields, kBeyond)) {
    beyond.fault(
        "invalid_value",
        "Post-stage-5 scaling must remain 1.22 HP, 1.15 attack, +1 defense and 1.03 speed.");
  }
}

void ScalingChecks::_validate_phase5_scaling_runtime(const ContentPlace& scaling,
                                                     string_view exploration_type) {
  // The growth per floor is judged in addition: a scaling that has it must still state all the
  // fields required below.
  if (scaling->has("per_floor")) check_per_floor(scaling["per_floor"]);
  require_presence(
      scaling,
      {"schedule", "stage_profiles", "stage_five_floor_min", "post_stage_5", "boss_fixed_floor"},
      "Runtime scaling field '%s' is required.");
  check_schedule(scaling["schedule"]);
  const ContentPlace profiles = scaling["stage_profiles"];
  if (profiles->is_array() && profiles->size() == kStages.size()) {
    // The result can be dropped: with six rows for six stages, a missing stage means that some row
    // is no object, repeats a stage or has one out of range, and check_stages faults each of
    // these.
    check_stages(profiles, kRuntime);
  } else {
    profiles.fault("invalid_structure", "Runtime scaling requires exactly six stage profiles.");
  }
  check_beyond(scaling["post_stage_5"]);
  if ((*scaling)["stage_five_floor_min"] != kStageFiveFloor) {
    scaling["stage_five_floor_min"].fault("invalid_value",
                                          "Stage five begins at floor or area 16.");
  }
  // A wilderness must state 0; every other exploration type must state the boss floor of
  // FloorRules.
  if ((*scaling)["boss_fixed_floor"] !=
      (exploration_type == "wilderness" ? 0 : FloorRules::BOSS_FLOOR_INDEX)) {
    scaling["boss_fixed_floor"].fault("invalid_value",
                                      "Boss fixed floor does not match the exploration type.");
  }
}
